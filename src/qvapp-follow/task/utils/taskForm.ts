/** The form of a new task: its checks and the request bodies. */
import dayjs from 'dayjs'
import type { AssignConfig, CreateTaskBody, EstimateAnswer, EstimateBody } from '@/api/follow-task-api'
import { checkConditions, type FilterCondition, type FilterField } from './conditions'

/**
 * The numbers here and in the next two tables go into the request bodies as they are, so they must
 * match what the server expects.
 */
export const FollowTaskType = { SINGLE: 1, AUTO: 2 }
export const FollowTaskCycle = { DAILY: 1, WEEKLY: 2, MONTHLY: 3 }
export const FollowTaskAssignMode = { OWNER: 1, AVERAGE: 2 }

export interface FollowTaskCreateForm {
  name: string
  taskType: number
  /** Start and end as "YYYY-MM-DD HH:mm". */
  taskTimeRange: [string, string]
  cycle: number
  /**
   * From 1 for Monday to 7 for Sunday. Weekly tasks need exactly one, although the field is a
   * list.
   */
  weekdays: number[]
  monthDays: number[]
  /** "HH:mm" */
  executeTime: string
  followMethods: string[]
  customerType: number
  conditions: FilterCondition[]
  assignMode: number
  assignConfig: AssignConfig
  clientToken: string
}
/**
 * The anchor is an element id without its #, which the form adds when it scrolls to the problem.
 */
export interface FormProblem {
  message: string
  anchor: string
}

/**
 * The random part keeps two tokens apart that are made within the same millisecond.
 */
export const newToken = () => `${Date.now()}-${Math.random().toString(36).slice(2)}`
/**
 * A function and not a constant, so that each form gets its own arrays and its own token.
 */
export const emptyForm = (): FollowTaskCreateForm => ({
  name: '',
  taskType: FollowTaskType.SINGLE,
  taskTimeRange: ['', ''],
  cycle: FollowTaskCycle.DAILY,
  weekdays: [],
  monthDays: [],
  executeTime: '09:00',
  followMethods: [],
  customerType: 1,
  conditions: [],
  assignMode: FollowTaskAssignMode.OWNER,
  assignConfig: { participatingUserIds: [], unownedAssignUserIds: [], departedAssignUserIds: [] },
  clientToken: newToken(),
})

type Schedule = Pick<
  FollowTaskCreateForm,
  'taskTimeRange' | 'cycle' | 'weekdays' | 'monthDays' | 'executeTime'
>

/**
 * Tells whether an automatic task would run at least once. A daily run at 09:00 in a range from
 * 10:00 to 08:00 the next day gives false: the first run lies before the start and the second
 * after the end. Runs exactly on either limit count.
 */
export function hasRunInRange({ taskTimeRange, cycle, weekdays, monthDays, executeTime }: Schedule): boolean {
  const [start, end] = taskTimeRange.map(time => dayjs(time))
  if (!start.isValid() || !end.isValid() || !/^\d\d:\d\d/.test(executeTime)) return false
  const [hour, minute] = executeTime.split(':').map(Number)
  // Starts at midnight, so that the last day is still visited when its end time is earlier in the
  // day than the start time.
  for (let day = start.startOf('day'); !day.isAfter(end); day = day.add(1, 'day')) {
    const run = day.hour(hour).minute(minute)
    // day() gives 0 for Sunday, which the form stores as 7. A month day that no month in the range
    // has, such as 31 within April, never matches.
    const isRunDay =
      cycle === FollowTaskCycle.DAILY ||
      (cycle === FollowTaskCycle.WEEKLY ? weekdays.includes(day.day() || 7) : monthDays.includes(day.date()))
    if (isRunDay && !run.isBefore(start) && !run.isAfter(end)) return true
  }
  return false
}

/**
 * The cases build on one another: the range is only searched once the frequency and its single day
 * are known.
 */
function scheduleProblem(form: FollowTaskCreateForm) {
  if (form.taskType !== FollowTaskType.AUTO) return ''
  if (!form.cycle) return '请选择执行频率'
  if (form.cycle === FollowTaskCycle.WEEKLY && form.weekdays.length !== 1)
    return '每周任务只能选择一个执行星期'
  if (form.cycle === FollowTaskCycle.MONTHLY && form.monthDays.length !== 1)
    return '每月任务只能选择一个执行日期'
  return hasRunInRange(form) ? '' : '任务时间范围内无法生成自动任务，请调整任务时间'
}

const isEvenSpread = (form: FollowTaskCreateForm) => form.assignMode === FollowTaskAssignMode.AVERAGE
/**
 * Only the even spread needs participants; assignment by owner is complete without any users.
 */
