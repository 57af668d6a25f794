import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { standIn } from '@/platform/phone'
import { useBadgeConnection } from './useBadgeConnection'

const ok = { code: 200, data: null, msg: '' }
const connect = vi.fn(async () => ok)
const disconnect = vi.fn(async () => ok)
let putBack: () => void
beforeEach(() => {
  disconnect.mockClear()
  putBack = standIn('badge', { init: async () => ok, connect, disconnect, onDisconnect: () => () => {} })
})
afterEach(() => putBack())

function page() {
  const scope = effectScope()
  return { connection: scope.run(useBadgeConnection)!, leave: () => scope.stop() }
}

it('closes with the last page that uses it', async () => {
  const [below, above, bystander] = [page(), page(), page()]
  await below.connection.open('minglue', 'MG1')
  await above.connection.open('minglue', 'MG1')
  bystander.leave()
  above.leave()
  expect(disconnect).not.toHaveBeenCalled()
  below.leave()
  expect(disconnect).toHaveBeenCalledOnce()
})

it('closes a connection that completes after its page has gone', async () => {
  const { connection, leave } = page()
  connect.mockImplementationOnce(async () => {
    await Promise.resolve()
    leave()
    disconnect.mockClear()
    return ok
  })
  expect((await connection.open('minglue', 'MG1')).code).not.toBe(200)
  expect(disconnect).toHaveBeenCalledOnce()
})
