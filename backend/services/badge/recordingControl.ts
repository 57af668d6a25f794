/*
 * Starts and stops receptions recorded by a badge and keeps the list of those that still wait.
 * Starting and stopping first check the badge, then whether a reception is running, as one has to
 * be absent for a start and present for a stop. An ended reception without an id stays on the
 * waiting list until it is ignored. Two local routes show and change the badge state that these
 * checks read.
 */
import { virtualVisitRecord, requireReception } from '#backend/records/virtualVisitRecords'
import { type Call, defineService, paged, refuse } from '#backend/server/service'

/** With `model` 1 the server has to reach the badge; with 2 the phone has commanded it already. */
function checkBadge({ query, user, world }: Call) {
  const badge = world.devices.ofUser(user.id)
  if (badge?.kind !== 'badge') refuse('AI-WIFI-10006', '工牌已解绑，请重新绑定')
  // The query holds text, so '2' is compared as a string; with any other value, or none, the badge
  // has to be online.
  if (query.model !== '2' && !world.devices.isOnline(badge)) refuse('AI-WIFI-10002', '工牌不在线')
}

/**
 * A reception is found by user and session project together, so one that runs in another project
 * does not count here.
 */
const running = ({ user, session, world }: Call) => world.virtualVisits.running(user.id, session.estateId)

const waiting = ({ user, session, world }: Call) =>
  world.virtualVisits
    .ofUser(user.id, session.estateId)
    .filter(one => !one.id && one.endTime && !one.isIgnored)

export default defineService({
  'GET /ai-voice/app/visit/manager/visit-audio-running': call => {
    const reception = running(call)
    // Null is the normal answer when nothing is being recorded, not an error.
    if (!reception) return null
    const { id, startVisitTime } = virtualVisitRecord(reception, call.user)
    return { serviceStatus: 1, id, startVisitTime }
  },

  'GET /ai-voice/app/visit/manager/start-visit-audio': call => {
    checkBadge(call)
    if (running(call)) refuse('AI-WIFI-10000', '工牌正在录音中')
    call.world.virtualVisits.start(call.user.id, call.session.estateId)
  },

  'GET /ai-voice/app/visit/manager/stop-visit-audio': call => {
    checkBadge(call)
    // The refusal stands in for a missing reception, so end is never called without one.
    call.world.virtualVisits.end(running(call) ?? refuse('AI-WIFI-10001', '录音已结束'))
  },

  'GET /ai-voice/app/visit/waiting-audio/page': call => {
    const page = paged(waiting(call), call.query)
    return { ...page, content: page.content.map(reception => virtualVisitRecord(reception, call.user)) }
  },
  'PUT /ai-voice/app/visit/waiting-audio/ignore': call => {
    requireReception(call, call.body.id).isIgnored = true
  },
  'PUT /ai-voice/app/visit/waiting-audio/ignore-all': call => {
    // The filter has built the list before the loop starts, so setting the flag that it tests does
    // not skip entries.
    for (const reception of waiting(call)) reception.isIgnored = true
  },

  /** For the simulated phone's panel: how the server sees each badge. */
  'GET /local-backend/badges': ({ world }) =>
    world.devices.all
      .filter(({ kind }) => kind === 'badge')
      .map(({ sn, online, battery, userId }) => ({
        sn,
        online,
        battery,
        wearer: world.people.find(userId)?.name,
      })),
  'PUT /local-backend/badges/:sn': ({ params, body, world }) => {
    const badge = world.devices.find(params.sn) ?? refuse('404', '设备不存在')
    // Testing the types lets false and 0 be set, and a field that is not sent keeps its value.
    if (typeof body.online === 'boolean') badge.online = body.online
    if (typeof body.battery === 'number') badge.battery = body.battery
  },
})
