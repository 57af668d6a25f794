/*
 * Describes the ranking cards that share one component: the two column heads, how a row gets its
 * name, a row limit and the drill-down page. The keys are card types and need a loader of the same
 * name.
 */
import type { RankedHit } from '../../api/answers'
import { getSpecialVisitLabel } from '../../utils/format'

interface RankingCardSpec {
  heads: [name: string, count: string]
  /**
   * The cards share one row type but take the name from different fields, so a row may lack it.
   */
  nameOf(row: RankedHit): string | undefined
  limit: number
  page: string
  color?: string
  /** Such a card also hides its link while it has no rows. */
  hasTappableRows?: boolean
}

export const rankingCards: Record<string, RankingCardSpec> = {
  lunex_risk: {
    heads: ['风险点名称', '触发次数'],
    nameOf: row => row.riskPoint,
    limit: 3,
    page: 'lunexRisk',
    color: 'var(--bad-bright)',
  },
  lunex_focus: {
    heads: ['关注点', '命中人数'],
    nameOf: row => row.focusPoint,
    limit: 3,
    page: 'lunexFocus',
    hasTappableRows: true,
  },
  lunex_untraded: {
    heads: ['未成交主因', '命中次数'],
    nameOf: row => row.untradedReason,
    limit: 3,
    page: 'lunexUntraded',
    color: 'var(--warn-bright)',
    hasTappableRows: true,
  },
  lunex_special: {
    heads: ['分类名称', '命中数量'],
    // The row holds a category, which is turned into its label here; the other cards use the row's
    // text as it is.
    nameOf: row => getSpecialVisitLabel(row.specialCategory),
    limit: 5,
    page: 'lunexSpecial',
    color: '#A871E3',
  },
}
