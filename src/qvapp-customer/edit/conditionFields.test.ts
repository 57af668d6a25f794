/*
 * Checks the round trip of a filter field: a stored condition fills it, choices change it, and a
 * writer turns it back into a condition. Nearly every case starts from `field` or `set` and ends
 * in `writeField`, often for both writers, since "temp" and "group" store trees, texts and
 * relative times differently. `reopened` adds the way through storage, `openedLeaves` the way
 * through the tree popup. Further down come unfinished and empty fields, typed numbers and the
 * limits on a range of days.
 */
import { expect, test } from 'vitest'
import type { ConditionField } from '@/api/customerGroupApi'
import { chosenLeaves, syncByActiveIds } from '@/components/picker/treeChoice'
import { dynamicTimeTypes, localTimeRange } from '@/utils/dynamicTime'
import { normalizeTempConditions, type TempGroupCondition } from '@/utils/temp-condition'
import {
  chooseDay,
  chooseLeaves,
  chooseOptions,
  chooseText,
  chooseTime,
  clearField,
  dayProblem,
  fillField,
  isSame,
  isSet,
  readablePath,
  startField,
  tidyBound,
  tidyNumber,
  treeToEdit,
  writeField,
  type EditedField,
  type Writer,
} from './conditionFields'

const leaf = (value: string, name = value) => ({ value, name })
/**
 * The second leaf has "-1" as value and as name, the mark of a nameless node that people read as
 * 未知.
 */
const tree = [
  { ...leaf('g1', '主城区'), children: [leaf('xh', '西湖区'), leaf('-1', '-1')] },
  { ...leaf('g2', '近郊'), children: [leaf('yh', '余杭区')] },
]
/**
 * Runs through `startField`, so nothing is chosen yet and the option "other" is there only if
 * `more` allows it.
 */
const field = (fieldFormat: number, more: Partial<ConditionField> = {}) =>
  startField({
    filedCode: 'code',
    filedName: '字段',
    fieldFormat,
    values: [leaf('1', '一'), leaf('2', '二')],
    ...more,
  })
/**
 * Puts the values in directly, past the choose functions. So `descVal` stays empty, and states
 * such as an end below its start can be built.
 */
const set = (format: number, ...defVal: string[]) => ({ ...field(format, { values: [] }), defVal })

/**
 * Clears the field before filling it, so that what comes back can stem only from the stored
 * condition and the field's options.
 */
const reopened = (edited: EditedField, writer: Writer) => {
  const { condition } = writeField(edited, writer)
  // Stored as text, the temporary one through the shared normaliser too.
  const stored: TempGroupCondition[] = JSON.parse(JSON.stringify([condition]))
  return fillField(clearField(edited), writer === 'temp' ? normalizeTempConditions(stored) : stored)
}

const leaves = [
  { value: 'xh', path: '主城区/西湖区' },
  { value: '-1', path: '主城区/-1' },
]
/** What the tree popup shows as chosen, and hands back when nobody taps. */
function openedLeaves(field: EditedField) {
  // Ids are places in the tree: 西湖区 is "/0/0", the nameless leaf "/0/1". A path without a leaf
  // gets a node of its own at the end of the list.
  const { list, activeIds } = treeToEdit(field)
  return chosenLeaves(syncByActiveIds(list, activeIds))
}
const last7 = { timeType: 'LAST', variable: 7 }

