/*
 * Checks when the shared badge connection closes, with the phone's badge replaced by mocks. Each
 * simulated page runs the composable in its own effect scope, and stopping that scope stands for
 * leaving the page. The set of holders lives in the module and outlasts a test, so each test ends
 * with its pages released.
 */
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
  // It opened nothing and so holds nothing; its leaving must not count as a release.
  bystander.leave()
  above.leave()
  expect(disconnect).not.toHaveBeenCalled()
  below.leave()
  expect(disconnect).toHaveBeenCalledOnce()
})

it.each([
  ['has gone', ({ leave }: ReturnType<typeof page>) => leave()],
  ['has closed it', ({ connection }: ReturnType<typeof page>) => void connection.close()],
])('closes a connection that completes after its page %s', async (_, end) => {
  const opened = page()
  connect.mockImplementationOnce(async () => {
    await Promise.resolve()
    end(opened)
    // Leaving or closing may disconnect too. Forgetting that call leaves only the close after the
    // late completion to be counted.
    disconnect.mockClear()
    return ok
  })
  expect((await opened.connection.open('minglue', 'MG1')).code).not.toBe(200)
  expect(opened.connection.isConnected.value).toBe(false)
  expect(disconnect).toHaveBeenCalledOnce()
})
