/*
 * Mounts the badge panel over a faked backend and a faked clock, and compares what it draws with
 * what it lets a finger tap. The two differ for a while after each change, so the tests move the
 * clock in steps and look in between. By default the badge is online, a recording is running and
 * one reception is waiting; a test replaces single entries of `backend.answers` to change that.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { mount } from '@/qv-base/testing/mount'
import { useBackend } from '@/qv-base/testing/backend'
import { setEstateInfoSync, setLoginInfoSync, setRoleInfoSync } from '@/qv-base/utils/store'
import { setCardPermission } from '@/utils/cardPermission'
import BadgePanel from './BadgePanel.vue'

const manager = 'GET /ai-voice/app/visit/manager'
const running = `${manager}/visit-audio-running`
let backend: ReturnType<typeof useBackend>
let panel: ReturnType<typeof mount<typeof BadgePanel>>

// Timers are faked before anything is mounted, so the delays of the panel run on the test's clock.
beforeEach(({ task }) => {
  vi.useFakeTimers()
  backend = useBackend({
    [`${manager}/device/provide`]: {
      data: { sn: 'DD1', provider: 'dudu', recordUploadPattern: 'SIMULTANEITY' },
    },
    [`${manager}/wifi-status`]: { data: { onlineStatus: 1, electricity: 70 } },
    [running]: { data: { serviceStatus: 1 } },
    'GET /ai-voice/app/visit/waiting-audio/page': {
      data: { content: [{ id: '1', audioName: '许诺的客户笔记' }] },
    },
  })
  // The id of the test serves as the user id, so no two tests run as the same user.
  setLoginInfoSync({ userinfo: { id: task.id, name: '', phone: '' } })
  setEstateInfoSync({ id: '1', tenantId: '11' })
  setRoleInfoSync({ estateRole: { roleCode: 'consultant', roleName: '' } })
  setCardPermission(['*'])
})
afterEach(() => {
  backend.end()
  vi.useRealTimers()
})

/**
 * The async form lets promises settle as well, so `pass()` with 0 ms delivers answers that are
 * ready without using up a delay.
 */
const pass = (ms = 0) => vi.advanceTimersByTimeAsync(ms)
/**
 * A second call overwrites `panel`, so a test that opens twice has to unmount the first one
 * itself.
 */
function open() {
  panel = mount(BadgePanel)
  panel.view.reload()
}
const drawn = () => panel.root.textContent
/** The buttons that act on the badge or on a waiting reception, as far as a finger can hit them. */
const enabled = () =>
  [...panel.root.querySelectorAll('button')]
    .filter(button => !button.disabled && !button.closest('[inert]'))
    .map(button => button.getAttribute('aria-label') ?? button.textContent.trim())

it('takes no tap for "结束录音" in the moment in which it appears', async () => {
  open()
  await pass()
  expect(drawn()).toContain('结束录音')
  // No time has passed since the button was drawn, so a tap meant for what was there before must
  // not end the recording.
  expect(enabled()).not.toContain('结束录音')
  await pass(1000)
  expect(enabled()).toContain('结束录音')
})

it('draws the last state at once when the tab opens again, without taking taps until it is confirmed', async () => {
  open()
  await pass(1000)
  panel.unmount()
  open()
  // Nothing has been awaited since the second mount, so this text can only come from a state that
  // outlived the first panel.
  expect(drawn()).toMatch(/录音中.*结束录音.*等待匹配.*许诺的客户笔记/)
  expect(enabled()).toEqual([])
  // The recording has ended meanwhile, so the remembered "结束录音" must give way to "开始录音" once the
  // server has answered.
  backend.answers[running] = { data: { serviceStatus: 2 } }
  await pass(1000)
  expect(enabled()).toContain('开始录音')
})

it('takes taps on waiting receptions only after the running time has moved them down', async () => {
  const answer = { data: { serviceStatus: 1 } }
  // The answer takes 5 s: at 4 s the list is drawn but locked, at 5.1 s the running time has just
  // appeared above it, and at 6.1 s the list takes taps.
  backend.answers[running] = () => new Promise(resolve => setTimeout(resolve, 5000, answer))
  open()
  await pass(4000)
  expect(drawn()).toContain('许诺的客户笔记')
  expect(enabled()).not.toContain('忽略全部')
  await pass(1100)
  expect(drawn()).toContain('录音中')
  expect(enabled()).not.toContain('忽略全部')
  await pass(1000)
  expect(enabled()).toContain('忽略全部')
})

it('offers to connect again when the running recording cannot be asked for', async () => {
  backend.answers[running] = new Error('offline')
  open()
  await pass(1000)
  expect(enabled()).toContain('重新连接')
  backend.answers[running] = { data: { serviceStatus: 1 } }
  await panel.tap('重新连接')
  await pass(1000)
  expect(enabled()).toContain('结束录音')
})

it('reports a badge as offline only when the server still cannot reach it', async () => {
  const goOnline = (onlineStatus: number) =>
    (backend.answers[`${manager}/wifi-status`] = { data: { onlineStatus } })
  goOnline(0)
  open()
  await pass(1000)
  // The badge is back before the tap, so the new attempt has to ask the server again instead of
  // repeating the old result.
  goOnline(1)
  await panel.tap('重新连接')
  await pass(1000)
  expect(enabled()).toContain('结束录音')
  expect(drawn()).not.toContain('反馈未连接')
  goOnline(0)
  // Within these 11 s the panel has to notice the loss by itself, as "重新连接" is tapped right
  // afterwards.
  await pass(11_000)
  await panel.tap('重新连接')
  await pass(1000)
  expect(drawn()).toContain('反馈未连接')
})

it('explains a waiting reception also for a badge that it does not drive', async () => {
  // There is no `recordUploadPattern` here; for such a record `updateCardActionType` returns the
  // mode it was given.
  backend.answers[`${manager}/device/provide`] = { data: { sn: 'LG1', provider: 'minglue' } }
  backend.answers['POST /ai-voice/app/virtually/visit/record'] = {
    data: { content: [{ id: '1', audioName: '许诺的客户笔记', syncAudio: 1, mateAudioId: '0' }] },
  }
  open()
  await pass(2000)
  await panel.tap('许诺的客户笔记')
  await pass()
  expect(drawn()).toContain('录音暂未同步')
})
