/*
 * Checks small functions on phone texts through one table of function name, arguments and expected
 * result. Inputs that don't fit a function's pattern matter as much as those that do: a number of
 * seven digits isn't masked, and an incomplete one with an area code isn't regrouped.
 */
import { describe, expect, it } from 'vitest'
import * as phone from './phone'

describe('phone texts', () => {
  // Blanks belong to the results. `138 00 ` ends in one because the third group of the mainland
  // pattern is empty. A search for 80013 in `138 0013 8000` gives `8 0013 ` from index 2, as a
  // blank may stand beside any digit. A shown number that is only part of the searched one matches
  // whole.
  it.each([
    ['maskPhoneMiddle', ['138 0013 8000'], '138####8000'],
    ['maskPhoneMiddle', ['0085212345678'], '008####5678'],
    ['maskPhoneMiddle', ['1234567'], '1234567'],
    ['maskPhoneMiddle', ['138****8000'], '138****8000'],
    ['formatPhoneByRegion', ['13800138000'], '138 0013 8000'],
    ['formatPhoneByRegion', ['13800'], '138 00 '],
    ['formatPhoneByRegion', ['00852 1234 5678'], '+852 1234 5678'],
    ['formatPhoneByRegion', ['0085312345678'], '+853 1234 5678'],
    ['formatPhoneByRegion', ['00886123456789'], '+886 123 456 789'],
    ['formatPhoneByRegion', ['00852123'], '00852123'],
    ['formatPhoneByRegion', ['138****8000'], '138****8000'],
    ['checkPhoneByAreaCode', ['13800138000', '86'], true],
    ['checkPhoneByAreaCode', ['12800138000', 86], false],
    ['checkPhoneByAreaCode', ['1380013800', '86'], false],
    ['checkPhoneByAreaCode', ['12345678', '00852'], true],
    ['checkPhoneByAreaCode', ['123456789', '00886'], true],
    ['checkPhoneByAreaCode', ['12345678', '44'], false],
    ['dialNumber', ['86_138 0013 8000'], '13800138000'],
    ['dialNumber', ['13800138000,0085212345678', 1], '0085212345678'],
    ['findMatchPhoneIndex', ['138 0013 8000', '80013'], { index: 2, str: '8 0013 ' }],
    ['findMatchPhoneIndex', ['138 0013', '13800138000'], { index: 0, str: '138 0013' }],
    ['findMatchPhoneIndex', ['138 **** 8000', '****'], { index: 3, str: ' **** ' }],
    ['findMatchPhoneIndex', ['138 0013 8000', '99'], undefined],
    ['findMatchPhoneIndex', ['138', ''], undefined],
    ['plainNumber', ['+86 139-1234 0987'], '13912340987'],
    ['plainNumber', ['139 **** 0987'], '139****0987'],
    ['plainNumber', [null], ''],
    ['searchKeyword', ['139 1234 0987 '], '13912340987'],
    ['searchKeyword', ['+86 139-1234-0987'], '13912340987'],
    ['searchKeyword', ['\u202d139 1234 0987\u202c'], '13912340987'],
    ['searchKeyword', ['138 **** 6620'], '138****6620'],
    ['searchKeyword', ['1234 0987'], '12340987'],
    ['searchKeyword', ['3-1201'], '3-1201'],
    ['searchKeyword', [' 林 女士 139 '], '林 女士 139'],
    ['splitHiddenPhone', ['86_138****8000,13900139000'], { tel_1: '138', tel_2: 4, tel_3: '8000' }],
    ['splitHiddenPhone', ['13900139000'], { tel_1: '', tel_2: 0, tel_3: '' }],
  ])('%s of %j', (name, args, expected) => {
    // Some results are objects, which toBe would compare by identity.
    expect((phone as any)[name](...args)).toEqual(expected)
  })
})
