// @vitest-environment node
import { expect, it, vi } from 'vitest'
import { world } from '.'
import { knownValues } from './portrait'
import { memos } from './memos'
import { day, later, stamp } from './time'

it('makes the large project, and each customer findable by every id', () => {
  expect(world.customers.usual('1102').length).toBe(10_000)
  const many = world.customers.ofEstate('1102')
  for (const one of [many[7001], many.at(-1)!]) {
    expect([
      world.customers.find(one.vorId),
      world.customers.byAivoice(one.aivoiceId),
      world.customers.byPanke(one.pankeId),
      world.customers.byOpp(one.oppId),
      world.customers.byCus(one.cusId),
    ]).toEqual(Array(5).fill(one))
    // `find` takes the vorId alone; an id of another kind must not slip through.
    expect(world.customers.find(one.aivoiceId)).toBeUndefined()
  }
})

it('is one world: visits, recordings and what is said belong together, and nothing lies ahead', () => {
  const now = stamp()
  for (const { id: estateId } of world.estates)
    for (const customer of world.customers.ofEstate(estateId)) {
      expect(customer.lastEventTime <= now).toBe(true)
      const visits = world.visits.ofCustomer(customer.vorId)
      // Creating a customer's sketched visits on first access leaves `visitCount` as it was, so
      // the count given beforehand has to agree with the sketches.
      expect(visits.length).toBe(customer.visitCount)
      for (const visit of visits)
        for (const recording of world.recordings.ofVisit(visit.id)) {
          const sound = world.talks.byFile(recording.fileId)!
          // A recording of several visits carries the first of them.
          const { vorId } = recording.visitId === visit.id ? customer : world.visits.find(recording.visitId)!
          expect([recording.vorId, recording.talk]).toEqual([vorId, sound.name])
          // The span of the sound is twice the recording's length in ms; less than a second of
          // difference is tolerated.
          expect(Math.abs(((sound.to - sound.from) / 72) * 36 - recording.duration)).toBeLessThan(1000)
          // A recording that is bound by hand may belong to any visit.
          const isByHand = recording.id.startsWith('795')
          // A visit takes its end from the recording stored with it, so the two are equal unless
          // the recording was bound by hand. A running visit's empty end also passes as not later
          // than now.
          expect((isByHand || recording.endTime === visit.endTime) && visit.endTime <= now).toBe(true)
        }
    }
  for (const name of world.talks.names) {
    const { lines, duration } = world.talks.get(name)
    let last = 0
    for (const { beginTime, endTime } of lines) {
      // Lines may touch or leave gaps, but not overlap: after one that ends at 3000, the next may
      // begin at 3000, not at 2999.
      expect(beginTime >= last && endTime > beginTime && endTime <= duration).toBe(true)
      last = endTime
    }
  }
})

it('says of everything known of a customer when it was noted, also while they are received', () => {
  const received = world.customers
    .ofEstate('1101')
    .filter(({ vorId }) => world.visits.ofCustomer(vorId).at(-1)?.endTime === '')
  // Collected anew on each call, so that the second call would show any time that is derived from
  // the present.
  const times = () =>
    received.flatMap(customer =>
      Object.entries(customer.profile).flatMap(([code, value]) =>
        knownValues(customer, code, value ?? '').map(({ createTime }) => createTime),
      ),
    )
  const before = times()
  // Only the date moves, a minute ahead; a time that follows the clock would now differ.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 60_000 })
  const after = times()
  vi.useRealTimers()
  // Without this, two empty lists would pass as equal.
  expect(before.length).toBeGreaterThan(0)
  expect(after).toEqual(before)
})

it.each([
  ['first', 0, 'first-visit'],
  ['second', 1, 'second-visit'],
  ['third', 2, 'price-talk'],
])('records a talk that suits the %s visit', (_, earlier, talk) => {
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  // The visit added below becomes number `earlier` + 1, and this ordinal chooses the talk.
  const customer = world.customers
    .ofEstate('1101')
    .find(({ vorId }) => world.visits.ofCustomer(vorId).length === earlier)!
  const visit = world.visits.add(customer, { startTime: stamp(), state: 'IN_SERVICE' })
  world.virtualVisits.end(visit)
  // Runs nested timers too: the first delivers the recording with status 1, the one it sets raises
  // the status to 4.
  vi.runAllTimers()
  vi.useRealTimers()
  expect(world.recordings.ofVisit(visit.id)).toMatchObject([{ talk, status: 4 }])
})

it('reminds of a memo when its time has come', () => {
  vi.useFakeTimers()
  const customer = world.customers.ofEstate('1101').find(({ todos }) => !todos.length)!
  memos.save(customer, '回电', later(stamp(), 2 * day))
  // Saved for the same customer and time, this takes the place of the first memo: a single
  // reminder is expected, with this text.
  memos.save(customer, '回电，带上户型图', later(stamp(), 2 * day))
  expect(customer.todos).toEqual([])
  // `stamp` drops the milliseconds, so the memo is due at most two days from now and this step
  // reaches it.
  vi.advanceTimersByTime(2 * day)
  vi.useRealTimers()
  expect(customer.todos).toMatchObject([
    { linkCode: 'memo_reminder', title: expect.stringMatching(/^回电，带上户型图/) },
  ])
})
