import { listOf } from '@/qv-base/http/dataOf'
import { recordsOf } from '@/utils/looseFields'
import type { UsageFigures } from '../../api/answers'
import type { DrillCard, DrillSpec, DrillState } from '../drillSpec'
import { useLabelTypeEnum, useTypeEnum } from '../enum'

/** `label` and `teamLabel` name the metric's field in the totals and in a team. */
interface Metric {
  indicator: string
  label: keyof UsageFigures
  unitType: string
  teamLabel?: string
}
type MetricCard = DrillCard & { tab: string }

const saleTyeps: Metric[] = [
  { indicator: 'daily_time_avg', label: 'usage', unitType: 'min', teamLabel: 'dailyTimeAvg' },
  { indicator: 'review_audio', label: 'review', unitType: 'hour', teamLabel: 'reviewAudio' },
  { indicator: 'learning_times', label: 'learn', unitType: 'strip', teamLabel: 'learningTimes' },
]
const manageTyeps: Metric[] = [
  { indicator: 'daily_time_avg', label: 'usage', unitType: 'min' },
  { indicator: 'customer_comment', label: 'cusComment', unitType: 'strip' },
  { indicator: 'share_audio', label: 'share', unitType: 'second' },
  { indicator: 'review_audio', label: 'review', unitType: 'hour' },
  { indicator: 'audio_comment', label: 'audioComment', unitType: 'strip' },
]

/** The server's minus sign only says that a figure has fallen. */
const size = (figure: unknown) =>
  figure == null || Number.isNaN(Number(figure)) ? null : Math.abs(Number(figure))

const metricCards = (tab: string, { scope }: DrillState, figureOf: (metric: Metric) => unknown) =>
  (tab === 'sale' ? saleTyeps : manageTyeps)
    .filter(({ indicator }) => listOf(scope.config[`${tab}Indicators`]).includes(indicator))
    .map((metric): MetricCard => ({
      tab,
      row: 'large',
      title: useLabelTypeEnum[metric.indicator],
      field: 'indicator',
      value: metric.indicator,
      num: size(figureOf(metric)),
      showUnit: true,
      unitType: metric.unitType,
    }))

const withUnit = (value: unknown, { cardParams }: DrillState) =>
  `${value ?? 0}${useTypeEnum[cardParams.indicator]}`

export const useData: DrillSpec = {
  ignoresQuery: true,
  hasIndicators: true,
  cardsFromSettings: true,
  tabs: [
    { id: 'sale', name: '销售' },
    { id: 'manage', name: '管理' },
  ],
  shownCards: (cards, { scope }) =>
    (cards as MetricCard[]).filter(({ tab }) => tab === scope.config.dimension),
  reset: ({ config }) => ({ indicator: (config.indicator = 'daily_time_avg') }),
  params: ({ cardParams }) => ({ ...cardParams, usageDataType: cardParams.indicator }),
  skeleton: { large: 3, middle: 0, teams: 3 },

  async loadCards(state) {
    const data = await state.scope.ask('geUseApi', { teamId: '' })
    return [
      ...metricCards('sale', state, ({ label }) => data?.user?.[label]),
      ...metricCards('manage', state, ({ label }) => data?.manager?.[label]),
    ]
  },
  choose({ value }, { scope, cardParams }) {
    cardParams.indicator = scope.config.indicator = value
  },
  teams: {
    name: 'geUseTeamApi',
    params: ({ scope }) => ({ config: JSON.stringify({ ...scope.config, dimension: 'sale' }) }),
    read: (data, state) =>
      recordsOf(data?.teams).map(team => ({
        ...team,
        title: team.teamName,
        conditions: metricCards('sale', state, ({ teamLabel }) => team[teamLabel!]),
      })),
    isHidden: ({ scope }) => scope.config.dimension === 'manage',
  },
  strip: {
    name: 'geUseTimeApi',
    title: ({ cardParams }) => useLabelTypeEnum[cardParams.indicator],
    column: ({ value }, state) => ({ count: value, label: withUnit(value, state) }),
  },
  staff: {
    name: 'geUseUserApi',
    rows: data => data?.ranks,
    figure: 'value',
    facts: (row, state) => [[useLabelTypeEnum[state.cardParams.indicator], withUnit(row.value, state)]],
  },
}
