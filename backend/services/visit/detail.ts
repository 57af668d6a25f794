/*
 * Answers for a single visit and its recordings, and for a customer's archive put together from
 * all visits of that customer. Reading a visit goes through requireVisit alone, while feedback and
 * binding go through requireEditable, which adds a stricter check on top of it. The recordings
 * named in a binding request are resolved by audiosOf before the first one is changed.
 */
import type { CustomerArchive } from '@/qvapp-aicard/customerDetail/archive'
import type { Essay } from '@/qvapp-aicard/visitorDetail/api'
import { authorityOf } from '#backend/records/customerRecords'
import { arrivalCard } from '#backend/records/trackRecords'
import { archiveCustomerRow } from '#backend/records/badgeVisitRecords'
import { previewVisitCard, visitsOfRecording } from '#backend/records/recordingFiles'
import {
  byDimension,
  cardContent,
  foundTags,
  requireVisit,
  saleUser,
  visitAudio,
  visitCards,
  visitDetail,
} from '#backend/records/visitDetailRecords'
import { type Call, defineService, paged, refuse } from '#backend/server/service'
import { world } from '#backend/world'
import { analysisModels } from '#backend/world/models'
import { day, msOf, toMinute } from '#backend/world/time'
import type { Visit } from '#backend/world/visits'

/** The visit, when the user received the visitor or may edit the customer. */
function requireEditable(call: Call, id: unknown): Visit {
  const visit = requireVisit(call, id)
  const tookPart = [visit.userId, ...visit.helperIds].includes(call.user.id)
  // The rights on the customer are looked up only for those who took no part; the visit's own
  // salesperson and helpers pass without them.
  if (!tookPart && authorityOf(call, world.customers.find(visit.vorId)!) !== 'EDIT')
    refuse('403', '暂无权限操作该来访单')
  return visit
}

/**
 * Takes one id or a list, and yields nothing when audioIds is absent. The whole list is resolved
 * before a caller's loop starts, so one unknown id refuses the request with nothing bound or
 * unbound yet.
 */
const audiosOf = ({ body }: Call, visit: Visit) =>
  [body.audioIds ?? []].flat().map(id => {
    const recording = world.recordings.find(id)
    return recording?.estateId === visit.estateId ? recording : refuse('404', '录音不存在或已删除')
  })

function saleInfos(visits: Visit[]) {
  // The set keeps one entry per person, in the order of first appearance, though the same person
  // may stand in several visits.
  const ids = new Set(visits.flatMap(visit => [visit.userId, ...visit.helperIds]))
  return [...ids]
    .map(saleUser)
    .map(({ id, name, avatar }) => ({ saleId: id, saleName: name, saleAvatar: avatar }))
}

