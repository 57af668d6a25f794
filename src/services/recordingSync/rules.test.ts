/*
 * Checks two decisions with tables of cases: what a wake leads to in a given situation, and
 * whether a panel event belongs to the download on record. A wake row lists just its differences
 * from one calm situation, so the row shows what tips the decision. An event row gives the
 * platform, the event's data and the record together, because the same data can count on one
 * platform and not on another.
 */
import { describe, expect, it } from 'vitest'
import type { PanelEventType } from '@/platform/backPanel'
import { isEventOf } from './attempt'
import { decideWake, type Situation, type WakeDecision } from './wakeRules'

/**
 * Nothing here holds a wake back, and the first row proves that it leads to a run. There is no
 * retryIn, so no automatic retry is pending; a row that needs one adds it.
 */
const calm: Situation = {
  trigger: 'network-restored',
  isRunning: false,
  isRecording: false,
  isReleasing: false,
  isHidden: false,
  hasRecovery: false,
  isGateOpen: true,
  hasWifiTakeover: false,
  isSwitchingByHand: false,
  hasChannelSwitch: false,
  channel: 'BLE',
  phase: 'IDLE',
  listRest: 0,
}

describe('a wake', () => {
  // Rows that set several fields fix which rule wins. A running pass alone gives defer, but with
  // the trigger blePrepared and a listRest of 5 the answer is drop. A recording alone also defers,
  // yet an app-show with a pending recovery gives recover.
  it.each<[string, Partial<Situation>, WakeDecision['act']]>([
    ['starts a pass', {}, 'run'],
    ['waits for the end of a recording', { isRecording: true }, 'defer'],
    [
      'of a show looks at the recording itself',
      { isRecording: true, trigger: 'app-show', hasRecovery: true },
      'recover',
    ],
    ['is repeated after the pass that runs', { isRunning: true }, 'defer'],
    ['of a show joins the pass that runs', { isRunning: true, trigger: 'app-show' }, 'drop'],
    [
      'of a ready panel is dropped while its file list rests',
      { isRunning: true, trigger: 'blePrepared', listRest: 5 },
      'drop',
    ],
    ['leaves a stalled channel time to close', { isReleasing: true }, 'drop'],
    ['leaves Wi-Fi alone', { channel: 'WIFI', phase: 'WIFI_ACTIVE' }, 'drop'],
    ['does not mind a chosen Wi-Fi that is idle', { channel: 'WIFI', phase: 'IDLE' }, 'run'],
    [
      'waits while the channel changes',
      { isRunning: true, hasWifiTakeover: true, hasChannelSwitch: true },
      'defer',
    ],
    ['leaves the automatic retry its pause', { retryIn: 3000 }, 'drop'],
    ['by hand does not wait for that', { retryIn: 3000, trigger: 'manual-retry' }, 'run'],
    ['takes a pending recovery along', { hasRecovery: true }, 'recover'],
    ['of a hidden app runs for itself', { hasRecovery: true, isHidden: true }, 'run'],
    ['lets a recovery wait for its gate', { hasRecovery: true, isGateOpen: false }, 'drop'],
  ])('%s', (_, change, act) => {
    // Only the act is compared, so a row says nothing about the other fields of a decision.
    expect(decideWake({ ...calm, ...change }).act).toBe(act)
  })
})

describe('events of downloads that have ended', () => {
  // Both records share sn and file name, so that nothing but the channel tells them apart.
  const wifi = { sn: 1, fileName: 'a', useWifi: true }
  const ble = { ...wifi, useWifi: false }

  // A field speaks against an event only if both sides can be compared: localPath 'p' against 'q'
  // is refused, while 'p' against a record without a path is accepted. Platforms differ too: a
  // fileStreamFailed with sn 2 for the record with sn 1 is refused on iOS and accepted on Android.
  // The filesException of HarmonyOS names its download in pendingDownload fields, and these must
  // match the channel as well.
  it.each<[PanelEventType, 'android' | 'ios' | 'harmonyos', object | undefined, object, boolean]>([
    ['fileStream', 'android', wifi, wifi, true],
    ['fileStream', 'android', { ...wifi, sn: 2 }, wifi, false],
    ['fileStream', 'android', undefined, wifi, false],
    ['filesFinished', 'android', { useWifi: true, localPath: 'p' }, { ...wifi, localPath: 'q' }, false],
    ['filesFinished', 'android', { useWifi: true, localPath: 'p' }, wifi, true],
    ['filesFinished', 'harmonyos', { ...wifi, fileName: 'b' }, wifi, false],
    ['fileTransferDone', 'ios', { ...wifi, mode: 'ble' }, wifi, false],
    ['fileTransferDone', 'ios', { ...ble, mode: 'ble' }, ble, true],
    ['fileTransferDone', 'android', { ...ble, mode: 'ble' }, ble, false],
    ['fileTransferStopped', 'harmonyos', { ...ble, source: 'sdk-command-returned' }, ble, false],
    ['fileTransferStopped', 'android', { ...ble, source: 'device' }, ble, true],
    [
      'filesException',
      'harmonyos',
      { pendingDownloadUseWifi: true, pendingDownloadSn: 1, pendingDownloadName: 'a' },
      wifi,
      true,
    ],
    [
      'filesException',
      'harmonyos',
      { pendingDownloadUseWifi: true, pendingDownloadSn: 1, pendingDownloadName: 'a' },
      ble,
      false,
    ],
    ['fileStreamFailed', 'ios', { sn: 2 }, wifi, false],
    ['fileStreamFailed', 'android', { sn: 2 }, wifi, true],
    ['downloadFileWifiStarted', 'ios', { sn: 2 }, wifi, false],
    ['wifiStatus', 'android', {}, ble, false],
    ['battery', 'android', wifi, wifi, false],
  ])('%s on %s: %o for %o is ours: %s', (type, platform, data, record, isOurs) => {
    expect(isEventOf({ type, data }, record as typeof wifi, platform)).toBe(isOurs)
  })
})
