import { useDebounceFn } from '@vueuse/core'
import { reactive } from 'vue'
import { usePagedList } from '@/composables/usePagedList'
import { onPageLoad, queryTexts } from '@/platform/pages'
import { listOf } from '@/qv-base/http/dataOf'
import type { QuantumRequestName } from '../api/quantumApi'
import type { DateRangeChange } from '../utils/period'
import type { Tab } from './enum'
import { useDetailScope, type DetailScope } from './useDetailScope'

export interface RankedRow {
  label: string
  value: number
  [field: string]: any
}

export interface RankedSpec {
  readsQuery?: boolean
  /** The requests name the tenant and the project. */
  sendsAuth?: boolean
  tabs(scope: DetailScope): Tab[] | Promise<Tab[]>
  /** The request field that carries the open tab's id. */
  tabField: string
  firstTab?(scope: DetailScope): string
  request: QuantumRequestName
  /** The response is the whole list. Its tabs are locked while it loads instead of being debounced. */
  isUnpaged?: boolean
  /** Runs ahead of every first page, with the same request fields. */
  before?(params: object): Promise<unknown>
  row(entry: any): Pick<RankedRow, 'label' | 'value'>
  /** What the consultants' request takes from the tapped row. */
  rowFields: string[]
}

/** A ranked list under tabs, and the request for the consultants behind a row. */
export function useRankedPage(spec: RankedSpec) {
  const scope = useDetailScope(spec)
  const state = reactive({
    tabs: [] as Tab[],
    tab: '',
    isStarting: true,
    showPop: false,
    popParams: {} as Record<string, any>,
  })
  const selection = () => ({ [spec.tabField]: state.tab })

  const list = usePagedList<RankedRow>(
    async ({ page, size }): Promise<{ content: RankedRow[]; total: number; hasMore: boolean }> => {
      const params = { ...selection(), ...(!spec.isUnpaged && { page, size, total: list.total }) }
      if (page === 1) await spec.before?.(params)
      const data = await scope.ask(spec.request, params)
      const entries = listOf(spec.isUnpaged ? data : data?.content).filter(Boolean)
      const total = Number(data?.total) || 0
      const content = entries.map(entry => ({ ...entry, ...spec.row(entry) }))
      return { content, total, hasMore: total > (page - 1) * size + content.length }
    },
    { size: 30, showCompletedIfLimitCount: 30 },
  )

  onPageLoad(query => {
    void scope.start(spec.readsQuery ? queryTexts(query) : {}, async () => {
      state.tabs = await spec.tabs(scope)
      const first = state.tabs.find(({ id }) => id === spec.firstTab?.(scope)) ?? state.tabs[0]
      state.isStarting = false
      void openTab(first?.id ?? '')
    })
  })

  function openTab(id: string) {
    state.tab = id
    return list.reset()
  }
  const handleTab = spec.isUnpaged ? (id: string) => list.loading || openTab(id) : useDebounceFn(openTab, 300)

  function timeChange(change: DateRangeChange) {
    scope.setPeriod(change)
    return change.isNewDay || list.reset()
  }

  function openPop(row: RankedRow) {
    const fields = Object.fromEntries(spec.rowFields.map(field => [field, row[field]]))
    state.popParams = { ...scope.baseParams(), ...selection(), ...fields }
    state.showPop = true
  }

  return { scope, state, list, handleTab, timeChange, openPop }
}

export type RankedPage = ReturnType<typeof useRankedPage>
