/*
 * Plays the life of a phone with random acts on a fake clock, then reports recordings that were
 * lost, sent twice or filed in the wrong place. A capture enters a `Sound` in `sounds`, and its
 * index is the text of the pieces written to `files`. An upload carries that text in the file id,
 * the server side puts it into `places`, and `problems` looks for it there. The app's modules are
 * loaded afresh by each `launch`, while `world`, `localStorage` and the fault list outlive them.
 * The caller has to install fake timers first, since time moves only through `pass`.
 */
import dayjs from 'dayjs'
import { effectScope } from 'vue'
import { vi } from 'vitest'
import { PhoneError } from '@/platform/phone'
import type { startCapture } from '@/platform/recorder/capture'
import type { RecordedFile, RecordingDevice } from '@/platform/recorder'
import { randomOf } from '@/services/recordingSync/testing/clock'
import { createSalesServer, salesPlace } from './salesSessions'

/**
 * Each user works with the same visits, so a take kept without regard to the account would show up
 * in the wrong place.
 */
const people = ['ann', 'ben']
const visits = ['lin', 'zhou']
const reviewFeatures = ['panke', 'sop', 'essay'] as const
type ReviewFeature = (typeof reviewFeatures)[number]

/** Every second of a recording is its number. */
const secondOf = (sound: number) => `${String(sound).padStart(3, '0')},`
/**
 * A second of sound 7 is written as `007,`, which is 4 bytes or 32 bits, so the rate is 0.032.
 */
const kbps = (4 * 8) / 1000
/**
 * Seconds from which `problems` expects a sales recording on the server: one of 30 may be missing,
 * one of 31 may not.
 */
const shortestSales = 31

/**
 * One capture and what the test expects of it. `want` creates the object before the device starts
 * and both sides hold the same reference, so an act can still fill in the place or the flags while
 * the capture runs.
 */
interface Sound {
  /** Where the server has to keep it; '' when it only passes through the phone. */
  place: string
  /** The user saw that it was recording. */
  isKnown: boolean
  /**
   * The user threw it away, so it may be missing from the server, but it still must not appear in
   * another place.
   */
  isDiscarded: boolean
  /** What was written to its file. */
  seconds: number
}

/** Pages whose recordings only pass through the phone. */
interface Pages {
  useVoiceMessage(onRecorded: () => void): {
    showCancelVoice: { value: boolean }
    start(): Promise<void>
    stop(): void
  }
  useTakeRecorder(events: Record<'started' | 'stopped' | 'interrupted' | 'failed', () => void>): {
    isTaken(): boolean
    start(): Promise<boolean>
    stop(): void
    drop(): void
    giveUpStart(): void
  }
}

/**
 * `wait` sleeps on the fake clock and belongs in simulated work; `pass` moves that clock and
 * belongs in the code that drives the test. Work that waits goes on only while someone passes
 * time.
 */
const wait = (ms: number) => new Promise(resolve => setTimeout(resolve, ms))
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)

