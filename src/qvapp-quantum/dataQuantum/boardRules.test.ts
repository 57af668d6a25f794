/*
 * Checks the board's logic without mounting a page: the filter steps, the settings popup's values
 * and the month report's text. The filter tests pass a stored filter through `currentFilter`,
 * apply changes to it and compare the values of each field with what a request would carry. Most
 * of them hand in the day as an argument; the parking tenant's test goes through `useBoardFilter`,
 * which takes none, and therefore fakes the clock. Values are compared by field code, so the order
 * of conditions does not matter.
 */
import { afterEach, describe, expect, it, vi } from 'vitest'
import { setLoginInfoSync } from '@/qv-base/utils/store'
import type { QuantumTempCondition } from '@/services/quantumStorage'
import type { TempGroupCondition } from '@/utils/temp-condition'
import { boardTime } from '@/qvapp-customer/edit/quantumTime'
import { timeCondition, wholeDays } from '../utils/condition'
import { tabLists, type DateRange, type DateRangeChange } from '../utils/period'
import {
  buildRequestCustomerParam,
  changedFilter,
  clearedFilter,
  currentFilter,
  ownConditions,
  portraitFilter,
} from './boardFilter'
import { problemOf, readValues, writeValues, type EditValues } from './cardSettings'
import { getText } from './monthReport'
import { generateFilterList } from './segmentText'
import { useBoardFilter } from './useBoardFilter'

