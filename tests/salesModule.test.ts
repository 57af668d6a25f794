/*
 * Drives the pages under /vorenza and /qvapp-vrz in a browser as a person would, finding elements
 * by role, label or visible text. Each test opens a phone with openPhone, goes to a route with
 * visit and closes the phone again; the optional account decides whether it begins with a session
 * or at the login page. Locators start from top for the current page and from page for dialogs,
 * the keyboard, the network and the address. Waiting is an assertion too: waitFor and waitForURL
 * fail the test when they time out. Where errors is compared with an empty list, this comes just
 * before closing, so that it covers the whole path.
 */
import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { moduleAccounts } from '../backend/tour'
import { appUrl, openPhone } from './phone'

/**
 * The module's own routes start with this. The customer pages are also opened from the module, but
 * lie under /qvapp-vrz.
 */
const pages = '/vorenza/qv-base/pages'

it('enters from the menu, shows a poster and goes back to the app', async () => {
  const { page, top, errors, visit, close } = await openPhone({ as: moduleAccounts.manager })
  await visit('/pages/workbench/index')
  await top.getByRole('navigation', { name: '应用' }).getByText('更多').click()
  await page.getByRole('dialog').getByText('Vorane+').click()
  await top.getByRole('navigation', { name: '主导航' }).getByText('我的').click()
  await top.getByText('项目动态').click()
  // Several entries may carry this text, and a click on a locator with more than one match throws,
  // hence first().
  await top.getByText('成功认购').first().click()
  await top.getByRole('img', { name: '喜报' }).waitFor()
  // The three levels are left in reverse order: the poster, then the list, then the module. The
  // app's own navigation bar proves the last step.
  await top.getByRole('button', { name: '关闭' }).click()
  await top.getByRole('button', { name: '返回' }).click()
  await top.getByRole('button', { name: '返回应用' }).click()
  await top.getByRole('navigation', { name: '应用' }).waitFor()
  expect(errors).toEqual([])
  await close()
})

it('signs in by itself, chooses tenant and project, and switches project', async () => {
  const { top, errors, visit, close } = await openPhone()
  await visit(`${pages}/login/index`)
  await top.getByPlaceholder('请输入账号').fill('13800000001')
  await top.getByPlaceholder('请输入密码').fill('Abc12345')
  // The order is that of the screens: sign in, tenant, project, home. Each click waits for its
  // button, so a screen that doesn't come fails at its own step.
  for (const text of ['确定', '澜悦美学', '澜悦西湖门诊', '进入首页'])
    await top.getByRole('button', { name: text }).click()
  const openMine = () => top.getByRole('navigation', { name: '主导航' }).getByText('我的').click()
  await openMine()
  // The label joins project and tenant. After the switch only the first half may differ, which
  // shows that the tenant was kept.
  await top.getByText('澜悦西湖门诊 · 澜悦美学').click()
  await top.getByRole('button', { name: '澜悦滨江门诊' }).click()
  await openMine()
  await top.getByText('澜悦滨江门诊 · 澜悦美学').waitFor()
  expect(errors).toEqual([])
  await close()
})

it('keeps the sessions of two phones in one browser apart', async () => {
  const { page, errors, close } = await openPhone()
  // Both windows belong to one browser context and so share cookies and localStorage. The query
  // phone=b is the only thing in the address that tells them apart.
  const phones: [Page, string, string][] = [
    [page, '', moduleAccounts.consultant],
    [await page.context().newPage(), '?phone=b', moduleAccounts.desk],
  ]
  for (const [window, phone, account] of phones) {
    // The query stands before the # and so belongs to the document, not to the route: the second
    // window opens /?phone=b#/vorenza/qv-base/pages/login/index.
    await window.goto(appUrl(`/${phone}#${pages}/login/index`))
    await window.getByPlaceholder('请输入账号').fill(account)
    await window.getByPlaceholder('请输入密码').fill('Abc12345')
    await window.getByRole('button', { name: '确定' }).click()
    // The first sign-in must be complete before the second starts, or the second couldn't show
    // whether it overwrites the first.
    await window.getByRole('navigation', { name: '主导航' }).waitFor()
  }
  // Asked from inside each window, and only after both have signed in: a second session that
  // replaced the first would give the same number twice.
  const signedIn = phones.map(([window]) =>
    window.evaluate(async () => (await (await fetch('/auth/v6/check-role')).json()).data.user.phone),
  )
  expect(await Promise.all(signedIn)).toEqual([moduleAccounts.consultant, moduleAccounts.desk])
  expect(errors).toEqual([])
  await close()
})

