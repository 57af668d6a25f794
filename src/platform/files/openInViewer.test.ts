/*
 * Checks that `readText` drops a cut-off UTF-8 character and reads bytes that are not UTF-8 as
 * GBK.
 */
import { expect, it } from 'vitest'
import { readText } from './openInViewer'

it.each([
  ['a UTF-8 text that is cut within a character', [0xe4, 0xb8, 0xad, 0xe6, 0x96], '中'],
  ['a GBK text', [0xd6, 0xd0, 0xce, 0xc4], '中文'],
])('reads %s', async (_, bytes, text) => {
  expect(await readText(new Blob([new Uint8Array(bytes)]))).toBe(text)
})
