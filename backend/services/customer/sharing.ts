/*
 * Manages who may work on a customer: the settings of the share link, the invitation, change and
 * removal of collaborators, and requests for access. Changes made by a consultant pass one gate,
 * which finds the collaboration, checks access to its customer and then demands the EDIT right.
 * Reading the settings or the members needs access alone. A user who holds only a link can fetch a
 * reduced customer card and ask for a right, which is granted after a delay.
 */
import type { CustomerRecord } from '@/api/customerApi'
import type { Collaborator, ProjectMember, ShareConfig } from '@/api/customerCollaborateApi'
import { authorityOf, customerRow, recordIdOf } from '#backend/records/customerRecords'
import { sendCard } from '#backend/server/news'
import { type Call, defineService, refuse } from '#backend/server/service'
import { collaborations, type Authority } from '#backend/world/collaborations'
import type { Customer } from '#backend/world/customers'
import { type Person, roleNames } from '#backend/world/people'
import { requireCustomer } from './customers'
import { requireLinked } from './linkAccess'

/** How long the consultant takes to answer who asks for a right. */
const approval = 20_000
/**
 * Holds the requests still waiting, as collaboration id and user id with a space between, such as
 * '55 9003'. It lives in memory only.
 */
const asked = new Set<string>()

/** The collaboration and its customer, for whoever may change it. */
function own(call: Call, collaborateId: unknown) {
  const collaboration = collaborations.find(collaborateId) ?? refuse('400', '协作信息不存在')
  const customer = requireCustomer(call, collaboration.vorId)
  // Being able to see the customer isn't enough here, since a member invited with VIEW sees it
  // too.
  if (authorityOf(call, customer) !== 'EDIT') refuse('403', '您没有管理该客户协作者的权限')
  return { collaboration, customer }
}
/**
 * Finds a member by its own id, searching only the customers this user sees in the current
 * project. A member of any other customer is therefore reported as removed.
 */
function ownMember(call: Call, id: unknown) {
  const customer = call.world.customers
    .seenBy(call.user.id, call.session.estateId)
    .find(customer => collaborations.of(customer).members.some(member => member.id === id))
  if (!customer) return refuse('400', '协作者已被移除')
  // The search above shows only that the customer is visible; this call adds the demand for EDIT
  // before the caller changes anything.
  const { collaboration } = own(call, collaborations.of(customer).id)
  return { customer, member: collaboration.members.find(member => member.id === id)! }
}

/**
 * Anything but exactly 'EDIT' becomes 'VIEW', so a missing or misspelt value never gives the
 * greater right.
 */
const rightFrom = (authority: unknown): Authority => (authority === 'EDIT' ? 'EDIT' : 'VIEW')

function rolesOf({ world, user, session }: Call, key: string) {
  // An empty key is contained in every name, so a blank search lists the whole project apart from
  // the user.
  const people = world.people
    .ofEstate(session.estateId)
    .filter(person => person.id !== user.id && (person.name.includes(key) || person.phone.includes(key)))
  // A Map keeps insertion order, so the roles appear in the order in which their first person was
  // found.
  const groups = new Map<string, Person[]>()
  for (const person of people) {
    const role = roleNames[person.roles[session.estateId]]
    groups.set(role, [...(groups.get(role) ?? []), person])
  }
  return [...groups].map(([roleName, members]) => ({
    roleName,
    userInfo: members.map(({ id, name, avatar, phone }): ProjectMember => ({ id, name, avatar, phone })),
  }))
}

const members = ({ world }: Call, customer: Customer) =>
  collaborations.of(customer).members.map((member): Collaborator => {
    const { name, avatar } = world.people.get(member.userId)
    // Name and avatar are joined onto a copy, so they are current at each reading and the stored
    // member stays as it is.
    return { ...member, name, avatar }
  })

