// @vitest-environment node
import { expect, it } from 'vitest'
import { backendOf } from '#backend/testing/ask'
import { world } from '#backend/world'
import customerForms from './forms'
import customers from './customers'
import intent from './intent'
import profile from './profile'

/**
 * All four services run together because the tests save through one and read the result through
 * another.
 */
const { ask, as } = backendOf(customers, customerForms, intent, profile)
/**
 * Sends the id twice, as the path only selects the route and the handler reads `vorId` from the
 * query.
 */
const detail = async (vorId: string, userId: string) =>
  (await ask(`GET /customer/customer/detail/${vorId}?vorId=${vorId}`, undefined, as(userId))).data

it('finds customers in any letter case', async () => {
  const { data } = await ask('POST /customer/customer/list', { type: 'ALL', key: 'lily' }, as('9001'))
  expect(data.content.map(({ cusName }: { cusName: string }) => cusName)).toEqual(['Lily Zhang'])
})

it('lets only those who may edit a customer declare them invalid', async () => {
  // Shared with 9001 for reading.
  const vorId = '10100013'
  // The consultant's own view is the counterpart: it shows that the button depends on who asks and
  // not on the customer.
  const { consultantId } = world.customers.find(vorId)!
  const { isValidBtn } = await detail(vorId, '9001')
  const owned = await detail(vorId, consultantId)
  expect([isValidBtn, owned.isValidBtn]).toEqual([false, true])
  const { code } = await ask('POST /customer/customer/valid', { vorId, valid: 0 }, as('9001'))
  // Besides the refusal, this checks that the customer is still valid, so a handler that changed
  // them before refusing would fail.
  expect([code, (await detail(vorId, consultantId)).valid]).toEqual(['403', 1])
})

it('lets colleagues read a customer of the public pool, but not edit them', async () => {
  // A customer without a consultant belongs to nobody, which makes reading and editing come apart
  // for the same user.
  const { vorId } = world.customers.ofEstate('1101').find(one => !one.consultantId)!
  expect(await detail(vorId, '9013')).toHaveProperty('tagClassList')
  expect(await ask(`GET /customer/todo/${vorId}/list`, undefined, as('9013'))).toMatchObject({ code: '0' })
  const refusal = await ask('POST /customer/customer/valid', { vorId, valid: 0 }, as('9013'))
  expect(refusal).toMatchObject({ code: '403' })
})

it('shows a manager the number with stars everywhere, and keeps it whole when they save the form', async () => {
  const vorId = '10100001'
  const [manager, owner] = ['9002', '9001']
  const phoneIn = `GET /customer/customer/detail/info/phone?vorId=${vorId}`
  const { data: shown } = await ask(phoneIn, undefined, as(manager))
  const { cusPhone, cusName } = await detail(vorId, manager)
  expect([cusPhone, shown.cusPhone]).toEqual(['138****6620', '138****6620'])
  // Sends the starred number back just as the form would after a manager saves without touching
  // it.
  const saved = { vorId, cusName, newPhone: shown.cusPhone, intentLevel: 'A' }
  const { code } = await ask('POST /customer/customer/phone/update/v2', saved, as(manager))
  // Read as the owner, who sees the full number. Had the stars been stored, they would show up
  // here.
  expect([code, (await detail(vorId, owner)).cusPhone]).toEqual(['0', '13812346620'])
})

it('knows the history of every field that the profile shows', async () => {
  const vorId = '10100001'
  const { tagClassList } = await detail(vorId, '9001')
  const fieldIds: string[] = tagClassList.flatMap(({ tags }: { tags: { fieldId: string }[] }) =>
    tags.map(({ fieldId }) => fieldId),
  )
  // `Promise.all` keeps the order of the requests, so `answers[at]` belongs to `fieldIds[at]`, and
  // a failure below names the fields concerned.
  const answers = await Promise.all(
    fieldIds.map(fieldId =>
      ask(`GET /customer/tagSnapshot/field-list?vorId=${vorId}&fieldId=${fieldId}`, undefined, as('9001')),
    ),
  )
  expect(fieldIds.filter((_, at) => answers[at].code !== '0')).toEqual([])
  // Without this, a profile with no fields would pass the check above with nothing tested.
  expect(fieldIds.length).toBeGreaterThan(10)
})

