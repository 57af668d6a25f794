/*
 * Answers the score card routes by computing scores from visits and laying manual calibrations
 * over them. Requests pass through subjectOf, which settles whether one visit or all visits of a
 * customer are meant; scored then adds the computed score and the calibration history kept under
 * the same key. The reset route puts a new entry at the front of that history, and later reads
 * take the front entry as the current one.
 */
import type { ReachPoint, ScoredVisit, ScoreFlow, ServiceScoreCard } from '@/api/visitScoreApi'
import { recordingsOf, scoreOf, tagsOf } from '#backend/records/scoreRecords'
import { isOfClinic } from '#backend/records/visitDetailRecords'
import { keep } from '#backend/server/kept'
import { type Call, defineService, refuse } from '#backend/server/service'
import { requireCustomer } from '#backend/services/customer/customers'
import { stamp } from '#backend/world/time'

interface Calibration {
  createTime: string
  /**
   * Tells manual entries apart from the computed one, which the flow list adds with type 1.
   */
  type: 2
  /**
   * With 1 the entry withdraws the manual score, so the computed one shows again.
   */
  hasReset: 0 | 1
  operatorUserName: string
  score: number
}
/** By visit id, or by customer for all visits; the newest first. */
const calibrations = keep('score calibrations', () => new Map<string, Calibration[]>())

/** Each badge line's service scores its own visits only. */
function scoredVisit({ request, world }: Call, id: unknown) {
  const visit = world.visits.find(id) ?? refuse('400', '来访记录不存在')
  // Group 1 is filled for /lunex-ai-voice/ and undefined for /ai-voice/, so the first accepts
  // clinic visits and the second the others. Paths under out/ or outside both prefixes do not
  // match and skip this check.
  const service = /^\/(lunex-)?ai-voice\/(?!out\/)/.exec(new URL(request.url).pathname)
  return !service || Boolean(service[1]) === isOfClinic(visit) ? visit : refuse('400', '来访记录不存在')
}

function subjectOf(call: Call) {
  const { customers, visits: allVisits } = call.world
  // Body fields win over query fields of the same name.
  const { customerId, visitId, visitTimes } = { ...call.query, ...call.body }
  const named = visitId ? scoredVisit(call, visitId) : undefined
  const customer = requireCustomer(call, named?.vorId ?? customers.byAivoice(customerId)?.vorId)
  const all = allVisits.ofCustomer(customer.vorId)
  // A visitId takes precedence over visitTimes. Without either, Number(undefined) is NaN, which
  // equals no ordinal, so the subject becomes all visits of the customer.
  const visit = named ?? all.find(({ ordinal }) => ordinal === Number(visitTimes))
  return { customer, visit, visits: visit ? [visit] : all, key: visit?.id ?? customer.vorId }
}

function scored(call: Call) {
  const subject = subjectOf(call)
  const history = calibrations.get(subject.key) ?? []
  // Only the newest entry counts: a reset at the front gives null even when older entries hold
  // scores. A manual score of 0 is kept, and ?? in the card route respects it.
  const manual = history[0] && !history[0].hasReset ? history[0].score : null
  return { ...subject, ...scoreOf(subject.customer, subject.visits), history, manual }
}

/**
 * Groups follow the order in which their names first appear in the tags, and none is empty.
 */
const byGroup = <T extends { dimensionName: string }>(tags: T[]) =>
  [...new Set(tags.map(tag => tag.dimensionName))].map(name => ({
    name,
    tags: tags.filter(tag => tag.dimensionName === name),
  }))

