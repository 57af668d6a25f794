/*
 * Runs the link and recording logic against scripted ports, without a page, and checks both the
 * calls it makes and the state it ends in. `control` turns a `World` into one shared state object
 * and a set of fake ports. The fake server and the fake badge each remember whether they record,
 * so later answers follow from earlier commands. Two tables drive `startRecord` and `endRecord`;
 * most tests after them use single ports or timing to stage races, lost answers and resets. The
 * last two call rule functions directly.
 */
import { describe, expect, it } from 'vitest'
import { modelOf } from '@/utils/deviceModel'
import type { RunningVisit } from '../../api/visitManager'
import type { HintOptions, HintType } from './hints'
import { createLink } from './link'
import type { ControlPorts } from './ports'
import { createRecording } from './recording'
import { initialState, runningChange, updateCardActionType, type ControlState } from './rules'

/**
 * A fixed clock of 36,000,000 ms, so that ages and start times compare exactly.
 */
const NOW = 10 * 3_600_000
const badgeOf = (provider: string, deviceCategoryCode = 'DEVICE_GP_MINGLUE') => ({
  sn: 'SN1',
  provider,
  recordUploadPattern: 'SIMULTANEITY',
  deviceCategoryCode,
})

interface World {
  provider?: string
  /** The link when the user taps. */
  link?: number
  /** The server's codes for one start or stop after the other. "lost": carried out, but the answer never arrives. */
  codes?: string[]
  isOnline?: boolean
  isNear?: boolean
  isBluetoothOn?: boolean
  badgeCode?: number | string
  /** The badge records, though not the panel. */
  isBadgeRecording?: boolean
  /**
   * Age of the last online sighting. 59 minutes are 3,540,000 ms, below the 3,600,000 ms of
   * `ONLINE_FRESH_MS`, so a start skips the poll; 61 minutes are 3,660,000 ms and make it poll
   * first.
   */
  minutesSilent?: number
  /** By default what the starts and stops have led to. */
  running?: RunningVisit | 'unreachable'
  state?: Partial<ControlState>
}

/** The control in a scripted world; `log` tells what it did to the outside. */
function control({
  provider = 'hlv',
  link = 1,
  codes = [],
  isOnline = true,
  isNear = true,
  ...world
}: World) {
  const log: string[] = []
  const cardDevices = badgeOf(provider)
  const state = {
    ...initialState(),
    cardDevices,
    cardActionType: modelOf(cardDevices).drivenAs,
    cardAuth: true,
  }
  // `world.state` comes last and so wins over the defaults. This has to run before `isOnServer` is
  // set, which reads `behavioralState`.
  Object.assign(state, { cardDeviceStatus: link }, world.state)
  // Logs at the moment of the call, not when the answer resolves, so `log` keeps the order of the
  // calls.
  const said = <T>(what: string, answer: T) => (log.push(what), Promise.resolve(answer))
  const ble = (code: number | string = 200, data: any = null) => ({ code, data, msg: 'badge says no' })
  let isOnServer = state.behavioralState === 2
  // Badge and server agree unless the world says otherwise; `isBadgeRecording` makes a recording
  // that the server doesn't know of.
  let isRecording = world.isBadgeRecording ?? isOnServer
  const command = (what: string) => (model: number) => {
    // Starts and stops take from the same list, and once it is empty every command succeeds. With
    // ['1', '1'] the server refuses the stop sent over link 1 and then the one sent over link 2.
    const code = codes.shift() ?? '0'
    // 'lost' changes the server's state but is answered with '-88' like a request that failed. The
    // code under test can tell the two apart only by asking `running`.
    if (['0', 'lost'].includes(code)) isOnServer = what === 'start'
    return said(`server ${what} ${model}`, { code: code === 'lost' ? '-88' : code, msg: 'server says no' })
  }
  const record = (what: string, now: boolean) => () => {
    // A badge already in the wanted state answers 24 to a start and 25 to a stop. With
    // `isBadgeRecording` the start gets 24, and `startRecordBlue` must then ask `isRecording`
    // before it gives up.
    const code = world.badgeCode ?? (isRecording === now ? (now ? 24 : 25) : 200)
    if (code === 200) isRecording = now
    return said(`badge ${what}`, ble(code))
  }
  // Remembers whether the poll runs, so that a test can check that a reset left it off.
  const poll = { isOn: false, start: () => (poll.isOn = true), stop: () => (poll.isOn = false) }
  // Logs the type and drops the actions, so no retry follows by itself.
  const hint = { open: ({ type }: HintOptions) => log.push(`hint ${type}`) }
  const ports: ControlPorts = {
    server: {
      wifiStatus: () => said('poll', { onlineStatus: isOnline ? 1 : 0, electricity: 70 }),
      async running() {
        if (world.running === 'unreachable') throw new Error('offline')
        // An answer given by the world wins. Otherwise an idle server returns undefined, which
        // `getVisitRunning` reads as status 2.
        return world.running ?? (isOnServer ? { serviceStatus: 1 } : undefined)
      },
      start: command('start'),
      stop: command('stop'),
    },
    badge: {
      // This call, `close`, `isRecording`, `wifi` and `battery` leave no log entry, so the tables
      // needn't list them.
      adapter: async () => ({ ...ble(), available: world.isBluetoothOn ?? true }),
      open: () => said('connect', ble(isNear ? 200 : 'TIMEOUT')),
      close: async () => ble(),
      start: record('start', true),
      stop: record('stop', false),
      isRecording: async () => ble(200, Number(isRecording)),
      wifi: async () => ble(200, { connect: 1 }),
      battery: async () => ble(200, 40),
    },
    hint: hint as unknown as ControlPorts['hint'],
    isBluetoothPopupOpen: () => false,
    openBluetoothSettings() {},
    openGuide() {},
    retry: action => action(),
    searched: async () => {},
    toast: title => log.push(`toast ${title}`),
    vibrate() {},
    onEnded: () => log.push('ended'),
    wifiPoll: poll,
    runningPoll: { start: () => log.push('recheck'), stop() {} },
    lastOnline: { get: () => NOW - (world.minutesSilent ?? 0) * 60_000, set() {} },
    now: () => NOW,
    // Resolves at once: the poll's pause of 10,000 ms shows in the log but costs no time.
    wait: ms => said(`wait ${ms}`, 0),
  }
  // The recording part calls this link's methods and both write to the same `state`, so they must
  // share these very objects.
  const badgeLink = createLink(state, ports)
  return { state, log, poll, ports, link: badgeLink, ...createRecording(state, ports, badgeLink) }
}

