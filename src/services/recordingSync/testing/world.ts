import { createPinia } from 'pinia'
import type { PanelEvent } from '@/platform/backPanel'
import { simulatedPanel } from '@/platform/backPanel/library'
import type { PanelWorld } from '@/platform/backPanel/panelWorld'
import { PhoneError } from '@/platform/phone'
import type { SimulatedDevice } from '@/platform/simulator/devices'
import { qixDeviceStore } from '@/stores/qixDevice'
import { defineRecordingSync, isFailed, isOnlyOnPanel, type SyncOwner } from '@/stores/qixRecordingSync'
import { resetRecordingSyncForAccount } from '../clearing'
import { createSync } from '../createSync'
import { switchTransferChannel } from '../manualSwitch'
import type { SyncPhone } from '../phone'
import type { Sync } from '../sync'
import { sleep } from '../waiting'
import { markRecordingSyncHidden, requestRecordingSync, startCoordinator } from '../wakes'
import { TrialClock, type Random } from './clock'
import { TrialServer } from './server'

/** Bytes as a text: quick to cut and to compare. */
class Bytes {
  constructor(readonly text: string) {}
  get size() {
    return this.text.length
  }
  slice = (from = 0, to = this.text.length) => new Bytes(this.text.slice(from, to))
}

const panel = (sn: string, mac: string): SimulatedDevice => ({
  kind: 'backPanel',
  maker: 'qix',
  sn,
  mac,
  name: sn,
  near: true,
  battery: 80,
  version: '1',
  recording: false,
  supportWifi: true,
  networks: [],
  files: [],
  bytesPerSecond: { ble: 20, wifi: 60 },
})

/** A phone with its files and settings, three panels, a server, and an app that can be killed at any moment. */
export class TrialWorld {
  clock = new TrialClock()
  panels = ['1', '2', '3'].map(number => panel(`P${number}`, `AA:00:00:00:00:0${number}`))
  server = new TrialServer(this.clock)
  stored = new Map<string, string>()
  files = new Map<string, string>()
  session: SyncOwner = { userId: 'u1', estateId: 'A' }
  memory = { deviceId: '', isConnected: false }
  isBluetoothOn = true
  isWlanOn = true
  joinsHotspot = true
  inHotspot = false
  /** Shares of the panel's calls that are refused or settle late, and of its events that are lost or late. */
  radio = { refused: 0, silent: 0, slow: 0, lost: 0, late: 0 }
  /** ms by which a slow call settles late. */
  slowness = () => this.random.between(1_000, 40_000)
  /** Share of the panel's file lists that end early. */
  cutLists = 0
  /** ms that the panel needs to write the end of a recording, while it lists it already. */
  writesFor = 0
  /** ms for which the panel's library still reports a recording that has ended, and refuses its file list. */
  endLag = 0
  private endedAt = -Infinity
  /** The panel has lost its clock: every recording starts at the same time. */
  hasNoTime = false
  /** Neither files nor settings can grow. */
  isFull = false
  app!: App
  made = 0
  sounds = new Map<string, string>()
  log: string[] = []
  os: 'android' | 'ios' | 'harmonyos' = 'android'

  constructor(readonly random: Random) {
    this.server.bind('u1', 'A', this.panels[0].mac)
    this.server.bind('u1', 'B', this.panels[1].mac)
    this.server.isReachable = () => !this.inHotspot
    this.server.currentUser = () => this.session.userId
    this.server.endSession = () => this.app.endSession()
  }

  record(device: SimulatedDevice, isOn: boolean, size = this.random.between(50, 600)) {
    if (device.recording === isOn) return
    device.recording = isOn
    if (!isOn) {
      this.endedAt = this.clock.time
      const number = ++this.made
      const url = `sound-${number}`
      const text = `<${number}>`.padEnd(size, `${number}.`).slice(0, size)
      this.sounds.set(url, text)
      const startTime = this.hasNoTime ? 12_000 : this.clock.time - 60_000
      // Names come again, numbers too once their file is gone.
      const sn = Math.max(0, ...device.files.map(file => file.sn)) + 1
      const fileName = `REC${sn}.mp3`
      const file = { fileName, sn, size, startTime, endTime: startTime + 60_000, url }
      device.files = [...device.files, file]
      if (this.writesFor) file.size = Math.floor(size / 3)
      for (let passed = 500; passed <= this.writesFor; passed += 500)
        this.clock.setTimeout(
          () => (file.size = Math.floor((size * (1 + (2 * passed) / this.writesFor)) / 3)),
          passed,
        )
      // Nothing was recorded: there is nothing to send.
      if (size) this.server.expect(device.mac, { sn, fileName, startTime, size, text })
    }
    this.app?.panel.look()
  }

