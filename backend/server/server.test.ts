// @vitest-environment node
import { afterEach, describe, expect, it } from 'vitest'
import { backendOf } from '../testing/ask'
import { faults } from './faults'
import { applyEdit, defineService, refuse } from './service'
import account from '../services/account/account'

describe('which request is answered', () => {
  // Puts the label and the path parameters side by side, so one comparison shows which route was
  // chosen and how its values were cut from the path.
  const name = (text: string) => (call: { params: Record<string, string> }) => ({ text, ...call.params })
  const { ask, as } = backendOf(
    defineService({
      'GET /ai-voice/detail/:vorId': name('parameter'),
      'GET /saas/:kind/config/click::id': name('click'),
    }),
    defineService({
      'GET /ai-voice/detail/tracks': name('texts'),
      'GET /ai-voice/:area/:id': name('two parameters'),
      'GET /ai-voice/board/visit:page': name('colon'),
      'POST /auth//v6/third-login': name('two slashes'),
      'GET /ai-voice/app/visit/:id': name('visit'),
    }),
  )
  // The order follows from the paths, not from the service that holds them: `detail/tracks` has no
  // open part and beats `detail/:vorId` with one, which beats `:area/:id` with two. In
  // `visit:page` the single colon is plain text, while `click::id` takes `17` out of `click:17`.
  it.each([
    ['GET /ai-voice/detail/tracks', { text: 'texts' }],
    ['GET /ai-voice/detail/17', { text: 'parameter', vorId: '17' }],
    ['GET /ai-voice/other/17', { text: 'two parameters', area: 'other', id: '17' }],
    ['GET /ai-voice/board/visit:page?_t=1', { text: 'colon' }],
    ['GET /saas/app/config/click:17', { text: 'click', kind: 'app', id: '17' }],
    ['POST /auth//v6/third-login', { text: 'two slashes' }],
    ['GET /lunex-ai-voice/app/visit/17', { text: 'visit', id: '17' }],
  ])('%s', async (request, data) => {
    expect(await ask(request, undefined, as('9001'))).toMatchObject({ status: 200, code: '0', data })
  })

  // `app/visit/17` above is reached under this prefix too, but `detail/tracks` gets no such twin
  // and ends as an unknown request.
  it("the second badge line's service answers its own requests only", async () => {
    expect(await ask('GET /lunex-ai-voice/detail/tracks', undefined, as('9001'))).toMatchObject({
      status: 404,
    })
  })

  // The value for `::id` stops at a slash, so `/out/list` cannot become part of it and the longer
  // path matches no route. Unknown requests are answered before a session is looked for, hence 404
  // and not 401.
  it('a value in the path cannot make its request an open one', async () => {
    expect(await ask('GET /saas/app/config/click:17')).toMatchObject({ status: 401 })
    expect(await ask('GET /saas/app/config/click:17/out/list')).toMatchObject({ status: 404 })
  })
})

