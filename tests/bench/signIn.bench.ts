/** From the tap on "登录" to the first tab: what the app adds to the time that the server's answers take. */
import type { Page } from 'playwright-core'
import { accounts } from '../../backend/tour'
import type { Bench, Tools } from './bench'

/** ms of each answer, as over a phone's network. */
const delay = 100

async function openLogin({ openPhone, appUrl }: Tools) {
  const { page, context } = await openPhone({ serviceWorkers: 'allow' })
  // The campaign's splash would come first.
  await context.addInitScript(() =>
    localStorage.setItem('app:_PERSIST_VALUE_NOT_CLEAR_CAMPAIGN_SPLASH', 'true'),
  )
  await page.goto(appUrl)
  await page.getByText('账号密码登录').click()
  await page.getByPlaceholder('请输入账号').fill(accounts.consultant)
  await page.getByPlaceholder('请输入密码').fill('Abc12345')
  await page.getByRole('checkbox').last().click()
  await page.waitForLoadState('networkidle')
  return { page, context }
}

/** What the first tab waits for; usage reports, chat, badge and the tab's own content come beside it. */
const onTheWay = [
  '/login',
  '/saas/v2/user/info',
  '/saas/v2/tenant/estate/list',
  '/session/switch-project',
  '/vorclaw/out/v2/current-project',
  '/saas/v2/user/estate/info',
  '/saas/v2/estate/app/list',
  '/saas/app-user-nav-cfg',
]

/** ms until the first tab has been drawn, without the time in which an answer was awaited. */
const signIn = (page: Page) =>
  page.evaluate(async onTheWay => {
    const shown = () => document.querySelector('.page:not([aria-hidden])')!
    const button = [...shown().querySelectorAll('button')].find(
      ({ textContent }) => textContent!.trim() === '登录',
    )!
    performance.clearResourceTimings()
    const began = performance.now()
    button.click()
    while (!shown().querySelector('nav[aria-label="应用"]')) await new Promise(requestAnimationFrame)
    await new Promise(done => setTimeout(done))
    const drawn = performance.now()
    let awaited = 0
    let end = began
    for (const { name, startTime, responseEnd } of performance.getEntriesByType(
      'resource',
    ) as PerformanceResourceTiming[]) {
      if (!onTheWay.includes(new URL(name).pathname)) continue
      awaited += Math.max(0, Math.min(responseEnd, drawn) - Math.max(startTime, end))
      end = Math.max(end, responseEnd)
    }
    return drawn - began - awaited
  }, onTheWay)

const bench: Bench = async tools => {
  const faults = `${tools.appUrl}/local-backend/faults`
  await fetch(faults, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ path: '/*', delay }),
  })
  const value = await tools.quickest(async () => {
    const { page, context } = await openLogin(tools)
    const ms = await signIn(page)
    await context.close()
    return ms
  })
  await fetch(faults, { method: 'DELETE' })
  return [{ what: 'From "登录" to the first tab, beyond the answers', unit: 'ms', value, most: 240 }]
}
export default bench
