/** What the state of a recording means for the page. */
import type { AudioRecord } from '@/api/audioApi'
import { failureText } from '@/qv-base/http/failure'
import { hasTranscript, AudioStatus } from '@/utils/recordingLabels'
import type { FollowCardInfo, PageFailure } from './state'

export const isSettled = (status?: number) =>
  status === AudioStatus.transcriptionFailed || (hasTranscript(status) && status !== AudioStatus.analysing)

export interface PollState {
  /** This poll has asked for the transcription. */
  hasStarted: boolean
  hasTranscript: boolean
}
export interface PollStep {
  isDeleted: boolean
  startAsr: boolean
  loadTranscript: boolean
  isDone: boolean
}

/** What an answer of the record poll leads to. Outside viewers start nothing and wait for the file of their passage. */
export function pollStep(record: AudioRecord, before: PollState, isOutside = false): PollStep {
  const isDeleted = !record.durationInfo
  const isReadable = hasTranscript(record.status) || record.status === AudioStatus.transcriptionFailed
  return {
    isDeleted,
    startAsr: !isDeleted && !isOutside && record.status === AudioStatus.waiting && !before.hasStarted,
    loadTranscript: !isDeleted && isReadable && !before.hasTranscript,
    isDone: isDeleted || (isSettled(record.status) && (!isOutside || Boolean(record.fileId?.url))),
  }
}

export const deleted: PageFailure = { type: 'empty', desc: '该录音已被删除', canRetry: false }

/**
 * Why a recording did not load, and whether asking again makes sense. Without `otherwise` the server's own words
 * tell of every failure, with it only of those that stay.
 */
export function failureOf(
  answer: { code?: unknown; msg?: unknown } | undefined,
  otherwise?: string,
): PageFailure {
  const code = String(answer?.code ?? '')
  const desc = answer?.msg ? failureText(answer) : (otherwise ?? '录音加载失败')
  if (code === '403') return { type: 'noauth', desc, canRetry: false }
  if (code === '404') return { type: 'empty', desc, canRetry: false }
  return { type: 'fail', desc: otherwise ?? desc, canRetry: true }
}

/** The tab on which a recording opens; undefined leaves it where it is. */
export function firstTab(at: {
  summaryId?: string
  /** The route names a moment or a word of the talk. */
  isAtSentence?: boolean
  isFromCustomerDetail: boolean
  isShareType: boolean
  isOutside: boolean
  status?: number
}): 0 | 1 | undefined {
  if (at.summaryId) return 1
  if (at.isFromCustomerDetail || at.isAtSentence) return 0
  return !at.isShareType && !at.isOutside && hasTranscript(at.status) ? 1 : undefined
}

export const followCardOf = ({ customerInfo, userInfo, durationInfo }: AudioRecord): FollowCardInfo => ({
  customerId: customerInfo?.id ?? '',
  avatar: { url: customerInfo?.avatarUrl ?? '' },
  cusName: customerInfo?.name ?? '',
  phone: customerInfo?.phoneMasked ?? '',
  visitStatus: '',
  majorUserInfo: { userName: userInfo?.name ?? '' },
  visitTime: durationInfo?.startTime ?? '',
})
