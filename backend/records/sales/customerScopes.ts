/** Which customers and clues belong in each list of the sales module. */
import { type Call, refuse } from '../../server/service'
import { people } from '../../world/people'
import { estateClues } from '../../world/sales/estateClues'
import { opportunities, type Opportunity } from '../../world/sales/opportunities'
import { stamp } from '../../world/time'
import { managesCustomers } from './access'

const { stageOf, dueDays } = opportunities
const all = ({ session }: Call) => opportunities.ofEstate(session.estateId)

export const atStage = (list: Opportunity[], stage: number) => list.filter(one => stageOf(one) === stage)
/**
 * Stage 0 is the pool that isn't narrowed by consultant, while stage 1 holds customers matched to
 * one through `consultantId`. Both start from the session's project.
 */
export const publicCustomers = (call: Call) => atStage(all(call), 0)
export const ownCustomers = (call: Call) =>
  atStage(all(call), 1).filter(one => one.customer.consultantId === call.user.id)

export const managedCustomers = (call: Call) =>
  managesCustomers(call) ? all(call) : refuse('403', '暂无查看权限')

/**
 * Consultants belong to the caller's team when `teamIn` gives the identical team in this project.
 * The 403 check sits inside `managedCustomers`, so calling `all` here instead would drop it.
 */
export function teamCustomers(call: Call) {
  const { estateId } = call.session
  const team = people.teamIn(call.user, estateId)
  const members = people.consultants(estateId).filter(one => people.teamIn(one, estateId) === team)
  const ids = new Set(members.map(one => one.id))
  return atStage(managedCustomers(call), 1).filter(one => ids.has(one.customer.consultantId))
}

export const overDayOf = (one: Opportunity) => dueDays(one).overDay
export const waitDayOf = (one: Opportunity) => dueDays(one).waitExpiredDay

export const overdue = (list: Opportunity[]) => list.filter(one => overDayOf(one) >= 0)
/**
 * Both ends count: 0 and 7 days left are in, 8 and negative values are out.
 */
export const soonOverdue = (list: Opportunity[]) =>
  list.filter(one => waitDayOf(one) >= 0 && waitDayOf(one) <= 7)
export const exempt = (list: Opportunity[]) => atStage(list, 1).filter(one => one.exemption)
export const dueForFollowUp = (list: Opportunity[]) =>
  list.filter(one => {
    // An empty `nextFollow` gives an empty `day`, which drops the customer. Dates compare as text,
    // so a follow-up stamped "2024-05-10 09:00:00" isn't below "2024-05-10": contact on the due
    // day already settles it.
    const day = one.nextFollow.slice(0, 10)
    return day && day <= stamp().slice(0, 10) && opportunities.lastFollowTime(one) < day
  })

/** A manager sees all open clues, a consultant their own. */
export function visibleClues(call: Call) {
  const clues = estateClues.open(call.session.estateId)
  return managesCustomers(call) ? clues : clues.filter(clue => clue.consultantId === call.user.id)
}
