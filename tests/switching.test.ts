/** After a change of project, tenant or account, no page shows anything of the one that was left. */
import { expect, it } from 'vitest'
import { openPhone } from './phone'

it('follows the user to another project, tenant and account, in the app and the sales module', async () => {
  const { page, top, errors, visit, close } = await openPhone({ as: '13800000001' })
  const header = top.locator('.apply-header')
  const tabBar = (name: string) => top.getByRole('navigation', { name: '应用' }).getByText(name).click()
  /** Moves within the running app, as a push does. */
  const go = (url: string) => page.evaluate(to => void (location.hash = to), url)
  const customer = top.locator('.customer-list .slot').first()
  // The module's page is opened by `go` unless the caller passes another way. Afterwards the app
  // is back at the workbench, where the caller finds the tab bar again.
  async function seesInModule(text: string, open: (url: string) => Promise<unknown> = go) {
    await open('/vorenza/qv-base/pages/mine/index')
    await top.getByText(text).first().waitFor()
    await go('/pages/workbench/index')
  }

  await visit('/pages/estateSwitch/index')
  await top.getByPlaceholder('搜索项目名称').fill('江湾')
  await top.locator('.estate-cell').getByText('江湾壹号').click()
  await header.getByText('江湾壹号').waitFor()
  await seesInModule('江湾壹号 · 云栖置业')
  await tabBar('客户')
  // Read before the switch, as the text to compare with once the other project is chosen.
  const former = await customer.innerText()

  await tabBar('工作台')
  await header.getByRole('button').first().click()
  await page.getByRole('dialog').getByText('澜悦美学').click()
  // The header has to name the new project first; before that the old customers would rightly
  // still be listed.
  await header.getByText('滨江门诊').waitFor()
  await tabBar('客户')
  await customer.waitFor()
  // Read once, without polling: a list that shows the former customer even for a moment after the
  // switch fails here.
  expect(await customer.innerText()).not.toBe(former)
  await seesInModule('澜悦滨江门诊 · 澜悦美学', visit)

  await go('/qv-base/pages/set/set')
  await top.getByText('添加账号').click()
  await top.getByPlaceholder('请输入手机号').fill('13800000035')
  await top.getByText('获取验证码').click()
  await top.getByText(/\d+s 后重新获取/).waitFor()
  await top.getByPlaceholder('请输入验证码').fill('123456')
  await top.getByRole('button', { name: '登录', exact: true }).click()
  await page.getByText('同意并继续').click()
  await header.getByText('傅闻舟').waitFor()
  await seesInModule('销售经理 · 从业')
  await tabBar('消息')
  // The list has to be empty for the added account, so a conversation kept from the former one
  // would be noticed.
  await top.getByText('暂无会话').waitFor()
  expect(errors).toEqual([])
  await close()
}, 150_000)

it('ends a save in its own project, though its page was left and another project is chosen', async () => {
  const { page, top, errors, visit, close } = await openPhone({ as: '13800000001' })
  const header = top.locator('.apply-header')
  await visit('/pages/workbench/index')
  await header.waitFor()
  await page.evaluate(() => void (location.hash = '/qvapp-customer/customer/create'))
  await top.getByLabel('客户姓名').fill('江南')
  // A number that no earlier run has registered.
  await top.getByPlaceholder(/手机号/).fill(`139${Math.random().toFixed(8).slice(2)}`)

  const sent: string[] = []
  page.on('request', request => {
    const path = new URL(request.url()).pathname
    if (/customer\/create$|switch-project/.test(path) && request.method() === 'POST') sent.push(path)
  })
  // The promise's executor runs at once, so `letGo` already holds the resolver when the next line
  // is reached.
  let letGo = () => {}
  const held = new Promise<void>(done => (letGo = done))
  // The save waits at its phone check, before its create request, until `letGo` is called. That
  // leaves time to go away from the page and choose another project.
  await page.route('**/customer/phone/check*', async route => (await held, route.continue()))
  await top.getByRole('button', { name: '保存' }).tap()
  await top.getByRole('button', { name: '返回' }).tap()
  await page.locator('.phone-question').getByText('离开', { exact: true }).tap()
  await header.getByRole('button').first().tap()
  await page.getByRole('dialog').getByText('澜悦美学').tap()
  // The mask shows that the switch has been asked for. Releasing the check earlier could let the
  // save finish first, and the order below would prove nothing.
  await page.locator('.phone-mask').waitFor()
  letGo()
  await header.getByText('滨江门诊').waitFor()
  // The order matters as much as the content: the create request has to leave before the session
  // moves to the other project.
  expect(sent).toEqual(['/customer/customer/create', '/session/switch-project'])
  expect(errors).toEqual([])
  await close()
}, 100_000)
