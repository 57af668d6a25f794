import { pankeSopApi, type PankeSopSubmit } from '@/api/pankeApi'
import { uploadFileInParts } from '@/qv-base/utils/sliceFile'

const partSize = 1024 * 1024
const uploadLimit = 60_000

/** What the server or the phone says of a failure. */
export const messageOf = (thrown: any): string =>
  [thrown?.msg, thrown?.data?.msg, thrown?.data?.message, thrown?.message].find(Boolean) ?? ''

/** Without a network, a session or a sound server another try may do better. */
const isPassing = (code: unknown) => Number(code) < 0 || /^(?:401|5\d\d)$/.test(String(code))
/** The file cannot be read. */
const isLost = (code: unknown) => Number(code) === -1

/** On a weak line an upload goes on after its minute; the next try waits for the same one. */
const underWay = new Map<string, ReturnType<typeof uploadFileInParts>>()

function send(filePath: string) {
  const sent = uploadFileInParts({ filePath, fileSize: partSize, isPrivate: true, retry: 1 })
  underWay.set(filePath, sent)
  void sent.then(({ data }) => data?.fileId || underWay.delete(filePath))
  return sent
}

export async function upload(filePath: string) {
  let limit: ReturnType<typeof setTimeout> | undefined
  const timeout = new Promise<undefined>(resolve => {
    limit = setTimeout(() => resolve(undefined), uploadLimit)
  })
  const answer = await Promise.race([underWay.get(filePath) ?? send(filePath), timeout])
  clearTimeout(limit)
  if (!answer) return { msg: '上传超时' }
  underWay.delete(filePath)
  const { code, data } = answer
  const isRefused = !data?.fileId && (isLost(code) || !isPassing(code))
  // What the phone says of its network means nothing to the user.
  return { fileId: data?.fileId, msg: isRefused || Number(code) > 0 ? messageOf(answer) : '', isRefused }
}

export async function submit(body: PankeSopSubmit) {
  const { error, data } = await pankeSopApi.submitSopV3(body)
  const isRefused = Boolean(error) && !isPassing(error.code)
  if (error) return { msg: isRefused ? messageOf(error) : '', isRefused }
  return { sopId: typeof data === 'string' || typeof data === 'number' ? String(data) : body.id }
}
