/** Follow-up tasks and their batches. An item is done once its customer was followed up within the batch. */
import type { CreateTaskBody, FollowResult } from '../../../src/api/follow-task-api'
import { keep } from '#backend/server/kept'
import { world } from '#backend/world'
import { clues } from '#backend/world/clues'
import { day, msOf, stamp } from '#backend/world/time'
import { select, type Target } from './taskTargets'

/**
 * Times are stamps compared as text, so they must keep one fixed format. stopTime is set just for
 * a task that was stopped.
 */
export interface Task extends CreateTaskBody {
  id: string
  estateId: string
  creatorName: string
  stopTime?: string
}
/**
 * One run of a task. The id is the task's id plus the run number in four digits, such as 0003, so
 * it stays the same each time the batches are derived, and the selections can be kept under it.
 */
export interface Batch {
  id: string
  no: number
  task: Task
  startTime: string
  endTime: string
}
/**
 * One customer or clue within a batch. Status 1 is done, 2 over and 3 stopped without a contact,
 * and 0 still open. The FollowResult fields are filled in just for a done item.
 */
export interface Item extends FollowResult {
  id: string
  batch: Batch
  target: Target
  userId: string
  status: number
}

/**
 * The position is the numeric method of a contact, so 0 is phone and 2 is wechat_chat. Reordering
 * the list would change which contacts count.
 */
const methodCodes = ['phone', 'sms', 'wechat_chat', 'wechat_call', 'qywx_chat', 'qywx_call']
const byEstate = keep('follow tasks', () => new Map<string, Task[]>())
/** A batch keeps the customers that it selected when it was first asked for. */
const selections = keep('follow task batches', () => new Map<string, { target: Target; userId: string }[]>())

/**
 * Dates are relative to today, so that the samples include running, coming, ended and stopped
 * tasks whenever they are made.
 */
function samples(estateId: string): Task[] {
  const at = (days: number, clock: string) => `${stamp(Date.now() + days * day).slice(0, 10)} ${clock}:00`
  const creatorName =
    world.people.ofEstate(estateId).find(one => world.people.manages(one, estateId))?.name ?? ''
  const rule = (fieldKey: string, operator: string, ...values: string[]) => ({ fieldKey, operator, values })
  // The extra fields are spread last and replace the defaults, which describe a one-off task for
  // customers.
  const sample = (taskName: string, from: number, to: number, more: Partial<Task>) => ({
    taskName,
    startTime: at(from, '00:00'),
    endTime: at(to, '20:00'),
    taskType: 1,
    objectType: 1,
    scheduleType: null,
    scheduleConfig: null,
    followMethods: methodCodes.slice(0, 4),
    filterConfig: { conditions: [rule('intentLevel', 'eq', 'A', 'B'), rule('stage', 'eq', '未成交')] },
    assignMode: 1,
    assignConfig: { participatingUserIds: [], unownedAssignUserIds: [], departedAssignUserIds: [] },
    ...more,
  })
  const recent = { conditions: [rule('lastVisitTime', 'after', at(-45, '00:00').slice(0, 10))] }
  const [opening, showing, offer, survey] = estateId.startsWith('12')
    ? ['高意向顾客复诊邀约', '皮肤检测开放日通知', '特惠项目告知', '护理套餐意向摸底']
    : ['高意向客户开盘邀约', '样板间开放日通知', '特价房源告知', '车位认购意向摸底']
  // Every Monday at nine; weekdays count from 1 for Monday to 7 for Sunday, as runsOf expects.
  const weekly = { weekdays: [1], monthDays: [], time: '09:00:00' }
  return [
    sample(opening, -12, 5, {}),
    sample('近期到访客户每周回访', -40, 60, {
      taskType: 2,
      scheduleType: 2,
      scheduleConfig: weekly,
      filterConfig: recent,
    }),
    sample('新线索首次联系', -20, 3, { objectType: 2, filterConfig: { conditions: [] } }),
    sample(showing, 4, 9, { followMethods: ['sms', 'wechat_chat'] }),
    sample(offer, -35, -20, { filterConfig: recent }),
    sample(survey, -30, 10, { stopTime: at(-16, '17:30') }),
  ].map((task, index) => ({
    ...task,
    id: `${estateId}${100 - index}`,
    estateId,
    creatorName,
    clientToken: '',
  }))
}

/**
 * Fills an estate on first request and returns the stored array itself, so changes made to it are
 * seen by later callers.
 */
export function tasksOf(estateId: string) {
  if (!byEstate.has(estateId)) byEstate.set(estateId, samples(estateId))
  return byEstate.get(estateId)!
}

/**
 * Gives 0 before the start, 1 while running, 2 when over and 3 when stopped. The stop time has to
 * be passed in, even for a task that carries one.
 */
export function statusOf({ startTime, endTime }: Task | Batch, stopTime?: string) {
  // A stop after the end changes nothing, so a batch that was already over when its task was
  // stopped stays 2.
  if (stopTime && stopTime < endTime) return 3
  return stamp() < startTime ? 0 : stamp() > endTime ? 2 : 1
}

