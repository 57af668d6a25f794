/*
 * Gathers the data behind the active track's panel into one shared stage. Selecting a track starts
 * the user and visit loads at once, and the stage derives the virtual id, the live flag and the
 * intent from their results and from the page's record. Two polls watch the last reception's state
 * for the header, one by reception and one by customer record. On a page refresh,
 * `handleRefreshTrack` renews the tracks first and then the content, because the new list may
 * select another track.
 */
import { computed, nextTick, reactive, watch } from 'vue'
import { getTrackUserInfo } from '@/api/communicationApi'
import { getCustomerDetail } from '@/api/customerApi'
import { getAllSaleInfo } from '@/api/customerTrackApi'
import { getLunexVisit } from '@/api/speechModelApi'
import { getVisitDetail } from '@/api/visitor-order'
import { useLoad } from '@/composables/useLoad'
import { showToast } from '@/platform/dialogs'
import { dataOf } from '@/qv-base/http/dataOf'
import { sameId } from '@/utils/ids'
import { useDetail } from '../context'
import { pickLongAudioId, type TrackVisitDetail } from '../utils/trackBizType'
import { normalizeTrackUser } from './contactRules'
import { provideStage, type Stage } from './stage'
import {
  isMedicalBeauty,
  isOverall,
  isSpecial,
  isVisit,
  normalizeSaleUsers,
  type CustomerTrack,
} from './tracks'
import { useReceptionPoll } from './useReceptionPoll'
import type { useTracks } from './useTracks'

/**
 * Tracks that are not visits, or have no id, give an empty detail without a request. For both
 * kinds of visit, the track's own recording fills in when the detail names none.
 */
async function loadVisitDetail(track?: CustomerTrack): Promise<TrackVisitDetail> {
  if (!track?.id || !isVisit(track)) return {}
  if (!isMedicalBeauty(track)) {
    const answer = dataOf(await getVisitDetail<TrackVisitDetail>(track.id))
    // Handles a single id and a list alike: `null`, `''` and `[]` are unnamed, while `'8'` and
    // `['', '8']` are named.
    const isNamed = [answer?.longAudioId].flat().some(Boolean)
    return { ...answer, longAudioId: isNamed ? answer?.longAudioId : track.longAudioId }
  }
  const visit: TrackVisitDetail = dataOf(await getLunexVisit({ id: track.id })) ?? {}
  return { ...visit, longAudioId: pickLongAudioId(visit) || track.longAudioId }
}

async function loadUserInfo(track?: CustomerTrack) {
  if (!track?.id || isOverall(track)) return {}
  const { error, data } = await getTrackUserInfo({ id: track.id, type: track.type?.toString() })
  // Thrown so that the load ends as failed, instead of an error answer being normalized into an
  // empty user.
  if (error) throw error
  return normalizeTrackUser(data)
}

export const isSpecialVisit = ({ visit, visitSpecial }: TrackVisitDetail) =>
  isSpecial(visit?.visitSpecial ?? visitSpecial)

