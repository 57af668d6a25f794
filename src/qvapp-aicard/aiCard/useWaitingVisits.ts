/** Receptions that wait to be matched to a visit. */
import { ref, watch } from 'vue'
import { useTimeoutFn } from '@vueuse/core'
import {
  getVirtualVisitRecords,
  ignoreAllVirtualVisitAudio,
  ignoreVirtualVisitAudio,
} from '@/api/virtualVisit'
import { usePagedList } from '@/composables/usePagedList'
import { useRowSubmit } from '@/composables/useSubmit'
import { ask } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { openPage, pageUrl } from '@/platform/pages'
import { dataOf } from '@/qv-base/http/dataOf'
import { modelOf } from '@/utils/deviceModel'
import { hasRecording, type VirtualVisit } from '@/utils/virtualVisit'
import {
  getWaitingVisitAudioPage,
  ignoreAllWaitingVisitAudio,
  ignoreWaitingVisitAudio,
} from '../api/badgeHome'
import { getManagerWifiStatus, sendNoConnectNotice } from '../api/visitManager'
import type { HintPopup } from './control/hints'
import { useLastShown } from './useLastShown'
import { settleMs } from './util'

type Paging = { page: number; size: number }

const sources = {
  badge: {
    page: getWaitingVisitAudioPage,
    ignore: ignoreWaitingVisitAudio,
    ignoreAll: ignoreAllWaitingVisitAudio,
    route: '/qvapp-aicard/aiCard/virtual-visit-list',
  },
  interflow: {
    page: (paging: Paging) => getVirtualVisitRecords({ ...paging, status: 0 }),
    ignore: ignoreVirtualVisitAudio,
    ignoreAll: ignoreAllVirtualVisitAudio,
    route: '/qvapp-aicard/aiCard/virtual-visit-list-hutong',
  },
}

/** `onReloaded` runs when the list has been loaded again after an ignore. */
export function useWaitingVisits(kind: keyof typeof sources, size: number, onReloaded?: () => void) {
  const source = sources[kind]
  const record = usePagedList<VirtualVisit>(({ page }) => source.page({ page, size }), { size })

  /** Rows have just moved: a finger may be on its way to the one that was there before. More rows below move none. */
  const isUnsettled = ref(false)
  const { start } = useTimeoutFn(() => (isUnsettled.value = false), settleMs, { immediate: false })
  function settle() {
    isUnsettled.value = true
    start()
  }
  watch(
    () => record.list,
    (list, before) => before.some(({ id }, at) => list[at]?.id !== id) && settle(),
  )

  const { submit: ignore } = useRowSubmit(async (_id: string, request: () => Promise<unknown>) => {
    dataOf(await request())
    if (await record.rebuild()) onReloaded?.()
  })

  async function onIgnoreAll() {
    const title = `忽略全部 ${record.total} 次接待？`
    if (await ask({ title, confirmText: '忽略', danger: true })) await ignore('all', source.ignoreAll)
  }

  return {
    record,
    isUnsettled,
    settle,
    onIgnore: ({ id = '' }: VirtualVisit) => ignore(id, () => source.ignore({ id })),
    onIgnoreAll,
    onMore: () => openPage(source.route),
    /** Marks the rows whose recordings are still on the badge by the badge's own Wi-Fi link. */
    updateRecordList(isOnWifi: unknown) {
      for (const row of record.list) if (!hasRecording(row)) row.syncAudio = isOnWifi ? 2 : 1
    },
  }
}
export type WaitingVisits = ReturnType<typeof useWaitingVisits>

/** The first of them, beneath the badge. */
export function useWaitingPreview(kind: keyof typeof sources, onReloaded?: () => void) {
  const waiting = useWaitingVisits(kind, 3, onReloaded)
  const { record, isUnsettled, settle } = waiting
  const last = useLastShown(`waiting ${kind}`, () => ({ list: record.list, total: record.total }))
  Object.assign(record, last)
  const isPlaced = ref(Boolean(last))
  // Old rows may have changed since, and new ones appear under a finger that meant something else.
  isUnsettled.value = true
  async function load() {
    if (await record.refresh()) onReloaded?.()
  }
  let first: Promise<void> | undefined = load().finally(() => {
    first = undefined
    isPlaced.value = true
    settle()
  })
  return { ...waiting, isPlaced, fetchVisitAudioPage: () => first ?? load() }
}
export type WaitingPreview = ReturnType<typeof useWaitingPreview>

export const notConnected = () =>
  sendNoConnectNotice().catch(error => reportError('no-connect notice', error))

export function openWaitingRecording(entry: VirtualVisit) {
  const id = entry.mateAudioId
  if (hasRecording(entry))
    void openPage(pageUrl('/pages/voice-detail/index', { id, sourceType: 1, sourceTypeId: id }))
}

/** Explains why a waiting reception has no recording yet, or offers the one that it has. */
export function onVirtualListItem(entry: VirtualVisit, provider: string | undefined, hint: HintPopup) {
  async function checkConnection() {
    const { data } = await getManagerWifiStatus()
    // The popup may be closed, or show another reception, by now.
    if (hint.getType() !== 'not-synced') return
    hint.editType(Number(data?.onlineStatus) === 1 ? 'connect-success' : 'connect-failed')
  }

  const syncAudio = Number(entry.syncAudio)
  if (hasRecording(entry))
    hint.open({ type: 'not-associated', cbHasClosePup: false, onPositive: () => openWaitingRecording(entry) })
  else if (syncAudio === 2) hint.open({ type: 'connect-success' })
  else if (syncAudio === 1 && modelOf({ provider }).reachedBy === 'wifi')
    hint.open({ type: 'dudu-not-connected', onPositive: notConnected })
  else if (syncAudio === 1)
    hint.open({ type: 'not-synced', cbHasClosePup: false, onNegative: checkConnection })
}