describe('the filter', () => {
  // A Sunday: the last seven days, 11 to 17 March, are also a full week from Monday, which the
  // test of relative times relies on.
  const today = '2024-03-17'
  const [now, may] = [wholeDays([today, today]), wholeDays(['2023-05-01', '2023-05-31'])]
  // The group id '0' stands for no group, and `currentFilter` removes it. The cast allows a filter
  // without its other fields, such as `time`.
  const filterOf = (conditions: TempGroupCondition[], more = {}) =>
    ({
      ptabIndex: '0',
      ptimeType: 'last_event_time',
      pdate: [],
      tempCondition: { groupIds: ['0'], conditions },
      ...more,
    }) as unknown as QuantumTempCondition
  // Two conditions on one field would collapse into the later one here, so this shows which fields
  // are present, not how often.
  const valuesOf = (filter: QuantumTempCondition | null) =>
    Object.fromEntries(filter!.tempCondition.conditions!.map(one => [one.fieldCode, one.values]))
  // Restores the clock even when the test that fakes it fails halfway.
  afterEach(() => void vi.useRealTimers())

  it('starts with today, and falls back to the first time condition for an unknown field', () => {
    // With neither conditions nor `pdate`, the period falls back to today on the default field.
    expect(valuesOf(currentFilter(filterOf([]), today))).toEqual({ last_event_time: now })
    const restored = currentFilter(filterOf([timeCondition('sign_time', may)], { ptimeType: 'x' }), today)
    expect(restored).toMatchObject({ ptimeType: 'sign_time', pdate: may, tempCondition: { groupIds: [] } })
  })

  it.each([
    ['today, when it was stored on that day', '2024-03-16T20:00', now],
    ['the day before, when that was chosen', '2024-03-17T00:10', wholeDays(['2024-03-16', '2024-03-16'])],
  ])('opens on %s', (_, time, pdate) => {
    const day = wholeDays(['2024-03-16', '2024-03-16'])
    // Both cases store 16 March and differ only in the time of storing. At 20:00 on the 16th that
    // day meant today, so it moves on to the 17th; at 00:10 on the 17th it was already the day
    // before, so it stays.
    const stored = filterOf([timeCondition('last_event_time', day)], { pdate: day, time: +new Date(time) })
    const restored = currentFilter(stored, today)
    expect([restored.pdate, valuesOf(restored)]).toEqual([pdate, { last_event_time: pdate }])
  })

  describe('after a change of mind', () => {
    type Step = (filter: QuantumTempCondition) => QuantumTempCondition
    const month = wholeDays(['2024-03-01', today])
    const february = wholeDays(['2024-02-01', '2024-02-29'])
    const level = { fieldCode: 'intent_level', fieldName: '意向等级', values: ['A'] }
    // The field name matters: away from the field in force, `currentFilter` drops conditions named
    // `periodName`. Any other name makes the condition the user's own, so it survives a change of
    // field.
    const days = (fieldCode: string, values: string[]) => ({ fieldCode, fieldName: '签约时间', values })

    // Acts as the date selector, which sends a complete choice: whatever `change` leaves out
    // repeats the field, days and tab in force. The dates lose their time of day, because
    // `changedFilter` adds it again.
    const choose =
      (change: Partial<DateRangeChange>): Step =>
      filter => {
        const { ptimeType: fieldCode, ptabIndex, pdate } = filter
        const date = pdate.map(text => text.slice(0, 10)) as DateRange
        return changedFilter(filter, { fieldCode, date, type: tabLists[+ptabIndex], ...change }, today)
      }
    const byField = (fieldCode: string, shouldClearPrev = false) => choose({ fieldCode, shouldClearPrev })
    const toFebruary = choose({ type: tabLists[2], date: ['2024-02-01', '2024-02-29'] })
    /** What the filter editor saves; the last condition is the one changed last. */
    const edit =
      (...changed: TempGroupCondition[]): Step =>
      filter => {
        const codes = changed.map(one => one.fieldCode)
        // An edited field replaces its former condition and moves to the end, so that the last
        // code tells `boardTime` which field was changed last.
        const kept = filter.tempCondition.conditions!.filter(one => !codes.includes(one.fieldCode))
        const conditions = [...kept, ...changed]
        const time = boardTime(filter, conditions, codes.at(-1))
        return currentFilter({ ...filter, ...time, tempCondition: { conditions } }, today)
      }

    // The rule behind the cases: the condition on the field in force is the period and moves with
    // the selector, while days on other fields are the user's and stay. In the third case the
    // March days leave `last_event_time` for `sign_time` and then become February, so nothing
    // remains on the first field. In the fifth, `last_event_time` already has days of its own, so
    // the board takes over May instead of bringing March along.
    it.each<[string, Step[], object]>([
      [
        'another field and back',
        [byField('follow_time'), byField('last_event_time')],
        { last_event_time: now },
      ],
      ['days on another field', [edit(days('sign_time', month))], { sign_time: month }],
      [
        'days on the field in force, another field, another month',
        [edit(days('last_event_time', month)), byField('sign_time'), toFebruary],
        { sign_time: february },
      ],
      [
        'days on two fields, another month',
        [edit(days('last_event_time', may), days('sign_time', month)), toFebruary],
        { last_event_time: may, sign_time: february },
      ],
      [
        'days on two fields, the other one in force',
        [edit(days('last_event_time', may), days('sign_time', month)), byField('last_event_time')],
        { last_event_time: may, sign_time: month },
      ],
      [
        'days on one field, later on another one',
        [edit(days('sign_time', month)), edit(days('subscribe_time', may))],
        { sign_time: month, subscribe_time: may },
      ],
      [
        'another field, without the other conditions on time',
        [edit(level, days('last_event_time', may), days('sign_time', month)), byField('follow_time', true)],
        { intent_level: ['A'], follow_time: month },
      ],
    ])('sends what the board shows: %s', (_, steps, expected) => {
      const filter = steps.reduce((before, step) => step(before), currentFilter(filterOf([]), today))
      expect(valuesOf(buildRequestCustomerParam(filter))).toEqual(expected)
      // Opening the result again on the same day must change nothing, or the board would show
      // another period than the one requested.
      expect(valuesOf(currentFilter(filter, today))).toEqual(expected)
      // The period is held twice, in `pdate` and in the condition on the field in force; the two
      // must agree after every sequence of steps.
      expect(valuesOf(filter)[filter.ptimeType]).toEqual(filter.pdate)
    })
  })

  it('works out relative times anew, until the date selector sets other days', () => {
    // The values are outdated on purpose: May 2023 would show up in the results if the days were
    // not worked out from `dynamicsTime`.
    const lastWeek = (fieldCode: string) => ({
      ...{ fieldCode, fieldName: '跟进时间', values: may },
      dynamicsTime: { timeType: 'LAST', variable: 7 },
    })
    const stored = filterOf([lastWeek('follow_time'), lastWeek('sign_time')], {
      ptimeType: 'sign_time',
      pdate: may,
    })
    const week = wholeDays(['2024-03-11', today])
    // Stored on 3 March, yet the week ends today. Days from a relative time are already fresh, so
    // `currentFilter` counts them as stored today and does not shift them a second time.
    const filter = currentFilter({ ...stored, time: +new Date('2024-03-03') }, today)
    expect([filter.pdate, valuesOf(filter)]).toEqual([week, { follow_time: week, sign_time: week }])
    // The date selector repeats the period when it starts.
    const repeated = { fieldCode: 'sign_time', date: ['2024-03-11', today] as DateRange, type: tabLists[0] }
    expect(changedFilter(filter, repeated, today)).toEqual(filter)
    // Same tab and same days, only another field: the relative time moves along, so on 20 March
    // the period reads 14 to 20 March.
    const moved = changedFilter(filter, { ...repeated, fieldCode: 'reserve_time' }, today)
    expect(currentFilter(moved, '2024-03-20').pdate).toEqual(wholeDays(['2024-03-14', '2024-03-20']))
    // The days of the other field are no calendar week, which would grow on the next day.
    const byWeek = { ...repeated, type: tabLists[1] }
    // The first call sets the week tab, which makes the period on `sign_time` fixed. The second
    // finds `follow_time` among the user's own conditions, takes its days and resets the tab to
    // '0'.
    const onOther = changedFilter(
      changedFilter(filter, byWeek, today),
      { ...byWeek, fieldCode: 'follow_time' },
      today,
    )
    expect([onOther.ptabIndex, onOther.pdate]).toEqual(['0', week])
    // Other days end the relative time on `sign_time` only. Three days later it still holds 17
    // March, while `follow_time` has moved on to 14 to 20 March.
    const changed = changedFilter(filter, { ...repeated, date: [today, today] }, today)
    expect(valuesOf(currentFilter(changed, '2024-03-20'))).toEqual({
      follow_time: wholeDays(['2024-03-14', '2024-03-20']),
      sign_time: now,
    })
  })

  it('leaves out what earlier versions have left on a former field', () => {
    // Both conditions come from `timeCondition`, as the board itself writes them, so the one away
    // from the field in force counts as a leftover and not as the user's choice.
    const both = [timeCondition('last_event_time', now), timeCondition('follow_time', now)]
    const restored = currentFilter(filterOf(both, { ptimeType: 'follow_time', pdate: now }), today)
    expect(valuesOf(restored)).toEqual({ follow_time: now })
  })

  it('starts a parking tenant with the follow-up time alone', () => {
    setLoginInfoSync({ tenant: { id: '7', industryIdentifier: 7 } } as never)
    // Only `Date` is faked, so real timers and promises keep running.
    vi.useFakeTimers({ toFake: ['Date'], now: +new Date('2024-03-17T12:00') })
    useBoardFilter().queryTempCondition()
    vi.setSystemTime('2024-03-18T12:00')
    // A second instance on the following day must start with that day, not with the one that the
    // first instance began with, and without a condition on the default field.
    const { filter, queryTempCondition } = useBoardFilter()
    queryTempCondition()
    expect(valuesOf(filter.value)).toEqual({ follow_time: wholeDays(['2024-03-18', '2024-03-18']) })
  })

  it('sends the period with cards even after the portrait of the total tab has emptied it', () => {
    // The condition holds May and `pdate` holds today, so the two results below show which source
    // is used: the total tab empties the condition, and the card request fills it from `pdate`.
    const portrait = portraitFilter(
      filterOf([timeCondition('last_event_time', may)], { ptabIndex: '4', pdate: now }),
    )
    expect(valuesOf(portrait)).toEqual({ last_event_time: [] })
    expect(valuesOf(buildRequestCustomerParam(portrait))).toEqual({ last_event_time: now })
    // Without any condition there is no customer filter to send, which is null and not an empty
    // object.
    expect(buildRequestCustomerParam(filterOf([]))).toBeNull()
  })

  it.each([
    ['all time', [], '4', ['2022-01-01', today]],
    ["the customer list's own days", ['2024-03-01', '2024-03-03'], '0', ['2024-03-01', '2024-03-03']],
  ])('shows %s after the segment is deleted', (_, days, ptabIndex, range) => {
    const listSegment = days.length ? { conditions: [timeCondition('last_event_time', wholeDays(days))] } : {}
    // Stored on the same day, so the period is not moved to a later day and only the effect of the
    // deletion shows.
    const day = { ...filterOf([]), time: +new Date('2024-03-17T12:00') }
    const restored = currentFilter(clearedFilter(day, listSegment, today), today)
    expect(restored).toMatchObject({ ptabIndex, pdate: wholeDays(range) })
  })

  it('summarises a segment without its period', () => {
    const conditions = [
      timeCondition('last_event_time', may),
      { fieldName: '次数', fieldFormat: 6, values: [10, 20] },
      { fieldName: '关注点', fieldFormat: 2, descVal: '学区|地铁口|采光' },
      { fieldName: '客户姓名', fieldFormat: 3, operator: 'not_contains', values: ['林'] },
      { fieldName: '备注', fieldFormat: 3, operator: 'is_empty', values: [] },
    ]
    // The condition on the field in force is missing, as `ownConditions` has removed it. The short
    // text leaves out the field names and cuts long entries: 学区、地铁口、采光 ends after five characters,
    // while 不包含：林, exactly five long, stays whole.
    expect(generateFilterList(ownConditions(filterOf(conditions)), '甲|乙', [])).toEqual({
      filterStr: '甲、乙>10~20>学区、地铁...>不包含：林>为空',
      filterList: [
        '甲、乙',
        '次数：10~20',
        '关注点：学区、地铁口、采光',
        '客户姓名：不包含：林',
        '备注：为空',
      ],
    })
  })
})