describe('answers', () => {
  const { ask, as, reports } = backendOf(
    defineService({
      'GET /ai-voice/nothing': () => undefined,
      'GET /ai-voice/refused': () => refuse('3122500', '设备离线', { data: { at: 1 } }),
      'GET /ai-voice/thrown': () => (null as any).name,
      'GET /ai-voice/raw': () => new Response('as it is', { status: 206 }),
      'POST /ai-voice/echo': ({ body, query, user }) => ({ body, query, user: user.name }),
      'GET /vazaviv-crm/mine': ({ user }) => user.name,
      'GET /customer/out/comment/list': () => [],
    }),
  )
  // The server reads this same array, so it is emptied in place; a switch left on would spoil the
  // next test.
  afterEach(() => void faults.splice(0))

  it('have the envelope, a refusal its own code, a fault of ours a failure', async () => {
    const me = as('9001')
    expect(await ask('GET /ai-voice/nothing', undefined, me)).toMatchObject({
      code: '0',
      data: null,
      msg: '',
    })
    // A refusal without a status of its own goes out with HTTP 200, and only the code in the
    // envelope tells of it.
    expect(await ask('GET /ai-voice/refused', undefined, me)).toMatchObject({
      status: 200,
      code: '3122500',
      msg: '设备离线',
      data: { at: 1 },
    })
    expect(await ask('GET /ai-voice/raw', undefined, me)).toMatchObject({ status: 206, text: 'as it is' })
    // Reading a property of null throws a plain TypeError, not a `Refusal`, so the caller gets a
    // general 500 and the details go to the report.
    expect(await ask('GET /ai-voice/thrown', undefined, me)).toMatchObject({ status: 500, code: '500' })
    expect(reports.join()).toContain('/ai-voice/thrown')
    expect(await ask('POST /ai-voice/echo?ids=1&ids=2&_t=5', { a: [0] }, me)).toMatchObject({
      data: { body: { a: [0] }, query: { ids: '1,2' }, user: '许诺' },
    })
  })

  it('tell a lost session in the way of each side, and take either session on both', async () => {
    const me = as('9001')
    // The same token as in the header, placed behind another cookie so that the list has to be
    // split to find it.
    const cookie = { cookie: `tenant=51; token=${me['x-auth-token']}` }
    // `%63` is an encoded `c`: the third path is the second in another spelling and has to need a
    // session just the same.
    for (const path of ['/ai-voice/nothing', '/customer/out/comment/list', '/customer/out/%63omment/list'])
      expect(await ask(`GET ${path}`)).toMatchObject({ status: 401 })
    expect(await ask('GET /ai-voice/nothing', undefined, { 'x-auth-token': 'made-up' })).toMatchObject({
      status: 401,
    })
    // The second module's side expects HTTP 200 and the number -1001, not a text, when the session
    // is gone.
    expect(await ask('GET /vazaviv-crm/mine')).toMatchObject({ status: 200, code: -1001 })
    expect(await ask('GET /vazaviv-crm/mine', undefined, me)).toMatchObject({ data: '许诺' })
    expect(await ask('GET /ai-voice/nothing', undefined, cookie)).toMatchObject({ code: '0' })
    // The cookie still holds a good session, but a token in the header decides alone, so the
    // request fails instead of falling back to the cookie.
    const ended = { ...cookie, 'x-auth-token': 'made-up' }
    expect(await ask('GET /ai-voice/nothing', undefined, ended)).toMatchObject({ status: 401 })
  })

  it('fail and wait where it is switched on, as often as asked', async () => {
    const me = as('9001')
    await ask('POST /local-backend/faults', {
      path: '/ai-voice/*',
      code: '500',
      msg: '忙',
      delay: 30,
      times: 1,
    })
    // The bound lies just under the 30 ms of the fault, because timers and the clock may round
    // differently. The second request succeeds since `times: 1` is used up.
    const started = performance.now()
    expect(await ask('GET /ai-voice/nothing', undefined, me)).toMatchObject({ code: '500', msg: '忙' })
    expect(performance.now() - started).toBeGreaterThan(28)
    expect(await ask('GET /ai-voice/nothing', undefined, me)).toMatchObject({ code: '0' })
  })

  it('keep the test switches usable whatever is switched on', async () => {
    const me = as('9001')
    // A fault without a path is turned down, with or without a body, and the request after these
    // two shows that neither left anything switched on.
    expect(await ask('POST /local-backend/faults', { status: 500 })).toMatchObject({ status: 400 })
    expect(await ask('POST /local-backend/faults')).toMatchObject({ status: 400 })
    expect(await ask('GET /ai-voice/nothing', undefined, me)).toMatchObject({ code: '0' })
    // `*` covers every path, yet the DELETE below has to get through: requests to the switches
    // take no fault, or this one could never be removed.
    await ask('POST /local-backend/faults', { path: '*', status: 503 })
    expect(await ask('GET /ai-voice/nothing', undefined, me)).toMatchObject({ status: 503 })
    expect(await ask('DELETE /local-backend/faults')).toMatchObject({ code: '0', data: [] })
    expect(await ask('GET /ai-voice/nothing', undefined, me)).toMatchObject({ code: '0' })
  })

  // Another port already counts as another origin. Browsers send the text `null` for pages without
  // an origin of their own, such as sandboxed frames.
  it.each([
    ['http://localhost', 200],
    ['http://localhost:8080', 403],
    ['https://evil.example', 403],
    ['null', 403],
  ])('the test switches answer a page of %s with %i', async (origin, status) => {
    const fault = { path: '/ai-voice/nothing', times: 1 }
    // `%6c` is an encoded `l`, so both spellings reach the same switch and must be judged alike.
    for (const path of ['/local-backend/faults', '/%6cocal-backend/faults'])
      expect(await ask(`POST ${path}`, fault, { origin })).toMatchObject({ status })
    // An accepted page leaves one fault for each spelling, two in all; a refused one must leave
    // none, which shows that the handler did not run.
    expect(faults).toHaveLength(status === 200 ? 2 : 0)
  })
})

