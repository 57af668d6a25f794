/*
 * Lists receptions in which finished pieces raised tags, running or past, and lets managers set
 * what is watched and how long a piece lasts. Consultants see alerts of their own visits, managers
 * those of the project. The settings routes all start with `managed`, which checks the right and
 * returns the project's rules; changes are written into that same object.
 */
import { phoneFor } from '#backend/records/customerRecords'
import { type Call, defineService, paged, refuse } from '#backend/server/service'
import { isWatched, rulesOf, strategies } from '#backend/world/alertRules'
import type { Reception } from '#backend/world/receptions'
import { stamp } from '#backend/world/time'

/** The AI receptionist of a project: whom it watches, and what it has noticed. */

function managed({ world, user, session }: Call) {
  // Guards reading the settings as well as changing them.
  if (!world.people.manages(user, session.estateId)) refuse('403', '暂无权限')
  return rulesOf(session.estateId)
}

function alertOf({ world, user }: Call, reception: Reception) {
  const { visit } = reception
  const customer = world.customers.find(visit.vorId)!
  // Collects tags in the order of the pieces, so the last is the most recent: pieces tagged [20]
  // and then [30] give `tagValue` 30. Without tags it is undefined.
  const tags = world.receptions
    .pieces(reception)
    .filter(({ status }) => status === 2)
    .flatMap(({ scene }) => scene.tags)
  return {
    customer: {
      id: customer.aivoiceId,
      vorId: customer.vorId,
      name: customer.name,
      phone: phoneFor(customer, user),
      gender: customer.gender,
      customerAvatar: customer.avatar.url ? customer.avatar : undefined,
    },
    visit: {
      id: visit.id,
      virtualId: visit.receptionId,
      visitTime: visit.startTime,
      visitCount: visit.ordinal,
      tagValue: tags.at(-1),
      majorSaleUser: { id: visit.userId, name: world.people.find(visit.userId)?.name ?? '' },
    },
  }
}

/**
 * Narrows both lists, which are gathered for the whole project, to what this user may see.
 */
const mine = ({ world, user, session }: Call, { visit }: Reception) =>
  visit.userId === user.id || world.people.manages(user, session.estateId)

export default defineService({
  'GET /vorane-audio/app/real/time/alerts-now-page': call => {
    const receptions = call.world.receptions.running(call.session.estateId)
    // Alerts have to be built before paging here, because the filter and the sort need their tag
    // and visit time. Receptions that are neither started by hand nor watched are left out even if
    // their scenes carry tags.
    const alerts = receptions
      .filter(reception => mine(call, reception) && (reception.isStarted || isWatched(reception)))
      .map(reception => alertOf(call, reception))
      .filter(({ visit }) => visit.tagValue)
      .sort((a, b) => b.visit.visitTime.localeCompare(a.visit.visitTime))
    return paged(alerts, call.query)
  },
  'GET /vorane-audio/app/real/time/alerts-history-page': call => {
    const receptions = call.world.receptions.alerted(call.session.estateId)
    const page = paged(
      receptions.filter(reception => mine(call, reception)),
      call.query,
    )
    // The history is already limited to receptions with alerts, so only the rows of the requested
    // page are built.
    return { ...page, content: page.content.map(reception => alertOf(call, reception)) }
  },

  'GET /real-time-rule/api/realtime-rule/app/strategy-selection/config': call => {
    const { strategy, strategyBy } = managed(call)
    // What a strategy watches is taken out of the list and stays on the server.
    return {
      checkedStrategyTemplateId: strategy,
      assignmentRuleId: `45${call.session.estateId}`,
      effectiveStrategies: strategies.map(({ watches: _, ...shown }) => shown),
      lastUpdatedByName: strategyBy.by,
      lastUpdatedAt: strategyBy.at,
    }
  },
  'PUT /real-time-rule/api/realtime-rule/app/strategy-selection/select': call => {
    const now = managed(call)
    const id = String(call.body.strategyTemplateId)
    // Checked against the known strategies before writing, so the rules can't point to one that
    // doesn't exist.
    if (!strategies.some(({ strategyTemplateId }) => strategyTemplateId === id))
      refuse('400', '策略不存在或已失效')
    // The choice, its author and its time are written together, so the line "last updated by"
    // matches the strategy shown.
    Object.assign(now, { strategy: id, strategyBy: { by: call.user.name, at: stamp() } })
  },
  'GET /vorane-audio/app/real/time/logic-file-config': call => {
    const { seconds, secondsBy } = managed(call)
    return { thresholdSeconds: seconds, lastUpdatedUserName: secondsBy.by, lastUpdatedTime: secondsBy.at }
  },
  'PUT /vorane-audio/app/real/time/logic-file-config': call => {
    const now = managed(call)
    const seconds = Number(call.body.thresholdSeconds)
    // The condition is negated as a whole so that NaN is refused too: 'abc' fails both
    // comparisons. The limits 30 and 3600 are themselves allowed.
    if (!(seconds >= 30 && seconds <= 3600)) refuse('400', '分段时长须在 30 秒到 60 分钟之间')
    Object.assign(now, { seconds, secondsBy: { by: call.user.name, at: stamp() } })
  },
})
