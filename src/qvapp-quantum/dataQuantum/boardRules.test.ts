import { afterEach, describe, expect, it, vi } from 'vitest'
import { setLoginInfoSync } from '@/qv-base/utils/store'
import type { QuantumTempCondition } from '@/services/quantumStorage'
import type { TempGroupCondition } from '@/utils/temp-condition'
import { timeCondition, timeFieldCodes, wholeDays } from '../utils/condition'
import {
  buildRequestCustomerParam,
  changedFilter,
  clearedFilter,
  parkingFilter,
  portraitFilter,
  restoredFilter,
} from './boardFilter'
import { problemOf, readValues, writeValues, type EditValues } from './cardSettings'
import { getText } from './monthReport'
import { generateFilterList } from './segmentText'
import { useBoardFilter } from './useBoardFilter'

/** A time condition that the user has set in the filter. */
const chosen = (fieldCode: string, values: string[]) => ({ fieldCode, fieldName: '签约时间', values })

describe('the filter', () => {
  const today = '2024-03-17'
  const [now, may] = [wholeDays([today, today]), wholeDays(['2023-05-01', '2023-05-31'])]
  const filterOf = (conditions: TempGroupCondition[], more = {}) =>
    ({
      ptabIndex: '0',
      ptimeType: 'last_event_time',
      pdate: [],
      tempCondition: { groupIds: ['0'], conditions },
      ...more,
    }) as unknown as QuantumTempCondition
  const times = (filter: QuantumTempCondition | null) =>
    Object.fromEntries(filter!.tempCondition.conditions!.map(one => [one.fieldCode, one.values]))

  it('starts with today, and falls back to the first time condition for an unknown field', () => {
    expect(times(restoredFilter(filterOf([]), today))).toEqual({ last_event_time: now })
    const restored = restoredFilter(filterOf([timeCondition('sign_time', may)], { ptimeType: 'x' }), today)
    expect(restored).toMatchObject({ ptimeType: 'sign_time', pdate: may, tempCondition: { groupIds: [] } })
    expect(times(parkingFilter(restored, today))).toEqual({ sign_time: may, follow_time: now })
  })

  it.each([
    ['today, when it was stored on that day', '2024-03-16T20:00', now],
    ['the day before, when that was chosen', '2024-03-17T00:10', wholeDays(['2024-03-16', '2024-03-16'])],
  ])('opens on %s', (_, time, pdate) => {
    const day = wholeDays(['2024-03-16', '2024-03-16'])
    const stored = filterOf([timeCondition('last_event_time', day)], { pdate: day, time: +new Date(time) })
    const restored = restoredFilter(stored, today)
    expect([restored.pdate, times(restored)]).toEqual([pdate, { last_event_time: pdate }])
  })

  it('keeps the relative time of a stored condition', () => {
    const relative = { ...timeCondition('follow_time', may), dynamicsTime: { timeType: 'LAST', variable: 7 } }
    const restored = restoredFilter(filterOf([relative], { ptimeType: 'follow_time' }), today)
    expect(restored.tempCondition.conditions).toEqual([relative])
  })

  it.each([
    [true, { follow_time: now }],
    [false, { last_event_time: now, sign_time: may, follow_time: now }],
  ])('changes the time field, clearing the others: %s', (shouldClearPrev, expected) => {
    const changed = changedFilter(
      filterOf([timeCondition('last_event_time', may), chosen('sign_time', may)]),
      {
        fieldCode: 'follow_time',
        allTypeFieldCode: timeFieldCodes,
        date: [today, today],
        type: { id: '0', label: '日' },
        prevFieldCode: 'last_event_time',
        prevFieldDate: shouldClearPrev ? [] : may,
        shouldClearPrev,
      },
    )
    expect(times(changed)).toEqual(expected)
  })

  describe('with one period for all its time conditions', () => {
    const month = wholeDays(['2024-03-01', '2024-03-18'])
    const chooseMonth = {
      fieldCode: 'follow_time',
      allTypeFieldCode: timeFieldCodes,
      date: ['2024-03-01', '2024-03-18'] as [string, string],
      type: { id: '2', label: '月' },
    }
    afterEach(() => void vi.useRealTimers())

    it('starts a parking tenant with the follow-up time alone', () => {
      setLoginInfoSync({ tenant: { id: '7', industryIdentifier: 7 } } as never)
      vi.useFakeTimers({ toFake: ['Date'], now: +new Date('2024-03-17T12:00') })
      useBoardFilter().queryTempCondition()
      vi.setSystemTime('2024-03-18T12:00')
      const { filter, queryTempCondition, changeTime } = useBoardFilter()
      queryTempCondition()
      expect(times(filter.value)).toEqual({ follow_time: wholeDays(['2024-03-18', '2024-03-18']) })
      changeTime(chooseMonth)
      expect(times(filter.value)).toEqual({ follow_time: month })
    })

    it('takes a kept time field along, and leaves what the user has chosen, also for the same days', () => {
      const both = filterOf(
        [
          timeCondition('last_event_time', now),
          timeCondition('follow_time', now),
          chosen('sign_time', may),
          chosen('subscribe_time', now),
        ],
        { ptimeType: 'follow_time', pdate: now, time: +new Date('2024-03-17T12:00') },
      )
      const nextDay = restoredFilter(both, '2024-03-18')
      const today = wholeDays(['2024-03-18', '2024-03-18'])
      expect(times(nextDay)).toEqual({
        last_event_time: today,
        follow_time: today,
        sign_time: may,
        subscribe_time: now,
      })
      expect(times(changedFilter(nextDay, chooseMonth))).toEqual({
        last_event_time: month,
        follow_time: month,
        sign_time: may,
        subscribe_time: now,
      })
    })
  })

  it('sends the period with cards even after the portrait of the total tab has emptied it', () => {
    const portrait = portraitFilter(
      filterOf([timeCondition('last_event_time', may)], { ptabIndex: '4', pdate: now }),
    )
    expect(times(portrait)).toEqual({ last_event_time: [] })
    expect(times(buildRequestCustomerParam(portrait))).toEqual({ last_event_time: now })
    expect(buildRequestCustomerParam(filterOf([]))).toBeNull()
  })

  it.each([
    ['all time', [], '4', ['2022-01-01', today]],
    ["the customer list's own days", ['2024-03-01', '2024-03-03'], '0', ['2024-03-01', '2024-03-03']],
  ])('shows %s after the segment is deleted', (_, days, ptabIndex, range) => {
    const listSegment = days.length ? { conditions: [timeCondition('last_event_time', wholeDays(days))] } : {}
    const month = { ...filterOf([], { ptabIndex: '2' }), time: +new Date('2024-03-17T12:00') }
    const restored = restoredFilter(clearedFilter(month, listSegment, today), today)
    expect(restored).toMatchObject({ ptabIndex, pdate: wholeDays(range) })
  })

  it('summarises a segment without its period', () => {
    const conditions = [
      timeCondition('last_event_time', may),
      { fieldName: '次数', fieldFormat: 6, values: [10, 20] },
      { fieldName: '关注点', fieldFormat: 2, descVal: '学区|地铁口|采光' },
    ]
    expect(generateFilterList(conditions, '甲|乙', [])).toEqual({
      filterStr: '甲、乙>10~20>学区、地铁...',
      filterList: ['甲、乙', '次数：10~20', '关注点：学区、地铁口、采光'],
    })
  })
})

describe('card settings', () => {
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
    const values = readValues(settings, config)
    values.ranges![0].sel = false
    values.ranges![1].end = '30'
    expect(writeValues(settings, values)).toEqual({
      intervals: [{ start: 5, end: 30 }],
      dimension: 'customer',
      rule: 'belong_sale',
    })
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
    expect(text).toContain('2月本月到访转认购率：8%，相对上月下降2%')
    expect(text).toContain('2月销讲执行率：60%，相对上月上升0%，方差值0')
  })
})
