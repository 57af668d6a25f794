/** The project's shortcuts by category, and what pinning one does. */
import { until } from '@vueuse/core'
import { computed, ref } from 'vue'
import { useLatest } from '@/composables/useLatest'
import { useLoad } from '@/composables/useLoad'
import { useRowSubmit } from '@/composables/useSubmit'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import { isUnanswered } from '@/qv-base/http/failure'
import { collectLogs } from '@/qv-base/utils/logs'
import { getEstateInfoSync } from '@/qv-base/utils/store'
import {
  getPinTopConfig,
  getShortcutGroupsByCategory,
  getShortcutGroupsBySource,
  pinShortcut,
  unpinShortcut,
  type PinnedEntrance,
  type ProjectShortcut,
  type ShortcutCategory,
} from '@/services/top-trance'

/**
 * A category with its name and id copied to `label` and `value`; its other fields come along
 * through the index signature.
 */
interface TabOption {
  label: string
  value: string
  shortcuts?: ProjectShortcut[]
  [field: string]: any
}
export interface ShortcutSection {
  title: string
  shortcuts: ProjectShortcut[]
}

/** What the project recommends; the server doesn't know this tab. */
const featured: TabOption = { label: '精选', value: '1', shortcuts: [] }

/**
 * An error is caught here because it would otherwise reach `togglePin`, which would announce a
 * failure for a change that had succeeded.
 */
const report = (button_title: string) => {
  try {
    collectLogs.customReport({ eventType: 'button_click' }, { button_title })
  } catch (error) {
    reportError('report', error)
  }
}

/** The pins that are no shortcut of the project: customers, groups, single agents. */
function otherPins(pins: readonly PinnedEntrance[], shortcuts: readonly ProjectShortcut[]) {
  // Shortcuts without a `topUpId` are left out of the set, so they can't match a pin.
  const known = new Set(shortcuts.map(({ topUpId }) => topUpId).filter(Boolean))
  return pins.filter(({ id }) => !known.has(id))
}

/**
 * Gives a pin the shape of a shortcut, so that it can be listed and unpinned like one. Pin 7
 * becomes `pin-7`, which keeps it apart from a shortcut with id 7, while `topUpId` holds the 7
 * that unpinning sends.
 */
const asShortcut = (pin: PinnedEntrance): ProjectShortcut => ({
  ...pin,
  id: `pin-${pin.id}`,
  icon: typeof pin.icon === 'string' ? { url: pin.icon } : pin.icon,
  topUp: true,
  topUpId: pin.id,
})

export function useShortcuts() {
  const estateId = ref('')
  const tabOptions = ref<TabOption[]>([featured])
  const activeTabIndex = ref(0)
  const sources = ref<ShortcutCategory[]>([])
  const pins = ref<PinnedEntrance[]>([])

  const all = computed(() => tabOptions.value.flatMap(({ shortcuts }) => shortcuts ?? []))
  // A category tab shows one untitled section with its shortcuts, pinned or not. The featured tab
  // puts the pins first and then, by source, what is not pinned, so a pinned shortcut isn't
  // repeated below; its empty sections are dropped.
  const sections = computed<ShortcutSection[]>(() => {
    const tab = tabOptions.value[activeTabIndex.value]
    if (tab && tab.value !== featured.value) return [{ title: '', shortcuts: tab.shortcuts ?? [] }]
    const pinned = [
      ...all.value.filter(({ topUp }) => topUp),
      ...otherPins(pins.value, all.value).map(asShortcut),
    ]
    return [
      { title: '已置顶', shortcuts: pinned },
      ...sources.value.map(({ sourceName, shortcuts }) => ({
        title: sourceName,
        shortcuts: (shortcuts ?? []).filter(({ topUp }) => !topUp),
      })),
    ].filter(({ shortcuts }) => shortcuts.length)
  })

  function showCategories(data: unknown) {
    const categories = (Array.isArray(data) ? (data as ShortcutCategory[]) : []).map(category => ({
      ...category,
      label: category.categoryName,
      value: category.categoryId,
    }))
    tabOptions.value = [featured, ...categories]
    // The featured tab in front makes `categories.length` the last valid index: with two
    // categories, an active index of 4 becomes 2.
    activeTabIndex.value = Math.min(activeTabIndex.value, categories.length)
  }

  const { begin } = useLatest()
  /** A list whose request fails keeps what it showed. */
  const state = useLoad(async () => {
    // Must come before the first await, so that a refresh started later outdates this one.
    const isLatest = begin()
    const [categories, config, groups] = await Promise.all([
      getShortcutGroupsByCategory(estateId.value),
      getPinTopConfig({ estateId: estateId.value }),
      getShortcutGroupsBySource(estateId.value),
    ])
    // An overtaken refresh writes nothing, so a slow old answer can't undo a newer state.
    if (!isLatest()) return
    if (!config.error) pins.value = config.data?.pinTopUps ?? []
    if (!groups.error && Array.isArray(groups.data)) sources.value = groups.data
    // Thrown after pins and sources are stored, so a failure of the categories doesn't discard the
    // other two answers.
    if (categories.error) throw categories.error
    showCategories(categories.data)
    return tabOptions.value
  })

  async function load() {
    // The refresh after a tap reuses this id, so `load` has to run before `togglePin`.
    estateId.value = String(getEstateInfoSync().id ?? '')
    await masked('', state.refresh, { taps: true })
  }

  /** Returns whether the server may have changed something. */
  async function change({ id, name, topUp, topUpId = '' }: ProjectShortcut): Promise<boolean> {
    // `topUp` is the state before the tap. Unpinning sends the id of the pin, pinning the id of
    // the shortcut.
    const { error } = topUp
      ? await unpinShortcut({ estateId: estateId.value, appTopUpId: topUpId })
      : await pinShortcut(estateId.value, { shortcutId: id })
    if (error) {
      showToast(error.msg || (topUp ? '取消置顶失败' : '添加置顶失败'))
      // Without an answer the server may still have acted, so the caller refreshes; after a
      // refusal the shown state still holds.
      return isUnanswered(error)
    }
    showToast(topUp ? '已取消置顶' : '已添加置顶')
    report(`${topUp ? '取消置顶：' : '置顶应用：'}${name}`)
    return true
  }

  /** The next tap on the same shortcut needs the state that the refresh brings. */
  const { submit: togglePin } = useRowSubmit(async (shortcut: ProjectShortcut) => {
    try {
      // A refusal ends here without a refresh. A thrown error gets a toast and goes on to the
      // refresh, as the outcome is unknown.
      if (!(await change(shortcut))) return
    } catch (error) {
      reportError('pinning', error)
      showToast('操作异常，请稍后重试')
    }
    void state.refresh()
    // The refresh after a tap on another shortcut replaces this one.
    await until(() => state.loading).toBe(false)
  }, 'id')

  return { tabOptions, activeTabIndex, sections, state, load, togglePin }
}
