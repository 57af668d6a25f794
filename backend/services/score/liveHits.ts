/*
 * Finds where the words of one speech item were spoken in a running reception. The visit leads to
 * its pieces, the pieces with status 2 to their lines, and the matching lines are returned per
 * piece. The three routes share one handler, so they answer alike.
 */
import { type Call, defineService, refuse } from '#backend/server/service'
import { requireCustomer } from '#backend/services/customer/customers'
import { scenes } from '#backend/world/scenes'

/** Where a speech item was said in the analysed pieces of a running reception. */
function liveHits(call: Call) {
  const { visits, receptions, speechItems } = call.world
  const visit = visits.byReception(call.body.virtuallyVisitId) ?? refuse('400', '接待不存在')
  requireCustomer(call, visit.vorId)
  const item = speechItems.find(call.body.speechId) ?? refuse('404', '话术不存在或已删除')
  const pieces = receptions.pieces(receptions.of(visit)).filter(({ status }) => status === 2)
  // A piece without a hit stays in the answer with an empty hitItemList.
  return pieces.map(({ id, scene }) => ({
    fileId: { id, url: `${call.origin}/local-backend/piece/${scene.talk}-${scene.from}-${scene.to}.mp3` },
    hitItemList: scenes.lines(scene).flatMap(({ role, text, beginTime, endTime }) => {
      const matches = item.words.map(({ ruleValue }) => ruleValue).filter(word => text.includes(word))
      if (!matches.length || (item.role && item.role !== role)) return []
      // Times count from the start of the piece: a line at 65000 in a piece from 60000 begins at
      // 5000.
      return {
        beginTime: beginTime - scene.from,
        endTime: endTime - scene.from,
        text,
        matches,
        speechId: item.id,
        speechName: item.name,
      }
    }),
  }))
}

export default defineService({
  'POST /ai-voice/app/real/time/demand:hitList': liveHits,
  'POST /ai-voice/app/real/time/model:hitList': liveHits,
  'POST /ai-voice/app/real/time/risk:hitList': liveHits,
})
