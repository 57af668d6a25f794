import { randomInt } from 'node:crypto'
import {
  createReadStream,
  createWriteStream,
  existsSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs'
import { join } from 'node:path'
import { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import { getMimeType } from 'hono/utils/mime'
import { refuse } from './refusal'
import { openFolder } from './sessions'
import { talks } from '../world/talks'

export interface StoredFile {
  id: string
  name: string
  size: number
  /** Text that belongs to the addresses of its parts. */
  uploadId: string
  partNumber: number
  complete: boolean
}

const MiB = 1024 * 1024
const sounds = join(import.meta.dirname, '../assets/sounds')
const mostParts = 10_000
const byMs = () => `9${Date.now()}${randomInt(100, 999)}`

/** Safe to show within the app's own address; everything else is only offered for saving. */
const shown = /^(?:image\/(?!svg)|audio\/|video\/|application\/pdf|text\/plain)/

/** What the app uploads, in a folder outside the repository; the sample talks are found here too. */
export class Files {
  private folder: string

  constructor(dataFolder: string) {
    this.folder = join(dataFolder, 'files')
    openFolder(this.folder)
  }

  private path = (id: string, part?: number) => join(this.folder, part === undefined ? id : `${id}.${part}`)
  private note = (file: StoredFile) => writeFileSync(this.path(file.id) + '.json', JSON.stringify(file))

  find(id: unknown): StoredFile | undefined {
    const text = String(id)
    const talk = talks.byFile(text)
    if (talk)
      return {
        id: text,
        name: `${talk.name}.mp3`,
        size: talk.to - talk.from,
        uploadId: '',
        partNumber: 1,
        complete: true,
      }
    if (!/^\d+$/.test(text) || !existsSync(this.path(text) + '.json')) return undefined
    return JSON.parse(readFileSync(this.path(text) + '.json', 'utf8'))
  }

  /** Returns the address at which a page finds the file. */
  url = (id: string, origin = '') => `${origin}/file/storage/${id}`

  plan(name: string, size: number, partNumber: number) {
    if (!(size > 0)) refuse('400', '文件内容为空，无法上传')
    const limit = getMimeType(name)?.startsWith('image/') ? 10 : 500
    if (size > limit * MiB) refuse('400', `文件大小不能超过${limit}M`)
    if (partNumber > mostParts) refuse('400', `文件分片不能超过${mostParts}个`)
    const file: StoredFile = {
      id: byMs(),
      name: name.split('/').at(-1)!,
      size,
      uploadId: byMs(),
      partNumber: Math.max(1, Math.floor(partNumber) || 1),
      complete: false,
    }
    this.note(file)
    return file
  }

  async savePart(file: StoredFile, part: number, bytes: ReadableStream | null) {
    const arriving = `${this.path(file.id, part)}.${randomInt(1e9)}`
    await pipeline(bytes ? Readable.fromWeb(bytes as any) : Readable.from([]), createWriteStream(arriving))
    // The same part may come twice at once: only a whole one takes the place.
    renameSync(arriving, this.path(file.id, part))
  }

  /** Joins the parts. Asked again, it has nothing left to do. */
  async complete(id: unknown) {
    const file = this.find(id) ?? refuse('400', '文件不存在')
    if (file.complete) return file
    const parts = Array.from({ length: file.partNumber }, (_, part) => this.path(file.id, part))
    const sizes = parts.map(path => statSync(path, { throwIfNoEntry: false })?.size)
    if (sizes.includes(undefined)) refuse('400', '文件分片不完整，请重新上传')
    const size = sizes.reduce<number>((sum, part) => sum + part!, 0)
    if (size !== file.size) refuse('400', '文件大小与上传内容不一致')
    const joined = async function* () {
      for (const path of parts) yield* createReadStream(path)
    }
    await pipeline(joined, createWriteStream(this.path(file.id)))
    file.complete = true
    this.note(file)
    for (const path of parts) rmSync(path)
    return file
  }

  /** A file that came whole in one request. */
  async save(given: unknown) {
    if (!(given instanceof File)) refuse('400', '没有收到文件')
    const file = this.plan(given.name, given.size, 1)
    await this.savePart(file, 0, given.stream() as ReadableStream)
    return this.complete(file.id)
  }

  /** Its bytes, or the range of them that a player asks for. */
  serve(id: string, request: Request): Response {
    const file = this.find(id)
    if (!file?.complete) return new Response('文件不存在', { status: 404 })
    const sample = talks.byFile(id)
    return serveFile(sample ? join(sounds, `${sample.name}.mp3`) : this.path(id), file.name, request, sample)
  }
}

/** `part`: only those bytes of it, as if they were a file of their own. */
export function serveFile(
  path: string,
  name: string,
  request: Request,
  { from = 0, to = statSync(path).size } = {},
): Response {
  const size = to - from
  const type = getMimeType(name) ?? 'application/octet-stream'
  const headers: Record<string, string> = {
    'accept-ranges': 'bytes',
    'content-type': type,
    'content-disposition': `${shown.test(type) ? 'inline' : 'attachment'}; filename*=UTF-8''${encodeURIComponent(name)}`,
    'x-content-type-options': 'nosniff',
    'cache-control': 'private, max-age=3600',
  }
  const [, first, last] = /^bytes=(\d*)-(\d*)$/.exec(request.headers.get('range') ?? '') ?? []
  let start = 0
  let end = size - 1
  const part = !!(first || last)
  if (part) {
    start = first ? Number(first) : Math.max(0, size - Number(last))
    if (first && last) end = Math.min(end, Number(last))
    if (start > end)
      return new Response(null, { status: 416, headers: { 'content-range': `bytes */${size}` } })
    headers['content-range'] = `bytes ${start}-${end}/${size}`
  }
  headers['content-length'] = String(Math.max(0, end - start + 1))
  const body = size
    ? (Readable.toWeb(createReadStream(path, { start: from + start, end: from + end })) as ReadableStream)
    : null
  return new Response(body, { status: part ? 206 : 200, headers })
}
