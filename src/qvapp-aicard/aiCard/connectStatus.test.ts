import { expect, it, onTestFinished, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, typeInto } from '@/qv-base/testing/mount'
import ConnectStatus from './device-connect-status.page.vue'

it('keeps a network that was added when the list could not be loaded again', async () => {
  const config = 'GET /ai-voice/app/visit/manager/device/config'
  const save = 'POST /ai-voice/app/visit/manager/device/user-config'
  const personalConfig = JSON.stringify({ wifiList: [{ name: 'Home', password: '' }] })
  const backend = useBackend({ [config]: { data: { personalConfig } }, [save]: {} })
  const putBack = standIn('badge', { init: async () => ({ code: -1, data: null, msg: '' }) })
  onTestFinished(() => {
    putBack()
    backend.end()
  })
  const { root, tap } = mount(ConnectStatus, {}, '?deviceNo=B')
  async function add(name: string) {
    const saved = backend.paths().filter(path => path === save).length
    await tap('新增')
    const field = await vi.waitFor(() =>
      root.querySelector<HTMLInputElement>('.panel:not(.panel-leave-active) input')!,
    )
    await typeInto(field, name)
    await tap('确定')
    await vi.waitFor(() => expect(backend.paths().filter(path => path === save)).toHaveLength(saved + 1))
  }
  await vi.waitFor(() => expect(root.textContent).toContain('Home'))
  backend.answers[config] = { code: '500', msg: '服务异常' }
  await add('Office')
  await add('Lobby')
  const { data } = backend.requests.findLast(({ path }) => path.endsWith('/user-config'))!
  const { wifiList } = JSON.parse(data.personalConfig)
  expect(wifiList.map(({ name }: { name: string }) => name)).toEqual(['Home', 'Office', 'Lobby'])
})
