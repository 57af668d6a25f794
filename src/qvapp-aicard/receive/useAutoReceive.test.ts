import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { useAutoReceive } from './useAutoReceive'

it('keeps the choice of the user when the state before arrives late', async () => {
  let answer = (_: object) => {}
  const backend = useBackend({
    'GET /vorane-audio/sysConfig/auto-receive': () => new Promise(resolve => (answer = resolve)),
    'POST /vorane-audio/sysConfig/auto-receive': {},
  })
  onTestFinished(() => backend.end())
  const privacy = useAutoReceive()
  const loaded = privacy.loadAutoReceive()
  await vi.waitFor(() => expect(backend.paths()).toHaveLength(1))
  await privacy.switchAutoReceive(true)
  answer({ data: false })
  await loaded
  expect(privacy.autoReceiveEnabled).toBe(true)
})
