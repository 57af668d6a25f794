/*
 * Checks the pure functions behind the visit, customer and figure pages with small tables of input
 * and expected output. They cover card contents, error texts, passage names, sizes, durations,
 * permissions and the signs of change.
 */
import { expect, it } from 'vitest'
import { passagesOf } from '@/components/recording/hits/passages'
import { getTimeStr, visibleDimensions } from '../customerDetail/archive'
import { figureOf, ringRateStatus } from '../visitGross/figures'
import { areaHeight, cardRecord, resolveAnalyzeSubmitError } from './rules'

it.each([
  [
    'analyze',
    { dimensionReaches: [{ name: '区位', rate: 0.666 }] },
    { list: [{ title: '区位', subTitle: '执行率：67%', total: 0 }] },
  ],
  [
    'portrait',
    { dimensionTags: [{ speechTags: [{ speechName: '婚房' }, { speechName: '上学' }] }] },
    { total: 1, list: [{ subTitle: '婚房、上学' }] },
  ],
  ['demand', { tags: null, match: 3 }, { total: 3, list: [] }],
  [
    'risk',
    { tags: [{ speechName: '让价', matches: [{ speechId: '1' }] }] },
    { list: [{ title: '让价', matches: [{ speechId: '1', speechName: '让价' }] }] },
  ],
])('builds the %s card', (type, data, record) => expect(cardRecord(type, data)).toMatchObject(record))

it.each([
  [{ code: '401', msg: '请登录' }, ''],
  [{ code: '-88', data: { errMsg: 'request:fail timeout' } }, '请求超时，请检查网络后重试'],
  [{ code: '-88', msg: '网络开小差～' }, '网络异常，请检查网络后重试'],
  [{ code: '400', msg: '模型已停用' }, '提交失败：模型已停用'],
  [undefined, '服务未返回受理结果，请稍后重试'],
])('words the failed re-analysis %j', (failure, text) =>
  expect(resolveAnalyzeSubmitError(failure)).toBe(text),
)

it.each([
  [{ speechId: '2', speechName: '服务端' }, '话术2'],
  [{ speechName: '服务端' }, '服务端'],
  [{}, '话术1'],
])('names the passage %j after its own speech item: %s', (item, speechName) => {
  const hit = { beginTime: 1, endTime: 2, ...item }
  // The hit lies in file 'a', and the record without a file must yield nothing.
  const records = [{ fileId: { id: 'a', url: '/a' }, hitItemList: [hit] }, { fileId: null }]
  // The ids are the positions, so file 'a' has the matches 1 and 2. A hit with speechId '2' takes
  // the name of match 2, one without an id keeps its own name, and one with neither falls back to
  // match 1.
  const matches = ['b', 'a', 'a'].map((id, at) => ({
    fileId: { id },
    speechId: `${at}`,
    speechName: `话术${at}`,
  }))
  expect(passagesOf(records, matches)).toEqual([{ ...hit, id: 'a', url: '/a', speechName }])
})

it('sizes an area by its fullest cell', () => {
  // The fullest cell has three items at 40 each, hence 120; an area with no cells keeps the height
  // of one.
  expect(areaHeight({ dimension: [{ speech: [{}, {}, {}] }, { speech: null }] })).toBe(120)
  expect(areaHeight({ dimension: null })).toBe(40)
})

// 3,723,000 ms is 3600 + 120 + 3 seconds. Part of a second is cut off, not rounded, so 59,999
// stays below a minute.
it.each([
  [3_723_000, '1小时2分钟3秒'],
  [60_000, '1分钟0秒'],
  [59_999, '59秒'],
  [null, '0秒'],
])('words %s ms', (ms, text) => expect(getTimeStr(ms)).toBe(text))

it('hides risk dimensions without the permission', () => {
  const list = [{ modelCategory: 3 }, { modelCategory: 1 }]
  // Category 3 is the one that needs the permission; without it just the second entry is left.
  expect([true, false].map(right => visibleDimensions(list, right))).toEqual([list, [list[1]]])
})

it.each([
  ['5', 2, 1, '特殊来访', 'visitList'],
  ['5', -2, 2, '特殊来访', 'visitList'],
  ['9', 2, 3, '录音总量', 'voiceList'],
  ['6', -2, 4, '来访客户', 'archivesList'],
  ['99', null, 0, '来访总量', 'visitList'],
])('reads figure %s with the change %s', (type, change, status, title, page) => {
  // Type 5 starts at 1 and the others at 3, and a fall adds 1: type 6 with -2 gives 4. A null
  // change gives 0 whatever the type.
  expect(ringRateStatus(type, change)).toBe(status)
  expect(figureOf(type)).toMatchObject({ title, listPage: expect.stringContaining(page) })
})
