import { writeFile } from '../files'
import { decoded } from '../pages/query'
import { withoutAnswer } from './fetch'

const pieceSize = 5 * 1024 * 1024

/** Writes an answer to a file as it comes, so that a film need not fit into memory. */
export async function writeAnswer(
  answer: Response,
  path: string,
  onProgress?: (bytes: number, of: number) => void,
) {
  const type = answer.headers.get('Content-Type') ?? ''
  const of = Number(answer.headers.get('Content-Length')) || 0
  const reader = answer.body?.getReader()
  let parts: BlobPart[] = []
  let waiting = 0
  let written = 0
  const write = async () => {
    const piece = new Blob(parts, { type })
    await writeFile(path, piece, written || undefined)
    written += piece.size
    parts = []
    waiting = 0
  }
  while (reader) {
    const { done, value } = await reader.read().catch(thrown => Promise.reject(withoutAnswer(thrown)))
    if (done) break
    parts.push(value)
    waiting += value.byteLength
    onProgress?.(written + waiting, of)
    if (waiting >= pieceSize) await write()
  }
  if (waiting || !written) await write()
}

/** The name that the server gives the file, else the last piece of its address. */
export function nameOfAnswer(answer: Response, url: string) {
  const given = answer.headers.get('Content-Disposition') ?? ''
  const [, encoded] = /filename\*=(?:UTF-8'[^']*')?([^;]+)/i.exec(given) ?? []
  const [, plain] = /filename="?([^";]+)/i.exec(given) ?? []
  const name = encoded ?? plain ?? new URL(url, location.href).pathname.split('/').at(-1) ?? ''
  return decoded(name)
}
