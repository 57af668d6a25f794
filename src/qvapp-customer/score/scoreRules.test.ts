/*
 * Tables of inputs and results for the score rules, together with the neighbouring helpers that
 * word a diagnosis and look up recordings. They pin the limits: missing and negative scores, late
 * visits that share an ordinal, and recordings without playable parts.
 */
import { expect, test } from 'vitest'
import { buildVoiceHitListParams, hitClips } from '@/components/recording/slices/hitClips'
import { diagnosisLine } from '@/components/customer/diagnosis/diagnosisLines'
import {
  cleanScoreInput,
  findVisit,
  overallOf,
  parseManualScore,
  scoreBarWidth,
  visitScoreStatusText,
} from './scoreRules'

// A trend of -1 marks a type as below the standard. For [1, 2, 4] the first two are named and
// '...' stands for the third; with five below, the names give way to a verdict on all.
test.each([
  [[], '均高于标准'],
  [[4], '互动低于标准'],
  [[1, 2, 4], '销讲/挖需...低于标准'],
  [[1, 2, 3, 4, 5], '均低于标准'],
])('verdict when types %j are below the standard', (types, text) =>
  expect(
    visitScoreStatusText({ visitScoreDetailList: types.map(scoringType => ({ scoringType, trend: -1 })) }),
  ).toBe(text),
)

test('a visit is chosen by its id, as late ones share an ordinal', () => {
  // The id 'f' occurs twice, as the overall record and as a fifth visit, so the id alone does not
  // settle a match.
  const visits = [
    // The overall record may name the latest visit.
    { visitId: 'f', visitTimes: -1 },
    { visitId: 'e', visitTimes: 5 },
    { visitId: 'f', visitTimes: 5 },
    // Without a `visitTimes`, `visitCount` tells which visit it is.
    { visitTimes: null as never, visitCount: 3 },
  ]
  // The copy shows that fields decide and not object identity, while `toBe` demands the list's own
  // object back.
  for (const visit of visits.slice(1)) expect(findVisit(visits, { ...visit })).toBe(visit)
  // The overall record leads to no single visit, and neither does the unknown id 'g', although
  // other visits share its ordinal 5.
  expect([findVisit(visits, visits[0]), findVisit(visits, { visitId: 'g', visitTimes: 5 })]).toEqual([
    undefined,
    undefined,
  ])
  // Once the overall record is cut off, the first remaining visit takes its place.
  expect([overallOf(visits), overallOf(visits.slice(1))]).toEqual([visits[0], visits[1]])
})

// '123' is capped at once. '101x' is no number, so cleaning only strips the letter, and parsing
// then refuses 101 for being above 100.
test.each([
  ['123', 100],
  ['85.5', 85.5],
  ['8a5', 85],
  ['0', 0],
  ['1.2.3', undefined],
  ['.', undefined],
  ['101x', undefined],
])('typing %s calibrates to %s', (typed, score) =>
  expect(parseManualScore(cleanScoreInput(typed))).toBe(score),
)

// A total of 0 gives an empty bar instead of a division by zero, and 60 out of 50 stops at full
// width.
test.each([
  [45, 50, '90%'],
  [60, 50, '100%'],
  [5, 0, '0%'],
  [-1, 50, '0%'],
])('bar of %s out of %s', (score, totalScore, width) =>
  expect(scoreBarWidth({ score, totalScore })).toBe(width),
)

// In the second row the score 0 reads 空, and the missing difference drops the comparison from the
// sentence.
test.each([
  [1, { scoringType: 3, score: 85, rise: true, compareDiff: 12 }, '本次接待服务分85 分，高于同类客户12%'],
  [1, { scoringType: 3, score: 0, rise: null, compareDiff: null }, '本次接待服务分空 分'],
  [2, { scoringType: 1, score: 3, compareDiff: 2 }, '该客户到访案场3 次，当前客户认购 '],
])('diagnosis sentence %#', (type, item, text) => {
  const { prefix, figure, comparison, difference } = diagnosisLine(item, type)
  expect(prefix + figure + comparison + difference).toBe(text)
})

// Rows two and three lack the recordings or the visit to search in, so no request is built. In the
// last row an empty `modelCategory` becomes 1.
test.each([
  [
    { targetId: 's', audioIds: ['a'] },
    { audioIds: ['a'], estateId: 'e', speechIdList: ['s'] },
  ],
  [{ targetId: 's', audioIds: [] }, undefined],
  [{ targetId: 's', voiceApiType: 'realTimeDemand' }, undefined],
  [
    { targetId: 's', voiceApiType: 'realTimeModel', virtuallyVisitId: 'v', modelCategory: '' },
    { virtuallyVisitId: 'v', speechId: 's', modelCategory: 1 },
  ],
])('hit-list parameters %#', (request, params) =>
  expect(buildVoiceHitListParams(request, 'e')).toEqual(params),
)

// The fragment 乙 has no address, so its text goes with it and 甲丙 remains.
test('a logical recording keeps its playable fragments and is dropped without any', () => {
  const fragment = (url: string, text: string) => ({ fileId: { url }, text })
  const records = [
    {
      logicFileId: '1',
      physicalFragmentList: [fragment('a', '甲'), fragment('', '乙'), fragment('c', '丙')],
    },
    { logicFileId: '2', physicalFragmentList: null },
  ]
  expect(hitClips(records, { targetId: 's' })).toMatchObject([
    { text: '甲丙', speechId: 's', fragments: [{ url: 'a' }, { url: 'c' }] },
  ])
})
