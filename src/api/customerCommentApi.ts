import { DELETE, GET, POST } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'

export interface CommentRecord {
  commentId: string
  commentatorId: string
  commentatorName: string
  avatar?: { url?: string } | null
  /** Markdown. */
  comments: string
  /** The profile field or point that the comment is on. */
  commentField?: string
  commentTime?: string
}
export interface NewComment {
  vorId: string
  comments: string
  /** Both absent for a comment on the customer as a whole. */
  targetId?: string
  targetName?: string
}

const comment = servicePrefixes.CUSTOMER + '/comment'

export const postCustomerComment = (params: NewComment) => POST({ url: comment, params })

export const getCustomerComments = (vorId: string) =>
  GET<CommentRecord[] | { list: CommentRecord[] }>({ url: `${comment}/list`, params: { vorId } })

/** Comments on one profile field or focus point. */
export const getFieldComments = (vorId: string, fieldId: string) =>
  GET<CommentRecord[]>({ url: `${comment}/field-list`, params: { vorId, fieldId } })

export const deleteCustomerComment = (commentId: string) =>
  DELETE({ url: `${comment}/${encodeURIComponent(commentId)}` })