describe('card settings', () => {
  // Covers the order of the checks as well. The second case has an open end too, but its range is
  // not ticked, so the complaint is that nothing is chosen. In the fourth, the WeChat statuses
  // alone are enough.
  it.each<[string, EditValues, string]>([
    [
      'receiption_time',
      {
        ranges: [
          { start: 0, end: 5, sel: true },
          { start: 5, end: '', sel: true },
        ],
      },
      '请完善展示数据时间范围',
    ],
    ['receiption_time', { ranges: [{ start: 0, end: '' }] }, '至少选择一个展示时间段'],
    ['usage', { managev: [], salev: [] }, '至少选择一个展示数据'],
    ['follow', { showValue: [], wechatStatusTypes: ['added'] }, ''],
    ['visit', { svalue: 'customer_num', showValue: ['special'] }, '除特殊来访外，至少选择一个展示数据'],
    ['visit', { svalue: 'customer_num', showValue: ['special', 'first'] }, ''],
  ])('checks %s (%#)', (type, values, problem) => expect(problemOf(type, values)).toBe(problem))

  it('edits a copy, keeps the ticked ranges and fits the rule to the basis', () => {
    const settings = {
      ranges: { key: 'intervals' },
      tongValue: { key: 'dimension' },
      visitValue: { key: 'visitType' },
      rule: { key: 'rule' },
    }
    const config = {
      intervals: [
        { start: 0, end: 5 },
        { start: 5, end: 9 },
      ],
      dimension: 'customer',
      rule: 'main_sale',
    }
    // `config` has no `visitType`, so `visitValue` is read as empty text and its key is missing
    // from what is written.
    const values = readValues(settings, config)
    values.ranges![0].sel = false
    // Text, as an input field delivers it; it has to be written back as the number 30.
    values.ranges![1].end = '30'
    // The stored rule `main_sale` does not fit the basis `customer`, so `belong_sale` replaces it.
    // The `sel` marks are not written.
    expect(writeValues(settings, values)).toEqual({
      intervals: [{ start: 5, end: 30 }],
      dimension: 'customer',
      rule: 'belong_sale',
    })
    // The popup may be cancelled, so changing its values must not reach into the card's own
    // ranges.
    expect(config.intervals[1].end).toBe(9)
  })

  it.each([
    [true, {}],
    [undefined, { visits: [] }],
  ])('with keepsEmpty %s, choosing nothing writes %o', (keepsEmpty, written) => {
    const settings = { showValue: { key: 'visits', keepsEmpty } }
    const values = { ...readValues(settings, { visits: [1] }), showValue: [] }
    expect(writeValues(settings, values)).toEqual(written)
  })
})

describe('the month report', () => {
  it('keeps the separators of missing blocks', () => {
    // Each missing block still leaves its line breaks, hence the ten in a row. A null ranking
    // keeps its heading without entries, and missing counts read as 0.
    expect(getText({ riskManager: { riskRank: null } }, '雅苑', 2024, 2)).toBe(
      `雅苑 2024年2月月报${'\n'.repeat(10)}风控管理\n2月触发风控：共0条，其中有效风控0条，待复核风控0条\n` +
        '2月触发最多的风控点：\n2月特殊来访:共0组，其中有效客户0组，无效客户0组',
    )
  })

  it('reads a missing trend as down for deals and as up for speech', () => {
    const text = getText(
      { business: { deal: { dealRate: 8, rate: 2 } }, saleManager: { saleRate: { rate: 60 } } },
      '',
      2024,
      2,
    )
    // Neither input names a trend. The two lines have different defaults, so one shared fallback
    // would turn one of them round.
    expect(text).toContain('2月本月到访转认购率：8%，相对上月下降2%')
    expect(text).toContain('2月销讲执行率：60%，相对上月上升0%，方差值0')
  })
})
