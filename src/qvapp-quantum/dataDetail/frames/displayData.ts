/*
 * Defines the page that compares two rates, `audio` and `panke`, for the project, its teams and
 * its staff. The chosen rate is held twice, as `cardParams.rate` and as `scope.config.indicator`;
 * `reset` and `choose` set both so that they agree. `drill` picks its rule, refusal and target by
 * that rate.
 */
import { listOf } from '@/qv-base/http/dataOf'
import { recordsOf } from '@/utils/looseFields'
import type { DrillCard, DrillSpec } from '../drillSpec'
import { inDevelopmentText } from '../drillThrough'
import { displayTypeEnum } from '../enum'
import { goAudio, goPanke } from '../ruleDrill'

/**
 * Serves the page's cards and those of a team. A rate object missing from the answer gives no
 * card, while one whose `rate` is null still gives a card without a figure.
 */
const rateCards = (rates: any) =>
  ['audio', 'panke']
    .filter(value => rates?.[`${value}Rate`])
    .map((value): DrillCard => ({
      row: 'large',
      title: displayTypeEnum[value],
      field: 'rate',
      value,
      num: rates[`${value}Rate`].rate ?? null,
      showUnit: true,
      showSign: true,
      signNum: rates[`${value}Rate`].variance,
    }))

const targets = {
  audio: {
    rule: 'main_sale',
    refusal: '请先在工作表现卡片中勾选仅统计作为“主销”的录音覆盖率',
    open: goAudio,
  },
  panke: {
    rule: 'belong_sale',
    refusal: '请先在工作表现卡片中勾选仅统计作为“归属顾问”的盘客覆盖率',
    open: goPanke,
  },
}

export const displayData: DrillSpec = {
  hasIndicators: true,
  reset({ config }) {
    config.indicator = listOf(config.indicators).includes('audio') ? 'audio' : 'panke'
    config.dimension = 'best'
    return { rate: config.indicator }
  },
  params: ({ cardParams }) => ({ rate: cardParams.rate }),
  skeleton: { large: 2, middle: 0, teams: 2 },

  loadCards: async ({ scope }) => rateCards(await scope.ask('dataJobPerformance')),
  // `type=panke` in the page's query wins over the rate from `reset`; another `type` is ignored.
  // If the answer lacks that rate, no card is found.
  firstCard: (cards, { cardParams }, { type }) =>
    cards.find(({ value }) => value === (type === 'panke' ? type : cardParams.rate)),
  choose({ value }, { scope, cardParams }) {
    cardParams.rate = scope.config.indicator = value
  },
  teams: {
    name: 'getDisplayTeamApi',
    read: data =>
      recordsOf(data?.teamRates).map(team => ({
        ...team,
        title: team.teamName,
        conditions: rateCards(team),
      })),
  },
  strip: {
    name: 'getDisplayTimeApi',
    title: ({ cardParams }) => displayTypeEnum[cardParams.rate],
    column: ({ value }) => ({ count: value, label: `${value ?? 0}%` }),
  },
  staff: {
    name: 'getDisplayUserApi',
    rows: data => data?.ranks,
    figure: 'value',
    facts: ({ value }, { cardParams }) => [
      [displayTypeEnum[cardParams.rate], value == null ? '暂无数据' : `${value}%`],
    ],
    isRanked: true,
  },
  drill(tap) {
    const { rule, refusal, open } = targets[tap.cardParams.rate as keyof typeof targets]
    // Either rate can be opened only if the settings count by its own rule: `audio` needs
    // `main_sale`, `panke` needs `belong_sale`. This comes before the history check, so its
    // refusal is the one shown when both apply.
    if (!listOf(tap.scope.config.rules).includes(rule)) return refusal
    if (tap.scope.hasShowHistory) return inDevelopmentText
    return open(tap)
  },
}
