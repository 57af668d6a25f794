/*
 * Checks what becomes of a jump, whether it comes from a notice, a pending push, a server's answer
 * or a scanned code: a page is opened, replaced or relaunched, a request is sent, or nothing
 * happens. Page functions are replaced by recorders that write to moves, and the backend records
 * requests and toasts. The page stack, the provided features and the global data are shared by all
 * tests, so tests that change them put them back or start from a fresh setup. The base state is
 * project 2 of tenant 11, and jumps that name another one lead to a project switch.
 */
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import type { Question } from '@/platform/dialogs'
import { makePage, stack } from '@/platform/pages/stack'
import { standIn } from '@/platform/phone'
import { storage } from '@/platform/storage'
import {
  actionToPage,
  backLocationPage,
  isSafeCallbackUrl,
  openNavigationTarget,
  replayOfflinePush,
  scanAndOpen,
} from './navigationTarget'
import { provideFeature } from './features'
import { useBackend } from './testing/backend'
import { getOffLinePushData, setLocationBackPage, setMenu, setOffLinePushData } from './utils/globalData'
import { menuCatalogue } from './utils/menuCatalogue'
import * as store from './utils/store'
import { redirectToHome } from './utils/tools'

// Hoisted above the imports, so the list of domains is already set when the modules load. The
// scanned authorisation codes below depend on ok.cn being in it.
vi.hoisted(() => vi.stubEnv('VITE_SKILL_DOMAINS', 'ok.cn'))

let backend: ReturnType<typeof useBackend>
let moves: string[]
let scanned = ''
let putBack: (() => void)[]
/**
 * Gives a page that should not open the time to do so. Without this wait, a check for an empty
 * moves would pass at once and prove nothing.
 */
const settled = () => new Promise(resolve => setTimeout(resolve, 20))

beforeEach(() => {
  storage.clear()
  storage.set('WriteExternalStorage', true)
  backend = useBackend()
  moves = []
  const move = (name: string) => async (url: string) => {
    moves.push(`${name} ${url}`)
    return { ok: true }
  }
  putBack = [
    standIn('pages', {
      openPage: move('open'),
      replacePage: move('replace'),
      relaunch: move('relaunch'),
    }),
    standIn('scan', { scanCode: async () => scanned }),
  ]
  const { APP_CUSTOMER, APP_MESSAGE, APP_VRZ } = menuCatalogue
  // The message entry is in the full list but not in the menus set on the next line; leaving the
  // second module still finds it.
  store.setAllMenu([APP_VRZ, APP_CUSTOMER, APP_MESSAGE])
  setMenu([APP_VRZ, APP_CUSTOMER])
  store.setEstateInfoSync({ id: '2', tenantId: '11' })
  // A jump with checkLocalPhone is compared with this account, so one for 139 is dropped.
  store.setAccountSync('13800000001')
})
afterEach(() => {
  backend.end()
  putBack.forEach(put => put())
})

