import { beforeEach, describe, expect, it, vi } from 'vitest'
import { boundPanelOf, ensureBoundBadgeReady } from './boundPanel'
import { calibrateBadgeConnection } from './calibration'
import { parseDeviceFileList } from './deviceFiles'
import { connectBadge, scanBadges } from './scan'
import { readScannedPanel } from './scannedPanel'
import { randomOf } from './testing/clock'
import { TrialWorld } from './testing/world'

describe('the file list', () => {
  const row = '7|R7.mp3|1000|1|100|160|9f|40|0|16000|1|20|80|3'

  it('is read by the columns of the phone’s system', () => {
    const [android] = parseDeviceFileList(row, 'android')
    expect(android).toMatchObject({
      sn: 7,
      fileName: 'R7.mp3',
      size: 1000,
      crc: '9f',
      opusFrameSize: 20,
      marksCount: 3,
    })
    expect(parseDeviceFileList(`${row};${row}`, 'ios')[1]).toMatchObject({ frameMsX2: 20, bitrateBps: 80 })
    expect(parseDeviceFileList('', 'harmony')).toEqual([])
    expect(parseDeviceFileList('7|R7.mp3|1000||100|160||40||||||', 'ios')).toMatchObject([
      { scene: 0, crc: '' },
    ])
  })

  it.each([
    [`${row};`, 'android', '背板文件列表第 2 行应为 14 列，实际为 1 列'],
    [row.slice(0, -2), 'android', '背板文件列表第 1 行应为 14 列，实际为 13 列'],
    [row.replace('R7.mp3', ''), 'android', '背板文件列表第 1 行缺少 fileName'],
    [row.replace('1000', 'x'), 'android', '背板文件列表第 1 行的 size 不是有效数字'],
    [row, 'windows', '不支持的背板文件列表平台：windows'],
  ])('is refused as a whole: %s', (items, platform, message) => {
    expect(() => parseDeviceFileList(items, platform)).toThrow(message)
  })
})

describe('the bound panel', () => {
  const group = (...devices: object[]) => [{ estateId: 11, deviceInfoList: devices }]
  const panel = { deviceCategoryCode: 'DEVICE_BACKPLANE', deviceNo: 'AA' }

  it('is the one back panel of the current project', () => {
    expect(boundPanelOf(group({ deviceCategoryCode: 'DEVICE_GP' }, panel), '11')).toBe('AA')
    expect(boundPanelOf(group(panel), '12')).toBe('')
    expect(boundPanelOf(group(), '11')).toBe('')
  })

  it.each([
    [{}, '11', 'BOUND_DEVICE_RESPONSE_INVALID'],
    [[{ estateId: '11' }], '11', 'BOUND_DEVICE_RESPONSE_INVALID'],
    [group(panel, panel), '11', 'MULTIPLE_BOUND_BACKPLATES'],
    [group({ ...panel, deviceNo: '' }), '11', 'BOUND_DEVICE_MAC_MISSING'],
    [group(panel), '', 'CURRENT_ESTATE_MISSING'],
  ])('is unknown when the answer is odd', (answer, estateId, code) => {
    expect(() => boundPanelOf(answer, estateId)).toThrow(expect.objectContaining({ code }))
  })
})

it('reads scan records with numbers and flags as text, and refuses others', () => {
  const record = { deviceId: 'd', mac: 'm', rssi: '-50', supportWifi: '1', name: 'n' }
  expect(readScannedPanel(record)).toEqual({ ...record, rssi: -50, supportWifi: true })
  expect(readScannedPanel({ mac: 'm' })).toBeUndefined()
  expect(() => readScannedPanel({ ...record, rssi: 'near' })).toThrow('背板扫描字段 rssi 不是有效数字')
  expect(() => readScannedPanel({ ...record, supportWifi: 'yes' })).toThrow(
    '背板扫描字段 supportWifi 不是有效布尔值',
  )
})

describe('the connection', () => {
  let world: TrialWorld
  const connect = async () => {
    await world.launch()
    await world.clock.pass(10_000)
    return world.app.sync
  }
  const code = (thrown: { code: string }) => thrown.code
  beforeEach(() => {
    world = new TrialWorld(randomOf(1))
  })

  it('keeps another panel out until the connected one is let go', async () => {
    const sync = await connect()
    expect(await scanBadges(sync).catch(code)).toBe('BACKPLATE_ALREADY_CONNECTED')
    expect(await scanBadges(sync, world.panels[1].mac).catch(code)).toBe('BACKPLATE_ALREADY_CONNECTED')
    expect(await scanBadges(sync, world.panels[0].mac.toLowerCase())).toEqual({ reuseCurrent: true })
  })

  it('is made only to a panel that the server knows', async () => {
    world.session = { userId: 'u2', estateId: 'A' }
    const sync = await connect()
    const { deviceId, mac, name } = { ...world.panels[0], deviceId: world.panels[0].mac }
    const panel = { deviceId, mac, name, idMark: '', rssi: 0, supportWifi: true }
    expect(await connectBadge(sync, panel).catch(code)).toBe('SERVER_DEVICE_NOT_BOUND')
  })

  it('survives a reload of the app without a new search', async () => {
    await connect()
    await world.restart()
    world.log = []
    await world.clock.pass(10_000)
    expect(world.app.sync.device).toMatchObject({
      connectionStatus: 'prepared',
      selectedDevice: { name: 'P1' },
    })
    expect(world.log.join('\n')).not.toContain('开始定向扫描')
  })

  it('leaves the page’s list to the newer of two searches, and filters by maker but on HarmonyOS', async () => {
    world.session = { userId: '', estateId: '' }
    world.os = 'harmonyos'
    const { sync } = await world.launch().then(() => world.app)
    const filters = vi.spyOn(sync.phone.panel, 'startScan')
    await Promise.all([scanBadges(sync), scanBadges(sync, world.panels[1].mac)])
    await world.clock.pass(1_000)
    expect(sync.device.devices.map(({ name }) => name)).toEqual(['P2'])
    expect(filters.mock.calls).toEqual([[{ namePrefix: '' }]])
  })

  it('counts as busy while the panel records: no questions about its battery', async () => {
    world.panels[0].recording = true
    Object.assign(world.memory, { deviceId: world.panels[0].mac, isConnected: true })
    world.session = { userId: '', estateId: '' }
    await world.launch()
    const ask = vi.spyOn(world.app.sync.phone.panel, 'ask')
    expect(await calibrateBadgeConnection(world.app.sync)).toMatchObject({ recording: true, ready: true })
    await world.clock.pass(5_000)
    expect(world.app.sync.device.connectionStatus).toBe('prepared')
    expect(ask).not.toHaveBeenCalled()
  })

  it('gives a silent panel up after a while, and finds it the next time', async () => {
    const sync = await connect()
    await sync.phone.panel.disconnect()
    await calibrateBadgeConnection(sync)
    world.radio.lost = 1
    const ready = ensureBoundBadgeReady(sync)
    await world.clock.pass(31_000)
    expect(await ready).toBe(false)
    expect(sync.store.syncStatus).toBe('WAITING_DEVICE')
    world.radio.lost = 0
    const again = ensureBoundBadgeReady(sync)
    await world.clock.pass(10_000)
    expect(await again).toBe(true)
  })
})
