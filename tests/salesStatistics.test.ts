/** From the overview down to the rows behind a figure. */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { moduleAccounts } from '../backend/tour'
import { openPhone, type Phone } from './phone'

const index = '/qvapp-vrz/qvappPage/managerpages/newStatistical/index'
let phone: Phone
// One phone serves the tests of this file except the last, which needs another account. Where the
// previous test ended is unknown, so each starts with a visit of its own.
beforeAll(async () => {
  phone = await openPhone({ as: moduleAccounts.manager })
})
afterAll(() => phone.close())

/**
 * The default for on is read at each call, when beforeAll has already set phone. Exact keeps a
 * short name from matching a longer tab.
 */
const tab = (name: string, on = phone) => on.top.getByRole('tab', { name, exact: true }).tap()
/**
 * Takes the last match in the document when a page and a popup above it have buttons of the same
 * name.
 */
const button = (name: string | RegExp) => phone.page.getByRole('button', { name }).last()
/**
 * The section reports through aria-busy when its figures are in. Without this wait a figure of the
 * previous period could be read.
 */
const loaded = (on = phone) => on.top.locator('.section[aria-busy=false]').waitFor()
const back = () => phone.page.goBack()

async function openLastMonth(section?: string) {
  await phone.visit(index)
  await tab('上月')
  if (section) await tab(section)
  await loaded()
}

it('opens the visits of a salesperson from the overview, searches them, and comes back', async () => {
  await openLastMonth()
  await button(/到访客户\(组\)/).tap()
  await tab('销售接待排名')
  const row = phone.top.locator('.rank-panel .row', { hasText: '贺临川' })
  // Read before the row is tapped, because the list that opens must repeat it in its title: a
  // count of 3 gives 贺临川 (3).
  const count = await row.locator('.value b').innerText()
  await row.tap()
  await phone.top.getByText(`贺临川 (${count})`).waitFor()

  const heading = phone.top.locator('.customer-item .heading').first()
  // A windowed row has no visible text until it has been measured.
  await heading.waitFor()
  // The name comes from the list itself, so the search has at least one hit whatever the data are.
  const name = await heading.innerText()
  await button('搜索').tap()
  await phone.top.getByRole('searchbox').fill(name)
  await phone.page.keyboard.press('Enter')
  await phone.top.locator('.customer-item', { hasText: name }).first().getByLabel('更多操作').tap()
  await button('盘客建议').waitFor()

  // Going back closes only the menu of actions. The search and the list are left by their own
  // buttons, and the row must still be marked as pressed in the ranking.
  await back()
  await button('盘客建议').waitFor({ state: 'hidden' })
  await phone.top.getByRole('button', { name: '取消' }).tap()
  await phone.top.getByRole('button', { name: '返回' }).tap()
  await phone.top.locator('.row[aria-pressed=true]', { hasText: '贺临川' }).waitFor()
  await tab('认筹客户')
  await phone.top.getByText('认筹转认购').waitFor()
  await tab('概览')
  await phone.top.getByRole('navigation', { name: '主导航' }).waitFor()
  await button(/已回款/).tap()
  await phone.top.getByText('回款统计').waitFor()
  expect(phone.errors).toEqual([])
})

it('filters signings by building, and opens its rooms and its deals', async () => {
  await phone.visit(index)
  await tab('本年')
  await tab('签约客户')
  await button('筛选').tap()
  await button('请选择').tap()
  // The tree is opened from the top down, since a level can be reached only through the one above
  // it.
  await button('住宅的下一级').tap()
  await button('一期的下一级').tap()
  await phone.page.getByRole('radio', { name: '江景塔楼' }).tap()
  await button('保存').tap()
  await button('确定').tap()
  // The single phase button shows that the filter has been applied. Only then does waiting for the
  // section make sense, as it may still count as loaded before the new request.
  await expect.poll(() => phone.top.locator('.phase button').count()).toBe(1)
  await loaded()
  // The filtered total must come back in the title of the customer list, which shows that the
  // filter goes along.
  const total = await phone.top.locator('.large .value').innerText()

  await phone.top.locator('.phase button').tap()
  await phone.top.locator('.house-board button').first().tap()
  await phone.page
    .getByText(/一期-江景塔楼/)
    .first()
    .waitFor()
  await back()
  await phone.top.getByRole('button', { name: '返回' }).tap()

  await tab('按客户')
  await phone.top.locator('.bar-chart [aria-current=true] svg').tap()
  await phone.top.getByText(`签约客户 (${total})`).waitFor()
  await phone.top.getByRole('button', { name: '返回' }).tap()
  await phone.top.locator('.rank-panel .row').first().tap()
  await phone.top.locator('.deal-card').first().waitFor()
})

