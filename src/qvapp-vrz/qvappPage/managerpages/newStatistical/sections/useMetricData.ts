/*
 * Loads the figures of a metric section tier by tier: summary, source cards, teams, then side by
 * side the chart or buildings and the ranking. Callers write `chosen` and `view` first and then
 * call `reload` from the tier concerned, or one of the two single fetches. Each part has its own
 * load step, so a newer request for it replaces the older one. The chain goes on only while a tier
 * ends as 'done'. `shownSubject` records whose figures are on show, which decides whether a failed
 * summary may leave them there.
 */
import { computed, reactive, ref, shallowReactive, watch } from 'vue'
import { choiceOf } from '@/components/picker/periodChips'
import type { LooseRecord } from '@/utils/looseFields'
import {
  buildChartPoints,
  type MetricCardData,
  type RankRow,
  sortRankRows,
  type StatChartPoint,
  type TeamChip,
} from '../helpers/statFigures'
import { isAllDateSelected, periodTypeOf } from '../helpers/statPeriod'
import { groupBuildsByPhase, type HousePhase } from '../helpers/tradeMappers'
import type { MetricPage } from './metricPages'
import { type SectionProps, useLoadStep, useSectionRequests } from './section'

export type StatMode = 'house' | 'customer'

/** Each tier depends on the choices made in those before it. "views" is the chart or the buildings, and the ranking. */
const tiers = ['summary', 'sources', 'teams', 'views'] as const
export type Tier = (typeof tiers)[number]

