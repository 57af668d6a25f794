/*
 * Serves the forms that create and edit a customer, along with their field settings, staff list
 * and phone checks. Creating first looks for a customer with a fitting phone and returns that one
 * instead of adding a second. Updating compares the sent facts with the stored ones, writes them,
 * settles the grade and tags, and may merge another customer into this one. Both leave an entry in
 * the change log, which the last handler pages through while clearing the marks for new entries.
 */
import type { CustomerUpdate, NewCustomer, PhoneMatch } from '../../../src/api/customerApi'
import { applyTags, formFields } from '#backend/records/formFields'
import { phoneFor } from '#backend/records/customerRecords'
import { type Call, applyEdit, defineService, paged, refuse } from '#backend/server/service'
import { changes } from '#backend/world/changes'
import type { Customer } from '#backend/world/customers'
import { opportunities } from '#backend/world/sales/opportunities'
import { stamp } from '#backend/world/time'
import { requireCustomer, requireEditable } from './customers'
import { settleIntent } from './intent'
import { staffRow } from '../account/directory'

const levels = [...'ABCDE']

/** Do two numbers fit, one of which may have hidden digits? */
export function fits(phone: string, wanted: string) {
  // Digits are compared place by place, so numbers of different length can't fit.
  if (phone.length !== wanted.length) return false
  // A star on either side matches any digit: 138****5678 fits 13812345678, but not 13812345679,
  // whose last digit differs.
  return [...wanted].every((digit, at) => digit === '*' || phone[at] === '*' || digit === phone[at])
}

/**
 * Looks through the whole estate and not just the user's own customers, so that one held by a
 * colleague is found too. An empty area code counts as 0086, and at most 20 matches are returned.
 */
function matchesOf(call: Call, phone: string, areaCode: string): PhoneMatch[] {
  const { world, user, session } = call
  // Mine means being the customer's consultant or managing the customer's estate.
  const isMine = (customer: Customer) =>
    customer.consultantId === user.id || world.people.manages(user, customer.estateId)
  return world.customers
    .ofEstate(session.estateId)
    .filter(customer => customer.areaCode === (areaCode || '0086') && fits(customer.phone, phone))
    .slice(0, 20)
    .map(customer => ({
      vorId: customer.vorId,
      cusName: customer.name,
      cusPhone: phoneFor(customer, user),
      avatar: customer.avatar,
      gender: customer.gender,
      consultantId: customer.consultantId,
      consultantName: world.people.find(customer.consultantId)?.name ?? '',
      createTime: customer.createTime,
      // Nobody merges into a colleague's customer.
      mergeable: isMine(customer),
    }))
}

/**
 * Shared by creating and updating. An absent or empty grade passes; F is refused because it is
 * missing from the levels, although the level items list it with status 0.
 */
function checkBasics({ cusName, intentLevel }: Partial<NewCustomer>) {
  if (!cusName?.trim()) refuse('400', '客户姓名不能为空')
  if (intentLevel && !levels.includes(intentLevel)) refuse('400', '意向等级已停用，请重新选择')
}

/**
 * Counts up from the start time in milliseconds, so no virtual number repeats within one run.
 * After 1700000000000 the next is 20001700000000001: the prefix 20 and the count padded to 15
 * digits.
 */
let issued = Date.now()

