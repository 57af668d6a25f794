import { customers, type Customer } from './customers'
import { chance } from './random'
import { visits, type Visit } from './visits'
import { answerSketches } from './visitSketches'

/** What the consultant writes down after a visit: one record each, under the visit's number. */
export interface Review {
  eventRecordId: string
  vorId: string
  visitId: string
  /** 0: something is missing. */
  status: 0 | 1
  /** Why it needs no completion. */
  remark: string
  /** Answers by field. */
  fields: Record<string, { value: string; valueId: string; isChanged?: boolean; oldValue?: string }>
}

const all = new Map<string, Review>()

function ofVisit(visit: Visit): Review {
  const eventRecordId = `3${visit.id.slice(1)}`
  const review: Review = all.get(eventRecordId) ?? {
    eventRecordId,
    vorId: visit.vorId,
    visitId: visit.id,
    status: !visit.isLive && chance(Number(visit.id)).is(0.6) ? 1 : 0,
    remark: '',
    fields: answerSketches.get(visit.id) ?? {},
  }
  all.set(eventRecordId, review)
  // A visit can become special, and normal again, after it was first reviewed.
  if (visit.special && !review.remark)
    Object.assign(review, { status: 1, remark: visit.specialReason || '特殊来访，无需盘客' })
  else if (!visit.special && review.remark)
    Object.assign(review, { status: Object.keys(review.fields).length ? 1 : 0, remark: '' })
  return review
}

export const reviews = {
  /** The newest first. */
  ofCustomer: (customer: Customer) =>
    visits
      .ofCustomer(customer.vorId)
      .filter(visit => visit.state !== 'IN_SERVICE')
      .map(ofVisit)
      .reverse(),
  find(eventRecordId: unknown): Review | undefined {
    const visit = visits.find(`6${String(eventRecordId ?? '').slice(1)}`)
    return visit && customers.find(visit.vorId) ? ofVisit(visit) : undefined
  },
}

customers.onMerge((from, into) => {
  for (const review of all.values()) if (review.vorId === from.vorId) review.vorId = into.vorId
})
