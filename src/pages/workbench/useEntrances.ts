/** What the user has pinned in the project, and all applications that the project offers. */
import { computed } from 'vue'
import { useLoad } from '@/composables/useLoad'
import { useSave } from '@/composables/useSave'
import { showToast } from '@/platform/dialogs'
import { getEstateInfoSync } from '@/qv-base/utils/store'
import { lastAnswer, orLastAnswer, untilTooSlow } from '@/services/lastAnswer'
import {
  cancelTopUp,
  getPinTopConfig,
  getShortcutGroupsByCategory,
  saveTopUp,
  type PinnedEntrance,
  type ShortcutCategory,
} from '@/services/top-trance'

interface Entrances {
  pins: PinnedEntrance[]
  categories: ShortcutCategory[]
}

export function useEntrances() {
  const estateId = () => String(getEstateInfoSync().id ?? '')

  /** When one of the two requests fails, its half keeps what it showed. */
  async function fetchEntrances(id: string): Promise<Entrances> {
    const [pinned, groups] = await Promise.all([
      orLastAnswer(
        'pins',
        () => getPinTopConfig({ estateId: id }),
        // Pinned customers are left out, as their pages can't open without a network.
        ({ pinTopUps }) => ({ pinTopUps: pinTopUps?.filter(({ type }) => type !== 'CUSTOMER') }),
      ),
      // Without a project the session has ended, and the toast of this failure would hide the reason.
      id ? orLastAnswer('entrances', () => getShortcutGroupsByCategory(id)) : { data: [], error: undefined },
    ])
    const loadedGroups = Array.isArray(groups.data) ? groups.data : []
    const loaded = {
      pins: pinned.error ? pins.value : (pinned.data?.pinTopUps ?? []),
      categories: groups.error ? categories.value : loadedGroups,
    }
    const error = pinned.error || groups.error
    if (error && !loaded.pins.length && !loaded.categories.length) throw error
    return loaded
  }
  const state = useLoad(fetchEntrances)
  const pins = computed(() => state.data?.pins ?? [])
  const categories = computed(() => state.data?.categories ?? [])

  function showLastKnown() {
    const known = lastAnswer<ShortcutCategory[]>('entrances')
    if (state.status !== 'loading' || !Array.isArray(known)) return
    state.data = {
      pins: lastAnswer<{ pinTopUps?: PinnedEntrance[] }>('pins')?.pinTopUps ?? [],
      categories: known,
    }
  }

  let shownEstate: string | undefined
  /** Another project starts from the skeleton; the same one is refreshed in place. */
  async function load() {
    if (estateId() === shownEstate) await state.refresh()
    else {
      void untilTooSlow().then(showLastKnown)
      await state.load((shownEstate = estateId()))
    }
  }

  async function unpin({ id = '', name }: PinnedEntrance) {
    if (!(await cancelTopUp({ appTopUpId: id, estateId: estateId() }, true, `取消置顶：${name}`)))
      return false
    showToast({ title: '已取消置顶', icon: 'none' })
    await load()
    return true
  }

  /** The pin stays the same one under its new name. */
  const { save: rename, busy: isRenaming } = useSave(async (entrance: PinnedEntrance, name: string) => {
    const { id, ...fields } = entrance
    if (!(await saveTopUp({ ...fields, name, topUpId: id, estateId: estateId() }))) return false
    await load()
    return true
  })

  return { pins, categories, state, load, unpin, rename, isRenaming }
}
