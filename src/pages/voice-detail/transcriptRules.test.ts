/*
 * Pins the rules for reading a transcript: who speaks, which sentences a check has hit, which one
 * sounds at a moment, which remain when speakers are chosen, and when a recording is too short to
 * analyse. The cases are small tables of plain data, so a changed boundary shows up as one failing
 * row.
 */
import { describe, expect, it } from 'vitest'
import type { TranscriptText } from '@/api/audioApi'
import {
  isTooShort,
  markHits,
  resolveSpeaker,
  resolveSpeakers,
  sentenceAt,
  sentencesOf,
} from './transcriptRules'

/**
 * Ends 900 ms after it begins, so sentences placed 1000 ms apart leave a gap between them.
 */
const sentence = (beginTime: number, more: Partial<TranscriptText> = {}): TranscriptText => ({
  role: 'a',
  text: '话',
  beginTime,
  endTime: beginTime + 900,
  ...more,
})

describe('speakers', () => {
  const map = { '-1': { userId: '9', userName: '许诺' } }
  // Without a map a spoken role can serve as the name. Once a map exists, a visitor's role is
  // passed over: key 2 gives 客户2 even though the role is 先生. A key that the map lacks still counts
  // as a consultant when it is negative, as -3 shows.
  it.each([
    [{ role: '', roleKey: -1 }, undefined, [true, undefined, '销售顾问', '归属顾问']],
    [{ role: '甲', roleKey: -1 }, undefined, [true, undefined, '甲', '归属顾问']],
    [{ role: '甲', roleKey: -2 }, undefined, [true, undefined, '其他销售（-2）', '']],
    [{ role: '', roleKey: 0 }, undefined, [false, undefined, '客户', '']],
    [{ role: '先生', roleKey: 1 }, undefined, [false, undefined, '先生', '']],
    [{ role: '甲', roleKey: -1 }, map, [true, '9', '许诺', '']],
    [{ role: '甲', roleKey: -3 }, map, [true, undefined, '其他销售（-3）', '']],
    [{ role: '先生', roleKey: 2 }, map, [false, undefined, '客户2', '']],
  ])('%o with %o', (spoken, voices, [isConsultant, userId, userName, consultantLabel]) =>
    expect(resolveSpeaker(spoken, voices)).toEqual({ isConsultant, userId, userName, consultantLabel }),
  )

  it('names shares and sentences alike', () => {
    const { talkRatios, texts } = resolveSpeakers({
      talkRatios: [{ role: '甲', roleKey: -1, ratio: 60 }],
      texts: [sentence(0, { role: '甲', roleKey: -1 })],
      roleVoiceMap: map,
    })
    expect([talkRatios[0].userName, texts[0].userName, talkRatios[0].ratio]).toEqual(['许诺', '许诺', 60])
  })
})

describe('a check over the transcript', () => {
  const texts = [sentence(0, { feedback: 1, flagInfo: { name: '旧' } }), sentence(1000), sentence(2000)]
  // The second hit has its time as text and must still find the sentence at 2000. The word 阳光 is
  // in both hits, to show that the search lists it once.
  const check = {
    id: '3',
    name: '采光',
    hitItemList: [
      { beginTime: 1000, hitId: 'h1', matches: ['朝南', '阳光'], feedback: 0 },
      { beginTime: '2000', hitId: 'h2', matches: ['阳光'], feedback: 1 },
    ],
  }
  const { texts: marked, search } = markHits(texts, check)

  // The first sentence has an old mark and no hit, so its mark must go from the copy while the
  // sentence passed in keeps it.
  it('replaces earlier marks and keeps the sentences as they were', () => {
    expect(marked.map(text => [text.feedback, text.flagInfo?.hitId])).toEqual([
      [undefined, undefined],
      [0, 'h1'],
      [1, 'h2'],
    ])
    expect(texts[0].flagInfo).toEqual({ name: '旧' })
  })
  it('searches for each word once, at the sentences that were hit', () =>
    expect(search).toEqual({
      keyword: ['朝南', '阳光'],
      type: 'multiple',
      displayName: '采光',
      textIndexList: [1, 2],
    }))
})

describe('following the sound', () => {
  const texts = [500, 1000, 1000, 4000].map(begin => sentence(begin))
  // Two sentences begin at 1000, and the later one wins: 1000 gives index 2. At 999 the search
  // narrows to the sentence at 500, index 0; before 500 there is none, hence -1.
  it.each([
    [0, -1],
    [500, 0],
    [999, 0],
    [1000, 2],
    [3999, 2],
    [99_000, 3],
  ])('at %i ms', (ms, index) => expect(sentenceAt(texts, ms)).toBe(index))
  it('stands nowhere in an empty transcript', () => expect(sentenceAt([], 5)).toBe(-1))
})

it('shows the chosen speakers only, and knows where their sentences stand', () => {
  const [a, b] = [{ role: 'a' }, { role: 'b' }]
  const texts = [sentence(0), sentence(1, { role: 'b' }), sentence(2)]
  // With both speakers chosen there is no places key, which tells the caller that the indexes are
  // unchanged.
  expect(sentencesOf(texts, [a, b], [a, b])).toEqual({ texts })
  expect(sentencesOf(texts, [a, b], [b])).toEqual({ texts: [texts[1]], places: [1] })
  // Choosing nobody shows nothing; that differs from leaving the choice out, which shows the full
  // transcript.
  expect(sentencesOf(texts, [a, b], [])).toEqual({ texts: [], places: [] })
})

// A visit is judged by its length alone, and 300000 ms is just long enough. A call needs three
// sentences and 30 seconds, so here the sentences decide.
it.each([
  ['a visit under five minutes', { duration: 299_000, sentences: 60, isFollow: false }, true],
  ['a visit of five minutes', { duration: 300_000, sentences: 60, isFollow: false }, false],
  ['a call with two sentences', { duration: 60_000, sentences: 2, isFollow: true }, true],
  ['a call', { duration: 60_000, sentences: 3, isFollow: true }, false],
])('too short to analyse: %s', (_, recording, is) => {
  expect(isTooShort({ status: 2, ...recording })).toBe(is)
  // Status 1 has no transcript yet, so even the short ones aren't called too short.
  expect(isTooShort({ status: 1, ...recording })).toBe(false)
})
