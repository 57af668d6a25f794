/** The filters of the badge module's lists. */
import dayjs from 'dayjs'
import { watch } from 'vue'
import { today } from '@/utils/today'

export interface FilterOption {
  label: string
  /** Empty: no restriction. */
  value: string
  /** Of a date option: its first and last moment. */
  time?: [string, string]
}

export interface FilterConfig {
  title: string
  /** Absent: a list of choices. */
  type?: 'date' | 'user' | 'percent'
  flag?: 'portrait' | 'portraitValue'
  options?: FilterOption[]
  multiple?: boolean
  /** A date filter that offers "全部". */
  isAll?: boolean
  defaultLabel?: string
  /** The teams come from the server, not from the page. */
  isTeam?: boolean
  suffix?: string
  max?: number
}

export type FilterForm = Record<string, any>
/** Maps a filter key to its form field where they differ. */
export type ParamsConfig = Record<string, string>

const choices = (
  title: string,
  labels: [value: string, label: string][],
  multiple = false,
): FilterConfig => ({
  title,
  defaultLabel: title,
  multiple,
  options: [{ label: '全部', value: '' }, ...labels.map(([value, label]) => ({ label, value }))],
})
const range = (title: string, suffix = '%', max = 100): FilterConfig => ({
  title,
  type: 'percent',
  suffix,
  max,
})
const staff = (title: string, isTeam = false): FilterConfig => ({
  title,
  type: 'user',
  defaultLabel: title,
  multiple: true,
  isTeam,
})

// prettier-ignore
export const filterOptionTable: Readonly<Record<string, FilterConfig>> = {
  dateAll: { title: '到访时间', type: 'date', isAll: true },
  date: { title: '到访时间', type: 'date' },
  visitSpecial: choices('来访类型', [['0', '正常来访'], ['1', '特殊来访']]),
  level2Type: { title: '沟通类型', defaultLabel: '沟通类型' },
  intentLevelAi: choices('AI意向', ['A', 'B', 'C', 'D', 'E'].map(level => [level, `${level}级`])),
  cusStatus: choices('到访状态', [['31', '首访'], ['32', '复访'], ['33', '三访'], ['34', '四访'], ['35', '五访及以上']]),
  dealStatuses: choices('成交状态', [['0', '未成交'], ['1', '认筹'], ['2', '认购'], ['3', '签约']]),
  hasWarn: choices('风控', [['true', '触发风控'], ['false', '未触发风控']]),
  hasAudio: choices('录音', [['true', '有录音'], ['false', '无录音']]),
  compRate: range('执行率'),
  serviceScore: range('服务分', '分'),
  visitTimer: range('接待时长', '分钟', 1000),
  demandRate: range('挖需率'),
  interactionRate: range('互动率'),
  ownerConsultantIds: staff('归属销售', true),
  majorUserIds: staff('主销'),
  minorUserIds: staff('辅销'),
  status: choices('分析状态', [['0', '未分析'], ['1', '分析中'], ['2', '分析完成']]),
  portraitTypeIds: { title: '标签组', flag: 'portrait', multiple: true },
  portraitValueIds: { title: '标签点', flag: 'portraitValue', multiple: true },
  audioStatus: choices('录音状态', [['NO_AUDIO', '无录音'], ['INCOMPLETE_AUDIO', '录音不完整'], ['DELAYED_OPEN', '人为延误']]),
}

/** The last `days` calendar days up to `day`; with `isOneDay` only the first of them. */
export function recentDayRange(days = 1, isOneDay = false, day = today()): [string, string] {
  const first = dayjs(day).subtract(days - 1, 'day')
  return [first.format('YYYY-MM-DD 00:00:00'), (isOneDay ? first : dayjs(day)).format('YYYY-MM-DD 23:59:59')]
}

export const customPeriod = '自定义'

export function dateOptions(isAll = false, day = today()): FilterOption[] {
  const periods: [string, [string, string]][] = [
    ['全部', ['', '']],
    ['今日', recentDayRange(1, false, day)],
    ['昨日', recentDayRange(2, true, day)],
    ['近1周', recentDayRange(7, false, day)],
    ['近1月', recentDayRange(30, false, day)],
    ['近1年', recentDayRange(365, false, day)],
    [customPeriod, ['', '']],
  ]
  return periods.slice(isAll ? 0 : 1).map(([label, time]) => ({ label, value: label, time }))
}

/** The days for which "今日" or "近1周", chosen on another day, stands today. Other periods have none. */
export function daysToday([start, end]: (string | undefined)[], chosenOn: number) {
  const at = dateOptions(false, chosenOn).findIndex(({ time }) => time![0] === start && time![1] === end)
  return start ? dateOptions(false, today())[at]?.time : undefined
}

export function followPeriod(
  period: () => (string | undefined)[],
  change: (period: [string, string]) => void,
) {
  watch(today, (_, before) => {
    const days = daysToday(period(), before)
    if (days) change(days)
  })
}

type Ids = readonly (string | number)[]
const isIn = (ids: Ids) => (id: string | number) => ids.some(other => String(other) === String(id))

export const hasAnyCommon = (ids: Ids, others: Ids) => ids.some(isIn(others))
export const containsAll = (ids: Ids, within: Ids) => ids.length > 0 && ids.every(isIn(within))
