import { reactive, ref } from 'vue'
import { useLatest } from '@/composables/useLatest'
import { useLoad } from '@/composables/useLoad'
import { events } from '@/platform/events'
import { onPageLoad, queryText } from '@/platform/pages'
import { sameId } from '@/utils/ids'
import { recordsOf } from '@/utils/looseFields'
import type { DateRangeChange } from '../../utils/period'
import type { DrillTeam, StaffRow } from '../drillSpec'
import { demandRateTabs, executionRateTabs } from '../enum'
import { teamCards } from '../frames/shared'
import { useDetailScope } from '../useDetailScope'
import { hasRate, stageRadar, type AnalysisModel, type StageCard } from './radars'

const kinds = {
  sale: {
    modelCategory: 1,
    titles: executionRateTabs,
    level: 'getSaleTypeApi',
    teams: 'getSaleTeamApi',
    dimensions: 'getSaleDimensionApi',
    speeches: 'getSaleSpeechApi',
    staff: 'getSaleUserApi',
  },
  demand: {
    modelCategory: 2,
    titles: demandRateTabs,
    level: 'getDemandTypeApi',
    teams: 'getDemandTeamApi',
    dimensions: 'getDemandDimesionApi',
    speeches: 'getDemandSpeechApi',
    staff: 'getDemandUserApi',
  },
} as const
export type AnalyseKind = keyof typeof kinds

export const showDimensionTabs = [
  { id: 'all', name: '全部' },
  { id: 'sell_point', name: '卖点' },
]

const noSpeech = { speechId: '', speechName: '' }
const noUser = { userId: '', userName: '' }
const noDimension = { dimensionId: '', dimensionName: '' }
const unnarrowed = () => ({
  visitType: 'all',
  teamObj: {} as DrillTeam,
  ...noDimension,
  ...noSpeech,
  ...noUser,
})

/** How far a model's sales talks or questions were covered, by stage, team, dimension and consultant. */
export function useSpeechAnalyse(kind: AnalyseKind) {
  const { modelCategory, titles, ...requests } = kinds[kind]
  const isSale = kind === 'sale'
  const scope = useDetailScope()
  const cardParams = reactive({ modelId: '', modelName: '', showDimension: '', ...unnarrowed() })
  const ofModel = () => ({ modelId: cardParams.modelId, showDimension: cardParams.showDimension })
  const narrowed = () => ({ ...cardParams, teamId: cardParams.teamObj.teamId ?? '' })
  const titleOf = (visitType: string) => titles[visitType]?.title ?? visitType

  const useModel = ({ modelId, modelName }: AnalysisModel) =>
    Object.assign(cardParams, { modelId, modelName })
  const models = useLoad(
    async (): Promise<AnalysisModel[]> =>
      recordsOf(await scope.ask('pinModelList', { modelCategory, showDimension: cardParams.showDimension })),
    {
      onLoaded: list =>
        list.length && useModel(list.find(one => sameId(one.modelId, cardParams.modelId)) ?? list[0]),
    },
  )
  const level = useLoad(async () => {
    const curTitle = scope.config.dimension === 'visit' ? titles.all.titleVisit : titles.all.titleCustomer
    return recordsOf(await scope.ask(requests.level, ofModel()))
      .filter(entry => !isSale || entry.visitType === 'all' || hasRate(entry))
      .map(({ visitType, rate }): StageCard => {
        const title = visitType === 'all' ? curTitle : titleOf(visitType)
        return { visitType, title, num: rate ?? '', showUnit: true }
      })
  })
  const teams = useLoad(async () => {
    const list = await scope.ask(requests.teams, { ...ofModel(), visitType: cardParams.visitType })
    return teamCards(list, 'rate').map((team): DrillTeam => ({ ...team, showUnit: true }))
  })
  const radar = useLoad(async () => {
    const { dimensionId, visitType } = cardParams
    const entries = await scope.ask(dimensionId ? requests.speeches : requests.dimensions, narrowed())
    return stageRadar(entries, visitType, titleOf, dimensionId ? 'speech' : 'dimension')
  })
  const users = useLoad(async (): Promise<StaffRow[]> =>
    recordsOf(await scope.ask(requests.staff, narrowed())),
  )

  /** The loads that are running or still wait for their turn. */
  const pending = ref<(keyof typeof steps)[]>(['level', 'teams', 'radar', 'users'])
  const steps = {
    models: models.refresh,
    level: level.load,
    teams: teams.load,
    radar: radar.load,
    users: users.load,
  }
  const { begin } = useLatest()

  /** The steps load together and appear in order. A newer choice ends the run and takes over those that were left. */
  async function run(...wanted: (keyof typeof steps)[]) {
    const isLatest = begin()
    const names = Object.keys(steps) as (keyof typeof steps)[]
    pending.value = names.filter(name => wanted.includes(name) || pending.value.includes(name))
    // The other requests carry the model.
    if (pending.value[0] === 'models') {
      await models.refresh()
      if (!isLatest()) return
      pending.value.shift()
    }
    for (const load of pending.value.map(name => steps[name]())) {
      await load
      if (!isLatest()) return
      pending.value.shift()
    }
  }

  function choose(choice: Partial<typeof cardParams>, ...first: (keyof typeof steps)[]) {
    Object.assign(cardParams, choice)
    return run(...first, 'radar', 'users')
  }
  const reload = (choice: Partial<typeof cardParams> = {}) => choose(choice, 'models', 'level', 'teams')

  function changeTab(id: string) {
    cardParams.showDimension = scope.config.showDimension = id
    return reload(unnarrowed())
  }

  onPageLoad(query => {
    useModel({ modelId: queryText(query, 'modelId'), modelName: queryText(query, 'modelName') })
    void scope.start({}, () => {
      const tab =
        showDimensionTabs.find(({ id }) => id === scope.config.showDimension) ?? showDimensionTabs[0]
      return isSale ? changeTab(tab.id) : reload()
    })
  })

  function getClickE(index: number) {
    const { speechId, speechName, dimensionId, dimensionName } = (radar.data?.indicator[index] ?? {}) as any
    if (!cardParams.dimensionId) return dimensionId && choose({ dimensionId, dimensionName })
    if (!speechId) return
    events.emit('openpop', { speechId })
    return choose({ speechId, speechName })
  }

  function selectUser({ userId, userName }: StaffRow) {
    Object.assign(cardParams, userId === cardParams.userId ? noUser : { userId, userName })
    return run('radar')
  }

  return {
    ...{ scope, cardParams, models, level, teams, radar, users, rateName: titles.all.title },
    ...{ reload, changeTab, getClickE, selectUser },
    isPending: (step: keyof typeof steps) => pending.value.includes(step),
    timeChange(change: DateRangeChange) {
      scope.setPeriod(change)
      return change.isNewDay || choose(unnarrowed(), 'level', 'teams')
    },
    confirmModel({ modelId, modelName }: AnalysisModel) {
      scope.config.modelId = modelId
      return choose({ modelId, modelName, ...unnarrowed() }, 'level', 'teams')
    },
    selectStage: (visitType: string) => choose({ visitType, teamObj: {}, ...noUser }, 'teams'),
    selectTeam: (team: DrillTeam) =>
      choose({ teamObj: team.teamId === cardParams.teamObj.teamId ? {} : team, ...noUser }),
    radarBack: () => choose(cardParams.speechId ? { ...noSpeech, ...noUser } : noDimension),
  }
}
