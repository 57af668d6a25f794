/*
 * Checks what a number field holds after typing, pasting or deleting. The toast is mocked, so that
 * a refusal shows as a call.
 */
import { expect, it, vi } from 'vitest'
import { showToast } from '@/platform/dialogs'
import { tidyDecimal } from './numberText'

vi.mock('@/platform/dialogs')

it.each([
  ['3280000。5', undefined, '3280000.5'],
  ['￥３，２８０，０００．５ 元', undefined, '3280000.5'],
  ['0300', undefined, '300'],
  ['0.', undefined, '0.'],
  ['.5', undefined, '0.5'],
  ['328万', 1, '3280000'],
  ['1.2亿元', 1, '120000000'],
  ['80万', 10_000, '80'],
  ['', 1, ''],
] as const)('reads "%s" (unit: %s yuan) as %s', (typed, unit, text) => {
  expect(tidyDecimal(typed, '7', unit)).toBe(text)
  expect(showToast).not.toHaveBeenCalled()
})

it.each([
  ['2000000', '000000', '3000000'],
  ['1050000', '050000', '2050000'],
  ['1.5', '.5', '2.5'],
])('lets the first digit of %s be replaced', (before, deleted, typed) => {
  const left = tidyDecimal(deleted, before)
  expect([left, tidyDecimal(typed, left)]).toEqual([deleted, typed])
})

// `～` fits no number, but neither did the text before, so the typed text comes back instead of a
// refusal.
it('lets a stored range be edited', () => expect(tidyDecimal('100～160', '100～150')).toBe('100～160'))

it.each([
  ['300-400', 1],
  ['3.2.8', 1],
  ['万', 1],
  ['328万', undefined],
] as const)('refuses "%s" with a word, and keeps the number before', (typed, unit) => {
  expect(tidyDecimal(typed, '7', unit)).toBe('7')
  expect(showToast).toHaveBeenCalledExactlyOnceWith('请输入数字')
  // The next case expects exactly one call, so the count has to start from zero again.
  vi.clearAllMocks()
})
