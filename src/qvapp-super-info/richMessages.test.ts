/*
 * Covers the helpers behind the follow-up rules, the sent-message filters, the interception tasks
 * and masked phone numbers, then the area columns. The helpers are called directly, with a fixed
 * current time where the result depends on it. The area tests replace the area request and control
 * when it answers or fails.
 */
import { expect, it, vi } from 'vitest'
import { getAreaList } from '@/api/area'
import { useAreaColumns } from './useAreaColumns'
import { conditionText, formOf, groupConditions, ruleOf, ruleProblem } from './utils/followRule'
import { canDelete, taskProblem } from './utils/interception'
import { parsePhoneMissingInfo } from './utils/missingDigits'
import { buildQueryParams, endDateProblem, noFilters } from './utils/sendRecordQuery'

vi.mock('@/api/area')

// The stored '3,1' is shown in the order of the options, as 首访、三访. Z has no label and stays out of
// the text, but must still be in the rule that is saved.
it('shows conditions in table order and saves unknown codes back', () => {
  const stored = { visitStatus: '3,1', intentLevel: 'A,Z', visitDuration: '' }
  const form = formOf({ followId: '7', hasOpen: 1, hasAutomatic: 0, ruleDetailList: [stored] })
  expect(groupConditions.map(one => conditionText(form.groups[0], one))).toEqual(['首访、三访', 'A', ''])
  expect(ruleOf(form)).toEqual({ followId: '7', hasOpen: 1, hasAutomatic: 0, ruleDetailList: [stored] })
  expect(ruleOf({ ...form, followUpEnabled: false })).toMatchObject({ hasOpen: 0, ruleDetailList: [] })
})

// One empty group among filled ones has its own message, and a rule that is switched off passes
// even with an empty group.
it.each([
  [1, [], '请至少添加一个客群配置'],
  [1, [{}], '请至少配置一个客群条件'],
  [1, [{}, { intentLevel: 'A' }], '请完善所有客群配置，不能有空配置'],
  [0, [{}], ''],
])('a rule with hasOpen %i and the groups %j: %s', (hasOpen, ruleDetailList, problem) =>
  expect(ruleProblem(formOf({ hasOpen, ruleDetailList }))).toBe(problem),
)

// The current time is noon on Sunday 10 March 2024, so the week has to begin on Monday the 4th and
// not on that Sunday. A custom range with only an end sends no start.
it.each([
  [{ dateType: 'week' }, { startTime: '2024-03-04 00:00:00', endTime: '2024-03-10 23:59:59' }],
  [{ dateType: 'custom', endDate: '2024-01-02' }, { endTime: '2024-01-02 23:59:59' }],
  [{ dateType: 'custom', status: 'failed' }, { sendStatus: 'FAIL' }],
])('the filter %j', (filters, params) =>
  expect(buildQueryParams({ ...noFilters(), ...filters }, +new Date(2024, 2, 10, 12))).toEqual(params),
)

// 2 January 2024 lies 366 days after 1 January 2023, so the next day is the first to be refused.
it('accepts a range of 366 days and no more', () => {
  expect(endDateProblem('2023-01-01', '2024-01-02')).toBe('')
  expect(endDateProblem('2023-01-01', '2024-01-03')).toBe('时间筛选范围不能超过一年')
})

// '0100' fails for its leading zero before the minimum of 100 is looked at.
it.each([
  ['99', '发送数量上限不能低于100条'],
  ['0100', '发送数量上限必须是大于0的正整数'],
  ['100', ''],
])('a cap of %s: %s', (sendNum, problem) =>
  expect(taskProblem({ region: '浙江--', propertyName: '澜庭', sendNum })).toBe(problem),
)

// Four minutes are 240,000 ms and within the limit of 300,000; six are 360,000 and beyond it.
it('cancels a task within five minutes only', () => {
  const task = { id: '1', createTime: '2024-03-10 12:00:00', sendStatus: 'IN_PROGRESS' }
  expect([4, 6].map(minute => canDelete(task, +new Date(2024, 2, 10, 12, minute)))).toEqual([true, false])
})

// In '13**5**6620' the stars span positions 2 to 6, so the 5 between them counts as missing too,
// which makes five. '13866' has no stars: the last two digits are the suffix and 11 - 5 = 6 are
// missing.
it.each([
  ['138****6620', '138', '6620', 4],
  ['13**5**6620', '13', '6620', 5],
  ['1386620', '138', '6620', 4],
  ['13866', '138', '66', 6],
  ['02185551234', '021', '1234', 0],
  ['', '', '', 0],
])('splits the number %j', (phone, prefix, suffix, missingCount) =>
  expect(parsePhoneMissingInfo(phone)).toEqual({ prefix, suffix, missingCount }),
)

it('drops the cities of a province that is no longer chosen', async () => {
  let answerLate = () => {}
  vi.mocked(getAreaList).mockImplementation(async ({ level, partentId }) => {
    // Holds back the cities of B until the test lets them go, so that they arrive after those of
    // C.
    if (partentId === 'B') await new Promise<void>(resolve => (answerLate = resolve))
    const ids = level === 1 ? ['A', 'B', 'C'] : [`${partentId}1`]
    return { data: ids.map(id => ({ id, name: id, cname: id })) } as never
  })
  const areas = useAreaColumns()
  await areas.load()
  const late = areas.turn(['B'])
  await areas.turn(['C'])
  answerLate()
  // The overtaken run must also resolve, and its late cities must not replace C's columns.
  await late
  expect(areas.name()).toBe('C-C1-C11')
})

it('names an area only once its cities have arrived, and asks again for what failed', async () => {
  // The first request for B's cities fails and the second succeeds, which is the one repeat that
  // complete makes.
  const cities = [{ error: { msg: '网络异常' } }, { data: [{ id: 'B1', name: 'B1', cname: 'B1' }] }]
  vi.mocked(getAreaList).mockImplementation(async ({ level, partentId }) => {
    if (partentId === 'B') return cities.shift() as never
    const ids = level === 1 ? ['A', 'B'] : [`${partentId}1`]
    return { data: ids.map(id => ({ id, name: id, cname: id })) } as never
  })
  const areas = useAreaColumns()
  await areas.load()
  // Not awaited: complete then finds the wheels unmoved, waits for this same run, sees it fail and
  // refills from the city column.
  void areas.turn(['B'])
  // "确认" while the cities are on their way.
  expect(await areas.complete(['B', undefined, undefined])).toBe(true)
  expect(areas.name()).toBe('B-B1-B11')
})