describe('a jump', () => {
  // The number 11 counts as the stored tenant "11" and causes no switch. Without a tenant, estate
  // 3 causes none either and is only passed on in the address. A tab loses its parameters, since
  // it is relaunched by its bare path.
  it.each([
    [
      'in the present project',
      { tenantId: 11 as any, estateId: '2', url: '/a/b', p: { x: 1 } },
      ['open /a/b?tenantId=11&estateId=2&x=1&hasImChat=im'],
    ],
    ['without a tenant', { estateId: '3', url: '/a/b?y=2' }, ['open /a/b?y=2&estateId=3&hasImChat=im']],
    [
      'without a query',
      { action: null, tenantId: '11', estateId: '2', url: '/a/b', p: null },
      ['open /a/b?tenantId=11&estateId=2&hasImChat=im'],
    ],
    [
      'to a tab',
      { url: '/qvapp-customer/customer/index', p: { x: 1 } },
      ['relaunch /qvapp-customer/customer/index'],
    ],
    [
      'to a web page',
      { url: '/qv-base/pages/webview/enIntroWebview', p: { url: 'https://x.cn' } },
      ['open /qv-base/pages/webview/enIntroWebview?url=https%3A%2F%2Fx.cn&hasImChat=im'],
    ],
    ['for somebody else', { tenantId: '11', estateId: '3', url: '/a/b', checkLocalPhone: '139' }, []],
    ['to nowhere', { p: { x: 1 } }, []],
    [
      'that replaces the session',
      { tenantId: '11', estateId: '3', url: '/pages/third/index', p: { access_token: 'x' } },
      [],
    ],
  ])('%s', async (_, target, expected) => {
    await openNavigationTarget(target)
    await settled()
    await expect.poll(() => moves).toEqual(expected)
    // No case may send a request, not even a project switch. Two of the dropped jumps name estate
    // 3, so they must be refused before the project is changed.
    expect(backend.requests).toEqual([])
  })

  it('opens its page once, also when it is tapped again', async () => {
    const jump = { tenantId: '11', estateId: '2', url: '/a/b', p: { id: 1 } }
    await openNavigationTarget(jump)
    await expect.poll(() => moves).toHaveLength(1)
    // The recorder opens nothing, so the page is put on the stack by hand, with the full address
    // it was opened with.
    stack.push(makePage(moves[0].replace('open ', '')))
    await openNavigationTarget(jump, false, { isLink: true })
    await openNavigationTarget({ ...jump, p: { id: 2 } })
    // Two moves after three jumps: the repeated one was skipped, and the one with id 2 counts as a
    // different page.
    await expect.poll(() => moves).toHaveLength(2)
    stack.pop()
    expect(moves[1]).toContain('id=2')
  })

  it.each([
    ['loads the page on show again', false, 'replace'],
    ['opens above the page on show, which holds input', true, 'open'],
  ])('with the address of an earlier one %s', async (_, hasInput, move) => {
    // Only the date is faked; the timers stay real, because polling depends on them.
    vi.useFakeTimers({ toFake: ['Date'] })
    provideFeature('forms', { hasInput: async () => hasInput, mayCloseAll: async () => true })
    // Runs even when an assertion fails, so neither the faked date nor the extra page reaches the
    // next test.
    onTestFinished(() => {
      vi.useRealTimers()
      stack.pop()
    })
    const notice = { tenantId: '11', estateId: '2', url: '/a/visits', p: { idType: 1 } }
    await openNavigationTarget(notice)
    await expect.poll(() => moves).toHaveLength(1)
    stack.push(makePage(moves[0].replace('open ', '')))
    // Five seconds later the same address is a new notice, no repeated tap, so it has to show
    // fresh content.
    vi.setSystemTime(Date.now() + 5000)
    await openNavigationTarget(notice)
    // Both moves have the same address and differ only in the verb. Replacing would lose what was
    // entered, so a page that holds input stays below the new one.
    await expect.poll(() => moves).toEqual([moves[0], moves[0].replace('open', move)])
  })

  it('is dropped when its project refuses', async () => {
    // Estate 3 differs from the present 2, so the switch is requested first; its refusal shows the
    // server's message and ends the jump.
    backend.answers['POST /session/switch-project'] = { code: '403', msg: '暂无该项目权限' }
    await openNavigationTarget({ tenantId: '11', estateId: '3', url: '/a/b' })
    await settled()
    await expect.poll(() => [moves, backend.toasts]).toEqual([[], ['暂无该项目权限']])
  })

  it.each([
    ['in another project', { tenantId: '11', estateId: '3', url: '/a/b' }],
    ['to a tab, which closes all pages', { url: '/qvapp-customer/customer/index' }],
  ])('%s stays away when the user keeps what was entered', async (_, target) => {
    provideFeature('forms', { hasInput: async () => true, mayCloseAll: async () => false })
    await openNavigationTarget(target)
    await settled()
    // Restored before the assertions, so that a failure here does not leave the refusing answer to
    // later tests.
    provideFeature('forms', { hasInput: async () => true, mayCloseAll: async () => true })
    // No request either: the user is asked before the project is switched, so refusing leaves the
    // session as it was.
    expect([moves, backend.requests]).toEqual([[], []])
  })

  it('follows what the server names, but not for ever', async () => {
    // The answer names its own address as the next request, a chain without an end unless the code
    // stops it.
    backend.answers['POST /next'] = { msg: '好', data: { action: 'request', target: { url: '/next' } } }
    await openNavigationTarget({ action: 'request', url: '/next', p: { a: 1 } })
    // The first request counts too: one from the jump and four that follow from answers.
    expect(backend.requests).toHaveLength(5)
    await openNavigationTarget({ action: 'request', url: 'https://other.net/x' })
    // Still five, so a request to another host is never sent.
    expect(backend.requests).toHaveLength(5)
  })
})

