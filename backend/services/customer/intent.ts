import type { IntentRecord } from '../../../src/qvapp-customer/intent/api'
import { type Call, defineService, refuse } from '#backend/server/service'
import { changes } from '#backend/world/changes'
import { type Customer, openTodos } from '#backend/world/customers'
import { people } from '#backend/world/people'
import { later, stamp } from '#backend/world/time'
import { visits } from '#backend/world/visits'
import { requireCustomer, requireEditable } from './customers'

/**
 * Records run from newest to oldest. An empty pendingId means that no suggestion awaits an answer.
 */
interface Intent {
  pendingId: string
  pendingReason: string
  records: IntentRecord[]
  /** The last visit that the AI has judged. */
  judged: string
  /** The customer's grade after the newest record. */
  level: string
}

const intents = new Map<string, Intent>()
const todoCode = 'customer_intent_pending_confirm'
const reasons: Record<string, string> = {
  A: '本次接待中客户主动询问定金与付款节奏，并约定带家人复看，购买意愿明确。',
  B: '客户对户型与学区认可度高，但仍在对比竞品，预算需要再确认。',
  C: '客户以了解市场为主，暂无明确的购房时间。',
}
/**
 * Grades without a text of their own, such as D and E, share the fallback.
 */
const reasonOf = (level: string) => reasons[level] ?? '接待时长较短，未获取到有效的购房需求。'

/**
 * Ends a pending suggestion, whatever the outcome. The customer must already have the new grade,
 * because it is copied here as the level to compare with later.
 */
function closeTodo(customer: Customer, intent: Intent) {
  for (const todo of customer.todos) if (todo.linkCode === todoCode) todo.status = 1
  Object.assign(intent, { pendingId: '', pendingReason: '', level: customer.intentLevel })
  for (const judged of intent.records)
    if (judged.eventType === 'AI_PENDING_CONFIRM') judged.eventType = 'AI_JUDGE'
}

/** Visitor orders and the sales module set the grade on the customer itself. */
function noteChangedLevel(customer: Customer, intent: Intent) {
  // A difference from the remembered level means that other code changed the grade since the last
  // look.
  if (customer.intentLevel === intent.level) return
  intent.records.unshift({
    id: `${customer.vorId}${intent.records.length}`,
    eventType: 'MANUAL_UPDATE',
    sourceType: 'MANUAL',
    sourceLabel: '',
    status: 1,
    beforeIntentLevel: intent.level,
    afterIntentLevel: customer.intentLevel,
    createTime: customer.lastEventTime,
    operatorName: people.find(customer.consultantId)?.name ?? '',
  })
  // Must follow the record above, which still needs the old level as its starting grade.
  closeTodo(customer, intent)
}

/** The AI judges again after each recorded visit. */
function judgeAnew(customer: Customer, intent: Intent) {
  const { vorId, aiIntentLevel, lastVisitTime } = customer
  const isHeard = visits.ofCustomer(vorId).at(-1)?.recordingIds.length
  // Times are compared as text, which works because later ones sort higher. A visit without a
  // recording isn't marked as judged, so it gets another chance at the next request.
  if (!isHeard || !aiIntentLevel || lastVisitTime <= intent.judged) return
  intent.judged = lastVisitTime
  intent.records.unshift({
    id: `${vorId}${intent.records.length}`,
    eventType: 'AI_JUDGE',
    sourceType: 'AI',
    sourceLabel: '',
    status: 1,
    afterAiIntentLevel: aiIntentLevel,
    createTime: stamp(),
    reason: reasonOf(aiIntentLevel),
  })
}

/**
 * The way to reach an intent: it creates one at first and otherwise catches up. A changed grade is
 * noted before a new judgement, so the judgement ends up as the newer record.
 */
function intentOf(customer: Customer): Intent {
  const known = intents.get(customer.vorId)
  if (known) {
    noteChangedLevel(customer, known)
    judgeAnew(customer, known)
    return known
  }
  const { intentLevel, aiIntentLevel, lastVisitTime, createTime, todos } = customer
  const isPending = todos.some(todo => todo.linkCode === todoCode && todo.status === 0)
  const records: IntentRecord[] = []
  // Puts each record in front, so the calls below must go from oldest to newest.
  const add = (record: Partial<IntentRecord> & Pick<IntentRecord, 'eventType' | 'createTime'>) =>
    records.unshift({
      id: `${customer.vorId}${records.length}`,
      sourceType: '',
      sourceLabel: '',
      status: 1,
      ...record,
    })
  if (intentLevel) {
    // Gives the history a first grade unlike the present one, so the manual change after it has
    // something to change: C starts from D, any other from C.
    const first = intentLevel === 'C' ? 'D' : 'C'
    add({
      eventType: 'AI_JUDGE',
      sourceType: 'AI',
      sourceLabel: 'AI',
      status: 5,
      afterAiIntentLevel: first,
      createTime,
      reason: reasonOf(first),
    })
    // Dated 3600 seconds, one hour, after the customer was created.
    add({
      eventType: 'MANUAL_UPDATE',
      sourceType: 'MANUAL',
      beforeIntentLevel: first,
      afterIntentLevel: intentLevel,
      createTime: later(createTime, 3600_000),
      reason: '电话回访后客户表示近期会再来。',
      operatorName: people.find(customer.consultantId)?.name ?? '',
    })
  }
  // Dated ten minutes after the visit, but no later than now: sorting the two times and taking the
  // first picks the earlier one.
  if (aiIntentLevel && lastVisitTime)
    add({
      eventType: isPending ? 'AI_PENDING_CONFIRM' : 'AI_JUDGE',
      sourceType: 'AI',
      afterAiIntentLevel: aiIntentLevel,
      createTime: [later(lastVisitTime, 600_000), stamp()].sort()[0],
      reason: reasonOf(aiIntentLevel),
    })
  // The last visit counts as judged from the start, or the next request would add a second record
  // for it.
  const intent = {
    pendingId: isPending ? `58${customer.vorId}` : '',
    pendingReason: isPending ? reasonOf(aiIntentLevel) : '',
    records,
    judged: lastVisitTime,
    level: intentLevel,
  }
  intents.set(customer.vorId, intent)
  return intent
}

