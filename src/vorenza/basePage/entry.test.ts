/*
 * Drives the entry of the module against a fake backend and checks the state it ends in, the pages
 * it opens and the toasts it shows. Three answers make up the sign-in: third-login names the
 * tenant and the user, change-tenant lists the roles, and role-project brings the session. Tests
 * replace the answers that decide their case before they call `start()`. Storage, backend and page
 * moves are set up anew each time, since a saved session would change the outcome of the next
 * test.
 */
import { afterEach, beforeEach, expect, it, onTestFinished } from 'vitest'
import { loadRoutes, pageUrl, splitUrl } from '@/platform/pages'
import { makePage, stack } from '@/platform/pages/stack'
import { PhoneError, standIn } from '@/platform/phone'
import { storage } from '@/platform/storage'
import { useBackend } from '@/qv-base/testing/backend'
import { subAppRoutes } from '../qv-base/utils/routes'
import { getAuthConfig, saveAuthConfig, type SessionUser, subAppStorageKeys } from '../qv-base/utils/storage'
import { createEntry, readEntryQuery } from './entry'

/**
 * The tenant is text here, as in an address, while third-login answers with the number 51.
 */
const query = { sourceType: 'message', tenantId: '51', estateId: '1', phone: '13800000001' }
/**
 * `more` is spread last, so a row can replace the id, code or type. The "&" in the name shows that
 * it is encoded in an address: `A%26B`.
 */
const role = (estateIds: string[], more = {}) => ({
  rid: 'r',
  roleCode: 'ZYGW',
  roleName: 'A&B',
  roleType: 'project',
  estateList: estateIds.map(estateId => ({ estateId })),
  ...more,
})
const session = { menu: [{ pagePath: '/vorenza/qv-base/pages/mine/index', visible: true }] }
const choice = '/vorenza/qv-base/pages/estateChoose'

let backend: ReturnType<typeof useBackend>
let restore: () => void
let opened: string[]
beforeEach(async () => {
  await loadRoutes()
  storage.clear()
  opened = []
  // Each kind of move ends up in the same list, so the tests see which page was opened but not by
  // which method.
  const move = async (url: string) => (opened.push(url), { ok: true })
  restore = standIn('pages', { openPage: move, relaunch: move, switchTab: move })
  backend = useBackend({
    'POST /auth//v6/third-login': { data: [{ tenantId: 51, userId: 'u' }] },
    'POST /auth/v6/role-project': { code: 0, data: session },
  })
})
afterEach(() => {
  restore()
  backend.end()
})

// The columns are the title, the roles held, additions to the query, the final state, the opened
// pages and the toasts. The query asks for project 1, so a user whose role covers only project 2
// is sent to the choice of projects, and `/page` is not opened.
it.each([
  ['the first tab', [role(['1'])], {}, 'handedOver', [session.menu[0].pagePath], []],
  ['the page asked for', [role(['1'])], { redirect: '/page' }, 'handedOver', ['/page'], []],
  ['no role', [], {}, 'denied', [], ['当前租户没有角色']],
  ['no project', [role([])], {}, 'denied', [], ['当前角色没有项目']],
  ['no right to the page', [role(['1'])], { pageEnum: 'waitingCustomer' }, 'denied', [], []],
  [
    'an administrator without projects',
    [role(['1'], { roleType: 'other' })],
    {},
    'failed',
    [],
    ['该角色没有项目'],
  ],
  [
    'a role not held',
    [role(['1'])],
    { role: 'counselor' },
    'handedOver',
    [`${choice}/switchRole?userId=u`],
    ['当前角色不存在'],
  ],
  [
    'another project, which the user has to choose',
    [role(['2'])],
    { redirect: '/page' },
    'handedOver',
    [`${choice}/switchEstate?userId=u&rid=r&roleName=A%26B`],
    [],
  ],
  [
    'other projects, dropping the target',
    [role(['2', '3'])],
    { redirect: '/page' },
    'handedOver',
    [`${choice}/switchEstate?userId=u&rid=r&roleName=A%26B`],
    [],
  ],
])('ends with %s', async (_, roleList, more, state, pages, toasts) => {
  backend.answers['POST /auth/v6/change-tenant'] = { data: { roleList } }
  const entry = createEntry({ ...query, ...more })
  await entry.start()
  // `start()` already opens the page by itself. The two further calls must not open it again,
  // which is why no row expects more than one page.
  await entry.openTarget()
  await entry.openTarget()
  expect([entry.state.value, opened, backend.toasts, backend.isLoading()]).toEqual([
    state,
    pages,
    toasts,
    false,
  ])
})

