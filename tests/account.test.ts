/** The account side as people go through it: other projects, another phone number, pins, the search, signing out. */
import { afterEach, expect, it } from 'vitest'
import { appUrl, openPhone, type Phone } from './phone'

let phone: Phone
afterEach(async () => {
  // Read before the phone closes but compared afterwards, so a failed comparison still leaves no
  // phone open.
  const { errors } = phone
  await phone.close()
  expect(errors).toEqual([])
})

const route = () => phone.page.evaluate(() => location.hash.split('?')[0])
/**
 * Compares just the beginning of the hash, so a page that is opened with a query counts as well.
 */
const arrives = (path: string) =>
  phone.page.waitForFunction(wanted => location.hash.startsWith(`#/${wanted}`), path)
/**
 * A missing key gives null, because the text 'null' is parsed in its place; the sign-out test
 * relies on this.
 */
const stored = (key: string) =>
  phone.page.evaluate(name => JSON.parse(localStorage.getItem(`app:${name}`) ?? 'null'), key)
const header = () => phone.top.locator('.apply-header')

/**
 * Expects the page for signing in by phone number to be open already. It resolves once the app has
 * gone on to another page, so callers can visit a route right after it.
 */
async function signInAs(username: string) {
  const { page } = phone
  await page.getByPlaceholder('请输入手机号').fill(username)
  await page.getByText('获取验证码').click()
  // The code is typed after the countdown has appeared, with a text such as '59s 后重新获取'.
  await page.getByText(/^\d+s 后重新获取$/).waitFor()
  await page.getByPlaceholder('请输入验证码').fill('123456')
  await page.getByRole('button', { name: '登录', exact: true }).click()
  await page.getByText('同意并继续').click()
  // The start page is excluded along with the login pages, because merely passing through it does
  // not show that the user is signed in.
  await page.waitForFunction(() => !/^#\/(qv-base\/pages\/login|pages\/index\/index)/.test(location.hash))
}

it('moves between tenants and projects, and every page follows', async () => {
  phone = await openPhone({ as: 'manager', viewport: { width: 375, height: 667 } })
  const { page, top } = phone
  await phone.visit('/pages/workbench/index')
  await header().getByText('云栖雅苑').waitFor()
  await header().getByRole('button').first().click()
  const tenant = page.getByRole('dialog').getByText('澜悦美学')
  // `evaluateAll` does not wait for elements. Without this line the list of cards could be empty,
  // and a count of 0 would prove nothing.
  await tenant.waitFor()
  // On a small phone the panel scrolls; its cards are never cut off.
  const cutOff = await page
    .locator('.account > *')
    .evaluateAll(cards => cards.filter(card => card.scrollHeight > card.clientHeight).length)
  expect(cutOff).toBe(0)
  await tenant.click()
  await header().getByText('滨江门诊').waitFor()
  await phone.visit('/qv-base/pages/tenantInfo/index')
  await top.getByText('澜悦美学管理有限公司').waitFor()

  await phone.visit('/pages/estateSwitch/index')
  await top.getByPlaceholder('搜索项目名称').fill('江湾')
  await top.locator('.estate-cell').getByText('江湾壹号').click()
  await arrives('pages/workbench/index')
  await header().getByText('江湾壹号').waitFor()
  // The tenant has to change together with the project, so both ids are compared; further fields
  // are allowed.
  expect(await stored('_HLV_ESTATE_INFO')).toMatchObject({ id: '1102', tenantId: '11' })
  // The session on the server has moved too.
  await page.reload()
  await header().getByText('江湾壹号').waitFor()
})

it('pins an application, renames it and takes it away again', async () => {
  phone = await openPhone({ as: 'director' })
  const { page, top } = phone
  await phone.visit('/pages/workbench/index')
  await top.getByText('把每天要用的应用置顶到这里').click()
  await top.getByRole('tab', { name: '学习提升' }).click()
  const row = top.locator('.shortcut', { hasText: '金句广场' })
  // `exact` matters here, since '置顶' is also part of '取消置顶'. The button's change to '取消' shows
  // that the pin has been taken up before the test goes back.
  await row.getByRole('button', { name: '置顶', exact: true }).click()
  await row.getByRole('button', { name: '取消', exact: true }).waitFor()
  await page.goBack()

  const pinned = top.locator('.pinned')
  await phone.hold(pinned.getByText('金句广场'))
  await page.getByText('重命名').tap()
  await page.getByPlaceholder('请输入名称').fill('每日金句')
  await page.getByRole('button', { name: '确定', exact: true }).click()
  await pinned.getByText('每日金句').waitFor()
  // A long press must open the menu without also opening the application, so the route is still
  // the workbench.
  expect(await route()).toBe('#/pages/workbench/index')

  await phone.hold(pinned.getByText('每日金句'))
  await page.getByRole('dialog').getByText('取消置顶').tap()
  await page.getByRole('button', { name: '确认' }).click()
  // The hint from the beginning returns because the one pinned application is gone.
  await top.getByText('把每天要用的应用置顶到这里').waitFor()
})

it('finds a sentence in a recording and comes back to the hits', async () => {
  phone = await openPhone({ as: 'consultant' })
  const { page, top } = phone
  await phone.visit('/pages/workbench/index')
  await top.getByText('搜索客户、同事、录音和资料').click()
  await page.getByPlaceholder('搜索客户、同事、录音和资料').fill('林')
  await page.getByRole('tab', { name: '录音原文' }).click()
  await page.getByText('女士，您好，欢迎再来').first().click()
  await arrives('pages/voice-detail/index')
  await page.goBack()
  // Nothing is typed again after going back: the hits, and then the colleagues on the next tab,
  // have to come from the search as it was left.
  await page.getByText('女士，您好，欢迎再来').first().waitFor()
  await page.getByRole('tab', { name: '同事' }).click()
  await page.getByRole('dialog').getByText('渠道专员').waitFor()
})

it('changes the phone number; the account stays remembered under the new one', async () => {
  // Opened without an account, since this test signs in by hand and later needs the login page to
  // remember the number.
  phone = await openPhone()
  const { page, top } = phone
  await page.goto(appUrl('/'))
  await signInAs('13800000012')
  await phone.visit('/qv-base/pages/set/set')
  // A number typed for another account, and left, is not the one to change.
  await top.getByText('添加账号').click()
  await top.getByPlaceholder('请输入手机号').fill('13800000034')
  await top.getByText('账号密码登录').click()
  await top.getByText('关闭').click()
  await top.getByText('修改手机号').click()
  await top.getByRole('heading', { name: '身份验证' }).waitFor()
  // The field shows the number in groups of three, four and four digits. It has to be the number
  // of the signed-in account, not the 13800000034 typed a moment ago, and it may be filled in
  // after the heading appears, hence the poll.
  await expect.poll(() => top.getByPlaceholder('请输入账号').inputValue()).toBe('138 0000 0012')
  // Used twice, first for the old number and then for the new one, because each needs a code of
  // its own.
  const prove = async () => {
    await top.getByText('获取验证码').click()
    await top.getByText(/^\d+s 后重新获取$/).waitFor()
    await top.getByPlaceholder('请输入验证码').fill('123456')
  }
  await prove()
  await top.getByRole('button', { name: '下一步' }).click()
  await top.getByText('请输入新手机号并完成验证。').waitFor()
  await top.getByPlaceholder('请输入账号').fill('13900000012')
  await prove()
  await top.getByRole('button', { name: '完成' }).click()
  await arrives('qv-base/pages/login/smsLogin')
  // Compares the whole list: the new number has taken the place of the old one instead of joining
  // it, and its token is empty, so the user has to sign in again.
  expect(await stored('moreCount')).toEqual([{ phone: '13900000012', token: '' }])
  await expect.poll(() => page.getByPlaceholder('请输入手机号').inputValue()).toBe('139 0000 0012')
  await signInAs('13900000012')
})

it('signs out and keeps the recording that still has to be sent', async () => {
  phone = await openPhone({ as: 'reception' })
  const { page, top } = phone
  await phone.visit('/qv-base/pages/set/set')
  await top.getByText('添加账号').waitFor()
  // Puts a waiting recording of user 9003 into storage by hand, in the form that `stored` reads
  // back after signing out.
  await page.evaluate(() =>
    localStorage.setItem('app:pendingRecordFile', '{"userId":"9003","path":"_doc/recordings/a.mp3"}'),
  )
  await top.getByRole('button', { name: '退出登录' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  await arrives('qv-base/pages/login/smsLogin')
  // Token and project must both be gone, while the recording below outlives them.
  expect([await stored('_HLV_TOKEN'), await stored('_HLV_ESTATE_INFO')]).toEqual([null, null])
  expect(await stored('pendingRecordFile')).toMatchObject({ userId: '9003' })
})

it('keeps typed text for the user whose session has ended, until they sign out', async () => {
  const chat = '/pages/messageChat/index?type=C2C&chatId=im_9003'
  const text = () => phone.top.getByRole('textbox', { name: '消息' })
  phone = await openPhone({ as: 'consultant' })
  const { page, top } = phone
  // Any request would do that the app sends by itself.
  const request = '**/voice-sessions/active*'
  // Starts as an empty function because TypeScript cannot tell that the promise below assigns it
  // at once.
  let typed = () => {}
  const hasTyped = new Promise<void>(resolve => (typed = resolve))
  // Holds the answer back until the text is in the box. An earlier 401 would leave for the login
  // page before there was anything to keep.
  await page.route(request, async route => {
    await hasTyped
    await route.fulfill({ status: 401, json: { code: 401, msg: '请重新登录' } })
  })
  await phone.visit(chat)
  await text().fill('明天十点看房')
  typed()
  await arrives('qv-base/pages/login/smsLogin')
  // Without this, the sessions that follow would be ended by the same 401.
  await page.unroute(request)

  const signOut = async () => {
    await phone.visit('/qv-base/pages/set/set')
    await top.getByRole('button', { name: '退出登录' }).click()
    await page.getByRole('button', { name: '确定' }).click()
    await arrives('qv-base/pages/login/smsLogin')
  }
  // Signs in, opens the same chat again and compares what its box holds.
  const findsText = async (account: string, found: string) => {
    await signInAs(account)
    await phone.visit(chat)
    expect(await text().inputValue()).toBe(found)
  }
  // The order carries the test: another user finds the box empty, the first user then finds the
  // text still there, and after signing out the same user finds it gone.
  await findsText('13800000003', '')
  await phone.visit('/qv-base/pages/login/smsLogin?changeCount=1')
  await findsText('13800000001', '明天十点看房')
  await signOut()
  await findsText('13800000001', '')
})

it('says so without a network, and goes on when it is back', async () => {
  phone = await openPhone({ as: 'consultant' })
  const { page, top } = phone
  await phone.visit('/qv-base/pages/set/set')
  const network = (type: string) => page.evaluate(to => void ((window as any).phone.network = to), type)
  await network('none')
  // Changing the hash keeps the loaded document, and with it the network type that was just set on
  // `window`.
  await page.evaluate(() => (location.hash = '/pages/addressBook/index'))
  await top.getByText('网络开小差～').first().waitFor()
  await network('wifi')
  await top.getByText('江湾壹号').first().waitFor()
})
