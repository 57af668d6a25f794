import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { putBytes } from './sendPart'

/** A request on a line that says when it moves. */
class Request {
  static all: Request[] = []
  upload = { onprogress: (_: { loaded: number }) => {} }
  onloadend = () => {}
  status = 0
  open(_: string, url: string) {
    if (!url) throw new SyntaxError('Invalid URL')
  }
  setRequestHeader() {}
  send() {
    Request.all.push(this)
  }
  abort() {
    this.onloadend()
  }
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('XMLHttpRequest', Request)
  Request.all = []
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

const put = (kilobytes: number, url = 'https://store/0', signal?: AbortSignal) => {
  const ended = vi.fn()
  void putBytes(new Blob([new Uint8Array(kilobytes * 1000)]), { url, signal }).then(ended, ended)
  return ended
}
const handOver = (request: number, kilobytes: number) =>
  Request.all[request].upload.onprogress({ loaded: kilobytes * 1000 })
const seconds = (count: number) => vi.advanceTimersByTimeAsync(count * 1000)

it.each([
  ['while the phone may still be sending what the browser has handed over', 1500, 125],
  ['half a minute on a dead line', 0, 25],
])('waits %s', async (_, kilobytes, patience) => {
  const ended = put(1500)
  handOver(0, kilobytes)
  await seconds(patience)
  expect(ended).not.toHaveBeenCalled()
  await seconds(15)
  expect(ended).toHaveBeenCalledWith(0)
})

it('lets a part wait for its turn as long as another one moves', async () => {
  const [waiting, moving] = [put(1), put(1)]
  for (let times = 0; times < 5; times++) {
    await seconds(20)
    handOver(1, 1)
  }
  expect(waiting).not.toHaveBeenCalled()
  await seconds(45)
  expect([waiting, moving].map(ended => ended.mock.calls)).toEqual([[[0]], [[0]]])
})

it('ends with its upload, and leaves nothing running', async () => {
  const upload = new AbortController()
  const underWay = put(1, undefined, upload.signal)
  upload.abort()
  const late = put(1, undefined, upload.signal)
  const refused = put(1, '')
  await seconds(0)
  expect([underWay, late, refused].map(({ mock }) => mock.calls)).toEqual([
    [[0]],
    [[0]],
    [[new SyntaxError('Invalid URL')]],
  ])
  expect([Request.all.length, vi.getTimerCount()]).toEqual([1, 0])
})