/**
 * `log` holds the expected calls joined by commas; the two numbers are the state afterwards. For
 * `behavioralState` 1 is idle and 2 recording; for `link` -1 is unknown, 0 offline, 1 the server
 * and 2 Bluetooth.
 */
type Case = [name: string, world: World, log: string, behavioralState: number, link: number]

// prettier-ignore
const starts: Case[] = [
  ['online', {}, 'server start 1', 2, 1],
  ['online 59 minutes ago', { minutesSilent: 59 }, 'server start 1', 2, 1],
  ['online 61 minutes ago', { minutesSilent: 61 }, 'poll, wait 10000, server start 1', 2, 1],
  ['gone offline since', { minutesSilent: 61, isOnline: false }, 'poll, connect, badge start, server start 2', 2, 2],
  ['recording already', { codes: ['AI-WIFI-10000'], running: { serviceStatus: 1 } }, 'server start 1, toast server says no', 2, 1],
  ['recording already, and the server knows no more', { codes: ['AI-WIFI-10000'] }, 'server start 1, toast server says no', 2, 1],
  ['falling back to Bluetooth', { codes: ['-88'] }, 'server start 1, connect, badge start, server start 2', 2, 2],
  ['out of reach on both', { codes: ['-88'], isNear: false }, 'server start 1, connect', 1, 0],
  ['refused, Bluetooth off', { codes: ['-88'], isBluetoothOn: false }, 'server start 1, hint not-started', 1, 0],
  ['control lost', { codes: ['AI-WIFI-10006'] }, 'server start 1', 1, -1],
  ['server-only badge refused', { provider: 'dudu', codes: ['1'] }, 'server start 1, hint dudu-event-hint', 1, 1],
  ['undone when the server refuses', { link: 2, codes: ['1'] }, 'badge start, server start 2, badge stop, hint recording-failed', 1, 2],
  ['undone when it never reached the server', { link: 2, codes: ['-88'] }, 'badge start, server start 2, badge stop, hint recording-failed', 1, 2],
  ['kept when only its answer was lost', { link: 2, codes: ['lost'] }, 'badge start, server start 2', 2, 2],
  ['kept when nobody knows', { link: 2, codes: ['lost'], running: 'unreachable' }, 'badge start, server start 2', 2, 2],
  ['kept earlier, and unknown to the server', { link: 2, isBadgeRecording: true }, 'badge start, server start 2', 2, 2],
  ['online, its answer lost', { codes: ['lost'] }, 'server start 1', 2, 1],
  ['badge refuses', { link: 2, badgeCode: 31 }, 'badge start, hint recording-failed', 1, 2],
  ['badge gone silent', { link: 2, badgeCode: 'DEVICE_OFFLINE' }, 'badge start', 1, 0],
  ['Bluetooth-only, never polled', { provider: 'minglue', link: 2, minutesSilent: 99 }, 'badge start, server start 2', 2, 2],
  ['offline', { link: 0 }, '', 1, 0],
  ['lost from sight', { link: -1 }, 'poll, server start 1', 2, 1],
]

