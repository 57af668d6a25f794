/** The data board: its period, a card's settings and failure, and a method of one's own. */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openPhone, type Phone } from './phone'

let phone: Phone
beforeAll(async () => {
  // A consultant starts without a template, and no other test uses this one's.
  phone = await openPhone({ as: '13800000014' })
})
afterAll(() => phone.close())

const button = (name: string) => phone.page.getByRole('button', { name, exact: true }).last()
const card = (name: string) => phone.top.getByRole('region', { name })
const say = (text: string) => phone.page.getByText(text).last().waitFor()

it('applies the featured method, and keeps period and card settings after a restart', async () => {
  const { page, top } = phone
  await phone.visit('/qvapp-quantum/index')
  await top.getByText('案场五步复盘法').tap()
  await button('运用实践方法').tap()
  await button('知道了').tap()

  await top.getByRole('tab', { name: '年', exact: true }).tap()
  await top.getByRole('button', { name: '按来访时间' }).waitFor()
  await card('成交客户').getByLabel('卡片操作').tap()
  await button('卡片设置').tap()
  // The taps toggle: all three boxes start ticked, so this leaves none and the dialog refuses to
  // close. The single tick that follows is what the request after the restart must carry as `[3]`.
  for (const name of ['认筹', '认购', '签约']) await page.getByRole('checkbox', { name }).tap()
  await button('确定').tap()
  await say('至少选择一个展示数据')
  await page.getByRole('checkbox', { name: '签约' }).tap()
  await button('确定').tap()
  await card('成交客户').getByText('签约').waitFor()

  // The board that is open now must not use up the failure.
  await page.goto('about:blank')
  // Only the first request for this card fails. The tap on the failure text further down therefore
  // reaches the real backend and brings the figures.
  await page.route(
    '**/data/visit/stat*',
    route => route.fulfill({ json: { code: '500', msg: '统计繁忙' } }),
    { times: 1 },
  )
  // The wait begins before the visit, because the board asks for its cards while it loads and a
  // later wait could miss the request.
  const request = page.waitForRequest('**/data/deal/card*')
  await phone.visit('/qvapp-quantum/index')
  expect((await request).postDataJSON()).toMatchObject({ dateType: 'year', config: '{"dealStatus":[3]}' })
  await card('成交客户').getByText('签约').waitFor()
  // One failed card must not take the others with it: the deal card is read first, then this one
  // is retried by itself.
  await card('到访客户').getByText('加载失败').tap()
  await card('到访客户').getByText('首访').waitFor()
})

it('creates a method and shows it on the board', async () => {
  const { page, top } = phone
  await phone.visit('/qvapp-quantum/dataMethod/myMethod?isAdd=1')
  await button('保存').tap()
  await say('分类下数据卡片不能为空')
  await button('添加').tap()
  for (const name of ['风控预警', '客户意向']) await page.getByRole('checkbox', { name }).tap()
  await button('关闭').tap()
  await button('保存').tap()
  await top.getByRole('tab', { name: '常用' }).waitFor()
  // The order counts too: the cards have to stand as they were ticked. Polling allows for a board
  // that is still drawing them.
  await expect.poll(() => top.locator('.board-card h3').allInnerTexts()).toEqual(['风控预警', '客户意向'])
  expect(phone.errors).toEqual([])
})
