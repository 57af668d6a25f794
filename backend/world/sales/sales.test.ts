// @vitest-environment node
import { afterEach, describe, expect, it, vi } from 'vitest'
import { world } from '..'
import { day, dayAt, stamp } from '../time'

/**
 * The checks below share this one world, built when the import runs, and some of them change it.
 * Those that add customers or deals use projects 1201 and 1202, which the checks for 1101 and 1102
 * don't read.
 */
const { deals, deskVisits, estateClues, houses, jointGroups, opportunities, reports } = world.sales
/**
 * The comparator turns values into numbers, because the default sort compares as text and would
 * put 10 before 2.
 */
const distinct = (values: unknown[]) => [...new Set(values)].sort((a, b) => Number(a) - Number(b))

describe.each(['1101', '1102'])('project %s', estateId => {
  it('reaches every state that the pages show', () => {
    const all = opportunities.ofEstate(estateId)
    // `toEqual` on the sorted list is strict both ways: a missing state fails, and so does a new
    // one. The checks with `arrayContaining` let further states through.
    expect(distinct(all.map(opportunities.stageOf))).toEqual([0, 1, 2, 3])
    expect(distinct(all.map(opportunities.statusOf))).toEqual([20, 31, 32, 40, 50, 60])
    expect(all.some(one => opportunities.dueDays(one).overDay >= 0)).toBe(true)
    expect(distinct(reports.ofEstate(estateId).map(reports.statusOf))).toEqual(
      expect.arrayContaining([0, 1, 2, 3, 8, 9, 10]),
    )
    expect(distinct(deskVisits.ofEstate(estateId).map(deskVisits.statusOf))).toEqual(
      expect.arrayContaining([0, 1, 3]),
    )
    expect(distinct(houses.ofEstate(estateId).map(deals.saleStatusOf))).toEqual([2, 3, 4, 5, 6, 8, 9, 10])
    expect(distinct(deals.applications(estateId).map(one => one.auditingStatus))).toEqual([0, 1, 2, 3])
    expect(estateClues.open(estateId).some(one => !one.consultantId)).toBe(true)
  }, 60_000)

  it('agrees with the customers of the app', () => {
    const open = deals.ofEstate(estateId).filter(deal => deal.state === 'open')
    // Kinds 40, 50 and 60 become 1, 2 and 3, the numbers in a customer's `dealStatus`. The order
    // of the two lists has to match as well.
    expect(open.map(deal => [deal.buyers[0].vorId, (deal.kind - 30) / 10])).toEqual(
      world.customers
        .ofEstate(estateId)
        .flatMap(one => (one.dealStatus ? [[one.vorId, one.dealStatus]] : [])),
    )
    expect(new Set(open.map(deal => deal.house)).size).toBe(open.length)
    for (const deal of open.filter(one => one.kind > 40))
      expect(deals.instalmentsOf(deal).reduce((sum, row) => sum + row.sum, 0)).toBe(deal.amount)
    // A group without followers fails too, since its distinct list is empty.
    for (const { master, followers } of jointGroups.ofEstate(estateId))
      expect(distinct(followers.map(one => one.consultantId))).toEqual([master.consultantId])
    expect(deskVisits.ofEstate(estateId).filter(one => one.visit).length).toBe(
      world.visits.ofEstate(estateId).length,
    )
  }, 60_000)
})

it('has deals and payments over most of a year', () => {
  const times = deals.payments('1102').map(payment => payment.time)
  // Times are strings from `stamp`, so they are compared as text.
  expect(times.some(time => time < stamp(Date.now() - 280 * day))).toBe(true)
  expect(times.every(time => time <= stamp())).toBe(true)
})

describe('a period that has just begun', () => {
  afterEach(() => void vi.useRealTimers())

  it.each([
    ['year', '2027-01-01 00:05'],
    ['week', '2027-03-15 15:00'],
  ])('has signings on the first day of a %s', async (_, now) => {
    // The world imported above was built by the real clock. Dropping the module cache makes the
    // import below build `customers` again under the fake date, so it has to come first.
    vi.resetModules()
    // Only `Date` is replaced, so real timers go on running while the test awaits the import.
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(now) })
    const { customers } = await import('../customers')
    const signed = customers.ofEstate('1101').map(({ signTime }) => signTime)
    // In the case of the year, only the five minutes from 00:00 to 00:05 can hold such a signing.
    expect(signed.some(time => time >= dayAt(0, '00:00'))).toBe(true)
    expect(signed.filter(time => time > stamp())).toEqual([])
  })
})

it('sells a house once, and lets only its subscriber sign', () => {
  const house = houses.ofEstate('1201').find(one => deals.saleStatusOf(one) === 2 && !deals.underReview(one))!
  const [buyer, rival] = ['买家', '对手'].map(name => world.customers.add('1201', { name }))
  const terms = { house, consultantId: '9001', amount: 1, discountIds: [], planId: '6601' }
  const application = deals.apply({ ...terms, kind: 50, buyers: [buyer] })!
  // The first application is still unapproved here, and it already blocks the rival.
  expect(deals.apply({ ...terms, kind: 50, buyers: [rival] })).toBeUndefined()
  deals.approve(application)
  expect([deals.saleStatusOf(house), buyer.dealStatus]).toEqual([8, 2])
  expect(deals.apply({ ...terms, kind: 60, buyers: [rival] })).toBeUndefined()
  deals.approve(deals.apply({ ...terms, kind: 60, buyers: [buyer] })!)
  expect([deals.saleStatusOf(house), buyer.dealStatus]).toEqual([9, 3])
})

it('makes a customer and one visit of a stranger whom a consultant receives', () => {
  // Receiving moves the desk visit from status 1 to 2, as the last line checks.
  const waiting = deskVisits.ofEstate('1202').find(one => deskVisits.statusOf(one) === 1)!
  const visit = deskVisits.receive(waiting)
  expect(world.customers.byPhone('1202', waiting.phone)).toMatchObject({ visitCount: 1, vorId: visit.vorId })
  expect(deskVisits.ofEstate('1202').filter(one => one.visit === visit)).toEqual([waiting])
  expect(deskVisits.statusOf(waiting)).toBe(2)
})
