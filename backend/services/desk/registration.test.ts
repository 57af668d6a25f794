// @vitest-environment node
import { expect, it } from 'vitest'
import { backendOf } from '#backend/testing/ask'
import { world } from '#backend/world'
import { toMinute } from '#backend/world/time'
import recommend from '../marketing/recommend'
import agentReports from '../marketing/reports'
import customerForm from '../sales/customerForm'
import receptions from './receptions'
import registration from './registration'
import reportChecks from './reportChecks'
import visitLists from './visitLists'

/**
 * The services run together because the tests cross them: an agent reports, the desk registers, a
 * consultant receives. All tests share one world, so those that invent a customer use a phone
 * number of their own.
 */
const { ask, as } = backendOf(
  recommend,
  agentReports,
  customerForm,
  receptions,
  registration,
  reportChecks,
  visitLists,
)
/**
 * Three sessions in the same estate, so that what one of them saves is visible to the others.
 */
const [agent, desk, consultant] = ['9038', '9036', '9032'].map(id => as(id, '1102'))
/**
 * Registering with this saleId assigns the visit to the user behind the consultant session,
 * without which the reception would be refused as someone else's.
 */
const { saleId } = world.people.get('9032')
const visitPath = '/vazaviv-crm/crm/visit'

/**
 * Demands success. The request stands on both sides of the comparison so that a failure names the
 * route. A test that expects a refusal has to call ask directly.
 */
async function get(request: string, user: Record<string, string>, body?: object) {
  const { code, data, msg } = await ask(request, body, user)
  expect([request, code, msg]).toEqual([request, '0', ''])
  return data
}
const post = (path: string, body: object, user = desk) => get(`POST ${path}`, user, body)
/**
 * The body is spread last, so a test can replace each default. The empty dynamicFields matter:
 * unless overridden, they submit a form with nothing filled in.
 */
const register = (body: object) =>
  post(`${visitPath}/v1/visit`, { saleId, tags: [], dynamicFields: [], ...body })
const receive = (visitId: string) => post(`${visitPath}/v1/sale/reception`, { visitId }, consultant)

const field = (colName: string, fieldValue: string, more = {}) => ({ colName, fieldValue, ...more })
const recommendCustomer = async (phone: string, fields: object[], estates: object[] = []) => {
  const data = [field('name', '贺知南'), field('phone', phone), field('gender', '男'), ...fields]
  // One form makes one report, whose id is taken from the first entry of the answer.
  return (await post('/report/v2/add-rep-agent-report', { form: [{ data }], estates }, agent))[0]
    .repId as string
}

it('keeps what the agent wrote about a customer, and lets the desk change it', async () => {
  const [phone, remark] = ['13955550711', '周末想看样板间']
  const repId = await recommendCustomer(phone, [
    field('cardType', '中国护照', { cardNo: 'E12345678' }),
    field('purpose', '改善置换'),
    field('house_type', '三房'),
    field('remark', remark),
  ])
  // Read anew on each call, since the test compares the profile before and after the visit. Absent
  // groups are filtered out.
  const profileOf = async () => {
    const path = `GET /vazaviv-report/self-agent/rep/v1/rep-fields?repId=${repId}&sceneType=50`
    const { repBaseFields, repIntentFields, repBusinessFields } = await get(path, agent)
    return [repBaseFields, repIntentFields, repBusinessFields].flat().filter(Boolean)
  }
  // The agent's view joins type and number in one text, while the desk's form offers them as two
  // fields, 6859 and 6860.
  const certificate = { colName: 'cardType', fieldValue: '中国护照 E12345678' }
  expect(await profileOf()).toContainEqual(expect.objectContaining(certificate))
  const { cusUsedOppFields } = await get(
    `GET ${visitPath.replace('/visit', '')}/field/v1/get-c-fields?phone=${phone}&repId=${repId}`,
    desk,
  )
  const offered = Object.fromEntries(
    cusUsedOppFields.map((one: { fieldId: string; fieldValue: unknown }) => [one.fieldId, one.fieldValue]),
  )
  // The agent's single house type reaches the desk as a list with one entry.
  expect(offered).toMatchObject({ 6857: ['三房'], 6859: '中国护照', 6860: 'E12345678', remark })

  const dynamicFields = [
    { fieldId: '6857', fieldValue: ['四房'] },
    { fieldId: 'remark', fieldValue: remark },
  ]
  // The card type goes in as the number 2 and is expected back as the text 中国护照.
  const known = { cardType: 2, cardNo: 'E12345678', dynamicFields }
  await receive((await register({ phone, repId, ifEffective: 1, ...known })).visitId)
  const texts = (await profileOf()).map(({ fieldName, fieldValue }) => `${fieldName} ${fieldValue}`)
  // The purpose was not among the fields the desk sent, yet it must survive; only the house type
  // changes, from 三房 to 四房.
  const written = ['置业目的 改善置换', '意向户型 四房', `备注 ${remark}`, '证件信息 中国护照 E12345678']
  expect(texts).toEqual(expect.arrayContaining(written))
})

