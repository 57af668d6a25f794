import { watch } from 'vue'
import { useLatest } from '@/composables/useLatest'
import { usePoll } from '@/composables/usePoll'
import { useReread } from '@/composables/useReread'
import {
  fetchAsr,
  getAudioCard,
  getAudioInfo,
  getFollowAudioInfo,
  getOutsideAudioInfo,
  reportAudioRecord,
  type AudioRecord,
} from '@/api/audioApi'
import { reportCaseShareRecord } from '@/api/caseShareApi'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { onPageHide, onPageShow, usePage } from '@/platform/pages'
import { isOk } from '@/qv-base/http/http'
import { appGlobalData } from '@/qv-base/utils/globalData'
import { sameId } from '@/utils/ids'
import { AudioStatus } from '@/utils/recordingLabels'
import { useVoiceDetail } from './context'
import { isCustomerBeneath } from './pageBeneath'
import { emptyAudioRecord } from './state'
import { deleted, failureOf, firstTab, followCardOf, isSettled, pollStep } from './recordingRules'
import { isSharedByVisits, loadVisitCard } from './visitCard'

const pollPeriod = 2000
const quiet = { isReject: false, isShowToast: 'none' } as const

/** Loads the record of the current recording and follows it until it is transcribed. */
export function useRecording() {
  const detail = useVoiceDetail()
  const { commands } = detail
  const page = usePage()
  const { begin, invalidate } = useLatest()

  const getFetchParams = () => ({
    id: detail.currentId,
    audioType: detail.options.sourceType,
    ...(detail.isFollowType && { followupId: detail.currentId }),
    ...(detail.isOutside && { tenantId: detail.options.tenantId, estateId: detail.options.estateId }),
  })
  const askRecord = () =>
    (detail.isFollowType ? getFollowAudioInfo : detail.isOutside ? getOutsideAudioInfo : getAudioInfo)(
      getFetchParams(),
      quiet,
    )

  /** Takes a record over; one without its duration has been deleted. */
  function applyRecord(answer: AudioRecord) {
    // A null must not replace the empty record's list or object.
    const record = Object.fromEntries(
      Object.entries(answer).filter(([, value]) => value !== null),
    ) as unknown as AudioRecord
    if (!record.durationInfo) detail.failure = deleted
    // Each answer may sign the address anew: what plays goes on under the one that it has.
    const { fileId } = detail.audioInfo
    const isSame = fileId.url && fileId.id === record.fileId?.id
    detail.audioInfo = {
      ...emptyAudioRecord(),
      ...record,
      fileId: isSame ? fileId : (record.fileId ?? { url: '' }),
      durationInfo: record.durationInfo ?? { duration: 0 },
    }
    if (detail.isFollowType) detail.followCardInfo = followCardOf(detail.audioInfo)
  }
  /** Under this name the app's player reports what sounds. Pages above this one have set theirs. */
  function nameSound() {
    const { audioId: id, audioName } = detail.audioInfo
    // The pause of the one before may come while the next one loads.
    if (id) appGlobalData.audioInfo = { id, audioName }
  }
  let wasLeft = false
  onPageHide(() => (wasLeft = true))
  onPageShow(() => {
    nameSound()
    if (wasLeft) void renew()
    wasLeft = false
  })
  watch(() => [detail.audioInfo.audioId, detail.audioInfo.audioName], nameSound)

  function reportView() {
    if (detail.isOutside)
      void reportCaseShareRecord({ type: 1, macId: detail.macId, caseShareRecordId: detail.currentId })
    else if (detail.isShareType) void reportAudioRecord({ type: 1, caseShareRecordId: detail.currentId })
    else void reportAudioRecord({ type: 1, audioId: detail.currentId })
  }

  /** Returns false when the record did not load. */
  async function ensureTabIndex(preserveCurrentTab: boolean) {
    const isLatest = begin()
    const answer = await askRecord()
    if (!isLatest()) return false
    if (!isOk(answer.code) || !answer.data) {
      detail.failure = failureOf(answer)
      return false
    }
    detail.failure = undefined
    applyRecord(answer.data)
    reportView()
    detail.needTrance = answer.data.status === AudioStatus.waiting
    const { summaryId, startTime, beginTime, onSearchKey } = detail.options
    if (!preserveCurrentTab)
      detail.currentTabIndex =
        firstTab({
          summaryId,
          isAtSentence: Boolean(startTime || beginTime || onSearchKey),
          isFromCustomerDetail: isCustomerBeneath(page),
          isShareType: detail.isShareType,
          isOutside: detail.isOutside,
          status: answer.data.status,
        }) ?? detail.currentTabIndex
    return !detail.failure
  }

  const loads = useLatest()
  async function fetchInfo({ preserveCurrentTab = false } = {}) {
    const isLatest = loads.begin()
    detail.videoFetched = false
    detail.baseLoading = true
    try {
      const kind = detail.placed('kinds')[0]
      if (kind?.load) return await kind.load()
      if (!(await ensureTabIndex(preserveCurrentTab))) return false
      fetchAudioBase()
      await Promise.all([commands.fetchAudioBaseText(), getCard()])
      return true
    } finally {
      if (isLatest()) {
        detail.baseLoading = false
        detail.videoFetched = true
      }
    }
  }

  let asked = { hasStarted: false, hasTranscript: false }
  const poll = usePoll(async () => {
    const isLatest = begin()
    const { code, data } = await askRecord()
    if (!isLatest()) return false
    if (!isOk(code) || !data) return
    const step = pollStep(data, asked, detail.isOutside)
    applyRecord(data)
    if (step.isDeleted) showToast(deleted.desc)
    if (step.startAsr) void fetchAsr(getFetchParams())
    if (step.loadTranscript) void commands.fetchAudioBaseText()
    asked = {
      hasStarted: asked.hasStarted || step.startAsr,
      hasTranscript: asked.hasTranscript || step.loadTranscript,
    }
    return !step.isDone
  }, pollPeriod)

  function fetchAudioBase(force = false) {
    const { status, fileId } = detail.audioInfo
    const needsFile = detail.isOutside && !fileId?.url
    if (!force && isSettled(status) && !needsFile) return
    asked = { hasStarted: false, hasTranscript: !force && status === AudioStatus.analysing }
    if (force || status === AudioStatus.waiting) detail.audioInfo.status = AudioStatus.transcribing
    poll.start()
  }

  // Follow-ups and reviews load their records themselves.
  useReread(() => (detail.placed('kinds')[0]?.load ? undefined : poll.start()))

  /** A late answer of the poll counts no more either. */
  function stopPoll() {
    poll.stop()
    invalidate()
  }

  /** A fresh address of the sound. */
  async function fetchRecord() {
    const kind = detail.placed('kinds')[0]
    const id = detail.currentId
    if (kind?.load) {
      const { fileId } = detail.audioInfo
      detail.audioInfo.fileId = { url: '' }
      await kind.load()
      if (id !== detail.currentId || !detail.failure?.canRetry) return
      // Only the sound is missing: the page stays.
      detail.failure = undefined
      detail.audioInfo.fileId = fileId
      return
    }
    const { code, data } = await askRecord()
    // The rest is the poll's affair.
    if (id === detail.currentId && isOk(code) && data) detail.audioInfo.fileId = data.fileId ?? { url: '' }
  }

  /** On other pages the recording may have been bound or cut, and its customer renamed or merged. */
  async function renew() {
    if (detail.placed('kinds')[0]?.load || detail.failure || !detail.audioInfo.id) return
    const id = detail.currentId
    // Before that the poll asks for it.
    if (isSettled(detail.audioInfo.status)) {
      const { code, data } = await askRecord()
      if (id !== detail.currentId) return
      if (isOk(code) && data) {
        applyRecord(data)
        if (!isSettled(data.status)) fetchAudioBase()
      }
    }
    await getCard()
  }

  const cards = useLatest()
  detail.onSwitch(cards.invalidate)
  /**
   * The recordings of a list may belong to several visits, and so may a single one: customers who were received together
   * share it, and its card names the first of them.
   */
  async function getCard() {
    if (detail.isAiReceptionType) return commands.getVisitCard()
    const { options, currentId: id } = detail
    const isLatest = cards.begin()
    try {
      const { data } = await getAudioCard({
        id,
        audioType: options.sourceType,
        ...(detail.isOutside && { tenantId: options.tenantId, estateId: options.estateId, isOutside: true }),
      })
      const card = data?.visit ?? {}
      const isUnsure = detail.isVisitType && !!card.visitId && !sameId(card.visitId, options.visitId)
      const own = isUnsure && options.visitId ? await loadVisitCard(options.visitId, id) : undefined
      if (!isLatest()) return
      detail.isCardKnown = true
      if (!data) return
      detail.shareCard = data.share ?? {}
      detail.visitCard = own ?? { ...card, isAmbiguous: isUnsure }
      if (isUnsure && !own)
        void isSharedByVisits(id).then(isShared => isLatest() && (detail.visitCard.isAmbiguous = isShared))
      detail.pankeCard = data.panke ?? {}
      if (!detail.isVisitType || !detail.needTrance) return
      detail.needTrance = false
      if (!detail.visitCard.visitId) commands.handleAction('bind')
    } catch (error) {
      reportError('recording card', error)
    }
  }

  return { fetchInfo, fetchAudioBase, stopPoll, getCard, getFetchParams, fetchRecord }
}