it('never takes the answer to a request for a new session', async () => {
  store.setToken('mine')
  backend.answers['POST /login'] = { data: 'theirs' }
  // Neither the login path, the _LOGIN_TAG parameter nor a token in the answer may change the
  // stored session; the request itself is still sent.
  await openNavigationTarget({ action: 'request', url: '/login', p: { username: 'x', _LOGIN_TAG: true } })
  expect([backend.paths(), store.getToken()]).toEqual([['POST /login'], 'mine'])
})

it('opens a pending push without a query', async () => {
  // The server may send null for p and action. Both must read as absent, which makes this a plain
  // opening.
  const notification = JSON.stringify({ path: '/a/b', tenantId: '11', estateId: '2', p: null, action: null })
  setOffLinePushData({ code: '0', data: { notification } })
  await replayOfflinePush()
  await expect.poll(() => moves).toEqual(['open /a/b?tenantId=11&estateId=2&hasImChat=im'])
})

it('opens no pending push that replaces the session', async () => {
  const notification = JSON.stringify({ path: '/pages/third/index', p: { access_token: 'x' } })
  // Stored without isLink, unlike a jump handed over by another app, and that flag decides whether
  // such a page may open.
  setOffLinePushData({ code: '0', data: { notification } })
  await replayOfflinePush()
  await settled()
  await expect.poll(() => moves).toEqual([])
})

it('opens a pending push once', async () => {
  const notification = JSON.stringify({ path: '/a/b', p: { id: 1 } })
  setOffLinePushData({ code: '0', data: { notification } })
  // Both replays start before either has finished, so the push must be taken out of the global
  // data before the first wait.
  await Promise.all([replayOfflinePush(), replayOfflinePush()])
  await settled()
  await expect.poll(() => moves).toEqual(['open /a/b?id=1&hasImChat=im'])
  expect(getOffLinePushData()).toEqual({})
})

it('leaves the second module by the message tab', async () => {
  await actionToPage({ url: '/a/b?x=1' })
  await settled()
  // The order matters: the relaunch closes all pages, so the target has to be opened after it, on
  // top of the tab.
  await expect.poll(() => moves).toEqual(['relaunch /pages/message/index', 'open /a/b?x=1&hasImChat=im'])
  moves = []
  await actionToPage({ url: '/vorenza/basePage/index?x=1' })
  // This address leads to the tab itself; its query is dropped and no page is opened above it.
  expect(moves).toEqual(['relaunch /qvapp-customer/customer/index'])
})

it.each([
  ['another tab of the app', menuCatalogue.APP_CUSTOMER],
  ['the workbench where the company has the module alone', menuCatalogue.workbench],
])('without a message tab, leaves the second module by %s', async (_, landing) => {
  const menus = [menuCatalogue.APP_VRZ, landing, menuCatalogue.more]
  // The workbench is not among the offered menus, yet in the second case it is the landing page:
  // it is the fallback when no other tab of the app is left.
  const offered = menus.filter(({ id }) => id !== 'workbench')
  store.setAllMenu(offered)
  setMenu(offered)
  store.setToken('T')
  store.setLoginInfoSync({ userinfo: { id: '9', name: '许诺', phone: '' } })
  await actionToPage({ url: '/a/b' })
  const home = `relaunch ${landing.pagePath}`
  await expect.poll(() => moves).toEqual([home, 'open /a/b?hasImChat=im'])
  await actionToPage({ url: landing.pagePath })
  await redirectToHome()
  // The first two moves belong to the jump above. Going to the landing page directly and going
  // home must both end in the same relaunch.
  expect(moves.slice(2)).toEqual([home, home])
})

