// @vitest-environment node
import { expect, it } from 'vitest'
import { fieldsOf } from '#backend/records/sales/customerForm'
import { backendOf } from '#backend/testing/ask'
import { people } from '#backend/world/people'
import { deals } from '#backend/world/sales/deals'
import { estateClues } from '#backend/world/sales/estateClues'
import { opportunities } from '#backend/world/sales/opportunities'
import followUps from '../desk/followUps'
import allocation from './allocation'
import clues from './clues'
import customerDeals from './customerDeals'
import customerForm from './customerForm'
import dealApplications from './dealApplications'
import tracks from './tracks'

/**
 * Sends requests to a backend built from seven sales and desk services and checks rules that hold
 * across them. What one endpoint stores, another must return, because the services work on the
 * same world records. Four tests save their own customer through `addCustomer` and carry its
 * `oppId` from request to request; the last starts from an open clue instead. Where an answer
 * lacks an id or a stored value, the test reads it straight from the world.
 */
const { ask, as } = backendOf(
  allocation,
  clues,
  followUps,
  customerForm,
  customerDeals,
  dealApplications,
  tracks,
)
const consultant = as('9032', '1102')
const manager = as('9035', '1102')
const crm = '/vazaviv-crm'

/** Saves a new customer and returns the ids. */
async function addCustomer(values: Record<string, unknown>) {
  // `{ name, phone }` becomes two rows, one per entry, and all rows travel in a single `data`
  // group.
  const data = Object.entries(values).map(([colName, fieldValue]) => ({ colName, fieldValue }))
  return (await ask('POST /crm/v3/save-cus', { data: [{ data }] }, consultant)).data
}

it('returns every saved field in the two groups that the customer page shows', async () => {
  const values = { name: '贝小满', phone: '13977770101', address: '文三路 18 号', remark: '周末方便看房' }
  const { oppId } = await addCustomer(values)
  const { form } = (await ask(`GET /crm/v2/get-cus-detail?oppId=${oppId}`, undefined, consultant)).data
  // Flattens the first two groups into name and value pairs. `toMatchObject` then lets the form
  // hold further fields, but none of the saved ones may be absent or changed.
  const shown = fieldsOf(form.slice(0, 2)).map(field => [field.colName, field.fieldValue])
  expect(Object.fromEntries(shown)).toMatchObject(values)
})

it('keeps the last day of an approved pledge', async () => {
  const { oppId } = await addCustomer({ name: '安小雨', phone: '13977770102' })
  // No `houseIds` are given, so the application falls back to the estate's unnamed house.
  const addPreApplyDetail = { preDepositAmount: 50_000, preExpireDate: '2099-06-30' }
  const application = { detailApplyType: 40, customers: [{ oppId }], addPreApplyDetail }
  await ask(`POST ${crm}/deal/apply/v1/app/add`, application, consultant)
  // Filing answers only with `delayHour`, so the id is taken from the newest application of the
  // estate. This works as long as nothing else is filed in between.
  const applyId = deals.applications('1102').at(-1)!.id
  await ask(`POST ${crm}/deal/apply/v1/app/approve`, { applyId }, manager)
  const path = `${crm}/crm/customer-center/common/v1/pre-message/${oppId}/1102`
  expect((await ask(`GET ${path}`, undefined, consultant)).data).toMatchObject([
    { preMoney: 50_000, expireTime: '2099-06-30' },
  ])
})

it('gives a customer in the pool to the consultant who asks, named by consultant id', async () => {
  const { oppId } = await addCustomer({ name: '柏舟', phone: '13977770103' })
  const oppIds = [oppId]
  await ask(`POST ${crm}/crm/customer-center/app/v1/change-phase`, { oppIds, cusStage: 0 }, consultant)
  const { moduleUserId, saleId } = people.find('9032')!
  const grab = async (id: string) =>
    (await ask(`POST ${crm}/crm/com/v1/assign`, { oppIds, sales: [{ saleId: id }] }, consultant)).code
  // Two wrong ids come first: the consultant's own module user id and a colleague's sale id.
  // Neither may answer '0'. The successful call must stay last, since it changes who holds the
  // customer.
  expect([await grab(moduleUserId), await grab(people.find('9035')!.saleId)]).not.toContain('0')
  expect(await grab(saleId)).toBe('0')
})

it('keeps earlier consultants in the track of a customer who is given to another one', async () => {
  const { oppId } = await addCustomer({ name: '闻小棠', phone: '13977770105' })
  const sales = [{ saleId: people.find('9033')!.saleId }]
  await ask(`POST ${crm}/crm/customer-center/app/v1/assign`, { oppIds: [oppId], sales }, manager)
  const track = await ask(`GET ${crm}/locus/v1/locus?oppId=${oppId}&locusType=2`, undefined, manager)
  const rows = track.data.data.map((row: { locusDesc: string }) => row.locusDesc)
  // Sorted, so the test fixes which consultants appear but not their order.
  expect(rows.sort()).toEqual(['由置业顾问程野跟进', '由置业顾问苏念跟进'])
})

it('keeps the note on a clue that becomes a customer, and the next date when a follow-up names none', async () => {
  const clue = estateClues.open('1102').find(one => one.consultantId === '9032' && one.phone)!
  // Written on the stored clue itself, so the note exists before the clue is transformed.
  clue.followContent = '想看样板间'
  const body = { estateClueId: clue.id }
  await ask(`POST ${crm}/estate-clue/v1/estate-clue-transform-cus`, body, consultant)
  const one = opportunities.of(clue.customer!)
  expect(one.followUps.at(-1)?.content).toBe('想看样板间')

  const follow = (values: Record<string, string>) => {
    const data = Object.entries(values).map(([fieldId, fieldValue]) => ({ fieldId, fieldValue }))
    return ask('POST /crm/v3/save-follow', { oppId: one.customer.oppId, data: [{ data }] }, consultant)
  }
  await follow({ followType: '去电', content: '约好了', nextFollow: '2099-06-30 10:00' })
  // A blank `nextFollow` must leave the date of the previous follow-up standing, which is stored
  // with seconds: 10:00 becomes 10:00:00.
  await follow({ followType: '去电', content: '没有接通', nextFollow: '' })
  expect(one.nextFollow).toBe('2099-06-30 10:00:00')
})
