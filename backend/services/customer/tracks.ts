/*
 * Serves the customer page's track, trajectory, communication types, audio state and follow-ups,
 * and the tags matched live while a visit is recorded. Requests that name a visit resolve it
 * through requireVisit, which also checks the customer behind it, so a visit id alone gives no
 * access. The live routes all rest on liveTags, called with category 1 for sale, 2 for demand and
 * 3 for risk. Chosen communication types are written to the chosenTypes map imported from the
 * track records.
 */
import type { AudioSpecialText } from '../../../src/api/customerTrackApi'
import {
  chosenTypes,
  followInfo,
  talkKinds,
  tracksOf,
  trajectoryOf,
  uploadedMs,
} from '#backend/records/trackRecords'
import { type Call, defineService, refuse } from '#backend/server/service'
import { isWatched } from '#backend/world/alertRules'
import { scenes } from '#backend/world/scenes'
import type { Visit } from '#backend/world/visits'
import { requireCustomer } from './customers'

/** The customer's journey and what its panels show. */

function requireVisit(call: Call, visit: Visit | undefined) {
  // The visit has to be known before its customer can be checked, so a missing one is refused
  // first.
  if (!visit) refuse('400', '来访单不存在')
  requireCustomer(call, visit.vorId)
  return visit
}
const receptionVisit = (call: Call, id: unknown) => requireVisit(call, call.world.visits.byReception(id))

/** What the models of one category have heard in the fragments uploaded so far. */
function liveTags(call: Call, category: number) {
  const { receptions, speechItems } = call.world
  const visit = receptionVisit(call, call.query.virtuallyVisitId)
  // Pieces in any other status are ignored, so their lines can't raise a tag yet.
  const pieces = receptions.pieces(receptions.of(visit)).filter(({ status }) => status === 2)
  // Each line takes the id of its piece along, because the matches below are reported by audio and
  // not by line.
  const heard = pieces.flatMap(({ id, scene }) => scenes.lines(scene).map(line => ({ ...line, audioId: id })))
  return speechItems.all
    .filter(item => speechItems.modelOf(item).modelCategory === category)
    .map(({ id, name, group, role, words }) => {
      // An item without a role listens to both sides of the talk. A line counts once however many
      // of the words it contains, but two matching lines of one piece give the same audioId twice.
      const matches = heard
        .filter(
          line =>
            (!role || role === line.role) && words.some(({ ruleValue }) => line.text.includes(ruleValue)),
        )
        .map(({ audioId }) => ({ audioId }))
      return {
        speechId: id,
        speechName: name,
        dimensionName: group,
        hasSelected: matches.length > 0,
        matches,
      }
    })
}
/**
 * Adds up matches over all items of the category. A line that fits two items therefore counts 2,
 * and the index can exceed the number of lines heard.
 */
const liveIndex = (call: Call, category: number) =>
  liveTags(call, category).flatMap(({ matches }) => matches).length

export default defineService({
  'GET /customer/customer/detail/tracks': call => tracksOf(requireCustomer(call, call.query.vorId)),
  'GET /customer/customer/trajectory': call => trajectoryOf(requireCustomer(call, call.query.vorId)),

  'GET /customer/customer/detail/communication-types': ({ query }) => {
    // The type in the query is a key of talkKinds, and an unknown one is refused before its code
    // is read.
    const kind = talkKinds[query.type as keyof typeof talkKinds] ?? refuse('400', '未知的沟通类型')
    return { level1TypeCode: kind.code, level1TypeName: kind.name, level2Types: kind.types }
  },
  'POST /customer/customer/detail/communication-types': call => {
    requireCustomer(call, call.body.vorId)
    // A missing list and an empty one are both refused, so a stored choice holds at least one
    // type. The id becomes text, so 7 and '7' reach the same entry.
    if (!call.body.level2Types?.length) refuse('400', '请选择沟通类型')
    chosenTypes.set(String(call.body.id), call.body.level2Types)
  },

  'GET /customer/customer/detail/audio-special-text': (call): AudioSpecialText => {
    const visit = receptionVisit(call, call.query.id)
    // NO_AUDIO without a reason is sent as no status at all. An empty reason likewise becomes
    // undefined instead of an empty string.
    return {
      virtuallyAudioStatus: visit.state === 'NO_AUDIO' && !visit.noAudioReason ? undefined : visit.state,
      audioDuration: uploadedMs(visit),
      noAudioReasonEnums: visit.noAudioReason || undefined,
      endVisitTime: visit.endTime,
      virtuallyVisitId: visit.receptionId,
      visitId: visit.id,
    }
  },
  'GET /customer/customer/detail/analysis-range': call => {
    const reception = call.world.receptions.of(requireVisit(call, call.world.visits.find(call.query.visitId)))
    return reception.isStarted || isWatched(reception)
  },
  'GET /customer/customer/detail/follow-info': call => {
    // The follow-up is found first because the access check needs the customer it belongs to.
    const follow = call.world.follows.find(call.query.id) ?? refuse('400', '跟进记录不存在')
    requireCustomer(call, follow.vorId)
    return followInfo(follow)
  },

  'GET /ai-voice/app/real/time/analyze-index': call => ({
    saleIndex: liveIndex(call, 1),
    demandIndex: liveIndex(call, 2),
    riskIndex: liveIndex(call, 3),
  }),
  'GET /ai-voice/app/real/time/sale/vor/list': call => ({ sale: { tags: liveTags(call, 1) } }),
  'GET /ai-voice/app/real/time/demand/vor/list': call => ({ demand: { tags: liveTags(call, 2) } }),
  'GET /ai-voice/app/real/time/risk/vor/list': call => ({ risk: { tags: liveTags(call, 3) } }),
  'GET /ai-voice/real/time/user-info': call => {
    // The battery shown is that of the user who holds the visit, who need not be the caller.
    // Without a device the answer is null.
    const device = call.world.devices.ofUser(receptionVisit(call, call.query.virtuallyVisitId).userId)
    return { deviceInfoRespVo: device ? { electricity: device.battery } : null }
  },
})
