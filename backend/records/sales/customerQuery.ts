/** Filters, orders and pages the sales module's customer lists. */
import { modulePaged } from '../../server/service'
import { people } from '../../world/people'
import { profileFields } from '../../world/profile'
import { channels, knowWays, pathOf, type TreeNode } from '../../world/sales/catalogue'
import { jointGroups } from '../../world/sales/jointGroups'
import { opportunities, type Opportunity } from '../../world/sales/opportunities'
import { completenessOf, customerCard, intentLevelOf } from './customerCard'

type Query = Record<string, any>
type TimeOf = (one: Opportunity) => string

const added: TimeOf = one => one.customer.createTime
const visited: TimeOf = one => one.customer.lastVisitTime
const followed: TimeOf = opportunities.lastFollowTime
const assigned: TimeOf = one => one.assignTime
/**
 * Empty text stands for an opportunity that was never pooled, so sorting and range checks still
 * get a string.
 */
const pooled: TimeOf = one => one.poolMoves.at(-1)?.time ?? ''
const binned: TimeOf = one => one.dustbinMove?.time ?? ''

/**
 * These numbers are not those of `rangeTimes`: 4 sorts by the last follow-up here but limits the
 * last visit there.
 */
const sortTimes: Record<number, TimeOf> = {
  1: added,
  3: visited,
  4: followed,
  5: assigned,
  7: pooled,
  8: binned,
}
const rangeTimes: Record<number, TimeOf> = {
  1: added,
  2: added,
  4: visited,
  5: followed,
  7: assigned,
  9: pooled,
  10: binned,
}

/** An absent or empty choice lets everything pass. */
export const allows = (choice: unknown, ...values: unknown[]) =>
  !Array.isArray(choice) ||
  !choice.length ||
  choice.some(one => values.some(value => String(one) === String(value)))

/**
 * Compares the choice with every node that `pathOf` gives for the id, so choosing a parent on that
 * path also admits what lies beneath it.
 */
export const allowsNode = (choice: unknown[] | undefined, tree: TreeNode[], id: string) =>
  !choice?.length || allows(choice, ...pathOf(tree, id).map(node => node.id))

/**
 * Both bounds are inclusive, and a missing one is open. Times are compared as text, so bounds and
 * times need the same format. Once a bound is set, an entry without a time fails.
 */
export const isWithin = (time: string, { startTime, endTime }: Query) =>
  (!startTime && !endTime) || (Boolean(time) && time >= (startTime || '') && time <= (endTime || time))

/** The profile fields with fixed options, as the filter's tree. An option's id is "code:option". */
export const filterableFields = (estateId: string) =>
  profileFields(estateId)
    .filter(field => field.values.length)
    .map(({ code, name, values }) => ({
      id: code,
      name,
      children: values.map(option => ({ id: `${code}:${option}`, name: option })),
    }))

/** The chosen options by field code, wherever their ids stand in the choice. */
export function chosenOptions(choice: unknown, chosen = new Map<string, string[]>()) {
  // Walks through nested lists and objects, passing the same map along, so all levels collect into
  // one result.
  if (choice && typeof choice === 'object') Object.values(choice).forEach(one => chosenOptions(one, chosen))
  // The code ends at the first colon and the option may contain more of them: "budget:a:b" gives
  // budget and "a:b". A string without this form is ignored.
  const [, code, option] = (typeof choice === 'string' && /^(\w+):(.+)$/.exec(choice)) || []
  if (code) chosen.set(code, [...(chosen.get(code) ?? []), option])
  return chosen
}

export function matchesKeyword(one: Opportunity, keyword = '') {
  const { name } = one.customer
  return (
    !keyword || name.includes(keyword) || opportunities.phonesOf(one).some(phone => phone.includes(keyword))
  )
}