// Each row holds a name, the edited field, the values to be written and the text after reopening.
// "other" is missing from the written values because it is stored as `supportOther` with
// `otherContent`.
test.each<[string, EditedField, unknown, unknown]>([
  ['one option', chooseOptions(field(1), ['2']), ['2'], '二'],
  [
    'options and a text',
    chooseOptions(field(2, { supportOther: 1 }), ['1', 'other'], '近'),
    ['1'],
    '一|其他-近',
  ],
  ['only a text', chooseOptions(field(2, { supportOther: 1 }), ['other'], '近'), [], '其他-近'],
  ['a keyword', chooseText(field(3), 'contains', ['林']), ['林'], '包含：林'],
  ['no keyword', chooseText(field(3), 'is_empty', []), [], '为空'],
  ['typed texts', set(4, '138|139'), ['138|139'], '138|139'],
  [
    'days',
    chooseTime(field(5), ['2025-03-01', '2025-03-31']),
    ['2025-03-01 00:00:00', '2025-03-31 23:59:59'],
    '2025-03-01 至 2025-03-31',
  ],
  ['a range', set(6, '1', '10'), ['1', '10'], '1 ~ 10'],
  ['a number', set(7, '3.5'), ['3.5'], '3.5'],
])('%s comes back as it was saved', (_, edited, values, text) => {
  // The formats of this table get the same values from both writers, which is why one expectation
  // serves both.
  for (const writer of ['temp', 'group'] as const) {
    expect(writeField(edited, writer).condition?.values).toEqual(values)
    const back = reopened(edited, writer)
    // Compared with a fixed text, not with `edited.descVal`, which is empty for fields made by
    // `set`. The group writer stores no `descVal`, so filling has to build it anew.
    expect(back.descVal).toBe(text)
    expect(isSame(back, edited)).toBe(true)
    expect(isSet(back)).toBe(true)
  }
})

test('tree choices: a filter keeps paths, a group values with their paths; both open on the same leaves', () => {
  // With format 9 both leaves stay chosen.
  const edited = chooseLeaves(field(9, { values: tree }), leaves)
  expect(writeField(edited, 'temp').condition?.values).toEqual(['主城区/西湖区', '主城区/-1'])
  expect(writeField(edited, 'group').condition).toMatchObject({
    values: ['xh', '-1'],
    fullValues: ['主城区/西湖区', '主城区/-1'],
  })
  for (const writer of ['temp', 'group'] as const) {
    const back = reopened(edited, writer)
    // The stored path keeps its raw "-1", by which the leaf is found again; 未知 appears only when
    // the path is made readable.
    expect(readablePath(back.descVal)).toBe('主城区/西湖区|主城区/未知')
    expect(openedLeaves(back).map(({ value }) => value)).toEqual(['xh', '-1'])
    // Opening and saving without a change must not alter the condition.
    expect(writeField(back, writer)).toEqual(writeField(edited, writer))
  }
  // Format 8 takes one leaf, so the second of the two is dropped.
  expect(chooseLeaves(field(8, { values: tree }), leaves).defVal).toEqual(['xh'])
})

/**
 * Both leaves have the value 其他, so only the path tells them apart. That path starts with 渠道,
 * which is no node of this tree.
 */
const namesakes = ['线上', '线下'].map(name => ({
  ...leaf(name),
  children: [{ ...leaf('其他'), path: `渠道/${name}/其他` }],
}))
// A path without its root still finds its leaf and is confirmed in full. A bare 其他 fits two
// leaves, so it must stay as it is and not turn into the first of them. 渠道/门店 is not in the tree
// and survives as a node of its own.
test.each<[Writer, TempGroupCondition, TempGroupCondition]>([
  ['temp', { values: ['线下/其他'] }, { values: ['渠道/线下/其他'] }],
  ['temp', { values: ['渠道/线下/其他'] }, { values: ['渠道/线下/其他'] }],
  [
    'group',
    { values: ['其他'], fullValues: ['渠道/线下/其他'] },
    { values: ['其他'], fullValues: ['渠道/线下/其他'] },
  ],
  ['group', { values: ['其他'] }, { values: ['其他'], fullValues: ['其他'] }],
  ['temp', { values: ['渠道/门店'] }, { values: ['渠道/门店'] }],
])('the %s editor opens %j on its own leaf, and confirms that alone', (writer, stored, confirmed) => {
  const opened = fillField(field(9, { values: namesakes }), [{ filedCode: 'code', ...stored }])
  // Before the popup is used, the stored form is written back, even where confirming would
  // complete the path.
  expect(writeField(opened, writer).condition).toMatchObject(stored)
  const chosen = chooseLeaves(opened, openedLeaves(opened))
  expect(writeField(chosen, writer).condition).toMatchObject(confirmed)
})

