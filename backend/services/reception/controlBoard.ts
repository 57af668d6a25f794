/*
 * Shows who on the floor is receiving and who is free, and lets a reception be started or ended
 * for a consultant at a given time. Both actions pass through saleOf, which finds the consultant
 * and checks the right to act. Times are stamps compared as text; those later than now are cut to
 * now.
 */
import type { SalerStatusCard } from '@/qvapp-aicard/control/api'
import { type Call, defineService, refuse } from '#backend/server/service'
import type { Person } from '#backend/world/people'
import { day, stamp } from '#backend/world/time'

/** The manager's view of the floor. Consultants may look, and act for themselves only. */

function saleOf({ world, user, session, body }: Call): Person {
  const sale =
    world.people.consultants(session.estateId).find(({ id }) => id === String(body.saleId)) ??
    refuse('400', '销售顾问不存在')
  // Compares objects, not ids, so the people list has to hand out the same Person that the call
  // carries as its user.
  if (sale !== user && !world.people.manages(user, session.estateId)) refuse('403', '只能操作自己的接待')
  return sale
}

/**
 * Finds the greatest end time, whatever the order of the list. It gives '' when nothing has ended
 * yet, which sorts before any stamp, so a first reception never counts as overlapping.
 */
const lastEnd = ({ world, session }: Call, saleId: string) =>
  world.virtualVisits
    .ofUser(saleId, session.estateId)
    .reduce((last, { endTime }) => (endTime > last ? endTime : last), '')

const named = ({ id, name, avatar }: Person) => ({ saleId: id, saleName: name, saleAvatar: avatar })

export default defineService({
  'GET /ai-voice/app/visit/manager/consultant/status': ({ world, session }) => {
    const running = world.virtualVisits
      .ofEstate(session.estateId)
      .filter(({ state }) => state === 'IN_SERVICE')
    const inReception: SalerStatusCard[] = []
    const free: Record<string, SalerStatusCard[]> = {}
    for (const person of world.people.consultants(session.estateId)) {
      const reception = running.find(({ userId }) => userId === person.id)
      const device = world.devices.ofUser(person.id)
      // A free consultant has no reception, so the card falls back to the person's id and status
      // 2, with no start time.
      const card: SalerStatusCard = {
        ...named(person),
        id: reception?.receptionId ?? person.id,
        status: reception ? 1 : 2,
        startVisitTime: reception?.startTime,
        online: Boolean(device && world.devices.isOnline(device)),
        provider: device?.maker,
        recordUploadPattern: device && 'SIMULTANEITY',
      }
      // A team's list is created when its first free member turns up, so teams whose members are
      // all receiving don't appear.
      if (reception) inReception.push(card)
      else (free[world.people.teamIn(person, session.estateId)?.name ?? '未分组'] ??= []).push(card)
    }
    return { inReception, free, receptionList: [] }
  },
  'GET /ai-voice/app/visit/manager/lastVisitTime': call => lastEnd(call, call.query.saleId),
  'POST /ai-voice/app/visit/manager/start': call => {
    const { world, session, body } = call
    const sale = saleOf(call)
    const startTime = body.startVisitTime < stamp() ? body.startVisitTime : stamp()
    if (world.virtualVisits.running(sale.id, session.estateId)) refuse('400', `${sale.name}正在接待中`)
    // Touching is allowed: after an end at 10:30, a start at 10:30 passes and one at 10:29 is
    // refused.
    if (startTime < lastEnd(call, sale.id)) refuse('400', '开始时间与上一次接待重叠')
    world.virtualVisits.start(sale.id, session.estateId, startTime)
  },
  'POST /ai-voice/app/visit/manager/end': call => {
    const { world, session, body } = call
    // saleOf runs first, so a missing right is reported before a missing reception.
    const reception =
      world.virtualVisits.running(saleOf(call).id, session.estateId) ?? refuse('400', '接待已结束')
    if (body.endVisitTime < reception.startTime) refuse('400', '结束时间不能早于开始时间')
    world.virtualVisits.end(reception, body.endVisitTime < stamp() ? body.endVisitTime : stamp())
  },
  'GET /ai-voice/app/visit/manager/log': ({ world, session }) => {
    // Six days back plus today makes seven calendar days: on the 10th, the log begins with the
    // 4th. Cutting off the time of day includes that first day from midnight.
    const since = stamp(Date.now() - 6 * day).slice(0, 10)
    const days = new Map<string, object[]>()
    for (const { receptionId, userId, state, startTime, endTime } of world.virtualVisits.ofEstate(
      session.estateId,
    )) {
      // Stopping here, rather than skipping, relies on ofEstate listing the newest receptions
      // first.
      if (startTime < since) break
      if (state === 'NO_AUDIO') continue
      const entry = { id: receptionId, startVisitTime: startTime, endVisitTime: endTime }
      const time = startTime.slice(0, 10)
      // A Map keeps the order of insertion, so days and their entries come out in the order in
      // which the receptions were listed.
      days.set(time, [...(days.get(time) ?? []), { ...entry, ...named(world.people.get(userId)) }])
    }
    return { logs: [...days].map(([time, log]) => ({ time, log })) }
  },
})
