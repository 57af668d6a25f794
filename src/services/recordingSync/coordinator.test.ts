import { beforeEach, describe, expect, it, vi } from 'vitest'
import type { PanelEventType } from '@/platform/backPanel'
import { PhoneError } from '@/platform/phone'
import {
  BLE_RETRY_DELAYS,
  FILE_LIST_RETRY_DELAYS,
  FOREGROUND_RETRY_DELAYS,
  TRANSFER_STALL_TIMEOUT,
} from './constants'
import { handleBadgeEvent } from './listen'
import { switchTransferChannel } from './manualSwitch'
import { syncNow } from './passes'
import { scanBadges, stopScan } from './scan'
import { randomOf } from './testing/clock'
import { TrialWorld } from './testing/world'
import { requestRecordingSync } from './wakes'

let world: TrialWorld
beforeEach(() => {
  world = new TrialWorld(randomOf(7))
})

const store = () => world.app.sync.store
const pass = (seconds: number) => world.clock.pass(seconds * 1000)
const times = (text: string) => world.log.filter(line => line.includes(text)).length
const statuses = () => store().tasks.map(({ status }) => status)
function record(size = 400, device = world.panels[0]) {
  world.record(device, true)
  world.clock.time += 90_000
  world.record(device, false, size)
}
const reopen = () => {
  world.app.hide()
  world.app.show()
}
const tell = (type: PanelEventType, errorCode = '', data = {}) => {
  const { sn, fileName, useWifi } = world.app.sync.transfer.attempt!
  handleBadgeEvent(world.app.sync, {
    type,
    deviceId: '',
    errorCode,
    errorMessage: errorCode,
    message: '',
    data: { sn, fileName, useWifi, ...data },
  })
}

describe('wakes', () => {
  it('looks once after the launch, and more than once when the app comes back', async () => {
    await world.launch()
    world.app.show()
    await pass(30)
    expect(times('同一前台周期已登记，合并重复唤醒')).toBe(1)
    const first = times('发起背板文件列表查询')
    reopen()
    await pass(30)
    expect(times('发起背板文件列表查询') - first).toBe(FILE_LIST_RETRY_DELAYS.length)
    expect(store().syncStatus).toBe('WAITING_DEVICE_FILE')
  })

  it('repeats wakes that came during a pass once, after it', async () => {
    record()
    await world.launch()
    await pass(8)
    const { sync } = world.app
    const wakes = [
      requestRecordingSync(sync, 'network-restored'),
      requestRecordingSync(sync, 'network-restored'),
    ]
    await pass(120)
    await Promise.all(wakes)
    expect(times('唤醒同步任务 {"trigger":"network-restored"}')).toBe(1)
    expect(statuses()).toEqual(['COMPLETED'])
  })

  it('waits for the end of a recording, whoever wakes it', async () => {
    await world.launch()
    await pass(10)
    world.record(world.panels[0], true)
    await requestRecordingSync(world.app.sync, 'manual-retry')
    expect(store().syncStatus).toBe('WAITING_RECORDING_END')
    world.record(world.panels[0], false)
    await pass(90)
    expect(statuses()).toEqual(['COMPLETED'])
  })

  it('disturbs a panel that refuses as busy less and less', async () => {
    await world.launch()
    await pass(10)
    const ask = vi.spyOn(world.app.sync.phone.panel, 'ask')
    ask.mockRejectedValue(new PhoneError('busy', '', 'BUSY_RECORDING'))
    record()
    await pass(300)
    expect(ask.mock.calls.length).toBeLessThan(10)
    ask.mockRestore()
    await pass(170)
    expect(statuses()).toEqual(['COMPLETED'])
  })

  it.each([
    ['', () => {}],
    [', begun while the app looks for what it has missed,', reopen],
  ])(
    'believes the panel that a recording%s has ended, although the library still reports it',
    async (_, look) => {
      world.endLag = 2_000
      await world.launch()
      await pass(10)
      look()
      world.record(world.panels[0], true)
      await pass(30)
      world.record(world.panels[0], false)
      await pass(90)
      expect(statuses()).toEqual(['COMPLETED'])
    },
  )

  it.each([
    ['opened', reopen],
    ['launched', () => world.restart()],
  ])('fetches a recording also when the app is %s just after its end', async (_, open) => {
    world.endLag = 2_000
    await world.launch()
    await pass(10)
    world.record(world.panels[0], true)
    await pass(30)
    world.record(world.panels[0], false)
    await open()
    await pass(90)
    expect(statuses()).toEqual(['COMPLETED'])
  })

  it.each([0, 14.9])(
    'leaves a panel that comes back %d s after the last search for it has begun to the library, which connects to it',
    async seconds => {
      const [panel] = world.panels
      await world.launch()
      await pass(10)
      panel.near = false
      world.look()
      record()
      reopen()
      const before = times('开始定向扫描')
      await world.until(() => times('开始定向扫描') - before > FOREGROUND_RETRY_DELAYS.length)
      await pass(seconds)
      panel.near = true
      world.look()
      await pass(90)
      expect(statuses()).toEqual(['COMPLETED'])
      expect(world.app.sync.link.isScanning).toBe(false)
    },
  )

  it('has nothing to do and reports nothing without a bound panel', async () => {
    world.session = { userId: 'u2', estateId: 'A' }
    await world.launch()
    await pass(20)
    expect(store()).toMatchObject({ syncStatus: 'WAITING_SERVER_BINDING', lastError: null })
  })
})

