/** The staff centre opens a drill-down page for one person, metric and period. */
import dayjs from 'dayjs'
import type { QuantumTempCondition } from '@/services/quantumStorage'
import { deepClone } from '@/utils/deepClone'
import { DEFAULT_TIME_FIELD, timeCondition, wholeDays, type CardConfig } from './condition'
import { dateText, minDate, type BoardTimeParams } from './period'

/**
 * `timeParams.startTime`/`endTime`, `con.pdate` and the condition inside `con.tempCondition` state
 * the same period, so a change to one has to reach the others.
 */
export interface DetailParams {
  timeParams: BoardTimeParams
  con: QuantumTempCondition
  /** The filter holds more than the plain visit-time condition. */
  hasShowHistory: boolean
  config: CardConfig
  /** Only after a staff-centre jump; merged into every request. */
  requestParams?: { userListIds: string[] }
}

const staffPeriodDays: Record<string, number> = { LAST_7_DAYS: 7, LAST_30_DAYS: 30, LAST_90_DAYS: 90 }

/**
 * These entries are shared templates. `staffJumpParams` hands out a deep clone, so a page that
 * edits its config leaves the entry as it was for the next jump.
 */
const staffMetricCardConfigs: Record<string, CardConfig> = {
  reception_count: { dimension: 'visit_times', visitTypes: ['first', 'second', 'third_more', 'special'] },
  high_intent_customer_count: { dimension: 'review', intentLevels: ['A', 'B', 'C', 'D'] },
  deal_count: { dealStatus: [1, 2, 3] },
  recording_coverage_rate: { dimension: 'best', indicators: ['audio'], limit: 3, rules: ['main_sale'] },
  panke_completion_rate: { dimension: 'best', indicators: ['panke'], limit: 3, rules: ['belong_sale'] },
  avg_reception_duration: {
    dimension: 'visit',
    intervals: [
      { start: 0, end: 30 },
      { start: 30, end: 60 },
      { start: 60, end: 120 },
      { start: 120, end: 1000 },
    ],
    visitType: 'all',
  },
  risk_trigger_count: { limit: 3, dimensionList: ['all', 'effective', 'review', 'invalid'] },
  special_visit_count: { limit: 3, dimension: 'effective' },
}

/**
 * Reads the jump's values from the page query and turns them into ready parameters. It returns
 * null when the metric or period is unknown or the user id is malformed, so a caller has to handle
 * an ordinary visit without a jump.
 */
export function staffJumpParams(query: Record<string, unknown> = {}): DetailParams | null {
  const text = (key: string) => String(query[key] ?? '')
  const metric = text('staffMetricCode')
  const userId = text('staffUserId').trim()
  const period = text('staffPeriod').toUpperCase()
  const days = staffPeriodDays[period]
  // `Object.hasOwn` keeps inherited names such as `toString` from passing as a metric. `ALL` has
  // no number of days, so it has to be admitted by name.
  const isKnown = Object.hasOwn(staffMetricCardConfigs, metric) && (days || period === 'ALL')
  // The pattern takes whole positive numbers without leading zeros: '12' passes, while '', '0',
  // '012' and '1.5' give null.
  if (!isKnown || !/^[1-9]\d*$/.test(userId)) return null

  const given = dayjs(text('staffCutoffTime'))
  // A missing or unreadable cutoff falls back to the present moment.
  const cutoff = given.isValid() ? given : dayjs()
  const dateType = days ? '0' : '4'
  // The cutoff day is itself one of the counted days, hence `days - 1`: LAST_7_DAYS with a cutoff
  // of 2024-05-10 starts on 2024-05-04. `ALL` starts at `minDate`.
  const pdate = wholeDays([days ? dateText(cutoff.subtract(days - 1, 'day')) : minDate, dateText(cutoff)])
  const condition = {
    ...timeCondition(DEFAULT_TIME_FIELD, pdate),
    filedCode: DEFAULT_TIME_FIELD,
    filed: '时间筛选',
  }
  return {
    timeParams: { dateType, startTime: pdate[0], endTime: pdate[1], timeType: DEFAULT_TIME_FIELD },
    con: {
      groupId: '0',
      actionInfo: {},
      ptabIndex: dateType,
      ptimeType: DEFAULT_TIME_FIELD,
      pdate,
      tabIndex: '',
      time: null,
      tempCondition: { groupIds: ['0'], conditions: [condition] },
    },
    hasShowHistory: true,
    config: deepClone(staffMetricCardConfigs[metric]),
    requestParams: { userListIds: [userId] },
  }
}
