/*
 * Answers the staff capability routes: communication scores, deal scores, key figures, comparisons
 * of two people and the visits behind one dimension. The usual path turns the request into a time
 * window, collects the visits of the session's estate in it and hands them to the shared figure
 * helpers, once for the person and once for the team. Missing data travels as null, which keeps a
 * person without visits apart from one who scored zero.
 */
import {
  cursorPage,
  detailPath,
  requireStaff,
  staffPath,
  type Window,
  windowOf,
} from '#backend/records/staff/access'
import {
  analysed,
  type Dimension,
  dimensionMax,
  dimensions,
  figuresOf,
  mean,
  metricCatalogue,
  modelId,
  passagesOf,
  percentOf,
  round,
  scoresOf,
  teamVisits,
  visitsOf,
} from '#backend/records/staff/figures'
import { type Call, defineService, refuse } from '#backend/server/service'
import { day, msOf } from '#backend/world/time'
import type { Visit } from '#backend/world/visits'

/**
 * The id is left out for the person the request is about; the compare routes pass it for the
 * right-hand side.
 */
const ownVisits = (call: Call, window: Window, id?: string) =>
  visitsOf(requireStaff(call, id).id, call.session.estateId, window)
/**
 * Gives one list of visits per team member, so a caller can rate people one by one or flatten the
 * lists into a single pool.
 */
const teamOf = (call: Call, window: Window, id?: string) =>
  teamVisits(requireStaff(call, id), call.session.estateId, window)
/**
 * Positive when the left side is higher: 80 against 72 gives 8. One missing side makes the result
 * null, since treating it as 0 would show a false gap.
 */
const difference = (left: number | null, right: number | null) =>
  left === null || right === null ? null : round(left - right)

const definition = ({ dimensionId, code, name }: Dimension) => ({
  dimensionId,
  code,
  name,
  hierarchyLevel: 2,
  parentCode: 'communication_performance',
  parentName: '沟通表现',
  maxScoreStatus: 'CONSISTENT',
  weight: dimensionMax,
  maxScore: dimensionMax,
  definitionSource: 'CURRENT_CONFIG',
  definitionConfigVersion: '1',
  definitionModelId: modelId,
  versionGroups: [{ configVersion: '1', modelVersions: [{ modelId, modelVersion: '1' }] }],
})

/** Metric code, its figure, and the value that earns half the points. */
const dealRules = [
  ['DEAL_COUNT', 'deals', 2],
  ['DEAL_RATE', 'dealRate', 15],
  ['REVISIT_RATE', 'revisitRate', 30],
  ['DEAL_CYCLE', 'cycle', 20],
  ['HIGH_INTENT_RATE', 'intentRate', 30],
] as const
/** The board's drill-down pages know these figures by codes of their own. */
const drillCodes: Record<string, string> = { visits: 'reception_count', deals: 'deal_count' }
/**
 * With three rules of 20 points, a clinic total reaches 60 at most, against 100 for the five rules
 * above.
 */
const medicalRules = [
  ['BEAUTY_DEAL_RATE', 'dealRate', 15],
  ['BEAUTY_REVISIT_RATE', 'revisitRate', 30],
  ['BEAUTY_DEAL_CYCLE', 'cycle', 20],
] as const

/**
 * The prefix of the estate id alone decides this, so a new estate numbered 12… gets the medical
 * rules and the clinic payload.
 */
const isClinic = (estateId: string) => estateId.startsWith('12')
const clinicDimensions = [
  { code: 'needs_discovery', label: '需求挖掘' },
  { code: 'plan_explanation', label: '方案讲解' },
  { code: 'risk_disclosure', label: '风险告知' },
  { code: 'objection_handling', label: '异议处理' },
  { code: 'visit_invitation', label: '促成到诊' },
]

