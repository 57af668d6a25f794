/** The customer and clue lists of consultants and managers, with their counts and searches. */
import { clueCard, findClues } from '#backend/records/sales/clueCard'
import {
  customerPage,
  filterableFields,
  filterCustomers,
  matchesKeyword,
  withStatus,
} from '#backend/records/sales/customerQuery'
import {
  atStage,
  dueForFollowUp,
  exempt,
  managedCustomers,
  overDayOf,
  overdue,
  ownCustomers,
  publicCustomers,
  soonOverdue,
  teamCustomers,
  visibleClues,
  waitDayOf,
} from '#backend/records/sales/customerScopes'
import { type Call, defineService, modulePaged, refuse } from '#backend/server/service'
import { people } from '#backend/world/people'
import type { Opportunity } from '#backend/world/sales/opportunities'

/**
 * Builds the customer and clue lists from scopes, functions that take a request and return the
 * opportunities it may cover. `list` turns a scope into a paged handler, `countOf` counts the same
 * scope by keyword, and `teamList` adds a search by the consultant's name. Scopes run anew for
 * each request, so lists and counts reflect the current records. Clues take a parallel path
 * through `visibleClues`, `findClues` and `clueCard`.
 */
type Scope = (call: Call) => Opportunity[]

/**
 * `daysOf` is handed on for lists whose cards show a number of days; the others leave it out. The
 * body may be missing, so an empty query stands in.
 */
const list = (scope: Scope, daysOf?: (one: Opportunity) => number) => (call: Call) =>
  customerPage(scope(call), call.body ?? {}, daysOf)

/**
 * Binds a stage and returns a scope, so the same function serves lists, counts and batch
 * selection.
 */
const managedAt = (stage: number) => (call: Call) => atStage(managedCustomers(call), stage)
const managedOverdue: Scope = call => overdue(managedCustomers(call))
const managedExempt: Scope = call => exempt(managedCustomers(call))
/**
 * The consultant's own customers come before the public ones in the list handed to the page.
 */
const consultants: Scope = call => [...ownCustomers(call), ...publicCustomers(call)]

/** By `handleType`. */
const batchScopes = [
  teamCustomers,
  managedAt(0),
  managedOverdue,
  managedExempt,
  ...[3, 1, 0, 2].map(managedAt),
]

const countOf = (call: Call, scope: Scope) =>
  scope(call).filter(one => matchesKeyword(one, call.body?.keyword)).length
/** A team leader also searches by the consultant's name. */
const foundByTeam = (call: Call, scope: Scope) =>
  scope(call).filter(
    one =>
      matchesKeyword(one, call.body.keyword) ||
      people.find(one.customer.consultantId)?.name.includes(call.body.keyword),
  )
/**
 * The keyword is blanked because `foundByTeam` has already applied it. Passing it on would let a
 * second search drop customers found only through their consultant's name.
 */
const teamList = (scope: Scope) => (call: Call) =>
  customerPage(foundByTeam(call, scope), { ...call.body, keyword: '' })
const clueCount = (call: Call) => findClues(visibleClues(call), { keyword: call.body?.keyword }).length

/**
 * Answers both a GET and a POST, which is why the counts read the keyword with `body?.`. The stage
 * numbers must agree with those of the matching `manage` lists, or a tab's count and its list
 * would differ.
 */
const stageCounts = (call: Call) => ({
  estateClueCount: clueCount(call),
  assignedCount: countOf(call, managedAt(3)),
  followCount: countOf(call, managedAt(1)),
  publicCount: countOf(call, managedAt(0)),
  rubbishCount: countOf(call, managedAt(2)),
})

