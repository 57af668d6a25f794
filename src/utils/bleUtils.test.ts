import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import type { BadgeConfig } from '@/platform/badge'
import { PhoneError, standIn } from '@/platform/phone'
import { storage } from '@/platform/storage'
import {
  combineProtocol,
  getBadgeConfiguredWifi,
  getConnectedBleDevices,
  initBadgeSdk,
  setBadgeWifiList,
  writeCommandFrame,
} from './bleUtils'

const bytes = (frames: ArrayBuffer[]) => frames.map(frame => [...new Uint8Array(frame)])
const restore: (() => void)[] = []
beforeEach(() => storage.clear())
afterEach(() => restore.splice(0).forEach(back => back()))

describe('command frames', () => {
  it('hold up to 100 bytes, and a flag on the last one beyond that', () => {
    const [[marker, ...empty]] = bytes(combineProtocol(7))
    expect(empty).toEqual([7, 0])
    expect(bytes(combineProtocol(7, 'a'.repeat(100))).map(frame => [frame.length, frame[2]])).toEqual([
      [103, 100],
    ])
    const [first, last] = bytes(combineProtocol(7, 'a'.repeat(101)))
    expect([first.length, ...first.slice(0, 4)]).toEqual([104, marker, 7, 101, 0])
    expect(last).toEqual([marker, 7, 2, 1, 97])
  })

  it('carry the low byte of each character, and records as JSON', () => {
    expect(bytes(combineProtocol(1, '中'))[0].slice(3)).toEqual([0x2d])
    expect(String.fromCharCode(...bytes(combineProtocol(1, { a: 1 }))[0].slice(3))).toBe('{"a":1}')
  })

  it('answer a record when the badge refuses them', async () => {
    const writeToDevice = async () => Promise.reject(new PhoneError('failed', 'no device', 10006))
    restore.push(standIn('bluetooth', { writeToDevice }))
    expect(await writeCommandFrame(new ArrayBuffer(3))).toMatchObject({ code: 10006, msg: 'no device' })
  })
})

it('asks for connected devices from the second time on, and opens Bluetooth for it', async () => {
  let opened = false
  const connectedDevices = async () => {
    if (!opened) throw new PhoneError('failed', 'closed', 10000)
    return [{ deviceId: 'd', name: 'n' }]
  }
  restore.push(standIn('bluetooth', { connectedDevices, openBluetooth: async () => void (opened = true) }))
  expect(await getConnectedBleDevices()).toMatchObject({ code: '-2', msg: '获取已连接的设备失败' })
  expect(await getConnectedBleDevices()).toMatchObject({ code: 0, data: [{ deviceId: 'd' }] })
  const refuse = async () => Promise.reject(new PhoneError('failed', 'off', 10001))
  opened = false
  restore.push(standIn('bluetooth', { openBluetooth: refuse }))
  expect(await getConnectedBleDevices()).toMatchObject({ code: 10000, msg: 'closed' })
})

describe('the badge’s Wi-Fi', () => {
  const config: BadgeConfig = {
    wifi: { ssid: '', key: '' },
    rec: { rectrl: 4 },
    sys: { led: true, udisk: false, eco: 2 },
  }
  const setConfig = vi.fn(async (_: BadgeConfig) => ({ code: 200, data: null, msg: '' }))
  const init = async () => ({ code: 200, data: null, msg: '' })
  beforeEach(() => {
    setConfig.mockClear()
    restore.push(
      standIn('badge', { init, setConfig, config: async () => ({ code: 200, data: config, msg: '' }) }),
    )
  })

  it.each([
    ['minglue', [], '-1', 'Wi-Fi列表不能为空'],
    ['hlv', [{ ssid: 'a', key: 'k' }], '-1', '暂不支持此设备设置Wi-Fi列表'],
    [
      'minglue',
      [
        { ssid: 'a', key: 'k' },
        { ssid: '', key: 'k' },
      ],
      '-1',
      '设置Wi-Fi列表部分成功',
    ],
    ['minglue', [{ ssid: 'a', key: 'k' }], 200, '设置Wi-Fi列表成功'],
  ])('of %s is set to %o: %s', async (provider, list, code, msg) => {
    await initBadgeSdk(provider)
    expect(await setBadgeWifiList(list)).toMatchObject({ code, msg })
  })

  it('is written with all other settings as they were, and read only where there is one', async () => {
    await initBadgeSdk('minglue')
    await setBadgeWifiList([{ ssid: 'a', key: 'k' }])
    expect(setConfig).toHaveBeenCalledWith({ ...config, wifi: { ssid: 'a', key: 'k' } })
    expect(await getBadgeConfiguredWifi()).toEqual({ code: 200, data: {}, msg: '获取配置的Wi-Fi成功' })
  })
})