/** The times at which the task runs, up to and including the first one that lies ahead. */
export function runsOf({ taskType, scheduleType, scheduleConfig, startTime, endTime }: Task): string[] {
  if (taskType === 1) return [startTime]
  // The run that still lies ahead is kept on purpose: batchesOf needs it as the end of the current
  // batch, and then drops the batch that it would start.
  const runs: string[] = []
  // While there are no runs the comparison with undefined is false, so the loop goes on. It stops
  // once the last run is in the future, or at the break when the end of the task is passed.
  for (const date = new Date(msOf(startTime)); !(runs.at(-1)! > stamp()); date.setDate(date.getDate() + 1)) {
    const run = `${stamp(date).slice(0, 10)} ${scheduleConfig?.time}`
    if (run > endTime) break
    // Type 1 runs daily; otherwise a matching weekday or day of the month is enough. getDay gives
    // 0 for Sunday, which becomes 7.
    const isRunDay =
      scheduleType === 1 ||
      scheduleConfig?.weekdays?.includes(date.getDay() || 7) ||
      scheduleConfig?.monthDays?.includes(date.getDate())
    // On the first day the clock time may fall before the task starts: a task starting at 10:00
    // with runs at 09:00 has its first run on a later day.
    if (isRunDay && run >= startTime) runs.push(run)
  }
  return runs
}

/** The batches that have begun, oldest first; each ends with the next run. */
export const batchesOf = (task: Task): Batch[] =>
  runsOf(task)
    .map((startTime, index, runs) => ({
      id: `${task.id}${String(index + 1).padStart(4, '0')}`,
      no: index + 1,
      task,
      startTime,
      endTime: runs[index + 1] ?? task.endTime,
    }))
    .filter(batch => batch.startTime <= (task.stopTime ?? stamp()))

/**
 * Brings customers and clues to one shape for resultOf. A customer has a list of follow-ups, while
 * a clue holds just its last contact and so yields one at most.
 */
function contactsOf({ objectType, estateId }: Task, { id }: Target) {
  if (objectType === 1) {
    const customer = world.customers.find(id)
    return customer ? world.follows.ofCustomer(customer) : []
  }
  const clue = clues.ofEstate(estateId).find(one => one.id === id)
  if (!clue?.followCount) return []
  const {
    followMethod = 0,
    followType: type,
    lastFollowTime: time,
    duration = 0,
    messagesNumber: count,
  } = clue
  return [{ method: followMethod, type, time, connected: clue.connectedState, duration, count }]
}

function resultOf(batch: Batch, target: Target): FollowResult | undefined {
  const { task, startTime } = batch
  const end = task.stopTime ?? batch.endTime
  // Both ends of the period count, and the contact's method must be one that the task allows.
  const valid = contactsOf(task, target).filter(
    ({ time, method }) =>
      time >= startTime && time <= end && task.followMethods.includes(methodCodes[method]),
  )
  // The first valid contact in list order supplies the method, type and time, while followCount
  // covers all of them. Without one the result is undefined and the item is not done.
  const [first] = valid
  if (!first) return
  // Durations are in milliseconds and rounded up, so 61,000 gives 2 minutes. A message count, if
  // there is one, takes precedence over this text below.
  const callSummary = first.duration
    ? `通话${Math.ceil(first.duration / 60_000)}分钟`
    : first.connected
      ? '未知'
      : '未接通'
  return {
    followMethod: methodCodes[first.method],
    followType: first.type,
    followCount: valid.length,
    followSummary: first.count ? `${first.count}条消息` : callSummary,
    completedTime: first.time,
  }
}

export function itemsOf(batch: Batch): Item[] {
  if (!selections.has(batch.id)) selections.set(batch.id, select(batch.task, batch.task.estateId).assigned)
  const batchStatus = statusOf(batch, batch.task.stopTime)
  return selections.get(batch.id)!.map(({ target: selected, userId }) => {
    // The selection stays; the customer's name and number may have changed since.
    const customer = batch.task.objectType === 1 ? world.customers.find(selected.id) : undefined
    // Clues, and customers that are no longer found, keep the details stored with the selection.
    const { name, phone, gender, avatar } = customer ?? selected
    const target = { ...selected, name, phone, gender, avatar }
    const result = resultOf(batch, target)
    // A contact makes the item done even if the batch is over or stopped. A running batch has
    // status 1, which would read as done here, so it is turned into 0.
    const status = result ? 1 : batchStatus > 1 ? batchStatus : 0
    return { id: `${batch.id}-${target.id}`, batch, target, userId, status, ...result }
  })
}

export function progressOf(items: Item[]) {
  const completedCount = items.filter(item => item.status === 1).length
  // The rate is a percentage with one decimal: 1 of 3 gives 333 after rounding and then 33.3. An
  // empty batch gives 0.
  return {
    totalCount: items.length,
    completedCount,
    uncompletedCount: items.length - completedCount,
    completionRate: Math.round((completedCount / (items.length || 1)) * 1000) / 10,
  }
}

// Kept selections refer to customers by id, so a merge has to be carried into them, or the items
// would go on pointing at the merged id.
world.customers.onMerge((from, into) => {
  for (const [batchId, rows] of selections) {
    // If the remaining customer is already in the batch, the merged one's row is dropped to avoid
    // a duplicate: A merged into B turns [A, B] into [B], and [A, C] into [B, C]. A rewritten row
    // keeps its assigned user.
    const isListed = rows.some(({ target }) => target.id === into.vorId)
    const left = isListed ? rows.filter(({ target }) => target.id !== from.vorId) : rows
    const { vorId: id, name, phone, gender, avatar } = into
    // Replacing the value of an existing key during the loop is fine, as a Map does not visit it
    // again.
    selections.set(
      batchId,
      left.map(row =>
        row.target.id === from.vorId
          ? { ...row, target: { ...row.target, id, name, phone, gender, avatar } }
          : row,
      ),
    )
  }
})
