/*
 * Serves the customer list, the groups with their counts, the customer record and small changes
 * such as following or declaring invalid. It also holds the access rules that other customer
 * services import: `requireCustomer` for reading and, built on it, `requireEditable` for changing.
 * Lists start from `seen` and narrow it with a test from `groupTest` or `tempTest`. Copy settings
 * and the template notice are kept in module memory, so they last as long as the process.
 */
import type { CopyField, CustomerListQuery, TempCondition } from '../../../src/api/customerApi'
import { customerFilter } from '#backend/records/filters'
import { authorityOf, customerRecord, customerRow, phoneFor } from '#backend/records/customerRecords'
import { type Call, defineService, paged, refuse } from '#backend/server/service'
import { cardFields } from '#backend/world/cardFields'
import { collaborations } from '#backend/world/collaborations'
import { type Customer, openTodos } from '#backend/world/customers'
import type { Person } from '#backend/world/people'
import { day, stamp } from '#backend/world/time'

type Test = (customer: Customer) => boolean

/** The groups that every project has, by their `realId`. */
const systemGroups: Record<string, (customer: Customer, user: Person) => boolean> = {
  '1': customer => !!customer.valid,
  '2': customer => openTodos(customer).length > 0,
  '3': (customer, user) => customer.followerIds.includes(user.id),
  '4': customer => !customer.valid,
  '5': (customer, user) => customer.consultantId === user.id && customer.sharedIds.length > 0,
  '6': (customer, user) => customer.sharedIds.includes(user.id),
  '7': customer => !!customer.valid && customer.lastVisitTime > stamp(Date.now() - 30 * day),
}

/** Who is in a group; nobody in one that is gone. */
export function groupTest({ world, user, session }: Call, id: string): Test {
  // The fixed ids are tried first, so a stored group with one of them is never judged by its own
  // conditions.
  const system = systemGroups[id]
  if (system) return customer => system(customer, user)
  const group = world.groups.of(user.id, session.estateId).find(group => group.id === id)
  if (!group) return () => false
  const meets = customerFilter(session.estateId, group.conditions)
  // Stored groups hold valid customers only, whatever their conditions say. Among the system
  // groups just 1 and 7 ask for that, and 4 holds the invalid ones.
  return customer => !!customer.valid && meets(customer)
}

/** The temporary group: in one of the chosen groups, if any, and meeting all conditions. */
export function tempTest(call: Call, { groupIds = [], conditions }: TempCondition = {}): Test {
  // Id 0 is the temporary group itself and is left out. When no group remains, all valid customers
  // are the base; otherwise the chosen groups decide on validity, so choosing group 4 can bring in
  // invalid ones.
  const within = groupIds.filter(id => id !== '0').map(id => groupTest(call, String(id)))
  const meets = customerFilter(call.session.estateId, conditions)
  return customer =>
    (within.length ? within.some(test => test(customer)) : !!customer.valid) && meets(customer)
}

/** The customer, when the user may see them. */
export function requireCustomer({ world, user, session }: Call, vorId: unknown) {
  const customer = world.customers.find(vorId) ?? refuse('400', '客户不存在或已被删除')
  if (customer.estateId !== session.estateId) refuse('400', '客户不在当前项目，请切换项目后查看')
  // Any one of four ties opens a customer: being the consultant, having them shared, a
  // collaboration that grants reading, or managing the project. The check on the project comes
  // before them, so none of these helps while another project is open.
  const mine = customer.consultantId === user.id || customer.sharedIds.includes(user.id)
  if (!mine && !collaborations.reads(customer, user.id) && !world.people.manages(user, customer.estateId))
    refuse('400', '您不是该客户的归属顾问，无法查看')
  return customer
}

/** The customer, when the user may change them. */
export function requireEditable(call: Call, vorId: unknown) {
  const customer = requireCustomer(call, vorId)
  // Who may not even read the customer is already refused above with 400; 403 is for those who may
  // read but not edit.
  return authorityOf(call, customer) === 'EDIT' ? customer : refuse('403', '您没有编辑该客户的权限')
}

const seen = ({ world, user, session }: Call) => world.customers.seenBy(user.id, session.estateId)

const digits = (text: string) => text.replace(/[\s-]/g, '')
/**
 * The phone is searched only when the key consists of digits, spaces and hyphens, so '138-1234'
 * finds 13812346620 while 'A138' looks at names alone.
 */
export const holds = (customer: Customer, key: string) =>
  customer.name.toLowerCase().includes(key.toLowerCase()) ||
  (/^[\d\s-]+$/.test(key) && customer.phone.includes(digits(key)))

const isNewer = (a: Customer, b: Customer) => (a.lastEventTime < b.lastEventTime ? 1 : -1)

/** Fields that a person leaves out of the copied text. */
const hiddenCopyFields = new Set<string>()

/** Told of the new card fields of their project. */
const toldOfTemplate = new Set<string>()

