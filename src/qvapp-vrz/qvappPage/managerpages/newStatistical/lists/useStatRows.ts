import { markRaw } from 'vue'
import { usePagedList } from '@/composables/usePagedList'
import type { LooseRecord } from '@/utils/looseFields'
import { readListRows, readListTotal } from '../helpers/listRows'
import { unwrapStatAnswer } from '../helpers/saleManagerStatApi'
import type { RowSource } from './listKinds'

interface StatQuery {
  source: RowSource
  body: LooseRecord
}

/** The paged rows of a list or a search. `reset({ source, body })` starts it, unless `params` has the body. */
export function useStatRows(params?: () => Partial<StatQuery>) {
  /** Later pages may come without it. */
  let total: any
  return usePagedList<LooseRecord, StatQuery>(
    async ({ source, body, page, size }) => {
      const payload = unwrapStatAnswer(await source.request({ ...body, pageNo: page, pageSize: size }))
      // A customer may stand behind a figure several times, so a row is told by its position.
      const content = readListRows(payload).map((row, at) =>
        markRaw({ ...source.map(row), rowKey: `${page}-${at}` }),
      )
      total = readListTotal(payload) ?? (page > 1 ? total : 0)
      return { content, total }
    },
    { params, size: 20, key: 'rowKey', showCompletedIfLimitCount: 1 },
  )
}

export type StatRows = ReturnType<typeof useStatRows>
