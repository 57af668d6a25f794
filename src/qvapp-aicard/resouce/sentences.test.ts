/*
 * Checks which sentence plays at a time, where a released slider lands, and how the pager walks
 * through search hits.
 */
import { expect, it, vi } from 'vitest'
import { sentenceAt, sliderLanding } from './sentences'
import { useHitPager } from './useHitPager'

/**
 * The sentences last five seconds each and leave gaps, for instance from 5000 to 40000.
 */
const sentences = ['LPR 降了，lpr 还会降', '好的', '看 LPR (五年)', '再见'].map((text, index) => {
  const beginTime = [0, 40_000, 52_000, 70_000][index]
  return { text, beginTime, endTime: beginTime + 5000 }
})

it.each([
  [0, 0],
  [5000, 0],
  [20_000, -1],
  [52_000, 2],
  [99_000, -1],
])('at %i ms sentence %i plays', (position, index) => expect(sentenceAt(sentences, position)).toBe(index))

// At 20000 the starts 0 and 40000 are equally near; the later one wins, and the slider lands on
// the sentence after it, at 52000.
it.each([
  [50_000, 70_000],
  [1000, 40_000],
  [20_000, 52_000],
  [99_000, 70_000],
])('a slider released at %i lands on %i', (target, time) =>
  expect(sliderLanding(sentences, target)).toBe(time),
)

it('visits a sentence once per occurrence, in any letter case, and ignores pages out of range', () => {
  const reveal = vi.fn()
  const pager = useHitPager(() => sentences, reveal)
  pager.searchKey({ keyword: 'Lpr' })
  for (const page of [0, 2, 3, 4]) pager.goPage(page)
  expect(reveal.mock.calls.map(([entry]) => entry.beginTime)).toEqual([0, 0, 52_000])

  pager.handle({ hitItemList: [] })
  expect(pager.page).toBe(3)
  // The keyword is taken literally, so '.*' finds nothing, yet the search stays active on page 0.
  pager.searchKey({ keyword: '.*' })
  expect(pager).toMatchObject({ page: 0, cur: undefined, isActive: true })
})
