/** The records of the task detail page. */
import type {
  AssigneeRow,
  FilterRule,
  FollowTaskBatch,
  FollowTaskBatchItem,
  FollowTaskDetail,
} from '@/api/follow-task-api'
import { listOf } from '@/qv-base/http/dataOf'
import type { DateValue } from '@/utils/date'
import { taskFollowMethodLabel } from '@/utils/followMethods'
import { operatorLabel } from './conditions'
import {
  formatTaskSchedule,
  formatTaskTime,
  myItemStatusTable,
  periodTextOf,
  resultOf,
  shortTaskTime,
  statusOf,
  taskStatusOf,
} from './taskRecords'

/**
 * A rule carries either one text in value or a list of conditions in items.
 */
export interface TaskRule {
  label: string
  value?: string
  items?: { fieldName: string; operatorLabel: string; valueText: string }[]
}

const formatDetailTime = (time: DateValue) => formatTaskTime(time, 'YYYY-MM-DD HH:mm') || '-'

/**
 * The first value serves as the sample for the operator's wording: with '30', after reads 大于, and
 * with text that isn't a number it reads 晚于. Names from the server are preferred to the raw
 * values.
 */
const toRuleConditions = (rules?: FilterRule[] | null) =>
  listOf(rules).map(rule => ({
    fieldName: rule.fieldName || rule.fieldKey || '-',
    operatorLabel: operatorLabel(rule.operator, rule.values?.[0]),
    valueText: listOf<unknown>(rule.valueNames ?? rule.values).join('、'),
  }))

function rulesOf(task: FollowTaskDetail): TaskRule[] {
  const isAuto = task.taskType === 2
  // An automatic task shows the times of its current batch, and its overall times while the batch
  // has none. A single task ignores batch times even if they are present.
  const start = (isAuto && task.currentBatchStartTime) || task.startTime
  const end = (isAuto && task.currentBatchEndTime) || task.endTime
  // Returns a list of one or none, so that spreading it below leaves no gap for a rule that
  // doesn't apply.
  const timeIf = (isShown: boolean, label: string, time: DateValue) =>
    isShown ? [{ label, value: formatDetailTime(time) }] : []
  return [
    { label: '执行规则', value: formatTaskSchedule(task) },
    { label: '任务时间', value: `${formatDetailTime(start)} 至 ${formatDetailTime(end)}` },
    ...timeIf(isAuto, '下次执行时间', task.nextExecuteTime),
    ...timeIf(isAuto, '自动任务结束时间', task.endTime),
    ...timeIf(task.status === 3, '任务中止时间', task.stopTime),
    { label: '客户筛选规则', items: toRuleConditions(task.filterRules) },
    { label: '分配方式', value: task.assignMode === 2 ? '平均分配' : '按客户当前负责人分配' },
    { label: '有效跟进方式', value: listOf(task.followMethods).map(taskFollowMethodLabel).join('、') || '-' },
  ]
}

/**
 * Gathers all that the head of the detail page shows. Missing counts and rates become 0, and the
 * period and generation texts are '' for a single task.
 */
export function toTaskHeader(task: FollowTaskDetail) {
  const isAuto = task.taskType === 2
  // Stays falsy for an automatic task whose batch has no generation time yet, so the label isn't
  // shown with a mere '-' behind it.
  const generated = isAuto && task.currentBatchGeneratedTime
  return {
    name: task.taskName,
    isAuto,
    currentBatchId: task.currentBatchId,
    ...taskStatusOf(task.status),
    periodText: isAuto ? periodTextOf(task.currentBatchNo) : '',
    generatedAt: generated ? `本期生成：${formatDetailTime(generated)}` : '',
    completionRate: task.completionRate ?? 0,
    stats: [
      { label: '任务数', value: task.totalCount ?? 0 },
      { label: '已完成', value: task.completedCount ?? 0 },
      { label: '未完成', value: task.uncompletedCount ?? 0 },
      { label: '完成率', value: task.completionRate ?? 0, unit: '%' },
    ],
    rules: rulesOf(task),
  }
}

/**
 * Without a picture the avatar field carries the gender instead, so its reader has to handle both.
 * The result is spread last and would win over the status if they shared a key.
 */
export const toBatchItem = (item: FollowTaskBatchItem) => ({
  id: item.id,
  avatar: item.avatar?.url || item.gender,
  customerName: item.customerName || '-',
  customerPhone: item.customerPhone || '-',
  ownerName: item.assigneeName || '-',
  ...statusOf(myItemStatusTable, item.status),
  ...resultOf(item),
})
export type BatchItem = ReturnType<typeof toBatchItem>

/**
 * Start and end fall back to '-' separately, so a batch that lacks only its end still shows when
 * it starts.
 */
export const toBatchRecord = (batch: FollowTaskBatch) => ({
  id: batch.id,
  periodText: periodTextOf(batch.batchNo),
  taskTime: [batch.batchStartTime, batch.batchEndTime].map(time => shortTaskTime(time) || '-').join(' 至 '),
  completedCount: batch.completedCount ?? 0,
  uncompletedCount: batch.uncompletedCount ?? 0,
  rate: batch.completionRate ?? 0,
  ...taskStatusOf(batch.status),
})

/**
 * The id is the row's position in the answer, given before sorting, and so is not the rank. A rate
 * or completed count that isn't numeric becomes 0, which keeps NaN out of the comparison in
 * rankAssignees.
 */
const toAssigneeStatistic = (row: AssigneeRow, id: number) => ({
  id,
  name: row.name || '-',
  rate: Number(row.rate) || 0,
  completedCount: Number(row.completedCount) || 0,
  totalCount: row.totalCount,
})

/**
 * Sorts by rate, then by completed count, then by name in Chinese order. Of two people at 80
 * percent with 4 and 8 completed, the one with 8 comes first. The mapping makes a new array, so
 * the given rows keep their order.
 */
export const rankAssignees = (rows?: AssigneeRow[] | null) =>
  listOf(rows)
    .map(toAssigneeStatistic)
    .sort(
      (a, b) =>
        b.rate - a.rate || b.completedCount - a.completedCount || a.name.localeCompare(b.name, 'zh-CN'),
    )