  get isLagging() {
    return this.clock.time - this.endedAt < this.endLag
  }

  /** Lets time pass until something is so. */
  async until(isSo: () => boolean) {
    for (let step = 0; step < 2000 && !isSo(); step++) await this.clock.pass(60_000, 1)
    if (!isSo()) throw new Error('it never came to that')
  }

  tell(text: string) {
    this.log.push(`${String(this.clock.time).slice(4)} ${text}`)
  }

  async launch() {
    this.app = new App(this)
    await this.app.start()
  }

  async restart() {
    this.app.kill()
    await this.launch()
  }

  switchProject(estateId: string) {
    const previous = this.session.estateId
    this.session = { ...this.session, estateId }
    if (previous !== estateId) for (const hear of this.app.projectListeners) hear(previous, estateId)
  }

  look() {
    this.app.panel.look()
  }

  /** What is wrong with the recordings of a panel once everything has calmed down. */
  problems(device: SimulatedDevice, estateId: string): string[] {
    const { server, app, files } = this
    const found: string[] = []
    for (const [key, { mac, text }] of server.expected) {
      if (mac !== device.mac) continue
      const audios = server.audios.filter(audio => server.keyOf(audio) === key)
      if (audios.length !== 1) found.push(`${key} has ${audios.length} audio records`)
      else if (audios[0].estateId !== estateId) found.push(`${key} is in project ${audios[0].estateId}`)
      else if (audios[0].text !== text) found.push(`${key} has other bytes`)
    }
    for (const audio of server.audios)
      if (!server.expected.has(server.keyOf(audio))) found.push(`${server.keyOf(audio)} was never recorded`)
    const held = device.files.filter(({ size }) => size)
    if (held.length) found.push(`${device.sn} still holds ${held.length} files`)
    const { tasks } = app.sync.store
    const others = tasks.filter(({ deviceMac }) => deviceMac !== device.mac)
    const staged = [...files.keys()].filter(path => !others.some(({ localPath }) => localPath === path))
    if (staged.length) found.push(`staged: ${staged}`)
    for (const task of tasks) {
      // A recording that has left the panel keeps its task: it may come back.
      const hasLeft = isOnlyOnPanel(task) && !task.deviceFileAvailable
      if (task.size && task.deviceMac === device.mac && task.status !== 'COMPLETED' && !hasLeft)
        found.push(`${task.fileName} is ${task.status}`)
    }
    return found
  }
}

export class App {
  isDead = false
  projectListeners: ((previousId: string, currentId: string) => void)[] = []
  networkListeners: ((now: { connected: boolean }) => void)[] = []
  panel: ReturnType<typeof simulatedPanel>
  sync: Sync
  private accountChanges = 0
  private soon = new Map<string, () => unknown>()

  constructor(readonly world: TrialWorld) {
    const { clock } = world
    const panelWorld: PanelWorld = {
      clock,
      os: () => world.os,
      panels: () => world.panels,
      bluetoothProblem: async () =>
        world.isBluetoothOn ? undefined : { status: 'BLUETOOTH_DISABLED', errorMessage: 'off' },
      isBluetoothOn: () => world.isBluetoothOn,
      isWlanOn: () => world.isWlanOn,
      joinsHotspot: () => world.joinsHotspot,
      setHotspot: isIn => void (world.inHotspot = isIn),
      bytesOf: async (url, from) => new Bytes(world.sounds.get(url)!.slice(from)) as unknown as Blob,
      sizeOf: async path => world.files.get(path)?.length ?? 0,
      write: async (path, bytes, at = 0) => {
        const { text } = bytes as unknown as Bytes
        const known = at ? (world.files.get(path) ?? '') : ''
        if (at > known.length) throw new PhoneError('failed', 'beyond the end')
        if (world.isFull) throw new PhoneError('failed', '手机存储空间不足')
        if (!this.isDead) world.files.set(path, known.slice(0, at) + text)
      },
      memory: world.memory,
    }
    this.panel = simulatedPanel(panelWorld)
    const store = defineRecordingSync({ now: clock.now, storage: this.storage() })(createPinia())
    this.sync = createSync(this.phone(), store, qixDeviceStore(createPinia()))
  }

