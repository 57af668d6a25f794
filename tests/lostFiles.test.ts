/** One of the app's own files doesn't arrive, although the server can be reached. */
import { afterEach, expect, it } from 'vitest'
import { appUrl, openPhone, type Phone } from './phone'

/**
 * Opened by each test itself, since they differ in who is signed in; the hook below closes
 * whichever phone the last test left here.
 */
let phone: Phone
afterEach(async () => {
  // A handler may still be waiting when a test ends, so the routes go before the phone closes, and
  // late errors from their handlers don't count.
  await phone.page.unrouteAll({ behavior: 'ignoreErrors' })
  await phone.close()
})

/**
 * Loses the files until the app is loaded anew, as many browsers don't request code again that has failed once. They
 * fail when `moment` has come.
 */
async function lose(files: RegExp, moment?: Promise<void>) {
  const { page } = phone
  // The browser takes each look of a test at the page for a tap.
  await page.addInitScript(() => Object.defineProperty(navigator, 'userActivation', { value: undefined }))
  // A fresh page stands at about:blank, so its first navigation makes `loads` 1; a page already
  // open counts as that first load. Files are lost up to 1 and let through from 2 on.
  let loads = page.url() === 'about:blank' ? 0 : 1
  page.on('request', request => void (request.isNavigationRequest() && loads++))
  // Listens before the route is set, so that no failure can slip by.
  const failed = page.waitForEvent('requestfailed', request => files.test(request.url()))
  // Tests that don't await `failed` would otherwise end with an unhandled rejection when it times
  // out. Those that do await it still get the error.
  failed.catch(() => {})
  await page.route(files, async route => {
    if (loads > 1) return route.fallback()
    // Without a `moment` this waits for nothing and the request fails at once.
    await moment
    await route.abort()
  })
  // A function, because a plain number would stay at the count of this instant.
  return { failed, loads: () => loads }
}

const see = (text: string) => phone.top.getByText(text).first().waitFor()

it.each([
  ['the dialogs', /\/(?:kit|popup)-[^/]*\.js/],
  ['the route table', /\/table-[^/]*\.js/],
  ['what every start loads', /\/first-[^/]*\.js/],
])('starts anew without %s', async (_, files) => {
  phone = await openPhone({ as: 'consultant' })
  const { loads } = await lose(files)
  // The app replaces the page while it starts, so this waits only for the first response; the
  // second navigation could cut off a wait for the load event.
  await phone.page.goto(appUrl(), { waitUntil: 'commit' })
  await expect.poll(loads).toBe(2)
  await phone.top.getByRole('navigation', { name: '应用' }).getByText('工牌').tap()
  await phone.top.getByText('手机录音').tap()
  await phone.page.getByText('开始手机录音？').waitFor()
  // Still 2 after a tab and a dialog have opened: the one new start was enough.
  expect(loads()).toBe(2)
})

it('opens the push of a start that begins anew, although the phone tells it only once', async () => {
  phone = await openPhone({ as: 'consultant' })
  const { page } = phone
  await lose(/\/first-[^/]*\.js/)
  const push = { path: '/qvapp-customer/detail/index', p: { id: '10100001' } }
  await page.addInitScript(notification => {
    // Session storage outlives a reload. The first load finds nothing and hears the push, the
    // second finds 'yes' and hears nothing, so the customer's page opens only if the app has
    // carried the push over.
    const isTold = sessionStorage.getItem('told')
    sessionStorage.setItem('told', 'yes')
    const onPushTapped = (hear: (tap: object) => void) =>
      isTold || hear({ code: '0', data: { notification } })
    Object.assign(window, { phoneShell: { push: { onPushTapped } } })
  }, JSON.stringify(push))
  await page.goto(appUrl(), { waitUntil: 'commit' })
  await page.waitForURL(/qvapp-customer\/detail\/index/)
})

it('offers to try again where the first tab has not opened', async () => {
  phone = await openPhone({ as: 'consultant' })
  const { page } = phone
  await lose(/\/index\.page-[^/]*\.js/)
  await page.goto(appUrl())
  // Declining leaves the page without its tab. The next tap brings up the button that loads anew,
  // and that second load gets the file.
  await page.getByRole('button', { name: '取消' }).tap()
  await page.getByRole('button', { name: '重新加载' }).tap()
  await page.getByRole('button', { name: '重新载入' }).tap()
  await see('开始接待')
})

