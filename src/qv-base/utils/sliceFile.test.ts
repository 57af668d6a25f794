import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import {
  readFileInfo,
  sliceUpload,
  uploadFileInParts,
  uploadWebRecording,
  type PartUploadOptions,
} from './sliceFile'

const megabyte = 1024 * 1024
const plan = (parts: number) => ({
  fileId: 'f1',
  uploadId: 'u1',
  previewUrl: '/p',
  preSignedUrls: Array.from({ length: parts }, (_, part) => `https://store/${part}`),
})
interface Part {
  startIndex: number
  endIndex: number
  tag: string
  url: string
  signal?: AbortSignal
}

/** The file, the file service and the storage that the parts go to. */
let size: number
let requests: { url: string; data: any }[]
let completion: object
let planChange: object
let answerPart: (part: Part, tries: number) => object | Promise<object>
const tries = new Map<string, number>()
const sent: Part[] = []
const putBack: (() => void)[] = []

beforeEach(() => {
  size = 20 * megabyte
  requests = []
  completion = { code: '0', msg: 'ok' }
  planChange = {}
  answerPart = () => ({ code: '0' })
  tries.clear()
  sent.length = 0
  putBack.push(
    standIn('files', { fileInfo: async () => ({ size }), fileDigest: async () => 'd1' }),
    standIn('http', {
      async send({ url, data }: { url: string; data: any }) {
        requests.push({ url: url.replace(/^https?:\/\/[^/]+|\?.*/g, ''), data })
        const planned = { code: '0', data: { ...plan(data.partNumber), ...planChange } }
        const answer = url.includes('complete') ? completion : planned
        return { status: 200, data: answer, header: {}, cookies: [] }
      },
      async sendPart(part: Part) {
        tries.set(part.url, (tries.get(part.url) ?? 0) + 1)
        sent.push(part)
        return { data: part.tag, msg: '', ...(await answerPart(part, tries.get(part.url)!)) }
      },
    }),
  )
})
afterEach(() => {
  putBack
    .splice(0)
    .reverse()
    .forEach(end => end())
  vi.restoreAllMocks()
})

const path = '_doc/recordings/1.mp3'
const start = (options: Partial<PartUploadOptions> = {}) => uploadFileInParts({ filePath: path, ...options })

describe('the parts', () => {
  it.each([
    [10 * megabyte, 2, 5 * megabyte],
    [10 * megabyte + 1, 3, 1],
    [1, 1, 1],
  ])('%i bytes are %i parts, the last of %i', async (bytes, count, last) => {
    size = bytes
    expect(await start()).toMatchObject({
      code: '0',
      data: { fileId: 'f1', id: 'f1', uploadId: 'u1', previewUrl: '/p' },
    })
    sent.sort((a, b) => a.startIndex - b.startIndex)
    expect(sent).toHaveLength(count)
    expect(sent.at(-1)!.endIndex - sent.at(-1)!.startIndex).toBe(last)
    expect(requests).toMatchObject([
      {
        url: '/saas/file/upload:pre',
        data: { filename: '/1.mp3', extension: '.mp3', partNumber: count, fileSize: bytes },
      },
      { url: '/file/upload/complete', data: ['f1'] },
    ])
  })

  it('go out side by side, at most `maxErupt`, and count up in the order in which they end', async () => {
    const waiting: (() => void)[] = []
    answerPart = () => new Promise(resolve => waiting.push(() => resolve({ code: 0 })))
    const done: string[] = []
    const upload = start({ maxErupt: 3, stepCallback: share => done.push(share) })
    await vi.waitFor(() => expect(waiting).toHaveLength(3))
    waiting.pop()!()
    await vi.waitFor(() => expect(sent).toHaveLength(4))
    waiting.splice(0).forEach(end => end())
    await upload
    expect(done).toEqual(['0.2500', '0.5000', '0.7500', '1.0000'])
  })
})

