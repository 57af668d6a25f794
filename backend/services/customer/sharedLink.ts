/*
 * Answers those who open a customer through a shared link and keeps a log of who looked. A token
 * is first validated and exchanged for a collaborateId, which later requests send back. Those
 * outside requests find their customer through one helper that checks the link again each time, so
 * validation alone grants nothing lasting. Several routes then hand over to the handlers of the
 * signed-in services, with the user, session and ids replaced. The view logs are read through the
 * ordinary customer check instead.
 */
import type { ShareLinkStatus, ViewLog } from '../../../src/qvapp-customer/share-detail/api'
import { customerRecord } from '#backend/records/customerRecords'
import { trajectoryOf } from '#backend/records/trackRecords'
import { type Call, defineService, refuse } from '#backend/server/service'
import scoreServices from '#backend/services/score/scores'
import { collaborations } from '#backend/world/collaborations'
import { comments } from '#backend/world/comments'
import { type Customer, openTodos } from '#backend/world/customers'
import { customerViews } from '#backend/world/customerViews'
import type { PointKind } from '#backend/world/points'
import commentServices from './comments'
import { requireCustomer } from './customers'
import { audienceRefusal, requireLinked } from './linkAccess'
import profileServices, { visitPoints } from './profile'

/**
 * Later spreads win: a path parameter beats the body, and the body beats the query. An id sent as
 * 1 in the query and 2 in the body is read as 2.
 */
const paramsOf = ({ query, body, params }: Call) => ({ ...query, ...body, ...params })

/**
 * An unknown collaboration gives an undefined vorId, so the lookup simply goes on without one.
 */
const customerOf = ({ world }: Call, collaborateId: unknown) =>
  world.customers.find(collaborations.find(collaborateId)?.vorId)

/** The customer whom an outside request names; each service knows them by its own id. */
function linked(call: Call, idName: 'collaborateId' | 'customerId' | 'vorId' = 'collaborateId') {
  const { customers, visits } = call.world
  const { [idName]: id, visitId } = paramsOf(call)
  // Functions rather than values, so that only the lookup for the chosen id runs.
  const find = {
    collaborateId: () => customerOf(call, id),
    customerId: () => customers.byAivoice(id),
    vorId: () => customers.find(id),
  }
  const customer = requireLinked(call, find[idName]())
  // A link opens one customer only. A visit of somebody else, or one that doesn't exist, is
  // refused here; without a visitId the check is skipped.
  if (visitId && visits.find(visitId)?.vorId !== customer.vorId) refuse('400', '来访记录不存在')
  return customer
}

/** Answers an outside request as the signed-in route would answer the project's manager. */
const relay = (handler: (call: Call) => unknown, idName?: 'customerId') => (call: Call) => {
  const { vorId, aivoiceId: customerId, estateId } = linked(call, idName)
  const { people } = call.world
  // The first person who manages the project. The non-null mark assumes that each project with a
  // shared customer has one.
  const user = people.ofEstate(estateId).find(person => people.manages(person, estateId))!
  // The ids of the checked customer come last, so they replace whatever the caller sent under
  // those names.
  const asked = { ...paramsOf(call), vorId, customerId }
  // The same values serve as query and body because an outside GET may be relayed to a handler
  // written for POST, which reads the body.
  return handler({ ...call, user, session: { ...call.session, estateId }, query: asked, body: asked })
}

const pointList = (kind: PointKind) => (call: Call) => {
  const customer = linked(call, 'customerId')
  const commented = comments.ofCustomer(customer).map(({ targetId }) => targetId)
  const list = visitPoints(customer, kind)
  // Marks are added to copies. A point counts as commented if any comment targets it, and as new
  // if it stems from the latest visit and that isn't the first: visit 3 of 3 is new, visit 1 of 1
  // is not.
  const allPoints = list.allPoints.map(point => ({
    ...point,
    focus: commented.includes(point.id),
    isNew: point.visitCount > 1 && point.visitCount === customer.visitCount,
  }))
  return { ...list, allPoints }
}

function viewLog(call: Call, vorId: unknown): ViewLog {
  const customer = requireCustomer(call, vorId)
  const log: Required<ViewLog> = { innerMembers: [], outMembers: [] }
  for (const { userId, deviceId = '', device, count } of customerViews.of(customer.vorId)) {
    const person = call.world.people.find(userId)
    // A viewer without a known person is named by device: 微信 with an id ending in 12ab becomes
    // '微信访客 12ab'. The default for deviceId keeps slice from failing.
    const userName = person?.name ?? `${device}访客 ${deviceId.slice(-4)}`
    // A person counts as inner only with a role in this customer's project, so staff of other
    // projects land among the outside viewers.
    const group = person && customer.estateId in person.roles ? log.innerMembers : log.outMembers
    group.push({ userKey: userId ?? deviceId, userName, avatar: person?.avatar, count })
  }
  // With hasStaff set to '1' the outside viewers are left out and the list stays present but
  // empty.
  return call.query.hasStaff === '1' ? { ...log, outMembers: [] } : log
}