describe('one hopeless recording', () => {
  it('never keeps the others on the panel', async () => {
    record()
    record()
    await world.launch()
    world.server.refusesAudioOf = 'REC1.mp3'
    await pass(60)
    for (let show = 0; show < 2; show++) {
      reopen()
      await pass(90)
    }
    expect(statuses()).toEqual(['AUDIO_CREATE_FAILED', 'COMPLETED'])
    expect(store()).toMatchObject({ syncStatus: 'FAILED', lastError: { code: 'NO_AUDIO' } })
  })

  it('is tried again with all others that failed when the user asks for a sync', async () => {
    record()
    record()
    await world.launch()
    await world.until(() => statuses()[0] === 'UPLOADING')
    world.server.isOnline = false
    await world.until(() => statuses().includes('UPLOAD_FAILED'))
    await pass(60)
    world.server.isOnline = true
    void syncNow(world.app.sync)
    await pass(120)
    expect(statuses()).toEqual(['COMPLETED', 'COMPLETED'])
  })

  it('is sent from the phone though the panel is gone for good', async () => {
    record()
    await world.launch()
    await world.until(() => statuses()[0] === 'UPLOADING')
    world.panels[0].near = false
    world.look()
    await world.restart()
    await pass(60)
    expect(world.server.audios).toHaveLength(1)
    expect(statuses()).toEqual(['AUDIO_CREATED'])
  })
})

it('takes back the error of an upload that succeeds later, away from the panel', async () => {
  record()
  await world.launch()
  await world.until(() => statuses()[0] === 'UPLOADING')
  world.server.troubles.push('refused')
  await world.until(() => !!store().lastError)
  world.panels[0].near = false
  world.look()
  reopen()
  await pass(60)
  expect([statuses(), store().lastError]).toEqual([['AUDIO_CREATED'], null])
})

