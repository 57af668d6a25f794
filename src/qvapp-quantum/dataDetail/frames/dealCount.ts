/*
 * Defines the deal page: a card for all deals and one for each configured kind. A tapped card puts
 * its value into `cardParams.dealStatus`, and from there it decides the request field, the titles
 * and the filter of the customer list. The empty status stands for all deals throughout.
 */
import { listOf } from '@/qv-base/http/dataOf'
import { sameId } from '@/utils/ids'
import { recordsOf } from '@/utils/looseFields'
import type { DrillCard, DrillSpec, DrillState } from '../drillSpec'
import { goCustomer, valueCondition } from '../drillThrough'
import { dealStatusCodesEnum, dealTypeEnum } from '../enum'
import { consultantRows, countAndShare, teamCards } from './shared'

const label = ({ cardParams }: DrillState) => `${dealTypeEnum[cardParams.dealStatus] ?? ''}客户`

const card = (row: DrillCard['row'], title: string, value: string | number, figures: any): DrillCard => ({
  row,
  title,
  field: 'dealStatus',
  value,
  num: figures?.count ?? null,
  showPercent: true,
  percentNum: figures?.rate,
})

export const dealCount: DrillSpec = {
  reset: () => ({ dealStatus: '' }),
  // A chosen status travels as a list, so 2 becomes `{ dealStatus: [2] }`; the empty one is left
  // out.
  params: ({ cardParams: { dealStatus } }) => (dealStatus ? { dealStatus: [dealStatus] } : {}),
  skeleton: { large: 1, middle: 3, teams: 3 },

  async loadCards({ scope }) {
    const data = await scope.ask('getDealApi')
    // A kind needs to be both in the answer and in the card settings. Settings of 1 and 3 with an
    // answer for 1, 2 and 3 give two cards, in the answer's order.
    const kinds = recordsOf(data?.deals).filter(({ deal }) =>
      listOf(scope.config.dealStatus).some(code => sameId(code, deal)),
    )
    return [
      card('large', '成交客户占比', '', data?.deal),
      ...kinds.map(kind => card('middle', kind.dealText, kind.deal, kind)),
    ]
  },
  teams: { name: 'getDealTeamApi', read: data => teamCards(data?.teams, 'count', 'rate') },
  strip: {
    name: 'getDealTimeApi',
    title: label,
    caption: '客户数/占比',
    // A missing count stays undefined for the bar, while the label reads 0/0%.
    column: ({ count, rate }) => ({ count, label: `${count ?? 0}/${rate ?? 0}%` }),
  },
  staff: {
    name: 'getDealUserApi',
    rows: consultantRows,
    figure: 'count',
    facts: (row, state) => countAndShare(label(state), row),
  },
  drill: tap =>
    goCustomer(
      tap,
      valueCondition('deal_status', '成交状态', dealStatusCodesEnum[tap.cardParams.dealStatus] ?? []),
    ),
}
