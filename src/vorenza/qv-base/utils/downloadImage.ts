import { download } from '@/platform/http'

/** Resolves to the path of a temporary file. */
export async function downloadImage(url: string): Promise<string> {
  const { status, filePath } = await download({ url })
  if (status !== 200) throw new Error('下载失败', { cause: status })
  return filePath
}
