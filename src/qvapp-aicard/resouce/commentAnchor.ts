/** What a comment is on: a paragraph of a recording, or the whole of it. */
import { formatDate } from '@/utils/date'
import { formatDurationClock } from '@/utils/duration'
import type { CommentaryThread, NewCommentary } from './commentApi'

/** Without a text it is the whole recording. */
export interface RemarkTarget {
  /** Its place in the transcript. */
  originalIndex?: number
  text: string
  /** ms from the recording's start. */
  startTime: number
  endTime: number
  commentaryNum: number
  audioType?: string
  /** Who speaks. */
  originalName?: string
  /** The thread that is there already. */
  commentaryId?: string
}

export const wholeRecording = (audioType?: string): RemarkTarget => ({
  text: '',
  startTime: 0,
  endTime: 0,
  commentaryNum: 0,
  audioType,
})

/** A chat message has a date, a sentence its place in the recording. */
export const momentText = (startTime?: number | null, audioType?: string) =>
  audioType === '6' ? formatDate(startTime) : formatDurationClock(startTime)

/** "好的" is said many times: the moment tells one from the other. */
export const isSamePlace = (
  one: { text?: string | null; startTime?: number | string | null },
  other: typeof one,
) => (one.text || '') === (other.text || '') && Number(one.startTime || 0) === Number(other.startTime || 0)

/** A thread without any text never matches, so comments on the whole recording keep type 1 there. */
export const threadAt = (threads: readonly CommentaryThread[], target: RemarkTarget) =>
  threads.find(thread => thread.text === target.text && isSamePlace(thread, target))

/** An answer goes where the answered comment stands. */
export const targetOfThread = (thread: CommentaryThread, audioType?: string): RemarkTarget => ({
  ...wholeRecording(audioType),
  text: thread.text ?? '',
  startTime: Number(thread.startTime ?? 0),
  originalName: thread.userInfo?.name,
  commentaryId: thread.commentaryId,
})

const isParagraph = ({ text, endTime, commentaryId }: RemarkTarget) =>
  Boolean((text && endTime) || commentaryId)

/** The thread that a comment on this place goes to; empty when the comment opens it. */
export const threadIdFor = (target: RemarkTarget, threads: readonly CommentaryThread[]) =>
  (isParagraph(target)
    ? target.commentaryId || threadAt(threads, target)?.commentaryId
    : threads.find(({ type }) => type === 1)?.commentaryId) ?? ''

/** A place without a thread gets one: then the server needs to know where it is. */
export function newCommentary(
  audioId: string,
  target: RemarkTarget,
  threads: readonly CommentaryThread[],
  comment: { toUserIds: readonly string[]; text: string },
): NewCommentary {
  const commentaryId = threadIdFor(target, threads)
  const opened = isParagraph(target) && !commentaryId ? target : wholeRecording()
  return {
    audioType: target.audioType || '1',
    commentaryText: {
      audioId,
      type: isParagraph(target) ? 2 : 1,
      commentaryId,
      startTime: opened.startTime,
      endTime: opened.endTime,
      text: opened.text,
    },
    commentaryInfo: { toUserId: comment.toUserIds.join(','), text: comment.text },
  }
}
