/*
 * Checks the search for typed text and the cutting of texts into marked and plain pieces, which
 * `shown` turns into one line for comparison.
 */
import { describe, expect, it } from 'vitest'
import { buildHighlightSegments, isFoundBy, splitByKeyword, type TextSegment } from './highlight'

/**
 * Marked pieces stand in brackets and "|" separates the pieces, so an expected text also fixes
 * where the cuts are.
 */
const shown = (segments: TextSegment[]) =>
  segments.map(({ text, active }) => (active ? `[${text}]` : text)).join('|')

it.each([
  ['lily ', 'Lily Zhang', true],
  ['', 'Lily Zhang', true],
  ['zhou', 'Lily Zhang', false],
  ['林', null, false],
])('searches for "%s" in "%s": %s', (typed, text, isFound) => expect(isFoundBy(typed, text)).toBe(isFound))

describe('marked words', () => {
  // In "abcdef" the hits "bc", "b" and "cde" overlap and become one piece, whatever the order of
  // the words.
  it.each([
    ['学区房，学区好', '学区', {}, '[学区]|房，|[学区]|好'],
    ['学区房，学区好', '学区', { first: true }, '[学区]|房，学区好'],
    ['价格(含税)*', ['(含税)', '*'], {}, '价格|[(含税)*]'],
    ['Vip and vip', 'VIP', { ignoreCase: true }, '[Vip]| and |[vip]'],
    ['Vip and vip', 'VIP', {}, 'Vip and vip'],
    ['abcdef', ['cde', 'bc', 'b'], {}, 'a|[bcde]|f'],
    ['aaaa', 'aa', {}, '[aaaa]'],
    ['<span>5</span>', ['5', 'span'], {}, '<|[span]|>|[5]|</|[span]|>'],
    ['没有', ['', '  ', null], {}, '没有'],
    [null, 'x', {}, ''],
  ])('%j with %j %j', (text, words, options, expected) => {
    expect(shown(buildHighlightSegments(text, words, options))).toBe(expected)
  })

  it('marks the keyword in the first text that has it', () => {
    const split = (key: string) => splitByKeyword(['林138', '13800138000'], key).map(shown)
    // The second text holds "138" too, but stays whole because the first one had it.
    expect(split('138')).toEqual(['林|[138]', '13800138000'])
    expect(split(' 0013 ')).toEqual(['林138', '138|[0013]|8000'])
    expect(split('')).toEqual(['林138', '13800138000'])
  })
})
