/** A house's way from the grid to a signed deal, and the manager's locks. */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { moduleAccounts } from '../backend/tour'
import type { DealApplication } from '../src/qvapp-vrz/util/api/dealRecords'
import { openPhone, type Phone } from './phone'

const sales = '/qvapp-vrz/qvappPage/pages/salesControl'
/**
 * The kind defaults to residences, so the tests on shops, flats and parking spaces have to pass
 * theirs along with the building.
 */
const grid = (buildId: string, kind = 'KIND_RESIDENCE') =>
  `${sales}/viewManager?kind=${kind}&buildId=${buildId}`

/**
 * Both phones serve the whole file, and a test finds them on whatever page the one before it left
 * open. A test therefore visits its own route on a phone before using it.
 */
let consultant: Phone
let manager: Phone
beforeAll(async () => {
  consultant = await openPhone({ as: moduleAccounts.consultant })
  manager = await openPhone({ as: moduleAccounts.manager })
})
afterAll(() => Promise.all([consultant.close(), manager.close()]))

/**
 * Without exact, a name also matches as part of a longer one: "通过" would find "不通过" too, and "提交"
 * would find "重新提交". When several buttons share the name, last() takes the one latest in the
 * document.
 */
const tap = ({ top }: Phone, name: string) => top.getByRole('button', { name, exact: true }).last().tap()
/**
 * Waits until the text is visible and fails the test if that takes too long, so it serves as an
 * assertion without an expect. A string also matches as part of a longer text.
 */
const sees = ({ page }: Phone, text: string | RegExp) => page.getByText(text).last().waitFor()
/**
 * The text may stand anywhere in the cell, so a room number could also be found inside another
 * figure. Tests that need one exact room use a locator with an exact text instead.
 */
const cell = ({ top }: Phone, text: string) => top.locator('.cell', { hasText: text }).first()

/**
 * Starts on the choice of customers and stops on the buyer's form with number and address filled
 * in. It does not leave the form, so the caller decides whether to go on or back.
 */
async function fillBuyer(name: string) {
  const { top } = consultant
  await top.getByRole('searchbox').fill(name)
  await top.getByRole('checkbox', { name }).first().tap()
  await tap(consultant, '下一步')
  await top.getByRole('textbox', { name: '证件号码' }).fill('33010619880512203x')
  await top.getByRole('textbox', { name: '通讯地址' }).fill('杭州市西湖区文三路 18 号')
}

it('subscribes to a house with stacked discounts, has it approved and turns it into a signing', async () => {
  const { page, top } = consultant
  await consultant.visit(grid('5602000005'))
  // The house is found by its state once and by its number from then on, because the state in the
  // cell changes as the deal moves along.
  const roomNo = await cell(consultant, '待售').locator('b').innerText()
  await cell(consultant, roomNo).tap()
  await tap(consultant, '认购')
  await fillBuyer('蒋俊杰')
  // The buyer's number and address are not typed again after this, so the next step has to work
  // with what the form still holds.
  await tap(consultant, '返回')
  await page.getByRole('button', { name: '继续填写' }).tap()
  await tap(consultant, '下一步')
  await tap(consultant, '添加折扣')
  await top.getByRole('dialog').getByText('一次性付款 98 折').tap()
  await tap(consultant, '确定')
  await sees(consultant, '签约当日付清全款')
  await top.getByRole('radio', { name: '商业贷款' }).tap()
  const deposit = top.getByRole('textbox', { name: '实际款项金额' }).first()
  // Two cents too many: the instalments no longer add up to the trade price and the submission is
  // refused. Filling in 50000 below closes the gap of 0.02.
  await deposit.fill('50000.02')
  await tap(consultant, '提交')
  await sees(consultant, '回款计划总金额与交易总价不一致')
  await deposit.fill('50000')
  // The button ignores taps for a second after each tap.
  await page.waitForTimeout(1100)
  await tap(consultant, '提交')
  await sees(consultant, '认购申请已提交，请在24小时内')

  await consultant.visit(grid('5602000005'))
  await cell(consultant, roomNo).tap()
  await tap(consultant, '查看申请')
  await sees(consultant, '撤销申请')
  // The route stands behind the # of the address. Passing it on opens the very application the
  // consultant is looking at on the manager's phone.
  await manager.visit(page.url().split('#')[1])
  await sees(manager, '一次性付款 98 折')
  // The wait is set up together with the tap, since an answer that came before the wait began
  // would be missed. It also makes sure the approval is through before the consultant opens the
  // grid again.
  await Promise.all([manager.page.waitForResponse(/approve/), tap(manager, '通过')])

  await consultant.visit(grid('5602000005'))
  await cell(consultant, roomNo).tap()
  await tap(consultant, '转签约')
  await top.getByRole('searchbox').fill('蒋俊杰')
  // The locator finds the box only while it is ticked, which proves that the buyer of the
  // subscription is preselected. The tap then tries to untick him and has to be refused.
  await top.getByRole('checkbox', { name: '蒋俊杰', checked: true }).tap()
  await sees(consultant, '转签约场景下，原有客户不能取消勾选')
  await tap(consultant, '下一步')
  // The page with the customers and the form after it both have a button "下一步". Without this wait
  // the second tap could land on the first page again.
  await top.getByRole('textbox', { name: '通讯地址' }).waitFor()
  await tap(consultant, '下一步')
  await tap(consultant, '提交')
  await sees(consultant, '签约申请已提交')
  expect([...consultant.errors, ...manager.errors]).toEqual([])
}, 90_000)

