import { shallowRef } from 'vue'
import type { VorId } from '@/api/customerApi'
import {
  createCollaborateLink,
  getCollaborateConfig,
  saveCollaborateConfig,
  type ShareConfig,
} from '@/api/customerCollaborateApi'
import { useLatest } from '@/composables/useLatest'
import { useReread } from '@/composables/useReread'
import { saveWithoutForm } from '@/composables/useSave'

export const linkVisibilities = [
  { value: 0, text: '仅添加的协作者可通过链接打开内容' },
  { value: 1, text: '项目内获得链接的人可查看' },
  { value: 2, text: '互联网上获得链接的人可查看' },
]
/** Days. */
export const linkExpiries = [
  { value: 1, text: '1天后失效' },
  { value: 7, text: '7天后失效' },
  { value: 30, text: '30天后失效' },
  { value: 0, text: '永久有效' },
]
/** Only for collaborators: a link that is switched on must not be public because the former one was. */
export const newLink = { linkVisibility: 0, linkExpire: 7 }

type ShownConfig = Omit<ShareConfig, 'linkSwitch'> & { linkSwitch: boolean }

const isOn = (value: unknown) => Boolean(value) && value !== '0'

/** How a customer is shared, as the server keeps it. */
export function useShareConfig(customer: () => { sourceId: string; vorId: VorId }) {
  const shareConfig = shallowRef<ShownConfig>({
    id: '',
    linkSwitch: false,
    linkVisibility: null,
    linkExpire: null,
  })
  /** What the server has. */
  let stored = shareConfig.value
  const latest = useLatest()

  /** Resolves to the failure, if there was one. */
  async function load(): Promise<unknown> {
    const isLatest = latest.begin()
    const { error, data } = await getCollaborateConfig(customer())
    if (error) return error
    if (!isLatest()) return
    const base = { id: '', linkVisibility: null, linkExpire: null }
    stored = shareConfig.value = { ...base, ...data, linkSwitch: isOn(data?.linkSwitch) }
  }

  /** Each save sends all settings, so an older one must not arrive last. */
  let saving: Promise<unknown> = Promise.resolve()

  /** Shows the change at once; a refused one is taken back. */
  async function save(change: Partial<ShownConfig>): Promise<boolean> {
    latest.invalidate()
    const changed = (shareConfig.value = { ...shareConfig.value, ...change })
    const { id, linkSwitch, linkVisibility = null, linkExpire = null } = changed
    const answer = saving.then(() =>
      saveCollaborateConfig({ id, linkSwitch: linkSwitch ? 1 : 0, linkVisibility, linkExpire }),
    )
    saving = answer
    const { error } = await answer
    if (!error) stored = changed
    else if (shareConfig.value === changed) shareConfig.value = stored
    return !error
  }

  /** Made anew for every share; '' when it failed. */
  async function createLink(): Promise<string> {
    await saving
    const { data } = await createCollaborateLink({ collaborateId: shareConfig.value.id })
    return typeof data === 'string' ? data : ''
  }
  useReread(async () => !(await load()))
  return {
    shareConfig,
    load,
    save: (change: Partial<ShownConfig>) => saveWithoutForm(() => save(change)),
    createLink,
  }
}
