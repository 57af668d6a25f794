/*
 * Pins the rules of the task pages as tables of input and expected result: schedules and form
 * checks, filter conditions, number input, project queries, and the texts and order of cards and
 * details. The functions are called directly, without mounting a page or faking a server. Dates
 * are fixed in the cases, and validateForm gets its current time as an argument, so the results do
 * not depend on the day of the run. Expected messages are compared word for word, so a changed
 * text has to be changed here as well.
 */
import { describe, expect, it } from 'vitest'
import { checkConditions, tidyNumberInput, toFilterField } from './conditions'
import { projectQueryOf, tidyFilters } from './projectFilters'
import { rankAssignees, toTaskHeader } from './taskDetail'
import { emptyForm, hasRunInRange, validateForm, type FollowTaskCreateForm } from './taskForm'
import { toMyTaskItem, toTaskCard } from './taskRecords'

describe('a run inside the task time', () => {
  // Rows without executeTime use the one from emptyForm(). The third title puts it at 09:00: after
  // a start at 10:00 on May 1 the next run is 09:00 on May 2, the end itself, which still counts.
  // May 6, 2024 is a Monday, so Monday to Saturday holds no Sunday. April has no 31st, and the run
  // is not moved to the 30th.
  it.each<[string, Partial<FollowTaskCreateForm>, string, string, boolean]>([
    ['daily, before the start', { cycle: 1 }, '2024-05-01 10:00', '2024-05-01 23:00', false],
    [
      'daily, later that day',
      { cycle: 1, executeTime: '11:00' },
      '2024-05-01 10:00',
      '2024-05-01 23:00',
      true,
    ],
    ['daily, exactly at the end', { cycle: 1 }, '2024-05-01 10:00', '2024-05-02 09:00', true],
    [
      'Sunday, in Monday to Saturday',
      { cycle: 2, weekdays: [7] },
      '2024-05-06 00:00',
      '2024-05-11 23:00',
      false,
    ],
    ['Sunday, included', { cycle: 2, weekdays: [7] }, '2024-05-06 00:00', '2024-05-12 09:30', true],
    ['the 31st, over April', { cycle: 3, monthDays: [31] }, '2024-04-01 00:00', '2024-05-10 00:00', false],
    ['the 31st, in May', { cycle: 3, monthDays: [31] }, '2024-04-01 00:00', '2024-06-01 00:00', true],
  ])('%s', (_, schedule, start, end, expected) =>
    expect(hasRunInRange({ ...emptyForm(), ...schedule, taskTimeRange: [start, end] })).toBe(expected),
  )
})

// Each row spoils a form that is otherwise valid, as the first row proves. The last two fix the
// order of the checks: where both the methods and the salespeople are missing, the methods are
// reported first. Equal start and end times are refused, not just reversed ones.
it.each<[Partial<FollowTaskCreateForm>, string | undefined]>([
  [{}, undefined],
  [{ name: '  ' }, '请输入任务名称'],
  [{ name: '长'.repeat(31) }, '任务名称最多 30 个字符'],
  [{ taskTimeRange: ['2024-05-02 10:00', '2024-05-02 10:00'] }, '任务结束时间必须晚于开始时间'],
  [{ taskTimeRange: ['2024-04-01 10:00', '2024-04-02 10:00'] }, '任务结束时间不能早于当前时间'],
  [{ taskType: 2, cycle: 2 }, '每周任务只能选择一个执行星期'],
  [{ followMethods: [], assignMode: 2 }, '请选择至少一种有效跟进方式'],
  [{ assignMode: 2 }, '请选择参与销售'],
])('the form %j: %s', (changes, message) => {
  const form: FollowTaskCreateForm = {
    ...emptyForm(),
    name: '回访',
    taskTimeRange: ['2024-05-01 10:00', '2024-05-09 10:00'],
    followMethods: ['phone'],
    ...changes,
  }
  expect(validateForm(form, [], Date.parse('2024-05-01'))?.message).toBe(message)
})

// Values are compared as a set, so A,B repeats B,A. Bounds are exclusive: a day cannot equal May
// 10 and also be after it. The count rows show that numbers are compared as numbers; as text, "9"
// would come after "10" and both results would turn round.
it.each([
  [['level eq A,B', 'level eq B,A'], '等级存在重复筛选条件'],
  [['level empty', 'level eq A'], '等级的空值操作符不能与同字段其他条件同时使用'],
  [['level eq A,B', 'level ne B'], '等级存在筛选值相同的冲突操作符'],
  [['level eq A', 'level ne B', 'day after 2024-05-10'], ''],
  [['day after 2024-05-10', 'day before 2024-05-01'], '到访的时间下界必须早于时间上界'],
  [['day eq 2024-05-10', 'day eq 2024-05-11'], '到访不能同时等于多个不同时间'],
  [['day eq 2024-05-10', 'day after 2024-05-10'], '到访的等于时间不在有效上下界内'],
  [['count after 9', 'count before 10'], ''],
  [['count after 10', 'count before 9'], '次数的时间下界必须早于时间上界'],
  [['count after'], '请完整填写筛选条件'],
])('conditions %j: %s', (texts, message) => {
  const fields = [
    { fieldKey: 'level', fieldName: '等级', fieldFormat: 1 },
    { fieldKey: 'day', fieldName: '到访', fieldFormat: 5 },
    { fieldKey: 'count', fieldName: '次数', fieldFormat: 7 },
  ].map(toFilterField)
  // Reads "field operator values", the values parted by commas. Without a third part the list is
  // empty, which "empty" allows and "after" does not.
  const conditions = texts.map((text, id) => {
    const [field, operator, values] = text.split(' ')
    return { id, field, operator, values: values?.split(',') ?? [] }
  })
  expect(checkConditions(conditions, fields)).toBe(message)
})