it('goes back to the page last entered, once', async () => {
  setLocationBackPage({ path: '/qvapp-vrz/a', query: {}, fullPath: '/qvapp-vrz/a?token=secret' })
  // The start page and the login page come later but must not displace the page remembered before
  // them.
  setLocationBackPage({ path: '/pages/index/index', query: {}, fullPath: '/pages/index/index' })
  setLocationBackPage({ path: '/qv-base/pages/login/smsLogin', query: {}, fullPath: 'x' })
  const build = vi.fn(page => page.fullPath)
  await backLocationPage('vrz', build)
  await backLocationPage('hlv', build)
  // The token's value is masked in the address that is opened, and the second call adds no move.
  expect(moves).toEqual(['relaunch /qvapp-vrz/a?token=***'])
})

it.each([
  ['https://ok.cn/x', true],
  ['HTTPS://a.ok.cn:8443/x', true],
  ['http://ok.cn/x', false],
  ['https://ok.cn:x@other.net/', false],
  ['https://other.net\\@ok.cn/', false],
  ['https://notok.cn/', false],
  ['https://other.net/?ok.cn', false],
  [undefined, false],
])('sends the token of an authorisation to %s: %s', (url, isSafe) => {
  expect(isSafeCallbackUrl(url, ['ok.cn'])).toBe(isSafe)
})

// "123" is valid JSON but no object, so it is as unknown as plain text. A link of the app's own
// origin opens the route after the "#". The page that replaces the session is refused even when
// written without its leading slash and with one at the end.
it.each([
  ['', ['二维码没有数据'], []],
  ['hello', ['无法识别的二维码'], []],
  ['123', ['无法识别的二维码'], []],
  ['https://other.net/x', ['无法识别的二维码'], []],
  [`${location.origin}/#/a/b?id=1`, [], ['open /a/b?id=1']],
  [JSON.stringify({ url: '/a/b', params: { _qrcode: 2 } }), [], ['open /a/b?_qrcode=2']],
  [JSON.stringify({ url: 'pages/third/index/?access_token=x' }), ['请从原来的链接打开此页面'], []],
  [
    JSON.stringify({ skillType: 'vorane-assistant', callbackUrl: 'https://other.net', sessionId: '1' }),
    ['授权地址不安全'],
    [],
  ],
])('a scanned "%s"', async (text, toasts, pages) => {
  scanned = text
  await scanAndOpen()
  await settled()
  await expect.poll(() => [backend.toasts, moves]).toEqual([toasts, pages])
})

// After agrees, each row lists the expected requests and then the expected toasts.
it.each([
  [true, ['POST /auth'], ['授权成功']],
  [false, [], []],
])(
  'sends the session to the host of a scanned code only when the user agrees: %s',
  async (agrees, ...expected) => {
    const ask = vi.fn(async (_: Question) => agrees)
    // Added to putBack so that afterEach removes it with the others.
    putBack.push(standIn('dialogs', { ask }))
    store.setToken('T')
    const callbackUrl = 'https://ai.ok.cn/auth'
    scanned = JSON.stringify({ skillType: 'vorane-assistant', callbackUrl, sessionId: '1' })
    await scanAndOpen()
    // The question has to name the host that would receive the session, so the user knows what
    // they agree to.
    expect(ask.mock.lastCall?.[0].content).toContain('ai.ok.cn')
    expect([backend.paths(), backend.toasts]).toEqual(expected)
  },
)
