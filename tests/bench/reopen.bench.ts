/** Reopening the app with a stored session, and the first tap on a customer, with 150 ms on every request. */
import type { BrowserContext, Page, Route } from 'playwright-core'
import { accounts } from '../../backend/tour'
import type { Bench, Tools } from './bench'

const latency = 150
const content = '.pinned-card'
const customer = '.customer-cell'

async function openSignedIn({ openPhone, appUrl }: Tools) {
  const phone = await openPhone()
  const { page, context } = phone
  const response = await context.request.post(`${appUrl}/login`, {
    data: { username: accounts.consultant, password: 'Abc12345' },
  })
  await context.addInitScript(
    token => {
      localStorage.setItem('app:_HLV_TOKEN', JSON.stringify(token))
      localStorage.setItem('app:_PERSIST_VALUE_NOT_CLEAR_CAMPAIGN_SPLASH', 'true')
    },
    (await response.json()).data,
  )
  await page.goto(appUrl)
  await page.locator(content).first().waitFor()
  await page.goto('about:blank')
  return phone
}

/**
 * Holds every request and releases them in waves once the page has stopped asking, so the count of waves doesn't
 * depend on the machine's load. Cached files pass at once.
 */
async function roundTrips(context: BrowserContext, page: Page, url: string, isCached: boolean) {
  const held: Route[] = []
  let running = 0
  let changes = 0
  const release = async (route: Route) => {
    running++
    await route.fulfill({ response: await route.fetch() }).catch(() => {})
    running--
    changes++
  }
  await context.route('**/*', route => {
    changes++
    if (isCached && route.request().url().includes('/assets/')) void release(route).catch(() => {})
    else held.push(route)
  })
  const opening = page.goto(url, { waitUntil: 'commit' })
  let waves = 0
  for (; waves < 20; waves++) {
    for (let seen = -1; seen !== changes || running;) {
      seen = changes
      await new Promise(done => setTimeout(done, 4 * latency))
      if (waves) await page.evaluate(() => new Promise(done => setTimeout(done)))
    }
    if (waves && (await page.locator(content).count())) break
    await Promise.all(held.splice(0).map(release))
    await opening
  }
  await context.unrouteAll({ behavior: 'ignoreErrors' })
  await page.goto('about:blank')
  return waves
}

/** ms from the tap to the first frame that says who the customer is. */
const tapCustomer = (page: Page) =>
  page.evaluate(async customer => {
    const began = performance.now()
    document.querySelector<HTMLElement>(`${customer} .name`)!.click()
    do await new Promise(requestAnimationFrame)
    while (!document.querySelector('[data-route="qvapp-customer/detail/index"] .cus-basic-card'))
    return performance.now() - began
  }, customer)

const bench: Bench = async tools => {
  const { page, context, cdp } = await openSignedIn(tools)
  const cached = await roundTrips(context, page, tools.appUrl, true)
  const empty = await roundTrips(context, page, tools.appUrl, false)
  await cdp.send('Network.enable')
  await cdp.send('Network.emulateNetworkConditions', {
    offline: false,
    latency,
    downloadThroughput: -1,
    uploadThroughput: -1,
  })
  const tap = await tools.quickest(async () => {
    await page.goto('about:blank')
    await page.goto(`${tools.appUrl}/#/qvapp-customer/customer/index`)
    await page.locator(customer).first().waitFor()
    // A person reads the list before the tap.
    await page.waitForTimeout(5000)
    return tapCustomer(page)
  }, 3)
  await context.close()
  return [
    { what: "Reopening: round trips to the first tab's content", unit: '', value: cached, most: 3 },
    { what: 'The same with an empty cache', unit: '', value: empty, most: 5 },
    { what: 'From the first tap on a customer to their name and phone', unit: 'ms', value: tap, most: 100 },
  ]
}
export default bench
