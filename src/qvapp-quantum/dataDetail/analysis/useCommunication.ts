import { computed, reactive } from 'vue'
import { getAuthorizedConsultants, type StaffRow as Consultant } from '@/api/consultantApi'
import { useLatest } from '@/composables/useLatest'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { failureText } from '@/qv-base/http/failure'
import { deepClone } from '@/utils/deepClone'
import { sameId } from '@/utils/ids'
import { recordsOf } from '@/utils/looseFields'
import { normalizeCommunicationConfig } from '../../utils/condition'
import { teamConsultantIds, uniqueIdStrings } from '../../utils/detail'
import type { DateRangeChange } from '../../utils/period'
import type { DrillTeam, StaffRow } from '../drillSpec'
import { visitStageTabs } from '../enum'
import { teamCards } from '../frames/shared'
import { useDetailScope } from '../useDetailScope'
import { dimensionKeyOf, hasRate, scoreRadar, type AnalysisModel, type StageCard } from './radars'

type IsLatest = () => boolean
const inPoints = { showUnit: true, unitType: 'score' }
const noUser = { userId: '', userName: '' }
const noDimension = { dimensionId: '', dimensionName: '', dimensionKey: null as object | null }
const unnarrowed = () => ({ visitType: 'all', teamObj: {} as DrillTeam, ...noUser, ...noDimension })

