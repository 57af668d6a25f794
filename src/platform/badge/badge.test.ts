import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { backPanel } from '../backPanel'
import { badge } from '../badge'
import { bluetoothState, connectedDevices } from '../bluetooth'
import { sampleDevices } from '../simulator/devices'
import { simulatedBadge } from './library'

it('answers where a phone has neither Bluetooth nor the makers’ libraries', async () => {
  expect(await badge.connect('x')).toMatchObject({ code: 'BADGE_UNAVAILABLE' })
  expect(await bluetoothState()).toEqual({ available: false })
  expect(backPanel.status()).toMatchObject({ connected: false, recording: false })
  backPanel.on(() => {})()
  for (const asked of [backPanel.init(), connectedDevices()])
    await expect(asked).rejects.toMatchObject({ reason: 'notAvailable' })
})

describe('a simulated badge', () => {
  const [device] = structuredClone(sampleDevices)
  const library = simulatedBadge({ badges: () => [device], isBluetoothOn: () => true, configs: {} })
  beforeEach(() => void vi.useFakeTimers())
  afterEach(() => void vi.useRealTimers())
  const after = async <T>(ms: number, asked: Promise<T>) => {
    await vi.advanceTimersByTimeAsync(ms)
    return asked
  }
  const setWifi = async (key: string) => {
    await after(1_000, library.connect(device.sn))
    const { data } = await after(200, library.config())
    await after(200, library.setConfig({ ...data, wifi: { ssid: device.networks[0].ssid, key } }))
    await after(200, library.restart())
    expect((await after(200, library.wifi())).code).toBe('DEVICE_OFFLINE')
    expect((await after(10_000, library.connect(device.sn))).code).toBe(200)
    return (await after(200, library.wifi())).data.connect
  }

  it('shows a wrong Wi-Fi password only after its restart', async () => {
    await library.init(device.maker)
    expect(await setWifi('wrong')).toBe(0)
    expect(await setWifi(device.networks[0].key)).toBe(1)
  })

  it('is not found by another maker’s library, and records once at a time', async () => {
    expect((await library.init('unknown')).code).toBe(-1)
    expect((await after(12_000, library.connect(device.sn))).code).toBe('SEARCH_DEVICE_TIMEOUT')
    await library.init(device.maker)
    await after(1_000, library.connect(device.sn))
    expect((await after(200, library.startRecording())).code).toBe(200)
    expect((await after(200, library.startRecording())).code).toBe(24)
    expect((await after(200, library.stopRecording())).code).toBe(200)
    expect((await after(200, library.stopRecording())).code).toBe(25)
  })
})