// prettier-ignore
const ends: Case[] = [
  ['online', {}, 'server stop 1, ended', 1, 1],
  ['stopped already', { codes: ['AI-WIFI-10001'] }, 'server stop 1, ended', 1, 1],
  ['falling back to Bluetooth', { codes: ['-88'] }, 'server stop 1, connect, badge stop, server stop 2, ended', 1, 2],
  ['online, its answer lost', { codes: ['lost'] }, 'server stop 1, ended', 1, 1],
  ['over Bluetooth, its answer lost', { provider: 'minglue', link: 2, codes: ['lost'] }, 'badge stop, server stop 2, ended', 1, 2],
  ['over Bluetooth, never reached the server', { provider: 'minglue', link: 2, codes: ['-88'] }, 'badge stop, server stop 2, hint end-recording-failed', 2, 2],
  ['stopped already on the badge', { provider: 'minglue', link: 2, badgeCode: 25 }, 'badge stop, server stop 2, ended', 1, 2],
  ['badge gone silent', { provider: 'minglue', link: 2, badgeCode: 'DEVICE_OFFLINE' }, 'badge stop', 2, 0],
  ['refused on both', { codes: ['1', '1'] }, 'server stop 1, connect, badge stop, server stop 2, hint end-recording-failed', 2, 2],
  ['out of reach on both', { codes: ['-88'], isNear: false }, 'server stop 1, connect', 2, 0],
  ['back online', { link: 2 }, 'poll, wait 10000, server stop 1, ended', 1, 1],
  ['control lost', { codes: ['AI-WIFI-10006'] }, 'server stop 1', 1, -1],
  ['lost from sight', { provider: 'minglue', link: -1 }, 'connect, badge stop, server stop 2, ended', 1, 2],
  ['server-only badge refused', { provider: 'dudu', codes: ['1'] }, 'server stop 1, hint dudu-event-hint', 2, 1],
  ['while the end is blocked', { state: { releaseRealInteraction: false } }, '', 2, 1],
]

describe.each([
  ['startRecord', starts, 1],
  ['endRecord', ends, 2],
] as const)('%s', (action, cases, before) => {
  it.each(cases)('%s', async (_, world, log, behavioralState, cardDeviceStatus) => {
    // The nested state is merged by hand, because a case that brings its own `state` would
    // otherwise lose `behavioralState`.
    const made = control({ ...world, state: { behavioralState: before, ...world.state } })
    await made[action]()
    expect(made.log.join(', ')).toBe(log)
    // The busy flags must be back at rest on every way out, including early returns.
    // `releaseRealInteraction` stays false only where the case itself blocked the end.
    expect(made.state).toMatchObject({
      behavioralState,
      cardDeviceStatus,
      cardActionLoading: false,
      breakDisBlue: true,
      releaseRealInteraction: world.state?.releaseRealInteraction ?? true,
    })
  })
})

// The fake badge says 'badge says no'; `badgeRefused` passes a Chinese fallback to `failureText`,
// and that is what must show.
it("shows nothing of the badge library's own English", async () => {
  const silent = control({ link: 2, badgeCode: 'DEVICE_OFFLINE' })
  await silent.startRecord()
  expect(silent.state.failure).toBe('工牌没有响应')
})

// Code 'AI-WIFI-10006' resets the panel, which closes the connection. The undo has to come first,
// since a badge can't be stopped over a closed connection and would go on recording.
it('stops an unbound badge again before its connection is closed', async () => {
  const { startRecord, ports, log } = control({ link: 2, codes: ['AI-WIFI-10006'] })
  const { close } = ports.badge
  // Replacing the method works after `control` has returned, because link.ts holds the same
  // `badge` object and looks `close` up at each call.
  ports.badge.close = () => (log.push('close'), close())
  await startRecord()
  expect(log).toEqual(['badge start', 'server start 2', 'badge stop', 'close'])
})

// `startRecordWifi` notes that the link is Bluetooth before it sends the request. If it looked
// afterwards it would find 0, count the unanswered start as failed and forget a recording that
// runs on the badge.
it('keeps a start in mind whose request fails after the badge has gone out of reach', async () => {
  const { startRecord, ports, state } = control({ link: 2, running: 'unreachable' })
  ports.server.start = async () => {
    state.cardDeviceStatus = 0
    return { code: '-88' }
  }
  await startRecord()
  expect(state).toMatchObject({ behavioralState: 2, isStartUnsure: true })
})