describe('the panel’s file list', () => {
  /** The answer to the next query, in place of the panel's own. */
  async function answer(items: string, deviceId = '') {
    const { sync } = world.app
    await pass(0)
    await world.until(() => !!sync.fileList.query)
    const nothing = { errorCode: '', errorMessage: '', message: '' }
    handleBadgeEvent(sync, { type: 'fileList', deviceId, data: { items }, ...nothing })
  }

  it('that ended early leaves no recording on the panel for good', async () => {
    record()
    await world.launch()
    await world.until(() => statuses()[0] === 'DEVICE_DELETE_PENDING')
    await world.restart()
    await answer('')
    await pass(5)
    expect([statuses(), world.panels[0].files.length]).toEqual([['COMPLETED'], 1])
    reopen()
    await pass(30)
    expect(world.problems(world.panels[0], 'A')).toEqual([])
  })

  it('that comes late never costs a new recording of an old name', async () => {
    record()
    await world.launch()
    const [{ sn, fileName, size, startTime }] = world.panels[0].files
    await pass(60)
    const old = [sn, fileName, size, 1, Math.round(startTime / 1000), 0, '', 0, 0, 0, 0, 0, 0, 0].join('|')
    record(500)
    await pass(1)
    await answer(old)
    await pass(60)
    reopen()
    await pass(90)
    expect(world.problems(world.panels[0], 'A')).toEqual([])
  })

  it('is that of the panel that was asked', async () => {
    await world.launch()
    await answer('1|OTHER.mp3|9|1|1|1||0|0|0|0|0|0|0', world.panels[1].mac)
    await pass(10)
    expect(store().tasks).toEqual([])
  })
})

describe('a panel that the server no longer binds to the user', () => {
  it('keeps its recordings, while one on the phone is still sent', async () => {
    record()
    record()
    await world.launch()
    await world.until(() => statuses()[0] === 'UPLOADING')
    world.server.unbind('u1', 'A')
    await pass(60)
    reopen()
    await pass(60)
    expect(world.server.audios.map(({ fileName }) => fileName)).toEqual(['REC1.mp3'])
    expect(world.panels[0].files).toHaveLength(2)
    expect(store()).toMatchObject({ syncStatus: 'WAITING_SERVER_BINDING', lastError: null })
  })
})

describe('a person who replaces a lost panel', () => {
  const names = () => world.app.sync.device.devices.map(({ name }) => name)

  it('finds others while the sync looks for the lost one, which it finds again later', async () => {
    await world.launch()
    await pass(10)
    world.panels[0].near = false
    world.look()
    reopen()
    const { sync } = world.app
    await world.until(() => !!sync.link.autoConnect)
    await scanBadges(sync)
    await pass(14)
    expect([names(), sync.device.scanStatus]).toEqual([['P2', 'P3'], 'scanning'])
    await stopScan(sync)
    reopen()
    await pass(60)
    expect([names(), sync.device.scanStatus]).toEqual([['P2', 'P3'], 'idle'])
    world.panels[0].near = true
    reopen()
    await pass(30)
    expect(sync.device).toMatchObject({ connectionStatus: 'prepared', selectedDevice: { name: 'P1' } })
  })
})

describe('a panel that was lost', () => {
  it.each([
    ['a piece of its recording on the phone', 'DOWNLOADING'],
    ['a recording that the server has', 'DEVICE_DELETE_PENDING'],
  ])('with %s does not keep its successor waiting, whose file has the same name', async (_, status) => {
    const [lost, , successor] = world.panels
    record(400, lost)
    record(350, successor)
    successor.near = false
    await world.launch()
    await world.until(() => statuses()[0] === status && !!store().tasks[0].downloadedBytes)
    lost.near = false
    successor.near = true
    world.look()
    world.server.bind('u1', 'A', successor.mac)
    reopen()
    await pass(200)
    expect(world.problems(successor, 'A')).toEqual([])
    expect(store().lastError).toBeNull()
  })
})

