import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { whenQuiet } from '@/platform/app'
import { events } from '@/platform/events'
import { standIn } from '@/platform/phone'
import * as appOnePages from './appOnePages'
import { provideFeature } from './features'
import { storage } from '@/platform/storage'
import { getEstateRole } from './http/interfaces/project'
import { loginNext } from './loginFlow'
import { openTarget } from './navigationTarget'
import { storedFirstTab } from './resume'
import { enterProject, firstTabIsThere, upUserInfo } from './session'
import { useBackend, type Answers, type SentRequest } from './testing/backend'
import { getActiveTabId, setOffLinePushData } from './utils/globalData'
import { getTabMenus, setTabMenus } from './utils/gutils'
import * as store from './utils/store'

/**
 * The changes replace whole parts, not single fields: `userinfo: { id: '9', forceChangePwd: 1 }`
 * also drops the name and the phone.
 */
const user = (changes: object = {}) => ({
  userinfo: { id: '9', name: '许诺', phone: '13800000001' },
  tenant: { id: '11', name: '云栖' },
  role: { roleCode: 'consultant' },
  ...changes,
})
/**
 * `enable` comes as a number or a string, and `isEnabled` compares it as text, so 1 and '1' both
 * count as enabled.
 */
const estate = (estateId: string, enable: number | string = 1) => ({ estateId, estateName: estateId, enable })
/**
 * Takes one tuple for each tenant, its id first and its projects after it. Their order is the
 * order in which the flow tries them, apart from the current tenant, which goes first.
 */
const groups = (...list: [string, ...ReturnType<typeof estate>[]][]) => ({
  data: list.map(([tenantId, ...estateList]) => ({ tenantId, estateList })),
})
/**
 * The tenant that owns each project. An id that is not listed, such as '9' or '1x', belongs to no
 * tenant, so a switch to it is refused with 403.
 */
const places: Record<string, string> = { '1': '11', '2': '11', '3': '12' }

let backend: ReturnType<typeof useBackend>
let moves: string[]
let putPages: () => void

/**
 * Enough of a server for the whole flow to succeed. The given answers are spread last, so they win
 * over the defaults with the same key.
 */
function start(answers: Answers = {}) {
  // The tenant that the server is in. A switch assigns it, and from then on the user info names
  // the new tenant and only that tenant's projects open.
  let tenantId = '11'
  backend = useBackend({
    'GET /saas/v2/user/info': () => ({ data: user({ tenant: { id: tenantId, name: tenantId } }) }),
    'GET /saas/v2/tenant/estate/list': groups(['11', estate('1', 0), estate('2')], ['12', estate('3', '1')]),
    'POST /session/switch-tenant': ({ data }: SentRequest) => ({ data: { id: (tenantId = data.tenantId) } }),
    'POST /session/switch-project': ({ data }: SentRequest) =>
      places[data.projectId] === tenantId
        ? { data: { id: data.projectId, name: data.projectId, tenantId } }
        : { code: '403', msg: '暂无该项目权限' },
    'GET /saas/v2/user/estate/info': { data: { estateRole: { roleCode: 'consultant', roleName: '顾问' } } },
    'GET /saas/v2/estate/app/list': { data: [{ code: 'workbench', name: '工作台' }] },
    'GET /saas/app-user-nav-cfg': { data: { appSortCfgs: [] } },
    ...answers,
  })
}

// With a token in a cleared store the user is signed in, but has no project yet. Groups that need
// one store it in their own `beforeEach`, which runs after this one.
beforeEach(() => {
  storage.clear()
  events.off('appEvents.applicationSwitchEstate')
  store.setToken('T')
  moves = []
  // Records a call as "open /a/b" and reports success. It looks up `moves` at the call, so a test
  // may assign a new array halfway.
  const move = (name: string) => async (url: string) => {
    moves.push(`${name} ${url}`)
    return { ok: true, page: {} }
  }
  // `standIn` hands back the function that takes the replacement away again; `afterEach` calls it.
  putPages = standIn('pages', {
    openPage: move('open'),
    replacePage: move('replace'),
    relaunch: move('relaunch'),
  })
})
afterEach(() => {
  backend.end()
  putPages()
})

/**
 * Undefined when the flow returns nothing, which `resumeSession` treats as a start without an
 * answer.
 */
