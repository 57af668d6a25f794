import { computed, reactive, watch } from 'vue'
import {
  getForcingDetail,
  getMissingDetail,
  getRealTimeFragmentSummary,
  getRealTimeSummary,
  isAnalysing,
  type ForcingDetail,
  type MissingDetail,
  type RealTimeRecordGroup,
  type RealTimeRecordStep,
  type RealTimeSummary,
  type ReminderKind,
} from '@/api/realTimeApi'
import { reportError } from '@/platform/log'
import { isRefusal } from '@/qv-base/http/failure'
import type { HttpRequestOptions } from '@/qv-base/http/http'
import { latestTagTime } from './realTimeSteps'
import { useLatest } from './useLatest'
import { usePoll } from './usePoll'

export interface LiveReception {
  realTimeSummary: RealTimeSummary
  /** One entry a template. */
  realTimeRecordListArr: RealTimeRecordGroup[]
  /** The steps of the first template, in the server's order. */
  readonly realTimeRecordList: RealTimeRecordStep[]
  readonly realTimeRecordListTemplates: Omit<RealTimeRecordGroup, 'infos'>[]
  /** "failed": nothing has ever come. */
  recordState: 'loading' | 'ready' | 'failed'
  forcingDetail: ForcingDetail
  missingDetail: MissingDetail
  /** End of the newest step (ms) whose reminder is shown. */
  lastTime: Partial<Record<ReminderKind, number>>
  fetchAudioRealTimeSummary(options?: Options): Promise<void>
  /**
   * `isRetry`: a step was sent for another analysis, and is waited for anew.
   * Returns false when the server refuses: asking again soon can't help.
   */
  fetchAudioRealTimeFragmentSummary(options?: Options & { isRetry?: boolean }): Promise<boolean>
  getReminder(kind: ReminderKind, options?: Options): Promise<boolean>
  /** Another reception comes, or none: answers under way count no more. */
  resetRealTimeData(): void
}

type Options = Pick<HttpRequestOptions, 'isShowToast'>
const quiet = { isShowToast: 'none' } as const
const pendingPeriod = 5000
/** A step that is still being analysed after this long is left to the page's own refresh. */
const longestFastPoll = 10 * 60_000

const empty = () => ({
  realTimeSummary: {} as RealTimeSummary,
  realTimeRecordListArr: [] as RealTimeRecordGroup[],
  recordState: 'loading' as LiveReception['recordState'],
  forcingDetail: {} as ForcingDetail,
  missingDetail: {} as MissingDetail,
  lastTime: {} as LiveReception['lastTime'],
})

/**
 * What the server makes of a reception while it runs. The page says when to load; what is still being analysed is
 * asked for again every 5 s. Nothing is loaded without a visit.
 */
