import { failureText } from '@/qv-base/http/failure'
import { uploadFileInParts, type PartUploadOptions } from '@/qv-base/utils/sliceFile'

/** What the server, else the phone, says of a failure; '' when only developers would understand it. */
export const messageOf = (thrown: any): string =>
  [thrown?.msg, thrown?.data?.msg, thrown?.data?.message, thrown?.message]
    .map(text => failureText(text, ''))
    .find(Boolean) ?? ''

/** Without a network, a session or a sound server another try may do better. */
export const isPassing = (code: unknown) => Number(code) < 0 || /^(?:401|5\d\d)$/.test(String(code))
/** The file cannot be read. */
const isLost = (code: unknown) => Number(code) === -1

export interface Uploaded {
  fileId?: string
  msg?: string
  /** Another try would end the same way. */
  isRefused?: boolean
}

/** On a weak line an upload goes on after its limit; the next try waits for the same one. */
const underWay = new Map<string, ReturnType<typeof uploadFileInParts>>()

function send(filePath: string, options: Partial<PartUploadOptions>) {
  const sent = uploadFileInParts({ ...options, filePath })
  underWay.set(filePath, sent)
  void sent.then(({ data }) => data?.fileId || underWay.delete(filePath))
  return sent
}

/** Uploads a recording. Without a `limit` in ms it waits for the end. */
export async function uploadTake(
  filePath: string,
  { limit, ...options }: Partial<PartUploadOptions> & { limit?: number } = {},
): Promise<Uploaded> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const timeout = new Promise<undefined>(resolve => {
    if (limit) timer = setTimeout(() => resolve(undefined), limit)
  })
  const answer = await Promise.race([underWay.get(filePath) ?? send(filePath, options), timeout])
  clearTimeout(timer)
  if (!answer) return { msg: '上传超时' }
  underWay.delete(filePath)
  const { code, data } = answer
  const isRefused = !data?.fileId && (isLost(code) || !isPassing(code))
  // What the phone says of its network means nothing to the user.
  return { fileId: data?.fileId, msg: isRefused || Number(code) > 0 ? messageOf(answer) : '', isRefused }
}
