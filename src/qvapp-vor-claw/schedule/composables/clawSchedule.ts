/*
 * Turns raw task, schedule and run data into display texts and the view objects of a task list. A
 * raw run goes through `runViewOf` and a raw task through `taskViewOf`, which takes run views
 * already built and attaches them as `records`. The rule text comes from `formatScheduleRule`,
 * which chooses by type and falls back to the raw expression when it can't word it. The small
 * parsers for intervals, weekdays and month days also serve the rule form, so list and editor read
 * an expression alike. Nothing here keeps state between calls.
 */
import dayjs from 'dayjs'
import { firstText } from '@/utils/looseFields'
import { today } from '@/utils/today'

export interface ClawSchedule {
  Type?: string | null
  Expr?: string | null
  Timezone?: string
}

export interface ClawScheduleTask {
  TaskId: string | number
  Name?: string | null
  Instruction?: string | null
  TemplateId?: string | null
  ParentProject?: string
  PushChannels?: string[] | null
  /** The older form of the channel "wechat". */
  PushToWechat?: boolean
  Schedule?: ClawSchedule | null
  Status?: string | null
  PauseReason?: string | null
  PausedAt?: string | null
}

export interface ClawTaskRun {
  RunId?: string
  SessionId?: string | null
  Status?: string | null
  FinishedAt?: string | null
  StartedAt?: string | null
  CreatedAt?: string | null
}

export const intervalUnits = [
  { value: 'm', label: '分钟', min: 5, max: 1440 },
  { value: 'h', label: '小时', min: 1, max: 168 },
  { value: 'd', label: '天', min: 1, max: 365 },
]
export const intervalUnitOf = (key: string) => intervalUnits.find(({ value }) => value === key.toLowerCase())

/**
 * Reads "10m" as 10 with the minute unit; "0m", "10x" and "abc" give undefined. The bounds of the
 * unit are not applied here, so a stored "1m" is still readable although the form asks for at
 * least 5.
 */
export function readInterval(expression: string) {
  const [, digits, key = ''] = /^(\d+)([a-z])$/i.exec(expression) ?? []
  const unit = intervalUnitOf(key)
  return unit && Number(digits) > 0 ? { value: Number(digits), unit } : undefined
}

/** By editor position, Monday first. */
export const weekdayLabels = ['一', '二', '三', '四', '五', '六', '日']
/**
 * Cron counts weekdays from Sunday as 0: position 0 (Monday) becomes 1 and position 6 (Sunday)
 * becomes 0. `weekdayPositions` is the inverse and must change along with it.
 */
export const cronDayOf = (position: number) => (position + 1) % 7

/**
 * Drops pieces that are no plain number or out of range instead of failing: "1-5,6" read from 0 to
 * 6 gives [6]. Order and duplicates stay as written.
 */
const numbersIn = (field: string, from: number, to: number) =>
  field
    .split(',')
    .filter(piece => /^\d+$/.test(piece))
    .map(Number)
    .filter(number => number >= from && number <= to)
export const weekdayPositions = (field: string) => numbersIn(field, 0, 6).map(day => (day + 6) % 7)
export const monthDays = (field: string) => numbersIn(field, 1, 31)
export const clockText = (hour: string, minute: string) =>
  `${hour.padStart(2, '0')}:${minute.padStart(2, '0')}`

/**
 * Returns an empty text for what it can't word, which makes `formatScheduleRule` show the
 * expression itself.
 */
function cronText(expression: string) {
  const fields = expression.split(/\s+/)
  const [minute, hour, day, , weekday] = fields
  if (fields.length !== 5 || !/^\d+ \d+$/.test(`${minute} ${hour}`)) return ''
  const time = clockText(hour, minute)
  const anyWeekday = weekday === '*' || weekday === '?'
  if (day === '*' && anyWeekday) return `每天 ${time}`
  if (day === '*') {
    const labels = weekdayPositions(weekday).map(position => weekdayLabels[position])
    return labels.length ? `每周${labels.join('、')} ${time}` : ''
  }
  // A rule that limits both the day and the weekday gets no days here and so ends as an empty
  // text.
  const days = anyWeekday ? monthDays(day) : []
  return days.length ? `每月${days.map(number => `${number}日`).join('、')} ${time}` : ''
}

export function formatScheduleRule(task?: Pick<ClawScheduleTask, 'Schedule'> | null): string {
  const type = firstText(task, 'Schedule.Type').toLowerCase()
  const expression = firstText(task, 'Schedule.Expr')
  if (type === 'once') return expression ? `单次 ${expression}` : '单次执行'
  if (type !== 'interval') return cronText(expression) || expression || '—'
  const interval = readInterval(expression)
  if (interval) return `每${interval.value}${interval.unit.label}`
  return expression ? `每 ${expression}` : '固定间隔'
}

function formatScheduleTime(value?: string | null, now = today()): string {
  if (!value) return '--'
  const time = dayjs(value)
  if (!time.isValid()) return String(value)
  return time.format(time.isSame(now, 'day') ? '[今日] HH:mm' : 'M/D HH:mm')
}

/**
 * `PushChannels` wins; the older flag counts only when no non-empty channel is left in the list.
 */
export function pushChannelsOf(task: Omit<ClawScheduleTask, 'TaskId'>): string[] {
  const channels = (task.PushChannels ?? []).filter(Boolean)
  return channels.length || !task.PushToWechat ? channels : ['wechat']
}

const runStates = [
  { values: ['succeeded', 'success', 'completed', 'skipped'], status: 'success', text: '执行成功' },
  { values: ['running', 'pending'], status: 'running', text: '执行中' },
  { values: ['failed', 'error'], status: 'failed', text: '执行失败' },
]

/**
 * A status outside `runStates` keeps its own text but is styled as failed; an absent one reads 未知.
 * The time shown is the finish, else the start, else the creation.
 */
export function runViewOf(run: ClawTaskRun) {
  const sent = firstText(run, 'Status')
  const state = runStates.find(({ values }) => values.includes(sent.toLowerCase()))
  return {
    id: firstText(run, 'RunId', 'SessionId'),
    sessionId: firstText(run, 'SessionId'),
    time: formatScheduleTime(run.FinishedAt || run.StartedAt || run.CreatedAt),
    statusText: state?.text ?? (sent || '未知'),
    status: state?.status ?? 'failed',
  }
}
export type ClawRunView = ReturnType<typeof runViewOf>

/**
 * `raw` stays in the view so that a later change can be merged into it and the whole view derived
 * again.
 */
export function taskViewOf(raw: ClawScheduleTask, records: ClawRunView[] = []) {
  const status = firstText(raw, 'Status').toLowerCase()
  const pauseReason = firstText(raw, 'PauseReason').toLowerCase()
  // Both pause texts stay empty for a pause with another reason, and a reason left on an active
  // task is ignored.
  const lacksCredit = status === 'paused' && pauseReason === 'insufficient_credit'
  return {
    id: firstText(raw, 'TaskId'),
    name: raw.Name || '未命名任务',
    instruction: raw.Instruction ?? '',
    frequency: formatScheduleRule(raw),
    scheduleType: raw.Schedule?.Type ?? '',
    status,
    isActive: status === 'active',
    pauseStatusText: lacksCredit ? '积分不足，已自动暂停' : '',
    pausedAtText: lacksCredit && raw.PausedAt ? formatScheduleTime(raw.PausedAt) : '',
    pushChannel: pushChannelsOf(raw)[0] ?? '',
    records,
    raw,
  }
}
export type ClawTaskView = ReturnType<typeof taskViewOf>
