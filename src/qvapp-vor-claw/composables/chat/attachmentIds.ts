/*
 * Sorts attachments into file, image and knowledge document ids without duplicates and enforces
 * the limits on them. The result is either the id lists or a text that says why they are refused,
 * so callers tell the two apart by type. The check before an upload reuses the same rules.
 */
import type { ChatRequest } from '../clawApi'
import { normalizeClawAttachment, type ClawAttachment } from '../clawAttachment'

export const attachmentLimit = 10
const limitPerKind = 5

const isImage = ({ type, fileType }: ClawAttachment) => type === 'image' || fileType.startsWith('image/')
const distinct = <T>(ids: T[]) => [...new Set(ids)]

/** Why these files can't be sent with the ones that are attached already; known before they are uploaded. */
export function fileCountProblem(attached: readonly ClawAttachment[], picked: readonly object[]) {
  // Picked files have no id yet. The index makes each placeholder different, since equal ids would
  // be merged and counted once.
  const files = picked.map((file, at) => normalizeClawAttachment({ ...file, fileId: `picked ${at}` })!)
  const ids = attachmentIds([...attached, ...files])
  return typeof ids === 'string' ? ids : ''
}

/** The id lists of a chat request, or the text that refuses the attachments. */
export function attachmentIds(
  attachments: ClawAttachment[],
): Pick<ChatRequest, 'fileIds' | 'imageIds' | 'docIds'> | string {
  const others = attachments.filter(({ type }) => type !== 'knowledge')
  const docIds = distinct(
    attachments.filter(({ type }) => type === 'knowledge').map(({ docId }) => Number(docId)),
  )
  if (docIds.some(id => !Number.isSafeInteger(id) || id <= 0)) return '知识库附件缺少有效的 docId，请重新选择'
  if (others.some(({ fileId }) => !fileId)) return '附件未上传到文件中心'
  // The total can be too high while each kind is within its limit: 4 files, 4 images and 3
  // documents make 11.
  if (others.length + docIds.length > attachmentLimit) return '每次最多发送 10 个附件'

  const fileIds = distinct(others.filter(file => !isImage(file)).map(({ fileId }) => fileId))
  const imageIds = distinct(others.filter(isImage).map(({ fileId }) => fileId))
  if (fileIds.length > limitPerKind) return '每次最多发送 5 个文件'
  if (imageIds.length > limitPerKind) return '每次最多发送 5 张图片'
  if (docIds.length > limitPerKind) return '每次最多发送 5 个知识库文档'
  // Kinds without ids are left out, so no attachments give an empty object.
  return Object.fromEntries(Object.entries({ fileIds, imageIds, docIds }).filter(([, ids]) => ids.length))
}