it('keeps a phrase that was added and dragged to the top', async () => {
  const { page, top, visit, close } = await openPhone({ as: moduleAccounts.channelAgent })
  await visit(`${pages}/mine/quickPhrase`)
  await top.getByText('贷款测算').waitFor()
  await top.getByRole('button', { name: '新增' }).click()
  await top.getByPlaceholder('请输入快捷用语').fill('已发送户型图')
  await top.getByRole('button', { name: '保存' }).click()
  // A drag is made by hand: the pointer rests on the new row, is pressed, and moves only once the
  // row has the class dragged. Moving sooner might not count as a drag.
  await top.locator('li', { hasText: '已发送户型图' }).hover()
  await page.mouse.down()
  await top.locator('li.dragged').waitFor()
  // The steps send four moves instead of one jump, ending 20 pixels below the upper edge of the
  // window.
  await page.mouse.move(150, 20, { steps: 4 })
  // The release sends the new order, so the wait has to be running before it. Reloading before the
  // answer could cut the request off or read the old order.
  await Promise.all([page.waitForResponse(/\/sort$/), page.mouse.up()])
  await page.reload()
  expect(await top.locator('li').first().innerText()).toContain('已发送户型图')
  await close()
})

/**
 * The query is spread last, so a test can add to the defaults or override them. With { phone: '1'
 * } the address ends in ?sourceType=tabbar&estateId=1102&phone=1. URLSearchParams also escapes the
 * slashes of a redirect.
 */
const entryUrl = (query: Record<string, string>) =>
  `/vorenza/basePage/index?${new URLSearchParams({ sourceType: 'tabbar', estateId: '1102', ...query })}`

it('opens the page that was asked for, and leaves for the app on the way back', async () => {
  const { page, top, errors, visit, close } = await openPhone({ as: moduleAccounts.consultant })
  await visit('/pages/workbench/index')
  await top.getByRole('navigation', { name: '应用' }).waitFor()
  const url = entryUrl({ phone: moduleAccounts.consultant, redirect: `${pages}/mine/problemFeedback` })
  // Setting the hash adds a history entry without loading the document again, so the workbench
  // stays one step behind. The function runs in the browser and can't see the test's variables, so
  // url is passed in.
  await page.evaluate(url => (location.hash = url), url)
  await top.getByText('新增反馈').waitFor()
  // A single step back has to reach the app. An entry address left in the history would be a stop
  // in between.
  await page.goBack()
  await top.getByRole('navigation', { name: '应用' }).waitFor()
  expect(errors).toEqual([])
  await close()
})

it('says that a page opened by its link got no session, and opens it after a reload', async () => {
  const { page, top, visit, close } = await openPhone({ as: moduleAccounts.consultant })
  // Set before the visit, so that the first request for the roles already fails.
  await page.route('**/role-project*', route => route.fulfill({ status: 500 }))
  await visit('/qvapp-vrz/qvappPage/pages/customer/index')
  await top.getByText('暂时无法进入').waitFor()
  // The failure must be lifted before the reload, which then asks the real back end.
  await page.unroute('**/role-project*')
  await page.reload()
  await top.locator('.customer-item').first().waitFor()
  // The failed start must not have changed the address, otherwise the reload would have opened
  // something else.
  expect(page.url()).toContain('/qvapp-vrz/qvappPage/pages/customer/index')
  await close()
})

it("opens a link in the app's project, for a manager with a role of the same name in each of two", async () => {
  const { page, top, errors, visit, close } = await openPhone({ as: '13800000068' })
  const mine = `${pages}/mine/index`
  for (const estate of ['江湾壹号', '云栖雅苑']) {
    await visit('/pages/estateSwitch/index')
    await top.locator('.estate-cell').getByText(estate).click()
    // The header shows the new project once the switch has taken effect. Leaving earlier could
    // open the module with the previous project.
    await top.locator('.apply-header').getByText(estate).waitFor()
    await visit(mine)
    await top.getByText(`${estate} · 云栖置业`).waitFor()
  }
  await visit(`${pages}/estateChoose/switchRole?userId=89068`)
  // Both roles have the same button name, and nth counts from zero, so this is the second. The
  // loop ended in 云栖雅苑; finding 江湾壹号 at the end shows that the choice was told apart by more than
  // its name.
  await top.getByRole('button', { name: '销售经理' }).nth(1).click()
  await top.getByRole('button', { name: '确认选择' }).click()
  await page.waitForURL(/managerpages\/home/)
  await top.getByRole('navigation', { name: '主导航' }).getByText('我的').click()
  await top.getByText('江湾壹号 · 云栖置业').waitFor()
  expect(errors).toEqual([])
  await close()
})

