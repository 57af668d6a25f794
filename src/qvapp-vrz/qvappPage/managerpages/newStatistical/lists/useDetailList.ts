/*
 * Runs the detail page: it chooses the tabs, builds the request body from the route's keys, the
 * filter and the period, and loads the rows, the analysis or the funnel as the active tab
 * requires. One watcher starts these loads: a new tab, chip or filter starts over, while a new end
 * time alone renews what is on show. The page therefore changes the view by setting `activeTab`,
 * `selectDate` or `extraFilter`, without a load call of its own.
 */
import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { choiceOf } from '@/components/picker/periodChips'
import { useLoad } from '@/composables/useLoad'
import { usePage } from '@/platform/pages'
import type { LooseRecord } from '@/utils/looseFields'
import { mapAnalysisRings } from '../helpers/analysisRings'
import { channelStatApi } from '../helpers/channelStatApi'
import { navigateWithStatQuery } from '../helpers/detailNavigation'
import { buildReportFunnelPage, buildVisitFunnelPage } from '../helpers/funnelPages'
import { unwrapStatAnswer } from '../helpers/saleManagerStatApi'
import { isEstateSwitchUser } from '../helpers/selectedEstate'
import { buildStatListFilter, buildStatRequestParams } from '../helpers/statFrame'
import { type DetailRoute, funnelParams, withCount } from './detailRoute'
import { useStatRows } from './useStatRows'

/**
 * The first tab returned is the one opened when the route asks for none on offer. An estate-switch
 * user gets no `list` tab, so `VISIT` leaves them `analyze` alone, while `PRE` leaves `trade` and
 * `analyze`.
 */
function tabsOf({ kind, isFunnel, title }: DetailRoute) {
  if (isFunnel) return [{ value: 'funnel', label: `${title}转化漏斗` }]
  if (!kind.analysis) return [{ value: 'list', label: '线索列表' }]
  return [
    ...(kind.deals ? [{ value: 'trade', label: '交易列表' }] : []),
    ...(isEstateSwitchUser() ? [] : [{ value: 'list', label: '客户列表' }]),
    { value: 'analyze', label: '客户分析' },
  ]
}

/** The rows, the analysis or the funnel behind one figure. */
export function useDetailList(route: DetailRoute) {
  const { kind, queryParams } = route
  const tabs = tabsOf(route)
  const activeTab = ref((tabs.find(tab => tab.value === route.tab) ?? tabs[0]).value)
  const selectDate = shallowRef(route.selectDate)
  const extraFilter = shallowRef(route.filter)

  function listParams(): LooseRecord {
    const params = { ...queryParams }
    // The filter starts from the route's values and speaks for these keys from then on. Left in,
    // the route's own would still apply after the user clears the filter. The delete works on a
    // copy, so the route stays intact.
    if (kind.filter) for (const key of ['intentLevels', 'visitNumber', 'dealKind']) delete params[key]
    Object.assign(params, buildStatListFilter(extraFilter.value))
    return kind.complete?.(params) ?? params
  }
  const bodyOf = (extra: LooseRecord) => buildStatRequestParams({ selectDate: selectDate.value, extra })

  const rows = useStatRows(() => ({ body: bodyOf(listParams()) }))
  // Undefined on the analysis and funnel tabs, which is what sends `fetchData` and `renew` to
  // `figures` instead of the rows.
  const source = computed(() => ({ list: kind.list, trade: kind.deals })[activeTab.value])

  const analysis = useLoad(async () => {
    // The assertion relies on `tabsOf`, which offers `analyze` only for a kind that has an
    // analysis.
    const { request, unit } = kind.analysis!
    return mapAnalysisRings(unwrapStatAnswer(await request(bodyOf(listParams()))), unit)
  })

  const funnel = useLoad(async () => {
    // A funnel is asked with the route's keys and the period only; the filter plays no part in it.
    const body = bodyOf(funnelParams(queryParams))
    return queryParams.metricCode === 'VISIT_CUSTOMER'
      ? buildVisitFunnelPage(unwrapStatAnswer(await channelStatApi.visitFunnel(body)))
      : buildReportFunnelPage(unwrapStatAnswer(await channelStatApi.reportFunnel(body)))
  })

  const figures = route.isFunnel ? funnel : analysis
  const fetchData = () => (source.value ? rows.reset({ source: source.value }) : figures.load())
  const renew = () => (source.value ? rows.rebuild() : figures.refresh())
  const { shown } = usePage()
  watch(
    [activeTab, () => choiceOf(selectDate.value), () => extraFilter.value, () => selectDate.value.endTime],
    (now, before) => {
      // Compares the tab, the chip's choice and the filter but not the end time, so a change of
      // the end time alone falls through to the renewal.
      if (now.slice(0, 3).some((choice, at) => choice !== before[at])) void fetchData()
      // The same chip has other dates on a new day. A hidden page loads again when it shows.
      else if (shown.value) void renew()
    },
    { immediate: true },
  )

  const displayPaths = computed(() => {
    // A total of 0 may just mean that nothing has arrived yet. It is shown as `(0)` only once the
    // list is complete and empty; a tab without rows shows no count.
    const isCounted = source.value && (rows.total || (rows.isCompleted && !rows.list.length))
    return withCount(route.paths, isCounted ? rows.total : undefined)
  })

  const onSearch = () =>
    navigateWithStatQuery(kind.searchPage, {
      selectDate: selectDate.value,
      queryParams: listParams(),
      extra: kind.searchPage === 'customerSearch' ? { kind: route.type } : {},
    })

  return reactive({
    tabs,
    activeTab,
    selectDate,
    extraFilter,
    rows,
    source,
    analysis,
    funnel,
    displayPaths,
    onSearch,
  })
}
