import { afterEach, beforeEach, expect, it } from 'vitest'
import { loadRoutes } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { useBackend } from '@/qv-base/testing/backend'
import * as store from '@/qv-base/utils/store'
import { prepareModulePage } from './directOpen'
import { endBrowserSession } from './http/browserSession'
import { authApi } from './api/auth'
import { saveAuthConfig, type SessionUser } from './utils/storage'

const phone = '13800000001'
const page = '/qvapp-vrz/qvappPage/pages/customer/index'
const login = 'POST /auth//v6/third-login'

let backend: ReturnType<typeof useBackend>
beforeEach(async () => {
  await loadRoutes()
  storage.clear()
  store.setLoginInfoSync({ userinfo: { id: '9', name: '许诺', phone } })
  store.setEstateInfoSync({ id: '1102', tenantId: '11' })
  backend = useBackend()
  // A browser shows the app none of the cookies that this sets.
  await authApi.thirdLogin({ phone })
  saveAuthConfig({
    user: { phone } as SessionUser,
    menu: [{ pagePath: page, visible: true, isTabbar: true }],
  })
  // Drops the login request of the setup, so the tests see only what `prepareModulePage` sends.
  backend.requests.length = 0
})
afterEach(() => backend.end())

it('goes on with the session of a browser, also between the login and the choice of a project', async () => {
  await prepareModulePage('/vorenza/qv-base/pages/estateChoose/index')
  await prepareModulePage(page)
  expect(backend.paths()).toEqual([])
})

it('signs in anew when that session has been ended', async () => {
  await prepareModulePage(page)
  await endBrowserSession()
  // The same page opened before without a request, so the login can only come from the ended
  // session.
  await prepareModulePage(page)
  expect(backend.paths()).toContain(login)
})

it.each([
  ['the role that works there', '2', [['b', '2']]],
  ['none, when the user works elsewhere', '3', []],
])("signs in to the app's project with %s", async (_, estateId, choices) => {
  // Without a stored user the page isn't ready, which forces the quiet sign-in.
  saveAuthConfig({})
  const role = (rid: string, id: string) => ({ rid, roleType: 'project', estateList: [{ estateId: id }] })
  Object.assign(backend.answers, {
    'GET /panke/abutment-estate': { data: { tenantId: '51', estateId } },
    [login]: { data: [{ tenantId: '51', userId: 'u' }] },
    'POST /auth/v6/change-tenant': { data: { roleList: [role('a', '1'), role('b', '2')] } },
  })
  await prepareModulePage(page)
  const sent = backend.requests.filter(({ path }) => path === '/auth/v6/role-project')
  // Project 2 is only in the list of role b, so b is requested with it. No role has project 3 and
  // none is of type `other`, so the sign-in stops before it requests a role.
  expect(sent.map(({ data }) => [data.rid, data.estateId])).toEqual(choices)
})
