/** What the user has pinned in the project, and all applications that the project offers. */
import { ref } from 'vue'
import { useLatest } from '@/composables/useLatest'
import { useSubmit } from '@/composables/useSubmit'
import { showToast } from '@/platform/dialogs'
import { getEstateInfoSync } from '@/qv-base/utils/store'
import {
  cancelTopUp,
  getPinTopConfig,
  getShortcutGroupsByCategory,
  saveTopUp,
  type PinnedEntrance,
  type ShortcutCategory,
} from '@/services/top-trance'

export function useEntrances() {
  const pins = ref<PinnedEntrance[]>([])
  const categories = ref<ShortcutCategory[]>([])
  const state = ref<'loading' | 'ready' | 'failed'>('loading')
  const { begin } = useLatest()
  const estateId = () => String(getEstateInfoSync().id ?? '')

  let shownEstate = ''

  /** What is on show stays when a later load fails, but not under another project. */
  async function load() {
    const isLatest = begin()
    const id = estateId()
    if (id !== shownEstate) {
      pins.value = []
      categories.value = []
      state.value = 'loading'
      shownEstate = id
    }
    const [pinned, groups] = await Promise.all([
      getPinTopConfig({ estateId: id }),
      getShortcutGroupsByCategory(id),
    ])
    if (!isLatest()) return
    if (!pinned.error) pins.value = pinned.data?.pinTopUps ?? []
    if (!groups.error) categories.value = Array.isArray(groups.data) ? groups.data : []
    const isEmpty = !pins.value.length && !categories.value.length
    state.value = isEmpty && (pinned.error || groups.error) ? 'failed' : 'ready'
  }

  async function unpin({ id = '', name }: PinnedEntrance) {
    if (!(await cancelTopUp({ appTopUpId: id, estateId: estateId() }, true, `取消置顶：${name}`)))
      return false
    showToast({ title: '已取消置顶', icon: 'none' })
    await load()
    return true
  }

  /** The pin stays the same one under its new name. */
  const { submit: rename, busy: isRenaming } = useSubmit(async (entrance: PinnedEntrance, name: string) => {
    const { id, ...fields } = entrance
    if (!(await saveTopUp({ ...fields, name, topUpId: id, estateId: estateId() }))) return false
    await load()
    return true
  })

  return { pins, categories, state, load, unpin, rename, isRenaming }
}
