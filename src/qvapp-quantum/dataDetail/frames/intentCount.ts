import { recordsOf } from '@/utils/looseFields'
import type { DrillSpec } from '../drillSpec'
import { goCustomer, valueCondition } from '../drillThrough'
import { consultantRows, countAndShare, teamCards, wholeSelection } from './shared'

export const intentCount: DrillSpec = {
  tabs: [
    { id: 'review', name: '复核' },
    { id: 'ai', name: 'AI' },
  ],
  reset: () => ({ intentLevel: 'A' }),
  params: wholeSelection,
  skeleton: { large: 0, middle: 5, teams: 5 },

  async loadCards({ scope, cardParams }) {
    const data = await scope.ask('getIntentLevelApi', cardParams)
    return recordsOf(data?.intentLevels).map(({ intentLevel, count, rate }) => ({
      row: 'middle',
      title: `意向${intentLevel ?? ''}`,
      field: 'intentLevel',
      value: intentLevel ?? '',
      num: count ?? null,
      showPercent: true,
      percentNum: rate,
    }))
  },
  teams: {
    name: 'getIntentTeamApi',
    read: data => teamCards(data?.teams, 'count', 'rate'),
  },
  strip: {
    name: 'getIntentTimeApi',
    title: ({ cardParams }) => `意向${cardParams.intentLevel}`,
    column: ({ count }) => ({ count }),
  },
  staff: {
    name: 'getIntentUserApi',
    rows: consultantRows,
    figure: 'count',
    facts: (row, { cardParams }) => countAndShare(`${cardParams.intentLevel}级客户`, row),
  },
  drill(tap) {
    const [code, name] =
      tap.scope.config.dimension === 'ai' ? ['ai_intent_level', 'AI意向判定'] : ['intent_level', '意向级别']
    return goCustomer(tap, valueCondition(code, name, [tap.cardParams.intentLevel]))
  },
}
