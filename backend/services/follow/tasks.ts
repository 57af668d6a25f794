/*
 * Answers the requests about follow-up tasks, both for the person who works through the items and
 * for the manager who plans and watches them. Handlers that name a task or a batch look its id up
 * inside the session estate's task list, after the management check. The task store expands a task
 * into batches and a batch into items; status and progress are worked out from these for each
 * answer. Creation adds to the same list the other handlers read, so a new task shows up at once.
 */
import type {
  AssignableUserRow,
  EstimateAnswer,
  FilterRule,
  FollowTask,
  FollowTaskBatch,
  FollowTaskBatchItem,
  FollowTaskDetail,
  FollowTaskItem,
} from '../../../src/api/follow-task-api'
import { type Call, defineService, paged, refuse } from '#backend/server/service'
import { groupBy } from '#backend/world/groupBy'
import { maskPhone } from '#backend/world/names'
import { stamp } from '#backend/world/time'
import { batchesOf, itemsOf, progressOf, runsOf, statusOf, tasksOf, type Item, type Task } from './taskStore'
import { fieldsOf, select } from './taskTargets'

/**
 * Every caller relies on refuse not returning. The create handler inserts into the array returned
 * here, so this must stay the store's own list: a copy or a filtered array would lose new tasks.
 */
function managedTasks({ world, user, session }: Call) {
  if (!world.people.manages(user, session.estateId)) refuse('403', '暂无跟进任务管理权限')
  return tasksOf(session.estateId)
}
const requireTask = (call: Call) =>
  managedTasks(call).find(task => task.id === call.params.taskId) ?? refuse('404', '任务不存在')
/**
 * Searches the batches of all the estate's tasks, because the request carries only a batch id. A
 * batch of another estate therefore ends in the same 404 as an unknown one.
 */
const requireBatch = (call: Call) =>
  managedTasks(call)
    .flatMap(batchesOf)
    .find(batch => batch.id === call.params.batchId) ?? refuse('404', '任务批次不存在')

function baseOf(task: Task) {
  const { taskName, taskType, scheduleType, scheduleConfig, startTime, endTime } = task
  const status = statusOf(task, task.stopTime)
  return { taskName, taskType, scheduleType, scheduleConfig, startTime, endTime, status }
}

/**
 * The last batch stands for the task's current period. A task without batches gets the short row,
 * with no batch fields and no progress.
 */
function taskRow(task: Task): FollowTask {
  const row = { ...baseOf(task), taskId: task.id, objectType: task.objectType }
  const batch = batchesOf(task).at(-1)
  if (!batch) return row
  const { totalCount, completedCount, completionRate: progressRate } = progressOf(itemsOf(batch))
  const batchStatus = statusOf(batch, task.stopTime)
  return {
    ...row,
    batchId: batch.id,
    batchStatus,
    periodNo: batch.no,
    totalCount,
    completedCount,
    progressRate,
  }
}

/**
 * Holds what a consultant's own list and a manager's batch list share. The phone is left out on
 * purpose of the split: ownItem sends it whole, the batch list masks it.
 */
function itemBase({
  id,
  status,
  target,
  followMethod,
  followType,
  followCount,
  followSummary,
  completedTime,
}: Item) {
  return {
    id,
    status,
    customerName: target.name,
    followMethod,
    followType,
    followCount,
    followSummary,
    completedTime,
  }
}

/**
 * The target's id goes out twice, as objectId and under the key that fits the object type: vorId
 * for 1, clueId otherwise. For the chat id, target 7 with a phone ending in 001234 gives
 * wx_001234, while target 8 gives null.
 */
function ownItem(item: Item): FollowTaskItem {
  const { batch, target } = item
  const { objectType, taskName, followMethods } = batch.task
  return {
    ...itemBase(item),
    taskId: batch.task.id,
    batchId: batch.id,
    objectType,
    objectId: target.id,
    ...(objectType === 1 ? { vorId: target.id } : { clueId: target.id }),
    customerPhone: target.phone,
    // About every second customer has left a chat id.
    wechatId: Number(target.id) % 2 && target.phone ? `wx_${target.phone.slice(-6)}` : null,
    taskName,
    deadlineTime: batch.endTime,
    requiredFollowMethods: followMethods,
  }
}

function namedRule({ objectType, estateId }: Task, rule: FilterRule): FilterRule {
  const field = fieldsOf(objectType, estateId).find(one => one.fieldKey === rule.fieldKey)
  // An option with children is replaced by them, so a rule's value is matched against the leaves
  // and not against the parent.
  const options = (field?.options ?? []).flatMap(option => option.children ?? [option])
  // The match is strict about type: a value '3' does not find an option whose value is the number
  // 3 and is shown as its own text. A rule without values keeps valueNames undefined.
  const valueNames = rule.values?.map(
    value => options.find(one => one.value === value)?.name ?? String(value),
  )
  return { ...rule, fieldName: field?.fieldName, valueNames }
}

function detailOf(call: Call): FollowTaskDetail {
  const task = requireTask(call)
  const batches = batchesOf(task)
  // An unknown or absent batchId falls back to the last batch, the one taskRow shows too. With no
  // batch at all the current fields are undefined and progress is taken over an empty list.
  const batch = batches.find(({ id }) => id === call.query.batchId) ?? batches.at(-1)
  // The next run is the first one later than now, so runsOf has to list runs from early to late; a
  // stopped task has none.
  return {
    ...baseOf(task),
    id: task.id,
    currentBatchId: batch?.id,
    currentBatchNo: batch?.no,
    currentBatchStartTime: batch?.startTime,
    currentBatchEndTime: batch?.endTime,
    currentBatchGeneratedTime: batch?.startTime,
    nextExecuteTime: task.stopTime ? null : runsOf(task).find(run => run > stamp()),
    stopTime: task.stopTime,
    filterRules: task.filterConfig.conditions.map(rule => namedRule(task, rule)),
    assignMode: task.assignMode,
    followMethods: task.followMethods,
    ...progressOf(batch ? itemsOf(batch) : []),
  }
}

