/*
 * Turns the answers of the overview requests into cards, driven by one table of specs.
 * `buildOverviewCards` passes each spec to `cardOf`, which reads the answer stored under the
 * spec's part, builds the main card and then its children. A part without an answer yields no
 * card, and the cards keep the order of the table. `dropPreSubscriptionArea` works on the finished
 * cards and returns new ones.
 */
import { type LooseRecord, recordOf } from '@/utils/looseFields'
import type { StatFigure } from './statAnswers'
import { buildMetricCard, buildMetricChild, type MetricCardData } from './statFigures'

export interface OverviewCard extends MetricCardData {
  jumpType: string
  icon: string
  borderColor: string
  children: MetricCardData[]
}

/** The payloads by request; a failed request leaves its part out. */
export type OverviewAnswers = Record<string, LooseRecord | undefined>

interface CardSpec {
  look: [jumpType: string, title: string, icon: string, color: string]
  /** The request that the figures come from. */
  part: string
  /**
   * The answer's key for the main figure; without it the figures lie on the answer itself, as for
   * `returnStat`.
   */
  total?: string
  /**
   * An id is unique only within its card: '1' is both 正常认筹 and 正常认购.
   */
  children?: [id: string, title: string, figure: string, valueKey?: keyof StatFigure][]
}

const specs: CardSpec[] = [
  {
    look: ['clue', '客户线索(人)', 'user-search', '#2d9b62'],
    part: 'clue',
    total: 'total',
    children: [
      ['CLUE_ADD', '新增线索', 'addClue', 'total'],
      ['CLUE_LIVE', '活跃线索', 'liveClue', 'total'],
    ],
  },
  {
    look: ['report', '报备客户(人)', 'clipboard', '#ff9e0d'],
    part: 'report',
    total: 'totalReport',
    children: [
      ['REP_PEOPLE', '全民报备', 'peopleReport', 'total'],
      ['REP_SELF', '自渠报备', 'selfReport', 'total'],
      ['REP_AGENCY', '中介报备', 'agencyReport', 'total'],
    ],
  },
  {
    look: ['newAdd', '新增客户', 'user-plus', '#cc9213'],
    part: 'addCustom',
    total: 'totalAddCustom',
    children: [
      ['CUSTOM_COURT', '案场客户', 'courtAddCustom', 'total'],
      ['CUSTOM_CHANNEL', '渠道客户', 'channelAddCustom', 'total'],
    ],
  },
  {
    look: ['visit', '到访客户(组)', 'location', '#0aa5a8'],
    part: 'visit',
    total: 'totalVisit',
    children: [
      ['NEW', '新客', 'newVisit', 'visitNumber'],
      ['OLD', '老客', 'oldVisit', 'visitNumber'],
      ['VISIT_COURT', '案场客户', 'courtVisit', 'total'],
      ['VISIT_CHANNEL', '渠道客户', 'channelVisit', 'total'],
    ],
  },
  {
    look: ['subscribe', '认筹客户(笔)', 'flag', '#551db0'],
    part: 'pre',
    total: 'totalPre',
    children: [
      ['1', '正常认筹', 'normalPre'],
      ['2', '认筹转认购', 'preToSub'],
      ['3', '认筹转签约', 'preToSign'],
    ],
  },
  {
    look: ['purchase', '认购客户(套)', 'home', '#cb1e83'],
    part: 'sub',
    total: 'totalSub',
    children: [
      ['1', '正常认购', 'normalSub'],
      ['2', '认购转签约', 'subToSign'],
    ],
  },
  { look: ['sign', '签约客户', 'pencil', '#3491fa'], part: 'sign', total: 'totalSign' },
  { look: ['payment', '已回款(万元)', 'money', '#f77234'], part: 'returnStat' },
]

const [noMoney, noHouses] = [{ totalMoney: 0 }, { price: 0, totalMoney: 0, area: 0 }]
/**
 * Each part that the specs name needs a record here, if only an empty one, because `cardOf` drops
 * a card whose part has no answer.
 */
const zeroAnswers: OverviewAnswers = {
  ...{ clue: {}, report: {}, addCustom: {}, visit: {}, returnStat: {} },
  pre: { totalPre: { price: 0 }, normalPre: noMoney, preToSub: noMoney, preToSign: noMoney },
  sub: { totalSub: noHouses, normalSub: noHouses, subToSign: noHouses },
  sign: { totalSign: noHouses },
}

/**
 * Returns a list of one card or none, so that the caller's `flatMap` drops the missing ones.
 */
function cardOf({ look, part, total, children = [] }: CardSpec, answers: OverviewAnswers): OverviewCard[] {
  const [jumpType, title, icon, borderColor] = look
  const answer = recordOf(answers[part])
  // An absent figure reads 0; one that is null is left out.
  const figure = (key: string) => (answer[key] === undefined ? {} : answer[key])
  const { total: paid, ratio, trend, remark } = answer
  const card = buildMetricCard(total ? figure(total) : { total: paid, ratio, trend, remark }, title)
  // The second test is needed because an absent figure becomes an empty record: without it, a
  // failed request could show up as a card of zeros.
  if (!card || !answers[part]) return []
  const built = children.flatMap(
    ([id, title, key, valueKey]) => buildMetricChild(figure(key), { id, title, valueKey }) ?? [],
  )
  // A ratio of 0 is still a comparison; only null means that there is none.
  const compares = (one: MetricCardData) => one.ratio !== null || one.trend
  if (jumpType === 'visit' && !compares(card)) {
    // When the visit total brings no comparison, it borrows one from its children, 新客 before 老客.
    // If 新客 has none and 老客 has a ratio of 5, the card shows 5 with the trend of 老客. With neither,
    // the ratio is null and the trend empty.
    const status = built.find(child => ['NEW', 'OLD'].includes(child.id!) && compares(child))
    Object.assign(card, { ratio: status?.ratio ?? null, trend: status?.trend ?? '' })
  }
  return [{ ...card, jumpType, icon, borderColor, children: built }]
}

/** Without any request, as for a user without a project, every card reads 0. */
export function buildOverviewCards(answers: OverviewAnswers, { hideReport = false } = {}): OverviewCard[] {
  // Only an object without keys counts as "no request". A key whose value is undefined marks a
  // failed request, so the given answers are used and that card is left out instead of reading 0.
  const used = Object.keys(answers).length ? answers : zeroAnswers
  return specs.flatMap(spec => (hideReport && spec.part === 'report' ? [] : cardOf(spec, used)))
}

/** A pre-subscription names no house yet, so it has no area. */
export const dropPreSubscriptionArea = (cards: OverviewCard[]) =>
  cards.map(card =>
    card.jumpType === 'subscribe'
      ? { ...card, area: '', children: card.children.map(child => ({ ...child, area: '' })) }
      : card,
  )
