/*
 * Builds a markdown sketch of a customer from the description, the last summarised talk and the
 * filled profile fields, and starts or reports the analyses of two kinds, 'focus' and 'point'.
 * Reads go through requireCustomer and sketchOf, while every route that starts or regenerates
 * something passes analysable first. The progress of an analysis is kept in points. The set
 * failedTasks is shared by the two overview task routes: the status route reads it and the manual
 * trigger clears from it.
 */
import type { CustomerSketch } from '../../../src/api/customerSketchApi'
import { authorityOf } from '#backend/records/customerRecords'
import { type Call, defineService, refuse } from '#backend/server/service'
import { world } from '#backend/world'
import type { Customer } from '#backend/world/customers'
import { points, type PointKind } from '#backend/world/points'
import { requireCustomer } from './customers'

/** The AI's written overview of a customer, and the analyses behind it. */

const talksOf = ({ vorId }: Customer) =>
  world.visits
    .ofCustomer(vorId)
    .flatMap(visit => world.recordings.ofVisit(visit.id))
    .flatMap(({ talk }) => (talk ? world.talks.get(talk) : []))
    .filter(({ summary }) => summary)

/**
 * Uses the last talk in visit order that has a summary. A customer without one gets an empty
 * object, so callers must expect both texts to be absent.
 */
function sketchOf(customer: Customer): CustomerSketch {
  const talk = talksOf(customer).at(-1)
  if (!talk) return {}
  const fields = world.customers.profileFields(customer.estateId).filter(({ code }) => customer.profile[code])
  // Both texts share this layout and differ only in how a profile value is marked, so their
  // wording can't drift apart. An empty description or an empty field list is dropped and leaves
  // no blank paragraph.
  const write = (mark: (value: string, fieldId: string) => string) =>
    [
      customer.describe,
      `**最近一次沟通：**${talk.summary}`,
      fields
        .map(({ name, code, fieldId }) => `- ${name}：${mark(customer.profile[code], fieldId)}`)
        .join('\n'),
    ]
      .filter(Boolean)
      .join('\n\n')
  return {
    sketch: write(value => value),
    highlightingSketch: write(
      (value, fieldId) =>
        `<span md-click dataset="{&quot;fieldId&quot;:&quot;${fieldId}&quot;}">${value}</span>`,
    ),
  }
}

/**
 * Checks access first, then the edit right, then that a summarised talk exists, and hands back the
 * customer so that callers can chain on it.
 */
function analysable(call: Call, vorId: unknown) {
  const customer = requireCustomer(call, vorId)
  if (authorityOf(call, customer) !== 'EDIT') refuse('403', '您没有编辑该客户的权限')
  if (!talksOf(customer).length) refuse('400', '该客户暂无可分析的录音')
  return customer
}

/**
 * Accepts 3 as number or text. Anything else, a missing type included, counts as 'focus'.
 */
const kindOf = (type: unknown): PointKind => (Number(type) === 3 ? 'point' : 'focus')
const readSketch = (call: Call) => sketchOf(requireCustomer(call, call.query.vorId))

/** The resistance analysis of this sample customer fails until somebody starts it again. */
const failedTasks = new Set(['10100003 point'])

export default defineService({
  'GET /customer/customer/sketch': readSketch,
  'GET /panke/panke/new/sop/two/stage/sketch': readSketch,
  'POST /customer/customer/sketch/regenerate': call => sketchOf(analysable(call, call.body.vorId)),
  'GET /customer/customer/sketch/status': call => {
    const { vorId, type } = call.query
    // A type of 1, or one that isn't a number, answers 0 before the customer is even looked up.
    return Number(type) > 1 && points.isMaking(requireCustomer(call, vorId), kindOf(type)) ? 1 : 0
  },
  'POST /customer/customer/sketch/create': call => void analysable(call, call.body.customerId),
  'POST /panke/panke/new/sop/two/stage/sketch/create': call =>
    void analysable(call, world.customers.byAivoice(call.body.customerId)?.vorId),
  'POST /customer/customer/focus/create': call =>
    points.make(analysable(call, call.body.customerId), 'focus'),
  'POST /customer/customer/resistance/create': call =>
    points.make(analysable(call, call.body.customerId), 'point'),

  'GET /customer/customer/overview/task/status': call => {
    const customer = requireCustomer(call, call.query.vorId)
    const kind = kindOf(call.query.analysisType)
    // A recorded failure wins over the state in points, so -1 is reported until the manual trigger
    // removes the entry.
    if (failedTasks.has(`${customer.vorId} ${kind}`)) return { status: -1 }
    return { status: points.isMaking(customer, kind) ? 1 : 2 }
  },
  'POST /customer/customer/overview/task/manual-trigger': call => {
    const customer = analysable(call, call.body.vorId)
    const kind = kindOf(call.body.analysisType)
    // The key must be built exactly as in the status route, customer id, space, kind, or the
    // failure would stay.
    failedTasks.delete(`${customer.vorId} ${kind}`)
    points.make(customer, kind)
  },
})
