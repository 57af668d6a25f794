/** The filters of the message record pages. */
import dayjs from 'dayjs'

export interface SendRecordFilters {
  dateType: string
  startDate: string
  endDate: string
  status: string
}
export const noFilters = (): SendRecordFilters => ({
  dateType: 'all',
  startDate: '',
  endDate: '',
  status: 'all',
})

/**
 * Each daysAgo pair holds the start and end as days before today, both included, so [6, 0] covers
 * seven days.
 */
export const dateOptions = [
  { label: '全部', value: 'all' },
  { label: '今日', value: 'today', daysAgo: [0, 0] },
  { label: '昨日', value: 'yesterday', daysAgo: [1, 1] },
  { label: '近一周', value: 'week', daysAgo: [6, 0] },
  { label: '近一月', value: 'month', daysAgo: [29, 0] },
  { label: '近一年', value: 'year', daysAgo: [364, 0] },
  { label: '自定义', value: 'custom' },
]
export const statusOptions = [
  { label: '全部', value: 'all' },
  { label: '发送成功', value: 'success', code: 'SUCCESS', theme: 'green' },
  { label: '发送失败', value: 'failed', code: 'FAIL', theme: 'red' },
  { label: '状态未知', value: 'unknown', code: 'UNKNOWN', theme: 'gray' },
]
/**
 * The test on code matters: the 'all' entry has no code, so an undefined one would match it. The
 * fallback relies on the unknown entry staying at index 3.
 */
export const sendStatusTag = (code?: string) =>
  statusOptions.find(one => code && one.code === code) ?? statusOptions[3]

export const isFilterActive = ({ dateType, status }: SendRecordFilters) =>
  dateType !== 'all' || status !== 'all'

export function buildQueryParams(
  { dateType, startDate, endDate, status }: SendRecordFilters,
  now = Date.now(),
) {
  const quick = dateOptions.find(one => one.value === dateType)?.daysAgo
  // Presets count back from now: on the 10th, 'week' gives the 4th and the 10th. 'all' yields an
  // empty array, so both time limits end up undefined.
  const [start, end] =
    dateType === 'custom'
      ? [startDate, endDate]
      : (quick ?? []).map(days => dayjs(now).subtract(days, 'day').format('YYYY-MM-DD'))
  return {
    startTime: start ? `${start} 00:00:00` : undefined,
    endTime: end ? `${end} 23:59:59` : undefined,
    sendStatus: statusOptions.find(one => one.value === status)?.code,
  }
}

export function endDateProblem(startDate: string, endDate: string): string {
  if (!startDate) return ''
  // Dates in YYYY-MM-DD form sort as text in calendar order. An empty end date sorts first and
  // gets this message too.
  if (endDate < startDate) return '结束日期不能早于开始日期'
  return dayjs(endDate).diff(startDate, 'day') > 366 ? '时间筛选范围不能超过一年' : ''
}
