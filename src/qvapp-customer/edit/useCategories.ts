import { computed, nextTick, ref, useTemplateRef, watch, type Ref } from 'vue'
import { safeCustomReport } from '@/qv-base/utils/logs'
import { isFoundBy } from '@/utils/highlight'
import type { FilterCategory } from './components/FilterCategoryBar.vue'
import type { EditedField } from './conditionFields'

export interface EditedClass {
  classId: string
  className: string
  conditions: EditedField[]
}
export const filteredId = 'filtered'
const recentId = 'recent'

/** The strip of condition classes: a tap scrolls to a class, scrolling by hand marks the one on show. */
export function useCategories(classes: Ref<EditedClass[]>, keyword: Ref<string>) {
  const filterConditionId = ref('')
  const area = useTemplateRef<HTMLElement>('area')
  /** The list moves because of a tap: it must not choose another class on its way. */
  let isManualScrolling = false

  const filterConditions = computed<FilterCategory[]>(() => [
    { classId: recentId, className: '最近筛选', type: 'recent' },
    ...classes.value.map(({ classId, className }) => ({
      classId,
      className,
      type: classId === filteredId ? ('filtered' as const) : ('group' as const),
    })),
  ])

  const shownClasses = computed(() => {
    if (!keyword.value.trim()) return classes.value.filter(group => group.conditions.length)
    return classes.value
      .map(group => ({
        ...group,
        conditions: group.conditions.filter(field => isFoundBy(keyword.value, field.filedName)),
      }))
      .filter(group => group.conditions.length)
  })

  const sections = () => [...(area.value?.querySelectorAll<HTMLElement>('[data-class]') ?? [])]

  async function choose(classId: string) {
    const isKnown = filterConditions.value.some(one => one.classId === classId)
    if (!isKnown) return
    filterConditionId.value = classId
    if (classId === recentId)
      safeCustomReport({ eventType: 'button_click' }, { button_title: '点击最近筛选' })
    isManualScrolling = true
    await nextTick()
    const top = sections().find(section => section.dataset.class === classId)?.offsetTop ?? 0
    area.value?.scrollTo({ top: top - 12, behavior: 'smooth' })
  }

  function follow() {
    if (!area.value || isManualScrolling || filterConditionId.value === recentId || keyword.value) return
    const top = area.value.scrollTop + 24
    const passed = sections().filter(section => section.offsetTop <= top)
    filterConditionId.value = passed.at(-1)?.dataset.class ?? filterConditionId.value
  }

  // A found condition stays in its place when the search is left.
  watch(keyword, (now, before) => {
    if (now && !before && filterConditionId.value === recentId)
      filterConditionId.value = classes.value[0]?.classId ?? recentId
  })

  return {
    choose,
    /** What the user has set, else the first class. A category tapped during the load stays. */
    chooseFirst: () => void (filterConditionId.value ||= classes.value[0]?.classId ?? recentId),
    filterConditionId,
    filterConditions,
    follow,
    /** From now on the user scrolls. */
    release: () => void (isManualScrolling = false),
    shownClasses,
  }
}