export default defineService({
  'GET /ai-voice/app/visit/:id': call => visitDetail(requireVisit(call, call.params.id), call.user),
  'GET /ai-voice/app/visit/card/data': call => {
    const visit = requireVisit(call, call.query.visitId)
    if (call.query.cardId === '16') return { cardId: 16, data: arrivalCard(visit) }
    const card =
      visitCards.find(({ cardId }) => String(cardId) === call.query.cardId) ?? refuse('404', '卡片不存在')
    return { cardId: card.cardId, card, data: cardContent(visit, card.type, call.query) }
  },
  'GET /ai-voice/app/audio/visit/bind/:visitId': call => {
    // A visit can have several recordings and a recording several visits, so the set below lists
    // each visit once.
    const recordings = world.recordings.ofVisit(requireVisit(call, call.params.visitId).id)
    return [...new Set(recordings.flatMap(visitsOfRecording))].map(visit =>
      previewVisitCard(visit, call.user),
    )
  },
  'POST /ai-voice/visit/intent-feedback': call => {
    const visit = requireEditable(call, call.body.visitId)
    // A blank reason trims to an empty string, which is falsy and therefore refused.
    visit.intentFeedback = String(call.body.reason ?? '').trim() || refuse('400', '请填写原因')
  },

  // Model essays are the distinct sentences with which the project's consultants hit the speech item.
  'GET /ai-voice/essayCollect/by-speech': ({ query, session }): Essay[] => {
    const item = world.speechItems.find(query.speechId) ?? refuse('404', '话术不存在或已删除')
    // Keyed by sentence: a repeated one keeps its first place in the list but takes the speaker of
    // the last recording that holds it.
    const authors = new Map<string, string>()
    for (const recording of world.recordings.ofEstate(session.estateId).slice(0, 60))
      for (const { text } of world.speechItems.hits(recording, item)) authors.set(text, recording.userId)
    // The first sentence gets type 1 and the rest type 2. The position also ends the id, so an
    // item with id 7 gives 70, 71 and so on.
    return [...authors].map(([essay, userId], at) => ({
      id: `${item.id}${at}`,
      essay,
      essayType: at ? 2 : 1,
      user: saleUser(userId),
    }))
  },

  // Candidates are the salespeople's recordings within three days of the visit, nearest first.
  'POST /ai-voice/visit/can-bind-audios': call => {
    const visit = requireVisit(call, call.body.visitId)
    // Ids are compared as strings, so numbers sent in excludeAudioIds match too.
    const excluded = [...visit.recordingIds, ...(call.body.excludeAudioIds ?? [])].map(String)
    // Absolute, so a recording before the visit counts like one after it; exactly 72 hours away is
    // already too far.
    const distance = ({ startTime }: { startTime: string }) =>
      Math.abs(msOf(startTime) - msOf(visit.startTime))
    const found = world.recordings
      .ofEstate(visit.estateId)
      .filter(one => one.kind === 'visit' && !one.isRecycled && !excluded.includes(one.id))
      .filter(one => [visit.userId, ...visit.helperIds].includes(one.userId) && distance(one) < 3 * day)
      .sort((a, b) => distance(a) - distance(b))
    const page = paged(found, call.body)
    return { ...page, content: page.content.map(one => visitAudio(one, visit)) }
  },
  'POST /ai-voice/visit/bind-audios': call => {
    const visit = requireEditable(call, call.body.visitId)
    for (const recording of audiosOf(call, visit)) world.virtualVisits.bindRecording(recording, visit)
    if (call.body.modelIds?.length) analysisModels.choose(visit, call.body.modelIds.map(String))
  },
  'POST /ai-voice/visit/unbind-audios': call => {
    const visit = requireEditable(call, call.body.visitId)
    for (const recording of audiosOf(call, visit)) world.recordings.unbind(recording, visit)
  },

  'GET /ai-voice/app/customer/detail': ({ query, user }): CustomerArchive => {
    const customer = world.customers.byAivoice(query.id) ?? refuse('404', '客户不存在')
    const visits = world.visits.ofCustomer(customer.vorId).toReversed()
    const salespeople = saleInfos(visits)
    // Whoever received or helped at one of the visits counts as the customer's own, which is why
    // the salespeople are gathered before the check.
    const isOwn = [
      customer.consultantId,
      ...customer.sharedIds,
      ...salespeople.map(one => one.saleId),
    ].includes(user.id)
    if (!isOwn && !world.people.manages(user, customer.estateId)) refuse('403', '暂无权限查看该客户')
    // Categories 1 to 3 fill the communication part and 4 the portrait; the labels are the tag
    // names of category 4 as well.
    const dimensions = (modelCategory: number) =>
      byDimension(foundTags(visits, modelCategory)).map(({ dimensionName, speechTags }) => ({
        dimensionName,
        modelCategory,
        speechInfos: speechTags.map(({ speechName, count }) => ({ speechName, count })),
      }))
    return {
      customerInfo: archiveCustomerRow(customer, user),
      saleInfos: salespeople,
      labels: foundTags(visits, 4).map(({ speechName }) => speechName),
      communicationDimensions: [1, 2, 3].flatMap(dimensions),
      portraitDimensions: dimensions(4),
      visitInfos: visits.map(visit => ({
        id: visit.id,
        thirdId: visit.isLive ? '' : `LF${visit.id}`,
        visitSpecial: Boolean(visit.special),
        visitTime: toMinute(visit.startTime),
        bindAudios: visit.recordingIds.length > 0,
        audiosDuration: world.recordings.ofVisit(visit.id).reduce((sum, { duration }) => sum + duration, 0),
        saleInfos: saleInfos([visit]),
      })),
    }
  },
})
