import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { RecordedFile, RecordingDevice } from '@/platform/recorder'
import type { storage } from '@/platform/storage'
import type { TakeKeeper } from './takeKeeper'

const user = vi.hoisted(() => ({ id: 'ann' }))
vi.mock('@/qv-base/utils/store', () => ({ getLoginInfoSync: () => ({ userinfo: user }) }))
vi.mock('@/qv-base/utils/recordPermission', () => ({ checkRecordPermission: async () => ({ result: 1 }) }))
vi.mock('@/qv-base/utils/sliceFile', () => ({}))

const wait = (ms: number) => new Promise(resolve => setTimeout(resolve, ms))
const usedStorage = () => Object.values({ ...localStorage }).join('').length
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)

/** A world with two phones of one user. Everything that happens in it follows from the seed. */
function createWorld(seed: number) {
  let value = seed * 7919
  const random = () => (value = (value * 48271) % 2147483647) / 2147483647
  const chance = (rate: number) => random() < rate
  const pick = <T>(list: readonly T[]) => list[Math.floor(random() * list.length)]
  vi.spyOn(Math, 'random').mockImplementation(random)

  const world = { hasNetwork: true, room: Infinity, isPolite: false, sounds: 0 }
  /** The sound of each file, as the names of its recordings. */
  const files = new Map<string, string>()
  const uploads = new Map<string, string>()
  /** What the server knows of each review. */
  const reviews = new Map<string, string>()

  const setItem = Storage.prototype.setItem
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(function (this: Storage, key, text) {
    const growth = text.length - (this.getItem(key)?.length ?? 0)
    if (usedStorage() + growth > world.room) throw new DOMException('', 'QuotaExceededError')
    setItem.call(this, key, text)
  })

  /** A request may fail before or after the server has heard it. */
  async function request<T>(work: () => T): Promise<T> {
    await wait(random() * 2000)
    if (!world.hasNetwork || (!world.isPolite && chance(0.2))) throw new Error('offline')
    const answer = work()
    if (!world.isPolite && chance(0.2)) throw new Error('answer lost')
    return answer
  }

  /** Answers late, twice or with a refusal, and still has its last file after a reload. */
  function createDevice() {
    let last = ''
    const device = {
      end: (_code: number) => {},
      start(_options: object, report: (status: { code: number }) => void) {
        if (!world.isPolite && chance(0.1)) return void setTimeout(report, 100, { code: 101 })
        const path = `_doc/recordings/${++world.sounds}.mp3`
        setTimeout(() => {
          last = path
          files.set(path, ` ${world.sounds}`)
          report({ code: 2 })
        }, random() * 900)
        device.end = code => report({ code })
      },
      stop(answer: (file: RecordedFile) => void) {
        const file = { filePath: last, duration: last ? 9 : 0, size: 9, format: 'mp3' }
        const delay = world.isPolite || chance(0.6) ? 50 : random() * 12_000
        setTimeout(answer, delay, file)
        if (!world.isPolite && chance(0.2)) setTimeout(answer, delay + 700, file)
      },
      pause() {},
      resume() {},
      deleteCache(answer?: () => void) {
        files.delete(last)
        answer?.()
      },
      onElapsed() {},
    }
    return device satisfies RecordingDevice
  }

  const storedFiles = {
    async readFile(path: string) {
      if (!files.has(path)) throw new DOMException('', 'NotFoundError')
      return new Blob([files.get(path)!])
    },
    async writeFile(path: string, data: Blob) {
      if (world.room < Infinity) throw new Error('full')
      files.set(path, await data.text())
      return { path }
    },
    removeFile: async (path: string) => files.delete(path),
  }

  interface Phone {
    name: string
    device: ReturnType<typeof createDevice>
    storage: typeof storage
    keeper: TakeKeeper<string>
    isBusy: boolean
  }
  async function openPhone(name: string) {
    const phone = { name, device: createDevice(), isBusy: false } as Phone
    await start(phone)
    return phone
  }
  /** The app begins anew: what it had in its memory is gone. */
  async function start(phone: Phone) {
    phone.device.end = () => {}
    history.replaceState(null, '', `?phone=${phone.name}`)
    vi.resetModules()
    const { standIn } = await import('@/platform/phone')
    phone.storage = (await import('@/platform/storage')).storage
    standIn('recorder', { recordingDevice: () => phone.device })
    standIn('files', storedFiles)
    const { createTakeRecorder } = await import('./takeRecorder')
    const { createTakeKeeper } = await import('./takeKeeper')
    const upload = (path: string) =>
      request(() => {
        const fileId = `file${uploads.size}`
        uploads.set(fileId, files.get(path) ?? '')
        return { fileId }
      }).catch(() => ({}))
    phone.keeper = createTakeKeeper<string>('sop', createTakeRecorder('sop'), upload)
    phone.isBusy = false
  }

  return { world, files, uploads, reviews, random, chance, pick, request, openPhone, start }
}

