/*
 * Loads the fields on offer, fills them from the stored filter, and stores and sends what the user
 * makes of them. `source` picks the storage and has to be set before `load`. The field editor
 * holds the fields and their changes, while this code arranges them in classes and turns them into
 * a record and back. Groups are edited like any other condition but stored beside them. Saving,
 * applying a recent filter and resetting all write the storage first, then leave the page and tell
 * the list or the board.
 */
import dayjs from 'dayjs'
import { computed, ref } from 'vue'
import type { TempCondition } from '@/api/customerApi'
import {
  checkTempConditions,
  getConditionClasses,
  getCustomerGroups,
  saveTempGroup,
  type ConditionField,
  type CustomerGroup,
} from '@/api/customerGroupApi'
import { useLoad } from '@/composables/useLoad'
import { pageDone, useSave } from '@/composables/useSave'
import { useSubmit } from '@/composables/useSubmit'
import { ask, showToast } from '@/platform/dialogs'
import { events } from '@/platform/events'
import { reportError } from '@/platform/log'
import { goBack } from '@/platform/pages'
import { dataOf, listOf } from '@/qv-base/http/dataOf'
import { failureText } from '@/qv-base/http/failure'
import { getIndustryIdentifier } from '@/qv-base/utils/industry'
import { safeCustomReport } from '@/qv-base/utils/logs'
import { redirectToHome } from '@/qv-base/utils/tools'
import { saveQuantumTempCondition } from '@/services/quantumStorage'
import { customerEvents, quantumEvents } from '@/utils/customerEvents'
import { sameId } from '@/utils/ids'
import { analyticsEvents } from '@/utils/qt-analytics'
import { fieldCodeOf, normalizeTempConditions, type TempGroupCondition } from '@/utils/temp-condition'
import { temporaryId } from '../customer/groups'
import { openTemporaryGroup } from '../utils/openTemporaryGroup'
import { groupsCode, isSet } from './conditionFields'
import { boardTime, parkingReset, periodName } from './quantumTime'
import { tempGroupStorage, type RecentFilterEntry, type TempGroupSource } from './tempGroupStorage'
import { filteredId, type EditedClass } from './useCategories'
import { useConditionFields } from './useConditionFields'

/** Groups that only hold what is shared: no use as a condition. */
const sharedGroupIds = ['5', '6']
const parking = 7