/** The figures of a metric section and the choices that narrow them. Reloading a tier reloads all after it. */
export function useMetricData(page: MetricPage, props: SectionProps) {
  const { baseParams, ask, subject } = useSectionRequests(props)
  const chosen = reactive({ metric: '', source: '', team: '', rank: '', rankName: '' })
  // Kept apart from `chosen`, so clearing the figures doesn't change the mode, ranking tab or
  // order.
  const view = reactive({
    mode: (page.houses ? 'house' : 'customer') as StatMode,
    rankTab: 0,
    sortAsc: false,
  })

  const noViews = () => ({
    chartList: [] as StatChartPoint[],
    housePhases: [] as HousePhase[],
    rankList: [] as RankRow[],
  })
  // The cards are mapped from empty answers instead of left out, so they exist before the first
  // load.
  const noFigures = () => ({
    summary: page.summary.map({}),
    sources: page.sources?.map({}, {}) ?? ([] as MetricCardData[]),
    teams: [] as TeamChip[],
    ...noViews(),
  })
  const data = shallowReactive(noFigures())
  // The first raw answer is kept because source cards can take figures from it that their own
  // answer lacks.
  let summaryAnswer: LooseRecord = {}
  // Written when a summary arrives, so a changed period makes the figures unknown at once.
  const shownSubject = ref('')
  /** The figures on show are those of the chosen period, project and team. */
  const isKnown = computed(() => shownSubject.value === subject.value)
  /** The same figures are being loaded again, so they stay on show. */
  const isRefresh = ref(false)

  const steps = {
    summary: useLoadStep(),
    sources: useLoadStep(),
    teams: useLoadStep(),
    middle: useLoadStep(),
    ranks: useLoadStep(),
  }

  const cardParams = () => page.drill(chosen.metric, chosen.source)
  const drillParams = () => ({ ...cardParams(), teamId: chosen.team })
  const { directionKey } = page

  function clearAll() {
    Object.assign(data, noFigures())
    Object.assign(chosen, { metric: '', source: '', team: '', rank: '' })
    summaryAnswer = {}
  }

  const keepsFigures = () => page.keepsOnFailure && isKnown.value
  function dropFigures() {
    clearAll()
    shownSubject.value = ''
  }
  // Several requests count as one: if one fails, none is shown. Their answers reach `map` in the
  // order of `requests`.
  const fetchSummary = () =>
    steps.summary.run(
      () => Promise.all(page.summary.requests.map(request => ask(request))),
      answers => {
        data.summary = page.summary.map(...answers)
        summaryAnswer = answers[0]
        shownSubject.value = subject.value
      },
      () => void (keepsFigures() || dropFigures()),
    )

  async function fetchSources() {
    const { request, map, isIndependent } = page.sources!
    const show = (answer: LooseRecord) => (data.sources = map(answer, summaryAnswer))
    // The cards stay for choosing, but the whole split is not that of the chosen summary card.
    const showUnknown = () =>
      (data.sources = map({}, summaryAnswer).map(card => ({ ...card, value: '--', ratio: null })))
    // An independent split without a chosen metric needs no request, as its cards are built from
    // the summary alone.
    const result = await steps.sources.run(
      async () => (isIndependent && !chosen.metric ? {} : ask(request, page.drill(chosen.metric, ''))),
      show,
      () => (isIndependent ? showUnknown() : Object.assign(data, { sources: [], teams: [] }, noViews())),
    )
    // The teams don't depend on an independent split, so the chain continues, while the step
    // itself still counts as failed.
    return result === 'failed' && isIndependent ? 'done' : result
  }

  function fetchTeams() {
    const { request, map, sends = [] } = page.teams!
    const lower = { teamId: chosen.team, onlyId: chosen.rank }
    // Only the choices named in `sends` go along, so other pages get a team list that ignores
    // them.
    const extra = Object.fromEntries(sends.map(key => [key, lower[key]]))
    return steps.teams.run(
      () => ask(request, { ...cardParams(), ...extra, direction: 'DOWN', directionKey }),
      answer => {
        data.teams = map(answer)
        // If team 1 is chosen but the answer lists only team 2, the choice is dropped before the
        // views request it. With no team chosen nothing matches either, so a chosen ranking row
        // goes too.
        if (!data.teams.some(team => team.id === chosen.team)) chosen.team = chosen.rank = ''
      },
      () => Object.assign(data, { teams: [] }, noViews()),
    )
  }

  function fetchMiddle() {
    const { chart, houses } = page
    async function loadChart() {
      const rowFilter = chart.rowFilter?.(chosen.rank) ?? { onlyId: chosen.rank }
      const extra = {
        ...drillParams(),
        ...rowFilter,
        ...chart.extra,
        periodType: periodTypeOf(props.selectDate),
      }
      const options = { onlyRequestRange: isAllDateSelected(props.selectDate), requestParams: baseParams() }
      return { chartList: buildChartPoints((await ask(chart.request, extra)).cycles, options) }
    }
    const loadHouses = async () => ({
      housePhases: groupBuildsByPhase(await ask(houses!.request, drillParams()), houses),
    })
    // Empties both lists before filling one, so a change of mode leaves nothing behind. Called
    // without an argument, it clears them after a failure.
    const show = (loaded?: object) => Object.assign(data, { chartList: [], housePhases: [] }, loaded)
    // Chart and buildings share one step, so a chart that arrives after a switch to the buildings
    // is dropped.
    return steps.middle.run<object>(view.mode === 'house' ? loadHouses : loadChart, show, show)
  }

  async function fetchRanks() {
    if (view.mode === 'house') {
      // The buildings have no ranking, and a pending one would otherwise still arrive.
      steps.ranks.cancel()
      return void (data.rankList = [])
    }
    const { request, map } = page.rankTabs[view.rankTab]
    await steps.ranks.run(
      () => ask(request, { ...drillParams(), direction: view.sortAsc ? 'UP' : 'DOWN', directionKey }),
      answer => (data.rankList = sortRankRows(map(answer), view.sortAsc)),
      () => (data.rankList = []),
    )
  }

  const loaders = {
    summary: fetchSummary,
    sources: page.sources && fetchSources,
    teams: page.teams && fetchTeams,
  }

  async function reload(from: Tier = 'summary') {
    // Leaves out 'views' and the tiers this page lacks. From 'teams' the chain is at most that one
    // tier, and from 'views' it is empty, so just the last step runs.
    const chain = tiers
      .slice(tiers.indexOf(from), -1)
      .flatMap(tier => (tier !== 'views' && loaders[tier] ? tier : []))
    const affected = [...chain.map(tier => steps[tier]), steps.middle, steps.ranks]
    const hasEstate = !!baseParams().estateId
    isRefresh.value = from === 'summary' && isKnown.value
    // Choices made during this reload start loads too. The releases let those go on if the summary
    // fails but its figures stay.
    const releases = affected.map(step => step.cancel(hasEstate))
    if (!hasEstate) {
      // Without a project the empty figures are the right ones, so they count as known.
      shownSubject.value = subject.value
      return clearAll()
    }
    // One after the other, because a tier may correct the choices that the next one sends.
    for (const [at, tier] of chain.entries()) {
      const result = await loaders[tier]!()
      if (result === 'failed') {
        if (tier === 'summary' && keepsFigures()) {
          // Loads that the user has started on the kept figures go on.
          for (const release of releases) release()
          // A ranking chosen during this reload has waited for it.
          if (!data.rankList.length && !steps.ranks.loading) await fetchRanks()
        } else for (const step of affected.slice(at + 1)) step.cancel()
      }
      // A load that was replaced also ends here, as the newer one continues the chain.
      if (result !== 'done') return
    }
    await Promise.all([fetchMiddle(), fetchRanks()])
  }

  watch(
    [subject, () => choiceOf(props.selectDate), () => baseParams().estateId, () => props.selectDate.endTime],
    (now, before) => {
      // These edits have to come before the reload, which reads the choices for its requests.
      if (page.resetsOnPeriod && now[1] !== before[1]) chosen.metric = chosen.team = chosen.rank = ''
      // A ranking's row belongs to one project.
      if (now[2] !== before[2]) chosen.rank = ''
      void reload()
    },
  )
  // The watcher isn't immediate, so the first load is started here.
  void reload()

  /** For the parts that load by themselves after another choice. */
  const afterChoice =
    <T>(load: () => Promise<T>) =>
    () => {
      // The figures on show belong to the former choice now, so `isAwaited` reports the part until
      // the new ones arrive.
      isRefresh.value = false
      return load()
    }

  const all = Object.values(steps)
  const loading = computed(() => all.some(step => step.loading))
  const failed = computed(() => all.some(step => step.failed))
  return {
    data,
    chosen,
    view,
    steps,
    loading,
    failed,
    isKnown,
    /** A part that still holds the figures of the former choice. */
    isAwaited: (part: keyof typeof steps) => steps[part].loading && !isRefresh.value,
    baseParams,
    drillParams,
    reload,
    fetchMiddle: afterChoice(fetchMiddle),
    fetchRanks: afterChoice(fetchRanks),
  }
}
