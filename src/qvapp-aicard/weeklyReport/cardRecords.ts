/** Turns the cards' responses into tiles, rows and tabs. */
import { listOf } from '@/qv-base/http/dataOf'
import type { CardAnswer, ReportUser } from './api/weeklyReportApi'

/**
 * `num` may be absent or null, unlike the rates of `StaffRate` and `SpeechTab`, which are always
 * numbers so that they can be sorted.
 */
export interface Tile {
  key?: string
  name?: string
  num?: number | null
  isPercent?: boolean
  /** Misses its target. */
  unPass?: boolean
  /** The change against the previous week. */
  week?: { rate?: number | null; isUp?: boolean }
}
export interface StaffRate {
  user?: ReportUser | null
  rate: number
  week?: Tile['week']
}
export interface SpeechTab {
  speechId: string
  name: string
  hasStudyTask: boolean
  rate: number
  rows: StaffRate[]
}

/** Sort state 1 is ascending, 0 descending. */
export const sortedByRate = <T extends { rate: number }>(rows: T[], sortStatus: number) =>
  [...rows].sort((a, b) => (sortStatus === 1 ? a.rate - b.rate : b.rate - a.rate))

/**
 * The caller names the keys because responses differ. Rows keep their order; a missing rate counts
 * as 0, while a missing change stays undefined.
 */
export const rankRows = (
  rows: CardAnswer[] | null | undefined,
  rateKey: string,
  changeKey: string,
): StaffRate[] =>
  listOf(rows).map(row => ({
    user: row.user,
    rate: row[rateKey] ?? 0,
    week: { rate: row[changeKey], isUp: row.ifUp },
  }))

/**
 * For each type, the request path, the title's parts around its number, and the response key that
 * holds the tiles.
 */
export const thirdCards = {
  speech: {
    path: 'first-visit-speech-three-page',
    title: ['执行率最低的', '个话术点为'],
    tiles: 'lowSpeechInfos',
  },
  demand: {
    path: 'first-visit-demand-three-page',
    title: ['首访挖需率最低的', '个问题为'],
    tiles: 'lowDemandInfos',
  },
  revisit: { path: 'two-visit-speech-page', title: ['绑定录音复访接待', '组'], tiles: 'nbSpeechInfos' },
} as const
export type ThirdCardType = keyof typeof thirdCards

export function thirdCardOf(type: ThirdCardType, answer: CardAnswer) {
  // `speechRate` is a point's own rate on the demand card but a consultant's rate on the other
  // two, so these three keys must be changed together.
  const [listKey, rateKey, rowRateKey] =
    type === 'demand' ? ['demandInfos', 'speechRate', 'demandRate'] : ['speechInfos', 'rate', 'speechRate']
  // A missing rate is passed on as it is here, whereas the tabs below turn it into 0.
  const tiles = listOf(answer[thirdCards[type].tiles]).map((point): Tile => ({
    key: point.speechId,
    name: point.speechName,
    num: point[rateKey],
    isPercent: true,
    unPass: point.ifRed,
  }))
  const tabs = listOf(answer[listKey]).map((point): SpeechTab => ({
    speechId: point.speechId,
    name: point.speechName ?? '',
    hasStudyTask: Boolean(point.hasStudyTask),
    rate: point[rateKey] ?? 0,
    rows: listOf(point[listKey]).map(row => ({ user: row.user, rate: row[rowRateKey] ?? 0 })),
  }))
  const [titleOne, titleTwo] = thirdCards[type].title
  // The revisit title counts visits, not tabs: with 9 bound visits and two tabs it shows 9. The
  // other titles show the number of tabs.
  const titleNum = type === 'revisit' ? (answer.bindAudioTwoVisitCount ?? 0) : tabs.length
  // Tabs rated 40 and 10 come out as 10, 40 for speech and demand, whose titles speak of the
  // lowest, and as 40, 10 for revisit. Tiles keep the response's order.
  return {
    tiles,
    tabs: sortedByRate(tabs, type === 'revisit' ? 0 : 1),
    partTitle: { titleOne, titleNum, titleTwo },
  }
}
