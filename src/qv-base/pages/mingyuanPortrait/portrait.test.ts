import { createApp, ref } from 'vue'
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import { pageKey } from '@/platform/pages/hooks'
import { hidePage, makePage, showPage, stack } from '@/platform/pages/stack'
import { standIn } from '@/platform/phone'
import { storage } from '@/platform/storage'
import { useBackend } from '../../testing/backend'
import { mount, mountSetup } from '../../testing/mount'
import { setEstateInfoSync, setLoginInfoSync } from '../../utils/store'
import Accounts from './index.page.vue'
import { runDisplay, runTime, runTone } from './portrait'
import { formProblem, projectOptions, useAuthorizationForm } from './useAuthorizationForm'

it.each([
  ['SUCCEEDED', 'SUCCEEDED', 'FAILED', '部分成功', 'partial'],
  ['SUCCEEDED', 'SUCCEEDED', 'UNKNOWN', '部分成功', 'unknown'],
  ['UNKNOWN', 'FAILED', undefined, '结果未知', 'unknown'],
  ['RUNNING', 'SUCCEEDED', 'NOT_STARTED', '执行中', 'running'],
  ['SUCCEEDED', 'SUCCEEDED', 'SUCCEEDED', '完成', 'success'],
  ['QUEUED', undefined, undefined, 'QUEUED', 'neutral'],
] as const)('a run of %s, %s, %s reads %s', (status, receptionAction, portraitAction, text, tone) => {
  const run = { taskId: '1', status, receptionAction, portraitAction }
  expect([runDisplay(run).statusText, runTone(run)]).toEqual([text, tone])
})

it.each([
  ['IP_RESTRICTED', '原因：ip被限制'],
  ['toString', '原因：其他'],
  [undefined, ''],
])('says of the reason %s: %s', (reasonCode, text) =>
  expect(runDisplay({ taskId: '1', status: 'FAILED', reasonCode }).reasonText).toBe(text),
)

it('tells today from other days', () => {
  const now = new Date(2026, 4, 3, 20).getTime()
  const run = { taskId: '1', status: 'FAILED', occurredAt: '2026-05-02 08:05:00' }
  expect(runTime(run, now)).toBe('2026/05/02 08:05')
  expect(runTime({ ...run, finishedAt: '2026-05-03 09:07:00' }, now)).toBe('今天 09:07')
  expect(runTime({ taskId: '1', status: 'PENDING' }, now)).toBe('')
})

const filled = {
  account: 'a',
  password: 'p',
  confirmPassword: 'p',
  estateId: '1',
  externalProjectName: 'x',
  agreementAccepted: true,
}
it.each([
  [{}, false, ''],
  [{ account: ' ' }, false, '请输入明源账号'],
  [{ externalProjectName: ' ', estateId: '' }, false, '请选择或输入对方项目名称'],
  [{ password: '', confirmPassword: '' }, false, '请输入明源密码'],
  [{ password: '', confirmPassword: '' }, true, ''],
  [{ confirmPassword: '' }, true, '修改密码需要两次输入一致'],
  [{ confirmPassword: 'q', agreementAccepted: false }, false, '两次输入的密码不一致'],
  [{ agreementAccepted: false }, true, '请阅读并同意授权协议'],
])('finds what is wrong with %j (editing: %s)', (typed, isEditing, problem) =>
  expect(formProblem({ ...filled, ...typed }, isEditing)).toBe(problem),
)

it('tells projects of one name apart', () =>
  expect(
    projectOptions(['雅苑', '雅苑', '江湾'].map((estateName, id) => ({ estateId: `${id}`, estateName }))),
  ).toEqual([
    { value: '0', label: '雅苑（0）' },
    { value: '1', label: '雅苑（1）' },
    { value: '2', label: '江湾' },
  ]))

