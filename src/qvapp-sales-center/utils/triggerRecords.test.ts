/*
 * Checks how answers of the trigger service become list and detail state. Small builders make one
 * valid record and one valid page, and each case changes only the fields that it is about. Most
 * assertions look at the status together with the message, because a refused answer must end in
 * state and not in a thrown error.
 */
import { expect, it } from 'vitest'
import { idleLoad } from './loadState'
import {
  achievementLevelLabel,
  applyTriggerDetail,
  applyTriggerFailure,
  applyTriggerPage,
  initialTriggerList,
} from './triggerRecords'

const item = (triggerId: string) => ({
  triggerId,
  visitId: 7,
  authorizationStatus: 'AUTHORIZED',
  hitCount: 1,
  modelId: 3,
  dimensionCode: 'c',
  evidenceRef: { kind: 'AI_VOICE_TRIGGER', triggerId, visitId: 7 },
})
const page = (fields = {}) => ({
  period: 'ALL',
  startTime: 'a',
  endTime: 'b',
  cutoffTime: 'b',
  pageStatus: 'READY',
  hasMore: false,
  items: [item('t1')],
  candidateCount: 1,
  returnedCount: 1,
  accessDeniedCount: 0,
  sourceUnavailableCount: 0,
  fieldUnavailableCount: 0,
  ...fields,
})
/**
 * The model is asked for as the text '3' while the record holds the number 3, so the comparison
 * has to accept both forms.
 */
const firstPage = (fields = {}) =>
  applyTriggerPage(initialTriggerList(1), 1, page(fields), {
    period: 'ALL',
    modelId: '3',
    dimensionCode: 'c',
  })

// The bounds belong to the lower level: 30 is still 初步达成 and 31 is already 基本达成. An unknown code
// hides the score in the name, so 'x' with '80分档' shows the name itself.
it.each([
  ['FULL', '', '充分达成'],
  ['', '80分档', '较好达成'],
  [0, '', '未达成'],
  [30, '', '初步达成'],
  [31, '', '基本达成'],
  [100, '', '充分达成'],
  ['x', '80分档', '80分档'],
  [null, null, '已达成'],
])('labels the level %j %j as %s', (code, name, label) => {
  expect(achievementLevelLabel(code, name)).toBe(label)
})

it.each([
  [{ period: 'CUSTOM' }, '员工触发记录响应周期与请求不一致'],
  [{ nextCursor: '' }, '员工触发记录末页仍返回 cursor'],
  [{ candidateCount: 2 }, '员工触发记录分页计数与 items 不一致'],
  [{ fieldUnavailableCount: 1 }, '员工触发记录 READY 与计数不一致'],
  [{ items: [{ ...item('t1'), authorizationStatus: 'DENIED' }] }, '员工触发记录包含非授权 item'],
  [{ items: [{ ...item('t1'), modelId: 4 }] }, '员工触发记录返回了所选沟通维度之外的数据'],
])('refuses the first page %j', (fields, error) => {
  expect(firstPage(fields)).toMatchObject({ status: 'ERROR', items: [], error })
})

// The first page holds t1 and is PARTIAL. A READY page with t2 brings the count to 2 without
// lifting that status, while a changed cutoff or a repeated t1 leaves one row and fills
// loadMoreError only.
it.each([
  [{ items: [item('t2')] }, 2, ''],
  [{ items: [item('t2')], cutoffTime: 'c' }, 1, '员工触发记录续页窗口发生漂移'],
  [{}, 1, '员工触发记录续页包含重复引用'],
])('keeps a partial list partial after the next page %j', (fields, count, loadMoreError) => {
  const first = firstPage({ pageStatus: 'PARTIAL', fieldUnavailableCount: 1, hasMore: true, nextCursor: 'n' })
  const next = applyTriggerPage(first, 1, page(fields), { append: true })
  expect(next).toMatchObject({ status: 'PARTIAL', loadMoreError, counts: { returnedCount: count } })
  expect(next.items).toHaveLength(count)
})

it('drops the list when a next page is forbidden', () => {
  expect(applyTriggerFailure(firstPage(), 1, { code: 403 }, true)).toMatchObject({
    status: 'UNAUTHORIZED',
    items: [],
  })
})

// The hit count must equal the number of segments, and their sequences must follow on without a
// gap: [1, 3] fails although two hits are announced.
it.each([
  [2, [1, 2], ''],
  [2, [1, 3], '触发详情片段序号不连续'],
  [3, [1, 2], '触发详情片段数量无效'],
])('checks a detail with %i hits and the segments %j', (hitCount, sequences, error) => {
  const segments = sequences.map(sequence => ({ sequence, startOffset: 0, endOffset: 5, text: '' }))
  const answer = { status: 'RESOLVED', detail: { trigger: { ...item('t1'), hitCount }, segments } }
  expect(applyTriggerDetail(idleLoad(1), 1, answer, item('t1'))).toMatchObject({
    status: error ? 'ERROR' : 'READY',
    error,
  })
})