  async start() {
    startCoordinator(this.sync)
    this.show()
  }
  show() {
    if (this.world.session.userId) void requestRecordingSync(this.sync, 'app-show')
  }
  hide() {
    markRecordingSyncHidden(this.sync)
    this.flush()
  }
  kill() {
    this.isDead = true
    this.panel.end()
    this.world.inHotspot = false
  }

  async changeAccount(session: SyncOwner, awaits: boolean) {
    const change = ++this.accountChanges
    const reset = resetRecordingSyncForAccount(this.sync)
    if (awaits) {
      await reset
      // The server is asked about the new one while the old one is still signed in.
      await sleep(this.world.clock, this.world.random.between(0, 3_000))
    }
    if (this.isDead || change !== this.accountChanges) return
    this.world.session = session
    void requestRecordingSync(this.sync, 'login-estate-ready')
  }

  /** The server no longer knows the token: the session is gone before the sync hears of it. */
  endSession() {
    if (this.isDead || !this.world.session.userId) return
    this.world.session = { userId: '', estateId: '' }
    void resetRecordingSyncForAccount(this.sync)
  }

  switchChannel(useWifi: boolean) {
    switchTransferChannel(this.sync, useWifi).catch(() => {})
  }

  retry() {
    const failed = this.sync.store.tasks.find(isFailed)
    if (failed) this.sync.store.retryTask(failed.taskId)
  }

  private flush() {
    if (this.isDead) return
    if (this.world.isFull) return void this.world.clock.setTimeout(() => this.flush(), 1000)
    for (const [key, value] of this.soon) this.world.stored.set(key, JSON.stringify(value()))
    this.soon.clear()
  }

  private storage() {
    const { world } = this
    const { stored, clock } = world
    const setSoon = (key: string, value: () => unknown) => {
      if (!this.soon.size) clock.setTimeout(() => this.flush(), 1000)
      this.soon.set(key, value)
    }
    return {
      setSoon,
      get: <T>(key: string): T | undefined => (stored.has(key) ? JSON.parse(stored.get(key)!) : undefined),
      set: (key: string, value: unknown) => {
        this.soon.delete(key)
        if (world.isFull) return setSoon(key, () => value)
        if (!this.isDead) stored.set(key, JSON.stringify(value))
      },
      remove: (key: string) => {
        this.soon.delete(key)
        if (!this.isDead) stored.delete(key)
      },
    }
  }

  /** A list may end anywhere, before its first row too. */
  private listed(event: PanelEvent): PanelEvent {
    const { random, cutLists } = this.world
    if (!random.chance(cutLists)) return event
    const rows: string[] = event.data.items.split(';')
    const items = rows.slice(0, random.between(0, rows.length - 1)).join(';')
    return { ...event, data: { items: random.chance(0.2) ? items.slice(0, -3) : items } }
  }

  /** What a killed app was waiting for never comes. */
  private alive<A extends unknown[], T>(ask: (...args: A) => Promise<T>) {
    return (...args: A) =>
      new Promise<T>((resolve, reject) => {
        if (this.isDead) return
        ask(...args).then(
          value => this.isDead || resolve(value),
          thrown => this.isDead || reject(thrown),
        )
      })
  }