// The houses sent the first time are kept in `houses`, and both later submissions are compared
// with them. The routes in `rejected` and `withdrawn` lead back to the applications after the grid
// has moved on.
it('keeps both houses of a deal, with their plans, through rejection, withdrawal and resubmission', async () => {
  const { page, top } = consultant
  const shops = grid('5602000007', 'KIND_COMMERCIAL')
  // Submits and returns the houses as the request carries them, not as the page shows them. The
  // buyer's address is checked on the way, so a resubmission that lost it fails here.
  async function send(button: string) {
    const [request] = await Promise.all([page.waitForRequest(/apply\/v1\/app\/add/), tap(consultant, button)])
    await sees(consultant, '认购申请已提交')
    const { customers, applyDetailReqs }: DealApplication = request.postDataJSON()
    expect(customers).toMatchObject([{ address: '杭州市西湖区文三路 18 号' }])
    // The price becomes a number so that 2000000.15 and "2000000.15" count as equal when two
    // submissions are compared.
    return applyDetailReqs.map(house => ({ ...house, roomTradePrice: Number(house.roomTradePrice) }))
  }
  // Goes through the cell of house 102 and returns the route of its application. The button to
  // withdraw must be visible first, otherwise the address read could still be that of the grid.
  async function openApplication() {
    await consultant.visit(shops)
    await cell(consultant, '102').tap()
    await tap(consultant, '查看申请')
    await sees(consultant, '撤销申请')
    return page.url().split('#')[1]
  }

  await consultant.visit(shops)
  // Only 101 is tapped, yet the form below has a tab for 102 as well: the two shops are sold in
  // one deal.
  await top.locator('.cell', { has: page.getByText('101', { exact: true }) }).tap()
  await tap(consultant, '认购')
  await fillBuyer('蒋俊杰')
  await tap(consultant, '下一步')
  await top.getByRole('radio', { name: '分期付款' }).tap()
  // The instalments were chosen for 101, which keeps its discount. What follows belongs to 102, so
  // the two houses end up with different plans and prices.
  await top.getByRole('tab', { name: '1单元-102' }).tap()
  await tap(consultant, '移除按时签约 99 折')
  await top.getByRole('textbox', { name: '认购总价' }).fill('2000000.15')
  // This plan has no rows of its own to rely on here: one is added by hand, and its amount equals
  // the price of 2000000.15. The request is expected to carry it with payHeaderId 0.
  await top.getByRole('radio', { name: '其他' }).tap()
  await tap(consultant, '添加款项')
  await top.getByRole('textbox', { name: '款项名称' }).fill('房款')
  await top.getByRole('textbox', { name: '实际款项金额' }).fill('2000000.15')
  // The check that follows names a few fields, but the whole objects are kept. Used as the
  // expected value later, they require each field of the first submission to come back unchanged.
  const houses = await send('提交')
  expect(houses).toMatchObject([
    { discountInfos: [{ discountId: '6501' }], planInfoVo: { payHeaderName: '分期付款' } },
    {
      roomTradePrice: 2000000.15,
      buildTradePrice: '35211.27',
      discountInfos: [],
      planInfoVo: { payHeaderId: 0, crmCusPlanDetailVo: [{ payName: '房款', amount: '2000000.15' }] },
    },
  ])

  const rejected = await openApplication()
  await manager.visit(rejected)
  await tap(manager, '不通过')
  await manager.top.getByPlaceholder('请填写不通过原因').fill('请核对付款方式')
  // The rejection has to be answered before the consultant goes back, or his page could still load
  // the pending state.
  await Promise.all([manager.page.waitForResponse(/app\/reject/), tap(manager, '确认')])
  // Going back instead of visiting the grid anew tests the page that lay beneath: its dialog must
  // offer the house for subscription again, and its cell must turn back to for sale.
  await page.goBack()
  await top.getByRole('dialog').getByRole('button', { name: '认购', exact: true }).waitFor()
  await tap(consultant, '关闭')
  await cell(consultant, '102').getByText('待售').waitFor()
  await consultant.visit(rejected)
  await sees(consultant, '审核不通过，原因：请核对付款方式')
  expect(await send('重新提交')).toMatchObject(houses)

  const withdrawn = await openApplication()
  await tap(consultant, '撤销申请')
  await page.getByRole('button', { name: '确定' }).tap()
  await top.getByRole('dialog').getByText('待售').waitFor()
  await consultant.visit(withdrawn)
  expect(await send('重新提交')).toMatchObject(houses)

  // The application sent again after the withdrawal is pending now, so the older, rejected one
  // must not go through a second time. `send` does not fit here because it waits for a success.
  await consultant.visit(rejected)
  await tap(consultant, '重新提交')
  await sees(consultant, '您对该房源的申请已提交，修改前请先撤销')

  await manager.visit(await openApplication())
  await Promise.all([manager.page.waitForResponse(/approve/), tap(manager, '通过')])
  await consultant.visit(shops)
  await cell(consultant, '102').tap()
  await sees(consultant, '2,000,000.15元')
  // One approval covered both houses. The dialog opened at 102 switches to 101, which must show
  // its own plan and not that of 102.
  await top.getByRole('dialog').getByRole('button', { name: '1单元-101' }).tap()
  await top.getByRole('dialog').getByText('分期付款').waitFor()
  expect([...consultant.errors, ...manager.errors]).toEqual([])
}, 120_000)