const outcome = async (session: ReturnType<typeof upUserInfo>) => (await session)?.customData.returnEnum

describe('the flow after a login', () => {
  // Project 1 is disabled, so the list of tenant 11 shrinks to project 2, which the server
  // accepts.
  it('takes the first enabled project and opens the first tab', async () => {
    start()
    expect(await outcome(loginNext('13800000001'))).toBe(999)
    expect(store.getEstateInfoSync().id).toBe('2')
    expect(store.getMoreCountSync()).toEqual([{ token: 'T', phone: '13800000001' }])
    expect(getTabMenus().map(({ id }) => id)).toEqual(['workbench', 'more'])
    // The page change is not part of the awaited promise, so the test polls for it.
    await vi.waitFor(() => expect(moves).toEqual(['relaunch /pages/workbench/index']))
    expect(backend.isLoading()).toBe(false)
  })

  // `noAccessType` returns 2 for a role object without a `roleCode`, but lets null pass. The row
  // "no role" below covers the other half with `role: {}`.
  it('lets in those whose only role is in a project', async () => {
    start({ 'GET /saas/v2/user/info': { data: user({ role: null }) } })
    expect(await outcome(upUserInfo())).toBe(999)
  })

  it('never ends on the panel of the other applications', async () => {
    start({ 'GET /saas/v2/estate/app/list': { data: [{ code: 'APP_VRZ' }] } })
    await upUserInfo()
    await firstTabIsThere()
    expect(moves).toEqual(['relaunch /pages/workbench/index'])
    // Worked out from the menus and tab ids that the flow has just stored. It would be undefined
    // if the start had a target, such as a badge page.
    expect(await storedFirstTab(), 'the next start, also without a network').toBe('/pages/workbench/index')
  })

  it('asks once more for the applications when they fail to load', async () => {
    // Each request takes one reply from the front: first the 502, then the list. There is none for
    // a third request.
    const replies = [{ code: '502' }, { data: [{ code: 'workbench' }, { code: 'APP_MESSAGE' }] }]
    start({ 'GET /saas/v2/estate/app/list': () => replies.shift()! })
    // Starts from empty tabs, so that the three expected below can come from nothing but this
    // flow.
    setTabMenus([])
    await upUserInfo()
    await vi.waitFor(() =>
      expect(getTabMenus().map(({ id }) => id)).toEqual(['workbench', 'message', 'more']),
    )
    // The list came at the second attempt, yet the first tab was opened once and is the active
    // one.
    expect([moves, getActiveTabId()]).toEqual([['relaunch /pages/workbench/index'], 'workbench'])
  })

  it('keeps everything else waiting until the first tab is there', async () => {
    // Long enough for an idle moment between two requests.
    start({ 'GET /saas/v2/estate/app/list': () => new Promise(done => setTimeout(() => done({}), 300)) })
    // Not awaited yet, as the point is what has happened by the time `whenQuiet` resolves: the
    // first tab must have opened, although the applications take 300 ms.
    const login = loginNext('13800000001')
    await whenQuiet()
    expect(moves).toHaveLength(1)
    await login
  })

  it('leads on to the page that says why nobody gets in', async () => {
    // The only project is disabled, which leaves no group to try, and `chooseProject` returns "".
    // With `upUserInfo` alone the same case moves to no page, as the row "no project" below shows.
    start({ 'GET /saas/v2/tenant/estate/list': groups(['11', estate('1', 0)]) })
    expect(await outcome(loginNext('13800000005'))).toBe(-1)
    expect(moves).toEqual(['relaunch /pages/index/index'])
  })

  // Holds back the role until the request for the menus has been seen. If the flow waited for the
  // role first, that request would not come and the wait would fail.
  it('asks for the menus of the project that has opened while the user’s role is on its way', async () => {
    let sendRole!: () => void
    const role = new Promise<void>(done => (sendRole = done))
    start({
      'GET /saas/v2/tenant/estate/list': groups(['11', estate('9'), estate('2')]),
      'GET /saas/v2/user/estate/info': () => role.then(() => ({})),
    })
    const session = upUserInfo()
    const menus = () => backend.requests.filter(({ path }) => path.startsWith('/saas/v2/estate/app/list'))
    // `finally` sends the role even when the wait fails, so the flow is not left hanging.
    await vi.waitFor(() => expect(menus()).toHaveLength(1)).finally(sendRole)
    await session
    // Project 9 is tried first and refused, so no menus may be asked for it. The single entry also
    // shows that they are not asked for again once the role is there.
    expect(menus().map(({ data }) => data)).toEqual([{ estateId: '2' }])
  })

  it('goes on to the next tenant when no project of the current one opens', async () => {
    // Tenant 12 is listed first, but the user info names 11 as the current one, so project 9 is
    // tried before the tenant changes.
    start({ 'GET /saas/v2/tenant/estate/list': groups(['12', estate('3')], ['11', estate('9')]) })
    expect(await outcome(upUserInfo())).toBe(999)
    expect(store.getEstateInfoSync()).toMatchObject({ id: '3', tenantId: '12' })
    const switches = backend.requests
      .filter(({ path }) => path.startsWith('/session'))
      .map(({ data }) => data)
    // 9 is refused, then tenant 12 is entered, then 3 opens. The order matters, because the server
    // accepts 3 only after it has moved to tenant 12.
    expect(switches).toEqual([{ projectId: '9' }, { tenantId: '12' }, { projectId: '3' }])
  })

  it('opens what came while the first tab was loading after it, as it closes all other pages', async () => {
    start()
    const notification = JSON.stringify({ path: '/a/b' })
    const put = standIn('pages', {
      relaunch: async (url: string) => {
        setOffLinePushData({ code: '0', data: { notification } })
        // `push` returns the new length, so this records the address and reports success in one
        // step.
        return { ok: moves.push(url) > 0 }
      },
    })
    await upUserInfo()
    const expected = ['/pages/workbench/index', 'open /a/b?hasImChat=im']
    await vi.waitFor(() => expect(moves).toEqual(expected))
    put()
  })

  it('opens the first tab all the same when a badge has named a page that does not exist', async () => {
    start()
    // The badge page is tried first. Its relaunch reports `ok: false`, and the flow must then fall
    // back to the first tab.
    store.setNfcFirstPage({ url: '/qv-base/pages/nfc/gone?sn=1' })
    const put = standIn('pages', {
      relaunch: async (url: string) => {
        moves.push(url)
        return { ok: !url.includes('gone') }
      },
    })
    await upUserInfo()
    await vi.waitFor(() => expect(moves).toEqual(['/qv-base/pages/nfc/gone?sn=1', '/pages/workbench/index']))
    // The failed target must be forgotten, or the next start would find its address again and
    // `storedFirstTab` would return nothing.
    expect(store.getNfcFirstPage()).toBe('{}')
    put()
  })

  it('keeps the stored project as long as it is enabled', async () => {
    start({ 'GET /saas/v2/tenant/estate/list': groups(['11', estate('1'), estate('2')]) })
    store.setEstateInfoSync({ id: '2', tenantId: '11' })
    await upUserInfo()
    // `find` gives the first switch sent. Project 1 is enabled too and stands earlier in the list,
    // so it would be the one if the stored id were ignored.
    expect(backend.requests.find(({ path }) => path === '/session/switch-project')?.data).toEqual({
      projectId: '2',
    })
  })

  // The columns are the title, the stored project, the projects that give no answer, the outcome
  // and the project stored at the end. In the first row project 1 would open, but `chooseProject`
  // throws before it tries another. In the last row it throws after the loop, so the outcome is
  // undefined and not the -1 of "no project".
  it.each([
    ['does not open another project when the user’s own gets no answer', '2', ['2'], undefined, '2'],
    ['goes on to the next project when the user has not worked in one yet', undefined, ['1'], 999, '2'],
    [
      'does not say that there is no project when none has answered',
      undefined,
      ['1', '2'],
      undefined,
      undefined,
    ],
  ])('%s', async (_, stored, silent, expected, project) => {
    // An `Error` in place of an answer stands for a request that got none, unlike a code such as
    // 403, which is a refusal.
    start({
      'GET /saas/v2/tenant/estate/list': groups(['11', estate('1'), estate('2')]),
      'POST /session/switch-project': ({ data }: SentRequest) =>
        silent.includes(data.projectId)
          ? new Error('offline')
          : { data: { id: data.projectId, tenantId: '11' } },
    })
    if (stored) store.setEstateInfoSync({ id: stored, tenantId: '11' })
    expect(await outcome(upUserInfo())).toBe(expected)
    expect(store.getEstateInfoSync().id).toBe(project)
  })

  // The columns are the title, the changed answers, the outcome, the page moves and the toasts.
  it.each<[string, Answers, number, string[], string[]]>([
    ['no user', { 'GET /saas/v2/user/info': { code: '500', msg: '忙' } }, 1, [], ['忙']],
    [
      'no project',
      { 'GET /saas/v2/tenant/estate/list': groups(['11', estate('1', 0)]) },
      -1,
      [],
      ['暂无可访问项目'],
    ],
    [
      'a demanded password change',
      { 'GET /saas/v2/user/info': { data: user({ userinfo: { id: '9', forceChangePwd: 1 } }) } },
      2,
      ['replace /qv-base/pages/login/forceResetPwd'],
      [],
    ],
    [
      'no role',
      { 'GET /saas/v2/user/info': { data: user({ role: {} }) } },
      2,
      ['open /qv-base/pages/noAuth/noAuth?type=2'],
      [],
    ],
  ])('ends early with %s', async (_, answers, expected, pages, toasts) => {
    start(answers)
    expect(await outcome(upUserInfo())).toBe(expected)
    // The loading cover must be gone on each of these early ways out, or the user could not go on.
    expect([moves, backend.toasts, backend.isLoading()]).toEqual([pages, toasts, false])
  })
})