/** A phone that several people use, and the server. Everything that happens follows from the seed. */
export function createWorld(seed: number, loadPages: () => Promise<Pages>) {
  // The app's own `Math.random` draws from the same generator, so one more draw anywhere shifts
  // all later choices and changes what a known seed plays.
  const random = randomOf(seed)
  vi.spyOn(Math, 'random').mockImplementation(random.next)
  const world = {
    user: people[0],
    estate: 'A',
    hasNetwork: true,
    isFull: false,
    /** Devices and network do what they are asked to. */
    isPolite: false,
    sounds: [] as Sound[],
    files: new Map<string, string>(),
    /** What the server has, by its place. */
    places: new Map<string, string[]>(),
    log: [] as string[],
  }
  const { files, places, sounds } = world
  const faults: string[] = []
  // Cuts the first four digits of the clock, which hardly change within a run: 1700000012345 is
  // logged as 000012345.
  const tell = (text: string) => world.log.push(`${String(Date.now()).slice(4)} ${text}`)
  /** What the user has asked to record. */
  let wanted = {} as Sound
  // Call it before asking the app to record: the next capture takes whatever `wanted` holds when
  // it starts. The caller keeps the returned object to mark that sound later.
  const want = (place: string): Sound => (wanted = { place, isKnown: false, isDiscarded: false, seconds: 0 })

  const usedStorage = () => Object.values({ ...localStorage }).join('').length
  let room = Infinity
  // Taken before the spy goes in, or the mock below would call itself without end.
  const setItem = Storage.prototype.setItem
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(function (this: Storage, key, text) {
    // Only growth is refused. With 100 characters used and a room of 100, replacing 10 characters
    // by 10 gives 100 and passes, by 11 gives 101 and throws. Keys are not counted, here or in
    // `usedStorage`.
    if (room < Infinity && usedStorage() + text.length - (this.getItem(key)?.length ?? 0) > room)
      throw new DOMException('', 'QuotaExceededError')
    setItem.call(this, key, text)
  })

  // Set anew by each launch, because resetting the modules gives the app another session module
  // and requests have to run in the one it uses.
  let session: typeof import('@/qv-base/sessionWork')
  /** A request may fail before the server has heard it, and its answer may get lost. */
  const request = <T>(work: () => T): Promise<T> =>
    session.inSession(() => answerTo(work)).catch(thrown => Promise.reject({ code: '-88', thrown }))
  // The work happens after the delay, and only if the request gets through. When the answer is
  // lost the server has already changed, so the app sees a failure for something that was done and
  // may send it again.
  async function answerTo<T>(work: () => T): Promise<T> {
    const fail = (text: string) => Promise.reject(Object.assign(new Error(text), { code: '-88' }))
    await wait(random.between(50, 2000))
    if (!world.hasNetwork || (!world.isPolite && random.chance(0.2))) return fail('offline')
    const answer = work()
    return !world.isPolite && random.chance(0.1) ? fail('answer lost') : answer
  }

  const storedFiles = {
    async readFile(path: string) {
      await wait(5)
      if (!files.has(path)) throw Object.assign(new Error(path), { reason: 'notFound' })
      return new Blob([files.get(path)!])
    },
    // Keeps what stands before `at` and drops the rest: writing at 8 into a file of 12 characters
    // leaves the first 8 and the new text. Without `at` the whole file is replaced.
    async writeFile(path: string, data: Blob, at = 0) {
      const text = await data.text()
      // About one write in fifty takes up to six seconds instead of 5 ms, so a call made after it
      // can finish before it.
      await wait(!world.isPolite && random.chance(0.02) ? random.between(100, 6000) : 5)
      if (world.isFull) throw new Error('full')
      files.set(path, (files.get(path) ?? '').slice(0, at) + text)
      // Counts what reached a file, not what was heard: `007,007,` adds two seconds to sound 7. A
      // full disk throws before this line, so a failed write adds nothing.
      for (const sound of text.match(/\d+/g) ?? []) sounds[Number(sound)].seconds += 1
      return { path, size: files.get(path)!.length }
    },
    async fileInfo(path: string) {
      await wait(5)
      if (!files.has(path)) throw new PhoneError('notFound', 'missing')
      return { size: files.get(path)!.length }
    },
    filesIn: async () => [...files.keys()].map(path => ({ path, name: path.split('/').at(-1) })),
    async removeFile(path: string) {
      tell(`delete ${path}`)
      return files.delete(path)
    },
  }

  // The app's own values at the start of each turn, oldest first; `loseLastMinute` relies on that
  // order.
  const written: [time: number, values: Record<string, string>][] = []
  const ownValues = () => Object.entries({ ...localStorage }).filter(([key]) => key.startsWith('app:'))
  // Goes back to the newest snapshot that is not younger than a moment within the last minute.
  // With snapshots at 10, 40 and 70 s and a clock at 80 s, a draw of 25 s means 55 s, so the one
  // of 40 s returns. Without a snapshot that old the values are gone altogether. Files and the
  // server keep what they have.
  function loseLastMinute() {
    const since = Date.now() - random.between(0, 60_000)
    const before = written.findLast(([time]) => time <= since)?.[1] ?? {}
    // All are removed first, so that keys added after the snapshot disappear too.
    for (const [key] of ownValues()) localStorage.removeItem(key)
    for (const key in before) localStorage.setItem(key, before[key])
    tell('lost the last minute')
  }

  // Belongs to the latest capture. `restart` clears it, so that a call cannot reach into the app
  // that was killed.
  let endSound: ((code: 1 | 101) => void) | undefined
  const capture: typeof startCapture = async (_, hear) => {
    // Read before the wait, because another act may have replaced `wanted` by the time the device
    // is ready.
    const mine = wanted
    await wait(random.between(10, 800))
    // The index is the number that `secondOf` writes, so entries of `sounds` must not be removed
    // or reordered.
    const sound = sounds.push(mine) - 1
    tell(`sound ${sound} for ${mine.place}`)
    let seconds = 0
    let isPaused = false
    // Paused seconds are left out, not sent as silence, and the pieces are numbered from 1 without
    // gaps.
    const timer = setInterval(() => {
      if (!isPaused) hear.piece(new Blob([secondOf(sound)]), ++seconds)
    }, 1000)
    endSound = hear.broken
    return {
      kbps,
      pause: () => void (isPaused = true),
      resume: () => void (isPaused = false),
      async end() {
        clearInterval(timer)
        await wait(random.between(5, 200))
      },
    }
  }

  /** Some devices tell no path, and hand over only their last recording. */
  const tellsPath = random.chance(0.6)
  // Drawn once for the whole world, so the phone keeps its manner over all launches of a seed.
  const longestDelay = tellsPath ? 12_000 : 2_900

  /** Reports and answers late or twice, and refuses to start, but in the order in which things happen. */
  function impolite(device: RecordingDevice): RecordingDevice {
    // The latest moment promised so far; nothing new is due before it. If one report is due at
    // 5000, another made at 1000 with a delay of 20 moves from 1020 to 5000 as well, and timers
    // due together run in the order in which they were set.
    let last = 0
    const late = <T>(hear: (about: T) => void, about: T) => {
      const delay = world.isPolite || random.chance(0.7) ? 20 : random.between(100, longestDelay)
      last = Math.max(last, Date.now() + delay)
      setTimeout(hear, last - Date.now(), about)
      // The repeat does not move `last`, so newer reports can arrive between the first telling and
      // the second.
      if (!world.isPolite && random.chance(0.15)) setTimeout(hear, last - Date.now() + 700, about)
    }
    return {
      ...device,
      start(options, report) {
        // A refusal does not reach the browser device, so no capture starts and no sound is
        // entered.
        if (!world.isPolite && random.chance(0.1)) return late(report, { code: random.pick([101, 3, 5]) })
        device.start(options, ({ filePath, ...status }) =>
          late(report, tellsPath ? { filePath, ...status } : status),
        )
      },
      // The log shows the request at once and the handing over when the late answer lands, which
      // is twice if the answer is repeated.
      stop(answer, filePath) {
        tell(`stop ${filePath ?? ''}`)
        const hear = (file: RecordedFile) => {
          tell(`handed over ${file.filePath}`)
          answer(file)
        }
        device.stop(file => late(hear, file), filePath)
      },
    }
  }

  const salesServer = createSalesServer(
    request,
    () => world.user,
    (place, fileId) => places.set(place, [...(places.get(place) ?? []), fileId.split('#')[1]]),
  )

  // Works like a new process: modules are reset, mocks registered and only then imported, as a
  // static import would keep the old instances. The phone's parts are put in place before the
  // recorder and the stores are loaded, so that code reading them on import finds them.
  async function launch() {
    vi.resetModules()
    vi.doMock('@/platform/log', async original => ({
      ...(await original<object>()),
      logNote: tell,
      // Failures of network, files and storage are part of the play and are only logged. These two
      // kinds of error point to broken code and count as faults.
      reportError(about: string, thrown: unknown) {
        tell(`${about}: ${thrown}`)
        if (thrown instanceof TypeError || thrown instanceof ReferenceError) faults.push(thrown.stack!)
      },
    }))
    vi.doMock('@/platform/recorder/capture', () => ({ startCapture: capture }))
    vi.doMock('@/platform/recorder/screenOn', () => ({ keepScreenOn: () => () => {} }))
    vi.doMock('@/platform/dialogs', () => ({ showToast: (about: any) => tell(`"${about.title ?? about}"`) }))
    vi.doMock('@/qv-base/utils/recordPermission', () => ({
      checkRecordPermission: async () => ({ result: 1 }),
    }))
    vi.doMock('@/qv-base/utils/store', () => ({
      getLoginInfoSync: () => (world.user ? { userinfo: { id: world.user }, tenant: { id: '3' } } : {}),
      getEstateInfoSync: () => ({ id: world.estate, tenantId: 't' }),
    }))
    vi.doMock('@/qv-base/utils/sliceFile', () => ({
      // The file id carries the content, as in `a.mp3#007,007,`. The part after `#` is what later
      // gets filed in `places`, so the server needs no files of its own.
      uploadFileInParts: ({ filePath }: { filePath: string }) =>
        request(() => {
          const text = files.get(filePath)
          // A missing or empty file gets -1, which `uploadTake` takes as final. The -1001 below is
          // negative but not -1, so there another try is allowed.
          if (!text) return { code: '-1', msg: 'missing' }
          const fileId = `${filePath}#${text}`
          return { code: '0', msg: '', data: { fileId, uploadId: '', previewUrl: fileId, id: fileId } }
        }).then(
          answer => {
            // `recordingSent` is imported further down, which works because this runs only after
            // an upload. When the answer is lost the recorder is not told.
            if (answer.data) recordingSent(filePath)
            return answer
          },
          () => ({ code: '-1001', msg: 'offline' }),
        ),
    }))
    vi.doMock('@/api/staff-voice-session-api', () => salesServer)
    vi.doMock('@/platform/pages', () => ({ pageUrl: () => '', relaunch: async () => {} }))
    vi.doMock('@/utils/qt-analytics', () => ({
      analyticsEvents: { StaffDetail: { voicePanxiaoStart() {}, voicePanxiaoCustomerEnter() {} } },
    }))
    vi.doMock('@/api/phoneRecordApi', () => ({
      savePhoneRecord(record: { recordTime: string; estateId: string; fileId: string }) {
        // Fixed when the request is made, with the account of that moment, although the server may
        // take two seconds to act on it.
        const place = `phone ${world.user} ${record.estateId} ${record.recordTime}`
        return request(() => {
          // Appended, not replaced, so a record saved twice leaves two texts for `problems` to
          // count.
          places.set(place, [...(places.get(place) ?? []), record.fileId.split('#')[1]])
          return { code: '0' }
        })
      },
      // Always answered: otherwise the recording is sent again on purpose.
      hasPhoneRecord: (user: string, recordTime: string) =>
        session.inSession(async () => {
          await wait(500)
          // Only the user and the time are compared; the estate between them is ignored.
          const own = [...places.keys()].filter(place => place.startsWith(`phone ${user}`))
          return own.some(place => place.endsWith(recordTime))
        }),
    }))
    session = await import('@/qv-base/sessionWork')
    const { standIn } = await import('@/platform/phone')
    standIn('files', storedFiles)
    standIn('system', { systemInfo: () => ({ platform: 'android' }) })
    standIn('permissions', {
      askPermissions: async (granted: string[]) => ({ granted, deniedPresent: [], deniedAlways: [] }),
    })
    const { createBrowserDevice } = await import('@/platform/recorder/browserDevice')
    const device = impolite(createBrowserDevice())
    standIn('recorder', { recordingDevice: () => device })
    const { recordingSent } = await import('@/platform/recorder')
    await import('@/qv-base/recorderAccount.start')
    const { customerRecorderManager: manager } = await import('@/utils/customerRecorderManager')
    const { createTakeRecorder } = await import('../takeRecorder')
    const { createTakeKeeper } = await import('../takeKeeper')
    const keeperOf = (feature: ReviewFeature) =>
      createTakeKeeper<string>(feature, createTakeRecorder(feature))
    const phoneRecord = await import('@/stores/recordStore')
    phoneRecord.restorePhoneRecord()
    const { voiceSales } = await import('@/stores/voiceSales')
    void voiceSales.initialize()
    return {
      voiceSales,
      manager,
      phoneRecord,
      ...(await loadPages()),
      keepers: { panke: keeperOf('panke'), sop: keeperOf('sop'), essay: keeperOf('essay') },
    }
  }
  type App = Awaited<ReturnType<typeof launch>>
  // Replaced by each launch, so helpers read it when they are called and must not keep it across a
  // restart.
  let app: App
  /** The user does one thing at a time. */
  let busy: Promise<void> | undefined
  // Starts the work without waiting for it, and does nothing if other work is under way or nobody
  // is signed in. The comparison with `mine` keeps work that settles late from freeing the place
  // of newer work. A failure is thrown on with nobody to catch it, which Vitest reports as an
  // unhandled error.
  const run = (work: () => Promise<unknown>) => {
    if (busy || !world.user) return
    const mine = (busy = work().then(
      () => void (busy === mine && (busy = undefined)),
      thrown => {
        tell(`!! ${thrown}`)
        throw thrown
      },
    ))
  }

  // Kills the app by dropping its timers: work stuck in a `wait` never goes on, as if the process
  // had died halfway. The time is set again afterwards, because the log and the snapshots need a
  // clock that does not run back.
  async function restart() {
    await pass(0)
    const now = Date.now()
    vi.clearAllTimers()
    vi.setSystemTime(now)
    busy = undefined
    endSound = undefined
    tell('==== launch')
    app = await launch()
  }

  const reviewOf = (feature: ReviewFeature, visit: string) => app.keepers[feature].find(visit)?.about
  let reviews = 0

  async function record(feature: ReviewFeature, visit: string) {
    // A visit with a take goes on under its old review. Otherwise the counter makes a new name
    // such as `sop ann lin 4`, which keeps two takes of one visit apart.
    const review = reviewOf(feature, visit) ?? `${feature} ${world.user} ${visit} ${++reviews}`
    const mine = want(review)
    const answer = await app.keepers[feature].record(visit, review, 3600)
    tell(`record ${review}: ${answer}`)
    // With any other answer the user did not see it recording, and its loss is no problem.
    if (answer === 'recording') mine.isKnown = true
  }
  async function submit(feature: ReviewFeature, visit: string) {
    const keeper = app.keepers[feature]
    const { fileId } = await keeper.upload(visit)
    // Looked up after the upload, as the take may have gone in the meantime.
    const review = reviewOf(feature, visit)
    if (!fileId || !review) return
    // The server has one review of a visit.
    const isDone = await request(() => !!places.set(review, [fileId.split('#')[1]])).catch(() => false)
    tell(`submit ${review}: ${isDone}`)
    // If the server's answer was lost the take stays, and a later submit replaces the same entry
    // instead of adding one.
    if (isDone) keeper.submitted(visit)
  }
  function discard(feature: ReviewFeature, visit: string) {
    const review = reviewOf(feature, visit)
    if (!review) return
    tell(`discard ${review}`)
    // One review can hold several captures, because `record` goes on with a take that exists.
    for (const sound of sounds) if (sound.place === review) sound.isDiscarded = true
    app.keepers[feature].discard(visit)
  }

  async function recordByPhone() {
    const { recordStore, startRecordR, isPhoneRecordBusy } = app.phoneRecord
    if (isPhoneRecordBusy()) return
    // Has to match the name that `savePhoneRecord` builds, to the second and without leading
    // zeros, as in `9:7:2`. The fake clock stands still until something waits, so the app can read
    // the same second.
    const mine = want(`phone ${world.user} ${world.estate} ${dayjs().format('YYYY-M-D H:m:s')}`)
    tell(`record ${mine.place}`)
    await startRecordR()
    while (recordStore.recordLoading) await wait(100)
    mine.isKnown = recordStore.phoneRecord
  }
  function discardPhoneRecord() {
    const { recordStore, dismissInterrupt } = app.phoneRecord
    if (!recordStore.recordInterrupted || recordStore.isUpload) return
    // The interrupted record is taken to be the user's newest sound whose place the server does
    // not have yet.
    const own = sounds.filter(({ place }) => place.startsWith(`phone ${world.user}`) && !places.has(place))
    tell(`dismiss ${own.at(-1)?.place}`)
    if (own.length) own.at(-1)!.isDiscarded = true
    dismissInterrupt()
  }

  const placeOfSales = () => salesPlace(world.user, app.voiceSales.state.session?.sessionId)
  async function recordSales() {
    const { voiceSales } = app
    voiceSales.send('startManualTracking', 7)
    // The place is unknown until there is a session. The loop below fills it in, and the capture
    // sees it because it holds the same object.
    const mine = want('')
    voiceSales.startVoice()
    while (voiceSales.state.operationStatus === 'PREPARING') {
      if (voiceSales.state.session) mine.place = placeOfSales()
      await wait(20)
    }
    mine.isKnown = voiceSales.state.operationStatus === 'RECORDING'
    // The session's time begins now.
    mine.seconds = 0
    tell(`record ${mine.place}: ${voiceSales.state.operationStatus} ${voiceSales.state.unavailableReason}`)
  }
  function cancelSales() {
    if (app.voiceSales.state.mode !== 'VOICE') return
    tell(`cancel ${placeOfSales()} ${app.voiceSales.state.operationStatus}`)
    // Marked before the message is sent, because `placeOfSales` reads the session that is being
    // cancelled.
    for (const sound of sounds) if (sound.place === placeOfSales()) sound.isDiscarded = true
    app.voiceSales.send('cancelSession')
  }

  /** Voice messages and voiceprints only pass through the phone. */
  async function sendVoiceMessage() {
    // An empty place frees the sound from the checks for loss and repetition, but `problems` still
    // reports it if it turns up on the server.
    want('')
    const scope = effectScope()
    const voice = scope.run(() => app.useVoiceMessage(() => {}))!
    if (app.manager.isRecording) return
    // Not awaited until the end, so that the stop can come while the start is still under way.
    const starting = voice.start()
    await wait(random.between(100, 5000))
    voice.showCancelVoice.value = random.chance(0.3)
    voice.stop()
    scope.stop()
    await starting
  }
  async function recordVoiceprint() {
    want('')
    const scope = effectScope()
    const nothing = () => {}
    const taker = scope.run(() =>
      app.useTakeRecorder({ started: nothing, stopped: nothing, interrupted: nothing, failed: nothing }),
    )!
    if (!taker.isTaken() && (await taker.start())) {
      await wait(random.between(1000, 8000))
      if (!app.manager.isRecording) taker.giveUpStart()
      else if (random.chance(0.5)) taker.stop()
      else taker.drop()
      await wait(4000)
    }
    scope.stop()
  }

  /** The new account sees the floating recorder; open pages close and end their recordings. */
  async function signIn(user: string) {
    const before = world.user
    // When the pages close late the next account is already in, so `stop` is told the former user.
    const closePages = () => {
      for (const feature of reviewFeatures)
        for (const visit of visits)
          if (app.keepers[feature].recorder.isRecording()) void app.keepers[feature].stop(visit, before)
    }
    const isEarly = random.chance(0.5)
    if (isEarly) closePages()
    // Nobody is signed in while the old session ends and due work gets its turn, so that work does
    // not run under the next account.
    world.user = ''
    session.endSession()
    await pass(0)
    session.beginSession()
    world.user = user
    if (!isEarly) closePages()
    app.phoneRecord.restorePhoneRecord()
    void app.voiceSales.initialize()
  }

  const someReview = () => [random.pick(reviewFeatures), random.pick(visits)] as const
  // One entry is one turn of `live`. Acts of the user go through `run` and are skipped while one
  // is under way; calls, network, storage, project, kill and change of user happen regardless.
  const acts: Record<string, () => unknown> = {
    record: () => run(() => record(...someReview())),
    stop: () => {
      const running = reviewFeatures.find(feature => app.keepers[feature].recorder.isRecording())
      const visit = visits.find(one => running && app.keepers[running].find(one)?.state === 'recording')
      if (running && visit) run(() => app.keepers[running].stop(visit))
    },
    submit: () => run(() => submit(...someReview())),
    discard: () => random.chance(0.3) && run(async () => discard(...someReview())),
    recordByPhone: () => run(recordByPhone),
    stopPhone: () => run(async () => app.phoneRecord.stopRecord()),
    discardPhone: () => random.chance(0.3) && run(async () => discardPhoneRecord()),
    recordSales: () => run(recordSales),
    stopSales: () => run(async () => app.voiceSales.send('stopAndFinish')),
    retrySales: () => run(async () => app.voiceSales.send('retryUpload')),
    cancelSales: () => random.chance(0.3) && run(async () => cancelSales()),
    voiceMessage: () => run(sendVoiceMessage),
    voiceprint: () => run(recordVoiceprint),
    call: () => endSound?.(random.pick([1, 101])),
    network: () => (world.hasNetwork = !world.hasNetwork),
    // Fills the disk and the browser's storage together: file writes fail, and `room` freezes at
    // what is used now. `live` has to undo both before the calm.
    storage: () => {
      world.isFull = !world.isFull
      room = world.isFull ? usedStorage() : Infinity
    },
    project: () => (world.estate = world.estate === 'A' ? 'B' : 'A'),
    async kill() {
      // The browser has not written the last minute of the app's own values to the disk yet.
      if (random.chance(0.5)) loseLastMinute()
      await restart()
    },
    nextUser: () => signIn(random.pick([...people, ''])),
  }
  const frequent = [
    'record',
    'record',
    'recordByPhone',
    'recordByPhone',
    'recordSales',
    'recordSales',
    'stop',
    'stopPhone',
    'stopPhone',
    'call',
  ]
  // Names listed above count on top of the full set, so `record` is drawn 3 times in 29 and `kill`
  // once.
  const names = [...Object.keys(acts), ...frequent]

  // Finishes what one user left, first the phone record, then sales, then the reviews. The tries
  // are limited so that an app that never gets done ends in a reported problem and not in an
  // endless loop.
  async function calmDown(user: string) {
    await signIn(user)
    tell(`==== calm for ${user}`)
    await pass(30_000)
    const { recordStore, stopRecord, isPhoneRecordBusy } = app.phoneRecord
    for (let tries = 8; tries && isPhoneRecordBusy(); tries--) {
      stopRecord()
      await pass(20_000)
    }
    if (isPhoneRecordBusy())
      faults.push(`the phone recorder of ${user} is left as ${JSON.stringify(recordStore)}`)
    const { voiceSales } = app
    for (let tries = 8; tries && voiceSales.state.mode === 'VOICE'; tries--) {
      void voiceSales.initialize()
      await pass(5_000)
      voiceSales.send('stopAndFinish')
      voiceSales.send('retryUpload')
      await pass(20_000)
    }
    // What is left is too short to be submitted.
    app.voiceSales.send('cancelSession')
    await pass(5_000)
    for (const feature of reviewFeatures)
      for (const visit of visits) {
        // Not awaited, because it may need the clock to move and only the next line moves it.
        void app.keepers[feature].open(visit)
        await pass(20_000)
        for (let tries = 3; tries && reviewOf(feature, visit); tries--) {
          void submit(feature, visit)
          await pass(20_000)
        }
      }
  }

  /** What is wrong with the recordings once everything has calmed down. */
  function problems() {
    const found = [...faults]
    for (const [number, { place, isKnown, isDiscarded, seconds }] of sounds.entries()) {
      const texts = [...places].flatMap(([name, all]) => all.map(text => ({ name, text })))
      // Three digits and a comma keep numbers apart: `007,` does not occur in the seconds of sound
      // 70, which are `070,`.
      const having = texts.filter(({ text }) => text.includes(secondOf(number)))
      const elsewhere = having.filter(({ name }) => name !== place)
      // Tested before the exemptions below, so discarded, short and unseen sounds are covered as
      // well.
      if (elsewhere.length) found.push(`${number} of "${place}" is in "${elsewhere[0].name}"`)
      const isTooShort = seconds < (place.startsWith('sales') ? shortestSales : 1)
      if (isDiscarded || isTooShort || !isKnown || !place) continue
      if (having.length > 1) found.push(`${number} of ${place} was sent ${having.length} times`)
      if (!having.length) found.push(`${number} of ${place} was lost`)
    }
    for (const user of people) {
      // The login info follows `world.user`, so the keepers are asked once as each person.
      world.user = user
      for (const feature of reviewFeatures)
        for (const visit of visits)
          if (reviewOf(feature, visit)) found.push(`${reviewOf(feature, visit)} is left`)
    }
    return found
  }

  return {
    world,
    async live() {
      await restart()
      for (let turn = random.between(5, 60); turn > 0; turn--) {
        const name = random.pick(names)
        tell(`---- ${name}`)
        // Taken before the act, so that a kill in this turn already has it to go back to.
        written.push([Date.now(), Object.fromEntries(ownValues())])
        await acts[name]()
        // A random share of the chosen span: 5000 with a draw of 0.4 passes 2 s. Acts therefore
        // often overlap with work of earlier turns.
        await pass(random.pick([0, 100, 1500, 5000, 20_000]) * random.next())
      }
      Object.assign(world, { hasNetwork: true, isFull: false, isPolite: true })
      room = Infinity
      // Lets reports that were already delayed, by 12 s or so, arrive before anyone signs in.
      await pass(60_000)
      // What was sent twice shows after another launch.
      for (let launches = 2; launches > 0; launches--) {
        for (const user of people) await calmDown(user)
        await restart()
      }
      return problems()
    },
  }
}