/**
 * A missing or empty list means no restriction, so an untouched filter lets each task through.
 */
const allows = (list: unknown[] | undefined, value: unknown) => !list?.length || list.includes(value)

export default defineService({
  'POST /follow/follow-task/app/mine-page': ({ body, user, session }) => {
    const keyword = body.keyword ?? ''
    // An id or status left out of the body is replaced by the row's own, which makes the
    // comparison true. The userId test is what limits the list to the caller. Sorting is stable,
    // so items of equal status keep their task and batch order.
    const items = tasksOf(session.estateId)
      .filter(task => (body.taskId ?? task.id) === task.id)
      .flatMap(batchesOf)
      .filter(batch => (body.batchId ?? batch.id) === batch.id)
      .flatMap(itemsOf)
      .filter(item => item.userId === user.id && (body.status ?? item.status) === item.status)
      .filter(({ target, batch }) =>
        [target.name, target.phone, batch.task.taskName].some(text => text.includes(keyword)),
      )
      .sort((a, b) => a.status - b.status)
    return paged(items.map(ownItem), body)
  },
  'POST /follow/follow-task/app/project-page': call => {
    const { taskName = '', creatorName = '', taskTypes, statuses } = call.body
    const tasks = managedTasks(call)
      .filter(task => task.taskName.includes(taskName) && task.creatorName.includes(creatorName))
      .filter(task => allows(taskTypes, task.taskType) && allows(statuses, statusOf(task, task.stopTime)))
    // Paging comes before taskRow, so batches and progress are worked out just for the rows on the
    // page.
    const page = paged(tasks, call.body)
    return { ...page, content: page.content.map(taskRow) }
  },
  'GET /follow/follow-task/app/task/:taskId': detailOf,
  'POST /follow/follow-task/batch/:batchId/items': call => {
    const rows = itemsOf(requireBatch(call)).map((item): FollowTaskBatchItem => ({
      ...itemBase(item),
      avatar: item.target.avatar,
      gender: item.target.gender,
      customerPhone: maskPhone(item.target.phone),
      assigneeName: call.world.people.find(item.userId)?.name,
    }))
    return paged(rows, call.body)
  },
  'POST /follow/follow-task/:taskId/batches/page': call => {
    // reverse works in place and puts the last batch first. It counts on batchesOf giving a fresh
    // array; on a shared one, at(-1) elsewhere would then pick the first batch.
    const page = paged(batchesOf(requireTask(call)).reverse(), call.body)
    const content = page.content.map((batch): FollowTaskBatch => ({
      id: batch.id,
      batchNo: batch.no,
      batchStartTime: batch.startTime,
      batchEndTime: batch.endTime,
      status: statusOf(batch, batch.task.stopTime),
      ...progressOf(itemsOf(batch)),
    }))
    return { ...page, content }
  },
  'GET /follow/follow-task/batch/:batchId/assignee-statistics': call =>
    [...groupBy(itemsOf(requireBatch(call)), item => item.userId)].map(([userId, items]) => {
      const { completionRate: rate, completedCount, totalCount } = progressOf(items)
      return { name: call.world.people.find(userId)?.name, rate, completedCount, totalCount }
    }),

  'POST /follow/follow-task/filter-metadata': ({ body, session }) => ({
    fields: fieldsOf(body.objectType, session.estateId),
  }),
  'GET /follow/follow-task/assignable-users': ({ world: { people }, session }) =>
    people.consultants(session.estateId).map((one): AssignableUserRow => ({
      userId: one.id,
      userName: one.name,
      teamName: people.teamIn(one, session.estateId)?.name,
      avatarFileId: one.avatar,
    })),
  'POST /follow/follow-task/v2/estimate': (call): EstimateAnswer => {
    // Called for its permission check alone; the list is not used.
    managedTasks(call)
    const { assigned, ...counts } = select(call.body, call.session.estateId)
    const distributionPreview = [...groupBy(assigned, one => one.userId)].map(([userId, own]) => ({
      userName: call.world.people.find(userId)?.name,
      count: own.length,
    }))
    return { ...counts, executableCount: assigned.length, distributionPreview }
  },
  'POST /follow/follow-task/v2/create': call => {
    const { body, user, session } = call
    const tasks = managedTasks(call)
    // A repeated submission with the same token ends quietly as a success. This must come before
    // the name check, which would otherwise refuse the retry because the first attempt took the
    // name.
    if (body.clientToken && tasks.some(task => task.clientToken === body.clientToken)) return
    if (!body.taskName?.trim()) refuse('400', '请输入任务名称')
    // The times are compared as text. Equal times are refused, and so is a missing end, because a
    // comparison with undefined is false.
    if (!body.startTime || !(body.startTime < body.endTime)) refuse('400', '任务时间不正确')
    if (!body.followMethods?.length) refuse('400', '请选择跟进方式')
    if (tasks.some(task => task.taskName === body.taskName)) refuse('400', '任务名称已存在')
    // Estate 1101 with 3 tasks gives 1101103. The number follows the list's length, so ids stay
    // distinct only while tasks are not removed.
    const id = `${session.estateId}${100 + tasks.length}`
    // The body is spread first so that it cannot override the id, estate or creator set here.
    tasks.unshift({ ...body, id, estateId: session.estateId, creatorName: user.name })
  },
})
