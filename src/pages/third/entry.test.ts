/*
 * Runs `enter` against a faked backend, page opener and dialog. The setup before each test empties
 * the storage and installs answers that a test may overwrite; the fakes write down opened
 * addresses and asked questions. A test then sets up the present session, calls `enter` with the
 * parameters of a link, and compares the address, the stored session, the questions or the
 * requests sent. The ids differ by source, so a result shows where its project came from.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { reportError } from '@/platform/log'
import { standIn } from '@/platform/phone'
import { storage } from '@/platform/storage'
import { useBackend, type SentRequest } from '@/qv-base/testing/backend'
import * as store from '@/qv-base/utils/store'
import { enter } from './entry'

let backend: ReturnType<typeof useBackend>
let opened: string[]
let questions: string[]
/**
 * What the faked question answers. It is read when the question is asked, so a test can set it
 * after the setup.
 */
let agrees: boolean | undefined
let putBack: (() => void)[]

beforeEach(() => {
  storage.clear()
  // Keys are method and path; a function computes its answer from the request. The mapping names
  // project 3 while the user works in 5, which tells the two sources apart. Customer `c1` and
  // visit `v1` are the known ones: others get an empty answer with no error.
  backend = useBackend({
    'POST /validate': ({ data }: SentRequest) => ({ data: { validate: data.token !== 'old' } }),
    'GET /vorane-openapi/project-mapping/query-by-third': { data: { estateId: '3', tenantId: '12' } },
    'GET /saas/v2/estate/app/list': { data: [{ code: 'APP_CUSTOMER', name: '客户' }] },
    'GET /saas/v2/user/info': {
      data: {
        userinfo: { id: '9' },
        tenant: { id: '12', name: '澜悦' },
        role: { roleCode: 'consultant' },
        currentEstateInfo: { id: '5' },
      },
    },
    'POST /session/switch-tenant': { data: { id: '12' } },
    'POST /session/switch-project': ({ data }: SentRequest) => ({
      data: { id: data.projectId, tenantId: '12' },
    }),
    'GET /customer/customer/b-id/to/vor-id': ({ data }: SentRequest) => ({
      data: data.bId === 'c1' ? '101' : '',
    }),
    'POST /customer/visit/get-visit-by-third': ({ data }: SentRequest) => ({
      data: data.visitId === 'v1' ? { id: '601', visitStartTime: '2026-01-02 10:00:00' } : {},
    }),
    'GET /panke/app/panke/get-pankeId-by-visitId': { data: '301' },
  })
  opened = []
  questions = []
  agrees = true
  // Each `standIn` returns the function that undoes it, and `afterEach` calls them so that no fake
  // outlives its test.
  putBack = [
    standIn('pages', {
      openPage: async (url: string) => {
        opened.push(url)
        return { ok: true }
      },
      goBack: async () => ({ ok: true }),
    }),
    standIn('dialogs', {
      ask: async ({ content }: { content: string }) => {
        questions.push(content)
        return agrees
      },
    }),
  ]
})
afterEach(() => {
  vi.restoreAllMocks()
  backend.end()
  putBack.forEach(put => put())
})

/**
 * `enter` tests `isThird` as text, so '0' counts as set and project `p` goes through the mapping
 * to 3.
 */
const link = { access_token: 'T', project_id: 'p', isThird: '0' }

// Each row holds the code, the rest of the link, the expected path and the expected query beside
// tenant and project. For hlv1005, visit `v1` becomes 601, and that becomes 301. The last row
// shows that a page without `params` gets even an empty value.
it.each([
  ['hlv1002', { id: 'c1' }, '/qvapp-customer/detail/index', { id: '101' }],
  [
    'hlv1003',
    { visitId: 'v1' },
    '/qvapp-aicard/visitorDetail/recording',
    { visitId: '601', visitTime: '2026-01-02 10:00:00', fromThird: '1' },
  ],
  ['hlv1004', { id: '7' }, '/pages/voice-detail/index', { id: '7', sourceType: '1', fromThird: '1' }],
  ['hlv1005', { visitId: 'v1' }, '/qvapp-beta/customerTrimDetails/index', { eventRecordId: '301' }],
  [
    'hlv1009',
    { visitId: 'v1' },
    '/qvapp-aicard/visitorDetail/customer',
    { id: '601', hasServiceScore: 'false' },
  ],
  ['hlv1010', { tab: '2', x: '' }, '/qvapp-aicard/saleNote/index', { tab: '2', x: '' }],
])(
  'opens %s in its project with what the page needs, and nothing of the link',
  async (code, rest, path, query) => {
    expect(await enter({ ...link, 'page-code': code, ...rest })).toBe(true)
    // The opened address is only a path, so parsing it needs some base.
    const url = new URL(opened[0], 'https://app')
    expect(url.pathname).toBe(path)
    // The comparison is exact: a leftover `access_token` or `page-code` would fail it, and so
    // would the undefined `sourceTypeId` of hlv1004 if it were written as text.
    expect(Object.fromEntries(url.searchParams)).toEqual({ tenantId: '12', estateId: '3', ...query })
    expect(store.getEstateInfoSync().id).toBe('3')
    // From now on every request names the user and the project as outside sessions do.
    expect(backend.requests.at(-1)?.header).toMatchObject({ 'X-Auth-Token': 'T', Authorization: 'Bearer T' })
    expect(atob(store.getThirdAuthProjectInfo())).toBe('{"id":"3","name":"","tenant":{"name":"","id":"12"}}')
  },
)