export default defineService({
  'POST /customer/customer/list': (call: Call<CustomerListQuery>) => {
    const { key = '', groupId, tempCondition, type } = call.body
    const word = key.trim()
    // A search without a group covers everyone the user sees, invalid customers included. Group 0
    // uses the temporary conditions, and with neither word nor group the list falls back to group
    // 1, the valid ones.
    const isIn =
      type === 'ALL' || (word && !groupId)
        ? () => true
        : groupId === '0'
          ? tempTest(call, tempCondition)
          : groupTest(call, String(groupId ?? '1'))
    const found = seen(call).filter(customer => isIn(customer) && (!word || holds(customer, word)))
    // Sorting has to come before paging, or each page would be ordered only within itself. The
    // filter above made a new array, so the sort leaves the world's own order alone.
    const page = paged(found.sort(isNewer), call.body)
    return { ...page, content: page.content.map(customer => customerRow(customer, call.user)) }
  },
  'POST /customer/customer/group-count': call => {
    const customers = seen(call)
    const ids: string[] = (call.body.groupIds ?? []).map(String)
    // The test is built once for each id and then run over the same customers, so the stored group
    // and its filter are not looked up again for each one.
    const countOf = (id: string) =>
      customers.filter(id === '0' ? tempTest(call, call.body.tempCondition) : groupTest(call, id)).length
    return { groupCounts: Object.fromEntries(ids.map(id => [id, countOf(id)])) }
  },
  'GET /customer/customer/list-item': call => {
    // An unknown or unseen customer gives an empty answer here instead of a refusal.
    const customer = seen(call).find(customer => customer.vorId === call.query.id)
    return customer && customerRow(customer, call.user)
  },
  'GET /customer/customer/list-page/config': ({ user, session }) => cardFields.of(user.id, session.estateId),
  'POST /customer/customer/list-page/config': ({ user, session, body }) =>
    cardFields.set(user.id, session.estateId, body.cards),
  'GET /customer/customer/list-page/template-change': ({ user, session }) => {
    const key = `${user.id} ${session.estateId}`
    // Tells each user once, and only in this project. The key is added before answering, so a
    // second request gets nothing.
    if (session.estateId !== '1102' || toldOfTemplate.has(key)) return undefined
    toldOfTemplate.add(key)
    const swiperList = [1, 2].map(number => `/oss/vazaviv/vorane/guide-card-fields-${number}.png`)
    return { title: '客户卡片字段已更新', swiperList }
  },
  'GET /customer/customer/copy-tag': (call): CopyField[] => {
    const customer = requireCustomer(call, call.query.vorId)
    const row = customerRow(customer, call.user)
    const fields = cardFields.of(call.user.id, call.session.estateId)
    return [
      { id: customer.vorId, fieldCode: 'name', fieldName: '客户名', fieldValue: customer.name, hasShow: 1 },
      // The first one is the name.
      ...row.tags.slice(1).map(({ tagName, tagValue }) => {
        // The row knows its tags by name only, so the id comes from the card field of that name,
        // or else the name stands in. This id is sent back when the user hides a field.
        const id = fields.find(field => field.cardName === tagName)?.fieldId ?? tagName
        const hasShow = hiddenCopyFields.has(`${call.user.id} ${id}`) ? 0 : 1
        return { id, fieldCode: '', fieldName: tagName, fieldValue: tagValue || '-', hasShow }
      }),
    ]
  },
  'POST /customer/customer/copy-tag/show': ({ user, body }) => {
    // Has to be built just like the key in `copy-tag`. It names no customer, so hiding a field
    // applies to all customers the user copies.
    const key = `${user.id} ${body.id}`
    if (body.hasShow) hiddenCopyFields.delete(key)
    else hiddenCopyFields.add(key)
  },
  'GET /customer/todo/:vorId/list': call =>
    requireCustomer(call, call.params.vorId).todos.filter(
      todo => !call.query.linkCode || todo.linkCode === call.query.linkCode,
    ),
  'GET /customer/customer/detail/:vorId': call =>
    customerRecord(requireCustomer(call, call.query.vorId), call.user),
  /** Also answers colleagues who may only ask this person for access. */
  'GET /customer/customer/customer/:vorId/consultant-info': ({ params, world }) => {
    const person = world.people.find(world.customers.find(params.vorId)?.consultantId)
    return { id: person?.id ?? '', name: person?.name ?? '' }
  },
  'GET /customer/customer/detail/info/phone': call => {
    const customer = requireCustomer(call, call.query.vorId)
    const { areaCode: internationalAreaCode, aivoiceId: cusId } = customer
    return { cusPhone: phoneFor(customer, call.user), internationalAreaCode, cusId }
  },
  'POST /customer/customer/follow': call => {
    const customer = requireCustomer(call, call.body.vorId)
    // Removing first and adding afterwards keeps the id from appearing twice when someone follows
    // again. Read access is enough for this.
    customer.followerIds = customer.followerIds.filter(id => id !== call.user.id)
    if (call.body.follow) customer.followerIds.push(call.user.id)
  },
  'POST /customer/customer/valid': call => {
    const customer = requireEditable(call, call.body.vorId)
    customer.valid = Number(call.body.valid) ? 1 : 0
    // A reason makes sense only for an invalid customer, so it goes when they become valid again.
    if (customer.valid) customer.invalidReason = ''
  },
  'GET /customer/customer/b-id/to/vor-id': ({ query, world }) => {
    const by = {
      aivoice: world.customers.byAivoice,
      panke: world.customers.byPanke,
      third: world.customers.byOpp,
    }
    const customer = by[query.trace as keyof typeof by]?.(query.bId)
    // With an `estateId` given, a customer of another project counts as not found. An unknown
    // `trace` or id also ends in an empty string and not in a refusal.
    const isElsewhere = query.estateId && query.estateId !== customer?.estateId
    return isElsewhere ? '' : (customer?.vorId ?? '')
  },
  'GET /ai-voice/app/customer/get-vor-id': ({ query, world }) =>
    world.customers.byAivoice(query.customerId)?.vorId ?? '',
})
