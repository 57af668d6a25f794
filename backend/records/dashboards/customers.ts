/** The customers behind a dashboard figure, and the ways in which they are split. */
import type { Call } from '../../server/service'
import { profileFields } from '../../world/profile'
import { channelTeams } from '../../world/sales/agents'
import { channelIds, channels, knowWays, pathOf } from '../../world/sales/catalogue'
import { opportunities } from '../../world/sales/opportunities'
import { allowsNode } from '../sales/customerQuery'
import type { Fact } from '../sales/statistics/facts'
import { type Period, periodOf, within } from '../sales/statistics/periods'
import { type Body, idsOf, ofStaff, oncePerCustomer, type Row, rowsOf } from './scope'

const unknown = '未填写'
export const isNewVisitor = (row: Fact) => row.visit?.ordinal === 1

/** The agencies' source has a fixed id in the statistics service. */
export const sourceIdOf = (channelId: string) => (channelId === channelIds.broker ? '32' : channelId)

export const knowWayOf = ({ customer, clue }: Fact) =>
  pathOf(knowWays, customer ? opportunities.of(customer).knowWayId : (clue?.knowWayId ?? ''))[1]?.name ??
  unknown

export const shopOf = ({ agent }: Fact) =>
  channelTeams.find(team => team.id === agent?.teamId)?.name ?? '其他'

/** How a source is split: agencies by firm (level 1) or shop (level 2), the others by way of knowing. */
export function sourceSliceOf(row: Fact, level: unknown) {
  if (row.channelId !== channelIds.broker) return knowWayOf(row)
  return Number(level) === 2 ? shopOf(row) : shopOf(row).replace(/..店$/, '')
}

export const dimensionFields = (estateId: string) => [
  {
    fieldId: 'intent',
    fieldName: '意向级别',
    of: (row: Fact) => row.customer?.intentLevel && `${row.customer.intentLevel}级`,
  },
  { fieldId: 'knowWay', fieldName: '认知途径', of: knowWayOf },
  ...profileFields(estateId)
    .filter(field => field.values.length && !field.many && field.name !== '认知途径')
    .map(({ code, name }) => ({
      fieldId: code,
      fieldName: name,
      of: (row: Fact) => row.customer?.profile[code],
    })),
]

export function dimensionReader(estateId: string, fieldId: unknown) {
  const field = dimensionFields(estateId).find(one => one.fieldId === fieldId)
  return (row: Fact) => field?.of(row) || unknown
}

/** Returns a function that gives the request's customers of a period, each once. */
export function customerRows(call: Call, body: Body = call.body): (period?: Period) => Row[] {
  const all = rowsOf(
    call,
    ({ 3: 'visit', 4: 'follow', 5: 'visit' } as const)[Number(body.searchType)] ?? 'newCustomer',
    body,
  )
  const sources = idsOf(body.channelIds)
  // Customers are counted before they are narrowed, so that the consultants add up to their team.
  return (period = periodOf(body)) =>
    ofStaff(call, oncePerCustomer(within(all, period)), body).filter(
      row =>
        allowsNode(sources, channels, row.channelId) &&
        (!body.ident || isNewVisitor(row) === (body.ident === 'new')),
    )
}