export default defineService({
  'GET /customer/estate/cfg/value': ({ query, session }) =>
    query.keyName === 'manual_add_cus' && session.estateId === '1202' ? 0 : 1,
  'GET /customer/field/cfg/scene': ({ session }) => formFields(session.estateId),
  'GET /customer/field/cfg/get-intent-levels': () => levels,
  'GET /customer/field/cfg/get-intent-level-items': () =>
    [...levels, 'F'].map(value => ({ value, status: value === 'F' ? 0 : 1 })),
  'POST /customer/staff/page': call =>
    paged(
      call.world.people.consultants(call.session.estateId).map(person => staffRow(person, call)),
      call.body,
    ),
  'GET /customer/customer/phone/check': call =>
    matchesOf(call, call.query.phone ?? '', call.query.internationalAreaCode ?? ''),
  'GET /customer/customer/phone/virtual': () => ({ virtualPhone: `20${String(++issued).padStart(15, '0')}` }),
  'POST /customer/customer/create': (call: Call<NewCustomer>) => {
    const { body, session, world, user } = call
    checkBasics(body)
    const phone = body.cusPhone || refuse('400', '手机号不能为空')
    const areaCode = body.internationalAreaCode || '0086'
    // A number with stars could fit several different customers, so it skips the search for a
    // known one.
    const known = phone.includes('*') ? undefined : matchesOf(call, phone, areaCode)[0]
    if (known) return { ...known, exists: true }
    // The owner must be among the consultants of the session's estate. This is settled before
    // anything is added, so a refusal leaves no half-made customer.
    const owner =
      world.people.consultants(session.estateId).find(person => person.id === String(body.consultantId)) ??
      refuse('400', '归属销售已离职，请重新选择')
    const now = stamp()
    const avatar = body.avatar ? call.files.find(body.avatar) : undefined
    // The owner is taken out of the shared ids and duplicates fall away: with owner 9, creator 7
    // and collaborators 9 and 8, the result is 8 and 7.
    const customer = world.customers.add(session.estateId, {
      name: body.cusName.trim(),
      phone,
      areaCode,
      consultantId: owner.id,
      // The reception desk goes on seeing whom it has registered.
      sharedIds: [...new Set([...(body.collaboratorIds ?? []).map(String), user.id])].filter(
        id => id !== owner.id,
      ),
      intentLevel: body.intentLevel ?? '',
      avatar: { id: avatar?.id ?? '', url: avatar ? call.files.url(avatar.id, call.origin) : '' },
      createTime: now,
      lastEventTime: now,
    })
    applyTags(customer, body.tags)
    changes.add(customer, 'customer-edit', `${user.name}新建了客户 ${customer.name}`)
    return { vorId: customer.vorId, exists: false }
  },
  'POST /customer/customer/phone/update/v2': (call: Call<CustomerUpdate>) => {
    const { body, user, world } = call
    const customer = requireEditable(call, body.vorId)
    checkBasics(body)
    // The customer to be merged away must be editable as well, not just the one that stays.
    const merged = body.delVorId ? requireEditable(call, body.delVorId) : undefined
    if (merged === customer) refuse('400', '不能与客户自己合并')
    const given = body.newPhone || refuse('400', '手机号不能为空')
    // Who sees the number with stars sends it back so: it stays as it is.
    const phone = given === phoneFor(customer, user) ? customer.phone : given
    const other = world.customers.byPhone(customer.estateId, phone)
    // A phone that belongs to another customer is refused, unless that customer is the one being
    // merged in. An unchanged phone isn't held against anybody.
    if (phone !== customer.phone && other && other !== merged)
      refuse('400', `该手机号已登记为客户 ${other.name}`)
    const facts: Partial<Customer> = {
      name: body.cusName.trim(),
      phone,
      areaCode: body.internationalAreaCode || customer.areaCode,
      dealStatus: Number(body.dealStatus ?? customer.dealStatus) as Customer['dealStatus'],
      reserveTime: body.reserveTime,
      subscribeTime: body.subscribeTime,
      signTime: body.signTime,
    }
    const names: [keyof Customer, string][] = [
      ['name', '客户姓名'],
      ['phone', '手机号'],
    ]
    // Worked out before the edit is applied: afterwards the customer would already hold the new
    // values and no difference would show. The phone enters the log masked.
    const changed = names
      .filter(([key]) => facts[key] !== customer[key])
      .map(
        ([key, name]) =>
          `【${name}】：${key === 'phone' ? world.customers.maskPhone(phone) : facts[key] || '已清空'}`,
      )
    // Has to come before the edit too, since it compares with the stored phone.
    if (phone !== customer.phone) opportunities.of(customer).hiddenPhone = phone.includes('*')
    applyEdit(customer, facts)
    // The grade isn't among the names above because settling it writes its own log entry.
    if (body.intentLevel !== undefined && body.intentLevel !== customer.intentLevel)
      settleIntent(call, customer, body.intentLevel, { eventType: 'MANUAL_UPDATE' })
    changed.push(...applyTags(customer, body.tags))
    // The merge goes to the front of the log sentence, ahead of the changed fields and tags. If
    // nothing changed and nobody was merged, no entry is written.
    if (merged) {
      world.customers.merge(merged, customer)
      changed.unshift(`合并了客户 ${merged.name}`)
    }
    if (changed.length) changes.add(customer, 'customer-edit', `${user.name}修改了${changed.join('；')}`)
  },
  'GET /customer/tagSnapshot/list': call => {
    const page = paged(changes.ofCustomer(requireCustomer(call, call.query.vorId)), call.query)
    // The copies keep their marks for this answer while the stored changes lose theirs, so a
    // change shows as new once. Changes on other pages keep their mark and still count in
    // updateNum.
    const content = page.content.map(change => ({ ...change }))
    for (const change of page.content) change.new = false
    return { ...page, content }
  },
})
