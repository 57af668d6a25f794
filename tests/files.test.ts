import { afterAll, beforeAll, expect, it } from 'vitest'
import { openPhone, type Phone } from './phone'

let phone: Phone
const page = '/dev/sound/index'
beforeAll(async () => {
  phone = await openPhone()
  await phone.visit(page)
})
afterAll(async () => {
  const { errors } = phone
  await phone.close()
  expect(errors).toEqual([])
})

it('lets a file grow, be read by range and be corrected, and keeps it over a restart', async () => {
  const text = await phone.page.evaluate(async () => {
    const { writeFile, fileInfo } = window.sound
    let written = ''
    for (let second = 0; second < 40; second++) {
      const piece = `${second};`.padEnd(500 + second, '-')
      await writeFile('_doc/grown.txt', piece, written.length)
      written += piece
    }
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
  expect(await read(6_990, 7_010)).toBe(text.slice(6_990, 7_010))
  expect(await read(19_000)).toBe(text.slice(19_000))
})

it('refuses what would leave a hole or does not exist, and never leaves its folder', async () => {
  const answers = await phone.page.evaluate(async () => {
    const { writeFile, readFile, removeFile, filesIn } = window.sound
    const reason = (work: Promise<unknown>) => work.then(String, error => error.reason)
    return [
      await reason(writeFile('_doc/new.bin', 'x', 5)),
      await reason(readFile('_doc/none')),
      await reason(removeFile('_doc/none')),
      (await writeFile('_doc/names/../../../b\u0000\u202e.txt', 'x')).path,
      (await filesIn('_doc/names')).length,
    ]
  })
  expect(answers).toEqual(['failed', 'notFound', 'false', '_doc/names/b\u202e.txt', 1])
})

it('joins the parts of a large file without reading them', async () => {
  const answers = await phone.page.evaluate(async () => {
    const { writeFile, readFile, clearCache } = window.sound
    const megabyte = 1 << 20
    const pieces = Array.from({ length: 70 }, (_, at) => new Uint8Array(megabyte).fill(at))
    let reads = 0
    const { arrayBuffer } = Blob.prototype
    Blob.prototype.arrayBuffer = function () {
      reads += 1
      return arrayBuffer.call(this)
    }
    await writeFile('_temp/large.bin', new Blob(pieces))
    const part = await readFile('_temp/large.bin', 30 * megabyte, 66 * megabyte)
    const readsBefore = reads
    Blob.prototype.arrayBuffer = arrayBuffer
    const bytes = new Uint8Array(await part.arrayBuffer())
    await clearCache()
    return [readsBefore, bytes.length / megabyte, ...[0, 2, 20, 35].map(at => bytes[at * megabyte])]
  })
  expect(answers).toEqual([0, 36, 30, 32, 50, 65])
})