it('offers the house type that the consultant has changed since', async () => {
  const phone = '13955550713'
  // Gives undefined when the field is not offered at all, which is what the emptied case expects.
  const houseTypes = async () => {
    const path = `GET ${visitPath.replace('/visit', '')}/field/v1/get-c-fields?phone=${phone}`
    const { cusUsedOppFields } = await get(path, desk)
    return cusUsedOppFields.find((one: { fieldId: string }) => one.fieldId === '6857')?.fieldValue
  }
  // Two values first, so that the single choice that follows shows a replacement and not an
  // addition.
  const dynamicFields = [{ fieldId: '6857', fieldValue: ['四房', '三房'] }]
  const { oppId } = await receive((await register({ phone, dynamicFields })).visitId)
  expect(await houseTypes()).toEqual(['四房', '三房'])
  // The steps build on each other: 两房 replaces both earlier values, then the empty choice removes
  // the field from the offer.
  for (const [chosen, offered] of [
    ['两房', ['两房']],
    ['', undefined],
  ]) {
    await post(
      '/crm/v3/save-cus',
      { oppId, data: [{ data: [field('house_type', chosen as string)] }] },
      consultant,
    )
    expect(await houseTypes()).toEqual(offered)
  }
})

it('clears what the desk has emptied, in the draft and with the customer', async () => {
  const phone = '13955550714'
  // Keeps only the three fields under test and compares them in the order the server sends. With a
  // visitId the answer comes from that record, without one from the customer.
  const offered = async (query = '') => {
    const path = `GET ${visitPath.replace('/visit', '')}/field/v1/get-c-fields?phone=${phone}${query}`
    const { cusUsedOppFields } = await get(path, desk)
    return cusUsedOppFields
      .filter(({ fieldId }: { fieldId: string }) => ['6856', '6857', 'remark'].includes(fieldId))
      .map(({ fieldValue }: { fieldValue: unknown }) => fieldValue)
  }
  const dynamicFields = [
    { fieldId: '6856', fieldValue: '3' },
    { fieldId: '6857', fieldValue: ['三房'] },
    { fieldId: 'remark', fieldValue: '周末想看样板间' },
  ]
  const { visitId } = await register({ phone, dynamicFields })
  await receive(visitId)
  // The visit has to be over first, because even a draft is refused while the same phone has a
  // record of status 1 or 2.
  await post('/vazaviv-crm/crm/customer-center/app/v1/visit/complete', { visitId }, consultant)
  expect(await offered()).toEqual(dynamicFields.map(({ fieldValue }) => fieldValue))

  // The draft carries only the first of the three fields; the other two count as emptied by the
  // desk.
  await post(`${visitPath}/v1/visit/transient`, { phone, tags: [], dynamicFields: [dynamicFields[0]] })
  const search = { status: ['0'], phone, pageNo: 1, pageSize: 10 }
  // Saving a draft returns no id, so it is looked up by phone among the records of status 0.
  const [draft] = (await post(`${visitPath}/v3/visit`, search)).data
  expect(await offered(`&visitId=${draft.visitId}`)).toEqual(['3'])
  // Submits the same record with the default empty fields, which clears the last remaining value
  // too.
  await register({ phone, visitId: draft.visitId })
  await receive(draft.visitId)
  // Without a visitId this reads the customer, so it shows that the emptied form reached the
  // customer as well.
  expect(await offered()).toEqual([])
})

it('takes a draft from its agent report only when the desk says so', async () => {
  const [phone, visitDraft] = ['13955550715', `${visitPath}/v1/visit/transient`]
  const repId = await recommendCustomer(phone, [])
  // A draft needs a phone number but no consultant.
  await post(visitDraft, { phone, repId })
  const search = { status: ['0'], phone, pageNo: 1, pageSize: 10 }
  const find = async () => (await post(`${visitPath}/v3/visit`, search)).data[0]
  const { visitId } = await find()
  // Leaves repId out, which must keep the link to the report; the empty string in the next save
  // removes it.
  await get(`PUT ${visitDraft}`, desk, { phone, visitId })
  expect((await find()).repId).toBe(repId)
  await get(`PUT ${visitDraft}`, desk, { phone, visitId, repId: '' })
  expect((await find()).repId).toBe('')
})

