/** From a figure of the manager's statistics down to the records behind it. */
import { afterAll, afterEach, beforeAll, beforeEach, expect, it } from 'vitest'
import { moduleAccounts } from '../backend/tour'
import { openPhone, type Phone } from './phone'

/**
 * All tests share this phone, and each starts from a fresh visit to the statistics. Routes would
 * outlive such a visit, so they are removed after each test.
 */
let phone: Phone
beforeAll(async () => {
  phone = await openPhone({ as: moduleAccounts.manager })
})
beforeEach(async () => {
  // This route comes before the visit because the page may ask for the list while it loads.
  await phone.page.route('**/good-news-list*', route => route.fulfill({ json: { code: '0', data: [] } }))
  await phone.visit('/qvapp-vrz/qvappPage/managerpages/statistical/index')
})
// With ignoreErrors, a handler that is still waiting, such as one that holds back a response,
// neither delays the clean-up nor fails the test.
afterEach(() => phone.page.unrouteAll({ behavior: 'ignoreErrors' }))
afterAll(() => phone.close())

/** Waits for the tab's own panel, because the one before has periods of the same names. */
async function tab(name: string) {
  await phone.top.getByRole('tab', { name, exact: true }).tap()
  await phone.top.getByRole('tab', { name, exact: true, selected: true }).waitFor()
}
const block = (name: string) => phone.top.getByRole('region', { name, exact: true })
/**
 * Reads the first run of digits with its separators, so "1,234 组" gives 1234. A text without such
 * a run makes the match null, and the test stops here with an error.
 */
const digits = (text: string) => Number(/[\d,.]+/.exec(text)![0].replaceAll(',', ''))

it('lists as many customers as the slice of a source counts', async () => {
  await tab('案场客户')
  await tab('上月')
  await block('客户来源').getByRole('button', { name: '案场自访' }).tap()
  await phone.top.getByText('客户来源：案场自访').waitFor()
  const slice = phone.top.locator('.pie-chart button').first()
  // The count is read before the tap, because the tap leaves the page that shows it.
  const count = digits(await slice.locator('b').innerText())
  await slice.tap()
  // This text belongs to the list, so waiting for it makes sure that the figure read next is the
  // list's own.
  await phone.top.getByText('认知途径：').waitFor()
  expect(digits(await phone.top.locator('.count').innerText())).toBe(count)
})

it("goes from a team's signings through a consultant to that consultant's deals", async () => {
  await tab('成交统计')
  await tab('全部')
  await block('签约').getByRole('button', { name: '总套数' }).tap()
  await block('签约').getByRole('button', { name: '江湾一组' }).tap()
  await phone.top.locator('.crumbs').waitFor()
  const consultant = phone.top.locator('.custom-bar button').first()
  // Taken before the tap, as the deals that open next replace the chart. The total there has to be
  // the same number.
  const count = digits(await consultant.locator('.value').innerText())
  await consultant.tap()
  expect(digits(await phone.top.locator('.totals').innerText())).toBe(count)
})

it('drops the late response of an earlier period, and offers a retry after a failure', async () => {
  let release = () => {}
  const released = new Promise<void>(resolve => (release = resolve))
  // The answer depends on the period: 1 is held until release(), 3 fails, and the others succeed
  // at once. The total names its period, so 2 shows 7002, and a late answer for 1 would show 7001.
  await phone.page.route('**/vorane-customer-statistics', async route => {
    const { timeRegion } = route.request().postDataJSON()
    if (timeRegion === 1) await released
    const data = { barData: { total: 7000 + timeRegion, data: [] } }
    await route.fulfill({
      json: timeRegion === 3 ? { code: '500', msg: '统计服务繁忙' } : { code: '0', data },
    })
  })
  await tab('案场客户')
  await tab('本周')
  await block('到访客户').getByText('7002').waitFor()
  // Not awaited yet: the wait has to begin before release() lets the held response go, or it could
  // miss it.
  const late = phone.page.waitForResponse('**/vorane-customer-statistics')
  release()
  await (await late).finished()
  // The page has taken it in after a frame.
  await phone.page.evaluate(() => new Promise(done => requestAnimationFrame(() => setTimeout(done))))
  // Read once and without polling, after the late response has had its chance to be drawn. Polling
  // would also accept a value that is overwritten a moment later.
  expect(await block('到访客户').innerText()).toContain('7002')

  await tab('本月')
  await block('到访客户').getByRole('button', { name: '重新加载' }).waitFor()
})

it('draws the pie once a project without fields has saved its first one', async () => {
  const field = { fieldId: 'intent', fieldName: '意向级别', level: 1, canRemove: true }
  // The stub remembers one change: the first POST moves the field to the selected ones, and each
  // later GET returns it there. That is how the page can find a field to draw after saving.
  let data: object = { selected: [], notSelected: [field] }
  await phone.page.route('**/meta-for-statistics*', route => {
    if (route.request().method() === 'POST') data = { selected: [field], notSelected: [] }
    return route.fulfill({ json: { code: '0', data } })
  })
  await tab('案场客户')
  await tab('全部')
  await block('客户分析').getByRole('button', { name: '请选择' }).tap()
  const sheet = phone.page.getByRole('dialog', { name: '请选择' })
  // The taps depend on each other: the options can be picked only in edit mode, and the last
  // button saves them.
  for (const name of ['编辑', '意向级别', '完成']) await sheet.getByRole('button', { name }).tap()
  await phone.top.locator('.pie-chart button').first().waitFor()
})

it('signs in to the finance system outside the app', async () => {
  await tab('成交统计')
  await tab('全部')
  // The link moves down when the figures above it arrive.
  await phone.top.locator('.custom-bar button').first().waitFor()
  // The finance system opens in a window of its own, so the event comes from the context and not
  // from the phone's page. The wait starts before the tap in order not to miss it.
  const opened = phone.page.context().waitForEvent('page')
  await phone.top.getByRole('button', { name: '前往财务系统' }).tap()
  const finance = await opened
  await finance.getByText('财务系统 · 已登录').waitFor()
  await finance.close()
})