it('returns from a customer in the app to the module page that opened it', async () => {
  const { page, top, errors, visit, close } = await openPhone({ as: moduleAccounts.consultant })
  await visit('/qvapp-vrz/qvappPage/pages/customer/index')
  await top.locator('.customer-item').first().getByText(/####/).click()
  await page.waitForURL(/customerCluesDetail\/newindex/)
  // Exact, because a text match otherwise accepts longer texts that contain these characters.
  await top.getByText('更多', { exact: true }).click()
  await page.getByText('AI洞察').click()
  // The address of the app's customer page carries appSourceType=vrz here, and going back must
  // then lead to the module's detail page rather than to a page of the app.
  await page.waitForURL(/qvapp-customer\/detail\/index.*appSourceType=vrz/)
  await top.getByRole('button', { name: '返回' }).first().click()
  await page.waitForURL(/customerCluesDetail\/newindex/)
  expect(errors).toEqual([])
  await close()
})

it('returns to the list where a customer was opened in the app, not to one looked at before', async () => {
  const { page, top, errors, visit, close } = await openPhone({ as: moduleAccounts.consultant })
  const list = '/qvapp-vrz/qvappPage/pages/customer/index'
  await visit(list)
  // One customer is looked at and left first, so that a detail page has been visited before the
  // second customer is opened straight from the list.
  await top.locator('.customer-item').first().getByText(/####/).click()
  await page.waitForURL(/customerCluesDetail\/newindex/)
  await top.getByRole('button', { name: '返回' }).first().click()
  await top.locator('.customer-item').nth(1).getByRole('button', { name: '更多' }).click()
  await page.getByText('AI洞察').click()
  await page.waitForURL(/qvapp-customer\/detail\/index.*appSourceType=vrz/)
  await top.getByRole('button', { name: '返回' }).first().click()
  // The route stands in the hash. A return to the first customer's detail page would never match
  // the list and would time out.
  await page.waitForURL(url => url.hash.includes(list))
  await top.locator('.customer-item').first().waitFor()
  expect(errors).toEqual([])
  await close()
})

// Each row gives the words for the test's name and the query that is laid over the defaults of
// entryUrl. The session is that of the desk both times: first the number in the link differs from
// it, then the number fits but the page key isn't among the role's.
it.each<[string, Record<string, string>]>([
  ["somebody else's number", { phone: moduleAccounts.manager }],
  ['a page key that the role lacks', { phone: moduleAccounts.desk, pageEnum: 'aiCard' }],
])('refuses an entry with %s', async (_, query) => {
  const { top, visit, close } = await openPhone({ as: moduleAccounts.desk })
  await visit(entryUrl(query))
  await top.getByText('当前账号暂无权限，请联系管理员').waitFor()
  await close()
})

it('leads back to the app when the session is lost', async () => {
  const { page, top, errors, visit, close } = await openPhone({ as: moduleAccounts.consultant })
  // The answer has HTTP status 200, the default of fulfill, and reports the lost session only
  // through the code in its body.
  await page.route('**/msg-center', route => route.fulfill({ json: { code: -1001, msg: '登录已失效' } }))
  await visit(`${pages}/messageCenter/messageDetail/index?type=system`)
  await top.getByRole('button', { name: '返回首页' }).click()
  // Only leaving the module's routes is required here, whichever page of the app comes next.
  await page.waitForFunction(() => !location.hash.includes('vorenza'))
  expect(errors).toEqual([])
  await close()
})

it('searches the messages, and keeps them unread until marking all has succeeded', async () => {
  const { page, top, errors, visit, close } = await openPhone({ as: moduleAccounts.consultant })
  await visit(`${pages}/messageCenter/messageDetail/index?type=system`)
  // A locator is looked up anew at each use, so the same one counts the marks before and after.
  const unread = top.getByRole('img', { name: '未读' })
  await unread.first().waitFor()
  await top.getByRole('button', { name: '搜索' }).click()
  await top.getByPlaceholder('请输入消息').fill('查无此事')
  await page.keyboard.press('Enter')
  await top.getByText('没有找到查无此事相关的消息').waitFor()
  // Ending the search brings back the list whose unread marks are counted below.
  await top.getByText('取消').click()

  // Refuses the first attempt only; with times: 1 the second goes through to the back end.
  await page.route(
    '**/all-read-by-trigger',
    route => route.fulfill({ json: { code: '1', msg: '请稍后再试' } }),
    {
      times: 1,
    },
  )
  await top.getByRole('button', { name: '全部标记已读' }).click()
  const confirm = page.getByRole('button', { name: /^确[定认]$/ })
  await confirm.click()
  await page.getByText('请稍后再试').waitFor()
  // The refusal has been shown by now, so marks that were cleared too early would be missing. The
  // dialog stays open, and the same button serves for the second attempt.
  expect(await unread.count()).toBeGreaterThan(0)
  await confirm.click()
  await expect.poll(() => unread.count(), { timeout: 10_000 }).toBe(0)
  expect(errors).toEqual([])
  await close()
})

it('sends feedback with a picture, which the list then shows', async () => {
  const { page, top, errors, toast, visit, close } = await openPhone({ as: moduleAccounts.admin })
  await visit(`${pages}/mine/problemFeedback`)
  await top.getByText('新增反馈').click()
  await top.getByPlaceholder('请输入').fill('统计页的日期选不了')
  // Going back with text in the form raises a question. Staying must keep the text, which is sent
  // and looked for in the list later.
  await top.getByLabel('返回').click()
  await page.getByText('继续填写').click()
  // As on a phone with little memory: the photo can be drawn, but not decoded ahead.
  await page.evaluate(() => {
    // Set on the prototype, so it also reaches image elements that are created later.
    HTMLImageElement.prototype.decode = () => Promise.reject(new Error('too large'))
  })
  // Four letters instead of image data: name and type claim a picture, but it can't be read as
  // one.
  const unreadable = { name: '照片.heic', mimeType: 'image/heic', buffer: Buffer.from('heic') }
  for (const file of [unreadable, 'public/icon.png']) {
    await top.getByRole('button', { name: '添加图片' }).click()
    // The chooser opens during the click that follows, so the wait starts before it and is awaited
    // only after it.
    const chooser = page.waitForEvent('filechooser')
    await page.getByText('拍照上传').click()
    await (await chooser).setFiles(file)
    if (file === unreadable) await toast('请选择正确的图片格式（jpg、png、gif等）')
  }
  // One of four places is taken, so the refused file wasn't counted.
  await top.getByText('(1/4)').waitFor()
  await top.getByRole('button', { name: '提交' }).click()
  // A running back end may still hold the same feedback from an earlier run, hence first().
  await top.getByRole('button', { name: '统计页的日期选不了' }).first().click()
  await top.getByRole('button', { name: '查看图片' }).waitFor()
  expect(errors).toEqual([])
  await close()
})

it('switches role in the drawer', async () => {
  const { page, top, errors, visit, close } = await openPhone({ as: moduleAccounts.twoRoles })
  await visit(`${pages}/mine/index`)
  await top.getByRole('button', { name: '切换项目' }).click()
  await page.getByRole('dialog', { name: '切换项目' }).getByRole('button', { name: '销售经理' }).click()
  await page.getByRole('dialog', { name: '切换身份' }).getByRole('button').last().click()
  // Waits until the drawer is out of the document, so that it can't cover the navigation bar.
  await page.getByRole('dialog', { name: '切换项目' }).waitFor({ state: 'detached' })
  await top.getByRole('navigation', { name: '主导航' }).getByText('我的').click()
  await top.getByText('团队经理').waitFor()
  expect(errors).toEqual([])
  await close()
})

it('resets the password by SMS code', async () => {
  const { page, top, errors, visit, close } = await openPhone()
  await visit(`${pages}/login/index`)
  await top.getByPlaceholder('请输入账号').fill(moduleAccounts.admin)
  await top.getByText('忘记密码').click()
  await top.getByText('获取验证码').click()
  // Matches only the end of the label, because the seconds in front of it keep changing.
  await top.getByText('s重新获取').waitFor()
  // The password stays the same, because other tests sign in with it.
  await top.getByPlaceholder('请输入新密码').fill('Abc12345')
  // The wrong code comes first. The new password isn't typed again for the second round, so the
  // form has to keep it after the refusal.
  for (const [code, toast] of [
    ['000000', '验证码错误'],
    ['123456', '密码已修改，请重新登录'],
  ]) {
    await top.getByPlaceholder('请输入验证码').fill(code)
    await top.getByRole('button', { name: '确认' }).click()
    await page.getByText(toast).waitFor()
  }
  expect(errors).toEqual([])
  await close()
})