// `c2` and `v2` succeed on the server but come back empty. `toString` exists on every plain
// object, so it must not pass for a page code.
it.each([
  [{ ...link, access_token: '' }, '缺少 access_token 参数'],
  [{ ...link, 'page-code': 'hlv1002', id: 'c2' }, '非法客户 ID'],
  [{ ...link, 'page-code': 'hlv1005', visitId: 'v2' }, '非法来访 ID'],
  [{ ...link, 'page-code': 'toString' }, '未找到对应的页面路径: toString'],
])('says what is wrong with %j, which is no fault of the app', async (query, text) => {
  const faults = vi.spyOn(console, 'error')
  // The rejection becomes a value here; had `enter` succeeded, there would be no message and the
  // comparison would fail.
  const refusal = await enter(query).catch(thrown => thrown)
  reportError('outside entry', refusal)
  expect([refusal.message, opened, faults.mock.calls]).toEqual([text, [], []])
})

// The token is validated before anything is stored, so the old token, project and tag must all
// survive.
it('leaves the session alone when the token of the link has ended', async () => {
  store.setToken('mine')
  store.setEstateInfoSync({ id: '1', tenantId: '11' })
  await expect(enter({ ...link, access_token: 'old' })).rejects.toThrow('token失效')
  expect([store.getToken(), store.getEstateInfoSync().id, store.getThirdResoureTag()]).toEqual([
    'mine',
    '1',
    false,
  ])
})

describe("somebody else's link", () => {
  const mine = { id: '8', name: '许诺', phone: '13800000001' }
  // Runs after the outer setup, which would otherwise clear this session again.
  beforeEach(() => {
    store.setToken('mine')
    store.setLoginInfoSync({ userinfo: mine })
    store.setEstateInfoSync({ id: '1', tenantId: '11' })
  })

  // The columns are the account of the link, the answer to the question, and the token, user and
  // project expected afterwards. An undefined answer means that no question may be asked.
  it.each([
    ['a declined question keeps the session', '9', false, ['mine', '8', '1']],
    ['an agreed one replaces it', '9', true, ['T', '9', '3']],
    ['a new token of the same account needs none', '8', undefined, ['T', '8', '3']],
  ])('%s', async (_, id, answer, session) => {
    const info = backend.answers['GET /saas/v2/user/info'] as { data: object }
    const userinfo = { id, name: '沈川', phone: '13900000002' }
    backend.answers['GET /saas/v2/user/info'] = { data: { ...info.data, userinfo } }
    agrees = answer
    await enter({ ...link, 'page-code': 'hlv1010' })
    expect([store.getToken(), store.getLoginInfoSync().userinfo?.id, store.getEstateInfoSync().id]).toEqual(
      session,
    )
    // The pattern also fixes the order: first the account that is left, then the one that comes
    // in.
    expect(questions).toEqual(
      answer === undefined ? [] : [expect.stringMatching(/许诺.*13800000001.*沈川.*13900000002/)],
    )
    expect(opened).toHaveLength(answer === false ? 0 : 1)
  })
})

it('does not take the project of the account before for that of the new one', async () => {
  store.setToken('mine')
  // The same project: but the new session on the server stands elsewhere.
  store.setEstateInfoSync({ id: '3', tenantId: '12' })
  await enter({ ...link, 'page-code': 'hlv1010' })
  // The stored id 3 equals the mapped one, so comparing ids alone would skip this request.
  expect(backend.paths()).toContain('POST /session/switch-project')
})

// Without `isThird` the project id is used as it is, and the tenant 12 comes from the user's
// record.
it.each([
  ['with an own project id', '4', '4'],
  ['without a project: where the user works', '', '5'],
])('comes in %s under the tenant of the user', async (_, project_id, estateId) => {
  await enter({ access_token: 'T', project_id, 'page-code': 'hlv1010' })
  expect(opened).toEqual([`/qvapp-aicard/saleNote/index?tenantId=12&estateId=${estateId}`])
})

// The code is looked at last, so the session has already been replaced when this returns false.
it('opens nothing without a page code', async () => {
  expect(await enter(link)).toBe(false)
  expect(opened).toEqual([])
})
