import type { AudioRecord, TranscriptInfo } from '@/api/audioApi'
import { useLatest } from '@/composables/useLatest'
import { usePoll } from '@/composables/usePoll'
import { useSubmit } from '@/composables/useSubmit'
import { showToast } from '@/platform/dialogs'
import { logNote, reportError } from '@/platform/log'
import { askAhead } from '@/qv-base/http/ahead'
import { isOk } from '@/qv-base/http/http'
import { errorMessageOf } from '@/stores/voiceSalesHelpers'
import { AudioStatus } from '@/utils/recordingLabels'
import {
  getRecordingCenterDetail,
  getRecordingSource,
  getRecordingTranscription,
  retryRecordingTranscription,
} from './api'
import { useVoiceDetail } from './context'
import { normalizeRecordingCenterStatus, type RecordingCenterStatus } from '@/api/recordingCenter'
import { headRecord, playbackRecord, transcriptionRecord } from './recordingCenterRecords'
import { failureOf } from './recordingRules'
import { emptyTranscript, type PageFailure } from './state'

const toasting = { isReject: false } as const
const quiet = { isReject: false, isShowToast: 'none' } as const
type Options = typeof toasting | typeof quiet
const pollPeriod = 3000
/** Their recordings wait for somebody: asking again would not bring them. */
const unpolledScenes = ['interview', 'panke-sop', 'panke-sale']
const audioStatusOf = (status: RecordingCenterStatus): AudioStatus => (status < 0 ? 0 : status) as AudioStatus

/** A recording that lives in the recording centre: it has a contract, links and a transcription of its own. */
export function useRecordingCenter() {
  const detail = useVoiceDetail()
  const { begin, invalidate } = useLatest()

  async function loadPlaybackContent(
    data: Record<string, any>,
    options: Options,
  ): Promise<AudioRecord | undefined> {
    const answer = await getRecordingSource(detail.currentId, options)
    if (!isOk(answer.code) || !answer.data) {
      logNote('playback address', answer.msg || '接口未返回数据')
      return
    }
    try {
      return playbackRecord(data, answer.data)
    } catch (error) {
      reportError('recording cannot be played', error)
    }
  }

  /** "follow": it is not finished, ask again. */
  async function fetchDetail(options: Options): Promise<PageFailure | 'follow' | undefined> {
    const isLatest = begin()
    const answer = await getRecordingCenterDetail(detail.currentId, options)
    if (!isLatest()) return
    const { code, data } = answer
    if (!isOk(code) || !data) return failureOf(answer, '录音详情加载失败，请稍后重试')
    let status: RecordingCenterStatus
    try {
      status = normalizeRecordingCenterStatus(data.status)
    } catch (error) {
      reportError('state of the recording', error)
      return { type: 'damage', desc: '录音详情数据异常', canRetry: false }
    }
    const { fileId } = detail.audioInfo
    detail.audioInfo = { ...headRecord(data), fileId, status: audioStatusOf(status) }
    if (!fileId.url) {
      if (status === AudioStatus.transcribed) askAhead(() => getRecordingTranscription(detail.currentId))
      const playable = await loadPlaybackContent(data, options)
      if (!isLatest()) return
      detail.playbackError = playable ? '' : '录音暂时无法播放'
      if (playable) detail.audioInfo = { ...playable, status: audioStatusOf(status) }
    }
    if (status <= AudioStatus.transcribing) {
      const isWaiting = status !== AudioStatus.transcribing && unpolledScenes.includes(data.businessScene)
      detail.transcriptState = isWaiting ? 'waiting' : 'loading'
      return isWaiting ? undefined : 'follow'
    }
    if (status === AudioStatus.transcribed) await detail.commands.fetchAudioBaseText()
  }

  const poll = usePoll(async () => {
    const outcome = await fetchDetail(quiet)
    if (outcome === 'follow' || outcome?.canRetry) return
    detail.failure = outcome
    return false
  }, pollPeriod)
  detail.onSwitch(() => {
    poll.stop()
    invalidate()
  })

  async function load() {
    poll.stop()
    const outcome = await fetchDetail(toasting)
    if (outcome === 'follow') poll.start()
    detail.failure = outcome === 'follow' ? undefined : outcome
    return !detail.failure
  }

  async function transcript() {
    const answer = await getRecordingTranscription(detail.currentId, toasting)
    const { code, data, msg } = answer
    try {
      if (!isOk(code) || !data) throw new Error(msg || '转写正文接口请求失败', { cause: answer })
      return { code, data: transcriptionRecord(data) }
    } catch (error) {
      reportError('transcript', error)
      return { code: -1, data: undefined as unknown as TranscriptInfo }
    }
  }

  const { submit: retryTranscription } = useSubmit(async () => {
    const id = detail.currentId
    const isCurrent = () => !detail.isPageUnloading && id === detail.currentId
    try {
      const answer = await retryRecordingTranscription(id, quiet)
      const { code, data, msg } = answer
      if (!isCurrent()) return
      if (!isOk(code) || !data) throw new Error(msg || '重新转写接口返回失败', { cause: answer })
      const status = normalizeRecordingCenterStatus(data.status)
      if (status === AudioStatus.transcriptionFailed)
        return showToast(errorMessageOf({ msg: data.errorMessage }, '重新发起转写失败'))
      showToast('已重新发起转写')
      Object.assign(detail, { transcriptInfo: emptyTranscript(), selectedSpeakers: [] })
      const isDone = status === AudioStatus.transcribed
      detail.audioInfo.status =
        isDone && !data.resultAvailable ? AudioStatus.transcribing : audioStatusOf(status)
      if (isDone && data.resultAvailable) await detail.commands.fetchAudioBaseText()
      else poll.start()
    } catch (error) {
      reportError('new transcription', error)
      if (isCurrent()) showToast(errorMessageOf(error, '重新发起转写失败，请稍后重试'))
    }
  })

  return { load, transcript, retryTranscription }
}