/**
 * Sets the grade, closes the suggestion, and records and logs the change. Fields in the given
 * record override the defaults.
 */
export function settleIntent(call: Call, customer: Customer, level: string, record: Partial<IntentRecord>) {
  // Must be fetched before the grade changes: otherwise the change would look like one made
  // elsewhere and be recorded twice.
  const intent = intentOf(customer)
  const before = customer.intentLevel
  customer.intentLevel = level
  closeTodo(customer, intent)
  intent.records.unshift({
    id: String(Date.now()),
    eventType: '',
    sourceType: 'MANUAL',
    sourceLabel: '',
    status: 1,
    beforeIntentLevel: before,
    afterIntentLevel: level,
    createTime: stamp(),
    operatorName: call.user.name,
    ...record,
  })
  changes.add(customer, 'customer-edit', `${call.user.name}修改了【意向等级】：${level}`)
}

export default defineService({
  'GET /customer/customer/intent/detail': call => {
    const customer = requireCustomer(call, call.query.vorId)
    // The two fields used for catching up stay out of the answer.
    const { judged: _, level: __, ...intent } = intentOf(customer)
    return { currentIntentLevel: customer.intentLevel, aiIntentLevel: customer.aiIntentLevel, ...intent }
  },
  'POST /customer/customer/intent/accept': call => {
    const id = String(call.body.pendingId ?? '')
    // A pending id is 58 followed by the customer's id, so 581024 leads to customer 1024.
    const customer = requireEditable(call, id.slice(2))
    // The whole id is compared, so a wrong prefix or a settled suggestion is refused. The check
    // for an empty id matters because an intent without a suggestion has an empty one too.
    if (!id || intentOf(customer).pendingId !== id) refuse('400', '该建议已失效，请刷新后重试')
    settleIntent(call, customer, customer.aiIntentLevel, {
      eventType: 'MANUAL_ACCEPT',
      sourceLabel: 'AI建议已采纳',
    })
  },
  'POST /customer/customer/intent/manual-update': call => {
    const { vorId, targetIntentLevel: level, operateReason: reason } = call.body
    const customer = requireEditable(call, vorId)
    // The pattern also turns away a missing grade, since it would be tested as the text undefined.
    if (!/^[A-E]$/.test(level)) refuse('400', '该等级已停用，请重新选择')
    if (level === customer.intentLevel) refuse('400', '等级未发生变化')
    settleIntent(call, customer, level, { eventType: 'MANUAL_UPDATE', reason })
  },
  'POST /customer/customer/intent/rejudge': call => {
    const customer = requireEditable(call, call.body.vorId)
    const intent = intentOf(customer)
    // The AI judges by what was said: without a visit, or twice on the same one, there is nothing to judge.
    if (!customer.lastVisitTime || intent.records[0]?.eventType === 'AI_REJUDGE')
      refuse('3597400', '暂无新的接待或跟进内容，AI无法重新判定。产生新的沟通后可再次发起。')
    const level = customer.aiIntentLevel || 'C'
    intent.records.unshift({
      id: String(Date.now()),
      eventType: 'AI_REJUDGE',
      sourceType: 'AI',
      sourceLabel: '',
      status: 1,
      afterAiIntentLevel: level,
      createTime: stamp(),
      reason: call.body.reason ? `结合补充说明“${call.body.reason}”：${reasonOf(level)}` : reasonOf(level),
    })
    customer.aiIntentLevel = level
    // If the AI confirms the present grade, the new record is enough and nothing needs confirming.
    if (level === customer.intentLevel) return
    Object.assign(intent, { pendingId: `58${customer.vorId}`, pendingReason: reasonOf(level) })
    if (!openTodos(customer).some(todo => todo.linkCode === todoCode))
      customer.todos.push({
        id: `59${customer.vorId}${customer.todos.length}`,
        linkCode: todoCode,
        title: '确认意向等级',
        createTime: stamp(),
        params: '{}',
        status: 0,
      })
  },
})