it('starts anew at a tap while a file stays lost, and not without end', async () => {
  phone = await openPhone({ as: 'consultant' })
  const { page } = phone
  let isLost = true
  // `lose` would give the file back at the second load. Here the loss has to outlast it, so the
  // test decides by `isLost`.
  await page.route(/\/kit-[^/]*\.js/, route => (isLost ? route.abort() : route.fallback()))
  let starts = 0
  page.on('domcontentloaded', () => starts++)
  await page.goto(appUrl(), { waitUntil: 'commit' })
  const button = page.getByRole('button', { name: '重新加载' })
  // At 2 the app has begun anew once by itself and then waits for a tap; the file stays lost, so
  // that tap leads to start 3. There `isLost` turns false before the tap, whose request succeeds.
  for (const start of [2, 3]) {
    await expect.poll(() => starts).toBe(start)
    await button.waitFor()
    isLost = start < 3
    await button.tap()
  }
  await see('开始接待')
  // This browser requests the file again, so the second tap needs no new start.
  expect(starts).toBe(3)
})

it('keeps what is typed at the login, and starts anew after it', async () => {
  phone = await openPhone()
  const { page } = phone
  // The promise runs its function at once, so `typed` already resolves it when `lose` is called.
  let typed = () => {}
  const { failed } = await lose(/\/kit-[^/]*\.js/, new Promise(done => (typed = done)))
  await page.goto(appUrl(), { waitUntil: 'commit' })
  await page.getByPlaceholder('请输入手机号').fill('13800000001')
  typed()
  // The login goes on only when the file has really failed, with the number already typed.
  await failed
  await page.getByText('获取验证码').tap()
  await page.getByPlaceholder('请输入验证码').fill('123456')
  await page.getByText('我已阅读并同意').tap()
  await page.getByRole('button', { name: '登录', exact: true }).tap()
  await see('开始接待')
})

it.each([
  ['the route table', /\/table-[^/]*\.js/],
  ["the page's code", /\/index\.page-[^/]*\.js/],
])('never shows the login to whoever opens a shared link without %s', async (_, files) => {
  phone = await openPhone()
  const { page } = phone
  await lose(files)
  const link = appUrl('/#/qvapp-aicard/weeklyReport/index?type=outside&reportId=9211010')
  await page.goto(link)
  await page.getByText('页面打开失败').waitFor()
  // An unchanged address shows that nothing has led away to the login.
  expect(page.url()).toBe(link)
  await page.getByRole('button', { name: '重新加载' }).tap()
  await see('本周到访客户')
})

it('loads a shared summary anew without its viewer', async () => {
  phone = await openPhone()
  await lose(/\/SummaryTabSlider-[^/]*\.js/)
  await phone.visit('/qvapp-aicard/summary-share/index?token=sample-summaries&summaryId=420100001201')
  await phone.top.getByRole('button', { name: '重新加载' }).tap()
  await see('一句话结论')
})

it('lets a shared passage play on when it loses a file that nobody needs yet', async () => {
  phone = await openPhone()
  let lost = () => {}
  const { failed } = await lose(/\/icons-[^/]*\.js/, new Promise(done => (lost = done)))
  await phone.visit('/qvapp-aicard/resouce/out-voice?id=780000001&token=sample-passage')
  await phone.top.getByRole('button', { name: '播放', exact: true }).tap()
  await phone.top.getByRole('button', { name: '暂停' }).waitFor()
  // The file fails only now, while the passage is playing.
  lost()
  await failed
  const elapsed = () =>
    phone.top
      .getByText(/^\d\d:\d\d$/)
      .first()
      .innerText()
  const before = await elapsed()
  // Compares the seconds: from "00:02" the time must get past 5, which a player that has stopped
  // never reaches.
  await expect
    .poll(async () => Number((await elapsed()).slice(3)))
    .toBeGreaterThan(Number(before.slice(3)) + 3)
})

it('asks for its style sheet again', async () => {
  phone = await openPhone()
  const { page } = phone
  // Only the first request fails, so a second one for the same style sheet gets through.
  await page.route(/\/index-[^/]*\.css/, route => route.abort(), { times: 1 })
  await Promise.all([page.waitForEvent('requestfailed'), page.goto(appUrl())])
  await page.getByPlaceholder('请输入手机号').waitFor()
  // The text would show without styles too; the computed position tells that the sheet has been
  // applied.
  await expect.poll(() => phone.top.evaluate(shown => getComputedStyle(shown).position)).toBe('absolute')
})
