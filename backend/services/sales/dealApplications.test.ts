// @vitest-environment node
import { expect, it } from 'vitest'
import { backendOf } from '#backend/testing/ask'
import { world } from '#backend/world'
import messages from '../module/messages'
import dealApplications from './dealApplications'

/**
 * Files a pledge and a sale on the same house, approves the sale first, and checks that the pledge
 * can then no longer go through. Along the way it follows the read flag of the sale's message and
 * the renaming of its buyer. The helpers share one house and one customer list, and the steps
 * build on each other, so their order matters.
 */
const { ask, as } = backendOf(dealApplications, messages)
const estateId = '1102'
const [consultant, manager] = ['9032', '9035'].map(id => as(id, estateId))
const { deals, houses } = world.sales
const path = '/vazaviv-crm/deal/apply/v1/app'
/**
 * A function, because the list shrinks with each decision and has to be read afresh.
 */
const pending = () => deals.applications(estateId).filter(one => one.auditingStatus === 0)

/**
 * Needs at least two entries: the first customer pledges, the second buys. Starting without a deal
 * status makes the closing check for 0 meaningful.
 */
const customers = world.customers
  .ofEstate(estateId)
  .filter(one => one.consultantId === '9032' && one.valid && !one.dealStatus)
const house = houses
  .ofEstate(estateId)
  .find(
    one => one.building.pushed && one.building.kind === 'KIND_RESIDENCE' && deals.saleStatusOf(one) === 2,
  )!

/**
 * Files an application of either kind and returns its id. The name sent differs from the stored
 * one, which lets the test see that approval copies it to the customer.
 */
async function apply(kind: 40 | 50, customer: (typeof customers)[0]) {
  const body = {
    detailApplyType: kind,
    customers: [{ oppId: customer.oppId, name: `${customer.name}一家` }],
    addPreApplyDetail: kind === 40 ? { preDepositAmount: 50_000, houseIds: [house.id] } : undefined,
    applyDetailReqs: kind === 50 ? [{ houseId: house.id, roomTradePrice: 3_000_000 }] : undefined,
  }
  expect(await ask(`POST ${path}/add`, body, consultant)).toMatchObject({ code: '0' })
  return pending().at(-1)!.id
}
const approve = (applyId: string) => ask(`POST ${path}/approve`, { applyId }, manager)

it('pledges no house that was sold while the application waited, and decides each application once', async () => {
  const pledgeId = await apply(40, customers[0])
  const saleId = await apply(50, customers[1])
  const ownMessage = async () => {
    const { data } = await ask(`POST ${path}/deal-apply-page`, { pageSize: 50 }, consultant)
    return data.data.find((one: { applyId: string }) => one.applyId === saleId)
  }
  const { msgSendId } = await ownMessage()
  await ask(`GET /vazaviv-sale/jiguang/v1/msg-read?sendId=${msgSendId}`, undefined, consultant)
  expect(await ownMessage()).toMatchObject({ auditingStatus: 0, readFlag: 1 })

  // Read before approval, which overwrites the stored name.
  const { name } = customers[1]
  expect(await approve(saleId)).toMatchObject({ code: '0' })
  expect(customers[1].name).toBe(`${name}一家`)
  expect(await approve(saleId)).toMatchObject({ code: '400', msg: '该申请已处理，请刷新后查看' })
  // The decision is news, although the application had been read.
  expect(await ownMessage()).toMatchObject({ auditingStatus: 1, readFlag: 0 })
  // The approved sale has moved the house out of states 2 and 10, so the pledge is refused and its
  // buyer stays untouched.
  expect(await approve(pledgeId)).toMatchObject({ code: '400', msg: '该房源已被占用，请驳回申请' })
  expect(customers[0].dealStatus).toBe(0)
})