// The campaign is the same in both rows; only the page on top differs. Its page may replace the
// first tab, but not a form that the user has opened meanwhile.
it.each([
  ['shows the campaign on the first tab after a start', 'pages/workbench/index', 1],
  ['closes no page that was opened while the session was being rebuilt', 'qvapp-customer/customer/create', 0],
])('%s', async (_, route, splashes) => {
  // From one second ago to one minute ahead, so the campaign is running during the test.
  const [startTime, endTime] = [Date.now() - 1000, Date.now() + 60_000]
  start({ 'GET /ai-voice/audio-motivate/detail': { data: { status: 1, startTime, endTime } } })
  store.setEstateInfoSync({ id: '2', tenantId: '11' })
  const onTop = vi.spyOn(appOnePages, 'topRoute').mockReturnValue(route)
  await upUserInfo(true, { shownTab: '/pages/workbench/index' })
  // `upUserInfo` may resolve before the campaign page has been dealt with, so an expectation
  // without this wait could count too early.
  await firstTabIsThere()
  // Restored before the expectation, so that a failure does not leave the fixed route to later
  // tests.
  onTop.mockRestore()
  expect(moves.filter(move => move.includes('/pages/activity/appIndex'))).toHaveLength(splashes)
})

// The shown tab is the message page, but the server now offers only the workbench. Whether the
// flow may relaunch depends on the page on top. A row with one route keeps it throughout, since
// `after` falls back to `before`.
it.each([
  ['opens the new first one', ['pages/message/index'], ['relaunch /pages/workbench/index']],
  ['closes no page that was opened meanwhile', ['qvapp-customer/customer/create'], []],
  [
    'closes no page that is opened while the campaign is asked for',
    ['pages/message/index', 'qvapp-customer/customer/create'],
    [],
  ],
])('when the tabs have changed since the last start, %s', async (_, [before, after = before], expected) => {
  const onTop = vi.spyOn(appOnePages, 'topRoute').mockReturnValue(before)
  // The test decides when the campaign is answered. The page on top changes before that, so a
  // route read earlier would be out of date.
  let sendCampaign!: () => void
  const campaign = new Promise<void>(done => (sendCampaign = done))
  start({ 'GET /ai-voice/audio-motivate/detail': () => campaign.then(() => ({})) })
  store.setEstateInfoSync({ id: '2', tenantId: '11' })
  await upUserInfo(true, { shownTab: '/pages/message/index' })
  onTop.mockReturnValue(after)
  sendCampaign()
  await firstTabIsThere()
  onTop.mockRestore()
  expect(moves).toEqual(expected)
})

