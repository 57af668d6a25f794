/*
 * Lists, creates and deletes the comments on a staff member, all under one path below the staff
 * detail path. Top-level comments and their replies are paged separately by cursor, and the id of
 * a top-level comment addresses its replies.
 */
import { DELETE, GET, POST } from '@/qv-base/http/http'
import type { CursorPage, StaffAvatar } from './staff-center-api'
import { staffDetailPath } from './staff-voice-session-api'

export interface StaffComment {
  id: string
  content?: string
  /** "0" for the system. */
  authorUserId?: string
  authorName?: string
  authorAvatar?: StaffAvatar
  replyToUserName?: string
  createTime?: string
  /** "0" or absent for a top-level comment. */
  rootCommentId?: string
  replyCount?: number
  /**
   * A listed record can carry this flag, so being in a page does not mean that a comment still has
   * content to show.
   */
  deleted?: boolean
}

const comments = (userId: string) => `${staffDetailPath(userId)}/comments`

export const listStaffComments = (userId: string, params: object) =>
  GET<CursorPage<StaffComment> | null>({ url: comments(userId), params })

export const listStaffCommentReplies = (userId: string, rootId: string, params: object) =>
  GET<CursorPage<StaffComment> | null>({
    url: `${comments(userId)}/${encodeURIComponent(rootId)}/replies`,
    params,
  })

/** Without a toast: its callers word the failure. */
export const createStaffComment = (
  userId: string,
  params: { content: string; rootCommentId: string; replyToUserId: string },
  idempotencyKey: string,
) =>
  POST<StaffComment | null>({
    url: comments(userId),
    params,
    header: { 'Idempotency-Key': idempotencyKey },
    isShowToast: 'none',
  })

/**
 * Replies and top-level comments are deleted alike, since the path holds only the comment's own
 * id.
 */
export const deleteStaffComment = (userId: string, id: string) =>
  DELETE({ url: `${comments(userId)}/${encodeURIComponent(id)}` })