const manager = (rid: string, estateId: string) => role([estateId], { rid, roleCode: 'XSJL' })
const leader = role(['1'], { rid: 'leader', roleCode: 'TDJL' })
// In the first row both roles work in project 1, and the manager's wins although the leader's is
// listed first. In the second, "a" belongs to project 2, so "b" is taken. In the third the
// leader's role is all there is.
it.each([
  ['their own role', [leader, manager('a', '1')], 'a'],
  ['the one that works in the project', [manager('a', '2'), manager('b', '1')], 'b'],
  ['the only one they have there', [leader], 'leader'],
])('opened by a sales manager from a page of the app, takes %s', async (_, roleList, rid) => {
  backend.answers['GET /panke/abutment-estate'] = { data: { tenantId: 51, estateId: '1' } }
  backend.answers['POST /auth/v6/change-tenant'] = { data: { roleList } }
  const entry = createEntry({ ...query, sourceType: 'tabbar', role: 'salerAdmin', redirect: '/page' })
  await entry.start()
  await entry.openTarget()
  // The opened page is the same in each row, so the role taken is read from the request that
  // selects it.
  const choices = backend.requests.filter(({ path }) => path === '/auth/v6/role-project')
  expect([opened, choices.map(({ data }) => [data.rid, data.estateId])]).toEqual([['/page'], [[rid, '1']]])
})

it.each([
  ['third-login', 'POST /auth//v6/third-login'],
  ['change-tenant', 'POST /auth/v6/change-tenant'],
])('tells a refused %s from a lost network', async (_, path) => {
  const entry = createEntry(query)
  const states = []
  // An answer with an error code means refusal and ends as "denied"; a lost connection ends as
  // "failed". One entry is started twice, so the second outcome also has to replace the first.
  for (const answer of [{ code: '500', msg: '账号已停用' }, new PhoneError('offline', 'request:fail')]) {
    backend.answers[path] = answer
    await entry.start()
    states.push(entry.state.value)
  }
  expect(states).toEqual(['denied', 'failed'])
})

it.each([
  ['opens the last session', '1102', 'handedOver', [session.menu[0].pagePath]],
  ['opens no other project', '1103', 'failed', []],
])('without a network %s', async (_, estateId, state, pages) => {
  // The saved user has the phone of the query, and the stored project is 1102. The rows differ
  // only in the project asked for, so that alone decides whether the saved session may be opened.
  saveAuthConfig({ ...session, user: { phone: query.phone } as SessionUser })
  storage.set(subAppStorageKeys.cookies, [])
  storage.set(subAppStorageKeys.extConfig, JSON.stringify({ extEstateId: '1102' }))
  backend.answers['GET /panke/abutment-estate'] = new PhoneError('offline', 'request:fail')
  const entry = createEntry({ ...query, sourceType: 'tabbar', estateId })
  await entry.start()
  expect([entry.state.value, opened]).toEqual([state, pages])
})

it('ignores a session that arrives after the user has left', async () => {
  const entry = createEntry(query)
  backend.answers['POST /auth/v6/change-tenant'] = { data: { roleList: [role(['1'])] } }
  // Cancels while the request is being answered, so the session arrives when nobody waits for it.
  // It must then be neither opened nor saved, hence the empty configuration.
  backend.answers['POST /auth/v6/role-project'] = () => (entry.cancel(), { data: session })
  await entry.start()
  expect([opened, getAuthConfig()]).toEqual([[], {}])
})

it.each([
  ['goes on', 'stayed in its project', '1', []],
  ['closes', 'moved to another one', '2', [subAppRoutes.entry]],
])('%s with the module page below when the user leaves and the server has %s', async (...row) => {
  // The first two columns only fill in the title.
  const [, , currentEstateId, pages] = row
  const userIn = (estateId: string) => ({ currentRoleId: 'r', currentEstateId: estateId }) as SessionUser
  saveAuthConfig({ user: userIn('1') })
  // Stands for a module page that is still open below the entry. The stack is shared by the whole
  // module, so it is emptied when the test finishes, even if it fails.
  stack.push(makePage(subAppRoutes.consultantHome))
  onTestFinished(() => void stack.splice(0))
  const entry = createEntry(query)
  let left: Promise<void> | undefined
  backend.answers['POST /auth/v6/change-tenant'] = { data: { roleList: [role(['1'])] } }
  // The promise of `cancel()` is kept and awaited after `start()`, so that a page it opens is in
  // the list before the comparison.
  backend.answers['POST /auth/v6/role-project'] = () => ((left = entry.cancel()), { data: session })
  // The saved user is in project 1. If the server also says 1, no page is opened; if it says 2,
  // the module's entry is opened again.
  backend.answers['GET /auth/v6/check-role'] = { data: { user: userIn(currentEstateId) } }
  await entry.start()
  await left
  expect(opened.map(url => url.split('?')[0])).toEqual(pages)
})

it.each(['/page?name=a%26b', '/page'])('reads the target %s, also when a push brings it encoded', route => {
  // Encoded beforehand, the first target becomes `%2Fpage%3Fname%3Da%2526b`. Reading has to undo
  // that extra layer but keep the `%26`, because a bare "&" would cut the name off after "a".
  for (const redirect of [route, encodeURIComponent(route)])
    expect(readEntryQuery(splitUrl(pageUrl('/entry', { redirect })).query)).toEqual({ redirect: route })
})