  private phone(): SyncPhone {
    const { world } = this
    const { clock, server, random, radio, files } = world
    const call = <A extends unknown[], T>(ask: (...args: A) => Promise<T>) =>
      this.alive(async (...args: A) => {
        if (random.chance(radio.silent)) return new Promise<T>(() => {})
        const isSlow = radio.slow > 0 && random.chance(radio.slow)
        try {
          if (random.chance(radio.refused)) throw new PhoneError('failed', 'radio', 'BLE_WRITE_FAILED')
          return await ask(...args)
        } finally {
          if (isSlow) await sleep(clock, world.slowness())
        }
      })
    const { panel } = this
    return {
      clock: {
        now: clock.now,
        setTimeout: (work, ms) => clock.setTimeout(() => this.isDead || work(), ms),
        clearTimeout: clock.clearTimeout,
      },
      platform: () => world.os,
      panel: {
        init: call(panel.init),
        on: hear =>
          panel.on((event: PanelEvent) => {
            if (this.isDead || random.chance(radio.lost)) return
            const told = event.type === 'fileList' ? this.listed(event) : event
            if (random.chance(radio.late))
              clock.setTimeout(() => this.isDead || hear(told), random.between(1, 20_000))
            else hear(told)
          }),
        status: () => {
          const status = panel.status()
          return { ...status, recording: status.recording || (status.connected && world.isLagging) }
        },
        readiness: call(panel.readiness),
        startScan: call(panel.startScan),
        stopScan: call(panel.stopScan),
        scanned: panel.scanned,
        connect: call(panel.connect),
        restore: call(panel.restore),
        settleConnecting: call(panel.settleConnecting),
        disconnect: call(panel.disconnect),
        ask: call(async what => {
          if (what === 'files' && world.isLagging) throw new PhoneError('failed', 'busy', 'BUSY_RECORDING')
          return panel.ask(what)
        }),
        download: call(panel.download),
        stopTransfer: call(panel.stopTransfer),
        remove: call(panel.remove),
        setWifi: call(panel.setWifi),
      },
      files: {
        fileInfo: this.alive(async path => {
          const text = files.get(path)
          if (text === undefined) throw new PhoneError('notFound', path)
          return { size: text.length }
        }),
        readFile: this.alive(async path => {
          const text = files.get(path)
          if (text === undefined) throw new PhoneError('notFound', path)
          return new Bytes(text) as unknown as Blob
        }),
        removeFile: this.alive(async path => {
          await sleep(clock, 30)
          return !this.isDead && files.delete(path)
        }),
        filesIn: this.alive(async folder =>
          [...files.keys()].filter(path => path.startsWith(`${folder}/`)).map(path => ({ path })),
        ),
      },
      isWlanOn: async () => world.isWlanOn,
      canReachInternet: this.alive(async () => server.isOnline && !world.inHotspot),
      onNetworkChange: hook => void this.networkListeners.push(hook),
      owner: () => (world.session.userId ? world.session : undefined),
      onProjectChange: listener => void this.projectListeners.push(listener),
      deviceList: this.alive(() => server.deviceList()),
      createAudio: this.alive(recording => server.createAudio(recording)),
      upload: {
        partSize: 64,
        prepare: this.alive(file => server.prepare(file)),
        sendPart: this.alive(({ file, index, plan }) => {
          const { text } = (file as unknown as Bytes).slice(index * 64, (index + 1) * 64)
          return server.receive(plan.preSignedUrls[index], text)
        }),
        complete: this.alive(fileId => server.complete(fileId)),
        uploadWhole: this.alive(async ({ filePath, fileName, partSize }) => {
          const text = files.get(filePath) ?? ''
          const file = { filename: fileName, fileSize: text.length, partSize, extension: '' }
          const plan = await server.prepare(file)
          if (plan.code !== '0') return { code: plan.code }
          for (const [part, url] of (plan.data!.preSignedUrls as string[]).entries()) {
            const answer = await server.receive(url, text.slice(part * partSize, (part + 1) * partSize))
            if (answer.code !== '0') return { code: '-1002' }
          }
          const { fileId, uploadId } = plan.data!
          const done = await server.complete(fileId)
          return { code: done.code, data: { fileId, uploadId, previewUrl: '', id: fileId } }
        }),
      },
      logNote: (about, facts) => {
        if (!this.isDead) world.tell(`${about} ${facts ? JSON.stringify(facts) : ''}`)
      },
      reportError: (about, thrown) => {
        if (!this.isDead) world.tell(`${about} ${thrown}`)
      },
    }
  }
}