/** Loads what the active track's panel needs, and refreshes it for the page. */
export function useStageContent({
  trackOptions,
  activeTrack,
  activeTrackKey,
  refreshCommunicationTrack,
}: ReturnType<typeof useTracks>) {
  const detail = useDetail()
  // An empty object is a valid result for a track without user or visit, so it must not count as
  // empty.
  const never = () => false
  const user = useLoad(() => loadUserInfo(activeTrack.value), { isEmpty: never })
  const visit = useLoad(() => loadVisitDetail(activeTrack.value), { isEmpty: never })
  const saleUsers = useLoad(async () =>
    normalizeSaleUsers((await getAllSaleInfo({ vorId: detail.vorId })).data),
  )

  const running = computed(() => detail.commands.getRunningReception())
  const activeReceiveVirtualId = computed(() => String(running.value?.virtuallyVisitId ?? '').trim())
  // The track's own id comes first, then the loaded visit's. The running reception's id is used
  // only when it belongs to this very visit. Tracks that are not visits get an empty string.
  const virtualId = computed(() => {
    const track = activeTrack.value
    if (!track || !isVisit(track)) return ''
    const ofRunning = sameId(running.value?.visitId, track.id) ? activeReceiveVirtualId.value : ''
    return String(track.virtuallyVisitId || visit.data?.visit?.virtuallyVisitId || ofRunning)
  })
  // The check for a non-empty id is needed because both sides are empty when no reception is
  // running, and would otherwise be equal.
  const isLive = computed(() => Boolean(virtualId.value) && virtualId.value === activeReceiveVirtualId.value)

  const lastVisit = computed(() => trackOptions.value.findLast(isVisit))

  // `reactive` unwraps the computed values, so readers see plain fields that stay current.
  // `analysisRange` is a plain value, and other code assigns to it.
  const stage: Stage = reactive({
    userInfo: computed(() => user.data ?? {}),
    userLoading: computed(() => user.status === 'loading'),
    userFailed: computed(() => user.status === 'failed'),
    retryUser: user.retry,
    visit,
    visitDetail: computed(() => visit.data ?? {}),
    intentInfo: computed(() => {
      const { intentLevel, aiIntentLevel } = detail.vorData ?? {}
      // True when there is a level from `aiIntentLevel` but none in `intentLevel` yet. When both
      // exist, the former is displayed and nothing is left to confirm.
      const confirm = Boolean(aiIntentLevel && !intentLevel)
      return { intentLevel: aiIntentLevel || intentLevel || '', confirm, vorId: detail.vorId }
    }),
    virtualId,
    isLive,
    showRealTimeModules: computed((): boolean => isLive.value && stage.analysisRange === 'inside'),
    analysisRange: 'pending' as Stage['analysisRange'],
    lastReceptionState: computed(() =>
      activeTrack.value === lastVisit.value ? detail.vorData?.aiVoiceStatus : undefined,
    ),
  })
  const { refreshCards } = provideStage(stage)

  // The header has the state of the last reception. While its visit is on screen, the visit's own card renews it.
  const lastVirtualId = computed(() => String(lastVisit.value?.virtuallyVisitId ?? ''))
  let seen: string | undefined
  // An empty id stops the poll while the last visit is the one on screen.
  useReceptionPoll(
    () => (lastVirtualId.value === virtualId.value ? '' : lastVirtualId.value),
    () => detail.vorData?.aiVoiceStatus,
    ({ virtuallyAudioStatus: state }) => {
      // The two services may disagree for good, so each state refreshes the page once.
      const isChanged = ![detail.vorData?.aiVoiceStatus, seen].includes(state)
      // Stored on every poll. With `IN_SYNC` in the header and `DONE` from the service, the first
      // poll refreshes the page, and later ones find `DONE` in `seen` and stay quiet.
      seen = state
      return isChanged
    },
  )
  // A clinic's visit doesn't name its reception, so only the customer's record tells its state.
  useReceptionPoll(
    () => (lastVisit.value && isMedicalBeauty(lastVisit.value) ? detail.vorId : ''),
    () => detail.vorData?.aiVoiceStatus,
    ({ virtuallyAudioStatus: state }) => state !== detail.vorData?.aiVoiceStatus,
    async vorId => {
      const query = { token: detail.options.linkToken, isShowToast: 'none' } as const
      const { data } = await getCustomerDetail(vorId, query)
      // Gives the record's state the field name the poll expects. Missing data stays missing, and
      // the poll then skips its check.
      return { data: data && { virtuallyAudioStatus: data.aiVoiceStatus } }
    },
  )

  // Holds the loads of the latest track change, so that `handleRefreshTrack` can wait for them
  // instead of asking twice.
  let loading: Promise<boolean[]> = Promise.resolve([])
  // Synchronous, so that a new panel never renders with the previous track's data.
  watch(
    activeTrackKey,
    () => {
      // The range found for the previous track must not show real-time modules for this one.
      stage.analysisRange = 'pending'
      loading = Promise.all([user.load(), visit.load()])
    },
    { flush: 'sync' },
  )

  // Refreshes the current track in place. The key, recording and summaries are noted first, so the
  // code can tell afterwards whether they changed.
  async function refreshContent() {
    const key = activeTrackKey.value
    const longAudioId = String(stage.visitDetail.longAudioId)
    const { summaries } = stage
    const results = await Promise.all([user.refresh(), visit.refresh()])
    // If the user has switched tracks or a refresh did not succeed, the cards and summaries are
    // left as they are.
    if (key !== activeTrackKey.value || !results.every(Boolean)) return results
    // `nextTick` gives the panel time to render the new detail, and so to replace its summaries
    // before they are compared.
    await Promise.all([refreshCards(), nextTick()])
    // Summaries of another recording load by themselves.
    if (summaries === stage.summaries && longAudioId === String(stage.visitDetail.longAudioId))
      void summaries?.refreshSummary()
    return results
  }

  async function handleRefreshTrack({ selectNewVisit = false } = {}) {
    const keyBefore = activeTrackKey.value
    if (!(await refreshCommunicationTrack({ selectNewVisit }))) return
    const key = activeTrackKey.value
    // If the list selected another track, the synchronous watcher has already begun its loads, and
    // waiting for them is enough. Otherwise the same track is refreshed in place.
    await Promise.all([key === keyBefore ? refreshContent() : loading, saleUsers.refresh()])
    // No message appears once the user has moved to another track, since the errors may concern
    // content no longer shown.
    if (key === activeTrackKey.value && (user.error || visit.error)) showToast('刷新来访详情失败，请稍后重试')
  }

  return { stage, saleUsers, handleRefreshTrack, refreshContent }
}
