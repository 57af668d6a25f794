/*
 * Covers the two halves of transcript search: `findMatches`, which lists hits as sentence,
 * position and text, and `tapInRange`, which builds a run of sentences tap by tap.
 */
import { describe, expect, it } from 'vitest'
import { findMatches, tapInRange, type Range } from './transcriptSearch'

const texts = (...all: string[]) => all.map(text => ({ text }))
const places = (matches: ReturnType<typeof findMatches>) =>
  matches.map(({ textIndex, position, text }) => [textIndex, position, text])

describe('searching a transcript', () => {
  // Each keyword has its own pattern, so "b" is found inside "ab", while one pattern goes on after
  // its last hit: "aa" in "aaaa" stands at 0 and 2. Hits keep the letter case of the sentence, and
  // empty keywords are filtered out before they become patterns.
  it.each([
    ['keywords may overlap', texts('ab'), ['ab', 'b'], [[0, 0, 'ab'], [0, 1, 'b']]],
    ['one keyword does not overlap itself', texts('aaaa'), 'aa', [[0, 0, 'aa'], [0, 2, 'aa']]],
    ['letter case does not matter', texts('LOFT loft'), 'Loft', [[0, 0, 'LOFT'], [0, 5, 'loft']]],
    ['signs are searched for themselves', texts('a*b', 'aab', '(a|b)?'), ['a*', '(a|b)?'], [[0, 0, 'a*'], [2, 0, '(a|b)?']]],
    ['empty words find nothing', texts('a', ''), ['', ''], []],
    ['no word', texts('a'), undefined, []],
  ])('%s', (_, sentences, keyword, found) => expect(places(findMatches(sentences, { keyword }))).toEqual(found)) // prettier-ignore

  it('takes the named sentences as they are named, and none that are gone', () =>
    expect(places(findMatches(texts('a', 'b', 'c'), { keyword: ['x'], textIndexList: [2, 0, 7] }))).toEqual([
      [2, 0, 'c'],
      [0, 0, 'a'],
    ]))

  // The text type counts only when the third argument says that this is a chat; without it the
  // file name matches too.
  it('passes over files and pictures of a chat', () => {
    const chat = [
      { text: '户型图.pdf', textType: 4 },
      { text: '户型图发您了', textType: 1 },
    ]
    expect(places(findMatches(chat, { keyword: '户型图' }, true))).toEqual([[1, 0, '户型图']])
    expect(findMatches(chat, { keyword: '户型图' })).toHaveLength(2)
  })
})

it('chooses one run of sentences', () => {
  // Each tap receives the range that the previous one left, starting from none.
  const tapped = (...taps: number[]) => taps.reduce<Range | undefined>(tapInRange, undefined)
  expect(tapped(3, 7)).toEqual({ start: 3, end: 7 })
  expect(tapped(3, 7, 1)).toEqual({ start: 1, end: 7 })
  // 5 lies within 3 to 7, so the third tap clears the run.
  expect(tapped(3, 7, 5)).toBeUndefined()
})
