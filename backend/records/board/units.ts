/** The data cards' view of the statistics: one scope per project of the chosen organisation nodes. */
import type { Call } from '#backend/server/service'
import { world } from '#backend/world'
import type { Estate } from '#backend/world/organisation'
import { mean, percent } from './figures'
import { durationRows, ordinalOf, performanceRows, scoreRows } from './rows'
import { customersIn, estateScope, ofStaff, visitsIn, type Row, type Scope, type VisitRow } from './scope'
import { executionRows, itemsOf, speechRows } from './speech'

/**
 * A project together with the rows its figures may count. The scope can be narrower than the
 * estate, so figures have to start from `scope`, not from the estate's id.
 */
export interface Project {
  estate: Estate
  scope: Scope
}

/** The user's projects under the request's `orgNodes`. Consultants see only their own records. */
export function projectsOf({ body, user, session }: Call): Project[] {
  // Ids are compared as text, since a Set does not match 7 with "7". A request without `orgNodes`
  // leaves the set empty and so gets no projects, not all of them.
  const ids = new Set((body?.orgNodes ?? []).map((node: { id: unknown }) => String(node.id)))
  return world
    .estatesOf(session.tenantId)
    .filter(({ id, opId, tenantId }) => id in user.roles && [id, opId, tenantId].some(one => ids.has(one)))
    .map(estate => {
      // `body` is read without `?.` because without a body `ids` is empty and no estate gets this
      // far.
      const scope = estateScope(estate.id, body.startTime, body.endTime)
      return { estate, scope: world.people.manages(user, estate.id) ? scope : ofStaff(scope, [user.id]) }
    })
}

export const scopesOf = (projects: Project[]) => projects.map(({ scope }) => scope)

/** One entry per project or per consultant, named as the rankings name them. */
export const rankingUnits = (call: Call, byUser: boolean) =>
  projectsOf(call).flatMap(({ estate, scope }): { names: object; scope: Scope }[] => {
    const names = { estateName: estate.showName }
    if (!byUser) return [{ names, scope }]
    // A scope without users adds no entry here, while by project it still adds one.
    return scope.userIds.map(userId => ({
      names: { ...names, userName: world.people.get(userId).name },
      scope: ofStaff(scope, [userId]),
    }))
  })

const dealRate = (rows: Row[]) => percent(rows.filter(row => row.customer.dealStatus).length, rows.length)

/** `stage` is "all", "first", "second" or "third". */
export function basicFigures(scopes: Scope[], stage = 'all'): Record<string, number> {
  const atStage = ({ visit }: VisitRow) => stage === 'all' || ordinalOf(visit).startsWith(stage)
  const visits = scopes.flatMap(visitsIn).filter(atStage)
  // Holds the customer objects themselves, so `has` below matches by identity, not by id.
  const visited = new Set(visits.map(row => row.customer))
  // Within a stage, `transfer` divides by the customers with a visit at that stage, whatever stage
  // the deal came at. For "all" the customers are not checked against the visits.
  return {
    visit: visits.length,
    cover: mean(scopes.flatMap(scope => performanceRows(scope, 'audio')).filter(atStage)),
    speech: mean(executionRows(scopes.flatMap(scope => speechRows(scope)).filter(atStage), itemsOf(1))),
    transfer: dealRate(
      scopes.flatMap(scope => customersIn(scope)).filter(row => stage === 'all' || visited.has(row.customer)),
    ),
  }
}

/**
 * Rows of all scopes are joined before averaging, so a project with many rows weighs more than one
 * with few. The duration covers first visits only, while `visitNum` counts every visit.
 */
export const transferFigures = (scopes: Scope[]) => ({
  visitNum: scopes.flatMap(visitsIn).length,
  durationAvg: mean(scopes.flatMap(scope => durationRows(scope, { visitType: 'first' }))),
  serviceScore: mean(scopes.flatMap(scope => scoreRows(scope))),
  coverAvgRate: mean(scopes.flatMap(scope => performanceRows(scope, 'audio'))),
  transferAvgRate: dealRate(scopes.flatMap(scope => customersIn(scope))),
})
