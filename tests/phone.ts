/** A phone for browser tests: a page of 375 × 812 that notes every uncaught error. */
import {
  chromium,
  type Browser,
  type BrowserContext,
  type BrowserContextOptions,
  type FrameLocator,
  type Locator,
  type Page,
} from 'playwright-core'
import { afterAll, inject } from 'vitest'
import type { Fault } from '../backend/server/faults'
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
    // A test sees and answers only what comes from the page itself.
    serviceWorkers: 'block',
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
      _PERSIST_VALUE_NOT_CLEAR_customerDetailGuide: false,
      _PERSIST_VALUE_NOT_CLEAR_customerDetailGuideV432: false,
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

declare global {
  interface Window {
    /** The toasts that no test has waited for yet. */
    toasts: string[]
  }
}

/** Runs in the page: a busy machine could miss the second and a half for which a toast shows. */
function noteToasts() {
  window.toasts = []
  let shown = ''
  const note = () => {
    const toast = document.querySelector<HTMLElement>('.phone-toast')
    const text = (toast?.style.display !== 'none' && toast?.textContent) || ''
    if (text && text !== shown) window.toasts.push(text)
    shown = text
  }
  const changes = { subtree: true, childList: true, characterData: true, attributeFilter: ['style'] }
  new MutationObserver(note).observe(document, changes)
}

export interface Phone {
  page: Page
  /** The page that can be seen: those below it stay in the document. */
  top: Locator
  /** The web page in it. While a page still moves in, a tap would miss what is within. */
  web: FrameLocator
  /** Uncaught errors so far. */
  errors: string[]
  /** Holds an element down with a finger until a popup is open, and lets go. */
  hold(element: Locator): Promise<void>
  /** Waits for a toast with this text, which may be gone already. */
  toast(text: string): Promise<void>
  /** Starts the app with a page, as a link does. */
  visit(url: string): Promise<void>
  /** The back end answers the next such request of this session so. */
  fault(fault: Fault): Promise<void>
  close(): Promise<void>
}

/** The same session at another address of the same back end. */
const moveSession = ({ cookies, origins }: Session, url: string): Session => ({
  cookies,
  origins: origins.map(stored => ({ ...stored, origin: new URL(url).origin })),
})

/**
 * `as` signs a sample account in; without it there is no session. `browser`: another than the one that all share.
 * `origin`: where the app is, if not at `appUrl`.
 */
export async function openPhone({
  as,
  browser: own,
  origin,
  ...options
}: BrowserContextOptions & { as?: Account; browser?: Browser; origin?: string } = {}): Promise<Phone> {
  if (as && !sessions.has(as)) sessions.set(as, signIn(as))
  const session = as && (await sessions.get(as))
  const storageState = session && origin ? moveSession(session, origin) : session
  const context = await newContext({ ...options, ...(as && { storageState }) }, own)
  await context.addInitScript(noteToasts)
  const page = await context.newPage()
  page.setDefaultTimeout(20_000)
  const errors: string[] = []
  page.on('pageerror', error => errors.push(error.stack || error.message || String(error)))
  return {
    page,
    top: page.locator('.page[data-route]:not([aria-hidden])'),
    web: page.locator('.pages:not(.moving) > .page[data-route]:not([aria-hidden])').frameLocator('iframe'),
    errors,
    async hold(element) {
      const cdp = await context.newCDPSession(page)
      const touch = (type: 'touchStart' | 'touchEnd', touchPoints: { x: number; y: number }[]) =>
        cdp.send('Input.dispatchTouchEvent', { type, touchPoints })
      // The kit gives toasts the role of a dialog.
      const popup = page.locator('[role=dialog]:not(.phone-toast)')
      // A press is lost while the page scrolls, or when it loads something above: the user presses again.
      for (let tries = 4, isOpen = false; !isOpen; tries--) {
        if (!tries) throw new Error('No popup opens.')
        // Waits until the element keeps its place.
        await element.tap({ trial: true })
        const box = (await element.boundingBox())!
        await touch('touchStart', [{ x: box.x + box.width / 2, y: box.y + box.height / 2 }])
        isOpen = await popup.waitFor({ timeout: 5000 }).then(
          () => true,
          () => false,
        )
        // The browser's own limit for a long press is a little higher than the app's.
        if (isOpen) await page.waitForTimeout(300)
        await touch('touchEnd', [])
      }
      await cdp.detach()
    },
    async toast(text) {
      await page.waitForFunction(text => {
        const at = window.toasts.findIndex(toast => toast.includes(text))
        return window.toasts.splice(0, at + 1).length
      }, text)
    },
    async visit(url) {
      if (page.url() !== 'about:blank') await page.goto('about:blank')
      await page.goto(`${origin ?? inject('url')}/#${url}`)
      await page.locator('.page').first().waitFor()
    },
    async fault(fault) {
      const token = await page.evaluate(() => JSON.parse(localStorage.getItem('app:_HLV_TOKEN')!))
      await context.request.post(appUrl('/local-backend/faults'), { data: { times: 1, token, ...fault } })
    },
    close: () => context.close(),
  }
}