/** The second tenant runs clinics, and 江湾壹号 has deal scoring switched off. */
function dealCapability(call: Call, window: Window, id?: string) {
  const { estateId } = call.session
  if (estateId === '1102')
    return {
      ...window,
      status: 'DISABLED',
      capabilityStatus: 'DISABLED',
      scoreConfigStatus: 'DISABLED',
      metrics: [],
    }
  const rules = isClinic(estateId) ? medicalRules : dealRules
  // Length of the window in months of 30 days. The floor of one day keeps a very short or empty
  // window from dividing by zero.
  const months = Math.max(1, (msOf(window.endTime) - msOf(window.startTime)) / day) / 30
  const rate = (visits: Visit[]) => {
    const figures = figuresOf(visits)
    // The score is 20 * value / (value + half), which rises ever more slowly towards 20: with a
    // half value of 2, two deals a month earn 10 points and six earn 15. A cycle is better when
    // short, so half takes the place of value on top: 20 days earn 10 points and 60 days earn 5.
    return rules.map(([, figure, half]) => {
      const rawValue = visits.length ? figures[figure] : null
      // Only the deal count grows with the length of the window, so it alone is brought to a
      // monthly figure: six deals in 90 days become 2. Rates and the cycle pass unchanged.
      const value = rawValue !== null && figure === 'deals' ? round(rawValue / months) : rawValue
      return {
        rawValue,
        normalizedValue: value,
        score: value === null ? null : round((20 * (figure === 'cycle' ? half : value)) / (value + half)),
      }
    })
  }
  // The first figure decides whether there is a total. When it has a score, a later figure that is
  // null adds 0 instead of voiding the sum.
  const totalOf = (rated: ReturnType<typeof rate>) =>
    rated[0].score === null ? null : round(rated.reduce((sum, { score }) => sum + (score ?? 0), 0))
  const visits = ownVisits(call, window, id)
  const own = rate(visits)
  // Team members are rated singly and averaged afterwards, so someone with many visits weighs no
  // more than someone with few.
  const team = teamOf(call, window, id).map(rate)
  const status = visits.length ? 'AVAILABLE' : 'NO_DATA'
  // Ratings carry no code of their own: own and team entries match their rule by position, so they
  // must keep the order of rules.
  const metrics = rules.map(([code], at) => ({
    ...own[at],
    code,
    status: own[at].score === null ? 'NO_DATA' : 'AVAILABLE',
    maxScore: 20,
    participatesInScoring: true,
    sampleCount: visits.length,
    teamRawAverage: mean(team.map(one => one[at].rawValue)),
    teamNormalizedAverage: mean(team.map(one => one[at].normalizedValue)),
    teamAverage: mean(team.map(one => one[at].score)),
  }))
  return {
    ...window,
    status,
    capabilityStatus: status,
    scoreConfigStatus: 'CONFIGURED',
    factsStatus: 'READY',
    schemeVersionId: '1',
    totalScore: totalOf(own),
    teamTotalAverage: mean(team.map(totalOf)),
    teamMemberCount: team.length,
    metrics,
  }
}

/**
 * The id joins the dimension code and the visit id. The detail route finds its dimension by
 * building the same string, so both places must change together.
 */
function trigger(visit: Visit, dimension: Dimension) {
  const hitCount = passagesOf(visit, dimension).length
  const { dimensionId, code, name } = dimension
  return {
    triggerId: `${code}-${visit.id}`,
    visitId: visit.id,
    hitCount,
    modelId,
    dimensionId,
    dimensionCode: code,
    dimensionName: name,
    speechCode: String(percentOf(hitCount)),
    judgementDescription: `接待中是否主动、完整地完成${name}。`,
  }
}

