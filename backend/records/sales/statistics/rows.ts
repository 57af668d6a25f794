/** The rows of the lists behind the figures. */
import { groupBy } from '../../../world/groupBy'
import { estateOf } from '../../../world/organisation'
import { people } from '../../../world/people'
import { deals } from '../../../world/sales/deals'
import { opportunities } from '../../../world/sales/opportunities'
import { reports, reportStatusNames } from '../../../world/sales/reports'
import { clueCard } from '../clueCard'
import { customerCard } from '../customerCard'
import { houseCell } from '../houses'
import { type Fact, finalKindOf } from './facts'
import { round2 } from './figures'

/**
 * Needs a fact that carries a clue. `clueStage` is 1 once a consultant is assigned and 0 before.
 */
export const clueRow = ({ clue }: Fact) => ({
  ...clueCard(clue!),
  clueStage: Number(!!clue!.consultantId),
  saleId: people.find(clue!.consultantId)?.saleId,
})

/**
 * A hidden phone loses its fourth to seventh digits: 12345678901 becomes 123****8901. A number
 * that doesn't start with seven digits passes unmasked.
 */
export const reportRow = ({ report, agent, customer }: Fact) => ({
  repId: report!.id,
  oppId: customer?.oppId,
  repName: report!.name,
  repPhone: report!.hidden ? report!.phone.replace(/^(\d{3})\d{4}/, '$1****') : report!.phone,
  estateName: estateOf(report!.estateId)?.name,
  repTime: report!.time,
  agentName: agent?.name,
  repStatusStr: reportStatusNames[reports.statusOf(report!)],
})

/**
 * The later spreads win over fields of the same name in the card, so a visit row shows the time of
 * that visit.
 */
export const customerRow = ({ customer, visit, deal, time }: Fact) => ({
  ...customerCard(opportunities.of(customer!)),
  ...(visit && { latestVisitTime: time }),
  ...(deal && { tradeId: deal.id, tradeTime: time, roomFullName: deal.house.fullName }),
})

/**
 * `price` is the fact's money: the deal amount for a deal, but the single payment for a payment
 * fact, whose `area` is 0.
 */
export const dealRow = ({ deal, money, area, time }: Fact) => ({
  tradeId: deal!.id,
  cusItemList: deal!.buyers.map(({ name }) => ({ cusName: name })),
  price: money,
  roomFullName: deal!.house.fullName,
  area,
  tradeTime: time,
})

/** The units of one building with their floors and the houses that the rows name. */
export function unitRows(estateId: string, rows: Fact[]) {
  // Takes the project's payments of all times, so `returnMoney` isn't limited to the period or the
  // drill-down behind `rows`.
  const payments = groupBy(deals.payments(estateId), one => one.deal.house)
  // The map keeps one deal per house, the last one in `rows`. A subscription (50) whose buyer has
  // since signed (60) for the house gets `tradePhase` 2. `returnMoney` is in units of 10,000 yuan:
  // 1,234,567 becomes 123.46.
  const houses = [...new Map(rows.map(({ deal }) => [deal!.house, deal!]))]
    .sort(([a], [b]) => a.id.localeCompare(b.id))
    .map(([house, deal]) => ({
      ...houseCell(house),
      tradeKind: deal.kind === 60 ? 'SIGN' : 'SUB',
      tradePhase: finalKindOf(deal) > deal.kind ? 2 : 1,
      tradeMoney: deal.amount,
      returnMoney: round2((payments.get(house) ?? []).reduce((sum, one) => sum + one.amount, 0) / 10_000),
    }))
  // Houses are nested by unit, then by floor; those in one group share the floor, so the first
  // one's label serves for all.
  return [...groupBy(houses, house => house.unit)].map(([unitName, ofUnit]) => ({
    unitName,
    showFloorDtoList: [...groupBy(ofUnit, house => house.floor)].map(([floor, houseDtoList]) => ({
      floor,
      showFloor: houseDtoList[0].showFloor,
      houseDtoList,
    })),
  }))
}
