/*
 * Turns the clues of an estate into list rows and picks those that match a query. Filtering works
 * on the clues themselves rather than on finished rows, so conditions can use ids and profile
 * fields that a row leaves out. The conditions share their helpers with the customer lists, where
 * an absent choice lets everything pass.
 */
import { people } from '../../world/people'
import { channels, knowWays, pathOf } from '../../world/sales/catalogue'
import type { EstateClue } from '../../world/sales/estateClues'
import { allows, allowsNode, chosenOptions, isWithin } from './customerQuery'

/** A row of the clue lists. */
export const clueCard = (clue: EstateClue) => ({
  estateClueId: clue.id,
  nickName: clue.nickName,
  phone: clue.phone,
  cluePhone: clue.phone,
  knowWayStr: pathOf(knowWays, clue.knowWayId)
    .slice(-2)
    .map(node => node.name),
  addTime: clue.addTime,
  latestVisitTime: clue.latestVisitTime,
  latestAssignTime: clue.assignTime,
  saleName: people.find(clue.consultantId)?.name ?? '',
})

/** `clueStage`: 0 waiting, 1 followed. `leavePhone`: 1 with a number, 2 without. `sortType`: 1 added, 2 seen, 3 assigned. */
export function findClues(list: EstateClue[], query: Record<string, any>) {
  const { keyword = '', clueStage, leavePhone } = query
  // `sortType` counts from 1 and the array from 0, so 2 picks `latestVisitTime`. An unknown number
  // falls back to `addTime`.
  const time = (['addTime', 'latestVisitTime', 'assignTime'] as const)[(query.sortType ?? 1) - 1] ?? 'addTime'
  // Within one field a single matching option is enough, but every chosen field has to match.
  const options = [...chosenOptions(query.filtCusFields)]
  return list
    .filter(
      clue =>
        (clue.nickName.includes(keyword) || clue.phone.includes(keyword)) &&
        (clueStage == null || !!clue.consultantId === !!Number(clueStage)) &&
        (!Number(leavePhone) || !!clue.phone === (Number(leavePhone) === 1)) &&
        allows(query.saleIds, people.find(clue.consultantId)?.saleId) &&
        allowsNode(query.channelIds, channels, clue.channelId) &&
        allowsNode(query.knowWays, knowWays, clue.knowWayId) &&
        isWithin(query.timeType === 1 ? clue.addTime : clue[time], query) &&
        options.every(([code, wanted]) => allows(wanted, ...String(clue.fields[code]).split(','))),
    )
    .sort((a, b) => (a[time] + a.id < b[time] + b.id ? 1 : -1))
}
