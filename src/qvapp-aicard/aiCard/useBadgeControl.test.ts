import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { events } from '@/platform/events'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mountSetup } from '@/qv-base/testing/mount'
import { checkCardPermission } from '@/utils/cardPermission'
import type { HintOptions } from './control/hints'
import { IDLE, Link, RECORDING } from './control/rules'
import { useBadgeControl } from './useBadgeControl'

vi.mock('@/qv-base/utils/roles', () => ({ isConsultantRole: () => true }))
vi.mock('@/utils/cardPermission', async original => ({
  ...(await original<object>()),
  checkCardPermission: vi.fn(),
}))
beforeEach(() => void vi.mocked(checkCardPermission).mockReturnValue(true))

const manager = 'GET /ai-voice/app/visit/manager'
const openPanel = (open = (_: HintOptions) => {}) =>
  mountSetup(() =>
    useBadgeControl({
      hint: { open, editType() {}, editOnPositive() {}, getType: () => '', close() {} },
      isBluetoothPopupOpen: () => false,
      openBluetoothPopup() {},
      openGuide() {},
      onEnded() {},
    }),
  )

/** A badge that the server reaches, and a start that waits until the test lets it go on. */
async function setUp(step: string, isLost = false) {
  let serviceStatus = 2
  let release = () => {}
  const held = new Promise<void>(done => (release = done))
  const wait = async (at: string) => void (at === step && isTapped && (await held))
  let isTapped = false
  const backend = useBackend({
    [`${manager}/device/provide`]: {
      data: { sn: 'SN1', provider: 'dudu', recordUploadPattern: 'SIMULTANEITY' },
    },
    [`${manager}/wifi-status`]: { data: { onlineStatus: 1 } },
    [`${manager}/visit-audio-running`]: async () => {
      const data = { serviceStatus }
      await wait('asking')
      return { data }
    },
    [`${manager}/start-visit-audio`]: async () => {
      await wait('starting')
      serviceStatus = 1
      return isLost ? new Error('request:fail') : {}
    },
  })
  onTestFinished(backend.end)
  const panel = openPanel()
  void panel.result.refresh()
  await expect.poll(() => panel.result.isSearching.value).toBe(false)
  isTapped = true
  panel.result.changeBlue({ action: 'startRecordWifi' })
  return { panel, release }
}
const isRecording = ({ result }: ReturnType<typeof openPanel>) =>
  !result.isSearching.value && result.drawn.value.behavioralState === RECORDING

/** Leaves the tab while a request is held back, and opens it again before `release` lets that go on. */
async function expectRecordingAgain(panel: ReturnType<typeof openPanel>, release: () => void) {
  panel.unmount()
  const again = openPanel()
  void again.result.refresh()
  await new Promise(done => setTimeout(done, 20))
  release()
  await expect.poll(() => isRecording(again)).toBe(true)
}

it.each(['asking', 'starting'])(
  'shows a start that was %s when its tab was left and opened again',
  async step => {
    const { panel, release } = await setUp(step)
    panel.result.pause()
    await expectRecordingAgain(panel, release)
  },
)

it('shows a recording that runs although the answer to its start got lost', async () => {
  const { panel, release } = await setUp('starting', true)
  release()
  await expect.poll(() => isRecording(panel)).toBe(true)
})

/** The panel of a badge beside the phone that the server doesn't reach. */
async function openNear(library: Record<string, unknown> = {}) {
  const done = async () => ({ code: 200, data: null, msg: '' })
  const putBack = [
    standIn('bluetooth', {
      bluetoothState: async () => ({ available: true }),
      openBluetooth: done,
      connectedDevices: async () => [],
    }),
    standIn('badge', {
      ...{ init: done, connect: done, disconnect: done, battery: done },
      ...{ startRecording: done, stopRecording: done, onDisconnect: () => () => {} },
      wifi: async () => ({ code: 200, data: { connect: 0 }, msg: '' }),
      ...library,
    }),
  ]
  const server = { isOffline: false, serviceStatus: 2, onlineStatus: 0 }
  const answer = (data: () => unknown) => () =>
    server.isOffline ? new Error('request:fail') : { data: data() }
  const device = { sn: 'SN1', provider: 'hlv', recordUploadPattern: 'SIMULTANEITY' }
  const backend = useBackend({
    [`${manager}/device/provide`]: answer(() => device),
    [`${manager}/wifi-status`]: answer(() => ({ onlineStatus: server.onlineStatus })),
    [`${manager}/visit-audio-running`]: answer(() => ({ serviceStatus: server.serviceStatus })),
    [`${manager}/start-visit-audio`]: answer(() => (server.serviceStatus = 1)),
    [`${manager}/stop-visit-audio`]: answer(() => (server.serviceStatus = 2)),
  })
  onTestFinished(() => {
    vi.useRealTimers()
    backend.end()
    for (const restore of putBack) restore()
  })
  const hints: HintOptions[] = []
  const panel = openPanel(hint => hints.push(hint))
  void panel.result.refresh()
  await expect.poll(() => panel.result.isSearching.value).toBe(false)
  return { server, backend, hints, panel }
}