it('snaps the chart to a bar and opens the funnel of an agency member', async () => {
  await phone.visit(index)
  await tab('渠道数据')
  await tab('上月')
  await loaded()
  const chart = phone.top.locator('.bar-chart')
  // 130 is no resting place: the chart moves back 18 pixels by itself. The position is polled
  // because that takes time, and rounded because it can be fractional.
  await chart.evaluate(element => (element.scrollLeft = 130))
  await expect.poll(() => chart.evaluate(element => Math.round(element.scrollLeft))).toBe(112)

  await button(/安家房产文三店/).tap()
  const member = phone.top.locator('.members button').first()
  // The first stage of the member's funnel must repeat this figure.
  const count = await member.locator('b').innerText()
  await member.tap()
  expect(await phone.top.locator('.stage b').first().innerText()).toBe(count)
})

it('narrows new customers by a card, goes back up, and takes a custom range', async () => {
  await openLastMonth('新增客户')
  await phone.top.locator('.metric-cards button', { hasText: '渠道客户' }).tap()
  const path = phone.top.getByRole('navigation', { name: '统计路径' })
  await path.getByText('渠道客户').waitFor()
  // Tapping a higher level in the path removes the card's level below it.
  await path.getByRole('button', { name: '新增客户' }).tap()
  await path.getByText('渠道客户').waitFor({ state: 'hidden' })
  await loaded()

  await tab('自定义')
  // Started before the tap that sends the request. A request without a body has null as its data,
  // which the optional chaining turns into no match.
  const asked = phone.page.waitForRequest(request => !!request.postData()?.includes('"periodType":"CUSTOM"'))
  await button('确定').tap()
  await asked
  await loaded()
  // Compares whole lists, so there must be exactly one bar and its value must equal the total: a
  // total of 5 needs ['5'].
  expect(await phone.top.locator('.bar-chart .tip').allInnerTexts()).toEqual([
    await phone.top.locator('.large .value').innerText(),
  ])
})

it.each([
  ['clue', '.customer-item'],
  ['report', '.report-card'],
])('finds a %s by its name and opens it', async (kind, card) => {
  // Only the last index of the route is replaced: clue gives newStatistical/pages/clueDetailList.
  await phone.visit(index.replace(/index$/, `pages/${kind}DetailList`))
  const heading = phone.top.locator(`${card} .heading`).first()
  await heading.waitFor()
  const name = await heading.innerText()
  await button('搜索').tap()
  await phone.top.getByRole('searchbox').fill(name)
  await phone.page.keyboard.press('Enter')
  await phone.top.locator(`${card} .heading`, { hasText: name }).first().tap()
  // Needs at least one character after the equals sign, so an address with an empty id doesn't
  // pass.
  await phone.page.waitForURL(/clueId=\w|repId=\w/)
})

it.each([
  ['newCustomerDetailList', 'add-custom-list'],
  ['clueDetailList', 'clue-list'],
])('%s loads again after an allocation', async (list, path) => {
  const { page, top } = phone
  // Another test's joint customer may come first in the list, and would ask for a confirmation.
  await page.route(/joint\/group\/get/, route => route.fulfill({ json: { code: '0', data: null } }))
  await phone.visit(index.replace(/index$/, `pages/${list}`))
  await top.locator('.customer-item .quick').first().tap()
  const popup = page.getByRole('dialog', { name: '选择置业顾问' })
  await popup.locator('.members > *').first().tap()
  // The allocation is answered here, because other tests read these customers.
  await page.route(/assign$/, route => route.fulfill({ json: { code: '0', data: {} } }))
  // The first load is over, since a row has already been tapped, so this catches only a later
  // request. It must ask for page 1, not continue where the list stood.
  const reloaded = page.waitForRequest(`**/${path}`)
  await popup.getByRole('button', { name: '分配' }).tap()
  expect((await reloaded).postDataJSON().pageNo).toBe(1)
  // The phone is shared, so the made-up answers would otherwise reach the tests that follow.
  await page.unrouteAll()
})

it('lets an administrator change the project, and keeps the choice', async () => {
  const admin = await openPhone({ as: moduleAccounts.admin })
  await admin.visit(index)
  await admin.top.getByRole('button', { name: '江湾壹号' }).tap()
  await admin.page.getByText('云栖雅苑', { exact: true }).tap()
  const asked = admin.page.waitForRequest('**/visit-statistics')
  await admin.page.getByRole('button', { name: '确定' }).tap()
  expect((await asked).postDataJSON().estateId).toBe('5101')
  // A new visit has to show the chosen project without another choice.
  await admin.visit(index)
  await admin.top.getByRole('button', { name: '云栖雅苑' }).waitFor()
  await admin.close()
})