it('keeps the visits and recordings of both customers when they are merged', async () => {
  const made = (name: string, phone: string, ...days: string[]) =>
    world.customers.add('1101', {
      name,
      phone,
      consultantId: '9001',
      visits: days.map(day => ({ startTime: `${day} 10:00:00` })),
    })
  const kept = made('方圆', '13700000001', '2025-03-02')
  const deleted = made('方远', '13700000002', '2025-03-01', '2025-03-03')
  // Collected before the merge, while each visit can still be found under its own customer.
  const visitIds = [kept, deleted].flatMap(({ vorId }) => world.visits.ofCustomer(vorId)).map(({ id }) => id)
  // The kept customer takes over the number of the deleted one. `delVorId` makes this a merge; a
  // plain save with another customer's number is refused, as a later test shows.
  const body = { vorId: kept.vorId, delVorId: deleted.vorId, cusName: '方圆', newPhone: deleted.phone }
  expect(await ask('POST /customer/customer/phone/update/v2', body, as('9001'))).toMatchObject({ code: '0' })

  const visits = world.visits.ofCustomer(kept.vorId)
  expect(visits.map(({ id }) => id).sort()).toEqual(visitIds.sort())
  // The deleted customer's visits lie on both sides of the kept one's, so merely appending them
  // would give the wrong ordinals.
  expect(visits.map(({ ordinal, startTime }) => [ordinal, startTime.slice(0, 10)])).toEqual([
    [1, '2025-03-01'],
    [2, '2025-03-02'],
    [3, '2025-03-03'],
  ])
  const owners = visits.flatMap(({ recordingIds }) =>
    recordingIds.map(id => world.recordings.find(id)?.vorId),
  )
  // Comparing sets asks for exactly one owner. It also fails when the visits have no recordings at
  // all, since an empty set is not equal.
  expect(new Set(owners)).toEqual(new Set([kept.vorId]))
})

it('settles the suggested grade, and takes no number of another customer, when the form is saved', async () => {
  const { vorId, name: cusName, phone } = world.customers.find('10100001')!
  const save = (changes: object) =>
    ask(
      'POST /customer/customer/phone/update/v2',
      { vorId, cusName, newPhone: phone, ...changes },
      as('9001'),
    )
  const other = world.customers.find('10100003')!
  // The message names the other customer, and the save that follows goes through with the
  // unchanged number.
  expect(await save({ newPhone: other.phone })).toMatchObject({
    code: '400',
    msg: `该手机号已登记为客户 ${other.name}`,
  })
  expect(await save({ intentLevel: 'B' })).toMatchObject({ code: '0' })
  const { data } = await ask(`GET /customer/customer/intent/detail?vorId=${vorId}`, undefined, as('9001'))
  // An empty `pendingId` means that no suggestion waits for an answer any more; choosing a grade
  // by hand has settled it.
  expect(data).toMatchObject({ currentIntentLevel: 'B', pendingId: '' })
  expect(data.records[0]).toMatchObject({ eventType: 'MANUAL_UPDATE', afterIntentLevel: 'B' })
})

it('puts a visit that is entered later in its place among the others', () => {
  // The phone differs from those in the merge test, which adds its customers to the same world.
  const customer = world.customers.add('1101', { name: '方圆', phone: '13700000003', consultantId: '9001' })
  // Entered as the 3rd, 1st and 2nd of March, so neither the order of entry nor its reverse gives
  // the right sequence.
  for (const day of ['03', '01', '02'])
    world.visits.add(customer, { startTime: `2025-03-${day} 10:00:00`, seed: Number(day) })
  const visits = world.visits.ofCustomer(customer.vorId)
  expect(visits.map(({ ordinal, startTime }) => `${ordinal} ${startTime.slice(8, 10)}`)).toEqual([
    '1 01',
    '2 02',
    '3 03',
  ])
  expect(new Set(visits.map(({ id }) => id)).size).toBe(3)
  // The last visit has to be the latest by date, the 3rd, although the 2nd was entered last.
  expect([customer.visitCount, customer.lastVisitTime]).toEqual([3, '2025-03-03 10:00:00'])
})
