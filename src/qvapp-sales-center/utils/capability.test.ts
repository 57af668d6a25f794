/*
 * Covers the checks on capability responses, the load status they settle into, and the texts and
 * insights built from them. Most tests are tables whose rows overlay a valid base object with a
 * few fields, so a row shows just what makes it differ.
 */
import { expect, it } from 'vitest'
import { applyCapabilityAnswer, applyDealCapabilityAnswer, comparisonText } from './capability'
import { validateCommunicationPerformance } from './communicationPerformance'
import { buildDealInsight, validateDealCapability } from './dealCapability'
import { idleLoad } from './loadState'

const window = { period: 'ALL', startTime: 'a', endTime: 'b', cutoffTime: 'b' }
const dimension = {
  dimensionId: 1,
  code: 'c',
  name: 'n',
  hierarchyLevel: 2,
  parentCode: 'communication_performance',
  parentName: 'p',
  maxScoreStatus: 'CONSISTENT',
  weight: 1,
  maxScore: 5,
  versionGroups: [{ configVersion: 1, modelVersions: [{ modelId: 1, modelVersion: 1 }] }],
}
const metric = { code: 'DEAL_COUNT', status: 'AVAILABLE', maxScore: 5, participatesInScoring: true }

// The first object changes the block, the second its single dimension. The base dimension is
// otherwise acceptable, so each message can be traced to the fields in its row.
it.each([
  [{ status: 'ODD' }, {}, '沟通表现投影状态不受支持'],
  [{ comparisonStatus: 'MIXED_SCALE' }, {}, '沟通表现混合量程状态不一致'],
  [{ period: 'CUSTOM' }, {}, '沟通表现投影周期与外层响应不一致'],
  [{}, { definitionModelId: 1 }, '沟通表现维度当前配置定义不完整'],
  [{}, { versionGroups: [], individualSampleCount: 3 }, '沟通表现空样本维度缺少当前配置定义'],
  [{}, { maxScoreStatus: 'MIXED' }, '沟通表现维度层级或量程不合法'],
  [{}, { versionGroups: [{}] }, '沟通表现维度版本组不完整'],
])('refuses the performance block %j %j', (block, fields, message) => {
  expect(() =>
    validateCommunicationPerformance(
      { ...window, status: 'AVAILABLE', dimensions: [{ ...dimension, ...fields }], ...block },
      window,
    ),
  ).toThrow(message)
})

// The last row shows that metric codes are compared without regard to case: DEAL_COUNT and
// deal_count are duplicates.
it.each([
  [{ capabilityStatus: 'PARTIAL' }, '成交能力结果状态不一致'],
  [{ period: 'CUSTOM' }, '成交能力响应周期与当前请求不一致'],
  [{ metrics: [{ ...metric, maxScore: 0 }] }, '成交能力指标满分与参与评分状态不一致'],
  [{ metrics: [{ ...metric, participatesInScoring: 'true' }] }, '成交能力指标缺少参与评分状态'],
  [{ metrics: [metric, { ...metric, code: 'deal_count' }] }, '成交能力响应包含重复指标'],
])('refuses the deal response %j', (fields, message) => {
  const answer = {
    ...window,
    status: 'AVAILABLE',
    capabilityStatus: 'AVAILABLE',
    scoreConfigStatus: 'CONFIGURED',
    metrics: [metric],
    ...fields,
  }
  expect(() => validateDealCapability(answer, 'ALL')).toThrow(message)
})

const items = [{ code: 'closing', value: 3, hasData: true }]

// A failed response with a medical reason is PARTIAL if an item has data and SOURCE_UNAVAILABLE if
// not. In the last two rows the empty performance block fails its check, which lowers AVAILABLE to
// PARTIAL instead of failing the whole response.
it.each([
  [null, 'EMPTY'],
  [{ status: 'AVAILABLE', items }, 'READY'],
  [{ status: 'FAILED', items }, 'ERROR'],
  [{ status: 'FAILED', items, sourceReason: 'medical_down' }, 'PARTIAL'],
  [{ status: 'FAILED', sourceReason: 'MEDICAL_DOWN' }, 'SOURCE_UNAVAILABLE'],
  [{ status: 'AVAILABLE', items, communicationPerformance: {} }, 'PARTIAL'],
  [{ status: 'AVAILABLE', sourcePayload: { categories: [] }, communicationPerformance: {} }, 'PARTIAL'],
])('settles the communication response %j as %s', (answer, status) => {
  expect(applyCapabilityAnswer(idleLoad(1), 1, answer).status).toBe(status)
})

it('refuses a bad performance block when nothing else can be shown, unless the response is stale', () => {
  const answer = { communicationPerformance: {} }
  expect(() => applyCapabilityAnswer(idleLoad(1), 1, answer)).toThrow('沟通表现投影缺少状态或维度')
  // The state waits for request 2, so answer 1 is dropped before it is checked and the bad block
  // raises no error.
  expect(applyCapabilityAnswer(idleLoad(2), 1, answer)).toEqual(idleLoad(2))
})

// FAILED on its own reads as EMPTY; only a medical reason turns it into a source that is down.
it.each([
  ['AVAILABLE', null, 'READY'],
  ['UNAVAILABLE', null, 'SOURCE_UNAVAILABLE'],
  ['FAILED', null, 'EMPTY'],
  ['FAILED', 'MEDICAL_DOWN', 'SOURCE_UNAVAILABLE'],
])('settles the deal status %s with reason %s as %s', (status, sourceReason, expected) => {
  const answer = {
    ...window,
    status,
    capabilityStatus: status,
    scoreConfigStatus: 'CONFIGURED',
    factsStatus: 'READY',
    sourceReason,
    metrics: [],
  }
  expect(applyDealCapabilityAnswer(idleLoad(1), 1, answer).status).toBe(expected)
})

// The normalized 3.5 is shown instead of the raw 9, marked as a monthly average. Where lower is
// better, 5 against a team average of 8 is an advantage of 3.
it.each([
  [
    { code: 'DEAL_COUNT', rawValue: 9, normalizedValue: 3.5, teamNormalizedAverage: 2 },
    { value: 3.5, valuePrefix: '月均', unit: '个' },
  ],
  [
    { betterDirection: 'lower', rawValue: 5, teamRawAverage: 8 },
    { classification: 'ADVANTAGE', impact: 3 },
  ],
])('builds the insight of %j', (fields, insight) => {
  expect(buildDealInsight(fields)).toMatchObject(insight)
})

// 2 against 3.5 gives 1.5 below the team. A status of equal overrules that difference, and a team
// sample of 0 leaves nothing to compare with.
it.each([
  [{}, '低于团队 -1.5分'],
  [{ comparisonStatus: 'equal' }, '与团队持平'],
  [{ teamSampleCount: 0 }, ''],
])('compares %j with the team', (fields, text) => {
  expect(comparisonText({ hasData: true, value: 2, teamAverage: 3.5, ...fields })).toBe(text)
})
