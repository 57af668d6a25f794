/** A phone for browser tests: a page of 375 × 812 that notes every uncaught error. */
import {
  chromium,
  type Browser,
  type BrowserContext,
  type BrowserContextOptions,
  type Locator,
  type Page,
} from 'playwright-core'
import { afterAll, inject } from 'vitest'
import { accounts, type Account } from '../backend/tour'

let browser: Promise<Browser> | undefined
const connect = () => (browser ??= chromium.connect(inject('browser')))
afterAll(async () => {
  await (await browser)?.close()
  browser = undefined
})

export const appUrl = (path = '/') => inject('url') + path

type Session = Awaited<ReturnType<BrowserContext['storageState']>>
const sessions = new Map<Account, Promise<Session>>()

const newContext = async (options: BrowserContextOptions, own?: Browser) =>
  (own ?? (await connect())).newContext({
    viewport: { width: 375, height: 812 },
    isMobile: true,
    hasTouch: true,
    locale: 'zh-CN',
    ...options,
  })

/** Signs a sample account in once and keeps what the app has stored then. */
async function signIn(as: Account): Promise<Session> {
  const context = await newContext({})
  try {
    const phone = accounts[as as keyof typeof accounts] ?? as
    const answer = await context.request.post(appUrl('/login'), {
      data: { username: phone, password: 'Abc12345' },
    })
    const { code, data: token, msg } = await answer.json()
    if (String(code) !== '0') throw new Error(`"${as}" cannot sign in: ${msg}`)
    const values = {
      _HLV_TOKEN: token,
      _HLV_ACCOUNT_INFO: phone,
      moreCount: [{ token, phone }],
      _PERSIST_VALUE_NOT_CLEAR_CAMPAIGN_SPLASH: true,
    }
    await context.addInitScript(stored => {
      for (const [key, value] of Object.entries(stored))
        if (!localStorage.getItem(`app:${key}`)) localStorage.setItem(`app:${key}`, JSON.stringify(value))
    }, values)
    const page = await context.newPage()
    await page.goto(appUrl())
    // The flow behind the first page ends on the first tab, or there, where it says that no project is open to the account.
    await page.waitForFunction(
      () =>
        localStorage.getItem('app:_HLV_LOGIN_INFO') &&
        (!/^(?:#\/(?:pages\/index\/index)?)?$/.test(location.hash) ||
          document.querySelector('.start-problem')),
    )
    return await context.storageState()
  } finally {
    await context.close()
  }
}

/** Runs in the page: fills the browser's storage until not even one letter fits. */
export const fillStorage = () => {
  for (let size = 1 << 20, at = 0; size; at++) {
    try {
      localStorage.setItem(`app:filled${at}`, '0'.repeat(size))
    } catch {
      size >>= 1
    }
  }
}

export interface Phone {
  page: Page
  /** The page that can be seen: those below it stay in the document. */
  top: Locator
  /** Uncaught errors so far. */
  errors: string[]
  /** Holds an element down with a finger until a popup is open, and lets go. */
  hold(element: Locator): Promise<void>
  /** Starts the app with a page, as a link does. */
  visit(url: string): Promise<void>
  close(): Promise<void>
}

/** `as` signs a sample account in; without it there is no session. `browser`: another than the one that all share. */
export async function openPhone({
  as,
  browser: own,
  ...options
}: BrowserContextOptions & { as?: Account; browser?: Browser } = {}): Promise<Phone> {
  if (as && !sessions.has(as)) sessions.set(as, signIn(as))
  const storageState = as && (await sessions.get(as))
  const context = await newContext({ ...options, ...(as && { storageState }) }, own)
  const page = await context.newPage()
  page.setDefaultTimeout(20_000)
  const errors: string[] = []
  page.on('pageerror', error => errors.push(error.stack || error.message || String(error)))
  return {
    page,
    top: page.locator('.page[data-route]:not([aria-hidden])'),
    errors,
    async hold(element) {
      // Waits until the element keeps its place.
      await element.tap({ trial: true })
      const box = (await element.boundingBox())!
      const cdp = await context.newCDPSession(page)
      const touch = (type: 'touchStart' | 'touchEnd', touchPoints: { x: number; y: number }[]) =>
        cdp.send('Input.dispatchTouchEvent', { type, touchPoints })
      await touch('touchStart', [{ x: box.x + box.width / 2, y: box.y + box.height / 2 }])
      // The kit gives toasts the role of a dialog.
      await page.locator('[role=dialog]:not(.phone-toast)').waitFor()
      // The browser's own limit for a long press is a little higher than the app's.
      await page.waitForTimeout(300)
      await touch('touchEnd', [])
      await cdp.detach()
    },
    async visit(url) {
      if (page.url() !== 'about:blank') await page.goto('about:blank')
      await page.goto(appUrl(`/#${url}`))
      await page.locator('.page').first().waitFor()
    },
    close: () => context.close(),
  }
}
