/*
 * Checks that the switch for automatic reception shows the latest known state, once on
 * useAutoReceive alone and once through the mounted console menu. Both cases steer when and what
 * the fake backend answers.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { hidePage, showPage } from '@/platform/pages/stack'
import { mount } from '@/qv-base/testing/mount'
import ConsoleMenu from './components/ConsoleMenu.vue'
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
  // The load began before the switch and still reports false. switchAutoReceive has invalidated
  // it, so the late answer must be dropped.
  answer({ data: false })
  await loaded
  expect(privacy.autoReceiveEnabled).toBe(true)
})

it('shows on the console what was switched on a page above it', async () => {
  const state = 'GET /vorane-audio/sysConfig/auto-receive'
  const backend = useBackend({ [state]: { data: false } })
  onTestFinished(() => backend.end())
  const { page, root } = mount(ConsoleMenu, { hasPrivacy: true, isReady: true })
  const entrance = () => [...root.querySelectorAll('button')].map(({ textContent }) => textContent).join()
  // The first answer must be in before the page is hidden, because the reread does nothing while
  // the state is undefined.
  await vi.waitFor(() => expect(entrance()).toContain('隐私保护 (未开启)'))
  hidePage(page)
  backend.answers[state] = { data: true }
  showPage(page)
  await vi.waitFor(() => expect(entrance()).toContain('隐私保护 (已开启)'))
})
