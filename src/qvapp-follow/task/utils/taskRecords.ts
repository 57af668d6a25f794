/** Task and item records as the lists show them. */
import type { FollowResult, FollowTask, FollowTaskItem, TaskSchedule } from '@/api/follow-task-api'
import { listOf } from '@/qv-base/http/dataOf'
import { formatDate, type DateValue } from '@/utils/date'
import { taskFollowMethodLabel } from '@/utils/followMethods'
import { canDial } from '@/utils/phoneWay'

export const followTaskPermission = 'pc:follow:task'
export const followTaskCreatePermission = 'pc:follow:task:create'

type StatusTable = readonly { status: string; statusText: string }[]
/**
 * The place of an entry in the written object becomes its code. Object.entries keeps insertion
 * order for names like these, but would move integer-like keys to the front.
 */
const table = (entries: Record<string, string>): StatusTable =>
  Object.entries(entries).map(([status, statusText]) => ({ status, statusText }))

/** Indexed by status code. Batches have the same statuses. */
export const taskStatusTable = table({
  notStarted: '未开始',
  inProgress: '进行中',
  ended: '已结束',
  stopped: '已中止',
})
/**
 * The order is part of the contract here too: toMyTaskItem tests the raw codes 0 (pending) and 1
 * (completed), so moving an entry would change the labels but not those tests.
 */
export const myItemStatusTable = table({
  pending: '待跟进',
  completed: '已完成',
  overdue: '已逾期',
  stopped: '已中止',
})
/**
 * "ended" has no tone of its own and gets gray from taskStatusOf.
 */
const statusToneTable: Record<string, string> = {
  inProgress: 'green',
  notStarted: 'blue',
  stopped: 'warning',
}
export const objectTypeLabels: Record<number, string | undefined> = { 1: '客户', 2: '线索' }
export const taskTypeOptions = [
  { value: 1, label: '单次任务' },
  { value: 2, label: '自动任务' },
]

/**
 * A code that is undefined or outside the table falls back to the first entry: 9 reads as 未开始
 * among tasks and as 待跟进 among items.
 */
export const statusOf = (statuses: StatusTable, code: unknown) => statuses[Number(code)] ?? statuses[0]
export function taskStatusOf(code: unknown) {
  const entry = statusOf(taskStatusTable, code)
  return { ...entry, statusTone: statusToneTable[entry.status] ?? 'gray' }
}

export const formatTaskTime = (time: DateValue, pattern = 'YYYY/MM/DD HH:mm') => formatDate(time, pattern)
export const shortTaskTime = (time: DateValue) => formatTaskTime(time, 'MM/DD HH:mm')
export const periodTextOf = (number?: number | null) => (number ? `第${number}期` : '')

/**
 * Words the schedule of a task. Weekdays count from 1, so 7 picks index 6, 日; a missing weekday or
 * month day leaves just 每周 or 每月. An unknown scheduleType gives the bare 自动任务.
 */
export function formatTaskSchedule({ taskType, scheduleType, scheduleConfig }: TaskSchedule): string {
  if (taskType === 1) return '单次任务'
  const monthDay = scheduleConfig?.monthDays?.[0]
  const cycle = {
    1: '每天',
    2: `每周${'一二三四五六日'[Number(scheduleConfig?.weekdays?.[0]) - 1] ?? ''}`,
    3: `每月${monthDay ? `${monthDay}日` : ''}`,
  }[scheduleType ?? 0]
  // Cuts 09:30:00 to 09:30. Without a time the text would end in a space, which trim removes.
  return cycle ? `自动任务 · ${cycle} ${String(scheduleConfig?.time ?? '').slice(0, 5)}`.trim() : '自动任务'
}

/**
 * A task can stand in the list once per batch, so rowId joins task and batch, with "pending" where
 * there is no batch yet. The status comes from the batch when its code is in the table, otherwise
 * from the task.
 */
export function toTaskCard(task: FollowTask) {
  const taskId = task.taskId ?? task.id
  const isAuto = task.taskType === 2
  // A count of 0 is a statistic, so the test is for null. If either count is missing, all three
  // figures are null and not a misleading 0.
  const hasStatistics = task.totalCount != null && task.completedCount != null
  const range = [task.startTime, task.endTime].map(time => formatTaskTime(time))
  return {
    taskId,
    batchId: task.batchId ?? null,
    rowId: task.rowId ?? `${taskId}-${task.batchId ?? 'pending'}`,
    name: task.taskName,
    type: task.taskType === 1 ? 'single' : 'auto',
    typeText: task.taskType === 1 ? '单次任务' : '自动任务',
    scheduleText: isAuto ? formatTaskSchedule(task).replace('自动任务 · ', '') : '',
    periodText: isAuto ? periodTextOf(task.periodNo) : '',
    timeRangeText: range.every(Boolean) ? range.join(' 至 ') : '-',
    objectTypeText: objectTypeLabels[task.objectType ?? 0] ?? '-',
    hasStatistics,
    customerCount: hasStatistics ? task.totalCount : null,
    completedCount: hasStatistics ? task.completedCount : null,
    progressRate: hasStatistics ? (task.progressRate ?? 0) : null,
    ...taskStatusOf(taskStatusTable[task.batchStatus ?? -1] ? task.batchStatus : task.status),
  }
}
export type TaskCard = ReturnType<typeof toTaskCard>

export const resultOf = (item: FollowResult) => ({
  followMethod: item.followMethod,
  followType: item.followType,
  followSummary: item.followSummary ?? '',
  completedAt: shortTaskTime(item.completedTime),
})

/**
 * The spread of statusOf comes last and puts a name such as "pending" in status, so users of the
 * result compare names, not the numeric codes tested in here.
 */
export function toMyTaskItem(item: FollowTaskItem) {
  // A completed item shows the method that was really used; others show the methods the task asks
  // for.
  const methods =
    item.status === 1 && item.followMethod ? [item.followMethod] : listOf(item.requiredFollowMethods)
  const deadline = shortTaskTime(item.deadlineTime)
  return {
    id: item.id,
    vorId: item.vorId,
    clueId: item.clueId,
    wechatId: String(item.wechatId ?? '').trim(),
    customerName: item.customerName || '-',
    customerPhone: item.customerPhone ?? '',
    taskName: item.taskName || '-',
    deadlineText: deadline ? `${deadline} 截止` : '-',
    displayMethods: methods.map(value => ({ value, label: taskFollowMethodLabel(value) })),
    canCall: item.status === 0 && canDial(item.customerPhone),
    ...resultOf(item),
    ...statusOf(myItemStatusTable, item.status),
  }
}
export type MyTaskItem = ReturnType<typeof toMyTaskItem>
