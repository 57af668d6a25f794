/** Requests about comments on recordings, and about the colleagues who read them. */
import { GET, POST } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'

/** Comments on one place of a recording, or on the whole. */
export interface CommentaryThread {
  commentaryId: string
  /** 1 the whole recording, 2 a paragraph. */
  type: 1 | 2
  /** What is said there. */
  text?: string
  /** ms from the recording's start. */
  startTime?: number
  /** Who speaks. */
  userInfo?: { name?: string } | null
}
export interface CommentaryEntry {
  userInfo: { id: string; name: string; avatar?: { url?: string } | null }
  createTime: string
  /** Who is mentioned. */
  toUserInfoList?: { id: string; name: string }[] | null
  /** Without the mentions. */
  text: string
}
export interface NewCommentary {
  audioType: string
  commentaryText: {
    audioId: string
    type: 1 | 2
    /** Empty opens a thread at that place. */
    commentaryId: string
    startTime: number
    endTime: number
    text: string
  }
  commentaryInfo: { toUserId: string; text: string }
}
export interface ColleagueItem {
  userId: string
  userName: string
  avatarFileId?: { url?: string } | null
}

const comments = `${servicePrefixes.TEMPLATE}/app/v2`

export const getCommentaryThreads = (audioId: string, audioType: string) =>
  GET<{ commentaryList?: CommentaryThread[]; commentaryNum?: number }>({
    url: `${comments}/commentary/text/${encodeURIComponent(audioId)}`,
    params: { audioId, audioType },
  })

export const getCommentaries = (commentaryId: string, audioType: string) =>
  GET<CommentaryEntry[] | undefined>({
    url: `${comments}/audio/commentary/${encodeURIComponent(commentaryId)}`,
    params: { commentaryId, audioType },
  })

export const postCommentary = (params: NewCommentary) => POST({ url: `${comments}/audio/commentary`, params })

/** `sourceType` 3: the recording was opened as a shared case. */
export const getMentionableColleagues = (params: { audioId: string; userName: string; sourceType?: 3 }) =>
  POST<ColleagueItem[] | undefined>({ url: `${servicePrefixes.DEFAULT}/commentary/user/auth/list`, params })

export const getOrganizationColleagues = (params: { userName: string }) =>
  POST<ColleagueItem[] | undefined>({
    url: `${servicePrefixes.DEFAULT}/organization/user/Info/list`,
    params,
  })

export const shareCaseWithUsers = (params: { caseShareRecordId: string; toUserIds: string[] }) =>
  POST({ url: `${servicePrefixes.DEFAULT}/share/case/user`, params })