describe('the form of an account', () => {
  const path = '/ai-voice/app/mingyuan-portrait'
  const stored = { account: 'a', estateId: '1', externalProjectName: 'x', version: 3, status: 'ACTIVE' }
  const goBack = vi.fn(async () => ({ ok: true }))
  let backend: ReturnType<typeof useBackend>
  let account: ReturnType<typeof useAuthorizationForm>
  let putBack: (() => void)[]

  beforeEach(async () => {
    storage.clear()
    goBack.mockClear()
    setLoginInfoSync({ userinfo: { id: '9' }, tenant: { id: '11' } } as any)
    setEstateInfoSync({ id: '1', tenantId: '11' })
    backend = useBackend({
      [`GET ${path}/authorizations/7`]: () => ({ data: { ...stored } }),
      [`GET ${path}/authorizations`]: { data: [] },
      [`GET ${path}/eligible-projects`]: { data: { items: [{ estateId: '1', estateName: '雅苑' }] } },
    })
    const app = createApp({ setup: () => ((account = useAuthorizationForm('7')), () => null) })
    const hooks = { show: [], hide: [] }
    app.provide(pageKey, { entry: {}, shown: ref(true), hooks } as any)
    app.mount(document.createElement('div'))
    putBack = [standIn('pages', { goBack }), () => app.unmount(), backend.end]
    await vi.waitFor(() => expect(account.state.loading).toBe(false))
    account.form.agreementAccepted = true
  })
  afterEach(() => putBack.forEach(put => put()))

  it('saves a change of the revision it knows and goes back', async () => {
    account.form.account = ' b '
    await account.save()
    expect(backend.requests.at(-1)).toMatchObject({ method: 'PUT', data: { account: 'b', version: 3 } })
    expect(goBack).toHaveBeenCalledOnce()
    await account.save()
    expect(goBack).toHaveBeenCalledOnce()
  })

  it('is locked when another device has changed the account, until it is loaded again', async () => {
    backend.answers[`PUT ${path}/authorizations/7`] = { code: '409' }
    backend.answers[`GET ${path}/authorizations/7`] = { data: { ...stored, version: 4 } }
    await account.save()
    expect([account.state.outdated, account.canSave.value]).toEqual([true, false])
    await account.load()
    expect([account.state.outdated, account.record.value.version]).toEqual([false, 4])
  })

  it.each([
    ['saved', 'PUT', () => account.save(), { version: 4 }],
    ['deleted', 'DELETE', () => account.remove(), { version: 4, status: 'REVOKED' }],
  ])('counts as %s when only the answer got lost', async (_, method, change, now) => {
    const putBackAsk = standIn('dialogs', { ask: async () => true })
    backend.answers[`${method} ${path}/authorizations/7`] = new Error('lost')
    backend.answers[`GET ${path}/authorizations/7`] = { data: { ...stored, ...now } }
    await change()
    putBackAsk()
    expect([account.state.outdated, goBack.mock.calls.length]).toEqual([false, 1])
  })

  it('gives an account that was created without an answer what is typed now', async () => {
    const { result: created } = mountSetup(() => useAuthorizationForm(''))
    await vi.waitFor(() => expect(created.state.loading).toBe(false))
    Object.assign(created.form, filled)
    backend.answers[`POST ${path}/authorizations`] = () => {
      backend.answers[`GET ${path}/authorizations`] = { data: [{ ...stored, id: '8' }] }
      return new Error('lost')
    }
    backend.answers[`PUT ${path}/authorizations/8`] = { code: '400', msg: '密码错误' }
    await created.save()
    expect(goBack).not.toHaveBeenCalled()

    created.form.account = 'c'
    await created.save()
    expect(backend.toasts.at(-1)).toBe('密码错误')

    delete backend.answers[`PUT ${path}/authorizations/8`]
    Object.assign(created.form, { password: 'q', confirmPassword: 'q' })
    await created.save()
    const update = {
      method: 'PUT',
      path: `${path}/authorizations/8`,
      data: { account: 'c', password: 'q', version: 3 },
    }
    expect(backend.requests.at(-1)).toMatchObject(update)
    expect(goBack).toHaveBeenCalledOnce()
  })

  it('leaves a page alone that has opened above it while it was being saved', async () => {
    const { page, result: edited } = mountSetup(() => useAuthorizationForm('7'))
    stack.push(page)
    onTestFinished(() => void stack.splice(0))
    await vi.waitFor(() => expect(edited.state.loading).toBe(false))
    edited.form.agreementAccepted = true
    backend.answers[`PUT ${path}/authorizations/7`] = () => {
      hidePage(page)
      stack.push(makePage('/opened-by-a-push'))
      return {}
    }
    await edited.save()
    expect(goBack).not.toHaveBeenCalled()

    stack.pop()
    showPage(page)
    await vi.waitFor(() => expect(goBack).toHaveBeenCalledOnce())
  })

  it('lists a change whose page was left before it was saved', async () => {
    let listed = { id: '7', ...stored }
    let answer = () => {}
    backend.answers[`GET ${path}/authorizations`] = () => ({ data: [listed] })
    backend.answers[`PUT ${path}/authorizations/7`] = () => new Promise(done => (answer = () => done({})))
    const { root: list } = mount(Accounts)
    stack.push(makePage('/accounts'))
    onTestFinished(() => void stack.splice(0))
    const { result: edited, unmount } = mountSetup(() => useAuthorizationForm('7'))
    await vi.waitFor(() => expect(edited.state.loading).toBe(false))
    Object.assign(edited.form, { account: 'xunuo', agreementAccepted: true })
    void edited.save()
    await vi.waitFor(() => expect(backend.paths()).toContain(`PUT ${path}/authorizations/7`))
    unmount()
    listed = { ...listed, account: 'xunuo' }
    answer()
    await expect.poll(() => list.textContent).toContain('xunuo')
  })

  it('empties itself and sends nothing once the user works in another project', async () => {
    Object.assign(account.form, { password: 'p', confirmPassword: 'p' })
    setEstateInfoSync({ id: '2', tenantId: '11' })
    const sent = backend.requests.length
    await account.save()
    await account.load()
    expect(account.state.identityChanged).toBe(true)
    expect([account.form.account, account.form.password]).toEqual(['', ''])
    expect(backend.requests.length).toBe(sent)
  })
})
