// @vitest-environment node
import { expect, it } from 'vitest'
import { backendOf } from '#backend/testing/ask'
import files from './files'

const { ask, as, fetch } = backendOf(files)
const me = as('9001')
/**
 * Parts are sent as plain requests to the address alone, with no user attached.
 */
const put = (url: string, bytes: Uint8Array<ArrayBuffer>) =>
  fetch(new Request(url, { method: 'PUT', body: bytes }))
/**
 * The pattern repeats every 251 bytes, which does not divide the part size of 2000. The three
 * parts therefore begin with 0, 243 and 235, and a part joined in the wrong place shows up in the
 * comparison.
 */
const bytes = Uint8Array.from({ length: 5000 }, (_, at) => at % 251)

it('joins parts that come in any order and twice, and only when all are there', async () => {
  const plan = {
    filename: '/录音 1.mp3',
    fileSize: bytes.length,
    extension: 'mp3',
    partNumber: 3,
    isPrivate: true,
  }
  const { data } = await ask('POST /saas/file/upload:pre', plan, me)
  // slice stops at the end of the data, so the parts hold 2000, 2000 and 1000 bytes.
  const part = (at: number) => put(data.preSignedUrls[at], bytes.slice(at * 2000, (at + 1) * 2000))
  expect((await part(2)).status).toBe(200)
  // Part 0 is sent twice at the same moment, after the last part has already arrived.
  await Promise.all([part(0), part(0)])
  // Part 1 is still missing here, so completing is refused and the preview address must not serve
  // a half-joined file.
  expect(await ask('POST /file/upload/complete', [data.fileId], me)).toMatchObject({ code: '400' })
  expect((await fetch(new Request(data.previewUrl))).status).toBe(404)
  await part(1)
  expect(await ask('POST /file/upload/complete', [data.fileId], me)).toMatchObject({ code: '0' })
  // Completing a finished file once more has to succeed as well, as it would when a client repeats
  // the call.
  expect(await ask('POST /file/upload/complete', [data.fileId], me)).toMatchObject({ code: '0' })
  const stored = await fetch(new Request(data.previewUrl))
  expect(new Uint8Array(await stored.arrayBuffer())).toEqual(bytes)
  // The name comes back without the leading slash it was planned with.
  expect(await ask('POST /file/query?includeUrl=true', [data.fileId], me)).toMatchObject({
    data: [{ name: '录音 1.mp3', url: data.previewUrl }],
  })
})

it('refuses an address that has expired or was made up, an empty file and more than 10,000 parts', async () => {
  const { data } = await ask(
    'POST /saas/file/upload:pre',
    { filename: 'a.txt', fileSize: 3, partNumber: 1 },
    me,
  )
  const [url] = data.preSignedUrls
  // An expiry of 1 is a millisecond after the start of 1970 and so long past; the next line keeps
  // the expiry and changes the upload id instead.
  expect((await put(url.replace(/expires=\d+/, 'expires=1'), bytes)).status).toBe(403)
  expect((await put(url.replace(/uploadId=\d+/, 'uploadId=1'), bytes)).status).toBe(403)
  // The second plan has more bytes than parts, so its size gives no reason to refuse it, only the
  // count of 10,001.
  const refused = [
    { fileSize: 0, partNumber: 1 },
    { fileSize: 20_000, partNumber: 10_001 },
  ]
  for (const plan of refused)
    expect(await ask('POST /saas/file/upload:pre', { filename: 'a.txt', ...plan }, me)).toMatchObject({
      code: '400',
    })
})

// Both ends of a range are inclusive: 0-99 is 100 bytes, and 810000- runs to the last byte,
// 810296, which makes 297. A leading minus asks for the last bytes, and a start beyond the end
// gives 416.
it.each([
  ['bytes=0-99', 206, 'bytes 0-99/810297', 100],
  ['bytes=810000-', 206, 'bytes 810000-810296/810297', 297],
  ['bytes=-50', 206, 'bytes 810247-810296/810297', 50],
  ['bytes=900000-', 416, 'bytes */810297', 0],
  ['', 200, null, 810297],
])('answers the range "%s" of a talk', async (range, status, contentRange, length) => {
  const answer = await fetch(
    new Request('http://localhost/file/storage/70000001', { headers: range ? { range } : {} }),
  )
  expect([answer.status, answer.headers.get('content-range')]).toEqual([status, contentRange])
  expect((await answer.arrayBuffer()).byteLength).toBe(length)
})
