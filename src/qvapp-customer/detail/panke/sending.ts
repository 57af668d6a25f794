/*
 * Uploads a recording and submits a review, turning answers into plain results. An error answer to
 * a submission is split into refusals, which carry a message, and passing failures, which don't.
 */
import { pankeSopApi, type PankeSopSubmit } from '@/api/pankeApi'
import { uploadFileInParts } from '@/qv-base/utils/sliceFile'

const partSize = 1024 * 1024
const uploadLimit = 60_000

/** What the server or the phone says of a failure. */
export const messageOf = (thrown: any): string =>
  [thrown?.msg, thrown?.data?.msg, thrown?.data?.message, thrown?.message].find(Boolean) ?? ''

export async function upload(filePath: string): Promise<{ fileId?: string; msg?: string }> {
  let limit: ReturnType<typeof setTimeout> | undefined
  const timeout = new Promise<{ code: string; msg: string; data?: undefined }>(resolve => {
    limit = setTimeout(() => resolve({ code: '-1008', msg: '上传超时' }), uploadLimit)
  })
  const sent = uploadFileInParts({ filePath, fileSize: partSize, isPrivate: true, retry: 1 })
  // The timeout resolves instead of rejecting, so a slow upload yields a message and no file id.
  // Losing the race doesn't stop the upload.
  const answer = await Promise.race([sent, timeout])
  clearTimeout(limit)
  return { fileId: answer.data?.fileId, msg: messageOf(answer) }
}

/** Without a network, a session or a sound server another try may do better. */
const isPassing = (code: unknown) => Number(code) < 0 || /^(?:401|5\d\d)$/.test(String(code))

export async function submit(body: PankeSopSubmit) {
  const { error, data } = await pankeSopApi.submitSopV3(body)
  // Codes such as -1, 401 or 503 are passing; 400 or a missing code counts as refused.
  const isRefused = Boolean(error) && !isPassing(error.code)
  if (error) return { msg: isRefused ? messageOf(error) : '', isRefused }
  return { sopId: typeof data === 'string' || typeof data === 'number' ? String(data) : body.id }
}
