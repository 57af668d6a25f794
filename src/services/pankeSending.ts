import { pankeSopApi, type PankeSopSubmit } from '@/api/pankeApi'
import { isPassing, messageOf, uploadTake } from './takes/uploading'

/** In parts of 1 MiB that are sent once; a weak line gets a minute. */
export const upload = (filePath: string) =>
  uploadTake(filePath, { fileSize: 1024 * 1024, isPrivate: true, retry: 1, limit: 60_000 })

export async function submit(body: PankeSopSubmit) {
  const { error, data } = await pankeSopApi.submitSopV3(body)
  const isRefused = Boolean(error) && !isPassing(error.code)
  if (error) return { msg: isRefused ? messageOf(error) : '', isRefused }
  return { sopId: typeof data === 'string' || typeof data === 'number' ? String(data) : body.id }
}
