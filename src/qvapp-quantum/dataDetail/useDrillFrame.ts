import { computed, onScopeDispose, reactive, ref } from 'vue'
import { useLatest } from '@/composables/useLatest'
import { useLoad } from '@/composables/useLoad'
import { showToast } from '@/platform/dialogs'
import { onPageLoad, queryTexts } from '@/platform/pages'
import { listOf } from '@/qv-base/http/dataOf'
import { offlineText } from '@/qv-base/http/failure'
import { quantumTask } from '../api/quantumApi'
import {
  formatPeriodLabel,
  loadDrillConsultants,
  resolveDrillUserIds,
  uniqueIdStrings,
  type DrillConsultants,
} from '../utils/detail'
import type { DateRangeChange } from '../utils/period'
import type { DrillCard, DrillSpec, DrillState, DrillTeam, StaffRow } from './drillSpec'
import { useDetailScope } from './useDetailScope'
import { usePeriodStrip } from './usePeriodStrip'

/** Cards, teams, period strip and staff of one indicator. Each choice narrows and reloads what lies below it. */
export function useDrillFrame(spec: DrillSpec) {
  const scope = useDetailScope({ sendsAuth: true })
  const cardParams = reactive({ teamObj: {}, userId: '' }) as DrillState['cardParams']
  const state: DrillState = { scope, cardParams }
  const [loading, teamLoading, dataLoading] = [ref(true), ref(true), ref(true)]
  let query: Record<string, string> = {}
  let consultants: Partial<DrillConsultants> = {}
  let consultantsLoaded: Promise<unknown> | undefined

  const narrowed = () => ({ ...spec.params(state), teamId: cardParams.teamObj.teamId ?? '' })
  const level = useLoad(() => spec.loadCards(state))
  const wechatLevel = useLoad(async (isWanted: boolean) =>
    isWanted ? spec.loadWechatCards?.(state) : undefined,
  )
  const teams = useLoad(async () =>
    spec.teams.read(await requestTeams(), state).filter(team => team.conditions?.length !== 0),
  )
  const strip = usePeriodStrip(spec.strip.name, () => ({ ...scope.baseParams(), ...narrowed() }))
  const staff = useLoad(() => scope.ask(spec.staff.name, narrowed()))

  let teamRequestTask: ReturnType<typeof quantumTask> | undefined
  function abortTeamRequest() {
    teamRequestTask?.abort()
    teamRequestTask = undefined
  }
  onScopeDispose(abortTeamRequest)

  async function requestTeams() {
    const params = { ...spec.params(state), ...spec.teams.params?.(state) }
    if (!spec.teams.isAbortable) return scope.ask(spec.teams.name, params)
    abortTeamRequest()
    const task = (teamRequestTask = quantumTask(spec.teams.name, { ...scope.baseParams(), ...params }))
    try {
      return (await task.response).data
    } catch (failure: any) {
      if (task === teamRequestTask) showToast({ title: failure?.msg || offlineText, unlessOnPage: true })
      throw failure
    }
  }

  const cards = computed(() => {
    const all = spec.shownCards?.(level.data ?? [], state) ?? level.data ?? []
    if (wechatLevel.status === 'empty') return all
    // The counts of all follow methods don't stand for the chosen one.
    const unknown = all
      .filter(card => card.row === 'wechat')
      .map(card => ({ ...card, num: '—', percentNum: '' }))
    return [...all.filter(card => card.row !== 'wechat'), ...(wechatLevel.data ?? unknown)]
  })
  const users = computed(() => listOf(spec.staff.rows(staff.data, state)).filter(Boolean))
  const columns = computed(() =>
    strip.conObj.content.filter(Boolean).map(item => ({
      dateStr: formatPeriodLabel(item.startTime, item.endTime, scope.timeParams.dateType),
      ...spec.strip.column(item, state),
    })),
  )

  function choose(card?: DrillCard) {
    if (!card?.field) return
    if (spec.choose) spec.choose(card, state)
    else cardParams[card.field] = card.value
  }
  const chooseFirst = () =>
    choose(spec.firstCard?.(cards.value, state, query) ?? cards.value.find(card => card.field))
  const resetSelection = () => Object.assign(cardParams, { teamObj: {}, userId: '' }, spec.reset(scope))

  const { begin } = useLatest()
  /** Loads what lies below a choice. Strip and staff appear together, under the teams. */
  async function run(teamsLoaded?: Promise<void>) {
    const isLatest = begin()
    dataLoading.value = true
    await Promise.all([teamsLoaded, strip.load(), staff.load(), consultantsLoaded])
    if (isLatest()) dataLoading.value = false
  }

  async function getTeam() {
    cardParams.teamObj = {}
    teamLoading.value = true
    await teams.load()
    if (!teams.loading && !loading.value) teamLoading.value = false
  }

  async function init() {
    loading.value = teamLoading.value = dataLoading.value = true
    resetSelection()
    const isLatest = begin()
    void wechatLevel.load(false)
    const isLoaded = await level.load()
    if (!isLatest()) return
    if (isLoaded) chooseFirst()
    loading.value = false
    return run(getTeam())
  }

  function updateMore() {
    // The teams follow the cards anyway, and ending that run would leave the cards loading.
    return loading.value ? undefined : run(getTeam())
  }

  onPageLoad(given => {
    query = queryTexts(given)
    void scope.start(spec.ignoresQuery ? {} : query, async () => {
      scope.config = spec.normalize?.(scope.config) ?? scope.config
      if (spec.tabs && !spec.tabs.some(({ id }) => id === scope.config.dimension))
        scope.config.dimension = spec.tabs[0].id
      if (spec.tabs && spec.refuseTab?.(scope.config.dimension, scope.config))
        scope.config.dimension = spec.tabs[1].id
      if (spec.drill) consultantsLoaded = loadDrillConsultants().then(loaded => (consultants = loaded))
      await init()
    })
  })

  function timeChange(change: DateRangeChange) {
    scope.setPeriod(change)
    return change.isNewDay || init()
  }

  function changeTab(id: string) {
    if (loading.value || (spec.shownCards && dataLoading.value)) return
    const refusal = spec.refuseTab?.(id, scope.config)
    if (refusal) return showToast(refusal)
    scope.config.dimension = id
    if (!spec.shownCards) return init()
    resetSelection()
    chooseFirst()
    return run()
  }

  function changeOrder(id: string) {
    scope.config.dimension = id
    return staff.load()
  }

  function selectCondition(card: DrillCard) {
    if (!card.field) return
    if (spec.hasIndicators) return selectTeam({}, card)
    const isSame = isSelected(card)
    choose(card)
    if (spec.loadWechatCards && card.row !== 'wechat')
      void (isSame ? wechatLevel.refresh() : wechatLevel.load(true))
    return updateMore()
  }

  function selectTeam(team: DrillTeam, card?: DrillCard) {
    // The cards on show are about to be replaced, which ends any choice among them.
    if (team.teamId && teams.loading) return
    const isSameTeam = team.teamId === cardParams.teamObj.teamId
    choose(card)
    cardParams.teamObj = team
    if (!spec.holdsAllIndicators || !isSameTeam) return run()
  }

  /** With a row, a tap on that staff member; without, a tap on the strip. */
  function drill(row?: StaffRow) {
    if (loading.value || !spec.drill) return
    const { teamObj } = cardParams
    const tappedUserId = row?.userId
    const listed = resolveDrillUserIds({
      ...consultants,
      cardParams: { teamObj, userId: tappedUserId },
      curClickType: row ? 1 : 0,
    })
    // The figures also count people who have left, and who are no longer listed as consultants.
    const counted = [...(teamObj.teamId ? [teamObj] : (teams.data ?? [])), ...users.value].flatMap(
      ({ userIds, userId }: StaffRow) => userIds ?? userId,
    )
    const userIds = row ? listed : uniqueIdStrings([...listed, ...counted])
    // Without ids, the records of the whole project would open.
    if ((row || teamObj.teamId) && !userIds.length) return showToast('该团队下没有销售顾问')
    const refusal = spec.drill({ ...state, tappedUserId, userIds })
    if (refusal) showToast(refusal)
  }

  const isSelected = (card: DrillCard, team: DrillTeam = {}) =>
    Boolean(card.field) &&
    cardParams[card.field!] === card.value &&
    (!spec.hasIndicators || team.teamId === cardParams.teamObj.teamId)

  return reactive({
    ...{ spec, state, scope, loading, teamLoading, dataLoading },
    ...{ level, wechatLevel, teams, strip, staff, cards, users, columns, isSelected },
    ...{ init, updateMore, timeChange, changeTab, changeOrder, selectCondition, selectTeam, drill },
  })
}

export type DrillFrame = ReturnType<typeof useDrillFrame>
