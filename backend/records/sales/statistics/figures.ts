import { type Call, refuse } from '../../../server/service'
import { groupBy } from '../../../world/groupBy'
import { estatesOf, teams } from '../../../world/organisation'
import { people } from '../../../world/people'
import { profileFields } from '../../../world/profile'
import { channels, knowWays, pathOf } from '../../../world/sales/catalogue'
import { opportunities } from '../../../world/sales/opportunities'
import { moduleRoleOf } from '../../moduleSession'
import type { Fact } from './facts'
import { type Period, previousOf, within } from './periods'

/** The projects whose figures the user may read: an administrator sees the whole tenant's. */
export const statEstates = (call: Call) =>
  estatesOf(call.session.tenantId).filter(
    ({ id, enable }) =>
      id === call.session.estateId || (enable && (id in call.user.roles || moduleRoleOf(call) === 'other')),
  )

/** The app's own id of the project that a request names by its module id; the session's when it names none. */
export function statEstateId(call: Call, moduleId: unknown): string {
  if (!moduleId) return call.session.estateId
  const estate = statEstates(call).find(one => one.moduleId === String(moduleId))
  return estate?.id ?? refuse('403', '暂无该项目的查看权限')
}

export const round2 = (value: number) => Math.round(value * 100) / 100
export const countOf = (rows: Fact[]) => rows.length
export const moneyOf = (rows: Fact[]) => rows.reduce((sum, row) => sum + row.money, 0)
export const wanOf = (rows: Fact[]) => round2(moneyOf(rows) / 10_000)
export const areaOf = (rows: Fact[]) => round2(rows.reduce((sum, row) => sum + row.area, 0))
export const percentOf = (part: number, whole: number) => (whole ? round2((part / whole) * 100) : 0)

/** Each customer once, in order of first appearance. */
export const customersOf = (rows: Fact[]) => [...new Set(rows.flatMap(row => row.customer ?? []))]

export const newestFirst = (rows: Fact[]) =>
  [...rows].sort((a, b) => Number(a.time < b.time) - Number(a.time > b.time))

/** The change against the period before, in percent; `ratio` is null when there is nothing to compare with. */
export function comparison(allTimes: Fact[], period: Period, measure = countOf) {
  const now = measure(within(allTimes, period))
  const previous = previousOf(period)
  const before = previous && measure(within(allTimes, previous))
  if (!before) return { ratio: null, trend: '' }
  return {
    ratio: Math.abs(percentOf(now - before, before)),
    trend: now > before ? 'UP' : now < before ? 'DOWN' : '',
  }
}

export interface FactGroup {
  id: string
  name: string
  rows: Fact[]
}

/** Groups, largest first. Rows for which `keyOf` returns nothing are left out. */
export function groupsOf(
  rows: Fact[],
  keyOf: (row: Fact) => string | undefined,
  nameOf = (id: string) => id,
) {
  return [...groupBy(rows, keyOf)]
    .flatMap(([id, rows]): FactGroup[] => (id ? [{ id, name: nameOf(id), rows }] : []))
    .sort((a, b) => b.rows.length - a.rows.length)
}

/** Stands for "no team" and "no consultant", so that the groups add up to the total. */
export const nobody = '0'
export const teamIdOf = (row: Fact) => row.teamId || nobody
export const saleIdOf = (row: Fact) => people.find(row.consultantId)?.saleId ?? nobody
export const teamNameOf = (id: string) => teams.find(team => team.id === id)?.name ?? '未分组'
export const channelNameOf = (id: string) => pathOf(channels, id).at(-1)?.name ?? '其他'

export const byTeam = (rows: Fact[]) => groupsOf(rows, teamIdOf, teamNameOf)
/** The ids are the module's `saleId`s. */
export const bySale = (rows: Fact[]) => groupsOf(rows, saleIdOf, id => people.bySale(id)?.name ?? '未分配')
export const byChannel = (rows: Fact[]) => groupsOf(rows, row => row.channelId, channelNameOf)

/** How the customers behind the rows divide by intent, source and profile. */
export function dimensionsOf(estateId: string, rows: Fact[]) {
  const knowWayOf = ({ customer }: Fact) =>
    customer && pathOf(knowWays, opportunities.of(customer).knowWayId)[1]?.name
  const dimensions: [string, string, (row: Fact) => string | undefined][] = [
    ['intent', '意向级别', ({ customer }) => customer?.intentLevel && `${customer.intentLevel}级`],
    ['channel', '来源渠道', row => channelNameOf(row.channelId)],
    ['knowWay', '认知途径', knowWayOf],
    ...profileFields(estateId)
      .filter(field => field.values.length && !field.many)
      .slice(0, 4)
      .map(({ code, name }): (typeof dimensions)[0] => [code, name, row => row.customer?.profile[code]]),
  ]
  return dimensions.map(([id, name, keyOf]) => ({
    id,
    name,
    groups: groupsOf(rows, row => keyOf(row) || '未填写'),
  }))
}

/** Of the rows' customers: how many have visited and how many have bought by now. */
export function funnelOf(rows: Fact[]) {
  const all = customersOf(rows)
  return {
    visited: all.filter(one => one.visitCount).length,
    dealt: all.filter(one => one.visitCount && one.dealStatus > 1).length,
  }
}
