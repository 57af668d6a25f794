/** A project's rich messages. They are counted and listed, not sent. */
import type {
  DepartureFollowRule,
  FollowUpSmsRecord,
  InterceptionFlowRecord,
  InterceptionTask,
  OperationType,
} from '../../../src/api/super-info-api'
import { keep } from '#backend/server/kept'
import { world } from '#backend/world'
import type { Customer } from '#backend/world/customers'
import { makePhone, maskPhone } from '#backend/world/names'
import { chance } from '#backend/world/random'
import { day, hour, later, minute, msOf, stamp } from '#backend/world/time'

/**
 * One project's state. Handlers change these arrays and the rule in place, so the object has to
 * stay the same between calls.
 */
interface Account {
  rule?: DepartureFollowRule
  messages: FollowUpSmsRecord[]
  tasks: InterceptionTask[]
}
const accounts = keep('rich messages', () => new Map<string, Account>())
export const cancelWindow = 5 * minute

export const messageTo = (
  customer: Customer,
  sendTime: string,
  sendStatus = 'SUCCESS',
): FollowUpSmsRecord => ({
  contentId: `36${customer.vorId}`,
  sendTime,
  sendStatus,
  customerName: customer.name,
  customerPhone: customer.phone,
  userName: world.people.find(customer.consultantId)?.name,
  avatar: customer.avatar,
})

/**
 * The index alone decides the status, so repeated reads agree. Index 4, 13 and 22 fail, 7 and 30
 * are unknown; 76 fits both tests and fails, as that one comes first.
 */
const statusAt = (index: number) => (index % 9 === 4 ? 'FAIL' : index % 23 === 7 ? 'UNKNOWN' : 'SUCCESS')

function sample(estateId: string): Account {
  // Messages are dated two hours after the last visit. The three-hour limit keeps every one at
  // least an hour in the past.
  const messages = world.customers
    .ofEstate(estateId)
    .filter(one => one.phone && one.lastVisitTime && ['A', 'B'].includes(one.intentLevel))
    .filter(one => msOf(one.lastVisitTime) < Date.now() - 3 * hour)
    .sort((a, b) => b.lastVisitTime.localeCompare(a.lastVisitTime))
    .map((customer, index) => messageTo(customer, later(customer.lastVisitTime, 2 * hour), statusAt(index)))
  // The newest task comes first and has the highest number, 4. All are days old, so those not
  // cancelled have already run.
  const tasks = ['滨江云著', '翡翠天际', '和光雅筑', '望湖名庭'].map((propertyName, index) => ({
    id: `37${estateId}${4 - index}`,
    propertyName,
    createTime: stamp(Date.now() - (2 + index * 11) * day - index * hour),
    sendNum: [200, 300, 100, 150][index],
    sendStatus: index === 2 ? 'CANCELLED' : 'IN_PROGRESS',
  }))
  const group = { visitStatus: '1,2', intentLevel: 'A,B', visitDuration: '' }
  return {
    rule: { followId: `38${estateId}`, hasOpen: 1, hasAutomatic: 0, ruleDetailList: [group] },
    messages,
    tasks,
  }
}

/**
 * The sample is made on the first request and then kept, so later changes to the account last.
 */
export function accountOf(estateId: string) {
  if (!accounts.has(estateId)) accounts.set(estateId, sample(estateId))
  return accounts.get(estateId)!
}

/** A task sends its messages once it can no longer be cancelled. */
export const hasRun = (task: InterceptionTask) =>
  task.sendStatus !== 'CANCELLED' && Date.now() - msOf(task.createTime!) > cancelWindow

export function flowOf(task: InterceptionTask, type?: OperationType): InterceptionFlowRecord[] {
  if (!hasRun(task)) return []
  const luck = chance(Number(task.id))
  // 92 percent of the order is sent, at most 2000: an order of 200 gives 184 rows, one of 4000
  // gives 2000.
  const sent = Array.from({ length: Math.min(2000, Math.floor(task.sendNum! * 0.92)) }, (_, index) => ({
    taskId: task.id,
    propertyName: task.propertyName,
    createTime: later(task.createTime!, cancelWindow),
    customerPhone: makePhone(luck),
    sendStatus: statusAt(index),
  }))
  // Full phone numbers leave here only for KEEP_FUNDS.
  if (type !== 'KEEP_FUNDS') return sent.map(row => ({ ...row, customerPhone: maskPhone(row.customerPhone) }))
  // Takes index 3, 20, 37 and so on among the successful rows. They are spaced 97 minutes apart,
  // latest first, and rows whose time has not come yet are dropped.
  return sent
    .filter((row, index) => row.sendStatus === 'SUCCESS' && index % 17 === 3)
    .map((row, index, all) => ({
      ...row,
      createTime: later(row.createTime, (all.length - index) * 97 * minute),
    }))
    .filter(row => row.createTime <= stamp())
}
