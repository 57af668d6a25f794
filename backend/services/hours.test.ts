// @vitest-environment node
/** The sample project is made at any hour: the day's work is under way, and nothing of it lies ahead. */
import { afterEach, expect, it, vi } from 'vitest'

// Runs after a failed case too, so a frozen clock does not leak into the next one.
afterEach(() => void vi.useRealTimers())

// The times sit at the edges where day arithmetic can slip: minutes after midnight on a leap day,
// a month's last morning, and minutes before the year ends.
it.each(['2028-02-29 00:05', '2027-03-31 08:00', '2026-12-31 23:50'])(
  'has a day under way on %s',
  async time => {
    // The world is built when its modules load. Dropping the cached modules and importing them
    // below, after the clock is set, makes each case build it anew at its own time.
    vi.resetModules()
    // The records that outlive a module are of the case before.
    Reflect.deleteProperty(globalThis, Symbol.for('local-backend'))
    // Just Date is faked; real timers keep the awaited imports and requests moving.
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(time) })
    const { backendOf } = await import('#backend/testing/ask')
    const { world } = await import('#backend/world')
    const { dayAt, msOf, stamp } = await import('#backend/world/time')
    const services = await Promise.all([
      import('./board/customerCards'),
      import('./dataCards/customers'),
      import('./desk/duty'),
      import('./desk/visitLists'),
      import('./follow/tasks'),
      import('./reception/console'),
      import('./reception/controlBoard'),
      import('./reception/todos'),
      import('./sales/managerStatistics'),
    ])
    const { ask, as } = backendOf(...services.map(module => module.default))
    const now = stamp()
    const [startTime, endTime] = [dayAt(0, '00:00'), `${now.slice(0, 10)} 23:59:59`]

    async function answer(request: string, body: object | undefined, user: Record<string, string>) {
      const { code, data, msg } = await ask(request, body, user)
      // The request is part of the compared value so that a failure names the call that went
      // wrong.
      expect([request, code, msg]).toEqual([request, '0', ''])
      return data
    }

    const consultant = as('9001')
    const receptions = '/vorane-audio/app/virtually/visit'
    const running = await answer('GET /ai-voice/app/virtually/visit/running', undefined, consultant)
    // At 00:05 on 29 February this start lies at 23:53 on the 28th, so the running visit may have
    // begun the day before.
    expect(msOf(now) - msOf(running.startVisitTime)).toBe(12 * 60_000)
    expect(await answer(`GET ${receptions}/virtually-today-todo-count`, undefined, consultant)).toBe(2)
    const due = { status: 0, page: 1, size: 10 }
    expect((await answer('POST /follow/follow-task/app/mine-page', due, consultant)).total).toBeGreaterThan(
      50,
    )

    const manager = as('9002')
    const { inReception } = await answer(
      'GET /ai-voice/app/visit/manager/consultant/status',
      undefined,
      manager,
    )
    const today = { startTime, endTime, type: 'reception', orgNodes: [{ id: '1101' }] }
    const { receptionNum } = await answer('POST /vuredir/real-time-reception/stat', today, manager)
    // Two services count the same receptions, and their answers must agree.
    expect(receptionNum).toBe(inReception.length)

    const desk = as('9036', '1102')
    const lists = '/vazaviv-crm/crm/visit/v3'
    const ofToday = { status: [0, 1, 2, 3], startTime: msOf(startTime), endTime: msOf(endTime) }
    const { totalMap } = await answer(`POST ${lists}/visit-count-scenarios`, ofToday, desk)
    const { totalRecords } = await answer(`POST ${lists}/visit`, { ...ofToday, page: 1, size: 10 }, desk)
    // The counts per status have to add up to the unfiltered list's total, which covers all pages
    // and not the ten rows asked for.
    expect(Object.values<number>(totalMap).reduce((sum, count) => sum + count)).toBe(totalRecords)

    const leader = as('9031', '1102')
    const period = { estateId: '5102', startTime: msOf(startTime), endTime: msOf(endTime), periodType: 'DAY' }
    const statistics = '/vazaviv-doris-data/app/ground/v1/sale-manager'
    const { totalVisit } = await answer(`POST ${statistics}/visit-statistics`, period, leader)
    expect(totalVisit.total).toBeGreaterThan(0)
    expect((await answer(`POST ${statistics}/visit-list`, period, leader)).totalRecords).toBe(
      totalVisit.total,
    )

    for (const { id: estateId } of world.estates) {
      const visits = world.visits.ofEstate(estateId)
      const signIns = [...world.sales.deskVisits.signIns(estateId).values()]
      const times = [
        ...signIns,
        ...visits.flatMap(visit => [visit.startTime, visit.endTime]),
        ...world.customers.ofEstate(estateId).map(customer => customer.createTime),
      ]
      // Stamps sort as text in time order, so a plain comparison finds what lies ahead; a time
      // equal to now is allowed.
      expect(times.filter(time => time > now)).toEqual([])
      const starts = visits.map(visit => visit.startTime).filter(time => time >= startTime)
      // No two of an estate's visits today may start at the same stamp.
      expect(new Set(starts).size).toBe(starts.length)
      expect(signIns.filter(time => time < startTime)).toEqual([])
    }
    // The badge records one reception after the other.
    const recorded = world.virtualVisits
      .ofUser('9001', '1101')
      .filter(one => one.startTime > dayAt(-1, '18:00') && one.state !== 'NO_AUDIO')
    // The list runs from new to old. Slicing off the first entry shifts the index by one, so
    // position 0 pairs recorded[1] with the later recorded[0], which may start only once the
    // earlier one has ended. A reception without an end counts as lasting until now.
    for (const [at, { endTime }] of recorded.slice(1).entries())
      expect((endTime || now) <= recorded[at].startTime).toBe(true)
  },
  60_000,
)