// The last entry of a row is for a temporary condition that differs from the stored one: 138 and
// 139 become the single text "138|139". Option 9 no longer exists but stays chosen, and
// `fillField` offers "other" again for a stored text.
test.each<[string, EditedField, TempGroupCondition, Partial<Record<Writer, TempGroupCondition>>?]>([
  ['several texts', field(4, { values: [] }), { values: ['138', '139'] }, { temp: { values: ['138|139'] } }],
  ['an option that is gone', field(2), { values: ['1', '9'] }],
  ['a text of its own that is gone', field(2), { values: ['1'], supportOther: true, otherContent: '近' }],
  [
    'a nameless leaf',
    field(9, { values: tree }),
    { values: ['-1'], fullValues: ['主城区/-1'] },
    { temp: { values: ['主城区/-1'], descVal: '主城区/未知' } },
  ],
])('%s, untouched, is saved as it was', (_, opened, stored, { temp = stored } = {}) => {
  const filled = fillField(opened, [{ filedCode: 'code', ...stored }])
  expect(writeField(filled, 'group').condition).toMatchObject(stored)
  expect(writeField(filled, 'temp').condition).toMatchObject(temp)
})

// Options and paths add up without duplicates: ["1"] and ["2", "1"] give 1 and 2, in the order of
// the field's options. Paths count before the value "x", whether they come from `path` or
// `descVal`. A range can't be added up, so the last one, 2 to 4, wins.
test.each<[EditedField, TempGroupCondition[], string[], string]>([
  [field(2), [{ values: ['1'] }, { values: ['2', '1'] }], ['1', '2'], '一|二'],
  [
    field(2, { supportOther: 1 }),
    [{ supportOther: true, otherContent: '近' }, { values: ['1'] }],
    ['1'],
    '一|其他-近',
  ],
  [
    field(9, { values: tree }),
    [{ path: '近郊/余杭区' }, { path: '主城区/西湖区' }].map(one => ({ ...one, values: ['x'] })),
    ['近郊/余杭区', '主城区/西湖区'],
    '近郊/余杭区|主城区/西湖区',
  ],
  [
    field(9, { values: tree }),
    [{ descVal: '主城区/西湖区|近郊/余杭区' }, { path: '近郊/余杭区' }].map(one => ({
      ...one,
      values: ['x'],
    })),
    ['主城区/西湖区', '近郊/余杭区'],
    '主城区/西湖区|近郊/余杭区',
  ],
  [field(6, { values: [] }), [{ values: ['1', '5'] }, { values: ['2', '4'] }], ['2', '4'], '2 ~ 4'],
])('takes all conditions that drill-downs have put on one field', (opened, stored, values, text) => {
  const filled = fillField(
    opened,
    stored.map(one => ({ filedCode: 'code', ...one })),
  )
  expect(writeField(filled, 'temp').condition).toMatchObject({ values, descVal: text })
})

test('a missing text of its own is an empty one, which the popup can edit', () => {
  // `supportOther` alone makes the condition count; without it `fillField` would skip one that has
  // no values.
  const stored = { filedCode: 'code', supportOther: true, otherContent: null as never }
  expect(fillField(field(2, { supportOther: 1 }), [stored]).otherContent).toBe('')
})

