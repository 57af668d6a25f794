/*
 * Holds one map per project in which each member of a group leads to the same group object. The
 * map is filled on first use from sample customers and sketches, then changed by join, leave and
 * the merge handler. Membership is looked up in the map but listed from the group itself, so a
 * change has to reach both.
 */
import { type Customer, customers } from '../customers'
import { jointSketches } from '../visitSketches'
import { makeId, perEstate } from './perEstate'

/** Customers who buy together. They always have the same consultant. */
export interface JointGroup {
  id: string
  master: Customer
  followers: Customer[]
}

/**
 * Shared by all projects and never lowered, so the number of an ended group is not used again.
 */
let newest = 0
const byMember = perEstate(estateId => {
  const groups = new Map<Customer, JointGroup>()
  const free = customers.usual(estateId).filter(one => one.valid && one.consultantId && !one.dealStatus)
  for (let at = 24; at < free.length; at += 40) {
    const master = free[at]
    // The slice stops before the next master, so nobody lands in two of these groups. Position 24
    // allows three followers, 64 and 104 one each.
    const followers = free
      .slice(at + 1, at + 40)
      .filter(one => one.consultantId === master.consultantId)
      .slice(0, at % 3 ? 1 : 3)
    if (!followers.length) continue
    const group = { id: makeId(55, estateId, ++newest), master, followers }
    for (const member of [master, ...followers]) groups.set(member, group)
  }
  const all = customers.ofEstate(estateId)
  for (const follower of all.filter(one => jointSketches.has(one.vorId))) {
    const master = all.find(one => one.name === jointSketches.get(follower.vorId))!
    const group = { id: makeId(55, estateId, ++newest), master, followers: [follower] }
    for (const member of [master, follower]) groups.set(member, group)
  }
  return groups
})

const of = (customer: Customer) => byMember(customer.estateId).get(customer)

export const jointGroups = {
  of,
  ofEstate: (estateId: string) => [...new Set(byMember(estateId).values())],
  /** The customer's whole group, or the customer alone. */
  membersWith(customer: Customer) {
    const group = of(customer)
    return group ? [group.master, ...group.followers] : [customer]
  },
  join(master: Customer, followers: Customer[]) {
    const group = of(master) ?? { id: makeId(55, master.estateId, ++newest), master, followers: [] }
    // Someone who already belongs to a group is skipped, not moved. If the given master is a
    // follower elsewhere, that group's own master stays in charge.
    group.followers.push(...followers.filter(one => one !== group.master && !of(one)))
    for (const member of [group.master, ...group.followers]) byMember(master.estateId).set(member, group)
    return group
  },
  /** The group ends when its master or its last follower leaves. */
  leave(customer: Customer) {
    const group = of(customer)
    if (!group) return
    const ends = customer === group.master || group.followers.length === 1
    for (const member of ends ? [group.master, ...group.followers] : [customer])
      byMember(customer.estateId).delete(member)
    group.followers = group.followers.filter(one => one !== customer)
  },
}

customers.onMerge((from, into) => {
  const group = of(from)
  if (!group) return
  // The surviving customer's own group wins; without one, it inherits this group only if the
  // consultant is the same.
  const groupAfter = of(into) ?? (into.consultantId === from.consultantId ? group : undefined)
  if (groupAfter !== group) return jointGroups.leave(from)
  const members = [group.master, ...group.followers].map(one => (one === from ? into : one))
  // If both were members, the set drops the repeat and keeps the earlier place, so a merged master
  // stays master. A pair merged into one person has no followers left, and the group ends.
  const [master, ...followers] = new Set(members)
  Object.assign(group, { master, followers })
  byMember(from.estateId).delete(from)
  if (followers.length) byMember(from.estateId).set(into, group)
  else byMember(from.estateId).delete(into)
})
