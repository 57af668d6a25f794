import type { SimulatedDevice } from '@/platform/simulator/devices'
import { scanBadges, stopScan } from '../scan'
import { randomOf, type Random } from './clock'
import { TrialWorld } from './world'

type Act = (world: TrialWorld, random: Random) => unknown

/** Until the sync takes its next step, some seconds, or a few of the things that happen next: it is met anywhere. */
async function pass(world: TrialWorld, random: Random) {
  const { clock } = world
  if (random.chance(0.2)) return clock.pass(random.between(0, 40_000))
  if (random.chance(0.6)) {
    const { store } = world.app.sync
    const before = store.syncStatus
    for (let step = 0; step < 100 && store.syncStatus === before; step++) await clock.pass(5_000, 1)
  }
  await clock.pass(5_000, random.between(0, 8))
}

/** Something is different for a while. */
const forAWhile =
  (begin: Act, end: Act): Act =>
  async (world, random) => {
    await begin(world, random)
    await pass(world, random)
    await end(world, random)
  }
const setPhone =
  (change: (world: TrialWorld) => void): Act =>
  world => {
    change(world)
    world.look()
  }
const changeAccount =
  (userId: string, estateId = 'A'): Act =>
  (world, random) =>
    void world.app.changeAccount({ userId, estateId }, random.chance(0.7))
const goOnline: Act = world => {
  world.server.isOnline = true
  for (const hear of world.app.networkListeners) hear({ connected: true })
}
/** The one that the user wears in the first project; the other one is lost. */
function usePanel(world: TrialWorld, panel: SimulatedDevice) {
  for (const other of [world.panels[0], world.panels[2]]) other.near = other === panel
  world.server.bind('u1', 'A', panel.mac)
  world.look()
}
const radio =
  (most: number): Act =>
  (world, random) =>
    Object.assign(world.radio, {
      refused: random.next() * most,
      silent: random.next() * most * 0.5,
      slow: random.next() * most,
      lost: random.next() * most,
      late: random.next() * most,
    })

/** What may happen to the app, the panel, the phone and the network at any moment. */
const acts: Record<string, Act> = {
  restart: world => world.restart(),
  background: forAWhile(
    world => world.app.hide(),
    world => world.app.show(),
  ),
  killedInBackground: forAWhile(
    world => world.app.hide(),
    world => world.restart(),
  ),
  offline: forAWhile(world => void (world.server.isOnline = false), goOnline),
  trouble: ({ server }, random) => {
    for (let times = random.between(1, 4); times > 0; times--)
      server.troubles.push(
        random.pick(['lostRequest', 'lostAnswer', 'refused', 'late', 'withoutData', 'sessionEnded'] as const),
      )
  },
  addressesExpire: ({ server }) => server.expireAddresses(),
  panelAway: forAWhile(
    setPhone(world => (world.panels[0].near = false)),
    setPhone(world => (world.panels[0].near = true)),
  ),
  bluetoothOff: forAWhile(
    setPhone(world => (world.isBluetoothOn = false)),
    setPhone(world => (world.isBluetoothOn = true)),
  ),
  record: forAWhile(
    world => world.record(world.panels[0], true),
    world => world.record(world.panels[0], false),
  ),
  recordOn: world => world.record(world.panels[0], true),
  recordNothing: world => {
    world.record(world.panels[0], true)
    world.record(world.panels[0], false, 0)
  },
  recordOnOther: world => world.record(world.panels[1], !world.panels[1].recording),
  wifi: ({ app }) => app.switchChannel(true),
  bluetooth: ({ app }) => app.switchChannel(false),
  wlan: world => void (world.isWlanOn = !world.isWlanOn),
  hotspot: world => void (world.joinsHotspot = !world.joinsHotspot),
  otherProject: forAWhile(
    world => world.switchProject('B'),
    world => world.switchProject('A'),
  ),
  stayInOtherProject: world => world.switchProject('B'),
  killedWhileSwitching: async (world, random) => {
    world.switchProject(world.session.estateId === 'A' ? 'B' : 'A')
    await world.clock.pass(1_000, random.between(0, 2))
    await world.restart()
  },
  otherAccount: forAWhile(changeAccount('u2'), changeAccount('u1')),
  signOut: forAWhile(changeAccount('', ''), changeAccount('u1')),
  panelReplaced: forAWhile(
    world => {
      usePanel(world, world.panels[2])
      world.record(world.panels[2], true)
      world.record(world.panels[2], false)
    },
    world => usePanel(world, world.panels[0]),
  ),
  search: forAWhile(
    ({ app }) => void scanBadges(app.sync).catch(() => {}),
    ({ app }) => void stopScan(app.sync).catch(() => {}),
  ),
  panelUnbound: forAWhile(
    world => world.server.unbind('u1', 'A'),
    world => world.server.bind('u1', 'A', world.panels[0].mac),
  ),
  storageFull: world => void (world.isFull = !world.isFull),
  clockChanged: ({ clock }, random) =>
    void (clock.drift = random.pick([-86_400_000, -3_600_000, 0, 3_600_000])),
  cutFileLists: forAWhile(
    world => void (world.cutLists = 0.6),
    world => void (world.cutLists = 0),
  ),
  stagedFileLost: world => void world.files.clear(),
  retry: ({ app }) => app.retry(),
  noisyRadio: forAWhile(radio(0.4), radio(0)),
  lastingNoise: radio(0.2),
  silence: async (world, random) => {
    world.radio.lost = 1
    await world.clock.pass(random.between(10_000, 120_000))
    world.radio.lost = 0
  },
}
const names = Object.keys(acts)

