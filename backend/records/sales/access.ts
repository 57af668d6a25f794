import { type Call, refuse } from '../../server/service'
import { opportunities, type Opportunity } from '../../world/sales/opportunities'

/** Sales managers, team leaders and administrators, as opposed to consultants, desk and channel staff. */
export const managesCustomers = ({ user, session, world }: Call) =>
  user.moduleRoles.some(code => code === 'XSJL' || code === 'TDJL') ||
  world.people.manages(user, session.estateId)

/** A customer of the session's project. */
export function requireOpportunity({ session }: Call, oppId: unknown): Opportunity {
  const one = opportunities.find(oppId)
  return one?.customer.estateId === session.estateId ? one : refuse('400', '客户不存在')
}

/** A customer whom the user may open: a consultant their own and those of the public pool. */
export function requireVisibleOpportunity(call: Call, oppId: unknown): Opportunity {
  const one = requireOpportunity(call, oppId)
  const isVisible = one.customer.consultantId === call.user.id || opportunities.stageOf(one) === 0
  return isVisible || managesCustomers(call) ? one : refuse('403', '当前客户不属于你')
}