export default defineService({
  [`GET ${detailPath}/capability` as const]: (call: Call) => {
    const window = windowOf(call.query)
    const { estateId } = call.session
    // For other estates this is false, and spreading false adds no keys.
    const clinic = isClinic(estateId) && {
      sourceReason: 'MEDICAL_COMMUNICATION',
      sourcePayload: { categories: [] },
    }
    // This clinic has defined its dimensions, but not how they are scored.
    if (estateId === '1202')
      return { ...window, ...clinic, status: 'NO_DATA', items: requireStaff(call) && clinicDimensions }
    const own = scoresOf(ownVisits(call, window))
    // Here the visits of the whole team form one pool, so the average is per visit, unlike the
    // deal scores, which average per person.
    const team = scoresOf(teamOf(call, window).flat())
    const status = own.count ? 'AVAILABLE' : 'NO_DATA'
    // values holds one average per dimension, in the order of dimensions.
    const rows = dimensions.map((dimension, at) => ({
      ...definition(dimension),
      individualSampleCount: own.count,
      teamSampleCount: team.count,
      individualAverage: own.values[at],
      teamAverage: team.values[at],
    }))
    return {
      ...window,
      ...clinic,
      status,
      communicationPerformance: {
        ...window,
        status,
        maxScore: 100,
        individualAverage: own.total,
        teamAverage: team.total,
        communicationPerformanceSampleCount: own.count,
        teamCommunicationPerformanceSampleCount: team.count,
        dimensions: rows,
      },
    }
  },
  [`GET ${detailPath}/deal-capability` as const]: (call: Call) => dealCapability(call, windowOf(call.query)),
  [`GET ${detailPath}/metrics` as const]: (call: Call) => {
    const window = windowOf(call.query)
    const own = figuresOf(ownVisits(call, window))
    const team = teamOf(call, window).map(figuresOf)
    // Figures the person lacks are dropped. Filtering and lookups use the catalogue's code; only
    // the code sent out is swapped for the drill-down one, since own and team know nothing of the
    // latter.
    return {
      items: metricCatalogue
        .filter(({ code }) => own[code] !== null)
        .map(metric => ({
          ...metric,
          code: drillCodes[metric.code] ?? metric.code,
          value: own[metric.code],
          teamAverage: mean(team.map(one => one[metric.code])),
        })),
    }
  },
  [`POST ${staffPath}/:userId/compare` as const]: (call: Call) => {
    const window = windowOf(call.body)
    // Index 0 is the person in the path and index 1 the one from the body; left, right and figures
    // below rely on that order.
    const sides = [ownVisits(call, window), ownVisits(call, window, call.body.rightUserId)]
    const [left, right] = sides.map(scoresOf)
    const figures = sides.map(figuresOf)
    // A value of 0 still counts as data. The plain metrics pass no maxScore, as only the
    // communication dimensions have an upper limit.
    const pair = (a: number | null, b: number | null, maxScore?: number) => ({
      left: { value: a, maxScore, hasData: a !== null },
      right: { value: b, maxScore, hasData: b !== null },
      difference: difference(a, b),
      hasData: a !== null && b !== null,
    })
    return {
      ...window,
      leftTotal: left.total,
      rightTotal: right.total,
      items: [],
      metrics: metricCatalogue.map(metric => ({
        ...metric,
        ...pair(figures[0][metric.code], figures[1][metric.code]),
      })),
      communicationPerformance: {
        status: left.count || right.count ? 'AVAILABLE' : 'NO_DATA',
        maxScore: 100,
        leftAverage: left.total,
        rightAverage: right.total,
        leftCommunicationPerformanceSampleCount: left.count,
        rightCommunicationPerformanceSampleCount: right.count,
        difference: difference(left.total, right.total),
        dimensions: dimensions.map((dimension, at) => ({
          ...definition(dimension),
          ...pair(left.values[at], right.values[at], dimensionMax),
        })),
      },
    }
  },
  [`POST ${staffPath}/:userId/compare/deal-capability` as const]: (call: Call) => {
    const window = windowOf(call.body)
    const { rightUserId } = call.body
    // Both sides share one window, so their monthly deal counts are comparable, but each brings
    // the averages of its own team.
    return {
      ...window,
      leftUserId: call.params.userId,
      rightUserId,
      left: dealCapability(call, window),
      right: dealCapability(call, window, rightUserId),
    }
  },
  [`GET ${detailPath}/triggers` as const]: (call: Call) => {
    const window = windowOf(call.query)
    const dimension =
      dimensions.find(({ code }) => code === call.query.dimensionCode) ?? refuse('400', '沟通维度不存在')
    // Keeps visits with at least one passage for the dimension, newest first. The paging below is
    // keyed by the same startTime, so order and key have to stay in step.
    const visits = analysed(ownVisits(call, window))
      .filter(visit => passagesOf(visit, dimension).length)
      .sort((a, b) => b.startTime.localeCompare(a.startTime))
    const page = cursorPage(
      visits,
      { cursorId: call.query.cursor, pageSize: call.query.pageSize },
      visit => visit.startTime,
    )
    // Taking the first passage for the reason works because visits without passages were filtered
    // out above.
    const items = page.items.map(visit => {
      const own = trigger(visit, dimension)
      const customer = call.world.customers.find(visit.vorId)
      const evidenceRef = { kind: 'AI_VOICE_TRIGGER', triggerId: own.triggerId, visitId: visit.id }
      return {
        ...own,
        evidenceRef,
        authorizationStatus: 'AUTHORIZED',
        triggerTime: visit.startTime,
        customerName: customer?.name,
        customerAvatar: customer?.avatar,
        reason: `顾问提到：“${passagesOf(visit, dimension)[0].text}”`,
        reasonStatus: 'AVAILABLE',
      }
    })
    // Over all time, the source of one early record is gone.
    const lost = Number(window.period === 'ALL' && !page.hasMore && items.length > 0)
    // The lost record is counted as a candidate but not returned: a last page of three items over
    // all time reports four candidates, three returned and PARTIAL.
    return {
      ...window,
      items,
      pageStatus: lost ? 'PARTIAL' : items.length ? 'READY' : 'EMPTY',
      hasMore: page.hasMore,
      nextCursor: page.nextCursorId,
      candidateCount: items.length + lost,
      returnedCount: items.length,
      accessDeniedCount: 0,
      sourceUnavailableCount: lost,
      fieldUnavailableCount: 0,
    }
  },
  [`GET ${detailPath}/triggers/detail` as const]: (call: Call) => {
    const visit = call.world.visits.find(call.query.visitId)
    const dimension = dimensions.find(({ code }) => call.query.triggerId === `${code}-${visit?.id}`)
    // An unknown visit, a visit of someone else and a trigger id that does not fit the visit get
    // the same answer. requireStaff runs in all three cases.
    if (visit?.userId !== requireStaff(call).id || !dimension)
      return { status: 'UNAVAILABLE', reasonCode: 'SOURCE_MISSING' }
    const segments = passagesOf(visit, dimension).map(
      ({ audioId, role, beginTime, endTime, text }, index) => ({
        sequence: index + 1,
        audioId,
        role,
        startOffset: beginTime,
        endOffset: endTime,
        text,
      }),
    )
    return { status: 'RESOLVED', detail: { trigger: trigger(visit, dimension), segments } }
  },
})
