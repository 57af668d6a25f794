import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { makePage, stack } from '@/platform/pages/stack'
import { standIn } from '@/platform/phone'
import { storage } from '@/platform/storage'
import { provideFeature } from '../../../features'
import { GET, POST } from '../../../http/http'
import { login } from '../../../http/interfaces/login'
import { useBackend } from '../../../testing/backend'
import * as store from '../../../utils/store'
import { useAccountSwitch } from './useAccountSwitch'

let backend: ReturnType<typeof useBackend>
let moves: string[]
let putBack: () => void
const other = { token: 'U', phone: '138 0000 0002' }

beforeEach(() => {
  storage.clear()
  store.setToken('T')
  store.setEstateInfoSync({ id: '2', tenantId: '11' })
  moves = []
  const move = async (url: string) => ({ ok: moves.push(url) > 0 })
  putBack = standIn('pages', { openPage: move, relaunch: move })
  backend = useBackend({ 'GET /saas/v2/user/info': { code: '500', msg: '忙' } })
})
afterEach(() => {
  backend.end()
  putBack()
})

it.each([
  ['a valid token', { data: { validate: true } }, 'U', ['/pages/index/index']],
  [
    'an ended token',
    { data: { validate: false } },
    'T',
    ['/qv-base/pages/login/smsLogin?changeCount=1&phone=138%200000%200002'],
  ],
  [
    'no answer',
    new Error('offline'),
    'T',
    ['/qv-base/pages/login/smsLogin?changeCount=1&phone=138%200000%200002'],
  ],
])('moves to another account with %s', async (_, answer, token, pages) => {
  const endModuleSession = vi.fn(async () => {})
  provideFeature('moduleSession', { end: endModuleSession })
  backend.answers['POST /validate'] = answer
  const { changeCount, isSwitching } = useAccountSwitch()
  await Promise.all([changeCount(other, true), changeCount(other, true)])
  expect([store.getToken(), moves, isSwitching.value]).toEqual([token, pages, false])
  expect(store.getEstateInfoSync().id).toBe(token === 'T' ? '2' : undefined)
  expect(endModuleSession).toHaveBeenCalledTimes(token === 'T' ? 0 : 1)
})

it('stays with the account whose form the user wants to go on filling in', async () => {
  const mayCloseAll = vi.fn(async () => false)
  const resetRecordingSyncForAccount = vi.fn(async () => {})
  provideFeature('recordingSync', {
    initRecordingSyncCoordinator() {},
    requestRecordingSync() {},
    markRecordingSyncHidden() {},
    persistTasks() {},
    resetRecordingSyncForAccount,
  })
  provideFeature('forms', { hasInput: async () => true, mayCloseAll })
  onTestFinished(() =>
    provideFeature('forms', { hasInput: async () => false, mayCloseAll: async () => true }),
  )
  backend.answers['POST /validate'] = { data: { validate: true } }
  const { changeCount } = useAccountSwitch()
  await changeCount(other, true)
  expect([mayCloseAll.mock.calls.length, store.getToken(), moves]).toEqual([1, 'T', []])
  expect(resetRecordingSyncForAccount).not.toHaveBeenCalled()
  mayCloseAll.mockResolvedValue(true)
  await changeCount(other, true)
  expect([resetRecordingSyncForAccount.mock.calls.length, store.getToken()]).toEqual([1, 'U'])
})

it('adds an account, and does nothing for the current one', async () => {
  const { changeCount } = useAccountSwitch()
  await changeCount({ token: 'T', phone: '1' })
  expect(moves).toEqual([])
  await changeCount()
  expect(moves).toEqual(['/qv-base/pages/login/smsLogin?changeCount=1'])
})

it.each([
  ['a remembered one', () => useAccountSwitch().changeCount(other, true)],
  ['a new one', () => login({ username: '138', password: 'Abc12345', version: '1' })],
])('sends nothing more of what one account has begun once %s is signed in', async (_, enter) => {
  backend.answers['POST /validate'] = { data: { validate: true } }
  backend.answers['POST /login'] = { data: 'U' }
  backend.answers['GET /entry'] = () => new Promise(() => {})
  const isStored = GET({ url: '/entry' }).then(
    () => true,
    () => false,
  )
  const saved = isStored.then(() => POST({ url: '/entry' })).catch(thrown => thrown.code)
  await enter()
  expect([store.getToken(), await saved]).toEqual(['U', '-88'])
  expect(backend.paths()).not.toContain('POST /entry')
  await expect(GET({ url: '/next' })).resolves.toMatchObject({ code: '0' })
})

it('lets nothing be entered in the pages of the account before, also after a system back', async () => {
  const seen: unknown[] = []
  const isCovered = () => !!document.querySelector('.phone-mask')
  stack.push(makePage('/pages/workbench/index'), makePage('/qv-base/pages/set/set'))
  backend.answers['POST /validate'] = { data: { validate: true } }
  backend.answers['GET /saas/v2/user/info'] = async () => {
    stack.pop()
    await Promise.resolve()
    seen.push([store.getToken(), isCovered()])
    return { code: '500' }
  }
  await useAccountSwitch().changeCount(other, true)
  stack.splice(0)
  expect(seen).toEqual([['U', true]])
  expect(isCovered()).toBe(false)
})
