import type { DateChipRange } from '@/components/picker/periodChips'
import { openPage, pageUrl, switchTab } from '@/platform/pages'
import type { Moved } from '@/platform/pages'
import type { Id } from '@/qvapp-vrz/util/api/records'
import type { SearchParams } from '../marketingPages/customerList/filter'
import type { PersonRow, RankRow } from './records'

export interface TeamStatisticsParams {
  item: RankRow
  /** "zm" for a recruitment row. */
  type?: string
  sourceType: number
  selectDate: DateChipRange
  selectDateIndex: number
}

/** In-memory hand-over between the channel staff's pages. */
export const marketingGlobalData = {
  searchParams: undefined as SearchParams | undefined,
  teamStatisticsParams: undefined as TeamStatisticsParams | undefined,
  /** Ids to reallocate, by the key that the page gets as `q`. */
  selections: new Map<string, Id[]>(),
}

const pathOf = (name: string) => `/qvapp-marketing/marketingPages/${name}/index`

export const openMarketingPage = (name: string, query?: Record<string, unknown>) =>
  openPage(pageUrl(pathOf(name), query))

export async function openFiltered(name: string, query: Record<string, unknown>, searchParams: SearchParams) {
  marketingGlobalData.searchParams = searchParams
  const moved = await openMarketingPage(name, query)
  // A page that did not open leaves its filter behind for the next one.
  if (marketingGlobalData.searchParams === searchParams) marketingGlobalData.searchParams = undefined
  return moved
}

export function takeSearchParams() {
  const { searchParams } = marketingGlobalData
  marketingGlobalData.searchParams = undefined
  return searchParams ?? {}
}

let reallocation: Promise<Moved> | undefined
/** Every opening has a key of its own, so a second tap while the page loads would open it twice. */
export function openReallocation(kind: 'select' | 'broker', ids: Id[]) {
  if (reallocation) return reallocation
  const q = `${kind}_${Date.now()}`
  marketingGlobalData.selections.set(q, [...ids])
  const name = kind === 'broker' ? 'allocationBroker' : 'allocation'
  reallocation = openMarketingPage(name, { q })
  return reallocation.finally(() => (reallocation = undefined))
}

/** The form is a tab page unless the role's menu leaves it out. */
export async function openRecommend() {
  const moved = await switchTab(pathOf('customerRecommend'))
  if (!moved.ok) await openMarketingPage('customerRecommend')
}

/** Opens the customers of one broker in the downline of `staffId`. */
export function openBrokerCustomers(
  { agentId, repCount }: PersonRow,
  staffId?: Id,
  { selectDate, selectDateIndex }: SearchParams = {},
) {
  if (!Number(repCount)) return
  return openFiltered(
    'customerList',
    { queryType: selectDate ? 0 : 2, repAgentIds: agentId },
    {
      reportAgents: [agentId],
      sourceType: 2,
      repAgentIds: staffId ? [staffId] : [],
      ...(selectDate && { selectDate, selectDateIndex }),
    },
  )
}
