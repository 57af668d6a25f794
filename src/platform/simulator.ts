/** The simulated phone: stands in for what no browser has, and is steered by its panel, by `window.phone` and by tests. */
import { receiveIntent } from './app'
import type { AndroidPermission, GrantState } from './permissions'
import { receivePush } from './push'
import { steerMicrophone } from './recorder/microphone'
import { log, watchPhone, type LoggedCall } from './simulator/calls'
import { cutFetch } from './simulator/cutFetch'
import { sampleDevices, type SimulatedDevice } from './simulator/devices'
import { offerToBrowser } from './simulator/offered'
import { resetSettings, settings } from './simulator/state'
import { speechHeard } from './speech'
import { networkChanged, type NetworkType } from './system'
import type { UpdateInfo } from './updates'

export { sampleDevices, type SimulatedDevice }

/**
 * Fields given to offerUpdate win over these, and laidOver fills what is still missing from
 * noUpdate.
 */
const sampleUpdate: Partial<UpdateInfo> = {
  code: 1,
  version: '9.9.0',
  contents: '示例更新',
  show_dialog: true,
}

/**
 * Holds hardly any state itself: the accessors read and write `settings`, where laidOver looks
 * when the app makes a call. An assignment therefore takes effect without installing anything
 * again.
 */
export const phone = {
  get os(): 'android' | 'ios' | 'harmonyos' {
    // This is only what the getter says while nothing is chosen; system.systemInfo then still
    // gives the real function's answer.
    return settings.os ?? 'android'
  },
  set os(to) {
    settings.os = to
  },
  get network(): NetworkType {
    // The browser knows just online or offline here, so online is shown as wifi.
    return settings.network ?? (navigator.onLine ? 'wifi' : 'none')
  },
  set network(to) {
    settings.network = to
    // Must follow the assignment: listeners run inside dispatchEvent and would otherwise still
    // find the old network.
    dispatchEvent(new Event(networkChanged))
  },
  get wlan(): boolean {
    return settings.wlan
  },
  set wlan(to) {
    settings.wlan = to
  },
  get bluetooth(): boolean {
    return settings.bluetooth
  },
  set bluetooth(to) {
    settings.bluetooth = to
  },
  get permissions(): Partial<Record<AndroidPermission, GrantState>> {
    return settings.permissions
  },
  set permissions(to) {
    settings.permissions = to
  },
  /** Change them; the libraries report it as events. */
  get devices(): SimulatedDevice[] {
    return settings.devices
  },
  set devices(to) {
    settings.devices = to
  },
  /** Of the edition. */
  linkScheme: String(import.meta.env.VITE_SOURCE_PLATFORM ?? 'vorane').toLowerCase(),

  /** A badge's tag. */
  touchNfc(sn: string): void {
    // Encoding keeps a tag that contains & or = in one piece within the query.
    phone.openLink(`${phone.linkScheme}://qv-base/pages/nfc/nfcTransfer?sn=${encodeURIComponent(sn)}`)
  },
  /** Any launch text, as from another app. */
  openLink(text: string): void {
    receiveIntent(text)
  },
  push(jump: Record<string, unknown>, text = '你有一条新消息'): void {
    void receivePush(jump, '新消息', text)
  },
  scan(text: string): void {
    // Without an open scanner there is nobody to take the text, and it is dropped.
    void import('./scan/openScanner').then(({ readText }) => readText(text))
  },
  say(text: string, final = true): void {
    speechHeard(text, final)
  },
  microphone(state: 'taken' | 'lost' | 'sample' | 'fine'): void {
    // A loss is an event, not a lasting state: it is passed on once but stored as 'fine'. The
    // other three are stored as given.
    settings.microphone = state === 'lost' ? 'fine' : state
    steerMicrophone(state)
  },
  offerUpdate(update: Partial<UpdateInfo> = {}): void {
    // Replaces an earlier offer as a whole, so none of its fields linger.
    settings.update = { ...sampleUpdate, ...update }
  },
  /** The account has signed in elsewhere. */
  kickFromChat(): void {
    void import('./chat').then(({ kickOut }) => kickOut())
  },
  /** The next calls of "module.function" fail, be it simulated or real. */
  fail(call: string, error: { reason?: string; code?: number | string; message?: string }, times = 1): void {
    // Adds to the failures already ordered instead of replacing them.
    settings.faults = [...settings.faults, { call, error, times }]
  },
  /** From now on; 0 ends it. */
  delay(call: string, ms: number): void {
    // Functions that answer at once ignore the delay for their answers and failures alike.
    settings.delays[call] = ms
  },
  // The live array, not a copy: whoever holds it sees later calls, and sees it emptied by a reset.
  get log(): readonly LoggedCall[] {
    return log
  },
  reset(): void {
    // Comes before the event below, so that its listeners read the restored network.
    resetSettings()
    log.length = 0
    steerMicrophone('fine')
    dispatchEvent(new Event(networkChanged))
  },
}

declare global {
  interface Window {
    phone: typeof phone
  }
}
window.phone = phone

const showPanel = (section?: string) =>
  void import('./simulator/panel/openPanel').then(({ openPanel }) => openPanel(section))

// From here on, calls to the platform's functions pass through the simulation; importing this
// module is what starts it.
watchPhone()
offerToBrowser(showPanel)
steerMicrophone(settings.microphone)
// Devices bring their libraries themselves: badge/simulated.ts, backPanel/simulated.ts ...
import.meta.glob('./*/simulated.ts', { eager: true })

// Tests keep the fetch they find and get no panel in their document.
if (!import.meta.env.VITEST) {
  cutFetch()
  void import('./simulator/panel/placePanel').then(({ placePanel }) => placePanel(showPanel))
}
