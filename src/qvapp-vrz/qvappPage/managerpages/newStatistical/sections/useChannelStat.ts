/*
 * Loads the total of a channel metric, the ranking with its unfolded members, and the chart of
 * whatever level is chosen. The choices are kept in `chosen` and `sortAsc`, the requests derive
 * their ids from them, and the answers are written to `data`. The total has a load step of its
 * own, while ranking, members and chart share `drillStep`, where a newer load replaces the running
 * one. A load that replaces another must therefore also bring what that one would have brought. A
 * new subject starts everything over, and a mere change of the end time reloads with the choices
 * kept.
 */
import { computed, reactive, ref, shallowReactive, watch } from 'vue'
import {
  asChannelPoints,
  type ChannelRankRow,
  mapChannelRanks,
  mapChannelSummary,
} from '../helpers/channelMappers'
import { channelStatApi as api } from '../helpers/channelStatApi'
import { openRankDetailList, openStatDetailList, rangeOf } from '../helpers/detailNavigation'
import { buildChartPoints, type StatChartPoint } from '../helpers/statFigures'
import { isAllDateSelected, periodTypeOf } from '../helpers/statPeriod'
import { unwrapStatAnswer } from '../helpers/saleManagerStatApi'
import { funnelMetricCodes, type SectionTab } from '../helpers/tabs'
import { type SectionProps, useLoadStep, useSectionRequests } from './section'

/**
 * `root` and `child` name both the mapper and the request: 'agency' leads to `api.agencyRank`,
 * 'agencyPersonnel' to `api.agencyPersonnelRank`. 'unified' is the exception and uses `api.rank`.
 */
const kinds = {
  '': { scope: 'TOTAL', chart: api.cycleStatistics, root: 'unified', child: 'peopleAgent' },
  public: { scope: 'PEOPLE', chart: api.peopleCycleStatistics, root: 'peopleIdentity', child: 'peopleAgent' },
  agency: { scope: 'AGENCY', chart: api.agencyCycleStatistics, root: 'agency', child: 'agencyPersonnel' },
  self: { scope: 'SELF', chart: api.selfCycleStatistics, root: 'selfTeam', child: 'selfAgent' },
} as const
type ChannelKind = keyof typeof kinds

/**
 * A type other than the two named ones counts as public, and a missing one as no channel at all.
 */
const kindOfDimension = (type = ''): ChannelKind =>
  type === 'AGENCY' ? 'agency' : type === 'SELF_TEAM' ? 'self' : type ? 'public' : ''