describe('the refresh of a running session', () => {
  beforeEach(() => store.setEstateInfoSync({ id: '2', tenantId: '11' }))

  // Two requests times two moments. A full start succeeds first, so there are tabs and menus to
  // lose when one of the requests then fails.
  it.each([
    ['GET /saas/v2/estate/app/list', 'refresh'],
    ['GET /saas/app-user-nav-cfg', 'refresh'],
    ['GET /saas/v2/estate/app/list', 'start'],
    ['GET /saas/app-user-nav-cfg', 'start'],
  ])('keeps the tabs and the pages when "%s" fails at a %s', async (failing, moment) => {
    const apps = ['workbench', 'APP_CUSTOMER', 'APP_MESSAGE'].map(code => ({ code, name: code }))
    start({
      'GET /saas/v2/estate/app/list': { data: apps },
      'GET /saas/app-user-nav-cfg': { data: { appSortCfgs: [{ code: 'workbench', sort: 0 }] } },
    })
    await upUserInfo()
    await firstTabIsThere()
    const before = [getTabMenus(), store.getAllMenu(), store.getSelfMenuIds()]
    // Forgets the moves of the first start, so that the empty list below speaks for the second run
    // alone.
    moves = []
    // Answers are looked up when a request comes, so this affects only the run that follows.
    backend.answers[failing] = { code: '500', msg: '忙' }
    const session =
      moment === 'start' ? upUserInfo(true, { shownTab: '/pages/workbench/index' }) : upUserInfo(false)
    expect(await outcome(session)).toBe(3)
    await firstTabIsThere()
    expect([getTabMenus(), store.getAllMenu(), store.getSelfMenuIds()]).toEqual(before)
    // A failure at a start is told to the user, while one during a refresh stays silent.
    expect([moves, backend.toasts]).toEqual([[], moment === 'start' ? ['忙'] : []])
  })

  it('takes over a role that was changed since the start', async () => {
    start()
    await upUserInfo()
    const estateRole = { roleCode: 'salerAdmin', roleName: '销售经理' }
    backend.answers['GET /saas/v2/user/estate/info'] = { data: { estateRole } }
    await upUserInfo(false)
    expect(store.getRoleInfoSync()).toEqual({ estateRole })
  })

  it('drops an answer that comes after signing out', async () => {
    start({
      'GET /saas/v2/user/info': async () => {
        // Signs out while the request is under way. Storing the late answer would bring back the
        // user who has just left.
        store.clearStorage()
        return { data: user() }
      },
    })
    await upUserInfo(false)
    expect(store.getLoginInfoSync()).toEqual({})
  })

  it('drops an answer of the tenant before, and the roles of the project before', async () => {
    start({
      'GET /saas/v2/user/info': async () => {
        // The session moves to tenant 12 before the answer for tenant 11 arrives, so that answer
        // no longer fits the store.
        store.setLoginInfoSync({ tenant: { id: '12', name: '远山' } })
        return { data: user() }
      },
      'GET /saas/v2/user/estate/info': async () => {
        store.setEstateInfoSync({ id: '3', tenantId: '12' })
        return { data: { estateRole: { roleCode: 'manager' } } }
      },
    })
    await upUserInfo(false)
    // Called directly with the old project: by the time its roles arrive, the store holds project
    // 3.
    await getEstateRole({ estateId: '2' })
    expect([store.getLoginInfoSync().tenant?.id, store.getRoleInfoSync()]).toEqual(['12', {}])
  })
})