describe('a download over Bluetooth', () => {
  it('that falls silent is tried again from the same byte, a few times', async () => {
    record()
    await world.launch()
    await world.until(() => (store().tasks[0]?.downloadedBytes ?? 0) > 100)
    const speed = world.panels[0].bytesPerSecond
    speed.ble = 0
    await pass(TRANSFER_STALL_TIMEOUT / 1000 + 1)
    expect(store().tasks[0]).toMatchObject({
      status: 'DOWNLOAD_FAILED',
      lastError: { code: 'FILE_DOWNLOAD_STALL_TIMEOUT' },
    })
    for (const delay of BLE_RETRY_DELAYS) await pass((delay + TRANSFER_STALL_TIMEOUT) / 1000 + 5)
    expect(times('BLE 下载自动重试已用尽')).toBe(1)
    expect(store().syncStatus).toBe('FAILED')
    speed.ble = 20
    const staged = store().tasks[0].downloadedBytes
    store().retryTask('REC1.mp3')
    await pass(90)
    expect(times(`"offsetInBytes":${staged}`)).toBe(1 + BLE_RETRY_DELAYS.length)
    expect(statuses()).toEqual(['COMPLETED'])
  })

  it('does not depend on when the panel’s library answers its calls', async () => {
    record(600)
    await world.launch()
    await world.until(() => store().syncStatus === 'DISCOVERING')
    world.radio.slow = 1
    world.slowness = () => 18_000
    await pass(150)
    expect(times('停止无响应的文件传输')).toBe(0)
    expect([statuses(), store().lastError]).toEqual([['COMPLETED'], null])
  })

  it('lets go of recordings that have left the panel while it recorded', async () => {
    record()
    record()
    await world.launch()
    await world.until(() => !!store().tasks[0]?.downloadedBytes)
    world.record(world.panels[0], true)
    await pass(2)
    world.panels[0].files = []
    world.record(world.panels[0], false, 100)
    await pass(30)
    expect(statuses()).toEqual(['DOWNLOADING', 'DISCOVERED', 'COMPLETED'])
    // The second recording has the name of the first, of which a piece was on the phone.
    expect(world.server.audios.map(({ fileName, text }) => [fileName, text.slice(0, 3)])).toEqual([
      ['REC1.mp3', '<3>'],
    ])
    expect(world.files.size).toBe(0)
  })

  it('counts only when the staged file is as large as the panel says', async () => {
    record()
    await world.launch()
    await world.until(() => !!store().tasks[0]?.downloadedBytes)
    const { localPath, downloadedBytes } = store().tasks[0]
    tell('filesFinished', '', { localPath, downloadedBytes })
    await pass(0.1)
    expect(store().tasks[0].lastError).toEqual({
      code: 'LOCAL_FILE_SIZE_MISMATCH',
      message: `背板录音文件大小不一致：设备 400 字节，本地 ${downloadedBytes} 字节`,
    })
  })
})

