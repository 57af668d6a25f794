/** Starts for which the app's own files are on the phone, and no server answers. */
import { afterEach, expect, it } from 'vitest'
import { appUrl, openPhone, type Phone } from './phone'

/**
 * Paths that still load after the cut: the root, anything starting with `/@`, four folders, and
 * single files at the top such as `/index.html`. A path like `/saas/v2/user/info` does not match
 * and is aborted.
 */
const ownFiles = /^\/(?:$|@|(?:assets|static|src|node_modules)\/|[^/]+\.[a-z]+$)/
const offline = '网络开小差～'

let phone: Phone
/**
 * Read by the route handler at each request, so reconnect can let requests through while the route
 * stays in place.
 */
let isCut = false
afterEach(async () => {
  expect(phone.errors).toEqual([])
  await phone.page.unrouteAll({ behavior: 'ignoreErrors' })
  await phone.close()
})

/** From the next start on the phone has no network. */
async function cutNetwork() {
  const { page } = phone
  isCut = true
  await page.route(
    ({ pathname }) => !ownFiles.test(pathname),
    route => (isCut ? route.abort('internetdisconnected') : route.fallback()),
  )
  // Runs before the page's own scripts in each new document, so a start after the cut begins
  // offline. The capturing listener is registered first and flips the value before the app's own
  // `online` listeners can read it.
  await page.addInitScript(() => {
    let isOnline = false
    Object.defineProperty(navigator, 'onLine', { get: () => isOnline })
    addEventListener('online', () => (isOnline = true), true)
  })
  // Leaves the app, so that the next goto loads a new document. A goto that changed only the hash
  // would keep the old one running, without the script above.
  await page.goto('about:blank')
}

async function reconnect() {
  // Must precede the event: requests sent in answer to it would otherwise still be aborted.
  isCut = false
  await phone.page.evaluate(() => dispatchEvent(new Event('online')))
}

const tab = (name: string) =>
  phone.top.getByRole('navigation', { name: '应用' }).getByText(name, { exact: true })

it.each([
  ['consultant', '开始接待', '客户', '/pages/addressBook/index', '江湾壹号'],
  ['manager', '项目管理', '数据', '/qvapp-sales-center/pages/staff/index', '许诺'],
] as const)(
  'takes a %s to the last known tabs, and fills the pages when the network is back',
  async (as, entrance, tabName, neverOpened, content) => {
    phone = await openPhone({ as })
    const { page, top } = phone
    await page.goto(appUrl())
    await top.getByText(entrance).first().waitFor()

    await cutNetwork()
    await page.goto(appUrl())
    await top.getByText(entrance).first().waitFor()
    await tab(tabName).tap()
    await top.getByText(offline).first().waitFor()
    await top.getByRole('button', { name: '重新加载' }).first().waitFor()
    // A new hash keeps the document, so this page opens within the same offline start.
    await page.evaluate(url => (location.hash = url), neverOpened)
    await top.getByText(offline).first().waitFor()

    // Listening starts before reconnect, because waitForResponse misses responses that have
    // already arrived.
    const session = ['/saas/v2/user/info', '/session/switch-project', '/saas/v2/user/im'].map(path =>
      page.waitForResponse(response => response.url().includes(path)),
    )
    await reconnect()
    await top.getByText(content).first().waitFor()
    await Promise.all(session)
  },
)

it('opens what the start was called with above the last known tab', async () => {
  phone = await openPhone({ as: 'consultant' })
  await cutNetwork()
  const launch = JSON.stringify({ path: '/qvapp-customer/detail/index', p: { id: '10100001' } })
  await phone.page.goto(appUrl(`/?launch=${encodeURIComponent(launch)}`))
  const routes = () => phone.page.locator('.page').evaluateAll(pages => pages.map(page => page.dataset.route))
  // Pages are listed in document order: the tab first, then the launched page above it.
  await expect.poll(routes).toEqual(['pages/workbench/index', 'qvapp-customer/detail/index'])
  await phone.top.getByText(offline).first().waitFor()
})

it('offers the phone recorder on the badge tab, which was never open', async () => {
  phone = await openPhone({ as: 'consultant' })
  const { page, top } = phone
  await page.goto(appUrl())
  // The entrance needs the user's right as well, which another request brings.
  await page.waitForFunction(
    () =>
      localStorage.getItem('app:_QV_LAST_ANSWERS')?.includes('phoneAudio') &&
      localStorage.getItem('app:_AI_CARD_PERMISSION')?.includes('app:av:record'),
  )
  await cutNetwork()
  await page.goto(appUrl())
  await tab('工牌').tap()
  await top.getByText('手机录音').tap()
  await page.getByText('开始手机录音？').waitFor()
})

it('says on the login that the network is missing', async () => {
  phone = await openPhone()
  await cutNetwork()
  await phone.page.goto(appUrl())
  await phone.top.getByPlaceholder('请输入手机号').waitFor()
  await phone.top.getByText('请检查网络').waitFor()
  // Nothing is reloaded here; the event alone has to clear the message.
  await reconnect()
  await phone.top.getByText('请检查网络').waitFor({ state: 'hidden' })
})
