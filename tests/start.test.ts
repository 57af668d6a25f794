/** Starting with a stored session, and what a start may load. */
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { appUrl, fillStorage, openPhone, type Phone } from './phone'

const firstTab = 'pages/workbench/index'
const customers = 'qvapp-customer/customer/index'
const detail = 'qvapp-customer/detail/index'
const push = { path: `/${detail}`, p: { id: '10100001' } }

let phone: Phone
beforeEach(async () => {
  phone = await openPhone({ as: 'consultant' })
})
afterEach(async () => {
  // Handlers set by a test may still be waiting for a response when it ends; what they throw then
  // must not fail the test.
  await phone.page.unrouteAll({ behavior: 'ignoreErrors' })
  await phone.close()
  expect(phone.errors).toEqual([])
})

const at = (route: string) => phone.page.locator(`.page:not([aria-hidden])[data-route="${route}"]`).waitFor()
/**
 * Counts hidden pages too, in document order. `[firstTab, detail]` therefore means that the detail
 * page was opened over a tab that is still there.
 */
const routes = () => phone.page.locator('.page').evaluateAll(pages => pages.map(page => page.dataset.route))

/** Holds the response to `path` until the returned function is called, and lets `change` edit it. */
async function hold(path: string, change: (body: any) => unknown = () => {}) {
  // A promise runs its function at once, so `release` is set before it is returned, which the
  // compiler can't see.
  let release!: () => void
  const released = new Promise<void>(done => (release = done))
  await phone.page.route(`**${path}?*`, async route => {
    // The server is asked right away and only its answer waits. Requests that come after the
    // release pass without a stop, but `change` still edits them.
    const json = await (await route.fetch()).json()
    change(json)
    await released
    await route.fulfill({ json })
  })
  return release
}

it('shows the stored tab before the session is rebuilt, keeps it, and opens a push that came meanwhile', async () => {
  const release = await hold('/saas/v2/user/info')
  await phone.page.goto(appUrl())
  await phone.top.locator('.pinned-card').waitFor()
  // Marks the element itself. A tab that was drawn anew would lose the class, so the count of 1 at
  // the end proves that the same page stayed.
  await phone.top.evaluate(page => page.classList.add('early'))
  await phone.page.evaluate(jump => window.phone.push(jump, '有新动态'), push)
  await phone.page.getByText('有新动态').click()
  release()
  await at(detail)
  expect(await routes()).toEqual([firstTab, detail])
  expect(await phone.page.locator('.page.early').count()).toBe(1)
})

// Each row names the page to end on, the response to alter, and the alteration that makes the
// stored tab wrong for this user.
it.each<[string, string, (body: any) => unknown]>([
  [
    'qv-base/pages/login/forceResetPwd',
    '/saas/v2/user/info',
    body => (body.data.userinfo.forceChangePwd = 1),
  ],
  ['qv-base/pages/noAuth/noAuth', '/saas/v2/user/info', body => (body.data.role = {})],
  ['pages/index/index', '/saas/v2/tenant/estate/list', body => (body.data = [])],
  [customers, '/saas/v2/estate/app/list', body => (body.data = [{ code: 'APP_CUSTOMER' }])],
])('leaves the stored tab for %s when the session has changed', async (route, path, change) => {
  const release = await hold(path, change)
  await phone.page.goto(appUrl())
  // The altered response is still held, so the stored tab must show first. After the release it
  // has to be gone, not just covered: the list of pages holds the new route alone.
  await at(firstTab)
  release()
  await at(route)
  expect(await routes()).toEqual([route])
})