export function useLiveReception({
  visitId,
  reminders = true,
}: {
  visitId: () => string | undefined
  /** New steps load the reminders that they raise. */
  reminders?: boolean
}): LiveReception {
  const state = reactive(empty())
  const loads = { summary: useLatest(), record: useLatest(), forcing: useLatest(), missing: useLatest() }
  const steps = computed(() => state.realTimeRecordListArr[0]?.infos ?? [])

  /** After a refusal an analysis can't be followed any more, so it shows as failed. */
  function endRefused(analysis: { status?: number }, error: unknown) {
    if (isRefusal(error) && isAnalysing(analysis.status)) analysis.status = -1
  }

  async function fetchAudioRealTimeSummary(options?: Options) {
    const id = visitId()
    if (!id) return
    const isLatest = loads.summary.begin()
    try {
      const { data } = await getRealTimeSummary(id, options)
      if (isLatest()) state.realTimeSummary = data ?? {}
    } catch (error) {
      if (!isLatest()) return
      reportError('live summary', error)
      endRefused(state.realTimeSummary, error)
    }
  }

  /** Since when each step is seen under analysis. */
  const awaitedSince = new Map<string, number>()
  function noteAwaited() {
    for (const { fileId, status } of steps.value) {
      if (!isAnalysing(status)) awaitedSince.delete(fileId)
      else if (!awaitedSince.has(fileId)) awaitedSince.set(fileId, Date.now())
    }
  }
  const isAwaited = ({ fileId, status }: RealTimeRecordStep) =>
    isAnalysing(status) && Date.now() - (awaitedSince.get(fileId) ?? Date.now()) < longestFastPoll

  async function fetchAudioRealTimeFragmentSummary({
    isRetry,
    ...options
  }: Options & { isRetry?: boolean } = {}) {
    const id = visitId()
    if (!id) return true
    if (isRetry) awaitedSince.clear()
    const isLatest = loads.record.begin()
    try {
      const { data } = await getRealTimeFragmentSummary(id, options)
      if (!isLatest()) return true
      state.realTimeRecordListArr = Array.isArray(data) ? data : []
      noteAwaited()
      state.recordState = 'ready'
    } catch (error) {
      if (!isLatest()) return true
      reportError('live transcript', error)
      if (state.recordState !== 'ready') state.recordState = 'failed'
      if (!isRefusal(error)) return true
      // So long ago that the fast poll no longer asks for them.
      for (const { fileId } of steps.value) awaitedSince.set(fileId, 0)
      return false
    }
    if (reminders) await Promise.all([setLastTime('missing', options), setLastTime('forcing', options)])
    return true
  }

  async function getReminder(kind: ReminderKind, options?: Options) {
    const id = visitId()
    if (!id) return false
    const isLatest = loads[kind].begin()
    try {
      const { data } = await (kind === 'forcing' ? getForcingDetail : getMissingDetail)(id, options)
      if (!isLatest()) return false
      const reminder: ForcingDetail & MissingDetail = data ?? {}
      // Without a text and a state it is still being written.
      if (!reminder.forcingSummary && !reminder.missingSummary) reminder.status ??= 0
      state[`${kind}Detail`] = reminder
      return true
    } catch (error) {
      reportError('reminder', error, kind)
      if (isLatest()) endRefused(state[`${kind}Detail`], error)
      return false
    }
  }

  /** A reminder is loaded once for each new step that raises it; one that did not load is tried again. */
  const asked: LiveReception['lastTime'] = {}
  async function setLastTime(kind: ReminderKind, options: Options) {
    const time = latestTagTime(steps.value, kind)
    if (time === undefined) delete state.lastTime[kind]
    if (time === undefined || time === state.lastTime[kind] || time === asked[kind]) return
    asked[kind] = time
    if (await getReminder(kind, options)) state.lastTime[kind] = time
    if (asked[kind] === time) delete asked[kind]
  }

  const isPending = {
    summary: () => isAnalysing(state.realTimeSummary.status),
    record: () => steps.value.some(isAwaited),
    forcing: () => isAnalysing(state.forcingDetail.status),
    missing: () => isAnalysing(state.missingDetail.status),
  }
  const isAnyPending = computed(() => Object.values(isPending).some(test => test()))
  const poll = usePoll(
    () =>
      Promise.all([
        isPending.summary() && fetchAudioRealTimeSummary(quiet),
        isPending.record() && fetchAudioRealTimeFragmentSummary(quiet),
        isPending.forcing() && getReminder('forcing', quiet),
        isPending.missing() && getReminder('missing', quiet),
      ]),
    pendingPeriod,
  )
  watch(isAnyPending, now => (now ? poll.start() : poll.stop()))

  function resetRealTimeData() {
    for (const load of Object.values(loads)) load.invalidate()
    delete asked.forcing
    delete asked.missing
    awaitedSince.clear()
    Object.assign(state, empty())
  }

  return Object.assign(state, {
    realTimeRecordList: steps,
    realTimeRecordListTemplates: computed(() =>
      state.realTimeRecordListArr.map(({ infos: _, ...template }) => template),
    ),
    fetchAudioRealTimeSummary,
    fetchAudioRealTimeFragmentSummary,
    getReminder,
    resetRealTimeData,
  }) as unknown as LiveReception
}
