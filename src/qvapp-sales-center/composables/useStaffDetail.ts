/*
 * Loads one staff member's info and summary for a detail page and reports the visit. load() waits
 * for the info first, and a refusal or a closed page ends it there. An operator flag of exactly
 * false then starts voice tracking and sends the view event, after which polling starts and the
 * summary loads. The two loads share state: a refused info request also wipes the summary and the
 * remembered first view.
 */
import { ref } from 'vue'
import {
  getLatestSummary,
  getStaffDetailInfo,
  requestFirstViewSummary,
  sendViewEvent,
  type SummaryRecord,
} from '@/api/staff-center-api'
import { useLoad } from '@/composables/useLoad'
import { usePoll } from '@/composables/usePoll'
import { reportError } from '@/platform/log'
import { onPageUnload } from '@/platform/pages'
import { getEstateRole } from '@/qv-base/http/interfaces/project'
import { getEstateInfoSync } from '@/qv-base/utils/store'
import { voiceSales } from '@/stores/voiceSales'
import { makeClientSessionId } from '@/stores/voiceSalesHelpers'
import { formatLocalDateTime } from '@/utils/date'
import { check, isPermissionDenied, upper } from '../utils/checks'
import { normalizeStaffSummary } from '../utils/staffSummary'

const finalWithoutTask = [
  'INCOMPLETE',
  'CONFIG_INCOMPLETE',
  'UNCONFIGURED',
  'NO_DATA',
  'INSUFFICIENT_SAMPLE',
  'FAILED',
]

/** Unknown (null) when the role can't be read; the visit is then neither counted nor tracked. */
async function readOperatorFlag(): Promise<boolean | null> {
  const estateId = getEstateInfoSync().id
  try {
    check(estateId, '员工详情缺少当前项目信息，无法刷新运营者角色')
    const { code, data } = await getEstateRole({ estateId })
    check(String(code) === '0' && data, '当前项目角色数据加载失败')
    // An operator in either role counts. Number() accepts both 1 and '1', and a missing role gives
    // NaN, which does not match.
    return [data.tenantRole, data.estateRole].some(role => Number(role?.isOperator) === 1)
  } catch (error) {
    reportError('operator role', error)
    return null
  }
}

export function useStaffDetail(userId: () => string, revealComment: () => Promise<void>) {
  const enterTime = formatLocalDateTime()
  const isRefused = ref(false)
  let eventId = ''
  let isViewSent = false
  let isClosed = false
  let firstView: SummaryRecord | undefined
  let infoLoad: Promise<boolean> | undefined
  let hasInfo = false

  const info = useLoad(
    async () => {
      try {
        // The page itself shows why it has nothing to show.
        const options = hasInfo ? undefined : ({ isShowToast: 'none' } as const)
        const answer = await getStaffDetailInfo(userId(), undefined, options)
        if (isPermissionDenied(answer)) throw answer
        hasInfo = true
        isRefused.value = false
        return answer
      } catch (failure) {
        if (!isPermissionDenied(failure)) throw failure
        isRefused.value = true
        // With firstView cleared as well, a later summary load can't fall back on a task from
        // before the refusal.
        summary.data = firstView = undefined
        return null
      }
    },
    { fallbackError: '员工信息加载失败' },
  )
  // Overlapping callers share the running request. The slot empties once it settles, so a later
  // call loads afresh.
  const loadInfo = () => (infoLoad ??= info.refresh().finally(() => (infoLoad = undefined)))

  let isFollowing = false
  const summary = useLoad(
    async () => {
      const options = isFollowing ? ({ isShowToast: 'none' } as const) : undefined
      const { data: latest } = await getLatestSummary(userId(), undefined, options)
      if (latest?.hasSummary === true) return { summary: normalizeStaffSummary(latest) }
      // The first view is requested once and remembered. Later rounds replace it with the latest
      // answer if that carries a status, and otherwise keep it, so polling does not request it
      // again.
      if (!firstView) {
        const { data } = await requestFirstViewSummary(userId())
        const status = upper(data?.taskStatus || data?.status)
        // A status outside the final list needs a task id: NO_DATA without one passes, PROCESSING
        // without one fails the load.
        check(
          data && status && (data.taskId || finalWithoutTask.includes(status)),
          '总结生成任务数据格式异常',
        )
        firstView = data
      } else if (latest?.taskStatus || latest?.status) firstView = latest
      // EMPTY holds only while firstView brings no summaryStatus of its own, because the spread
      // comes after it.
      return { summary: normalizeStaffSummary({ summaryStatus: 'EMPTY', ...firstView }) }
    },
    { fallbackError: '总结加载失败' },
  )
  // A second load in parallel would ask for the first view twice.
  const loadSummary = () => summary.loading || summary.refresh()
  const poll = usePoll(async () => {
    if (summary.data?.summary.status !== 'PROCESSING') return
    isFollowing = true
    await loadSummary()
    isFollowing = false
    if (summary.isRefused) summary.data = undefined
  }, 5000)

  function sendView() {
    if (isViewSent) return
    isViewSent = true
    // A failed send clears isViewSent, so the next load() sends again, under the same id.
    eventId ||= makeClientSessionId(`staff-${userId()}`)
    sendViewEvent(userId(), { eventId, viewTime: formatLocalDateTime() }).catch(() => (isViewSent = false))
  }

  async function load() {
    const operatorFlag = readOperatorFlag()
    if (!(await loadInfo()) || !info.data || isClosed) return
    const isOperator = await operatorFlag
    // The page may have closed during the wait. Tracking started now would come after its
    // endManualTracking.
    if (isClosed) return
    if (isOperator === false) {
      if (info.data?.canStartVoiceSession === true)
        voiceSales.send('startManualTracking', userId(), enterTime)
      sendView()
    }
    poll.start()
    await loadSummary()
    await revealComment()
  }

  onPageUnload(() => {
    isClosed = true
    voiceSales.send('endManualTracking', userId())
  })
  return { info, summary, isRefused, enterTime, load }
}