export default defineService({
  'POST /vazaviv-crm/crm/customer-center/app/v1/sale/customer': list(consultants),
  'POST /vazaviv-crm/crm/customer-center/app/v1/sale/customer-search': list(consultants),
  'POST /vazaviv-crm/crm/customer-center/app/v1/expired-cus': list(
    call => overdue(ownCustomers(call)),
    overDayOf,
  ),
  'POST /vazaviv-crm/crm/customer-center/app/v1/follow-cus': list(call => dueForFollowUp(ownCustomers(call))),
  'POST /vazaviv-crm/crm/customer-center/app/v1/sale/wait-expired-cus': list(
    call => soonOverdue(ownCustomers(call)),
    waitDayOf,
  ),
  'POST /vazaviv-crm/crm/customer-center/app/v1/sale/global-count': call => ({
    estateClueCount: clueCount(call),
    followCount: countOf(call, ownCustomers),
    publicCount: countOf(call, publicCustomers),
  }),

  'POST /vazaviv-crm/crm/customer-center/app/v1/manage': list(managedCustomers),
  'POST /vazaviv-crm/crm/customer-center/app/v1/manage-find': list(managedCustomers),
  'POST /vazaviv-crm/crm/customer-center/app/v1/manage/pub': list(managedAt(0)),
  'POST /vazaviv-crm/crm/customer-center/app/v1/manage-rubbish': list(managedAt(2)),
  'POST /vazaviv-crm/crm/customer-center/app/v1/manage/expired-cus': list(managedOverdue),
  'POST /vazaviv-crm/crm/customer-center/app/v1/manage/wait-expired-cus': list(
    call => soonOverdue(managedCustomers(call)),
    waitDayOf,
  ),
  'POST /vazaviv-crm/crm/customer-center/app/v1/manage/overdue-exemption': list(managedExempt),
  'GET /vazaviv-crm/crm/customer-center/app/v1/manage-count': stageCounts,
  'POST /vazaviv-crm/crm/customer-center/app/v1/cus-stage-type-count': stageCounts,
  'POST /vazaviv-crm/crm/customer-center/app/v1/client-batch-assign-opp-ids': call => {
    // `handleType` is a position in `batchScopes`: 2 means overdue, and 5 means stage 1, the
    // second of the four mapped at the end. Reordering that array changes what clients select; a
    // value beyond it is refused.
    const scope = batchScopes[call.body.handleType] ?? refuse('400', '不支持的列表类型')
    // Not paged: the batch gets the ids of all matches, including those the user has not scrolled
    // to.
    return withStatus(filterCustomers(scope(call), call.body), call.body).map(one => one.customer.oppId)
  },

  'POST /api/v3/get-team-list': teamList(teamCustomers),
  'POST /api/v3/get-team-public-list': teamList(managedAt(0)),
  'POST /api/v3/getCountTdjlt': call => ({
    cusCount: foundByTeam(call, teamCustomers).length,
    publicCount: foundByTeam(call, publicCustomers).length,
  }),

  'GET /vazaviv-crm/crm/field/v1/get-filt-cus-fields': call => filterableFields(call.session.estateId),

  'POST /vazaviv-crm/estate-clue/v1/client-page': call => {
    // The search runs over all visible clues before paging, and cards are made only for the page's
    // entries.
    const page = modulePaged(findClues(visibleClues(call), call.body), call.body)
    return { ...page, data: page.data.map(clueCard) }
  },
  'GET /vazaviv-crm/estate-clue/v1/client-page-item': call =>
    clueCard(
      visibleClues(call).find(clue => clue.id === call.query.estateClueId) ??
        refuse('C1300001', '该线索已转为客户或不再属于你'),
    ),
  'POST /vazaviv-crm/estate-clue/v1/client-batch-assign-clue-ids': call =>
    findClues(visibleClues(call), call.body).map(clue => clue.id),
  'GET /vazaviv-crm/estate-clue/v1/estate-clue-count': call => {
    const clues = visibleClues(call)
    // A clue counts as followed once it has a consultant, and the rest wait: 12 visible clues with
    // 9 assigned give 3 to assign.
    const followingCount = clues.filter(clue => clue.consultantId).length
    return { toAssignCount: clues.length - followingCount, followingCount }
  },
})
