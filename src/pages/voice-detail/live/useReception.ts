/*
 * Gathers the state of a running reception for the page. `open` loads the visit card first, since
 * the visit id may come from it, then the pieces, the summary and the steps, and only then starts
 * the poll. The poll repeats those three and also refreshes the risk and the card, so a changed
 * name reaches the title through the watch. Feedback draws its subject from the same card and
 * reloads the steps through `live`.
 */
import { nextTick, watch } from 'vue'
import { getRealTimeFeedbackList } from '@/api/realTimeApi'
import { useLiveReception } from '@/composables/useLiveReception'
import { usePoll } from '@/composables/usePoll'
import { useReread } from '@/composables/useReread'
import { reportError } from '@/platform/log'
import { getUserInfoSync } from '@/qv-base/utils/store'
import { useVoiceDetail } from '../context'
import { failureOf } from '../recordingRules'
import { useFragments } from './useFragments'
import { useRealTimeFeedback } from './useRealTimeFeedback'

/**
 * Passed along by the poll and the reread; the first load in `open` goes without it.
 */
const quiet = { isShowToast: 'none' } as const
const refreshPeriod = 60_000

/** A running reception on the recording page: what has come so far, and once a minute what is new. */
export function useReception(refreshRisk: () => unknown) {
  const detail = useVoiceDetail()
  // With `||` an empty id in the options also falls through to the card.
  const visitId = () => detail.options.visitId || detail.visitCard.visitId || ''
  const virtualId = () => detail.options.virtualId ?? ''
  const live = useLiveReception({ visitId })
  const fetchAudioFragment = useFragments(visitId)

  const feedback = useRealTimeFeedback({
    // Read anew at each submission, so a name or summary that came in later goes along.
    subject: () => ({
      virtuallyVisitId: virtualId(),
      visitId: visitId(),
      customerName: detail.visitCard.cusName,
      customerPhone: detail.visitCard.phone,
      visitTime: detail.visitCard.visitTime,
      dealStatus: detail.visitCard.dealStatus,
      consultantName: detail.visitCard.majorSaleUser?.name,
      summaryForcing: live.forcingDetail.forcingSummary,
    }),
    reload: () => live.fetchAudioRealTimeFragmentSummary(),
    showsToast: true,
  })

  // Catches its own error, unlike getFragmentInfo, so a caller can await it without a catch; the
  // nextTick lets Vue render the new pieces before it resolves.
  async function fetchFragments() {
    try {
      await fetchAudioFragment()
      await nextTick()
    } catch (error) {
      reportError('pieces of the reception', error)
    }
  }

  const getFragmentInfo = (options?: typeof quiet) =>
    Promise.all([
      fetchAudioFragment(options),
      live.fetchAudioRealTimeSummary(options),
      live.fetchAudioRealTimeFragmentSummary(options),
    ])
  // Runs on under the list of all steps, which names the pieces by their place here.
  const refresh = usePoll(
    () => Promise.all([getFragmentInfo(quiet), refreshRisk(), detail.commands.getVisitCard(quiet)]),
    refreshPeriod,
    { background: true },
  )
  useReread(() => (visitId() ? getFragmentInfo(quiet) : undefined))

  async function fetchRealTimeFeedbackState() {
    if (!virtualId()) return
    try {
      const { data } = await getRealTimeFeedbackList({
        userId: getUserInfoSync().id,
        virtuallyVisitId: virtualId(),
        visitId: visitId(),
      })
      // One earlier entry is enough. The flag is only raised here: an empty list or a failed
      // request leaves it as it was.
      if (data?.length) feedback.hasShownFeedbackPopup.value = true
    } catch (error) {
      reportError('feedback state', error)
    }
  }

  const setTitle = () => {
    // Without a name the title reads 客户的接待.
    detail.audioInfo.audioShowName = `${detail.visitCard.cusName || '客户'}的接待`
  }
  // A visitor may be named while the reception runs.
  watch(() => detail.visitCard.cusName, setTitle)

  async function open() {
    try {
      await detail.commands.getVisitCard()
      if (!visitId()) {
        detail.failure = { type: 'empty', desc: '参数错误', canRetry: false }
        return
      }
      setTitle()
      // Neither this nor the feedback state is awaited, so the pieces do not wait for them.
      void detail.commands.fetchVisitCardFavorite()
      void fetchRealTimeFeedbackState()
      await getFragmentInfo()
      // Reached only if everything awaited above resolved; otherwise the catch sets the failure
      // and the poll is not started.
      refresh.start()
    } catch (answer) {
      detail.failure = failureOf(answer as { code?: unknown; msg?: unknown })
    }
  }

  return { detail, live, visitId, virtualId, feedback, open, fetchFragments }
}
export type Reception = ReturnType<typeof useReception>

/** Who it is about, as the usage events name a customer. */
export const customerOf = ({ detail }: Pick<Reception, 'detail'>) =>
  [detail.visitCard.cusName, detail.visitCard.phone, detail.visitCard.visitTime] as const