test('a relative time stays a rule and moves on with the days', () => {
  const days = localTimeRange('LAST', 7)!
  const edited = chooseTime(field(5), days, { ...last7, value: days, item: { ...last7, timeType: 'LAST' } })
  expect(edited.descVal).toBe(`${dynamicTimeTypes.LAST.label}7天`)
  // A group stores the rule without days, a temporary condition both. The latter's rule also
  // carries the picker's own `value` and `item`, which `toMatchObject` lets pass.
  expect(writeField(edited, 'group').condition).toMatchObject({ values: null, dynamicsTime: last7 })
  expect(writeField(edited, 'temp').condition).toMatchObject({ values: days, dynamicsTime: last7 })
  // These days are long past, so the test fails if filling takes the stored days instead of
  // working them out from the rule.
  const old = {
    filedCode: 'code',
    values: ['2020-01-01 00:00:00', '2020-01-07 23:59:59'],
    dynamicsTime: last7,
  }
  const back = fillField(field(5), [old])
  expect(writeField(back, 'temp').condition?.values).toEqual(days)
  // Relative times are compared by type and count alone, so the missing `item` does not matter.
  expect(isSame(back, edited)).toBe(true)
})

// One filled end is enough for the field to count as set, so it reports a problem instead of being
// left out like an empty one.
test.each([
  [set(6, '5', '3'), '区间范围不正确'],
  [set(6, '', '3'), '请完善区间'],
  [set(5, '2025-03-01'), '请完善时间筛选'],
])('an unfinished field says so', (edited, problem) => {
  expect(writeField(edited, 'temp')).toEqual({ problem })
})

// Neither a condition nor a problem: an empty field must not keep the others from being saved.
test('nothing is made of an empty field', () => {
  const blank = [
    field(1),
    set(6, '', ''),
    set(7, ''),
    chooseText(field(3), 'contains', [' ']),
    chooseText(field(3), '', ['林']),
  ]
  expect(blank.map(edited => writeField(edited, 'temp'))).toEqual(blank.map(() => ({})))
})

test('typed numbers', () => {
  // "1a.2.3" is no number, so the cap of 100 does not apply; the letter goes, then the second dot,
  // which leaves 1.23.
  expect(['150', '12.345', '1a.2.3', '99'].map(tidyBound)).toEqual(['100', '12.345', '1.23', '99'])
  // Decimals are cut, not rounded: 3.456 gives 3.45. "3." keeps its dot so that typing can go on.
  expect(['-3.456', '12', '007', '3.', 'a'].map(typed => tidyNumber(typed).text)).toEqual([
    '3.45',
    '12',
    '7',
    '3.',
    '',
  ])
  expect(['-3.456', '12.5', '3.'].map(typed => tidyNumber(typed).isRight)).toEqual([false, true, true])
})

// The number is the end being picked, 0 the start and 1 the end; it is checked against the other
// one in `defVal`. From 2024-02-29 to 2026-03-02 are 732 days, just allowed; one day more at
// either end is refused.
test.each<[string, 0 | 1, string, string[], string]>([
  ['a start after the end', 0, '2026-03-02', ['', '2026-03-01'], '不能大于结束时间'],
  ['an end before the start', 1, '2026-02-28', ['2026-03-01'], '不能小于开始时间'],
  ['both on one day', 1, '2026-03-01', ['2026-03-01'], ''],
  ['732 days', 0, '2024-02-29', ['2024-01-01', '2026-03-02'], ''],
  ['a day more', 0, '2024-02-28', ['2024-01-01', '2026-03-02'], '时间筛选范围不能超过两年'],
  ['an end too far on', 1, '2026-03-03', ['2024-02-29'], '时间筛选范围不能超过两年'],
  ['a start without an end', 0, '2020-01-01', [], ''],
])('takes one end of a range of days: %s', (_, end, day, defVal, problem) => {
  expect(dayProblem({ ...set(5), defVal }, end, day)).toBe(problem)
})

test('keeps one day without the other, and does not save it', () => {
  const started = chooseDay(set(5), 0, '2026-03-01')
  // The empty text holds the place of the end, so the day can't be mistaken for it.
  expect(started.defVal).toEqual(['2026-03-01', ''])
  expect(writeField(started, 'temp').problem).toBe('请完善时间筛选')
  // Without its last day the range becomes an empty list, and the field counts as not set.
  expect(isSet(chooseDay(started, 0, ''))).toBe(false)
})
