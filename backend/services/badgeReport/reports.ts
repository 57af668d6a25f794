/**
 * A report is a period of a project, and its figures come from the data board's rows. Its id is "91" (a day) or
 * "92" (a week), the project's id, and how many such periods it lies back. "latest" is today's in the own project.
 */
import { estateScope, visitsIn, type Scope, type VisitRow } from '#backend/records/board/scope'
import { modelItems, modelsOf } from '#backend/records/board/speech'
import { faceOf } from '#backend/records/customerRecords'
import { keep } from '#backend/server/kept'
import { type Call, refuse } from '#backend/server/service'
import { world } from '#backend/world'
import { maskPhone } from '#backend/world/names'
import { day, stamp } from '#backend/world/time'

export interface Report extends Scope {
  id: string
}

export function reportOf(id: string): Report {
  const [, kind, estateId, back] = /^9([12])(\d{4})(\d{1,3})$/.exec(id) ?? []
  if (!estateId || !world.estates.some(estate => estate.id === estateId)) refuse('404', '报告不存在或已过期')
  const length = kind === '1' ? 1 : 7
  const date = (daysAgo: number) => stamp(Date.now() - daysAgo * day).slice(0, 10)
  const last = Number(back) * length
  return { id, ...estateScope(estateId, `${date(last + length - 1)} 00:00:00`, `${date(last)} 23:59:59`) }
}

export function managedReport(
  { params, query, body, user, session }: Call,
  id = String(params.reportId ?? query.reportId ?? body?.reportId),
): Report {
  const report = reportOf(id === 'latest' ? `91${session.estateId}0` : id)
  const mayRead = report.estateId === session.estateId && world.people.manages(user, report.estateId)
  return mayRead ? report : refuse('403', '仅项目管理人员可以查看')
}

export const newestFirst = (scope: Scope) =>
  visitsIn(scope).sort((a, b) => b.visit.startTime.localeCompare(a.visit.startTime))
export const isBound = ({ visit }: VisitRow) => visit.recordingIds.length > 0
export const isUnprocessed = (row: VisitRow) => !isBound(row) && !row.visit.special
export const stageOf = ({ visit }: VisitRow) => 30 + Math.min(visit.ordinal, 5)

/** The items of the first model of a category: 1 sales talk, 2 needs, 3 risks, 4 labels. */
export const pointsOf = (category: number) => modelItems(modelsOf(category)[0].id)
/** Rates below these are marked. */
export const targets = { speech: 40, demand: 30, coverage: 90 }

export function userOf(userId: string) {
  const { id, name, avatar } = world.people.get(userId)
  return { id, name, avatar }
}
export const customerOf = ({ customer }: VisitRow) => ({
  name: customer.name,
  phone: maskPhone(customer.phone),
  gender: customer.gender,
  avatar: faceOf(customer),
})

const marked = keep('viewed visits', () => new Set<string>())
export const markViewed = (visitId: string) => void marked.add(visitId)
/** Visits older than three days count as viewed. */
export const isViewed = ({ visit }: VisitRow) =>
  marked.has(visit.id) || visit.startTime < stamp(Date.now() - 3 * day)

export const openWork = (scope: Scope) =>
  scope.userIds.map(userId => {
    const rows = visitsIn({ ...scope, userIds: [userId] })
    return {
      user: userOf(userId),
      noDealVisitCount: rows.filter(isUnprocessed).length,
      noDealCusCount: rows.filter(row => !isViewed(row)).length,
    }
  })
