/*
 * Feeds texts to getCustomerArguments as another app would and checks where each one ends: as a
 * page opened at once, as a jump kept for the login, or nowhere. The phone's app and page
 * functions are replaced, so the launch text lives in text and page changes are recorded in moves.
 * Kept jumps are read back from the global push data, and some tests replay them to see what the
 * login would open. Each test starts with a signed-in user in project 2 of tenant 11, and varies
 * from there.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { storage } from '@/platform/storage'
import { provideFeature } from './features'
import { getCustomerArguments, launcherShortcutArguments, provideHotTest } from './launchArguments'
import { replayOfflinePush } from './navigationTarget'
import './signOut.start'
import { useBackend } from './testing/backend'
import { getOffLinePushData, setOffLinePushData } from './utils/globalData'
import * as store from './utils/store'

let backend: ReturnType<typeof useBackend>
let text = ''
/** Another app hands over a text while this one runs. */
let tellOfText = () => {}
let isShown = true
let moves: string[]
let putBack: (() => void)[]

/**
 * Runs one launch under the fake clock. The 600 ms cover the 500 ms that processPath waits before
 * it opens a badge's page, and the clock must advance before done is awaited. The returned moves
 * accumulate within a test, so a second call that opens nothing still returns the first entry.
 */
const open = async (launchText: string, isHot: boolean) => {
  text = launchText
  provideHotTest(() => isHot)
  const done = getCustomerArguments()
  await vi.advanceTimersByTimeAsync(600)
  await done
  return moves
}
/**
 * Gives null when no jump is kept, so "nothing kept" can be asserted without touching the wrapper
 * around the notification.
 */
const pending = () => JSON.parse(getOffLinePushData().data?.notification ?? 'null')

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  storage.clear()
  setOffLinePushData({})
  // The first two answers are the lookups behind partner links. The user record only fails here;
  // tests that need a session that has run out replace the answer with status 401.
  backend = useBackend({
    'GET /customer/customer/b-id/to/vor-id': { data: '101' },
    'GET /ai-voice/customer/audios': { data: { audioIds: ['7', '8'] } },
    'GET /saas/v2/user/info': { code: '500' },
  })
  moves = []
  // Pushes to whatever array moves holds at the time, so a test may assign a new one halfway. The
  // ok answer makes the caller go on as after a successful page change.
  const move = (name: string) => async (url: string) => {
    moves.push(`${name} ${url}`)
    return { ok: true }
  }
  putBack = [
    standIn('app', {
      launchText: () => text,
      clearLaunchText: () => void (text = ''),
      // launchArguments registers its listener once per module load, so the function caught in the
      // first test serves all later ones. Resetting tellOfText between tests would leave them
      // without a listener.
      onNewIntent: (hear: () => void) => (tellOfText = hear),
      isAppShown: () => isShown,
    }),
    standIn('pages', { openPage: move('open'), relaunch: move('relaunch') }),
  ]
  store.setToken('T')
  // The user record counts towards being signed in: emptying it is enough to make isSignedIn
  // false, even with the token still stored.
  store.setLoginInfoSync({ userinfo: { id: '9', name: '', phone: '' } })
  store.setAccountSync('138')
  store.setEstateInfoSync({ id: '2', tenantId: '11' })
})
afterEach(() => {
  vi.useRealTimers()
  backend.end()
  putBack.forEach(put => put())
})

const jump = JSON.stringify({ path: '/a/b', p: { id: 1 } })

it('opens a jump at once in a running app, and keeps it for the login at a start', async () => {
  expect(await open(jump, true)).toEqual(['open /a/b?id=1'])
  // Still one entry, the one from the running app: the start opened nothing and kept the jump
  // instead.
  expect(await open(jump, false)).toHaveLength(1)
  expect(pending()).toEqual({ path: '/a/b', p: { id: 1 } })
  expect(text).toBe('')
})

it.each([
  ['a jump', jump, ['open /a/b?id=1']],
  [
    'a touched badge',
    'vorane://qv-base/pages/nfc/nfcTransfer?sn=A1',
    ['relaunch /qv-base/pages/nfc/nfcTransfer?sn=A1&source=nfc'],
  ],
  ['a partner’s link', 'third://hlvCustomerDetail?oppId=4', ['open /qvapp-customer/detail/index?id=101']],
])(
  'opens %s that comes while the app is on show, and otherwise leaves it to the next show',
  async (_, link, opened) => {
    // A launch without a text opens nothing but still registers the listener, so each case also
    // works when run alone.
    await open('', true)
    // Hidden comes first: the listener then returns before the text is read, so the link must
    // still be there. The last round leaves isShown true, as the other tests expect.
    for (const shown of [false, true]) {
      isShown = shown
      text = link
      tellOfText()
      await vi.advanceTimersByTimeAsync(600)
      expect([moves, text]).toEqual(shown ? [opened, ''] : [[], link])
    }
  },
)

it('opens a jump after the login when the session of the running app has run out', async () => {
  backend.answers['GET /saas/v2/user/info'] = { status: 401 }
  await open(jump, true)
  // The jump opens before the user record is asked for; the 401 then clears the token. Only the
  // first move is compared, since ending the session may move to other pages.
  expect([moves[0], store.getToken()]).toEqual(['open /a/b?id=1', ''])
  // The launch does not wait for the refresh of the user, so the jump may be kept only after open
  // has returned.
  await vi.waitFor(() => expect(pending()).toEqual({ path: '/a/b', p: { id: 1 } }))
})

