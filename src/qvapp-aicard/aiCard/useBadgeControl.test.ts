import { beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { mountSetup } from '@/qv-base/testing/mount'
import { checkCardPermission } from '@/utils/cardPermission'
import { RECORDING } from './control/rules'
import { useBadgeControl } from './useBadgeControl'

vi.mock('@/qv-base/utils/roles', () => ({ isConsultantRole: () => true }))
vi.mock('@/utils/cardPermission', async original => ({
  ...(await original<object>()),
  checkCardPermission: vi.fn(),
}))
beforeEach(() => void vi.mocked(checkCardPermission).mockReturnValue(true))

const manager = 'GET /ai-voice/app/visit/manager'
const openPanel = () =>
  mountSetup(() =>
    useBadgeControl({
      hint: { open() {}, editType() {}, editOnPositive() {}, getType: () => '', close() {} },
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

it.each(['asking', 'starting'])(
  'shows a start that was %s when its tab was left and opened again',
  async step => {
    const { panel, release } = await setUp(step)
    panel.result.pause()
    panel.unmount()
    const again = openPanel()
    void again.result.refresh()
    await new Promise(done => setTimeout(done, 20))
    release()
    await expect.poll(() => isRecording(again)).toBe(true)
  },
)

it('shows a recording that runs although the answer to its start got lost', async () => {
  const { panel, release } = await setUp('starting', true)
  release()
  await expect.poll(() => isRecording(panel)).toBe(true)
})

it('opens the panel again although the badge never answers the start before', async () => {
  const done = async () => ({ code: 200, data: null, msg: '' })
  const startRecording = vi.fn(() => new Promise(() => {}))
  const putBack = [
    standIn('bluetooth', {
      bluetoothState: async () => ({ available: true }),
      openBluetooth: done,
      connectedDevices: async () => [],
    }),
    standIn('badge', {
      ...{ init: done, connect: done, disconnect: done, battery: done, startRecording },
      onDisconnect: () => () => {},
      wifi: async () => ({ code: 200, data: { connect: 0 }, msg: '' }),
    }),
  ]
  const backend = useBackend({
    [`${manager}/device/provide`]: {
      data: { sn: 'SN1', provider: 'hlv', recordUploadPattern: 'SIMULTANEITY' },
    },
    [`${manager}/wifi-status`]: { data: { onlineStatus: 0 } },
    [`${manager}/visit-audio-running`]: { data: { serviceStatus: 2 } },
  })
  onTestFinished(() => {
    vi.useRealTimers()
    backend.end()
    for (const restore of putBack) restore()
  })
  const panel = openPanel()
  void panel.result.refresh()
  await expect.poll(() => panel.result.isSearching.value).toBe(false)
  panel.result.changeBlue({ action: 'startRecordBlue' })
  await expect.poll(() => startRecording.mock.calls.length).toBe(1)
  panel.unmount()
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  const again = openPanel()
  void again.result.refresh()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(again.result.isSearching.value).toBe(false)
})
