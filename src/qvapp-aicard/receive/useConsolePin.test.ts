/*
 * Checks that useConsolePin changes nothing on the server while the current pin is unknown, and
 * that it looks the pin up again on the next toggle.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { useConsolePin } from './useConsolePin'

const lookup = 'GET /saas/app/page-config/top-up'

it('neither suggests nor repeats a pin that it could not look up', async () => {
  const backend = useBackend({ [lookup]: { code: '500', msg: '繁忙' } })
  const ask = vi.fn(async () => true)
  const putBack = standIn('dialogs', { ask })
  onTestFinished(() => {
    putBack()
    backend.end()
  })
  // Leaves out the lookups, so that only requests that would change the pin are counted.
  const changes = () => backend.paths().filter(path => !path.startsWith(lookup))
  const pin = useConsolePin()
  await pin.getZhiding()
  await pin.checkGuideForTop()
  await pin.toggle()
  expect([ask.mock.calls, changes()]).toEqual([[], []])

  // The lookup now finds an existing pin, so the first toggle reports success without sending a
  // change; the second one cancels it.
  backend.answers[lookup] = { data: { id: '9', ifHidden: false } }
  await pin.toggle()
  expect([backend.toasts.at(-1), changes()]).toEqual(['置顶成功', []])
  await pin.toggle()
  expect(changes()).toEqual([expect.stringMatching(/\/cancel$/)])
})
