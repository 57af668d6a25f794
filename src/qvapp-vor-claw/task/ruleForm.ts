/** The rule of a task as the editor holds it, and its way to and from a `ClawSchedule`. */
import dayjs from 'dayjs'
import { firstText } from '@/utils/looseFields'
import {
  clockText,
  cronDayOf,
  intervalUnitOf,
  monthDays,
  readInterval,
  weekdayPositions,
  type ClawSchedule,
} from '../schedule/composables/clawSchedule'

/**
 * A function, so that two forms never share the arrays of selected days.
 */
export const blankRule = () => ({
  frequencyType: 'daily' as 'single' | 'interval' | 'daily' | 'weekly' | 'monthly',
  singleDate: '',
  singleTime: '',
  dailyTime: '08:00',
  weeklyTime: '08:00',
  monthlyTime: '08:00',
  intervalValue: 10 as number | string,
  intervalUnit: 'm',
  /** Editor positions, Monday first. */
  selectedWeekdays: [] as number[],
  selectedMonthDays: [] as number[],
})
export type RuleForm = ReturnType<typeof blankRule>

/**
 * Compares as numbers because the default sort compares texts and would put 15 before 2.
 */
const rising = (numbers: number[]) => [...new Set(numbers)].sort((one, other) => one - other)

/**
 * Going through `Number` drops leading zeros, so "08:05" gives "5 8"; an unreadable part becomes 0
 * and an empty time 08:00.
 */
function cron(time: string, days: string, weekdays: string) {
  const [hour, minute] = (time || '08:00').split(':')
  return `${Number(minute) || 0} ${Number(hour) || 0} ${days} * ${weekdays}`
}

/**
 * Fields left out come from `blankRule`. The expressions for the five frequencies are all built
 * before one is picked, so each must cope with blank values. A single run without date or time
 * gives an empty expression, and an interval that is no positive integer becomes 10.
 */
export function buildClawSchedule(given: Partial<RuleForm>): ClawSchedule {
  const form = { ...blankRule(), ...given }
  const value = Number(form.intervalValue)
  const [Type, Expr] = {
    single: ['once', form.singleDate && form.singleTime && `${form.singleDate}T${form.singleTime}:00`],
    interval: [
      'interval',
      `${Number.isInteger(value) && value > 0 ? value : 10}${intervalUnitOf(form.intervalUnit)?.value ?? 'm'}`,
    ],
    daily: ['cron', cron(form.dailyTime, '*', '*')],
    weekly: ['cron', cron(form.weeklyTime, '*', rising(form.selectedWeekdays).map(cronDayOf).join() || '1')],
    monthly: ['cron', cron(form.monthlyTime, rising(form.selectedMonthDays).join() || '1', '*')],
  }[form.frequencyType]
  return { Type, Expr, Timezone: 'Asia/Shanghai' }
}

/**
 * "?" and "*" both mean no limit here, so one spelling is enough for the comparisons that follow.
 */
const cronFields = (schedule: ClawSchedule) => firstText(schedule, 'Expr').replace(/\?/g, '*').split(/\s+/)

/** The form values that a schedule gives; the others keep theirs. */
export function applyClawSchedule(schedule?: ClawSchedule | null): Partial<RuleForm> {
  if (!schedule) return {}
  const type = firstText(schedule, 'Type').toLowerCase()
  const expression = firstText(schedule, 'Expr')
  if (type === 'once') {
    // "2030-01-02T09:30:00" gives the date and "09:30"; a space between them works too. With an
    // empty expression the two fields are left out, so merging the result keeps the form's own
    // values.
    const [singleDate, time = ''] = expression.split(/[\sT]+/)
    return { frequencyType: 'single', ...(expression && { singleDate, singleTime: time.slice(0, 5) }) }
  }
  if (type === 'interval') {
    const interval = readInterval(expression)
    return interval
      ? { frequencyType: 'interval', intervalValue: interval.value, intervalUnit: interval.unit.value }
      : { frequencyType: 'daily', dailyTime: '08:00' }
  }
  const [minute, hour = '8', day = '*', , weekday = '*'] = cronFields(schedule)
  const time = /^\d* \d+$/.test(`${minute} ${hour}`) ? clockText(hour, minute) : '08:00'
  // The day is tested before the weekday, so a rule limiting both turns monthly and loses its
  // weekday; `fitsForm` then reports a difference.
  if (day !== '*') return { frequencyType: 'monthly', monthlyTime: time, selectedMonthDays: monthDays(day) }
  if (weekday !== '*')
    return { frequencyType: 'weekly', weeklyTime: time, selectedWeekdays: weekdayPositions(weekday) }
  return { frequencyType: 'daily', dailyTime: time }
}

/** False for a rule that the form would show as another one: ranges, steps, months. */
export function fitsForm(schedule: ClawSchedule) {
  const form = applyClawSchedule(schedule)
  if (form.frequencyType === 'single' || form.frequencyType === 'interval') return true
  // Puts lists in rising order and strips zeros: "05 8 ? * 0,1" and the rebuilt "5 8 * * 1,0" both
  // become "5 8 * * 0,1". A range turns into NaN and matches no number.
  const canonical = (rule: ClawSchedule) =>
    cronFields(rule)
      .map(field => (field === '*' ? field : rising(field.split(',').map(Number))))
      .join(' ')
  return canonical(schedule) === canonical(buildClawSchedule(form))
}

/** Milliseconds, or 0 when the texts are no real date and time. */
export function readRunTime(date: string, time: string) {
  const match = /^(\d{4})-(\d\d?)-(\d\d?) (\d\d?):(\d\d?)(?::(\d\d?))?$/.exec(`${date} ${time}`)
  if (!match) return 0
  const numbers = match.slice(1).map(piece => Number(piece ?? 0))
  const moment = dayjs(match[0])
  // dayjs rolls an impossible date over, so 31 February becomes a day in March. Comparing the
  // parts with those typed in catches this; absent seconds count as 0.
  return moment.format('YYYY,M,D,H,m,s') === numbers.join() ? moment.valueOf() : 0
}

export const pastRunTime = '执行时间不能早于当前时间'
/**
 * At 09:30:20 and also at exactly 09:30:00 this gives 09:31:00, in line with `isPast`, which
 * refuses the present moment.
 */
export const earliestRunTime = (now = Date.now()) => dayjs(now).startOf('minute').add(1, 'minute')

/**
 * An unreadable date or time counts as not past, because `readRunTime` gives 0 for it.
 */
export function isPast(date: string, time: string, now = Date.now()) {
  const moment = readRunTime(date, time)
  return moment > 0 && moment <= now
}

/** Empty when the rule can be saved. */
export function ruleProblem(form: RuleForm, now = Date.now()): string {
  if (form.frequencyType === 'single') {
    if (!form.singleDate || !form.singleTime) return '请选择执行时间'
    return isPast(form.singleDate, form.singleTime, now) ? pastRunTime : ''
  }
  // The cron frequencies need no check: `buildClawSchedule` fills in Monday or the 1st when no day
  // is selected.
  if (form.frequencyType !== 'interval') return ''
  const value = Number(form.intervalValue)
  // The unit must be a key of `intervalUnits`; another one has no bounds to read and would throw
  // here.
  const { min, max, label } = intervalUnitOf(form.intervalUnit)!
  if (!Number.isInteger(value)) return '请输入有效的间隔时间'
  return value < min || value > max ? `${label}间隔范围为${min}-${max}` : ''
}
