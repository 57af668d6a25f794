/*
 * Turns taps on a metric section into changes of one shared selection, `chosen`, and into the
 * requests that follow from them. The selection is a path of metric, source, team and rank: a tap
 * sets one level, blanks lower ones and reloads from a lower tier, while the breadcrumbs are
 * computed from the same object. Opening a detail list takes a longer way, since access is asked
 * again at the tap, and a ranking row also needs its chart loaded before the list request is
 * built.
 */
import { until } from '@vueuse/core'
import { computed, reactive, ref } from 'vue'
import { useLatest } from '@/composables/useLatest'
import { openRankDetailList, openStatDetailList, rangeOf } from '../helpers/detailNavigation'
import { type HouseClick, navigateHouseViewManager } from '../helpers/navigateHouse'
import type { RankRow, StatChartPoint } from '../helpers/statFigures'
import type { MetricPage } from './metricPages'
import type { SectionProps } from './section'
import { type StatMode, type Tier, useMetricData } from './useMetricData'

/**
 * Runs from the widest level to the narrowest. Both clearBelow and the breadcrumbs depend on this
 * order.
 */
const levels = ['metric', 'source', 'team', 'rank'] as const
type Level = (typeof levels)[number]

const chartReadyTimeout = 2000

/** What the taps on a metric section do: narrow the figures, go back up, and open what lies behind them. */
export function useMetricPage(page: MetricPage, props: SectionProps) {
  const metricData = useMetricData(page, props)
  const { data, chosen, view, steps, baseParams, drillParams, reload, fetchMiddle, fetchRanks } = metricData
  const isIndependent = page.sources?.isIndependent

  const metricTitle = computed(
    () => data.summary.metrics.find(card => card.id === chosen.metric)?.title ?? '',
  )
  // Levels without a text are left out, so a crumb's position says nothing about its level. Each
  // crumb therefore carries its level for onBreadcrumb.
  const crumbs = computed(() => {
    const teamName = (chosen.team && data.teams.find(team => team.id === chosen.team)?.name) || ''
    const texts: Record<Level, string | undefined> = {
      metric: page.hidesMetricCrumb ? '' : metricTitle.value,
      source: data.sources.find(card => card.id === chosen.source)?.title,
      team: page.teamCrumb?.(teamName) ?? teamName,
      rank: chosen.rank && chosen.rankName,
    }
    return levels.flatMap(level => (texts[level] ? { level, text: texts[level] } : []))
  })
  const breadcrumbPaths = computed(() => [...page.roots, ...crumbs.value.map(crumb => crumb.text)])

  // Blanks the levels after the given one: 'source' has index 1, so the slice from 2 clears team
  // and rank. Without a level the slice starts at 0 and clears all four.
  function clearBelow(level?: Level) {
    for (const lower of levels.slice(level ? levels.indexOf(level) + 1 : 0)) chosen[lower] = ''
  }

  /** Chooses a card or chip; a second tap on it goes back up. */
  function toggle(level: Exclude<Level, 'rank'>, id = '') {
    chosen[level] = chosen[level] === id ? '' : id
    // Independent sources do not hang on the metric, so a metric tap keeps the chosen source and
    // clears only team and rank.
    clearBelow(level === 'metric' && isIndependent ? 'source' : level)
    return reload(({ metric: 'sources', source: 'teams', team: 'views' } as const)[level])
  }

  function showWholeMetric() {
    clearBelow()
    // Without summary cards the team chips have nothing to follow.
    return reload(data.summary.metrics.length ? 'sources' : 'views')
  }

  // The index counts through the page's roots first and then the crumbs: with two roots, index 3
  // is the second crumb. A tap on the rank crumb changes nothing.
  function onBreadcrumb(index: number) {
    if (index < 0) return
    if (index < page.roots.length) return showWholeMetric()
    const level = crumbs.value[index - page.roots.length]?.level
    if (!level || level === 'rank') return
    clearBelow(level)
    const isAboveChart = level === 'team' || (level === 'metric' && !page.teams)
    if (isAboveChart) return page.houses ? reload('views') : fetchMiddle()
    const tier: Tier = level === 'metric' && !isIndependent ? 'sources' : 'teams'
    return reload(tier)
  }

  function onToggleSort() {
    view.sortAsc = !view.sortAsc
    return fetchRanks()
  }

  function switchRankTab(tab: number) {
    const hadRow = !!chosen.rank
    view.rankTab = tab
    // Clearing the choice and the rows at once keeps rows of the old tab from being tapped under
    // the new one.
    chosen.rank = ''
    data.rankList = []
    // A running reload loads the ranking last. Rows shown before that could be tapped, and it would drop the choice.
    if (steps.summary.loading || steps.sources.loading || steps.teams.loading) return
    // The chart is fetched again only if a row was chosen, because only then has its selection
    // changed.
    return Promise.all([fetchRanks(), hadRow && fetchMiddle()])
  }

  function switchMode(mode: StatMode) {
    view.mode = mode
    if (mode === 'house') view.rankTab = 0
    chosen.rank = ''
    return reload('views')
  }

  // Starts true where the page has no access question, otherwise false until the first answer
  // grants it.
  const canDrill = ref(!page.mayDrill)
  const { begin } = useLatest()
  /** Also false once another tap has asked or the section has been left: only the last tap opens a list. */
  async function askAccess() {
    const isLatest = begin()
    const mayDrill = (await page.mayDrill?.()) ?? true
    return isLatest() && (canDrill.value = mayDrill)
  }
  void askAccess()
  // While access is not granted this is false without a new request. Once granted, it is asked
  // again at each tap.
  const mayDrillNow = async () => canDrill.value && askAccess()
  const tipClickable = computed(() => canDrill.value && !metricData.loading.value)

  function detailRequest(point?: StatChartPoint) {
    const { dealKindValue, dealKindText } = props.extraFilter ?? {}
    const extra = {
      ...drillParams(),
      onlyId: chosen.rank,
      dealKindValue,
      dealKindText,
    }
    return {
      detailType: page.detailType,
      paths: breadcrumbPaths.value,
      selectDate: props.selectDate,
      params: baseParams({ ...extra, ...rangeOf(point) }),
    }
  }

  async function onChartTip(point: StatChartPoint) {
    if (!tipClickable.value) return
    // Built before the await, so the list matches what was on show at the tap even if the
    // selection changes while access is asked.
    const request = { ...detailRequest(point), value: point.value }
    if (await mayDrillNow()) await openStatDetailList(request)
  }

  const chartReady = ref(false)
  // Lowers the flag first, so only a chart that reports ready from now on counts. After the
  // timeout it returns false instead of throwing.
  async function waitChartReady() {
    chartReady.value = false
    await until(chartReady).toBe(true, { timeout: chartReadyTimeout })
    return chartReady.value
  }

  // Held from the tap until the list has opened or the attempt has ended. Further row taps are
  // dropped meanwhile, and the `finally` frees it on early returns and errors too.
  let rankDetailNavigating = false
  async function onRankClick(row: RankRow) {
    if (rankDetailNavigating) return
    rankDetailNavigating = true
    try {
      if (!(await mayDrillNow())) return
      Object.assign(chosen, { rank: row.id, rankName: row.name })
      const chart = await fetchMiddle()
      // A stale chart ends the attempt. A failed one does so unless the page may open its list
      // without a chart.
      if (chart === 'stale' || (chart === 'failed' && !page.opensWithoutChart)) return
      if (page.houses && !(await waitChartReady())) return
      // The choice can change during the waits, for example when switchRankTab blanks it, and then
      // no list opens.
      if (chosen.rank === row.id) await openRankDetailList({ ...detailRequest(), chartList: data.chartList })
    } finally {
      rankDetailNavigating = false
    }
  }

  function onHouseClick(click: HouseClick) {
    const { tradeType, title } = page.houses!
    return navigateHouseViewManager({ ...click, tradeType, title, params: baseParams(drillParams()) })
  }

  const rankTabs = computed(() =>
    page.rankTabs.map(({ label }) => ({ label: page.hasCardRankTitle ? metricTitle.value + label : label })),
  )

  // The own `reload` has to come after the spread, as it replaces the one from metricData.
  return reactive({
    ...metricData,
    breadcrumbPaths,
    canDrill,
    reload() {
      // The first request may have got no answer.
      if (!canDrill.value) void askAccess()
      return reload()
    },
    isSummaryActive: computed(() => levels.every(level => !chosen[level])),
    rankTabs,
    tipClickable,
    toggle,
    showWholeMetric,
    onBreadcrumb,
    onToggleSort,
    switchRankTab,
    switchMode,
    onChartTip,
    // A ready event that comes while the middle figures still load belongs to the earlier chart,
    // so it does not count.
    onChartReady: () => (chartReady.value = !steps.middle.loading),
    onRankClick,
    onHouseClick,
  })
}
