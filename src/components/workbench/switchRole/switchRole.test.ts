/*
 * Tests the move between tenants, the entry for the outside CRM and the cells that lead to account
 * pages. `beforeEach` signs in at tenant 11 with project 2, using the real store, and catches
 * relaunches in `moves`. `start` then sets up a fake backend that remembers a switch of tenant.
 * The tests compare the store, the toasts and the caught addresses, which together show whether a
 * move was carried out completely or not at all.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { standIn } from '@/platform/phone'
import { storage } from '@/platform/storage'
import { useBackend, type Answers } from '@/qv-base/testing/backend'
import * as store from '@/qv-base/utils/store'
import { buildCells, cellRoute } from './cells'
import { usePortraitEntry } from './usePortraitEntry'
import { useTenants } from './useTenants'

let backend: ReturnType<typeof useBackend>
let moves: string[]
let putBack: () => void
const scope = effectScope(true)

const signedInAt = (tenantId: string) => ({
  userinfo: { id: '9', name: '许诺', phone: '13800000001' },
  tenant: { id: tenantId, name: tenantId },
  role: { roleCode: 'consultant', roleName: '顾问' },
})
beforeEach(() => {
  storage.clear()
  store.setToken('T')
  store.setLoginInfoSync(signedInAt('11'))
  store.setEstateInfoSync({ id: '2', tenantId: '11' })
  store.setSelfMenuIds(['customerCenter'])
  moves = []
  // `push` returns the new length, so the caught relaunch reports success.
  putBack = standIn('pages', { relaunch: async (url: string) => ({ ok: moves.push(url) > 0 }) })
})
afterEach(() => {
  backend.end()
  putBack()
})

function start(answers: Answers = {}) {
  // Written by the switch of tenant and read by the later requests. The user info has to be a
  // function for that: a fixed object would still name tenant 11 after the move.
  let tenantId = '11'
  // `enable` comes as a number or as a string. In tenant 12 project 3 has '0' and is closed, so
  // project 4 with '1' is the first one open; tenant 13 has none.
  const group = (tenant: string, ...estates: [string, number | string][]) => ({
    tenantId: tenant,
    tenantName: tenant,
    estateList: estates.map(([estateId, enable]) => ({ estateId, estateName: estateId, enable })),
  })
  backend = useBackend({
    'GET /saas/v2/tenant/estate/list': {
      data: [group('11', ['2', 1]), group('12', ['3', '0'], ['4', '1']), group('13', ['5', 0])],
    },
    'GET /saas/v2/user/info': () => ({ data: signedInAt(tenantId) }),
    'POST /session/switch-tenant': ({ data }) => ({ data: { id: (tenantId = data.tenantId) } }),
    'POST /session/switch-project': ({ data }) => ({ data: { id: data.projectId, name: '', tenantId } }),
    'GET /saas/v2/user/estate/info': { data: { estateRole: { roleCode: 'consultant' } } },
    'GET /saas/v2/estate/app/list': { data: [{ code: 'workbench', name: '工作台' }] },
    'GET /saas/app-user-nav-cfg': { data: { appSortCfgs: [] } },
    ...answers,
  })
  return scope.run(useTenants)!
}

it('moves to the first enabled project of another tenant', async () => {
  const { activeId, chooseTenant } = start()
  expect(await chooseTenant('12')).toBe(true)
  expect([store.getEstateInfoSync().id, activeId.value, backend.isLoading()]).toEqual(['4', '12', false])
  // The relaunch may come after `chooseTenant` has resolved, so it is waited for.
  await vi.waitFor(() => expect(moves).toEqual(['/pages/workbench/index']))
})

it.each<[string, string, Answers, string[]]>([
  ['the current tenant', '11', {}, []],
  ['a tenant without an open project', '13', {}, ['暂无权限']],
  [
    'a tenant that refuses',
    '12',
    { 'POST /session/switch-tenant': { code: '403', msg: '已被停用' } },
    ['已被停用'],
  ],
])('stays where it is for %s', async (_, tenantId, answers, toasts) => {
  const { activeId, chooseTenant } = start(answers)
  expect(await chooseTenant(tenantId)).toBe(false)
  // A refused move must leave the tenant, the project and the stored menus untouched; clearing any
  // of them before the backend agrees would fail here.
  expect([activeId.value, store.getEstateInfoSync().id, store.getSelfMenuIds()]).toEqual([
    '11',
    '2',
    ['customerCenter'],
  ])
  expect([backend.toasts, moves, backend.isLoading()]).toEqual([toasts, [], false])
})

it('drops an answer about the outside CRM that comes after the move', async () => {
  const path = 'GET /ai-voice/app/mingyuan-portrait/authorization-summary'
  const shown = { data: { entryVisible: true, authorizedCount: 2 } }
  start({
    [path]: async () => {
      // The project changes while the request is on its way, so the answer belongs to the one just
      // left and must not be shown.
      store.setEstateInfoSync({ id: '4', tenantId: '12' })
      return shown
    },
  })
  const { summary, refresh } = scope.run(usePortraitEntry)!
  await refresh()
  expect(summary.value).toBeUndefined()
  // This answer leaves the project alone, so the second `refresh` keeps it, and the count 2
  // becomes the badge '2'.
  backend.answers[path] = shown
  await refresh()
  expect(
    buildCells({ isConsultant: true, summary: summary.value }).find(({ id }) => id === 8)?.badgeText,
  ).toBe('2')
})

it('leads to the pages about the account', () => {
  backend = useBackend()
  const session = { token: 'a&b', hasProject: true }
  const routes = buildCells({ isConsultant: false }).map(cell => cellRoute(cell, session))
  expect(routes).toContain('/pages/template/index?isCenter=1')
  const help = routes.find(route => route.includes('direct-back'))!
  // The help address travels encoded inside another address. Decoding once undoes the outer layer,
  // and the `&` of the token must still read `%26`, or it would split the token in two.
  expect(decodeURIComponent(help)).toContain('/web/docs/help?token=a%26b&title=帮助中心')
  // 6 is the id of the template cell, which consultants do not get.
  expect(buildCells({ isConsultant: true }).map(({ id }) => id)).not.toContain(6)
})
