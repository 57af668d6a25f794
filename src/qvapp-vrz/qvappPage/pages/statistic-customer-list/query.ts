/*
 * Turns the record behind a statistics figure into what the customer list needs: lines that
 * describe the selection and the query that fetches it. Both depend on `dataType`, which decides
 * which fields of the record count. The list with analysis shares the basic part of the query but
 * takes its other fields unchanged. The role decides separately which kind of card is shown.
 */
import { type InfoLine, infoLinesOf, type StatisticalParams } from '@/qvapp-vrz/util/statisticalParams'

/** These sources are split by firm, so their slice belongs to the source line and is no way of knowing. */
const firmSources = ['中介机构', '中介分销']

function linesOf(record: StatisticalParams, isConsultant: boolean): InfoLine[] {
  const { dataType, name, knowWay, saleName, option, selectIName } = record
  const lines = infoLinesOf(record)
  // For a firm source the two names form one line, such as 中介机构-安家. For other sources `knowWay`
  // gets a line of its own further down.
  const isFirm = firmSources.includes(name ?? '')
  if (dataType === 2 && name)
    lines.push({ label: '客户来源', value: isFirm && knowWay ? `${name}-${knowWay}` : name })
  if (dataType === 1 && saleName && !isConsultant) lines.push({ label: '置业顾问', value: saleName })
  if (dataType === 2 && knowWay && !isFirm) lines.push({ label: '认知途径', value: knowWay })
  if (dataType === 3 && option?.name) lines.push({ label: selectIName || '意向级别', value: option.name })
  return lines
}

/**
 * Only the first project is used. An empty `teamId` is left out altogether, but "-1" passes, being
 * a non-empty string.
 */
const baseQuery = ({ searchType, dataType, estateIds, startTime, endTime, teamId }: StatisticalParams) => ({
  searchType,
  dataType,
  estateId: estateIds?.[0] ?? '',
  startTime,
  endTime,
  customerSearch: '',
  ...(teamId && { teamId }),
})

export function buildStatisticCustomerQuery(
  record: StatisticalParams,
  isConsultant: boolean,
  pageSource = '',
) {
  const { dataType, level, channelIds, ident, option } = record
  // `saleIds` takes precedence over `customerId`. Either may be a single id or a list; `flat`
  // below turns "5" into ["5"] and leaves a list as it is.
  const sales = record.saleIds || record.customerId
  const query: Record<string, any> = {
    ...baseQuery(record),
    ...(level && { level }),
    ...(sales && { saleIds: [sales].flat() }),
    ...(pageSource === 'newAnalyze' && { ...(channelIds && { channelIds }), ...(ident && { ident }) }),
  }
  if (dataType === 2 || dataType === 3) {
    // The same option travels under a different name for each of the two types.
    query[dataType === 2 ? 'attribution' : 'analysis'] = option
    // Compared as a string because the id may be a number or text. The field stays in the query,
    // but empty.
    if (String(query.teamId) === '-1') query.teamId = ''
    // `&&=` keeps a missing list missing. A list of just "-1" becomes empty rather than being
    // removed.
    query.saleIds &&= query.saleIds.filter((id: unknown) => String(id) !== '-1')
  }
  return { queryOptions: linesOf(record, isConsultant), query }
}

/** The query of the list with analysis, from the record's `newParams`. */
export const analysisListQuery = (newParams: StatisticalParams) => ({
  ...baseQuery(newParams),
  saleIds: newParams.saleIds,
  channelIds: newParams.channelIds,
  ident: newParams.ident,
})

/** The card that the role gets; the other roles get none. */
export function typeCustomerItem(roleCode: string, { teamId }: { teamId?: unknown }) {
  // `type` is "1" only when the query names a team other than "-1".
  if (roleCode === 'XSJL')
    return { variant: 'manager', type: teamId && String(teamId) !== '-1' ? '1' : '' } as const
  if (roleCode === 'TDJL') return { variant: 'team', type: '' } as const
  if (roleCode === 'ZYGW') return { variant: 'consultant', type: '' } as const
}