/** The filter that a user builds for the moment, for the customer list or for the data board. */
export function useTempGroup() {
  const editor = useConditionFields()
  const source = ref<TempGroupSource>('customer')
  const storage = computed(() => tempGroupStorage[source.value])
  const recentFilters = ref<RecentFilterEntry[]>([])
  /** The board's filter when the editor was opened. The board may move the stored one on to a new day meanwhile. */
  const boardFilter = tempGroupStorage.quantum.getTempGroupInfo()
  // Holds only codes; the fields themselves live in the editor. A change there shows in the
  // classes at once, with no second copy to keep in step.
  const layout = ref<{ classId: string; className: string; codes: string[] }[]>([])
  const classes = computed<EditedClass[]>(() =>
    layout.value.map(({ codes, ...group }) => ({
      ...group,
      conditions: editor.fields.value.filter(field => codes.includes(field.filedCode)),
    })),
  )

  async function fetchOptions() {
    const [configured, groups] = await Promise.all([
      getConditionClasses().then(dataOf),
      // A failure here fails the whole load: without the groups, the next save would drop the chosen ones.
      getCustomerGroups({}).then(dataOf),
      editor.loadStaff(),
    ])
    // Without a list of classes there is nothing to edit, so the load fails with a message instead
    // of passing as an empty editor.
    if (!Array.isArray(configured)) throw new Error('筛选条件加载失败')
    const { pinGroups, sideGroups, allGroups } = groups ?? {}
    return {
      configured: configured.map(group => ({ ...group, conditions: group.conditions ?? [] })),
      offered: [
        ...listOf(pinGroups).filter(({ id }) => !sharedGroupIds.includes(String(id))),
        ...listOf(sideGroups),
      ],
      known: [...listOf(pinGroups), ...listOf(sideGroups), ...listOf(allGroups)],
    }
  }
  // When the options are fetched again on a new day, the fields are not refilled: that would put
  // the stored filter over what the user has chosen since.
  const options = useLoad(fetchOptions, { fallbackError: '筛选条件加载失败', onFirstLoaded: fillFields })

  function load() {
    recentFilters.value = storage.value.getRecentFilters()
    return options.load()
  }

  function fillFields({ configured, offered, known }: Awaited<ReturnType<typeof fetchOptions>>) {
    const { conditions = [], groupIds = [] } = storage.value.getTempGroupInfo().tempCondition ?? {}
    // A deleted group has no name any more, and nobody in it.
    const chosen = groupIds.flatMap(id => {
      // The group may be found by its `realId`, but it keeps the id that the filter holds. If the
      // filter holds "9" and the group has id "3" and `realId` "9", the option gets the value "9"
      // and matches the choice.
      const group = groupOf(known, id)
      return group ? { ...group, id: String(id) } : []
    })
    // Chosen groups that are not on offer, such as the shared "5", are added as options; otherwise
    // the field could not show them.
    const groups = [...offered, ...chosen.filter(({ id }) => !offered.some(one => String(one.id) === id))]
    const stored = normalizeTempConditions(conditions)
    // The groups join as one more condition, so `prepare` can fill their field like the others.
    // They are not part of `stored`, so `write` makes their condition from the field.
    const filled = [...stored, { filedCode: groupsCode, values: chosen.map(({ id }) => id) }]
    const withGroups = configured.some(group =>
      group.conditions.some(field => field.filedCode === groupsCode),
    )
      ? configured
      : [{ classId: groupsCode, className: '客户分组', conditions: [groupsField] }, ...configured]
    arrange(
      withGroups.map(group => ({
        ...group,
        conditions: group.conditions
          .map(field => editor.prepare(field.filedCode === groupsCode ? groupsWith(groups) : field, filled))
          .filter(field => Number(field.fieldStatus ?? 1) || isSet(field)),
      })),
      stored,
    )
  }

  /** What is set already comes first, in a class of its own. */
  function arrange(groups: EditedClass[], stored: TempGroupCondition[]) {
    const filtered = groups.flatMap(({ classId, conditions }) =>
      conditions.filter(isSet).map(field => ({ ...field, originalGroupId: classId })),
    )
    // A field that is set leaves its own class. The editor finds fields by code, so a code must
    // not stand in two classes.
    const rest = groups.map(group => ({ ...group, conditions: group.conditions.filter(one => !isSet(one)) }))
    const all = filtered.length
      ? [{ classId: filteredId, className: '已筛选', conditions: filtered }, ...rest]
      : rest
    const fields = all.flatMap(group => group.conditions)
    // A drill-down names its conditions by codes only.
    const textOf = (code = '') => fields.find(({ filedCode }) => filedCode === code)?.descVal
    // A condition without a field finds no text here and keeps an undefined `descVal`.
    editor.edit(
      fields,
      stored.map(one => (one.descVal ? one : { ...one, descVal: textOf(one.filedCode) })),
    )
    // The places are settled here: a field that the user sets later stays in its class and doesn't
    // jump to "已筛选".
    layout.value = all.map(({ classId, className, conditions }) => ({
      classId,
      className,
      codes: conditions.map(field => field.filedCode),
    }))
  }

  // Only the lack of a page to go back to is handled here; then the customer list or the home page
  // is opened instead.
  async function leave() {
    const moved = await goBack()
    // A link may have opened the editor with nothing below it.
    if (!moved.ok && moved.error.reason === 'notFound')
      await (source.value === 'customer' ? openTemporaryGroup() : redirectToHome())
  }
  function tellList() {
    if (source.value === 'quantum') events.emit(quantumEvents.UpdateQuantumList)
    else events.emit(customerEvents.UpdatePortrayal, { action: 'update' })
  }

  /** The filter as it is stored; the groups stand beside the other conditions. */
  function recordOf(all: TempGroupCondition[]) {
    const isGroups = ({ filedCode }: TempGroupCondition) => filedCode === groupsCode
    const groups = all.find(isGroups)
    const conditions = all.filter(condition => !isGroups(condition))
    // The condition on the field last opened becomes `actionInfo`; it is empty if no field was
    // opened or that field yields no condition.
    const code = editor.current.value?.filedCode
    const record = {
      groupId: 0,
      tempCondition: { groupIds: groups?.values ?? [], conditions, groupName: groups?.descVal ?? '' },
      actionInfo: all.find(condition => condition.filedCode === code) ?? {},
    }
    if (source.value === 'customer') return { ...record, isChange: true }
    // Compares with the filter from when the editor was opened, not with the stored one, which may
    // have moved on to another day.
    const time = boardTime(boardFilter, conditions, editor.lastChanged.value)
    // The board's own period moves to the new time field.
    record.tempCondition.conditions = conditions.filter(
      one => one.fieldName !== periodName || fieldCodeOf(one) === time.ptimeType,
    )
    // Later parts win: the new conditions and period replace the old ones. The `time` of the
    // opened filter is in neither, so it stays with the days that it belongs to.
    return { ...boardFilter, ...record, ...time }
  }

  const { save, busy: isSaving } = useSave(async () => {
    // The customer list may show another group meanwhile, so its filter can be applied again.
    const canRepeat = source.value === 'customer' && editor.fields.value.some(isSet)
    // For the board, a filter without changes is refused even if fields are set.
    if (!editor.isChanged.value && !canRepeat) return showToast('请先选择一个条件')
    const { conditions: written, problem } = editor.write('temp')
    if (problem) return showToast(problem)
    const record = recordOf(normalizeTempConditions(written))
    const { groupName, groupIds, conditions } = record.tempCondition
    const report = analyticsEvents[source.value === 'customer' ? 'CustomerList' : 'QuantumData']
    report.filter(JSON.stringify(conditions))
    // The recent filters and the current one are stored before the request. If that fails, the
    // editor stays open and shows why.
    storage.value.saveRecentFilters(record)
    recentFilters.value = storage.value.getRecentFilters()
    storage.value.setTempGroupInfo(record as never)
    const { error } = await saveTempGroup({ groupName, groupIds, rule: { conditions } })
    return error ? showToast(failureText(error, '保存失败')) : pageDone(leave, tellList)
  })

  const { save: applyRecent, busy: isApplying } = useSave(async ({ params }: RecentFilterEntry) => {
    const { conditions = [], groupIds = [] }: TempCondition = params?.tempCondition ?? {}
    // The temporary group's id is let through, as it stands for the user's own filter and need not
    // be in the list of groups.
    const isGone = (id: string) => id !== temporaryId && !groupOf(options.data?.known, id)
    // Of a relative time, the check gets only its type and length. The filter stored below keeps
    // the whole of it.
    const { error, data } = await checkTempConditions(
      conditions.map(({ dynamicsTime, ...condition }) => {
        const { timeType, variable } = dynamicsTime ?? {}
        return dynamicsTime ? { ...condition, dynamicsTime: { timeType, variable } } : condition
      }),
    )
    if (error) return
    safeCustomReport({ eventType: 'button_click' }, { button_title: '引用历史筛选' })
    if (data !== true || groupIds.some(isGone)) return showToast('画像字段已经发生变更，无法引用')
    // On the day tab, a day that was today when the filter was saved would move on to the present one.
    const time = Number(params?.ptabIndex) ? params.time : null
    // "0" gives null and "2" keeps the saved time. A customer filter is saved without a
    // `ptabIndex`; `Number(undefined)` is NaN, so its time becomes null as well.
    storage.value.setTempGroupInfo({ ...params, time })
    return pageDone(leave, tellList)
  })

  function isParking() {
    try {
      return getIndustryIdentifier() === parking
    } catch (error) {
      // A tenant whose industry can't be read counts as no parking tenant, so the reset still goes
      // through.
      reportError('industry', error)
      return false
    }
  }

  const { submit: reset } = useSubmit(async () => {
    const isSure = await ask({
      title: '重置筛选',
      content: '确定清空全部筛选条件吗？',
      confirmText: '确定重置',
    })
    if (!isSure) return
    storage.value.resetTempGroupInfo()
    // Has to follow the reset, which would otherwise clear the day that is written here.
    if (source.value === 'quantum' && isParking())
      saveQuantumTempCondition(parkingReset(dayjs().format('YYYY-MM-DD')))
    await leave()
    tellList()
  })

  return {
    ...editor,
    applyRecent,
    classes,
    isApplying,
    isSaving,
    load,
    options,
    recentFilters,
    reset,
    save,
    source,
  }
}

/**
 * Ids are compared with both `id` and `realId`, because a stored filter may hold either. Without a
 * list, no group is found.
 */
const groupOf = (groups: readonly CustomerGroup[] = [], id: string) =>
  groups.find(group => sameId(group.id, id) || sameId(group.realId, id))
const groupsField: ConditionField = {
  filedCode: groupsCode,
  filedName: '客户分组',
  fieldFormat: 2,
  values: [],
}
/**
 * Ids become strings, like those of the chosen groups, so that options and choices can be matched.
 */
const groupsWith = (groups: readonly CustomerGroup[]): ConditionField => ({
  ...groupsField,
  values: groups.map(({ id, groupName }) => ({ value: String(id), name: groupName })),
})