// A fifth of 1287654.33 is 257530.866, and five rows rounded to 257530.87 would come to
// 1287654.35. In the second case the first row is set to the whole price of 35400, so nothing may
// remain for other rows, and none may drop below zero.
it.each([
  ['a price with cents', '5602000009', 'KIND_APARTMENT', '1801', '1287654.33', '等额5期', ''],
  ['a price below the deposit', '5602000010', 'KIND_CARPORT', 'B1-A001', '35400', '一次性付款', '35400'],
])(
  'the instalments of %s make up the price',
  async (_, buildId, kind, roomNo, price, plan, deposit) => {
    const { page, top } = consultant
    await consultant.visit(grid(buildId, kind))
    await top.locator('.cell', { has: page.getByText(roomNo, { exact: true }) }).tap()
    await tap(consultant, '认购')
    await fillBuyer('蒋俊杰')
    await tap(consultant, '下一步')
    const discount = top.getByRole('button', { name: '移除按时签约 99 折' })
    // The button is looked for only in the apartment case, since a tap on a missing button would
    // wait until the test times out.
    if (kind === 'KIND_APARTMENT') await discount.tap()
    await top.getByRole('textbox', { name: '认购总价' }).fill(price)
    await top.getByRole('radio', { name: plan }).tap()
    if (deposit) await top.getByRole('textbox', { name: '实际款项金额' }).first().fill(deposit)
    const [request] = await Promise.all([page.waitForRequest(/apply\/v1\/app\/add/), tap(consultant, '提交')])
    await sees(consultant, '认购申请已提交')
    const [house] = (request.postDataJSON() as DealApplication).applyDetailReqs
    const sums = house.planInfoVo!.crmCusPlanDetailVo!.map(row => Number(row.amount))
    expect(sums.every(sum => sum >= 0)).toBe(true)
    // Three digits allow a difference below 0.0005: enough for the rounding noise of adding
    // floating-point numbers, but a single missing cent still fails.
    expect(sums.reduce((sum, one) => sum + one, 0)).toBeCloseTo(Number(price), 3)
  },
  60_000,
)

it('pages a tall building to its end and filters it', async () => {
  const { top } = manager
  const cells = top.locator('.cell')
  await manager.visit(grid('5602000001'))
  // Houses arrive in pages of 80. The last cell of a page has to be there before the list is
  // scrolled to its end, which brings the next one: 80, then 160, then the 200th house.
  for (const count of [80, 160]) {
    await cells.nth(count - 1).waitFor()
    await top.locator('.house-list').evaluate(area => (area.scrollTop = area.scrollHeight))
  }
  await cells.nth(199).waitFor()
  await sees(manager, '没有更多了')

  await tap(manager, '面积')
  await top.getByRole('radio', { name: '70-90㎡' }).tap()
  await tap(manager, '确定')
  // A house of 139.25㎡ lies outside the chosen range, so its disappearance shows that the old rows
  // are gone. Without this wait the 80th cell could still be one of the unfiltered list.
  await cell(manager, '139.25㎡').waitFor({ state: 'detached' })
  await cells.nth(79).waitFor()
  expect(await top.locator('.house-list').evaluate(area => area.scrollTop)).toBe(0)
}, 60_000)