describe('failures', () => {
  it.each([
    [3, '0'],
    [2, '-1002'],
  ])('with %i tries, a part that fails twice ends in %s', async (retry, code) => {
    answerPart = ({ startIndex }, attempt) => ({ code: startIndex === 0 && attempt < 3 ? '500' : '0' })
    expect(String((await start({ retry })).code)).toBe(code)
    expect(tries.get('https://store/0')).toBe(retry)
  })

  it('answers once, and sends nothing more', async () => {
    const results: unknown[] = []
    const waiting: (() => void)[] = []
    answerPart = () => new Promise(resolve => waiting.push(() => resolve({ code: '403' })))
    sliceUpload({ filePath: path, maxErupt: 2, retry: 1, finishCallback: result => results.push(result) })
    await vi.waitFor(() => expect(waiting).toHaveLength(2))
    waiting[0]()
    await vi.waitFor(() => expect(results).toHaveLength(1))
    waiting[1]()
    await new Promise(resolve => setTimeout(resolve, 30))
    expect(results).toEqual([{ code: '-1002', msg: '单个分片上传失败' }])
    expect(sent).toHaveLength(2)
  })

  it('ends the other parts, of which four go out at most', async () => {
    size = 60 * megabyte
    const waiting: (() => void)[] = []
    answerPart = () => new Promise(resolve => waiting.push(() => resolve({ code: '403' })))
    const upload = start({ retry: 1 })
    await vi.waitFor(() => expect(waiting).toHaveLength(4))
    waiting[2]()
    await upload
    expect(sent.map(({ signal }) => signal?.aborted)).toEqual([true, true, true, true])
  })

  it('counts parts without an address as failed', async () => {
    planChange = { preSignedUrls: null, headers: null }
    expect(await start()).toEqual({ code: '-1002', msg: '单个分片上传失败' })
    expect(sent).toEqual([])
  })

  it('hands on what the server says in the end', async () => {
    completion = { code: '4001', msg: '分片缺失' }
    expect(await start()).toMatchObject({ code: '4001', msg: '分片缺失' })
  })

  it.each([
    [{ filePath: '' }, '文件地址无效'],
    [{ fileSize: '5' }, '文件分片大小无效'],
    [{ fileSize: megabyte - 1 }, '文件分片大小最小1M'],
    [{ maxErupt: 0 }, '文件分片最大并发数无效'],
    [{ retry: 0 }, '文件分片失败重试次数无效'],
    [{ isPrivate: 1 }, '文件是否私有参数无效'],
    [{ stepCallback: 1 }, '进度回调函数无效'],
  ])('%o: %s', async (options, msg) => {
    expect(await start(options as object)).toEqual({ code: '-1', msg })
    expect(requests).toEqual([])
  })

  it('ends at once for an empty and for a missing file', async () => {
    size = 0
    expect(await start()).toEqual({ code: '-1', msg: '文件内容为空' })
    putBack.push(standIn('files', { fileInfo: () => Promise.reject(new Error('gone')) }))
    expect(await start()).toMatchObject({ code: -1, msg: '获取文件信息失败' })
    expect(await readFileInfo(path, true)).toMatchObject({ code: -1, msg: '获取原生文件信息失败' })
  })
})

it.each([
  ['audio/mpeg', /^recording_\d+\.mp3$/],
  ['audio/webm;codecs=opus', /^recording_\d+\.webm$/],
  ['', /^recording_\d+\.webm$/],
])('a web recording of type "%s" goes out in one request', async (type, name) => {
  const post = vi
    .spyOn(globalThis, 'fetch')
    .mockResolvedValue(Response.json({ code: 0, data: { id: 'f2', previewUrl: '/q' } }))
  expect(await uploadWebRecording(new Blob(['x'], { type }))).toEqual({
    error: false,
    data: { id: 'f2', fileId: 'f2', previewUrl: '/q' },
  })
  const [, { body, headers }] = post.mock.calls[0] as [string, { body: FormData; headers: object }]
  expect((body.get('file') as File).name).toMatch(name)
  expect(headers).toEqual({})
})