/** The channel section: a figure by agent channel, and a ranking whose rows unfold into their members. */
export function useChannelStat(tab: SectionTab, props: SectionProps) {
  const { metricCode = '', name: title } = tab
  const { baseParams, ask, subject } = useSectionRequests(props, () => ({ metricCode }))
  const canDrillFunnel = funnelMetricCodes.includes(metricCode)
  const [summaryStep, drillStep] = [useLoadStep(), useLoadStep()]

  const noRows = () => ({
    rankList: [] as ChannelRankRow[],
    children: [] as ChannelRankRow[],
    /** The row that `children` belong to. */
    parentId: '',
    expandedId: '',
  })
  // Shallow, so lists have to be replaced rather than changed in place for the page to notice.
  const data = shallowReactive({
    summary: mapChannelSummary({}, title),
    chartList: [] as StatChartPoint[],
    /** The order of `rankList`. */
    isAscending: false,
    ...noRows(),
  })
  const chosen = shallowReactive<{ metric: ChannelKind; row?: ChannelRankRow; person?: ChannelRankRow }>({
    metric: '',
  })
  // The order asked for. It differs from `data.isAscending` until a ranking in that order has
  // arrived.
  const sortAsc = ref(false)
  /** The total is that of the chosen period and project. */
  const isKnown = ref(false)

  /** Without a chosen card, the tapped row of the unified ranking tells the channel. */
  const kind = (row = chosen.row) => chosen.metric || kindOfDimension(row?.dimensionType)
  const metricTitle = computed(
    () => data.summary.metrics.find(card => card.id === chosen.metric)?.title ?? '',
  )
  // Missing levels are left out. After a tap on a row of the unified ranking the row is the second
  // crumb, though its position for `onBreadcrumb` is still 2.
  const breadcrumbPaths = computed(() =>
    [title, metricTitle.value, chosen.row?.name ?? '', chosen.person?.name ?? ''].filter(Boolean),
  )

  // Rows without an id of their own kind fall back to `dimensionId`. With no row chosen the id is
  // an empty string.
  function rowIds() {
    const { teamId, repChannelId, dimensionId = '' } = chosen.row ?? {}
    return kind() === 'self'
      ? { teamId: teamId || dimensionId }
      : { repChannelId: repChannelId || dimensionId }
  }
  // People of an agency are told apart by company and personnel id, others by `agentId`. These are
  // undefined until a person is chosen.
  function levelIds() {
    const { agentId, compId, compPersonnelId } = chosen.person ?? {}
    return { ...rowIds(), ...(kind() === 'agency' ? { compId, compPersonnelId } : { agentId }) }
  }

  // One page of 100 rows is requested, and nothing here asks for a second.
  const paging = () => ({ pageNo: 1, pageSize: 100, direction: sortAsc.value ? 'UP' : 'DOWN' })

  async function fetchRootRanks() {
    const { root } = kinds[chosen.metric]
    // Read before the request, so the ranking is stored with the order it was asked for in.
    const isAscending = sortAsc.value
    const answer = await ask(root === 'unified' ? api.rank : api[`${root}Rank`], paging())
    return { isAscending, rankList: mapChannelRanks(answer, root) }
  }

  // Goes by `kind()` and not by the card, so an AGENCY row of the unified ranking unfolds into
  // agency personnel.
  async function fetchChildRanks() {
    const { child } = kinds[kind()]
    // The row's id is sent even when it is empty.
    const answer = await api[`${child}Rank`]({ ...baseParams(paging()), ...rowIds() })
    return mapChannelRanks(unwrapStatAnswer(answer), child)
  }

  // Covers the deepest chosen level: the person, else the row, else the whole channel.
  async function fetchChart() {
    const options = { onlyRequestRange: isAllDateSelected(props.selectDate), requestParams: baseParams() }
    const answer = await ask(kinds[kind()].chart, {
      ...levelIds(),
      periodType: periodTypeOf(props.selectDate),
    })
    return asChannelPoints(buildChartPoints(answer.cycles, options), answer.unit)
  }

  const show = (loaded: Partial<typeof data>) => void Object.assign(data, loaded)
  function refreshChart() {
    // Emptied at once, since the old points belong to the level that was just left.
    show({ chartList: [] })
    // The chart would replace the load of a newly sorted ranking.
    if (data.isAscending !== sortAsc.value) return loadRanks()
    return drillStep.run(fetchChart, chartList => show({ chartList }))
  }

  function showChannel(metric: ChannelKind) {
    Object.assign(chosen, { metric, row: undefined, person: undefined })
    show({ ...noRows(), chartList: [] })
    return loadRanks()
  }

  /** The unfolded row stays unfolded. */
  function loadRanks(withChart = true, clear?: () => void) {
    // Ranking and chart load side by side, the members after them, as they are needed only if
    // their row is still listed. The result is shown in one go.
    async function load() {
      const [ranks, chartList] = await Promise.all([
        fetchRootRanks(),
        withChart ? fetchChart() : data.chartList,
      ])
      const { expandedId } = data
      // With row 5 unfolded and chosen, its members are loaded again if the new ranking still
      // lists 5. Otherwise the empty values of `noRows` fold it.
      const staysOpen = expandedId === chosen.row?.id && ranks.rankList.some(row => row.id === expandedId)
      return {
        ...noRows(),
        ...ranks,
        chartList,
        ...(staysOpen && { expandedId, parentId: expandedId, children: await fetchChildRanks() }),
      }
    }
    return drillStep.run(load, show, clear)
  }

  /** The choices stay, and so do the figures until the new ones arrive. */
  async function reload() {
    const { estateId, opId } = baseParams()
    // Without a project there is nothing to request, and the empty figures count as known.
    if (!estateId || !opId) return void (isKnown.value = true)
    function showSummary(answer: object) {
      show({ summary: mapChannelSummary(answer, title) })
      isKnown.value = true
    }
    // Neither waits for the other, so a failed ranking doesn't hold back the total.
    await Promise.all([summaryStep.run(() => ask(api.statistics), showSummary), loadRanks()])
  }

  function startOver() {
    Object.assign(chosen, { metric: '', row: undefined, person: undefined })
    show({ summary: mapChannelSummary({}, title), chartList: [], ...noRows() })
    // `reload` may return without a request, so running loads of the former subject have to be
    // stopped here or they would still fill in their figures.
    for (const step of [summaryStep, drillStep]) step.cancel()
    isKnown.value = false
    return reload()
  }

  function onRankClick(row: ChannelRankRow) {
    // A second tap folds an agency but keeps its members and `parentId`, so a breadcrumb can
    // unfold it without a request.
    if (kind(row) === 'agency' && data.expandedId === row.id) return show({ expandedId: '' })
    Object.assign(chosen, { row, person: undefined })
    show({ chartList: [] })
    // Members and `expandedId` change together. Until then the former row stays unfolded with its
    // own members, also when this load fails.
    return drillStep.run(
      () => Promise.all([fetchChildRanks(), fetchChart()]),
      ([children, chartList]) => show({ children, chartList, parentId: row.id, expandedId: row.id }),
    )
  }

  function onToggleSort() {
    sortAsc.value = !sortAsc.value
    // A sort replaces the running or failed load, so it brings the chart that this load would have brought.
    const withChart = drillStep.loading || drillStep.failed
    // With nothing running or failed, the chart on show is kept, as it doesn't depend on the
    // order. If the load fails, the rows are emptied, since they are in the other order.
    return loadRanks(withChart, () => show({ ...noRows(), ...(withChart && { chartList: [] }) }))
  }

  /** The positions are fixed, whatever is shown: 1 is the card, 2 the row and 3 the person. */
  function onBreadcrumb(index: number) {
    // 0 returns to the total. 1 keeps the card and drops row and person.
    if (index <= 1) return showChannel(index === 1 ? chosen.metric : '')
    const isAgencyCard = chosen.metric === 'agency'
    // Position 3 leads somewhere only under the agency card, where a person has a company to go
    // back to.
    if (index > (isAgencyCard ? 3 : 2)) return
    // The person's own crumb leads to their company.
    chosen.person = index === 3 ? { id: '', name: '', value: 0, compId: chosen.person?.compId } : undefined
    // Unfolds the row only if the loaded members are its own. After a tap on row 6 that failed,
    // `parentId` is still 5 and nothing changes.
    if (isAgencyCard && chosen.row?.id === data.parentId) data.expandedId = data.parentId
    return refreshChart()
  }

  function funnelRequest(point?: StatChartPoint) {
    // The list takes an agency's person as `agentId`: a `compPersonnelId` of 7 is sent as
    // `agentId` 7, not under its own name.
    const { compPersonnelId, ...ids } = { compPersonnelId: undefined, ...levelIds() }
    const agent = compPersonnelId && { agentId: compPersonnelId }
    const params = baseParams({
      channelScope: kinds[kind()].scope,
      ...ids,
      ...agent,
      ...rangeOf(point),
      funnelOnly: 1,
    })
    return {
      detailType: 'REPORT' as const,
      title,
      paths: breadcrumbPaths.value,
      selectDate: props.selectDate,
      params,
    }
  }

  let rankDetailNavigating = false
  // Waits for the chart because the list receives it. A failed chart still opens the list, but a
  // load replaced by another choice doesn't. Further taps are ignored meanwhile.
  async function onChildClick(row: ChannelRankRow, person: ChannelRankRow) {
    if (rankDetailNavigating) return
    rankDetailNavigating = true
    Object.assign(chosen, { row, person })
    if ((await refreshChart()) !== 'stale' && canDrillFunnel)
      await openRankDetailList({ ...funnelRequest(), chartList: data.chartList })
    rankDetailNavigating = false
  }

  function onChartTip(point: StatChartPoint) {
    if (canDrillFunnel && point.drillable !== false)
      return openStatDetailList({ ...funnelRequest(point), value: point.value })
  }

  // On the immediate first run there is no former subject, so `startOver` also does the first
  // load.
  watch(
    [subject, () => props.selectDate.endTime],
    ([now], [before]) => (now === before ? reload() : startOver()),
    { immediate: true },
  )

  // Unwraps the refs, so callers read `loading` or `failed` without `.value`.
  return reactive({
    data,
    chosen,
    sortAsc,
    isKnown,
    canDrillFunnel,
    breadcrumbPaths,
    rankTitle: computed(() => `${metricTitle.value}排行榜`),
    loading: computed(() => summaryStep.loading || drillStep.loading),
    failed: computed(() => summaryStep.failed || drillStep.failed),
    reload,
    // A tap on the chosen card gives it up and returns to the total.
    onSelectMetric: (id = '') => showChannel(id === chosen.metric ? '' : (id as ChannelKind)),
    onRankClick,
    onChildClick,
    onToggleSort,
    onBreadcrumb,
    onChartTip,
  })
}