/** A communication model's scores by stage, team, dimension and consultant. */
export function useCommunication() {
  const scope = useDetailScope({ sendsAuth: true })
  const cardParams = reactive({ modelId: '', modelName: '', ...unnarrowed() })
  const state = reactive({
    modelList: [] as AnalysisModel[],
    cards: [] as StageCard[],
    teams: [] as DrillTeam[],
    users: [] as StaffRow[],
    visibleCount: 20,
    radarRows: [] as any[],
    member: undefined as { name: string; rows: any[] } | undefined,
    radarPage: 0,
    ...{
      loading: true,
      teamLoading: true,
      dataLoading: true,
      radarLoading: true,
      noModel: false,
      loadError: '',
    },
  })
  const radar = computed(() => scoreRadar(state.radarRows, state.radarPage, state.member))
  let consultants: Consultant[] | undefined

  const ask: typeof scope.ask = (name, params) =>
    scope.ask(name, { modelId: cardParams.modelId, visitType: cardParams.visitType, ...params })
  /** Servers read an empty list as everybody: for a team without people nothing is sent. */
  function scopeUserIds() {
    const { teamId } = cardParams.teamObj
    return teamId
      ? teamConsultantIds(consultants!, teamId)
      : uniqueIdStrings(consultants!.map(one => one.userId))
  }

  async function getModelList(isLatest: IsLatest) {
    const loadConsultants = async () => (consultants ??= recordsOf((await getAuthorizedConsultants()).data))
    const [answer] = await Promise.all([scope.ask('communicationModelList'), loadConsultants()])
    if (!isLatest()) return
    const modelList = recordsOf<AnalysisModel>(answer)
    state.modelList = modelList
    const model = modelList.find(({ modelId }) => sameId(modelId, cardParams.modelId))
    if (model) Object.assign(cardParams, { modelId: model.modelId, modelName: model.modelName })
    state.noModel = !cardParams.modelId
  }

  async function getCards(isLatest: IsLatest) {
    const [total, answer] = await Promise.all([
      ask('communicationCardStat'),
      ask('communicationVisitStatusStat', { visitType: 'all' }),
    ])
    if (!isLatest()) return
    const stages = recordsOf(answer).filter(hasRate)
    state.cards = [
      { visitType: 'all', title: '平均表现分', num: total?.rate ?? '', ...inPoints },
      ...stages.map(({ visitType, rate }) => {
        const title = visitStageTabs.find(({ id }) => id === visitType)?.name ?? visitType
        return { visitType, title, num: rate, ...inPoints }
      }),
    ]
    state.loading = false
  }

  async function getTeam(isLatest: IsLatest) {
    const teams = teamCards(await ask('communicationTeamStat'), 'rate')
    if (!isLatest()) return
    state.teams = teams.filter(({ num }) => num !== null).map(team => ({ ...team, ...inPoints }))
    state.teamLoading = false
  }

  async function getDimensions(isLatest: IsLatest) {
    const rowsOf = async (allUserIds: string[]) =>
      allUserIds.length
        ? recordsOf(await ask('communicationDimensionStat', { allUserIds })).filter(row => row.dimensionId)
        : []
    const { userId, userName } = cardParams
    const [radarRows, rows] = await Promise.all([rowsOf(scopeUserIds()), rowsOf(userId ? [userId] : [])])
    const member = userId ? { name: userName, rows } : undefined
    if (isLatest()) Object.assign(state, { radarRows, member, radarPage: 0, radarLoading: false })
  }

  async function getUser(isLatest: IsLatest) {
    const { dimensionKey } = cardParams
    const userIds = scopeUserIds()
    const rows = userIds.length
      ? recordsOf(await ask('communicationUserStat', { userIds, dimensionKey }))
      : []
    if (!isLatest()) return
    state.visibleCount = 20
    state.users = rows.map(row => {
      const consultant = consultants!.find(({ userId }) => sameId(userId, row.userId))
      return { ...row, teamName: consultant?.teamName ?? '', avatar: consultant?.avatarFileId?.url }
    })
  }

  const copy = () => ({
    choice: { ...cardParams },
    figures: { ...state },
    period: deepClone({
      timeParams: scope.timeParams,
      customerParam: scope.customerParam,
      config: scope.config,
    }),
  })
  /** The last complete load. A failed one puts it back: old figures never stand under a new choice. */
  let complete: ReturnType<typeof copy> | undefined
  function putBack({ choice, figures, period }: ReturnType<typeof copy>) {
    const { visibleCount, radarPage } = state
    Object.assign(cardParams, choice)
    Object.assign(state, figures, { visibleCount, radarPage })
    Object.assign(scope, deepClone(period))
  }

  const { begin, invalidate } = useLatest()
  let isRenewing = false
  async function run(steps: ((isLatest: IsLatest) => Promise<void>)[], isRenewal = false) {
    const isLatest = begin()
    // A choice made meanwhile ends a renewal, so it loads everything.
    if (isRenewing && !steps.includes(getCards)) steps = scores
    isRenewing = isRenewal
    state.loadError = ''
    state.noModel = false
    const awaits = (step: (typeof steps)[number]) => !isRenewal && steps.includes(step)
    if (awaits(getCards)) state.loading = state.teamLoading = true
    if (awaits(getDimensions)) state.radarLoading = true
    if (awaits(getUser)) state.dataLoading = true
    try {
      // The scores need the model and the consultants.
      for (const group of steps.includes(getModelList) ? [[getModelList], scores] : [steps])
        if (isLatest() && !state.noModel) await Promise.all(group.map(step => step(isLatest)))
      if (!isLatest()) return
      state.loading = state.teamLoading = state.dataLoading = state.radarLoading = isRenewing = false
      complete = copy()
    } catch (error) {
      reportError('communication analysis', error)
      if (!isLatest()) return
      invalidate()
      if (complete?.figures.users.length || (complete && !steps.includes(getCards))) {
        putBack(complete)
        showToast(failureText(error, '加载失败，请重试'))
      } else {
        complete = undefined
        state.loadError = failureText(error)
      }
    }
  }

  const scores = [getCards, getTeam, getDimensions, getUser]
  function init(model: AnalysisModel = cardParams) {
    Object.assign(cardParams, { modelId: model.modelId, modelName: model.modelName }, unnarrowed())
    scope.config.modelId = model.modelId
    return run([getModelList, ...scores])
  }

  function chooseDimension(choice: typeof noDimension) {
    if (choice.dimensionId === cardParams.dimensionId || state.radarLoading) return
    Object.assign(cardParams, choice)
    return run([getUser])
  }

  return {
    ...{ scope, cardParams, state, radar, init },
    start: (model: AnalysisModel) =>
      scope.start({}, () => {
        scope.config = normalizeCommunicationConfig(scope.config)
        return init(model)
      }),
    timeChange(change: DateRangeChange) {
      scope.setPeriod(change)
      return change.isNewDay && state.cards.length ? run(scores, true) : init()
    },
    selectStage(visitType: string) {
      Object.assign(cardParams, { visitType, teamObj: {} }, noUser)
      return run(scores)
    },
    selectTeam(team: DrillTeam) {
      if (state.teamLoading) return
      Object.assign(cardParams, { teamObj: team.teamId === cardParams.teamObj.teamId ? {} : team }, noUser)
      return run([getDimensions, getUser])
    },
    selectUser({ userId, userName }: StaffRow) {
      if (state.dataLoading) return
      Object.assign(cardParams, userId === cardParams.userId ? noUser : { userId, userName })
      return run([getDimensions])
    },
    getClickE(index: number) {
      const axis: Record<string, any> = radar.value.indicator[index] ?? {}
      const { dimensionId, dimensionName } = axis
      return (
        dimensionId && chooseDimension({ dimensionId, dimensionName, dimensionKey: dimensionKeyOf(axis) })
      )
    },
    radarBack: () => chooseDimension(noDimension),
  }
}