/** Applies every condition of `query` except `cusStatus`, so that the status chips can count what is left. */
export function filterCustomers(list: Opportunity[], query: Query) {
  // Collected once, before the loop, since the choice is the same for each customer.
  const options = [...chosenOptions(query.filtCusFields)]
  const timeOf = rangeTimes[query.timeType] ?? added
  return list.filter(one => {
    const { customer } = one
    // `visitCount` 0, 1 and 2 or more become the follow states -1, 31 and 32. A `dealStatus` of 2
    // becomes 50, and none becomes -1.
    const { visitCount, dealStatus, profile } = customer
    // All conditions must hold, and one that the query leaves out passes. A customer without an
    // intent level counts as level 4, a `backCountType` of 3 includes more than three returns, and
    // `perfectScale` is an upper limit that is itself excluded. For profile fields one of the
    // wanted options is enough, but each chosen field needs a match.
    return (
      allows(query.cusStage, opportunities.stageOf(one)) &&
      matchesKeyword(one, query.keyword) &&
      (!query.saleIds?.length || allows(query.saleIds, people.find(customer.consultantId)?.saleId)) &&
      allows(query.intentLevel, intentLevelOf(customer)?.fieldKey ?? 4) &&
      allowsNode(query.channelIds, channels, one.channelId) &&
      allowsNode(query.knowWays, knowWays, one.knowWayId) &&
      allows(query.assignWay, one.assignWay) &&
      allows(query.backReason, one.poolMoves.at(-1)?.way) &&
      allows(query.rubbishReason, one.dustbinMove?.way) &&
      allows(query.followStatus, [-1, 31, 32][Math.min(visitCount, 2)]) &&
      allows(query.transStatus, dealStatus ? 30 + dealStatus * 10 : -1) &&
      (!query.exemptionLate || !!one.exemption) &&
      (!query.jointMaster || jointGroups.of(customer)?.master === customer) &&
      (!query.backCountType || Math.min(one.poolMoves.length, 3) === Number(query.backCountType)) &&
      (!query.perfectScale || completenessOf(one) < query.perfectScale) &&
      (!query.expireDay || opportunities.dueDays(one).waitExpiredDay === Number(query.expireDay)) &&
      isWithin(timeOf(one), query) &&
      options.every(([code, wanted]) => wanted.some(option => profile[code]?.includes(option)))
    )
  })
}

export const withStatus = (list: Opportunity[], query: Query) =>
  list.filter(one => allows(query.cusStatus, opportunities.statusOf(one)))

const countFields: Record<number, string> = {
  20: 'enquiryCount',
  31: 'firstVisitCount',
  32: 'revisitCount',
  40: 'pledgeCount',
  50: 'subscribeCount',
  60: 'signCount',
}

/** One page of cards with the status counts. Pinned customers come first; `daysOf` orders by urgency instead of `sort`. */
export function customerPage(list: Opportunity[], query: Query, daysOf?: (one: Opportunity) => number) {
  const found = filterCustomers(list, query)
  // Starting from zero makes every count appear in the answer, even when no customer has that
  // status.
  const counts = Object.fromEntries(Object.values(countFields).map(field => [field, 0]))
  // Counting comes before `withStatus`, so picking one status doesn't empty the counts of the
  // others.
  for (const one of found) counts[countFields[opportunities.statusOf(one)]]++

  const timeOf = sortTimes[query.sort] ?? added
  // The key orders by time, newest first, with `oppId` settling ties. Padding to 19 characters
  // keeps the id out of the time's place, so an empty time sorts after the filled ones. Fewer
  // `days` come first; without `daysOf` they are all 0 and the key decides.
  const rows = withStatus(found, query)
    .map(one => ({ one, days: daysOf?.(one) ?? 0, key: `${timeOf(one).padEnd(19)}${one.customer.oppId}` }))
    .sort(
      (a, b) => Number(b.one.pinned) - Number(a.one.pinned) || a.days - b.days || (a.key < b.key ? 1 : -1),
    )
  // Order 2 is the default order backwards.
  const page = modulePaged(query.sort === 2 ? rows.reverse() : rows, query)
  // `allCount` covers all statuses, unlike the page itself. Cards are built for the rows of this
  // page alone, which spares the lookups for the rest.
  return { ...page, ...counts, allCount: found.length, data: page.data.map(row => customerCard(row.one)) }
}
