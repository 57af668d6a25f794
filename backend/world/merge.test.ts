// @vitest-environment node
import { expect, it } from 'vitest'
import { world } from '.'
import { changes } from './changes'
import { comments } from './comments'
import type { Customer } from './customers'
import { memos } from './memos'
import { sops } from './sops'
import { stamp } from './time'

const { customers, follows, reviews, sales } = world
const estateId = '1103'
let phone = 13700000100
/**
 * `facts` come last and can replace a default, as the consultant of customer 4 does below.
 */
const add = (name: string, facts: Partial<Customer> = {}) =>
  customers.add(estateId, { name, phone: String(++phone), consultantId: '9001', ...facts })
/**
 * The type must not exceed 23, because `follows.write` drops higher ones and the app's list would
 * stay empty.
 */
const note = (content: string) => ({ userId: '9001', followType: 22, time: stamp(), content, images: [] })

// Both customers get the same kinds of records, marked 1 for the remaining and 2 for the deleted
// one, so a failing list shows whose record was lost.
it('moves every kind of record to the remaining customer', () => {
  const [kept, deleted] = [add('方圆'), add('方远')]
  for (const [index, customer] of [kept, deleted].entries()) {
    const text = `${index + 1}`
    sales.opportunities.addFollowUp(sales.opportunities.of(customer), note(text))
    comments.add(customer, { userId: '9002', text, targetId: '', targetName: '' })
    changes.add(customer, 'customer-edit', text)
    memos.save(customer, text, '')
    sops.add(customer.vorId)
    world.visits.add(customer, { startTime: `2025-03-0${index + 1} 10:00:00` })
  }
  world.recordings.add({
    kind: 'follow',
    estateId,
    userId: '9001',
    vorId: deleted.vorId,
    startTime: stamp(),
  })
  const [review] = reviews.ofCustomer(deleted)
  // The id carries the digits of the deleted customer's `vorId`, and `follows.find` looks under
  // that customer, so it works after the merge only if the deleted one keeps an entry.
  const followId = follows.ofCustomer(deleted).at(-1)!.id
  const house = sales.houses
    .ofEstate(estateId)
    .find(one => one.building.pushed && sales.deals.saleStatusOf(one) === 2)!
  const terms = { buyers: [deleted], house, consultantId: '9001', amount: 1, discountIds: [], planId: '' }
  // Only the deleted customer buys, so the remaining one can get the deal checked below only
  // through the merge.
  sales.deals.approve(sales.deals.apply({ kind: 50, ...terms })!)

  // The first argument is merged away, the second remains.
  customers.merge(deleted, kept)

  const opportunity = sales.opportunities.of(kept)
  const texts = {
    'sales follow-ups': opportunity.followUps.map(({ content }) => content),
    'app follow-ups': follows.ofCustomer(kept).flatMap(follow => follow.note?.content ?? []),
    comments: comments.ofCustomer(kept).map(({ text }) => text),
    changes: changes.ofCustomer(kept).flatMap(({ tagDesc }) => (tagDesc.length === 1 ? tagDesc : [])),
    memo: memos.of(kept)!.memo.split('\n'),
  }
  // Sorted, since the order within a list isn't tested here; `kind` names the list that fails.
  for (const [kind, list] of Object.entries(texts)) expect(list.sort(), kind).toEqual(['1', '2'])
  expect(sops.ofCustomer(kept.vorId)).toHaveLength(2)
  expect(reviews.ofCustomer(kept)).toHaveLength(2)
  expect(reviews.find(review.eventRecordId)?.vorId).toBe(kept.vorId)
  expect(follows.find(followId)?.vorId).toBe(kept.vorId)
  expect(world.recordings.ofEstate(estateId).filter(({ vorId }) => vorId === deleted.vorId)).toEqual([])
  // `toMatchObject` also compares the length of an array, so a second deal would fail.
  expect(sales.deals.ofCustomer(kept)).toMatchObject([{ house: { id: house.id } }])
  expect([kept.dealStatus, kept.subscribeTime]).toEqual([2, deleted.subscribeTime])
  const visitors = sales.deskVisits.ofEstate(estateId).map(({ customer }) => customer)
  // Compared by identity: both desk visits must point to the remaining record itself.
  expect([kept, deleted].map(one => visitors.filter(visitor => visitor === one).length)).toEqual([2, 0])
})

// The pairs are indexes into `people`: 0 is the master, 1 and 2 follow, 3 is outside with the same
// consultant, 4 outside with another. The last column names the expected group, master first:
// merging 1 into 3 puts 3 in the place of 1, which gives 0, 3, 2. An empty list means that no
// group is left.
it.each([
  ['the master', [0, 3], ['3', '1', '2']],
  ['a follower', [1, 3], ['0', '3', '2']],
  ['the master into a follower', [0, 1], ['1', '2']],
  ['the master into somebody with another consultant', [0, 4], []],
])('keeps a group of joint buyers whole when %s is merged', (_, [from, into], left) => {
  const people = ['0', '1', '2', '3', '4'].map(name =>
    add(name, { consultantId: name === '4' ? '9011' : '9001' }),
  )
  sales.jointGroups.join(people[0], [people[1], people[2]])
  customers.merge(people[from], people[into])
  // Asks each person, since the master may have changed or the group may be gone.
  const group = people.map(sales.jointGroups.of).find(Boolean)
  expect(group ? [group.master, ...group.followers].map(({ name }) => name) : []).toEqual(left)
  expect(sales.jointGroups.of(people[from])).toBeUndefined()
})
