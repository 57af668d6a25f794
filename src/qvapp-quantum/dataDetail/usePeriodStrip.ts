import { nextTick, reactive } from 'vue'
import { useReread } from '@/composables/useReread'
import type { QuantumRequestName } from '../api/quantumApi'
import { loadColumnPage, type ColumnPageState } from '../utils/detail'

export type Side = 'left' | 'right'

const emptyPages = (): ColumnPageState => ({
  left: { hasMore: true, offset: 0 },
  right: { hasMore: true, offset: 0 },
  content: [],
})

/** The columns of a period strip, paged at both ends. */
export function usePeriodStrip(name: QuantumRequestName, params: () => object) {
  const state = reactive({ conObj: emptyPages(), listLightIndex: 0, conMoreLoading: false, failed: false })

  async function getConlist(mode: 'init' | 'more', direction: Side) {
    // Every reload has pages of its own, which tells a late response apart.
    const { conObj, listLightIndex } = state
    const body = { ...params(), offset: conObj[direction].offset, size: 10, direction }
    const page = await loadColumnPage(name, body, mode, direction, conObj, listLightIndex)
    if (conObj !== state.conObj) return
    state.conMoreLoading = false
    if (page) state.listLightIndex = page.lightIndex
    else state.failed = mode === 'init'
  }

  function load() {
    Object.assign(state, { conObj: emptyPages(), conMoreLoading: false, failed: false })
    return getConlist('init', 'left')
  }

  /** The columns stay until the new ones arrive. */
  useReread(async () => {
    // On a new day the page first moves its period.
    await Promise.resolve()
    await nextTick()
    const { conObj } = state
    if (!conObj.content.length) return
    const pages = reactive(emptyPages())
    const body = { ...params(), offset: 0, size: 10, direction: 'left' }
    const page = await loadColumnPage(name, body, 'init', 'left', pages)
    if (conObj !== state.conObj) return
    if (!page) return false
    Object.assign(state, { conObj: pages, listLightIndex: page.lightIndex, conMoreLoading: false })
  })

  async function loadMore(side: Side) {
    if (state.conMoreLoading || !state.conObj[side].hasMore) return
    state.conMoreLoading = true
    await getConlist('more', side)
  }

  return Object.assign(state, { load, loadMore })
}