// A duration keeps one decimal, cut and not rounded, so 3.25 becomes 3.2. "3." stays as typed, so
// that a decimal can follow. The kind of field may stand in type or in inputType. Values over max
// become max.
it.each([
  ['-5', {}, '0'],
  ['007', {}, '7'],
  ['3.25', {}, '3'],
  ['3.25', { type: 'duration' }, '3.2'],
  ['3.', { inputType: 'duration' }, '3.'],
  ['1e9', { max: 99 }, '99'],
  ['1e9', {}, ''],
  ['99.1', { type: 'duration', max: 99 }, '99'],
])('number input %s %j keeps %s', (typed, field, kept) =>
  expect(tidyNumberInput(typed, { fieldKey: 'n', ...field })).toBe(kept),
)

// The tab and the filter are intersected. The filter holds code 1, which the tab for tasks not
// started lacks, so there is no query at all; an empty status list could be taken for "no
// restriction".
it('requests nothing for a tab that the filter excludes', () => {
  const filters = tidyFilters({ statuses: [1] })
  expect(projectQueryOf('notStarted', filters)).toBeUndefined()
  expect(projectQueryOf('all', filters)?.statuses).toEqual([1])
  expect(projectQueryOf('ended', tidyFilters())?.statuses).toEqual([2])
})

// Weekday 7 is 日, and the seconds are cut off. An unknown schedule type leaves 自动任务 alone, which
// lacks the separator that toTaskCard strips, so the text stays whole.
it.each([
  [{ scheduleType: 2, scheduleConfig: { weekdays: [7], time: '09:30:00' } }, '每周日 09:30'],
  [{ scheduleType: 3 }, '每月'],
  [{ scheduleType: 9 }, '自动任务'],
])('a card words the schedule %j', (schedule, scheduleText) =>
  expect(toTaskCard({ taskId: '5', taskType: 2, ...schedule })).toMatchObject({
    scheduleText,
    rowId: '5-pending',
  }),
)

// The second item fails by its status, the third by the masked digits of its number.
it('offers a call only for an open item with a whole number', () => {
  const canCall = (status: number, customerPhone: string) =>
    toMyTaskItem({ id: '1', status, customerPhone }).canCall
  expect([canCall(0, '13800001111'), canCall(1, '13800001111'), canCall(0, '138****1111')]).toEqual([
    true,
    false,
    false,
  ])
})

// The batch gives just a start, so the range runs from the batch's May 8 to the task's own June 1.
// Status 3 is the stopped one, which adds the row with the stopping time.
it('takes each end of the task time from the batch where there is one', () => {
  const { rules } = toTaskHeader({
    taskType: 2,
    status: 3,
    startTime: '2024-05-01 09:00:00',
    endTime: '2024-06-01 09:00:00',
    currentBatchStartTime: '2024-05-08 09:00:00',
  })
  expect(rules[1].value).toBe('2024-05-08 09:00 至 2024-06-01 09:00')
  expect(rules.map(rule => rule.label)).toContain('任务中止时间')
})

// The null! entries get past the type check on purpose, to stand for gaps in a response. They have
// to vanish at each depth: among rules, value names, methods, people, options and the children of
// an option.
it('skips null entries in the lists of a response', () => {
  const { rules } = toTaskHeader({
    filterRules: [null!, { fieldKey: 'level', fieldName: '等级', operator: 'eq', valueNames: ['A', null!] }],
    followMethods: [null!],
  })
  expect(rules.flatMap(rule => rule.items ?? [])).toEqual([
    { fieldName: '等级', operatorLabel: '等于', valueText: 'A' },
  ])
  expect(rules.at(-1)?.value).toBe('-')
  expect(rankAssignees([null!, { name: '张' }])).toHaveLength(1)
  const options = [null!, { value: 1, name: '一', children: [null!] }]
  expect(toFilterField({ fieldKey: 'n', options }).options).toEqual([
    { id: 1, value: 1, name: '一', label: '一', children: [] },
  ])
})

// A higher rate comes first, then the higher count, then the name. Names follow pinyin, chen
// before zhang; by character code 张 would come before 陈.
it('ranks salespeople by rate, count and name', () => {
  const rows = [
    { name: '张', rate: 50, completedCount: 1 },
    { name: '陈', rate: 50, completedCount: 1 },
    { name: '周', rate: 50, completedCount: 2 },
    { name: '左', rate: 80, completedCount: 1 },
  ]
  expect(rankAssignees(rows).map(row => row.name)).toEqual(['左', '周', '陈', '张'])
})
