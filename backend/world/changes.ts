/*
 * Keeps a history of changes per customer in memory. The first request for a customer invents a
 * plausible past from the profile as it stands then; later additions go on top of that same list.
 * Merging two customers joins their histories under the remaining one.
 */
import { people } from './people'
import { type Customer, customers } from './customers'
import { sourceOf } from './portrait'
import { profileFields } from './profile'
import { day, later, stamp } from './time'

/** A change of what is known of a customer. */
export interface Change {
  id: string
  /** The product that made it. */
  trace: string
  /** Not read yet. */
  new: boolean
  createTime: string
  tagDesc: string
}

const byCustomer = new Map<string, Change[]>()
let newest = 0

/** Makes one change per known field, spread over the time since the customer came. */
function draw(customer: Customer): Change[] {
  const known = profileFields(customer.estateId).filter(({ code }) => customer.profile[code])
  const owner = people.find(customer.consultantId)?.name ?? '系统'
  const rows = known.map(({ name, code }) => {
    const trace = sourceOf(customer, code, customer.profile[code]) ?? 'customer-edit'
    const by = trace === 'customer-edit' ? `${owner}修改了` : ''
    return { trace, tagDesc: `${by}【${name}】：${customer.profile[code]}` }
  })
  const created = { trace: 'visit', tagDesc: `${owner}登记了客户 ${customer.name}` }
  // With three known fields and a customer created 8 hours ago, the step is 2 hours: registration
  // at 0, the fields at 2, 4 and 6. Dividing by one more than the fields keeps the last before
  // now.
  const step = Math.max(0, Date.now() - Date.parse(customer.createTime.replace(' ', 'T'))) / (rows.length + 1)
  return [created, ...rows]
    .map((row, index) => {
      const createTime = later(customer.createTime, step * index)
      // Ids are given before the reversal, so later changes have higher ones.
      return { ...row, id: String(++newest), createTime, new: createTime > stamp(Date.now() - day) }
    })
    .reverse()
}

export const changes = {
  /** Newest first. */
  ofCustomer(customer: Customer): Change[] {
    if (!byCustomer.has(customer.vorId)) byCustomer.set(customer.vorId, draw(customer))
    return byCustomer.get(customer.vorId)!
  },
  add: (customer: Customer, trace: string, tagDesc: string) =>
    changes
      .ofCustomer(customer)
      .unshift({ id: String(++newest), trace, new: true, createTime: stamp(), tagDesc }),
}

customers.onMerge((from, into) => {
  // Both histories are read before anything is deleted, which also draws one that nobody has asked
  // for yet.
  const list = [...changes.ofCustomer(into), ...changes.ofCustomer(from)]
  byCustomer.delete(from.vorId)
  byCustomer.set(
    into.vorId,
    list.sort((a, b) => b.createTime.localeCompare(a.createTime)),
  )
})