function reset() {
  vi.restoreAllMocks()
  vi.useFakeTimers({ now: 1_800_000_000_000 })
  localStorage.clear()
}
beforeEach(reset)
afterEach(() => {
  history.replaceState(null, '', '?')
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const customers = ['lin', 'zhou']

async function live(seed: number) {
  const { world, uploads, reviews, random, chance, pick, request, openPhone, start } = createWorld(seed)
  const phones = [await openPhone('a'), await openPhone('b')]
  let phone = phones[0]
  /** The recordings that the user knows of, with their review. */
  const recorded = new Map<string, string>()
  const discarded = new Set<string>()
  let count = 0

  async function record(customer: string) {
    const { keeper, name } = phone
    const review = keeper.find(customer)?.about ?? `${name} ${customer} ${++count}`
    const answer = await keeper.record(customer, review, 3600)
    if (answer === 'recording') recorded.set(String(world.sounds), review)
  }
  async function submit(customer: string) {
    const { keeper } = phone
    const { fileId } = await keeper.upload(customer)
    const review = keeper.find(customer)?.about
    if (!fileId || !review) return
    const isDone = await request(() => reviews.set(review, uploads.get(fileId)!)).catch(() => undefined)
    if (isDone) keeper.submitted(customer)
  }
  function discard(customer: string) {
    const review = phone.keeper.find(customer)?.about
    phone.keeper.discard(customer)
    if (review) discarded.add(review)
  }
  const events = {
    record: () => run(record),
    stop: () => run(customer => phone.keeper.stop(customer)),
    submit: () => run(submit),
    discard: () => chance(0.3) && run(async customer => discard(customer)),
    call: () => phone.device.end(chance(0.5) ? 101 : 1),
    network: () => (world.hasNetwork = !world.hasNetwork),
    room: () => (world.room = world.room < Infinity ? Infinity : usedStorage()),
    async reload() {
      await pass(0)
      vi.clearAllTimers()
      await start(phone)
    },
    /** What the first phone has under way ends before the second is taken up. */
    async otherPhone() {
      await pass(60_000)
      phone = phones.find(one => one !== phone)!
    },
  }
  /** The user does one thing at a time. */
  function run(work: (customer: string) => Promise<unknown>) {
    const used = phone
    const { keeper } = phone
    if (phone.isBusy) return
    phone.isBusy = true
    void work(pick(customers)).finally(() => keeper === used.keeper && (used.isBusy = false))
  }

  const names = [
    ...Object.keys(events),
    'record',
    'record',
    'stop',
    'submit',
    'call',
  ] as (keyof typeof events)[]
  for (let turn = 0; turn < 60; turn++) {
    for (const { storage } of phones) storage.set('turn', turn)
    await events[pick(names)]()
    await pass(pick([0, 100, 1500, 5000, 20_000]) * random())
  }

  Object.assign(world, { hasNetwork: true, room: Infinity, isPolite: true })
  for (phone of phones) {
    await pass(60_000)
    for (const customer of customers) {
      const opened = phone.keeper.open(customer)
      await pass(20_000)
      await opened
      for (let tries = 3; tries && phone.keeper.find(customer); tries--) {
        void submit(customer)
        await pass(20_000)
      }
    }
  }
  const left = phones.flatMap(({ keeper }) => customers.filter(customer => keeper.find(customer)))
  const wrong = [...recorded].filter(([sound, review]) => {
    const holding = [...reviews].filter(([, sounds]) => sounds.split(' ').includes(sound))
    const isSentOnce = holding.length === 1 && holding[0][0] === review
    return !isSentOnce && !discarded.has(review)
  })
  return { left, wrong, recordings: recorded.size }
}

it('submits every recording once, or the user has discarded it, whatever the phone and the network do', async () => {
  let recordings = 0
  for (let seed = 1; seed <= 60; seed++) {
    reset()
    const { left, wrong, ...more } = await live(seed)
    expect({ seed, left, wrong }).toEqual({ seed, left: [], wrong: [] })
    recordings += more.recordings
  }
  expect(recordings).toBeGreaterThan(200)
}, 120_000)

it('ends a recording whose page closes after the sign-out, and keeps it for its user', async () => {
  const { world, openPhone } = createWorld(1)
  world.isPolite = true
  const { keeper } = await openPhone('a')
  void keeper.record('lin', 'review', 3600)
  await pass(5000)
  user.id = ''
  void keeper.stop('lin')
  await pass(5000)
  expect([keeper.recorder.isRecording(), keeper.find('lin')]).toEqual([false, undefined])
  user.id = 'ann'
  expect(keeper.find('lin')).toMatchObject({ state: 'stopped', about: 'review' })
})

it('uploads nothing for the next user while the phone still hands over the file', async () => {
  const { world, uploads, openPhone } = createWorld(1)
  world.isPolite = true
  const { keeper } = await openPhone('a')
  void keeper.record('lin', 'review', 3600)
  await pass(5000)
  const sent = keeper.upload('lin', 'ann')
  user.id = 'ben'
  await pass(5000)
  user.id = 'ann'
  expect([(await sent).failed, uploads.size, keeper.find('lin')?.state]).toEqual(['upload', 0, 'stopped'])
})

it('keeps the phone’s own words from the user when a full phone cannot join a take', async () => {
  const { world, openPhone } = createWorld(1)
  world.isPolite = true
  const { keeper } = await openPhone('a')
  for (let pieces = 0; pieces < 2; pieces++) {
    void keeper.record('lin', 'review', 3600)
    await pass(5000)
    void keeper.stop('lin')
    await pass(5000)
  }
  world.room = 1e9
  expect(await keeper.upload('lin')).toMatchObject({ failed: 'upload', msg: '' })
  expect(keeper.find('lin')?.pieces).toHaveLength(2)
})