export default defineService({
  'GET /customer/customer-collaborate/config': (call): ShareConfig => {
    const customer = requireCustomer(call, call.query.vorId)
    // The caller must send the record id that belongs to this vorId; a mismatched pair is refused.
    if (call.query.sourceId !== recordIdOf(customer)) refuse('400', '客户信息不匹配')
    const collaboration = collaborations.of(customer)
    const { id, vorId, linkSwitch, linkVisibility, linkExpire } = collaboration
    return { id, vorId, linkSwitch, linkVisibility, linkExpire, status: collaboration.members.length ? 1 : 0 }
  },
  'POST /customer/customer-collaborate/config': call => {
    const { collaboration } = own(call, call.body.id)
    // Visibility and expiry keep their present values when left out. The switch has no such
    // default, so leaving it out turns the link off.
    const {
      linkSwitch,
      linkVisibility = collaboration.linkVisibility,
      linkExpire = collaboration.linkExpire,
    } = call.body
    collaborations.setLink(collaboration, { linkSwitch: linkSwitch ? 1 : 0, linkVisibility, linkExpire })
  },
  'POST /customer/customer-collaborate/:collaborateId/link': call => {
    const { collaboration } = own(call, call.params.collaborateId)
    const { domain } = call.body
    if (!collaboration.linkSwitch) refuse('400', '链接分享未开启')
    // An absolute address is needed, because the query string is simply appended to it.
    if (!URL.canParse(domain)) refuse('400', '链接地址不正确')
    return `${domain}?token=${collaborations.tokenOf(collaboration)}&id=${collaboration.vorId}`
  },

  'GET /customer/customer-collaborate/members': call => {
    const collaboration = collaborations.find(call.query.collaborateId) ?? refuse('400', '协作信息不存在')
    return members(call, requireCustomer(call, collaboration.vorId))
  },
  'GET /customer/customer-collaborate/v2/project-member': call =>
    rolesOf(call, (call.query.searchKey ?? '').trim()),
  'POST /customer/customer-collaborate/members': call => {
    const { customer } = own(call, call.body.collaborateId)
    const invited: { userId: unknown; authority: unknown }[] = call.body.members ?? []
    // Everyone is looked up before anyone is invited, so one unknown id refuses the whole request
    // and leaves no half-finished invitation.
    const people = invited.map(
      ({ userId }) => call.world.people.find(String(userId)) ?? refuse('400', '协作者已离职，请重新选择'),
    )
    // The owning consultant already has the customer, so a list containing them is refused as a
    // whole.
    const owner = people.find(({ id }) => id === customer.consultantId)
    if (owner) refuse('400', `${owner.name}是该客户的归属顾问，无需邀请`)
    const { tenantId, estateId } = call.session
    // Optional: without a comment the card has no 备注 row at all.
    const { comment } = call.body
    people.forEach(({ id }, at) => {
      // The position links each person back to the right asked for them; both lists have the same
      // order and length.
      collaborations.invite(customer, id, rightFrom(invited[at].authority))
      sendCard(id, {
        title: `${call.user.name}邀请你协作客户`,
        facts: { 客户: customer.name, ...(comment && { 备注: comment }) },
        button: '查看客户',
        url: '/qvapp-customer/detail/index',
        p: { id: customer.vorId },
        tenantId,
        estateId,
      })
    })
  },
  'PUT /customer/customer-collaborate/member': call => {
    // Writes to the stored member itself, so no separate save follows.
    ownMember(call, call.body.id).member.authority = rightFrom(call.body.authority)
  },
  'DELETE /customer/customer-collaborate/member/:id': call => {
    const { customer, member } = ownMember(call, call.params.id)
    // The route names the member's id, while removal works by user id, hence the lookup first.
    collaborations.remove(customer, [member.userId])
  },
  'DELETE /customer/customer-collaborate/:collaborateId/member': call => {
    const { customer } = own(call, call.params.collaborateId)
    // Hands over a copy, so the list of ids stays whole even if the removal alters sharedIds.
    collaborations.remove(customer, [...customer.sharedIds])
  },

  'GET /customer/out/collaborate-cus-info': (call): CustomerRecord => {
    const collaboration = collaborations.find(call.query.collaborateId)
    const customer = collaboration && call.world.customers.find(collaboration.vorId)
    if (!customer) return refuse('400', '分享的客户不存在或已被删除')
    // A signed-in user needs this card to ask for a right; anyone else needs an open link.
    if (call.user === call.world.people.guest) requireLinked(call, customer)
    const { vorId, cusName, gender, avatar, visitStatus, intentLevel, dealStatus, visitTime, createTime } =
      customerRow(customer, call.user)
    // Only these fields of the row leave the server, and the phone is added in masked form. A
    // field added to customerRow stays hidden until it is listed here.
    const seen = {
      vorId,
      cusName,
      gender,
      avatar,
      visitStatus,
      intentLevel,
      dealStatus,
      visitTime,
      createTime,
    }
    return { ...seen, id: vorId, cusPhone: call.world.customers.maskPhone(customer.phone), isShare: true }
  },
  'POST /customer/customer-collaborate/approval-initiate': call => {
    const { collaborateId, authority } = call.body
    const collaboration = collaborations.find(collaborateId) ?? refuse('400', '分享的客户不存在或已被删除')
    const customer = call.world.customers.find(collaboration.vorId)!
    const request = `${collaboration.id} ${call.user.id}`
    // A second request while the first is waiting is refused, whichever right it asks for, as the
    // key leaves the right out.
    if (asked.has(request)) refuse('400', '申请正在审核中，请勿重复发起')
    asked.add(request)
    // After 20 seconds the request is cleared, so the user may ask again, and they join with the
    // right they asked for.
    setTimeout(() => {
      asked.delete(request)
      collaborations.invite(customer, call.user.id, rightFrom(authority))
    }, approval)
  },
})
