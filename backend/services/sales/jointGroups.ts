/** Adding customers to a joint group, and taking them out. */
import { requireVisibleOpportunity } from '#backend/records/sales/access'
import { matchesKeyword } from '#backend/records/sales/customerQuery'
import { type Call, defineService, modulePaged, refuse } from '#backend/server/service'
import { customers } from '#backend/world/customers'
import { people } from '#backend/world/people'
import { jointGroups } from '#backend/world/sales/jointGroups'
import { opportunities, type Opportunity } from '#backend/world/sales/opportunities'

const maxFollowers = 10

function join({ customer: master }: Opportunity, followers: Opportunity[]) {
  if (!followers.length) refuse('400', '请添加联名客户')
  if (followers.some(one => jointGroups.of(one.customer) || one.customer === master))
    refuse('400', '该客户已是联名客户')
  if ((jointGroups.of(master)?.followers.length ?? 0) + followers.length > maxFollowers)
    refuse('400', '最多添加10个联名客户')
  for (const one of followers)
    if (master.consultantId && one.customer.consultantId !== master.consultantId)
      opportunities.assign(one, master.consultantId, '顾问自拓')
  jointGroups.join(
    master,
    followers.map(one => one.customer),
  )
}

const requireAll = (call: Call): Opportunity[] =>
  (call.body.oppIds ?? []).map((id: unknown) => requireVisibleOpportunity(call, id))

export default defineService({
  'POST /vazaviv-crm/crm/joint/ungroup/page': call => {
    const { body, session, user } = call
    const [origin] = (body.excludeOppIds ?? []).map((id: unknown) => requireVisibleOpportunity(call, id))
    const consultant =
      people.consultants(session.estateId).find(one => one.saleId === String(body.saleId)) ?? user
    const found = opportunities
      .ofEstate(session.estateId)
      .filter(one => one !== origin && one.customer.valid && one.customer.consultantId === consultant.id)
      .filter(one => !jointGroups.of(one.customer) && matchesKeyword(one, body.keyword))
    const page = modulePaged(found, body)
    const row = (one: Opportunity) => {
      const { oppId, name, avatar } = one.customer
      return { oppId, name, avatar: avatar.url, phone: opportunities.phonesOf(one).join(',') }
    }
    // Some servers repeat the last page for ever, and name no total.
    if (consultant.id === '9064') return { data: (page.data.length ? page.data : found.slice(-10)).map(row) }
    return { ...page, data: page.data.map(row) }
  },
  'POST /vazaviv-crm/crm/joint/group/add': call => {
    const master = requireVisibleOpportunity(call, call.body.masterOppId)
    const { groupId } = call.body
    if (groupId !== undefined && jointGroups.of(master.customer)?.id !== String(groupId))
      refuse('400', '联名组不存在')
    join(master, requireAll(call))
  },
  'POST /vazaviv-crm/crm/joint/group/remove': call =>
    requireAll(call).forEach(one => jointGroups.leave(one.customer)),
  'POST /vazaviv-crm/crm/customer/v1/ref-cus': call => {
    const master = requireVisibleOpportunity(call, call.body.mainOppId)
    const { estateId, consultantId, name } = master.customer
    const phone = String(call.body.phone || refuse('400', '请填写手机号'))
    const known = opportunities.byPhone(estateId, phone)
    if (!known && (jointGroups.of(master.customer)?.followers.length ?? 0) >= maxFollowers)
      refuse('400', '最多添加10个联名客户')
    join(master, [
      known
        ? requireVisibleOpportunity(call, known.customer.oppId)
        : opportunities.of(customers.add(estateId, { name: `${name}的联名人`, phone, consultantId })),
    ])
  },
})
