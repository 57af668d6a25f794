import dayjs, { type Dayjs } from 'dayjs'

export interface PeriodChip {
  label: string
  /** The period code that statistics requests carry. */
  code: number
  /** The first and last day; a chip without them opens the calendar. */
  days?(today: Dayjs): [Dayjs, Dayjs]
}

export interface DateChipRange {
  startTime: number
  /** The last millisecond of the last day. */
  endTime: number
  val: number
  period: number
  label: string
}

/** "昨日" has no code of its own and is sent as a custom range: tell the two apart by index. */
export const periodChips: readonly PeriodChip[] = [
  { label: '全部', code: 0, days: today => [dayjs('2015-01-01'), today] },
  { label: '今日', code: 1, days: today => [today, today] },
  { label: '昨日', code: 6, days: today => [today.subtract(1, 'day'), today.subtract(1, 'day')] },
  { label: '本周', code: 2, days: today => [today.subtract((today.day() + 6) % 7, 'day'), today] },
  { label: '本月', code: 3, days: today => [today.startOf('month'), today] },
  { label: '上月', code: 4, days: today => [today.subtract(1, 'month').startOf('month'), today.date(0)] },
  { label: '本年', code: 5, days: today => [today.startOf('year'), today] },
  { label: '自定义', code: 6 },
]

export const chipRange = ({ label, code }: PeriodChip, [first, last]: Dayjs[]): DateChipRange => ({
  startTime: first.startOf('day').valueOf(),
  endTime: (last ?? first).endOf('day').valueOf(),
  val: code,
  period: code,
  label,
})

/** Tells periods apart by what was chosen. A chip stays the same when its dates move on a new day. */
export const choiceOf = ({
  selectDateIndex,
  startTime,
  endTime,
}: DateChipRange & { selectDateIndex: number }) =>
  periodChips[selectDateIndex]?.days ? selectDateIndex : `${startTime}-${endTime}`
