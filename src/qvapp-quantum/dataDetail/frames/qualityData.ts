import { listOf } from '@/qv-base/http/dataOf'
import { recordsOf } from '@/utils/looseFields'
import { DEFAULT_TIME_FIELD } from '../../utils/condition'
import type { DrillCard, DrillSpec, DrillState, DrillTeam } from '../drillSpec'
import { historyConditions, notYetText, openCustomers, periodCondition, userCondition } from '../drillThrough'
import { qualityTypeEnum, unitEnum } from '../enum'
import { canDrillDownByRule, drillDownBlockedMessage, goAudio } from '../ruleDrill'

/** Where each response holds the indicator. */
const indicators = [
  {
    id: 'service_score',
    total: 'serviceScore',
    teams: 'serviceScoreList',
    strip: 'serviceScoreRate',
    staff: 'serviceScoreList',
    signLabel: '方差',
    unitType: 'score',
  },
  {
    id: 'visit_timer',
    total: 'visitTimer',
    teams: 'visitTimer',
    strip: 'visiTimerRate',
    staff: 'visitTimerList',
    signLabel: '行业标杆',
    unitType: 'min',
  },
] as const
const shown = ({ cardParams }: DrillState) =>
  indicators.find(({ id }) => id === cardParams.indicator) ?? indicators[0]

const card = ({ id, signLabel, unitType }: (typeof indicators)[number], figures: any): DrillCard => ({
  row: 'large',
  title: qualityTypeEnum[id],
  field: 'indicator',
  value: id,
  num: figures.statisticData ?? null,
  showUnit: true,
  unitType,
  showSign: true,
  signLabel,
  // A benchmark has the figure's unit, a variance has none.
  signNum: unitType === 'min' && figures.variance != null ? `${figures.variance}分钟` : figures.variance,
})

function teamBlocks(data: any) {
  const blocks = new Map<string, DrillTeam>()
  for (const indicator of indicators)
    for (const team of recordsOf(data?.[indicator.teams])) {
      const { teamId, teamName, userIds } = team
      const block = { teamId, name: teamName, title: teamName, userIds: listOf(userIds), conditions: [] }
      if (!blocks.has(String(teamId))) blocks.set(String(teamId), block)
      blocks.get(String(teamId))!.conditions!.push(card(indicator, team))
    }
  return [...blocks.values()]
}

export const qualityData: DrillSpec = {
  ignoresQuery: true,
  hasIndicators: true,
  holdsAllIndicators: true,
  reset({ config }) {
    config.indicator = listOf(config.indicators).includes('service_score') ? 'service_score' : 'visit_timer'
    config.dimension = 'best'
    return { indicator: config.indicator }
  },
  params: ({ cardParams: { teamObj, userId } }) => ({ teamObj, userId }),
  skeleton: { large: 2, middle: 0, teams: 2 },

  async loadCards({ scope }) {
    const data = await scope.ask('workQualityStat')
    return indicators.filter(({ total }) => data?.[total]).map(one => card(one, data[one.total]))
  },
  firstCard: (cards, { cardParams }) => cards.find(({ value }) => value === cardParams.indicator),
  choose({ value }, { scope, cardParams }) {
    cardParams.indicator = scope.config.indicator = value
  },
  teams: { name: 'getQualityTeamApi', read: teamBlocks },
  strip: {
    name: 'getQualityTimeApi',
    title: state => qualityTypeEnum[shown(state).id],
    column(item, state) {
      const { strip, unitType } = shown(state)
      return { count: item[strip], label: `${item[strip] ?? 0}${unitEnum[unitType]}` }
    },
  },
  staff: {
    name: 'workQualityuserStat',
    rows: (data, state) => data?.[shown(state).staff],
    figure: 'statisticData',
    facts: ({ statisticData }, state) => {
      const { id, unitType } = shown(state)
      return [
        [qualityTypeEnum[id], statisticData == null ? '暂无数据' : `${statisticData}${unitEnum[unitType]}`],
      ]
    },
    isRanked: true,
  },
  drill(tap) {
    const { config, hasShowHistory } = tap.scope
    if (!canDrillDownByRule(config)) return drillDownBlockedMessage
    if (hasShowHistory) return ` ${notYetText}`
    if (config.statDimension === 'visit') return goAudio(tap)
    if (config.statDimension === 'customer')
      openCustomers(tap, [
        ...historyConditions([DEFAULT_TIME_FIELD, 'user_id']),
        periodCondition(tap, DEFAULT_TIME_FIELD),
        userCondition(tap.userIds),
      ])
  },
}
