import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { useBadgeConnection } from '@/composables/useBadgeConnection'
import { simulatedBadge } from '@/platform/badge/library'
import { standIn } from '@/platform/phone'
import { sampleDevices, type SimulatedDevice } from '@/platform/simulator/devices'
import { useBadgeWifiSetup } from './useBadgeWifiSetup'

const sample = sampleDevices.find(({ maker }) => maker === 'minglue')!
const [{ ssid, key }] = sample.networks
const undo: (() => void)[] = []
beforeEach(() => vi.useFakeTimers())
afterEach(() => {
  undo.splice(0).forEach(step => step())
  vi.useRealTimers()
})

function setUp({ badge = {} as Partial<SimulatedDevice>, password = key, goesOn = true } = {}) {
  const phone = { bluetooth: true }
  const device = { ...sample, ...badge }
  const library = simulatedBadge({
    badges: () => [device],
    isBluetoothOn: () => phone.bluetooth,
    configs: {},
  })
  const restart = vi.fn(library.restart)
  const finished = vi.fn()
  const scope = effectScope()
  undo.push(
    () => scope.stop(),
    standIn('badge', { ...library, restart }),
    standIn('bluetooth', { bluetoothState: async () => ({ available: phone.bluetooth }) }),
    standIn('dialogs', { showToast() {}, ask: async () => goesOn }),
  )
  const setup = scope.run(() =>
    useBadgeWifiSetup({
      connection: useBadgeConnection(),
      getDeviceNo: () => sample.sn,
      getDistributeWifiList: () => [
        { ssid: 'Earlier', key: '' },
        { ssid, key: password },
      ],
      finishInitialCard: finished,
    }),
  )!
  const failure = () => setup.connectStep.value.steps.find(step => step.checkFail)?.failTitle
  return { ...setup, phone, restart, finished, failure, leave: () => scope.stop() }
}

it.each([
  ['succeeds with the last network', {}, undefined, 1],
  ['goes on when the user accepts to end a recording', { badge: { recording: true } }, undefined, 1],
  [
    'spares a recording when the user declines',
    { badge: { recording: true }, goesOn: false },
    '设备重启失败',
    0,
  ],
  ['fails on a wrong password', { password: 'wrong-one' }, 'WIFI密码验证错误', 1],
  ['fails on a flat badge', { badge: { battery: 0 } }, '蓝牙已断开，请确保工牌、手机蓝牙开启', 0],
  ['fails on a refusal', { badge: { refuses: true } }, '蓝牙已断开，请确保工牌、手机蓝牙开启', 0],
])('%s', async (_, world, failure, restarts) => {
  const setup = setUp(world)
  void setup.distributeConfig(true)
  await vi.runAllTimersAsync()
  expect([setup.failure(), setup.isConnectFail.value]).toEqual([failure, !!failure])
  expect(setup.finished.mock.calls).toEqual(failure ? [] : [[ssid]])
  expect(setup.restart).toHaveBeenCalledTimes(restarts)
})

it('blames Bluetooth, not the password, when it goes off during the restart', async () => {
  const setup = setUp()
  void setup.distributeConfig()
  await vi.advanceTimersByTimeAsync(5000)
  setup.phone.bluetooth = false
  await vi.runAllTimersAsync()
  expect(setup.failure()).toBe('请确保工牌、手机蓝牙开启')
})

it('runs one sequence at a time, and none after leaving', async () => {
  const setup = setUp()
  void setup.distributeConfig()
  await vi.advanceTimersByTimeAsync(900)
  void setup.distributeConfig()
  await vi.runAllTimersAsync()
  expect([setup.restart.mock.calls.length, setup.finished.mock.calls.length]).toEqual([1, 1])

  void setup.distributeConfig()
  await vi.advanceTimersByTimeAsync(5000)
  setup.leave()
  await vi.runAllTimersAsync()
  expect(setup.finished).toHaveBeenCalledOnce()
})