export const isAssigned = (form: FollowTaskCreateForm) =>
  Boolean(form.assignMode) && (!isEvenSpread(form) || form.assignConfig.participatingUserIds.length > 0)

export function validateForm(
  form: FollowTaskCreateForm,
  fields: FilterField[],
  now = Date.now(),
): FormProblem | undefined {
  const name = form.name.trim()
  const [start, end] = form.taskTimeRange.map(time => dayjs(time).valueOf())
  // All entries are evaluated before the first failing one is picked, so each check has to cope
  // with an empty form. Empty times turn into NaN, which fails the end-after-start test. The order
  // is the order in which problems are reported.
  const checks: [section: string, message: string | boolean][] = [
    ['name', !name && '请输入任务名称'],
    ['name', name.length > 30 && '任务名称最多 30 个字符'],
    ['type', !form.taskType && '请选择任务类型'],
    ['time', !form.taskTimeRange.every(Boolean) && '请选择任务时间'],
    ['time', !(end > start) && '任务结束时间必须晚于开始时间'],
    ['time', end < now && '任务结束时间不能早于当前时间'],
    ['schedule', scheduleProblem(form)],
    ['methods', !form.followMethods.length && '请选择至少一种有效跟进方式'],
    ['customer-type', !form.customerType && '请选择客户类型'],
    ['conditions', checkConditions(form.conditions, fields)],
    ['assignments', !form.assignMode && '请选择分配方式'],
    ['assignments', !isAssigned(form) && '请选择参与销售'],
  ]
  const failed = checks.find(([, message]) => message)
  return failed && { anchor: `create-task-${failed[0]}`, message: String(failed[1]) }
}

/**
 * Sends only the user lists that belong to the chosen mode, although the form keeps both. The
 * debounced watch compares this body as text, so whatever is added here also triggers new
 * estimates, while a changed name doesn't.
 */
export function estimateBodyOf(form: FollowTaskCreateForm): EstimateBody {
  const isEven = isEvenSpread(form)
  const { participatingUserIds, unownedAssignUserIds, departedAssignUserIds } = form.assignConfig
  return {
    objectType: form.customerType,
    filterConfig: {
      conditions: form.conditions.map(({ field, operator, values }) => ({
        fieldKey: field,
        operator,
        values: [...values],
      })),
    },
    assignMode: form.assignMode,
    assignConfig: {
      participatingUserIds: isEven ? [...participatingUserIds] : [],
      unownedAssignUserIds: isEven ? [] : [...unownedAssignUserIds],
      departedAssignUserIds: isEven ? [] : [...departedAssignUserIds],
    },
  }
}

export function createBodyOf(form: FollowTaskCreateForm): CreateTaskBody {
  const isAuto = form.taskType === FollowTaskType.AUTO
  // Taken from the estimate's body, so that the task is created for the same selection that was
  // estimated.
  const { objectType, ...selection } = estimateBodyOf(form)
  // Days chosen for another frequency stay in the form but are sent as empty lists.
  const scheduleConfig = {
    weekdays: form.cycle === FollowTaskCycle.WEEKLY ? [...form.weekdays] : [],
    monthDays: form.cycle === FollowTaskCycle.MONTHLY ? [...form.monthDays] : [],
    time: `${form.executeTime}:00`,
  }
  return {
    clientToken: form.clientToken,
    taskName: form.name.trim(),
    taskType: form.taskType,
    objectType,
    startTime: `${form.taskTimeRange[0]}:00`,
    endTime: `${form.taskTimeRange[1]}:00`,
    scheduleType: isAuto ? form.cycle : null,
    scheduleConfig: isAuto ? scheduleConfig : null,
    followMethods: [...form.followMethods],
    ...selection,
  }
}

export function toEstimate(answer: EstimateAnswer, { assignMode, assignConfig }: EstimateBody) {
  const totalCount = answer.totalCount ?? 0
  const unassignedCount = answer.unassignedCount ?? 0
  const departedCount = answer.departedCount ?? 0
  // By owner, customers without one and those of departed owners are left out unless someone is
  // named to take them. With 10 in total, 3 unassigned, 2 departed and a user named only for the
  // departed, 3 are left out and 7 remain. The server's own executableCount takes precedence.
  const leftOut =
    assignMode === FollowTaskAssignMode.AVERAGE
      ? 0
      : (assignConfig.unownedAssignUserIds.length ? 0 : unassignedCount) +
        (assignConfig.departedAssignUserIds.length ? 0 : departedCount)
  return {
    totalCount,
    unassignedCount,
    departedCount,
    executableCount: answer.executableCount ?? totalCount - leftOut,
    distributionPreview: answer.distributionPreview ?? [],
  }
}
export type FollowTaskEstimate = ReturnType<typeof toEstimate>
