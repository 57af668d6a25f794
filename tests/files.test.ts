/*
 * Tests the file store that a development page offers as `window.sound`, within a real browser.
 * The work runs inside the page, and only text, numbers and lists come back to be compared. All
 * tests share one phone and one store, so files stay until a test removes them or clears the
 * cache. The WebKit test comes last and replaces browser methods in the page.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openPhone, type Phone } from './phone'

let phone: Phone
const page = '/dev/sound/index'
beforeAll(async () => {
  phone = await openPhone()
  await phone.visit(page)
})
afterAll(async () => {
  // Taken before closing and checked after it, so that an error on the page doesn't keep the phone
  // open.
  const { errors } = phone
  await phone.close()
  expect(errors).toEqual([])
})

it('lets a file grow, be read by range and be corrected, and keeps it over a restart', async () => {
  const text = await phone.page.evaluate(async () => {
    const { writeFile, fileInfo } = window.sound
    let written = ''
    // The pieces grow from 500 to 539 characters, 20780 in all, and each is written where the last
    // one ended. Their numbers and uneven lengths would show a piece that is lost or misplaced.
    // All characters take one byte, so places in the string are places in the file.
    for (let second = 0; second < 40; second++) {
      const piece = `${second};`.padEnd(500 + second, '-')
      await writeFile('_doc/grown.txt', piece, written.length)
      written += piece
    }
    // Replaces the five bytes from 7000 to 7004 in the middle of the file, so its size must stay
    // the same.
    await writeFile('_doc/grown.txt', 'HELLO', 7_000)
    if ((await fileInfo('_doc/grown.txt')).size !== written.length) throw new Error('wrong size')
    return `${written.slice(0, 7_000)}HELLO${written.slice(7_005)}`
  })
  await phone.visit(page)
  const read = (from?: number, to?: number) =>
    phone.page.evaluate(
      async ([from, to]) => (await window.sound.readFile('_doc/grown.txt', from, to)).text(),
      [from, to],
    )
  expect(await read()).toBe(text)
  // The end is exclusive, as with `slice`: these are 20 bytes around the correction. Without an
  // end, the read below goes on to the end of the file.
  expect(await read(6_990, 7_010)).toBe(text.slice(6_990, 7_010))
  expect(await read(19_000)).toBe(text.slice(19_000))
})

it('refuses what would leave a hole or does not exist, and never leaves its folder', async () => {
  const answers = await phone.page.evaluate(async () => {
    const { writeFile, readFile, removeFile, filesIn } = window.sound
    // Turns success and failure alike into a string, as a rejection would end the whole
    // evaluation.
    const reason = (work: Promise<unknown>) => work.then(String, error => error.reason)
    return [
      await reason(writeFile('_doc/new.bin', 'x', 5)),
      await reason(readFile('_doc/none')),
      await reason(removeFile('_doc/none')),
      (await writeFile('_doc/names/../../../b\u0000\u202e.txt', 'x')).path,
      (await filesIn('_doc/names')).length,
    ]
  })
  // Writing at 5 into a new file would leave bytes 0 to 4 undefined, so it fails. Removing a
  // missing file is no error but gives `false`. The path loses its `..` parts and the null
  // character, yet keeps U+202E.
  expect(answers).toEqual(['failed', 'notFound', 'false', '_doc/names/b\u202e.txt', 1])
})

it('joins the parts of a large file without reading them', async () => {
  const answers = await phone.page.evaluate(async () => {
    const { writeFile, readFile, clearCache } = window.sound
    const megabyte = 1 << 20
    // Each megabyte is filled with its own index, so a single byte tells where it came from: 35 MB
    // into a part that starts at 30 MB lies a 65.
    const pieces = Array.from({ length: 70 }, (_, at) => new Uint8Array(megabyte).fill(at))
    await writeFile('_temp/large.bin', new Blob(pieces))
    let reads = 0
    const { arrayBuffer } = Blob.prototype
    // Counts the calls while `readFile` puts the part together. The original is put back before
    // the test itself reads the bytes.
    Blob.prototype.arrayBuffer = function () {
      reads += 1
      return arrayBuffer.call(this)
    }
    const part = await readFile('_temp/large.bin', 30 * megabyte, 66 * megabyte)
    const readsBefore = reads
    Blob.prototype.arrayBuffer = arrayBuffer
    const bytes = new Uint8Array(await part.arrayBuffer())
    await clearCache()
    return [readsBefore, bytes.length / megabyte, ...[0, 2, 20, 35].map(at => bytes[at * megabyte])]
  })
  expect(answers).toEqual([0, 36, 30, 32, 50, 65])
})

it('clears opened documents and downloads with the cache, never a recording that may wait for its upload', async () => {
  const answers = await phone.page.evaluate(async () => {
    const { writeFile, fileInfo, cacheSize, clearCache } = window.sound
    await clearCache()
    const cached = ['_temp/1/a.jpg', '_doc/b.pdf', '_downloads/c.txt']
    const needed = ['_doc/recordings/1.mp3', '_doc/badge/2.mp3']
    for (const path of [...cached, ...needed]) await writeFile(path, 'four')
    const size = await cacheSize()
    await clearCache()
    const left = await Promise.allSettled([...cached, ...needed].map(fileInfo))
    return [size, await cacheSize(), ...left.map(({ status }) => status === 'fulfilled')]
  })
  // Three cached files of four bytes make 12, so the two recordings don't count towards the cache.
  // `fileInfo` rejects for a cleared file, which gives `false`.
  expect(answers).toEqual([12, 0, false, false, false, true, true])
})

/** Makes the browser reject what WebKit loses (Blobs made of stored Blobs), or refuses in a private window (any Blob). */
function actAsWebKit(isPrivate: boolean) {
  // Holds the Blobs that came out of the database and, through `derive`, whatever is sliced or
  // built from them.
  const stored = new WeakSet<object>()
  const derive = (blob: Blob, parts: object[]) => {
    if (parts.some(part => stored.has(part))) stored.add(blob)
    return blob
  }
  const { slice } = Blob.prototype
  const { add, get } = IDBObjectStore.prototype
  Blob.prototype.slice = function (...range) {
    return derive(slice.apply(this, range), [this])
  }
  window.Blob = new Proxy(Blob, { construct: (Real, args) => derive(new Real(...args), args[0] ?? []) })
  IDBObjectStore.prototype.get = function (key) {
    const request = get.call(this, key)
    // Added before the caller gets the request, so the Blob is marked before the caller's own
    // listeners see it.
    request.addEventListener('success', () => request.result instanceof Blob && stored.add(request.result))
    return request
  }
  IDBObjectStore.prototype.add = function (value) {
    // Text and buffers are never in the set and pass. In a private window even a fresh Blob is
    // refused, so its content has to be stored in another form.
    if (stored.has(value)) throw new Error('A Blob made of stored Blobs was stored.')
    if (isPrivate && value instanceof Blob) throw new DOMException('Error preparing Blob', 'UnknownError')
    return add.call(this, value)
  }
}

it.each([false, true])('appends, overwrites and copies in WebKit (private window: %s)', async isPrivate => {
  await phone.visit(page)
  await phone.page.evaluate(actAsWebKit, isPrivate)
  const text = await phone.page.evaluate(async () => {
    const { writeFile, readFile, removeFile } = window.sound
    // Seven writes start at once, each at its own place. As a write beyond the end fails, they
    // must be carried out in the order of the calls. The result `abcdefg` becomes `aXYdefg`, and
    // the copy from 1 is `XYdefg`.
    await Promise.all([...'abcdefg'].map((letter, at) => writeFile('_doc/first.txt', letter, at)))
    await writeFile('_doc/first.txt', 'XY', 1)
    await writeFile('_doc/copy.txt', (await readFile('_doc/first.txt')).slice(1))
    // The copy has to stand by itself: it is read only after its source is gone.
    await removeFile('_doc/first.txt')
    return (await readFile('_doc/copy.txt')).text()
  })
  expect(text).toBe('XYdefg')
})