export default defineService({
  'GET /ai-voice/visit-score/card/selling-point-reach-record': call => {
    const { customer, visits } = subjectOf(call)
    const customerId = customer.aivoiceId
    const rows = visits.map((visit): ScoredVisit => {
      const recordings = recordingsOf([visit])
      return {
        customerId,
        visitId: visit.id,
        visitTimes: Math.min(5, visit.ordinal),
        visitCount: Math.min(5, visit.ordinal),
        visitTime: visit.startTime,
        dealStatus: visit === visits.at(-1) ? customer.dealStatus : 0,
        visitSpecial: Boolean(visit.special),
        audioCount: recordings.length,
        audioIds: recordings.map(({ id }) => id),
        hasVideo: recordings.some(({ hasVideo }) => hasVideo),
      }
    })
    // The leading row with -1 stands for all visits together.
    return [{ customerId, visitTimes: -1, visitCount: -1 }, ...rows]
  },
  'POST /ai-voice/visit-score/card/info': (call): ServiceScoreCard => {
    const { manual, aiScore, items } = scored(call)
    return { serviceScore: manual ?? aiScore, visitScoreDetailList: items }
  },
  'POST /ai-voice/visit-score/card/detail/info': call =>
    scored(call).items.find(({ scoringType }) => scoringType === Number(call.body.type)),
  'POST /ai-voice/visit-score/card/flow/list': (call): ScoreFlow => {
    const { manual, aiScore, history, visits } = scored(call)
    // Gives the last visit that has ended, or an empty array, so the computed entry is simply left
    // out when no visit has ended.
    const assessed = visits.filter(({ endTime }) => endTime).slice(-1)
    // An aiScore of -1 means that nothing could be computed; noScore also requires that no manual
    // score stands in for it.
    return {
      serviceScore: manual,
      aiServiceScore: aiScore,
      noScore: manual === null && aiScore === -1,
      scoreFlowVOList: [
        ...history,
        ...assessed.map(({ endTime }) => ({ createTime: endTime, type: 1, score: aiScore })),
      ],
    }
  },
  'POST /ai-voice/visit-score/card/reset': call => {
    const { customer, visit, key, history, aiScore } = scored(call)
    if (!call.world.people.manages(call.user, customer.estateId)) refuse('403', '仅管理者可以校准评分')
    const hasReset = Number(call.body.hasReset) === 1 ? 1 : 0
    const score = hasReset ? aiScore : Number(call.body.score)
    // Written as a negated range check so that NaN, from a missing or non-numeric score, is
    // refused as well.
    if (!hasReset && !(score >= 0 && score <= 100)) refuse('400', '评分须在0到100之间')
    calibrations.set(key, [
      { createTime: stamp(), type: 2, hasReset, operatorUserName: call.user.name, score },
      ...history,
    ])
    // Calibrating all visits also updates the score on the customer, with -1 raised to 0.
    // Calibrating a single visit leaves the customer as it is.
    if (!visit) customer.serviceScore = Math.max(0, score)
  },
  'POST /ai-voice/visit-score/card/label/detail': call =>
    byGroup(tagsOf(subjectOf(call).visits, 4).filter(({ count }) => count)).map(({ name, tags }) => ({
      labelGroup: name,
      labelValue: tags.map(({ speechName }) => speechName),
    })),
  'POST /ai-voice/visit-score/card/selling-point-reach': (call): { points: ReachPoint[] } => {
    const { visits } = subjectOf(call)
    const dimensions = byGroup(tagsOf(visits, Number(call.body.type))).map(({ name, tags }) => {
      // Counts tags with at least one match, while matchCount below is the number of matches of
      // one tag. Two matched tags out of three give a rate of 67.
      const count = tags.filter(tag => tag.count).length
      const speeches = tags.map(({ speechId, speechName, audioIds, count: matchCount }) => ({
        speechId,
        speechName,
        audioIds,
        matchCount,
      }))
      return { name, count, total: tags.length, rate: Math.round((100 * count) / tags.length), speeches }
    })
    return { points: dimensions.length ? [{ visitTime: visits.at(-1)!.startTime, dimensions }] : [] }
  },
  'POST /ai-voice/visit-score/card/diagnosis': call => {
    const { visit, dimensions } = scored(call)
    return { visitId: visit?.id, contractVersion: 3, dimensions }
  },
  'POST /ai-voice/visit-score/card/diagnosis/aggregate': call => {
    const { customer, visits, dimensions, communication } = scored(call)
    // Visits without a recording count towards visitCount but not towards the sample.
    const analyzedVisitCount = visits.filter(({ recordingIds }) => recordingIds.length).length
    return {
      customerId: customer.aivoiceId,
      visitCount: visits.length,
      analyzedVisitCount,
      dimensions: dimensions.map(dimension => ({ ...dimension, sampleCount: analyzedVisitCount })),
      ...(dimensions.length
        ? { status: 'READY', chartStatus: 'AVAILABLE', totalScore: communication }
        : { status: 'NO_DATA', chartStatus: 'UNAVAILABLE' }),
    }
  },
  'GET /panke/risk/vor/list': call => ({
    risk: {
      tags: tagsOf(subjectOf(call).visits, 3).map(({ count, audioIds, ...tag }) => ({
        ...tag,
        hasSelected: count > 0,
        matchesCount: count,
        matches: audioIds.map(audioId => ({ audioId })),
      })),
    },
  }),
  // Customers who came again have a review podcast.
  'GET /customer/customer/detail/super-six': call => {
    const { vorId, visitCount } = requireCustomer(call, call.query.vorId)
    return { ifHave: visitCount > 1, url: `${call.origin}/web/podcast?vorId=${vorId}` }
  },
})
