import { usePagedList, type ListPage } from '@/composables/usePagedList'
import type { EssayFilter, EssayQuery } from './api/essay'

/** A filtered list of essays. Each request repeats the `total` and `totalPages` of the last response. */
export function useEssayList<T>(request: (query: EssayQuery) => Promise<{ data?: ListPage<T> }>) {
  let totals: Pick<EssayQuery, 'total' | 'totalPages'> = { totalPages: 1 }
  return usePagedList<T, Partial<EssayFilter>>(
    async query => {
      const { data } = await request({ ...query, ...totals })
      if (data) totals = { total: data.total, totalPages: data.totalPages }
      return data
    },
    { key: 'essayId' },
  )
}