export async function runScript(seed: number): Promise<{ world: TrialWorld; problems: string[] }> {
  const random = randomOf(seed)
  const world = new TrialWorld(random)
  world.os = random.pick(['android', 'ios', 'harmonyos'] as const)
  world.writesFor = random.pick([0, 0, 1_500, 6_000])
  world.hasNoTime = random.chance(0.2)
  world.endLag = seed % 3 ? 0 : 1_500
  // Two people may share one panel.
  if (random.chance(0.3)) world.server.bind('u2', 'A', world.panels[0].mac)
  for (let files = random.between(1, 5); files > 0; files--) {
    world.record(world.panels[0], true)
    world.clock.time += 90_000
    world.record(world.panels[0], false)
  }
  await world.launch()
  if (random.chance(0.5)) world.app.switchChannel(true)
  for (let step = random.between(3, 20); step > 0; step--) {
    await pass(world, random)
    const name = random.pick(names)
    world.tell(`---- ${name}`)
    await acts[name](world, random)
  }
  const problems: string[] = []
  const [first, other, replacement] = world.panels
  for (const [estateId, panel] of [
    ['A', replacement] as const,
    ['A', first] as const,
    ['B', other] as const,
  ]) {
    if (panel === replacement && !panel.files.length) continue
    await calmDown(world, estateId, panel)
    problems.push(...world.problems(panel, estateId))
  }
  return { world, problems: [...problems, ...world.server.faults] }
}

/** The panel's own user and project, everything on, near and connected; the app is left and opened once more. */
async function calmDown(world: TrialWorld, estateId: string, panel: SimulatedDevice) {
  const { app, clock, radio, server } = world
  Object.assign(radio, { refused: 0, silent: 0, slow: 0, lost: 0, late: 0 })
  Object.assign(world, {
    isBluetoothOn: true,
    isWlanOn: true,
    joinsHotspot: true,
    isFull: false,
    cutLists: 0,
  })
  Object.assign(server, { isOnline: true, troubles: [] })
  for (const panel of world.panels) world.record(panel, false)
  world.panels[1].near = true
  if (estateId === 'A') usePanel(world, panel)
  // An account change that has begun goes to its end.
  await clock.pass(10_000)
  if (world.session.userId !== 'u1') void app.changeAccount({ userId: 'u1', estateId }, true)
  else world.switchProject(estateId)
  world.tell(`==== calm in ${estateId} with ${panel.sn}`)
  await clock.pass(60_000)
  world.app.hide()
  await clock.pass(5_000)
  world.tell('==== opened once more')
  world.app.show()
  await clock.pass(900_000)
}
