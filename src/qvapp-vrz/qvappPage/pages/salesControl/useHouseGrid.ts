/*
 * Loads the houses of a building page by page, together with its unit tabs and the counters per
 * status, and keeps them as reactive state. Each load asks for the units first, because the chosen
 * unit is part of the house query, and then fetches one page or a whole range. Counters run beside
 * it with their own guard against late answers. Filters, tab and unit are set from outside and
 * take effect with the next load, usually through `restart`. Showing the page again reads
 * everything loaded so far once more.
 */
import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { useLatest } from '@/composables/useLatest'
import { useReread } from '@/composables/useReread'
import { reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import { onPageShow } from '@/platform/pages'
import { listOf } from '@/qv-base/http/dataOf'
import { failureText } from '@/qv-base/http/failure'
import { isOk } from '@/qv-base/http/http'
import { houseApi } from '@/qvapp-vrz/houses/houseApi'
import type { StatusCount } from '@/qvapp-vrz/houses/houseRecords'
import type { Id } from '@/qvapp-vrz/util/api/records'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'
import {
  baseStatuses,
  getAssemblyData,
  type HouseGridUnit,
  mergeHouseData,
  specialStatusCounts,
  type StatusTab,
  tabStatuses,
  withStatus,
} from './houseGrid'

export type GridRoute = Record<'kind' | 'buildId' | 'estateStage' | 'buildPartition' | 'saleType', string>
export type HouseGrid = ReturnType<typeof useHouseGrid>

const size = 80

/** The houses, unit tabs and counters under the current conditions. `onLoad` runs beside every page request. */
export function useHouseGrid(options: GridRoute, onLoad: () => void) {
  const { estateId, roleCode } = getCurrentIdsSync()
  // Two separate guards, so a late page answer and a late counter answer are each dropped without
  // affecting the other.
  const [pages, counts] = [useLatest(), useLatest()]
  const searchQuery = shallowRef<Record<string, unknown>>({})
  const tab = ref<StatusTab>('ALL')
  const unitList = shallowRef<string[]>([])
  const unitName = ref('')
  const list = shallowRef<HouseGridUnit[]>([])
  const countRows = shallowRef<StatusCount[]>()
  /** The last page that arrived. */
  const current = ref(0)
  const totalRecords = ref(0)
  const loading = ref(true)
  const error = ref('')
  // With 100 houses, page 1 leaves more to load (80 > 100 is false) and page 2 completes the list
  // (160 > 100).
  const isCompleted = computed(() => current.value * size > totalRecords.value)
  // What the last load asked for, kept so that `retry` can repeat the same range.
  let asked: [page: number, first: number] = [1, 1]

  // The order of the spreads matters: the search query may replace the fields before it, but never
  // `saleStatus`. The route's building is sent only while the search names no buildings of its
  // own. An empty `chosen` means all statuses the role may see here.
  function conditions(page: number, chosen: number[] = []) {
    const hasBuilds = (searchQuery.value.buildDtoList as unknown[] | undefined)?.length
    return {
      estateId,
      code: options.kind,
      current: page,
      size,
      ...(!hasBuilds && { buildDto: { buildId: options.buildId } }),
      ...searchQuery.value,
      saleStatus: chosen.length ? chosen : baseStatuses(options, roleCode),
    }
  }

  // Counters of the old search would mislead, so `counted` turns false until new ones arrive.
  watch(searchQuery, () => (countRows.value = undefined))
  async function loadCounts(page: number) {
    const isLatest = counts.begin()
    // Without chosen statuses the counters cover every tab, whichever one is open.
    const { data } = await houseApi.postKindCodeHouseStatusList(conditions(page))
    if (isLatest()) countRows.value = listOf(data)
  }

  /** Loads a page, or with `first` all pages from that one on. */
  async function load(page: number, first = page): Promise<void> {
    const isLatest = pages.begin()
    // Built before the first await, so all pages of one load share the same conditions even if a
    // filter changes meanwhile.
    const query = conditions(page, tabStatuses(tab.value))
    asked = [page, first]
    loading.value = true
    error.value = ''
    // Failing counters are only logged; the houses still load and `error` stays empty.
    loadCounts(page).catch(thrown => reportError('house counts', thrown))
    try {
      const units = await houseApi.getEstateHouseUnit(query)
      if (!isLatest()) return
      if (isOk(units.code)) unitList.value = listOf(units.data)
      const shownUnit = unitName.value
      // Falls back to the first unit when the shown one is gone, and keeps the old name when there
      // are no units at all.
      if (!unitList.value.includes(shownUnit)) unitName.value = unitList.value[0] ?? shownUnit
      // The shown unit may have lost its last matching house; the next one starts at its first page.
      if (unitName.value !== shownUnit) asked = [(page = 1), (first = 1)]
      onLoad()
      // A reload with `page` 2 and `first` 1 sends two requests, for pages 1 and 2. One failure
      // rejects them all, so the old rows stay whole.
      const answers = await Promise.all(
        Array.from({ length: page - first + 1 }, (_, at) =>
          houseApi.postKindCodeHousePage({
            ...query,
            current: first + at,
            // Some buildings have no units. The chosen unit is kept for the next filter.
            unitName: unitList.value.length ? unitName.value : '',
          }),
        ),
      )
      if (!isLatest()) return
      const groups = getAssemblyData(answers.flatMap(({ data }) => listOf(data?.records)))
      // A range from page 1 replaces the list; a later page is merged into the rows already shown.
      list.value = first === 1 ? groups : mergeHouseData(groups, list.value)
      totalRecords.value = Number(answers[0].data?.total) || 0
      // Moves on only after the rows are in place, so a failed page is asked for again by the next
      // scroll.
      current.value = page
    } catch (thrown) {
      if (isLatest()) error.value = failureText(thrown)
    } finally {
      if (isLatest()) loading.value = false
    }
  }

  /** The shown rows stay until all their pages have arrived. */
  const reload = () => load(current.value || 1, 1)
  useReread(async () => {
    if (current.value || loading.value) await reload()
    return !error.value
  })
  // Colleagues lock and sell houses while another page or another app is on show.
  onPageShow(() => {
    // Before the first page there is nothing to renew, and a running load already brings fresh
    // states.
    if (current.value && !loading.value) void reload()
  })

  // `reactive` unwraps the refs, so users read and write `grid.tab` or `grid.unitName` without
  // `.value`.
  return reactive({
    searchQuery,
    tab,
    unitList,
    unitName,
    list,
    current,
    loading,
    error,
    isCompleted,
    counted: computed(() => !!countRows.value),
    statusCounts: computed(() => specialStatusCounts(countRows.value ?? [], options.saleType, roleCode)),
    async restart() {
      // Read before the list is emptied below; the mask appears only when rows were on show.
      const hadRows = list.value.length > 0
      current.value = 0
      // Houses of another filter, status or unit.
      list.value = []
      await (hadRows ? masked('加载中', () => load(1), { taps: true }) : load(1))
    },
    reload,
    retry: () => load(...asked),
    scrollTolower() {
      // Without the check on `loading`, repeated scroll events would ask for the same page several
      // times.
      if (!loading.value && !isCompleted.value) void load(current.value + 1)
    },
    setStatus(houseId: Id, saleStatus: number) {
      // Changes the shown state only and sends nothing. The list is a shallow ref, so it has to be
      // replaced for the change to show.
      list.value = withStatus(list.value, houseId, saleStatus)
    },
  })
}