describe('a download over Wi-Fi', () => {
  const startOverWifi = async () => {
    record(1000)
    await world.launch()
    await switchTransferChannel(world.app.sync, true)
    await world.until(() => store().transferPhase === 'WIFI_ACTIVE' && !!store().tasks[0].downloadedBytes)
  }

  it('is tried again twice, then goes on over Bluetooth from the same byte', async () => {
    await startOverWifi()
    for (let failure = 0; failure < 3; failure++) {
      await world.until(() => !!world.app.sync.transfer.attempt?.wifiTransportEstablished)
      tell('fileWifiFailed', 'WIFI_TRANSFER_BROKEN')
      await pass(0.5)
    }
    await world.until(() => store().transferPhase === 'BLE_ACTIVE')
    expect(times('Wi-Fi 快传失败，准备断点重试')).toBe(2)
    expect(world.app.sync.transfer.attempt!.lastDownloadedBytes).toBeGreaterThan(0)
    await pass(120)
    expect(statuses()).toEqual(['COMPLETED'])
  })

  it('asks the panel to leave its hotspot when the phone could not join it', async () => {
    world.joinsHotspot = false
    record()
    await world.launch()
    await switchTransferChannel(world.app.sync, true)
    await pass(90)
    expect(times('Wi-Fi 失败后请求设备退出 Wi-Fi 模式')).toBe(1)
    expect(times('Wi-Fi 快传失败，准备断点重试')).toBe(0)
    expect(statuses()).toEqual(['COMPLETED'])
  })

  it('stops for a recording and goes on afterwards as it was', async () => {
    await startOverWifi()
    world.record(world.panels[0], true)
    await pass(3)
    expect(store()).toMatchObject({ transferPhase: 'PAUSED_RECORDING', syncStatus: 'WAITING_RECORDING_END' })
    const staged = world.files.get('_doc/badge/REC1.mp3')!.length
    world.record(world.panels[0], false)
    await pass(120)
    expect(times(`"offsetInBytes":${staged},"channel":"WIFI"`)).toBe(1)
    expect(statuses()).toEqual(['COMPLETED', 'COMPLETED'])
    expect(store()).toMatchObject({ transferChannel: 'WIFI', transferPhase: 'IDLE' })
  })

  it('lets a failed upload go on afterwards when the network has come back meanwhile', async () => {
    record()
    await world.launch()
    await world.until(() => statuses()[0] === 'UPLOADING')
    world.server.troubles.push('refused')
    await world.until(() => statuses()[0] === 'UPLOAD_FAILED')
    await switchTransferChannel(world.app.sync, true)
    record(1000)
    await world.until(() => store().transferPhase === 'WIFI_ACTIVE')
    expect(statuses()[0]).toBe('UPLOAD_FAILED')
    for (const hear of world.app.networkListeners) hear({ connected: true })
    await pass(200)
    expect(statuses()).toEqual(['COMPLETED', 'COMPLETED'])
  })

  it('needs the phone’s WLAN and a panel that can do it', async () => {
    record(1000)
    world.isWlanOn = false
    await world.launch()
    const { sync } = world.app
    const code = (thrown: { code: string }) => thrown.code
    expect(await switchTransferChannel(sync, true).catch(code)).toBe('SYSTEM_WIFI_DISABLED')
    expect(store()).toMatchObject({
      lastError: { code: 'SYSTEM_WIFI_DISABLED' },
      transferPhase: 'WIFI_UNAVAILABLE',
    })
    await world.until(() => !!sync.transfer.attempt)
    expect(await switchTransferChannel(sync, true).catch(code)).toBe('SYSTEM_WIFI_DISABLED')
    expect(store().lastError).toBeNull()
    world.isWlanOn = true
    sync.device.selectedDevice!.supportWifi = false
    expect(await switchTransferChannel(sync, true).catch(code)).toBe('WIFI_TRANSFER_UNSUPPORTED')
    expect(await switchTransferChannel(sync, 'x' as never).catch(code)).toBe('INVALID_TRANSFER_CHANNEL')
  })
})

describe('another project or account', () => {
  it('waits a moment at most for a request that hangs, and what comes back later changes nothing', async () => {
    record()
    await world.launch()
    await world.until(() => statuses()[0] === 'UPLOADING')
    world.server.troubles = ['late', 'late']
    await world.until(() => !world.server.troubles.length)
    const began = world.clock.time
    let ended = 0
    void world.app.changeAccount({ userId: 'u2', estateId: 'A' }, true).then(() => (ended = world.clock.time))
    await pass(60)
    expect(ended - began).toBeLessThanOrEqual(3_000)
    expect(store()).toMatchObject({ tasks: [], syncStatus: 'WAITING_SERVER_BINDING' })
    void world.app.changeAccount({ userId: 'u1', estateId: 'A' }, true)
    await pass(120)
    expect(world.problems(world.panels[0], 'A')).toEqual([])
  })

  it('is served when its login comes while the panel is still being let go', async () => {
    record()
    await world.launch()
    await world.until(() => !!store().tasks[0]?.downloadedBytes)
    void world.app.changeAccount({ userId: 'u1', estateId: 'A' }, false)
    expect(world.app.sync.clearing.accountReset).toBeDefined()
    await pass(120)
    expect(world.problems(world.panels[0], 'A')).toEqual([])
  })

  it('begins with no file, task or panel of the one before', async () => {
    record()
    await world.launch()
    await world.until(() => !!store().tasks[0]?.downloadedBytes)
    world.switchProject('A')
    expect(world.app.sync.clearing.projectSwitch).toBeUndefined()
    world.switchProject('B')
    await world.until(() => !world.app.sync.clearing.projectSwitch)
    expect(store().tasks).toEqual([])
    expect(world.files.size).toBe(0)
    await pass(20)
    expect(world.memory.deviceId).toBe(world.panels[1].mac)
  })
})
