import type { ClueQuery } from './api'

/** What the filter page chooses; times are days. */
export interface ClueFilter {
  clueStatusList: number[]
  followSaleIds: string[]
  importStartTime: string
  importEndTime: string
  lastFollowStartTime: string
  lastFollowEndTime: string
}

/** The event with the filter that was chosen: unlike a line between the pages it outlives a reload. */
export const applyClueFilter = 'QV_APP_CUSTOMER_APPLY_CLUE_FILTER'

declare module '@/platform/events' {
  interface Events {
    [applyClueFilter]: ClueFilter
  }
}

export const emptyClueFilter = (): ClueFilter => ({
  clueStatusList: [],
  followSaleIds: [],
  importStartTime: '',
  importEndTime: '',
  lastFollowStartTime: '',
  lastFollowEndTime: '',
})

export const isFiltered = (filter: ClueFilter) => Object.values(filter).some(value => value.length > 0)

const from = (day: string) => day && `${day} 00:00:00`
const until = (day: string) => day && `${day} 23:59:59`

export const clueQueryOf = (keyword: string, filter: ClueFilter): Omit<ClueQuery, 'page' | 'size'> => ({
  keyword,
  statuses: filter.clueStatusList,
  ownerUserIds: filter.followSaleIds,
  importTimeStart: from(filter.importStartTime),
  importTimeEnd: until(filter.importEndTime),
  lastFollowTimeStart: from(filter.lastFollowStartTime),
  lastFollowTimeEnd: until(filter.lastFollowEndTime),
})