describe('signing in', () => {
  const { ask } = backendOf(account)
  // The token from the first request ties the code to the phone, so both calls have to name the
  // same user.
  const signIn = async (username: string) => {
    const { data } = await ask('POST /auth/verificationCode', { username })
    return ask('POST /login/verification-code', { username, code: '123456', token: data.token })
  }

  // Each failed attempt changes one thing while the token stays the same: first the code is wrong,
  // then the phone is another one.
  it('takes the SMS code of that phone only, and the session ends at once', async () => {
    const { data: wanted } = await ask('POST /auth/verificationCode', { username: '138 0000 0001' })
    expect(
      await ask('POST /login/verification-code', {
        username: '13800000001',
        code: '000000',
        token: wanted.token,
      }),
    ).toMatchObject({ code: '400' })
    expect(
      await ask('POST /login/verification-code', {
        username: '13800000002',
        code: '123456',
        token: wanted.token,
      }),
    ).toMatchObject({ code: '400' })
    const { data: token } = await signIn('13800000001')
    const me = { 'x-auth-token': token }
    expect(await ask('GET /saas/v2/user/info', undefined, me)).toMatchObject({
      data: {
        userinfo: { name: '许诺' },
        tenant: { industryIdentifier: 0 },
        role: null,
        currentEstateInfo: { name: '云栖雅苑' },
      },
    })
    // Logging out needs a session itself, so the second logout with the same token gets 401 like
    // the request before it.
    await ask('POST /logout', {}, me)
    expect(await ask('GET /saas/v2/user/info', undefined, me)).toMatchObject({ status: 401 })
    expect(await ask('POST /logout', {}, me)).toMatchObject({ status: 401 })
  })

  // Both listed projects belong to one group. Switching to 1102 answers with its tenant 11, while
  // 1201 is not in the list and is refused by the code in the envelope.
  it('opens only projects in which the person works', async () => {
    const { data: token } = await signIn('13800000003')
    const me = { 'x-auth-token': token }
    const { data: groups } = await ask('GET /saas/v2/tenant/estate/list', undefined, me)
    expect(groups.map((group: any) => group.estateList.map((estate: any) => estate.estateName))).toEqual([
      ['云栖雅苑', '江湾壹号'],
    ])
    expect(await ask('POST /session/switch-project', { projectId: '1102' }, me)).toMatchObject({
      data: { id: '1102', tenantId: '11' },
    })
    expect(await ask('POST /session/switch-project', { projectId: '1201' }, me)).toMatchObject({
      code: '403',
    })
  })
})

it('an edit keeps what was not sent, and clears what was sent empty', () => {
  const record: Record<string, unknown> = {
    name: '林晓',
    remark: '周末看房',
    tags: ['学区'],
    level: 'A',
    area: 89,
  }
  // The old value decides what null becomes: the text `remark` turns into an empty text and the
  // list `tags` into an empty list. `level` is undefined and counts as not sent, and `area` is
  // missing altogether, so both stay.
  applyEdit(record, { name: '', remark: null, tags: null, level: undefined })
  expect(record).toEqual({ name: '', remark: '', tags: [], level: 'A', area: 89 })
})
