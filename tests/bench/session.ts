/*
 * Signs a phone in through the login request, seeds the app's storage with the token, and starts
 * the app once so that it can store its menu. The caller gets the opened phone with a `visit`
 * added, which starts the app anew at a route. The scroll measurement works on whatever the page
 * shows at that moment, so it belongs after a visit and after the list has appeared.
 */
import type { BrowserContextOptions, Page } from 'playwright-core'
import type { Tools } from './bench'

/** A slowed phone on which a sample account is signed in; `visit` starts the app with a page. */
export async function openSignedInPhone(
  { openPhone, appUrl }: Pick<Tools, 'openPhone' | 'appUrl'>,
  phone: string,
  options?: BrowserContextOptions,
) {
  const opened = await openPhone(options)
  const { page, context } = opened
  const answer = await context.request.post(`${appUrl}/login`, {
    data: { username: phone, password: 'Abc12345' },
  })
  const { data: token } = await answer.json()
  await context.addInitScript(
    values => {
      // This script runs at each page load, so it fills in only missing keys; otherwise a later
      // visit would overwrite what the app has stored since.
      for (const [key, value] of Object.entries(values))
        if (!localStorage.getItem(`app:${key}`)) localStorage.setItem(`app:${key}`, JSON.stringify(value))
    },
    {
      _HLV_TOKEN: token,
      _HLV_ACCOUNT_INFO: phone,
      moreCount: [{ token, phone }],
      _PERSIST_VALUE_NOT_CLEAR_CAMPAIGN_SPLASH: true,
      _PERSIST_VALUE_NOT_CLEAR_customerDetailGuideV432: false,
    },
  )
  await page.goto(appUrl)
  await page.waitForFunction(
    () => localStorage.getItem('app:_HLV_ALL_MENU') && !location.hash.includes('pages/index/index'),
  )
  async function visit(route: string) {
    await page.goto('about:blank')
    await page.goto(`${appUrl}/#${route}`)
  }
  return { ...opened, visit }
}

/** The longest frame, in ms, while the element scrolls by `step` px a frame for two seconds. */
export const longestScrollFrame = (page: Page, selector: string, step = 60) =>
  page
    .locator(selector)
    .last()
    .evaluate(async (area, step) => {
      const frame = () => new Promise<number>(requestAnimationFrame)
      let longest = 0
      // The promise resolves to the frame's own timestamp, so the differences are distances
      // between frames, and the end lies on the same clock.
      for (let last = await frame(), end = last + 2000; last < end;) {
        area.scrollTop += step
        const now = await frame()
        longest = Math.max(longest, now - last)
        last = now
      }
      return longest
    }, step)