it('sends one start for a double tap', async () => {
  const { startRecord, log } = control({})
  // `act` sets `isActing` before its first await, so the second call returns at once.
  await Promise.all([startRecord(), startRecord()])
  expect(log).toEqual(['server start 1'])
})

// Without a status, or with 2, the tap starts a recording. Status 1 is merely shown, and 3 is
// still pending, so the running poll is started to check again.
it.each([
  [undefined, ['server start 1']],
  [2, ['server start 1']],
  [1, []],
  [3, ['recheck']],
])('with a running status of %s a tap on start does %j', async (serviceStatus, log) => {
  const made = control({ running: serviceStatus ? { serviceStatus } : undefined })
  await made.startUnlessRunning()
  expect(made.log).toEqual(log)
})

// `isAsking` turns the second tap away before it sends a request. Its late "idle" would otherwise
// overwrite the recording that the first tap had started.
it('shows the recording after a double tap whose status requests are answered one after the other', async () => {
  const { startUnlessRunning, ports, state, log } = control({})
  const answers: ((running: RunningVisit) => void)[] = []
  ports.server.running = () => new Promise(resolve => answers.push(resolve))
  const taps = [startUnlessRunning(), startUnlessRunning()]
  for (const [at, tap] of taps.entries()) {
    // Only one request is expected, so `answers[1]` is undefined and the optional call skips it.
    answers[at]?.({ serviceStatus: 2 })
    await tap
  }
  expect([log, state.behavioralState]).toEqual([['server start 1'], 2])
})

it('drops a poll response that arrives after a reset', async () => {
  const { link, state, poll } = control({ link: -1 })
  const connecting = link.connectCard()
  // The reset happens while the poll's answer is pending. It raises `epoch`, so the answer
  // "online" no longer counts; without that check the link would become 1 and the poll would
  // start.
  link.appBackstageBlue()
  await connecting
  expect([state.cardDeviceStatus, poll.isOn]).toEqual([-1, false])
})

it.each([
  ['hlv', 2],
  ['rcrai', 0],
])('settles the link of a %s badge when the server cannot be asked', async (provider, status) => {
  const { link, state, ports } = control({ provider, link: -1 })
  // A rejected request leaves `loopWifi` true and the link at -1, by which `connectCard` knows
  // that no fallback has run yet. 'hlv' then connects over Bluetooth; 'rcrai' ends offline.
  ports.server.wifiStatus = () => Promise.reject(new Error('offline'))
  await link.connectCard()
  expect(state.cardDeviceStatus).toBe(status)
})

it.each<[string, World, HintType, HintType | '']>([
  ['the failure', { isNear: false }, 'connecting', 'connect-failed'],
  ['nothing after a success', {}, 'connecting', ''],
  ['the hint of a recording tapped meanwhile', {}, 'not-associated', 'not-associated'],
  ['that hint after a failure too', { isNear: false }, 'not-associated', 'not-associated'],
])('shows %s once connecting again has ended', async (_, world, meanwhile, shown) => {
  const { link, ports } = control({ provider: 'minglue', link: 0, ...world })
  let type: HintType | '' = 'restart-device'
  // The popup made by `control` has just `open`, so the methods that `retryConnect` uses are added
  // here around one variable.
  ports.hint.getType = () => type
  ports.hint.editType = now => (type = now)
  ports.hint.editOnPositive = () => {}
  ports.hint.close = () => (type = '')
  const connecting = link.retryConnect()
  // `retryConnect` has set 'connecting' before its first await, so this assignment plays a popup
  // that changed while the connection was being made.
  type = meanwhile
  await connecting
  expect(type).toBe(shown)
})

// The provider alone doesn't decide: 'rcrai' gives 'wifi' as a bare provider and '' once `badgeOf`
// adds its other fields.
it.each([
  [badgeOf('hlv'), 'wifiBle'],
  [badgeOf('minglue'), 'ble'],
  [badgeOf('minglue', 'DEVICE_GP_MINGLUE_4G'), 'wifi'],
  [{ provider: 'rcrai' }, 'wifi'],
  [badgeOf('rcrai'), ''],
])('turns the mode "wifi" with %j into "%s"', (badge, mode) =>
  expect(updateCardActionType('wifi', badge)).toBe(mode),
)

it('starts the clock at the reported local time, or now without one', () => {
  const startVisitTime = '2025-03-10 10:00:00'
  // The expected time is built from local parts, so the test holds in any time zone. Months count
  // from 0, hence 2 for March.
  expect(runningChange({ serviceStatus: 6, id: '8', startVisitTime }, NOW)).toMatchObject({
    startVisitTime: new Date(2025, 2, 10, 10).getTime(),
    currentRunningId: '8',
  })
  expect(runningChange({ serviceStatus: 1 }, NOW).startVisitTime).toBe(NOW)
})
