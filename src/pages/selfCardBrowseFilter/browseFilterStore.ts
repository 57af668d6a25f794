/** The visitor list's filter: the filter page writes it, the list reads it. */
import type { VisitorQuery } from '../selfCard/cardApi'

export interface BrowseFilter {
  keyword: string
  /** First and last day as "YYYY-MM-DD", or none. */
  days: string[]
  browseType: '' | 'viewed' | 'asked'
}

let stored: BrowseFilter | undefined
export const getBrowseFilter = () => stored
export const setBrowseFilter = (filter?: BrowseFilter) => void (stored = filter)

export const queryOfFilter = ({ keyword, days: [first, last], browseType }: BrowseFilter): VisitorQuery => ({
  groupType: browseType === 'asked' ? 'TOTAL_QA' : 'TOTAL_VISIT',
  keyword,
  ...(first && last && { startTime: `${first} 00:00:00`, endTime: `${last} 23:59:59` }),
})