const placeOf = ({ world }: Call, { estateId }: Customer) => ({
  estateId,
  tenantId: world.estateOf(estateId)?.tenantId,
})

export default defineService({
  'GET /customer/out/validate-link/:token': (call): ShareLinkStatus => {
    const { token } = call.params
    // The part before the first dash is the collaboration's id, so '55-x' looks up 55. This only
    // finds the customer; the whole token is tested by linkState below.
    const customer = customerOf(call, token.split('-')[0])
    if (!customer) return { status: 'invalid' }
    const collaboration = collaborations.of(customer)
    const status = collaborations.linkState(collaboration, token)
    // A reason is given only when sharing is switched off; for other states the status has to
    // speak for itself.
    if (status !== 'valid') return { status, invalidReason: collaboration.linkSwitch ? '' : '链接分享已关闭' }
    // Who may look is asked only once the link itself has proved valid.
    const invalidReason = audienceRefusal(call, customer)
    if (invalidReason) return { status: 'invalid', invalidReason }
    return { status, collaborateId: collaboration.id, ...placeOf(call, customer) }
  },
  'GET /customer/out/customer/detail/:collaborateId': call => {
    const customer = linked(call)
    return { ...customerRecord(customer, call.user), todoList: openTodos(customer) }
  },
  'GET /customer/out/collaborate-base-info': call => {
    const customer = linked(call)
    return { vorId: customer.vorId, ...placeOf(call, customer) }
  },
  'GET /customer/out/comment/list': relay(commentServices['GET /customer/comment/list']),
  'GET /ai-voice/out/trajectory': call =>
    trajectoryOf(linked(call, call.query.vorId ? 'vorId' : 'customerId')),
  'POST /ai-voice/out/memo/to-do': call => openTodos(linked(call)),
  'GET /panke/out/focus/vor/list': pointList('focus'),
  'GET /panke/out/focus/vor/point/list': pointList('point'),

  'GET /ai-voice/out/visit-score/find/config': relay(
    profileServices['GET /ai-voice/visit-score/find/config'],
    'customerId',
  ),
  'GET /ai-voice/out/visit-score/card/selling-point-reach-record': relay(
    scoreServices['GET /ai-voice/visit-score/card/selling-point-reach-record'],
    'customerId',
  ),
  'POST /ai-voice/out/visit-score/card/info': relay(
    scoreServices['POST /ai-voice/visit-score/card/info'],
    'customerId',
  ),
  'GET /panke/out/risk/vor/list': relay(scoreServices['GET /panke/risk/vor/list'], 'customerId'),
  'GET /panke/out/app/panke/vor/customer/selling-point-reach': relay(
    scoreServices['POST /ai-voice/visit-score/card/selling-point-reach'],
    'customerId',
  ),

  'POST /customer/out/collaborate-view-log': call => {
    const { vorId } = linked(call)
    const { macId = '', browser } = call.body
    // Signed-in viewers are logged by user id. Guests all share one user object, so they are told
    // apart by device instead.
    if (call.user !== call.world.people.guest) customerViews.add({ vorId, userId: call.user.id })
    else
      customerViews.add({ vorId, deviceId: String(macId), device: browser === 'wechat' ? '微信' : '浏览器' })
  },
  'POST /customer/customer-collaborate/:collaborateId/view-log': call => {
    // Unlike the outside route, this one asks for ordinary access to the customer and not for an
    // open link.
    const { vorId } = requireCustomer(call, customerOf(call, call.params.collaborateId)?.vorId)
    customerViews.add({ vorId, userId: call.user.id })
  },
  'GET /customer/customer-collaborate/view-log/:id': call => viewLog(call, call.params.id),
  'GET /customer/customer-collaborate/:collaborateId/view-log': call =>
    viewLog(call, customerOf(call, call.params.collaborateId)?.vorId),

  'GET /customer/customer-collaborate/show-me-share-btn': call =>
    requireCustomer(call, call.query.vorId).sharedIds.includes(call.user.id),
  'PUT /customer/customer-collaborate/close-me-share': call =>
    collaborations.remove(requireCustomer(call, call.body.vorId), [call.user.id]),
})
