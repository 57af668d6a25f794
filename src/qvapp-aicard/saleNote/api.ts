import { GET } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'

export interface NoteUploadItem {
  id: string
  userName?: string
  /** All durations are in ms. */
  waitDuration?: number
  startVisitTime?: string
  endVisitTime?: string
  /**
   * Shown as an estimate; 0 or a missing value makes the progress 0%.
   */
  allDuration?: number
  /**
   * Can exceed allDuration, so uploadFacts caps what it shows.
   */
  nowUploadDuration?: number
  /** Empty for a normal upload, else NO_AUDIO, INCOMPLETE_AUDIO or DELAYED_OPEN. */
  audioStatus?: string
  abnormalAudioReason?: string
}
interface Contact {
  feedBackUserName: string
  feedBackPhone: string
}

const prefix = `${servicePrefixes.VORANE_AUDIO}/app`
/**
 * Spread into a request to run it without toasts, as the menu does when it counts uploads and
 * recycled notes.
 */
export const quiet = { isShowToast: 'none' } as const

export const getUploadingNotes = (options?: typeof quiet) =>
  GET<NoteUploadItem[]>({ url: `${prefix}/note/uploading`, ...options })

export const singleFeedback = (params: Contact & { id: string }) =>
  GET({ url: `${prefix}/note/one-audio/no-upload/feed-back`, params })

export const batchFeedback = (params: Contact & { feedBack: string }) =>
  GET({ url: `${prefix}/note/more-audio/no-upload/feed-back`, params })

export const fetchTodayTodoCount = () =>
  GET<number>({ url: `${prefix}/virtually/visit/virtually-today-todo-count` })