it.each([
  ['without another search', () => {}],
  ['while the badge is searched for again', () => events.emit('networkBack')],
])('ends a recording that could not be ended offline, %s', async (_, beforeRetry) => {
  const { server, hints, panel } = await openNear()
  const { changeBlue, drawn, isSearching } = panel.result
  changeBlue({ action: 'startRecordBlue' })
  await expect.poll(() => isRecording(panel)).toBe(true)
  server.isOffline = true
  changeBlue({ action: 'endRecordBlue' })
  await expect.poll(() => hints.length && !isSearching.value).toBe(true)
  expect(isRecording(panel)).toBe(true)
  server.isOffline = false
  beforeRetry()
  hints[0].onPositive!()
  await expect.poll(() => server.serviceStatus).toBe(2)
  await expect.poll(() => drawn.value.behavioralState).toBe(IDLE)
})

it('tells the server of a recording that was started offline, once the network is back', async () => {
  const { server, panel } = await openNear({ isRecording: async () => ({ code: 200, data: 1, msg: '' }) })
  server.isOffline = true
  panel.result.changeBlue({ action: 'startRecordBlue' })
  await expect.poll(() => isRecording(panel)).toBe(true)
  server.isOffline = false
  events.emit('networkBack')
  await expect.poll(() => server.serviceStatus).toBe(1)
  await expect.poll(() => isRecording(panel)).toBe(true)
})

it.each([
  ['is back on its Wi-Fi', 1],
  ['has left the reach of Bluetooth', 0],
])(
  'keeps a recording that was started offline while the badge %s and cannot be asked',
  async (_, onlineStatus) => {
    let isNear = true
    let isConnected = false
    const answer = (isReached: boolean, data: unknown = null) => ({
      code: isReached ? 200 : 'OFFLINE',
      data,
      msg: '',
    })
    const { server, panel } = await openNear({
      connect: async () => answer((isConnected = isNear)),
      disconnect: async () => answer(!(isConnected = false)),
      isRecording: async () => answer(isConnected, isConnected ? 1 : null),
    })
    const { changeBlue, drawn, isSearching } = panel.result
    server.isOffline = true
    changeBlue({ action: 'startRecordBlue' })
    await expect.poll(() => isRecording(panel)).toBe(true)
    Object.assign(server, { isOffline: false, onlineStatus })
    isNear = false
    events.emit('networkBack')
    await expect.poll(() => isSearching.value).toBe(true)
    await expect.poll(() => isSearching.value).toBe(false)
    expect(drawn.value).toMatchObject({ behavioralState: RECORDING, cardDeviceStatus: Link.unknown })
    isNear = true
    events.emit('networkBack')
    await expect.poll(() => server.serviceStatus).toBe(1)
    await expect.poll(() => isRecording(panel)).toBe(true)
  },
)

it('shows a recording whose start was tried again when its tab was left and opened again', async () => {
  const { server, backend, hints, panel } = await openNear()
  const start = `${manager}/start-visit-audio`
  backend.answers[start] = { code: '1' }
  panel.result.changeBlue({ action: 'startRecordBlue' })
  await expect.poll(() => hints.length).toBe(1)
  let release = () => {}
  const held = new Promise<void>(done => (release = done))
  backend.answers[start] = async () => (await held, (server.serviceStatus = 1), {})
  hints[0].onPositive!()
  await expectRecordingAgain(panel, release)
})

it('opens the panel again although the badge never answers the start before', async () => {
  const startRecording = vi.fn(() => new Promise(() => {}))
  const { panel } = await openNear({ startRecording })
  panel.result.changeBlue({ action: 'startRecordBlue' })
  await expect.poll(() => startRecording.mock.calls.length).toBe(1)
  panel.unmount()
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  const again = openPanel()
  void again.result.refresh()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(again.result.isSearching.value).toBe(false)
})