it('hands the consultant whom the agent asked for to the confirmation code', async () => {
  const repId = await recommendCustomer('13955550712', [], [{ estateId: '5102', saleId }])
  const record = await post('/vazaviv-report/report/c/agent-rep-record', { repId }, agent)
  expect(record).toMatchObject({ saleId, saleName: '程野' })
})

it('finds the customer on file by the number that the desk has completed', async () => {
  const { reports } = world.sales
  // Needs a report in the sample world with a hidden number, a known customer and status 0.
  const report = reports
    .ofEstate('1102')
    .find(one => one.hidden && one.customer && reports.statusOf(one) === 0)!
  // There is one capture group, so $10 is read as $1 followed by a 0. The four digits after the
  // prefix become 0007: 13955551234 turns into 13900071234.
  const phone = report.phone.replace(/^(\d{3})\d{4}/, '$10007')
  await post('/crm/v2/get-agent-rep-record', { repId: report.id, phone })
  expect(await get(`GET ${visitPath}/v1/phone?phone=${phone}`, desk)).toMatchObject({
    oppId: report.customer!.oppId,
    phone,
  })
})

it('dates the judgement of a report by when the desk made it', async () => {
  // The report must have no verdict from the desk yet, so that the one given while registering is
  // what the agent sees.
  const report = world.sales.reports
    .ofEstate('1102')
    .find(one => !one.customer && !one.hidden && world.sales.reports.statusOf(one) === 1)!
  const { visitTime } = await register({ phone: report.phone, repId: report.id, ifEffective: 1 })
  // Both of the agent's views have to show the same event.
  for (const path of [
    '/vazaviv-report/self-agent/rep/details',
    '/vazaviv-report/report/c/agent-rep-record',
  ]) {
    const { repProgressResps } = await post(path, { repId: report.id }, agent)
    const { eventTime } = repProgressResps.find((one: { eventDesc: string }) => one.eventDesc === '报备有效')
    // Compared by the minute, because the judgement is stamped before a new record is added and
    // could otherwise lie a second earlier.
    expect(toMinute(eventTime) >= toMinute(visitTime)).toBe(true)
  }
})

it('follows a corrected phone number while the customer is being received', async () => {
  const [wrong, right] = ['13955550721', '13955550722']
  const { visitId } = await register({ phone: wrong, remarkName: '卓一帆' })
  const { oppId } = await receive(visitId)
  // The consultant corrects the customer, not the visit; the record has to follow from there.
  await post('/crm/v3/save-cus', { oppId, data: [{ data: [field('phone', right)] }] }, consultant)

  const detail = await get(`GET ${visitPath}/v1/detail?visitId=${visitId}`, desk)
  // The current number comes from the customer, while visitPhone keeps what was typed at the desk.
  expect([detail.phone, detail.visitPhone]).toEqual([right, wrong])
  const search = (phone: string) =>
    post(`${visitPath}/v3/visit`, { status: ['2'], phone, pageNo: 1, pageSize: 10 })
  expect((await search(right)).data.map((one: { visitId: string }) => one.visitId)).toEqual([visitId])

  // Goes through ask because a refusal is expected: the corrected number now belongs to the
  // running visit.
  const again = await ask(`POST ${visitPath}/v1/visit`, { phone: right, saleId }, desk)
  expect(again.msg).toBe('接访单已创建，不允许重复创建')
  // The wrong number is free again, so it gets a new record.
  expect((await register({ phone: wrong })).visitId).not.toBe(visitId)
})

it('keeps the desk’s name for a waiting visitor until the consultant corrects it', async () => {
  // The customer must belong to the consultant who later receives the visit.
  const customer = world.customers.ofEstate('1102').find(one => one.consultantId === '9032')!
  const { phone, oppId } = customer
  const { visitId } = await register({ phone, oppId, name: '卓一凡', remarkName: '卓一凡' })
  const nameAfterSaving = async (name: string) => {
    await post('/crm/v3/save-cus', { oppId, data: [{ data: [field('name', name)] }] }, consultant)
    return (await get(`GET ${visitPath}/v1/detail?visitId=${visitId}`, desk)).remarkName
  }
  // Saving the name unchanged is no correction, so the desk's spelling stays.
  expect(await nameAfterSaving(customer.name)).toBe('卓一凡')
  expect(await nameAfterSaving('卓一帆')).toBe('卓一帆')
  await receive(visitId)
  // Starting the reception must not write the desk's older spelling over the correction.
  expect(customer.name).toBe('卓一帆')
})
