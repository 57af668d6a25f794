/*
 * Checks the diagnosis normalizers and the score helpers against small hand-built answers. The
 * builders `evidence`, `dimension` and `answer` give records that pass, and a case overrides just
 * the fields it is about. Refused cases are paired with a fragment of the message, because
 * `toThrow` with a string looks for a substring. Accepted cases compare the total, the radar's
 * reason and the axis labels.
 */
import { describe, expect, test } from 'vitest'
import {
  filterScoreItems,
  mergeCommunicationScore,
  normalizeDiagnosisAggregate,
  normalizeVisitDiagnosisDimensions,
  shouldHideCommunication,
} from './communicationDiagnosis'

/**
 * Begin and end are both 0, which is allowed, so raising `beginTime` to 1 alone is enough to break
 * their order.
 */
const evidence = (more = {}) => ({
  audioId: 7,
  audioFileId: 'f',
  beginTime: 0,
  endTime: 0,
  originalText: '您好',
  ...more,
})
/**
 * Keeps the count in step with the list, so a case about evidences is not refused for its count.
 */
const withEvidences = (...evidences: unknown[]) => ({ evidences, evidenceCount: evidences.length })
/**
 * The differing `endTime` makes each evidence unique; equal ones would be refused as duplicates.
 */
const many = (count: number) => Array.from({ length: count }, (_, endTime) => evidence({ endTime }))
/**
 * The scores agree with each other: 20 × 75 / 100 = 15. The lower-case status relies on being
 * upper-cased when read.
 */
const dimension = (more = {}) => ({
  dimensionId: 1,
  dimensionCode: 'ASK',
  status: 'ready',
  sampleCount: 1,
  weight: 50,
  levelScore: 75,
  weightedScore: 15,
  maxScore: 20,
  ...withEvidences(),
  ...more,
})
/**
 * There is no `totalScore` key, so the total is computed from the dimensions unless a case adds
 * one.
 */
const answer = (more = {}) => ({
  customerId: 5,
  status: 'ready',
  visitCount: 2,
  analyzedVisitCount: 1,
  chartStatus: 'AVAILABLE',
  dimensions: [dimension()],
  ...more,
})
const withDimensions = (...changes: object[]) => answer({ dimensions: changes.map(dimension) })
const noData = { status: 'NO_DATA', chartStatus: 'UNAVAILABLE', dimensions: [] }

describe('aggregate diagnosis', () => {
  // The score 15.02 is refused because it lies 0.02 from the expected 15, beyond the tolerance of
  // 0.011. A `totalScore` of null is refused because the key is present, so no computed sum takes
  // its place.
  test.each([
    [null, '响应为空'],
    [answer({ customerId: 6 }), '客户与当前请求不一致'],
    [answer({ status: 'RUNNING' }), '状态无效'],
    [answer({ analyzedVisitCount: 3 }), '来访样本数无效'],
    [answer({ dimensions: null }), '维度不是数组'],
    [withDimensions({ modelId: 1 }), '模型身份不完整'],
    [withDimensions({ modelId: 1, modelVersion: 'v1' }, {}), '模型契约混用'],
    [withDimensions({}, { dimensionId: 2 }), '编码为空或重复'],
    [withDimensions({ weightedScore: 15.02 }), '分值无效'],
    [withDimensions({ sampleCount: 0 }), '分值无效'],
    [withDimensions({ evidenceCount: undefined }), '证据数量不一致'],
    [withDimensions(withEvidences(evidence({ originalText: ' ' }))), 'evidence.originalText 不能为空'],
    [withDimensions(withEvidences(evidence({ beginTime: null }))), '缺少录音播放定位'],
    [withDimensions(withEvidences(evidence({ beginTime: 1 }))), '结束时间早于开始时间'],
    [withDimensions(withEvidences(evidence(), evidence())), '证据重复'],
    [answer({ totalScore: null }), '总分与维度数据不一致'],
    [answer({ ...noData, totalScore: 0 }), '总分与维度数据不一致'],
    [answer({ chartStatus: 'UNAVAILABLE' }), '状态与维度数据不一致'],
  ])('refuses case %#', (given, message) =>
    expect(() => normalizeDiagnosisAggregate(given, { customerId: '5' })).toThrow(message),
  )

  // The score 15.01 is near enough to 15, and seven evidences pass because the aggregate sets no
  // upper limit. With a `maxScore` of 0 the axis shows the level out of 100. A weight of 0 leaves
  // the total at 15 but removes the only axis.
  test.each([
    [withDimensions({ weightedScore: 15.01, ...withEvidences(...many(7)) }), 15.01, null, ['15.01/20']],
    [withDimensions({ maxScore: 0, weightedScore: 0 }), 0, null, ['75/100']],
    [withDimensions({ weight: 0 }), 15, 'DIMENSION_VALUE_MISSING', []],
    [answer(noData), null, 'NO_CANONICAL_DIMENSIONS', []],
  ])('accepts case %#', (given, total, reason, axes) => {
    const { totalScore, radar } = normalizeDiagnosisAggregate(given)
    expect([totalScore, radar.reasonCode, radar.indicator.map(axis => axis.subName)]).toEqual([
      total,
      reason,
      axes,
    ])
  })
})

test('a visit has at most 12 dimensions, per model from version 4 on, with at most 5 evidences each', () => {
  const models = [{ modelId: 1 }, { modelId: 2 }]
  const list = (length: number) =>
    Array.from({ length }, (_, at) => dimension({ dimensionId: at, modelId: 1 + (at % 2) }))
  // Two models allow 2 × 12 = 24 dimensions. Under version 3 the models do not raise the limit, so
  // 13 are too many.
  expect(normalizeVisitDiagnosisDimensions(list(24), 4, models)).toHaveLength(24)
  expect(() => normalizeVisitDiagnosisDimensions(list(25), 4, models)).toThrow('超过 12 项')
  expect(() => normalizeVisitDiagnosisDimensions(list(13), 3, models)).toThrow('超过 12 项')
  // The second dimension belongs to model 2, which is not in the list passed here.
  expect(() => normalizeVisitDiagnosisDimensions(list(2), 4, [models[0]])).toThrow('缺少有效模型归属')
  expect(() => normalizeVisitDiagnosisDimensions([dimension(withEvidences(...many(6)))], 3)).toThrow(
    '1 至 5 条',
  )
})

test('the diagnosis total replaces the communication part of the score', () => {
  const card = { serviceScore: 80, visitScoreDetailList: [10, -1].map(score => ({ scoringType: 6, score })) }
  // The −1 counts as 0, so 80 − 10 + 12.5 = 82.5. With 30.5 the result would be 100.5, above 100.
  expect(mergeCommunicationScore(card, 12.5)).toBe(82.5)
  expect(mergeCommunicationScore({ serviceScore: -1 }, 12.5)).toBe(-1)
  expect(() => mergeCommunicationScore(card, 30.5)).toThrow('超出有效范围')
})

test('items without marks, and communication that is configured away, are hidden', () => {
  // An empty total is not a zero, and a zero weight only matters on a communication dimension.
  const kept = [{ totalScore: '' }, { weight: 0 }]
  expect(
    filterScoreItems<object>([...kept, { totalScore: '0' }, { weight: 0, isCommunicationDimension: true }]),
  ).toEqual(kept)
  // This one meets all conditions for hiding; the two variants below each break one.
  const off = { currentConfig: [{ type: 6, score: 0 }], singleVisit: true }
  expect(
    [off, { ...off, singleVisit: false }, { ...off, items: [{ scoringType: 6 }] }].map(
      shouldHideCommunication,
    ),
  ).toEqual([true, false, false])
})
