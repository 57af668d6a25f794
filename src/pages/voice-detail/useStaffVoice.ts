import { computed, markRaw, shallowRef } from 'vue'
import {
  getVoiceSession,
  getVoiceSessionAssistantContext,
  getVoiceSessionRecording,
  type StaffVoiceRecording,
  type StaffVoiceSessionRecord,
} from '@/api/staff-voice-session-api'
import { useLatest } from '@/composables/useLatest'
import { usePoll } from '@/composables/usePoll'
import { useSubmit } from '@/composables/useSubmit'
import { showToast } from '@/platform/dialogs'
import { masked } from '@/platform/masked'
import { openPage, pageUrl } from '@/platform/pages'
import { isOk } from '@/qv-base/http/http'
import { errorMessageOf, isVoiceSessionPending, voiceSessionDisplayState } from '@/stores/voiceSalesHelpers'
import { normalizePositiveId } from '@/utils/ids'
import { useVoiceDetail } from './context'
import { failureOf } from './recordingRules'
import { staffAudioRecord, staffTranscript } from './staffVoiceRecord'
import type { PageFailure } from './state'

const assistantPage = '/qvapp-resources/ai/voice'
const pollPeriod = 3000

/** A manager's voice session on a staff member in place of a recording, and the recording assistant of all kinds. */
export function useStaffVoice() {
  const detail = useVoiceDetail()
  const staffVoiceRecording = shallowRef<StaffVoiceRecording>()
  const staffVoiceDetail = shallowRef<StaffVoiceSessionRecord>()
  const isPending = () => isVoiceSessionPending(staffVoiceRecording.value, staffVoiceDetail.value)
  const { begin, invalidate } = useLatest()

  /** Returns why the recording did not load. When only its session fails, the earlier session stays. */
  async function fetchStaffVoiceRecording(options?: {
    isShowToast: 'none'
  }): Promise<PageFailure | undefined> {
    const { targetUserId = '' } = detail.options
    const isLatest = begin()
    const [recording, session] = await Promise.all([
      getVoiceSessionRecording(targetUserId, detail.currentId, options),
      getVoiceSession(targetUserId, detail.currentId, { isReject: false, isShowToast: 'none' }),
    ])
    if (!isLatest()) return
    if (!isOk(recording.code) || !recording.data) return failureOf(recording, '盘销录音加载失败')
    if (isOk(session.code) && session.data) staffVoiceDetail.value = session.data
    staffVoiceRecording.value = recording.data
    show(recording.data)
  }

  /** The transcript as it last came: the one on the page also holds search marks and the chosen speakers. */
  let received = ''
  function show(recording: StaffVoiceRecording) {
    const transcript = staffTranscript(recording)
    const record = staffAudioRecord(recording, transcript.talkRatios)
    // What plays goes on under the address that it has.
    if (detail.audioInfo.fileId.url && detail.audioInfo.fileId.id === record.fileId.id)
      record.fileId = detail.audioInfo.fileId
    detail.audioInfo = record
    const now = JSON.stringify(transcript)
    if (now !== received) {
      received = now
      detail.transcriptInfo = markRaw(transcript)
      detail.selectedSpeakers = transcript.talkRatios
    }
    detail.transcriptState = 'ready'
  }

  const poll = usePoll(async () => {
    await fetchStaffVoiceRecording({ isShowToast: 'none' })
    return isPending()
  }, pollPeriod)
  detail.onSwitch(() => {
    poll.stop()
    invalidate()
    received = ''
  })

  async function load() {
    detail.failure = await fetchStaffVoiceRecording()
    if (!detail.failure && isPending()) poll.start()
    return !detail.failure
  }

  // the recording assistant

  const { submit: openStaffVoiceAssistant } = useSubmit(async () => {
    if (isPending()) return showToast('录音分析中，请稍后')
    const { targetUserId = '' } = detail.options
    const request = () => getVoiceSessionAssistantContext(targetUserId, detail.currentId)
    try {
      const { code, data, msg } = await masked('正在打开', request)
      if (!isOk(code) || !data?.contextId) throw new Error(msg || '录音小助理暂不可用')
      const biz_id = normalizePositiveId(detail.currentId)
      if (!biz_id) throw new Error('录音小助理上下文缺失')
      const { contextId: context_id, defaultQuestion } = data
      const default_question = defaultQuestion || undefined
      await openPage(pageUrl(assistantPage, { biz_id, type: '7', context_id, default_question }))
    } catch (thrown) {
      showToast(errorMessageOf(thrown, '录音小助理暂不可用'))
    }
  })

  function handleMessageClick() {
    if (detail.isStaffVoiceType) return openStaffVoiceAssistant()
    const { virtualId, sourceType } = detail.options
    const query = {
      biz_id: virtualId || detail.currentId || undefined,
      type: detail.isRecordingCenterType ? '8' : sourceType || undefined,
      business_scene: detail.audioInfo.businessScene?.trim() || undefined,
    }
    return openPage(pageUrl(assistantPage, query))
  }

  return {
    load,
    handleMessageClick,
    staffVoiceDetail,
    displayState: computed(() => voiceSessionDisplayState(staffVoiceRecording.value, staffVoiceDetail.value)),
  }
}