describe('a switch of tenant and project', () => {
  beforeEach(() => store.setEstateInfoSync({ id: '2', tenantId: '11' }))

  it('takes turns and compares when its turn has come', async () => {
    start()
    const there = { tenantId: '12', estateId: '3' }
    // Both calls start while the store still holds project 2. The second must compare after the
    // first has ended; it then finds itself there and returns true without a request.
    expect(await Promise.all([enterProject(there), enterProject(there)])).toEqual([true, true])
    expect(backend.paths().filter(path => path.includes('switch-project'))).toHaveLength(1)
  })

  it('waits for the running review, and stays when that could not be sent', async () => {
    start()
    // Refuses once and agrees from then on, so the same switch is first held back and then carried
    // out.
    const sendRunning = vi.fn().mockResolvedValueOnce(false).mockResolvedValue(true)
    provideFeature('reviews', { sendRunning })
    const there = { tenantId: '12', estateId: '3' }
    expect([await enterProject(there), store.getEstateInfoSync().id]).toEqual([false, '2'])
    expect([await enterProject(there), store.getEstateInfoSync().id]).toEqual([true, '3'])
  })

  it('goes back to the old tenant when the project refuses', async () => {
    start()
    // Project 1 belongs to tenant 11, so the server enters tenant 12 and then answers 403.
    expect(await enterProject({ tenantId: '12', estateId: '1' })).toBe(false)
    const switches = backend.requests
      .filter(({ path }) => path.startsWith('/session'))
      .map(({ data }) => data)
    // The way back needs both steps, as a change of tenant closes the project on the server:
    // tenant 11 first, then project 2.
    expect(switches).toEqual([{ tenantId: '12' }, { projectId: '1' }, { tenantId: '11' }, { projectId: '2' }])
    expect(store.getEstateInfoSync().id).toBe('2')
  })

  it.each([
    ['a project of the same tenant', { tenantId: '11', estateId: '1' }, false, []],
    ['another tenant', { tenantId: '12', estateId: '3' }, false, []],
    [
      'a project, and nothing answers any more',
      { tenantId: '11', estateId: '1' },
      true,
      ['relaunch /pages/index/index'],
    ],
  ])('does not stay in %s when only the answer was lost', async (_, place, isCutOff, pages) => {
    // What the server really holds, as against what the app was told. The first change is carried
    // out but its answer is lost; later ones are answered, unless the row cuts the line for good.
    const server = { tenant: '11', project: '2' }
    let isLost = false
    const change = (to: Partial<typeof server>) => {
      // Stands before the assignment, so a change sent after the line is cut does not reach the
      // server.
      if (isLost && isCutOff) return new Error('offline')
      Object.assign(server, to)
      if (isLost) return { data: { id: to.project ?? to.tenant, tenantId: server.tenant } }
      isLost = true
      return new Error('offline')
    }
    start({
      'POST /session/switch-tenant': ({ data }: SentRequest) =>
        change({ tenant: data.tenantId, project: '' }),
      'POST /session/switch-project': ({ data }: SentRequest) => change({ project: data.projectId }),
    })
    expect(await enterProject(place)).toBe(false)
    expect(moves).toEqual(pages)
    // Left out for the row that is cut off: there the server stays in project 1, and the app can
    // only leave for the index page.
    if (!isCutOff) expect(server).toEqual({ tenant: '11', project: '2' })
    expect(store.getEstateInfoSync().id).toBe('2')
  })

  it('lets nobody go on in the old pages from the question about unsaved input to its end', async () => {
    const covered: [string, boolean][] = []
    // Notes whether the cover was up at that step. It returns true, so it also serves as the
    // consent that the two features are asked for.
    const note = (step: string) => covered.push([step, backend.isLoading()]) > 0
    provideFeature('forms', { hasInput: async () => false, mayCloseAll: async () => note('question') })
    provideFeature('reviews', { sendRunning: async () => note('review') })
    start({
      'POST /session/switch-project': () => (note('switch'), { data: { id: '1', tenantId: '11' } }),
      'GET /saas/v2/user/info': () => (note('session'), { data: user() }),
    })
    await enterProject({ tenantId: '11', estateId: '1' })
    note('end')
    // The order counts as well: consent comes before the review is sent, and both before the
    // server moves.
    expect(covered).toEqual([
      ['question', true],
      ['review', true],
      ['switch', true],
      ['session', true],
      ['end', false],
    ])
  })

  // The campaign spans the present, so it would show at a plain start. Here the jump takes
  // precedence, and its address gains the tenant and the project.
  it.each<[string, Answers, string[]]>([
    [
      'opens a jump above the first tab, and no campaign that would close it',
      { 'GET /ai-voice/audio-motivate/detail': { data: { status: 1, startTime: 1, endTime: 9e12 } } },
      ['relaunch /pages/workbench/index', 'open /a/b?tenantId=11&estateId=1'],
    ],
    [
      'opens no jump above the page that denies access',
      { 'GET /saas/v2/user/info': { data: user({ role: {} }) } },
      ['open /qv-base/pages/noAuth/noAuth?type=2'],
    ],
  ])('%s', async (_, answers, expected) => {
    start(answers)
    await openTarget({ tenantId: '11', estateId: '1', url: '/a/b' }, false)
    expect(moves).toEqual(expected)
  })

  // The second row is the harder one. Project 2 is still open when its push is tapped, so
  // comparing at once would find nothing to do, and the first push would then carry the session
  // off to project 3.
  it.each([
    ['another project', '1', ['11', '1']],
    ['the project that the first one is about to leave', '2', ['11', '2']],
  ])('opens the last of two pushes tapped quickly, which is for %s', async (_, estateId, place) => {
    start({
      'GET /saas/v2/tenant/estate/list': groups(['11', estate('1'), estate('2')], ['12', estate('3')]),
    })
    await Promise.all([
      openTarget({ tenantId: '12', estateId: '3', url: '/first' }, false),
      openTarget({ tenantId: '11', estateId, url: '/last' }, false),
    ])
    const { tenantId, id } = store.getEstateInfoSync()
    expect([tenantId, id]).toEqual(place)
    expect(moves.filter(move => move.startsWith('open'))).toEqual([
      `open /last?tenantId=11&estateId=${estateId}`,
    ])
    // No relaunch may follow, since it would close the page that the push has opened.
    expect(moves.at(-1)).toContain('/last')
  })

  // The switch to tenant 12 succeeds, but the user info fails. `switchTenantChecked` then returns
  // code '-1' instead of nothing, and that tells `changePlace` to go back. Project 3 is not
  // requested at all.
  it('goes back as well when the new tenant opens but does not say who works there', async () => {
    let tenant = '11'
    start({
      'POST /session/switch-tenant': ({ data }: SentRequest) => ({ data: { id: (tenant = data.tenantId) } }),
      'GET /saas/v2/user/info': () => (tenant === '12' ? new Error('offline') : { data: user() }),
    })
    expect(await enterProject({ tenantId: '12', estateId: '3' })).toBe(false)
    expect([tenant, store.getEstateInfoSync().id]).toEqual(['11', '2'])
  })

  it('stays in the project that has opened when its roles do not come, and asks for them again', async () => {
    start({ 'GET /saas/v2/user/estate/info': new Error('offline') })
    store.setRoleInfoSync({ estateRole: { roleCode: 'manager', roleName: '经理' } })
    // Tenant 12 is not the one that the user info names, so the stored project 3 is passed over
    // and project 2 opens.
    store.setEstateInfoSync({ id: '3', tenantId: '12' })
    await upUserInfo()
    // The manager role belonged to the project before. It must go even though no new role has
    // come, or it would apply in project 2.
    expect([store.getEstateInfoSync().id, store.getRoleInfoSync()]).toEqual(['2', {}])
    expect(backend.paths().filter(path => path.includes('switch-project'))).toHaveLength(1)
    backend.answers['GET /saas/v2/user/estate/info'] = { data: { estateRole: { roleCode: 'consultant' } } }
    await upUserInfo(false)
    expect(store.getRoleInfoSync()).toEqual({ estateRole: { roleCode: 'consultant' } })
  })

  it('goes on in the other project with its own tabs, opened once', async () => {
    start()
    // A tab id that the new project does not have. It must not survive the switch.
    store.setSelfMenuIds(['gone'])
    expect(await enterProject({ tenantId: '12', estateId: '3' })).toBe(true)
    expect(store.getEstateInfoSync()).toMatchObject({ id: '3', tenantId: '12' })
    expect(store.getSelfMenuIds()).toEqual(['workbench'])
    // The flow that rebuilds the session after the switch must not open the project a second time.
    expect(backend.paths().filter(path => path.includes('switch-project'))).toHaveLength(1)
    await vi.waitFor(() => expect(moves).toEqual(['relaunch /pages/workbench/index']))
  })

  // The last row differs from a refusal: project 1 did open, so it stays stored, and the user is
  // led to the index page instead of back to project 2.
  it.each([
    ['the project is open already', { tenantId: '11', estateId: '2' }, {}, true, [], '2'],
    ['the project refuses', { tenantId: '11', estateId: '1x' }, {}, false, [], '2'],
    [
      'the session behind it does not build',
      { tenantId: '11', estateId: '1' },
      { 'GET /saas/v2/user/info': new Error('offline') },
      false,
      ['relaunch /pages/index/index'],
      '1',
    ],
  ])('when %s', async (_, place, answers, expected, pages, project) => {
    start(answers as Answers)
    expect(await enterProject(place)).toBe(expected)
    await vi.waitFor(() => expect(moves).toEqual(pages))
    expect([store.getEstateInfoSync().id, backend.isLoading()]).toEqual([project, false])
  })
})