describe('the push that started the app', () => {
  // The outer `beforeEach` runs first, so the phone exists but has loaded nothing yet. The script
  // then runs before the app's code on each load.
  beforeEach(() =>
    phone.page.addInitScript(notification => {
      // Hands over the push as soon as the app starts to listen. The notification arrives as JSON
      // text, not as an object.
      const onPushTapped = (hear: (tap: object) => void) => hear({ code: '0', data: { notification } })
      Object.assign(window, { phoneShell: { push: { onPushTapped } } })
    }, JSON.stringify(push)),
  )

  it('opens above the stored tab, which does not wait for it', async () => {
    const release = await hold('/saas/v2/user/info')
    await phone.page.goto(appUrl())
    await phone.top.locator('.pinned-card').waitFor()
    release()
    await at(detail)
    expect(await routes()).toEqual([firstTab, detail])
  })

  it('opens above the page that a reload brings back', async () => {
    await phone.visit(`/${customers}`)
    await at(detail)
    expect(await routes()).toEqual([customers, detail])
  })

  it.each(['', customers])(
    'waits for the next login when the session of a start at "%s" has expired',
    async start => {
      const { page } = phone
      const json = { code: 401, msg: '请重新登录' }
      // Refuses one request only; the same request after the login reaches the server.
      await page.route('**/saas/v2/user/info?*', route => route.fulfill({ status: 401, json }), { times: 1 })
      await phone.visit(`/${start}`)
      await page.getByPlaceholder('请输入手机号').fill('13800000001')
      await page.getByText('获取验证码').click()
      await page.getByPlaceholder('请输入验证码').fill('123456')
      await page.getByRole('button', { name: '登录', exact: true }).click()
      await page.getByText('同意并继续').click()
      await at(detail)
      // The customers page of the second start is not restored: both starts end with the first tab
      // under the pushed page.
      expect(await routes()).toEqual([firstTab, detail])
    },
  )
})

it('takes the full flow first when it starts with a launch text', async () => {
  const release = await hold('/saas/v2/user/info')
  await phone.page.goto(appUrl(`/?launch=${encodeURIComponent(JSON.stringify(push))}`))
  // With the user's data held back, this page stands where a plain start would show the stored
  // tab.
  await at('pages/index/index')
  release()
  await at(detail)
})

it.each([
  ['', firstTab],
  ['?changeCount=1', 'qv-base/pages/login/smsLogin'],
])('leads a signed-in user from the login address%s to %s', async (query, route) => {
  await phone.visit(`/qv-base/pages/login/smsLogin${query}`)
  await at(route)
})

it('shows the login without the route table, and that a page waits for it', async () => {
  const guest = await openPhone()
  // This handler never answers, so the route table stays on its way for the whole test.
  await guest.page.route(/\/table[.-]/, () => {})
  // Waiting for the load event could hang on the request held above, so the navigation counts as
  // done once the response has begun.
  await guest.page.goto(appUrl(), { waitUntil: 'commit' })
  await guest.page.getByText('账号密码登录').tap()
  await guest.page.locator('.page-waiting').waitFor()
  await guest.close()
})

it("fetches the customer page's code before the tap, and then sends no request twice", async () => {
  const { page } = phone
  // The wait starts before the visit, as the script may come during it. The page's code is
  // recognised by a text inside it, and a body that can't be read counts as no match instead of
  // ending the wait.
  const fetched = page.waitForResponse(async response =>
    response.url().endsWith('.js')
      ? (await response.text().catch(() => '')).includes('查看客户中心详情')
      : false,
  )
  await phone.visit(`/${customers}`)
  await fetched
  const first = phone.top.locator('.customer-cell .name').first()
  await first.waitFor()
  // What the list still asks for is no part of the opened page.
  await page.waitForLoadState('networkidle')
  const sent: string[] = []
  // `_t` differs from call to call, so `/permission?a=1&_t=5` is noted as `/permission?a=1`;
  // otherwise a repeated request would look like a new one.
  page.on('request', request => sent.push(request.url().replace(/[?&]_t=\d+/, '')))
  await first.click()
  await phone.top.getByLabel('客户操作').getByText('更多').waitFor()
  const watched = () => sent.filter(url => /\/permission|has-auth|card-cfg\/list/.test(url))
  // Asks for at least three requests first, since an empty list would pass the comparison below
  // without proving anything.
  await expect.poll(() => watched().length).toBeGreaterThan(2)
  // A set keeps the first of equal entries in their order, so the lists match only without
  // duplicates.
  expect(watched()).toEqual([...new Set(watched())])
})

it('starts with a storage that is full to the last byte, signed in or not', async () => {
  const guest = await openPhone()
  for (const { page } of [phone, guest]) {
    // Nothing that the app could write over or give up.
    await page.addInitScript(() =>
      ['phone:reserve', 'app-window'].forEach(name => localStorage.removeItem(name)),
    )
    await page.addInitScript(fillStorage)
  }
  await phone.visit(`/${customers}`)
  await phone.top.locator('.customer-cell .name').first().waitFor()
  await guest.page.goto(appUrl())
  await guest.page.getByPlaceholder('请输入手机号').waitFor()
  // `afterEach` looks at `phone` alone, so the guest's errors are checked here.
  expect(guest.errors).toEqual([])
  await guest.close()
})
