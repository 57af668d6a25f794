import { effectScope } from 'vue'
import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { setEstateInfoSync, setLoginInfoSync } from '@/qv-base/utils/store'
import { useCardList } from './useCardList'

const support = 'GET /ai-voice/app/visit/phone-audio/support'
const teams = 'GET /ai-voice/organization/project/team/tree'

function useHome() {
  const backend = useBackend({
    'GET /ai-voice/permission': { data: ['*'] },
    [teams]: { data: [{ teamId: '1', teamName: '一组' }] },
    [support]: { data: { supportPhoneAudio: true } },
  })
  const scope = effectScope()
  onTestFinished(() => {
    scope.stop()
    backend.end()
  })
  setEstateInfoSync({ id: '1', tenantId: '11' })
  return { backend, home: scope.run(() => useCardList(vi.fn()))! }
}

it('has its entrances while the communication types are still on their way', async () => {
  const { backend, home } = useHome()
  let answer = (_: object) => {}
  backend.answers['GET /ai-voice/communication/v2'] = () => new Promise(resolve => (answer = resolve))
  await home.init({})
  await vi.waitFor(() => expect([home.tools.value?.length, home.isSettled.value]).toEqual([7, false]))
  answer({ data: [] })
  await vi.waitFor(() => expect(home.isSettled.value).toBe(true))
})

it('offers nothing of the project before while the next one loads', async () => {
  const { backend, home } = useHome()
  await home.init({})
  await vi.waitFor(() => expect([home.tools.value?.length, home.teamTreeData.value.length]).toEqual([7, 1]))

  backend.answers[support] = backend.answers[teams] = () => new Promise(() => {})
  setEstateInfoSync({ id: '2', tenantId: '11' })
  await home.loadPage()
  expect([home.status.value, home.tools.value, home.teamTreeData.value]).toEqual(['ready', undefined, []])
})

it('offers the phone recorder while a dead line keeps every request waiting', async () => {
  setLoginInfoSync({ userinfo: { id: '1', phone: '138', name: '' }, tenant: { id: '11', name: '' } })
  const { backend, home } = useHome()
  backend.answers['GET /vorane-audio/app/rhetoric/goldenQuotes/hasAuth'] = { code: '500' }
  await home.init({})
  await vi.waitFor(() => expect(home.tools.value?.length).toBe(7))

  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  for (const path of Object.keys(backend.answers)) backend.answers[path] = () => new Promise(() => {})
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  const next = scope.run(() => useCardList(vi.fn()))!
  void next.init({})
  await vi.advanceTimersByTimeAsync(6000)
  expect(next.tools.value?.map(({ text }) => text)).toContain('手机录音')
})