it('lets another app sign its user in, at once or after the start', async () => {
  // This text also contains "third", so it goes through openThirdLink too. That finds no "://" and
  // hence no known host, which is why the page opens only once.
  const entry = JSON.stringify({ path: '/pages/third/index', p: { access_token: 'x' } })
  const page = 'open /pages/third/index?access_token=x'
  expect(await open(entry, true)).toEqual([page])
  await open(entry, false)
  // The jump was kept with isLink set, which lets the replay open a page that replaces the
  // session; a plain push to it is dropped.
  await replayOfflinePush()
  expect(moves).toEqual([page, `${page}&hasImChat=im`])
})

it('lets nobody outside send requests or open pages for somebody signed out', async () => {
  await open(JSON.stringify({ action: 'request', path: '/logout' }), true)
  expect(pending()).toBeNull()
  // In a running app getLaunchOptions ignores a JSON jump without a user, so it is not kept
  // either.
  store.setLoginInfoSync({})
  await open(jump, true)
  expect([moves, backend.requests]).toEqual([[], []])
  expect(pending()).toBeNull()
})

it('leaves the launcher shortcuts alone', async () => {
  // This shortcut ends in a comma and is no valid JSON, so it has to be recognised by its exact
  // text. It must stay unread, as the return comes before the text is cleared.
  await open(launcherShortcutArguments[1], true)
  expect([text, moves]).toEqual([launcherShortcutArguments[1], []])
})

it.each([
  ['hlv://cusDetail?type=cusDetail&estateId=2&tenantId=11&phone=138&oppId=4', { id: '101', type: 'third' }],
  ['hlv://cusDetail?type=cusDetail&estateId=2&tenantId=11&phone=138&oppId=4&isBack=1', { id: '101' }],
  ['hlv://cusDetail?type=cusDetail&estateId=2&tenantId=11&oppId=4', undefined],
  ['third://hlvRecordDetail?oppId=4', { id: '7,8', sourceTypeId: '7', sourceType: 1 }],
  ['third://hlvCustomerDetail?oppId=4', { id: '101' }],
  ['third://hlvCustomerList', { id: '' }],
  ['third://elsewhere?oppId=4', undefined],
])('reads %s', async (link, p) => {
  // A start keeps every jump instead of opening it, which makes the parsed parameters visible in
  // pending. With audio ids 7 and 8, for example, the record link gives id "7,8" and sourceTypeId
  // "7". Links without a phone or with an unknown host stop before anything is kept.
  await open(link, false)
  expect(pending()?.p).toEqual(p)
})

it.each([
  [
    'hlv://cusDetail?type=cusDetail&estateId=2&tenantId=11&phone=138&oppId=4',
    'open /qvapp-customer/detail/index?tenantId=11&estateId=2&type=third&id=101&hasImChat=im',
  ],
  [
    'third://hlvRecordDetail?oppId=4',
    'open /pages/voice-detail/index?id=7%2C8&sourceTypeId=7&sourceType=1&hasImChat=im',
  ],
])('opens %s after the login when nobody was signed in, or no longer', async (link, page) => {
  // A copy, because the loop overwrites the answers with 401 and needs the originals back in each
  // round.
  const lookups = { ...backend.answers }
  for (const token of ['', 'ended']) {
    store.setToken(token)
    for (const path in lookups) backend.answers[path] = { status: 401 }
    // Unlike a JSON jump, a partner's link is kept for the login even when the app is already
    // running.
    await open(link, true)
    expect(store.getToken()).toBe('')
    // A replay before the login must not use up the link, or the second replay below would have
    // nothing to open.
    await replayOfflinePush()
    // Drops the moves made while signed out, and in the second round also the page opened in the
    // first.
    moves = []

    Object.assign(backend.answers, lookups)
    store.setToken('T')
    // The customer link names project 2 of tenant 11, so the login has to end in that project for
    // the page to open without a switch.
    store.setEstateInfoSync({ id: '2', tenantId: '11' })
    await replayOfflinePush()
    await vi.waitFor(() => expect(moves).toEqual([page]))
  }
})

it('opens the page of a touched badge, unless it is open or a login is under way', async () => {
  const link = 'vorane://qv-base/pages/nfc/nfcTransfer?sn=A%201'
  const page = '/qv-base/pages/nfc/nfcTransfer?sn=A%201&source=nfc'
  expect(await open(link, true)).toEqual([`relaunch ${page}`])
  expect(JSON.parse(store.getNfcFirstPage())).toEqual({ url: page })
  // Without sn, processPath stops before its timer, so the count stays at the one page opened
  // above.
  expect(await open('vorane://qv-base/pages/nfc/nfcTransfer', true)).toHaveLength(1)
})

it('keeps the page when a badge touches the phone and the user goes on with what was entered there', async () => {
  provideFeature('forms', { hasInput: async () => true, mayCloseAll: async () => false })
  expect(await open('vorane://qv-base/pages/nfc/nfcTransfer?sn=A1', true)).toEqual([])
  // Features outlive a test, so the permissive answer is put back for whatever runs next.
  provideFeature('forms', { hasInput: async () => true, mayCloseAll: async () => true })
  // The address is stored only inside the step that closingAll runs after consent, so a refusal
  // leaves no page behind for later.
  expect(store.getNfcFirstPage()).toBe('{}')
})
