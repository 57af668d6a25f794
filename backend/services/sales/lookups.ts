/** What the module's form and filter bar ask: single customers, permits and option trees. */
import { managesCustomers, requireVisibleOpportunity } from '#backend/records/sales/access'
import { findClues } from '#backend/records/sales/clueCard'
import { customerCard, customerDetail } from '#backend/records/sales/customerCard'
import { filterCustomers, withStatus } from '#backend/records/sales/customerQuery'
import { atStage, ownCustomers, soonOverdue } from '#backend/records/sales/customerScopes'
import { type Call, defineService } from '#backend/server/service'
import { people } from '#backend/world/people'
import { channels, enterprises, intentLevels, knowWays, tagGroups } from '#backend/world/sales/catalogue'
import { estateClues } from '#backend/world/sales/estateClues'
import { opportunities } from '#backend/world/sales/opportunities'

function consultantTree({ session, world }: Call, countOf?: (userId: string) => number) {
  const consultants = people.consultants(session.estateId)
  const teams = world.teams.filter(team => team.estateId === session.estateId)
  return [...teams, { id: '0', name: '未分组' }].map(({ id, name }) => ({
    id,
    name,
    children: consultants
      .filter(one => (people.teamIn(one, session.estateId)?.id ?? '0') === id)
      .map(one => ({ id: one.saleId, name: one.name, serviceCusCount: countOf?.(one.id) })),
  }))
}

export default defineService({
  'POST /crm/v3/userDetails': call => customerDetail(requireVisibleOpportunity(call, call.body.oppId)),
  'GET /vazaviv-crm/crm/customer-center/app/v1/simple-detail/query/:phone': ({ params, session }) => {
    const one = opportunities.byPhone(session.estateId, params.phone)
    return one && customerCard(one)
  },
  'GET /vazaviv-crm/crm/customer-center/app/v1/simple-customer-info': ({ query, session }) => {
    const one = opportunities
      .ofEstate(session.estateId)
      .find(({ cardNo }) => cardNo && cardNo === query.cardNo)
    const [cusPhone = ''] = one ? opportunities.phonesOf(one) : []
    return one && { oppId: one.customer.oppId, cusName: one.customer.name, cusPhone, cardNo: one.cardNo }
  },
  // The large project is the strict one.
  'GET /vazaviv-crm/crm/customer-center/app/v1/client-btn-permit': ({ session }) => {
    const isLenient = session.estateId !== '1102'
    return {
      hiddenCompletePermit: { enableFlag: true },
      globalSearchPermit: { enableFlag: true },
      houseDetailPermit: { enableFlag: session.estateId !== '1103' },
      expansionCusEntryPermit: { enableFlag: true },
      callCusEntryPermit: { enableFlag: true },
      multiphonePermit: { enableFlag: true, deleteEnableFlag: isLenient },
      cusTypePermit: { personalCusEnable: true, enterpriseCusEnable: isLenient },
    }
  },
  'GET /vazaviv-crm/crm/customer-center/app/v1/consultant-tree': call => consultantTree(call),
  'POST /vazaviv-crm/crm/customer-center/app/v2/consultant-tree': call => {
    const query = call.body.queryMessage ?? {}
    const all = managesCustomers(call) ? opportunities.ofEstate(call.session.estateId) : ownCustomers(call)
    const listed = call.body.type === 8 ? soonOverdue(all) : atStage(all, 1)
    const ownerIds =
      'clueStage' in query
        ? findClues(estateClues.open(call.session.estateId), query).map(clue => clue.consultantId)
        : withStatus(filterCustomers(listed, query), query).map(one => one.customer.consultantId)
    return consultantTree(call, userId => ownerIds.filter(id => id === userId).length)
  },
  'GET /vazaviv-crm/crm/field/v1/get-intent-levels': () => intentLevels,
  'GET /vazaviv-basic-platform/channel/v1/channelTree': () => channels,
  'GET /vazaviv-basic-platform/api/know-way/tree-wrapper': () => knowWays,
  'GET /vazaviv-basic-platform/tag/v1/tag-tree': () => tagGroups,
  'POST /vazaviv-basic-platform/tenant-qcc-conf/query-enterprise-info': ({ body }) =>
    enterprises.filter(one => one.name.includes(body.keyword ?? '')).map(({ name }) => ({ name })),
  'GET /vazaviv-report/self-agent/team/v1/c/tree-team-persons': ({ session, world }) => ({
    noTeamPersons: world.sales.agents
      .ofEstate(session.estateId)
      .filter(agent => agent.kind === 'staff' && !agent.teamId)
      .map(({ id, name }) => ({ agentId: id, agentName: name })),
  }),
})