it('applies for a pledge on another house than it began at, which the manager approves from the list', async () => {
  const { top } = consultant
  await consultant.visit(grid('5602000007', 'KIND_COMMERCIAL'))
  await cell(consultant, '待售').tap()
  await tap(consultant, '认筹')
  await fillBuyer('秦一诺')
  await top.getByRole('button', { name: /^认筹房源：.*单元-/ }).tap()
  // Takes out the house at which the application began, so that 1单元-203 is the one the manager
  // finds in the message below.
  await top.getByRole('button', { name: /^移除/ }).tap()
  await top.getByRole('dialog').getByRole('searchbox').fill('沿街商铺')
  await top.getByRole('checkbox', { name: '1单元-203' }).tap()
  await tap(consultant, '关闭')
  await top.getByRole('textbox', { name: '认筹金额' }).fill('80000')
  await tap(consultant, '认筹失效日期：请选择')
  await tap(consultant, '确定')
  await tap(consultant, '提交')
  await sees(consultant, '认筹申请已提交')
  // Neither the sent form nor its choice of customers comes back.
  await consultant.page.goBack()
  await cell(consultant, '待售').waitFor()

  await manager.visit('/vorenza/qv-base/pages/messageCenter/transactions/index-unocss')
  // A locator is looked up anew at each use, so it still finds the message after the approval has
  // changed the state shown in it.
  const row = manager.top.locator('.message', { hasText: '1单元-203' }).first()
  await row.getByText('查看详情').tap()
  await tap(manager, '通过')
  await row.getByText('已通过').waitFor()
}, 60_000)

it('locks the house of the building that stands above it, and a colleague with the grid open sees it', async () => {
  const { page, top } = manager
  // No building is given in the route. Two are chosen in the filter instead, so that the list can
  // hold a house 1801 in either of them.
  await manager.visit(`${sales}/viewManager?kind=KIND_RESIDENCE&saleType=FOR_SALE`)
  await tap(manager, '楼栋')
  for (const name of ['2号楼', '3号楼']) await top.getByRole('checkbox', { name }).tap()
  await tap(manager, '确定')
  // The number alone does not tell the buildings apart, so the search is limited to the region
  // named after building and unit.
  const floorOf = (phone: Phone, name: string) =>
    phone.top
      .getByRole('region', { name })
      .locator('.cell', { has: phone.page.getByText('1801', { exact: true }) })
  const name = top.getByRole('heading', { name: '3号楼 1单元' })
  await floorOf(manager, '3号楼 1单元').waitFor()
  await top.locator('.house-list').evaluate(list => (list.scrollTop = list.scrollHeight))
  // With the list at its end, the name of the building must still lie below the upper edge of the
  // screen, or nobody could tell whose houses are shown.
  expect(await name.evaluate(one => one.getBoundingClientRect().y)).toBeGreaterThan(0)
  // The colleague's grid is loaded before the lock is set and is not visited again, so it is out
  // of date by the time he taps the house.
  await consultant.visit(grid('5602000004'))
  const shown = cell(consultant, '1801')
  await shown.getByText('待售').waitFor()

  await tap(manager, '销控管理')
  await floorOf(manager, '3号楼 1单元').tap()
  const [request] = await Promise.all([page.waitForRequest(/transfer-lock/), tap(manager, '保存')])
  // One tap on 1801 must select one house, not its namesake in the other building.
  expect(request.postDataJSON().houses).toHaveLength(1)
  await sees(manager, '保存成功')

  // The tap makes the old grid catch up. The consultant sees the locked house as sold.
  await shown.tap()
  await shown.getByText('已售').waitFor()
}, 60_000)

it('locks a house in a batch and unlocks it from the search', async () => {
  const { top } = manager
  await manager.visit(grid('5602000006'))
  // The number is read before the lock, because the house can no longer be found as for sale
  // afterwards. The search below needs it too.
  const roomNo = await cell(manager, '待售').locator('b').innerText()
  await tap(manager, '销控管理')
  await cell(manager, roomNo).tap()
  await tap(manager, '保存')
  await sees(manager, '保存成功')

  await manager.visit('/qvapp-vrz/qvappPage/managerpages/salesControl/index')
  await tap(manager, '搜索房源名称')
  await top.getByRole('searchbox').fill(`6号楼-1单元-${roomNo}`)
  await top.getByRole('searchbox').press('Enter')
  const row = top.getByRole('button', { name: `6号楼-1单元-${roomNo}` })
  await row.tap()
  await tap(manager, '解除锁定')
  // The row itself has to change without a new search, and the change records opened next must
  // list the unlocking.
  await row.getByText('待售').waitFor()
  await top.getByRole('tab', { name: '变更记录' }).tap()
  await top.getByRole('heading', { name: '解除锁定' }).waitFor()
  expect(manager.errors).toEqual([])
}, 60_000)
