import type { TransferChannel, TransferPhase } from '@/stores/qixRecordingSync'

export type WakeTrigger =
  | 'app-show'
  | 'login-estate-ready'
  | 'estate-changed'
  | 'network-restored'
  | 'manual-retry'
  | 'automatic-ble-retry'
  | 'blePrepared'
  | 'foreground-recovery-retry'
  | 'recording-stopped'

/** What a wake finds. */
export interface Situation {
  trigger: WakeTrigger
  isRunning: boolean
  isRecording: boolean
  isReleasing: boolean
  isHidden: boolean
  hasRecovery: boolean
  /** No transfer and no timer of a retry would get in the way of a recovery. */
  isGateOpen: boolean
  hasWifiTakeover: boolean
  isSwitchingByHand: boolean
  /** The channel that the download under way is about to change to. */
  attemptSwitchTo?: TransferChannel
  hasChannelSwitch: boolean
  channel: TransferChannel
  phase: TransferPhase
  /** ms until the automatic Bluetooth retry, while its timer runs. */
  retryIn?: number
  /** ms of rest that the panel still has after a failed file list. */
  listRest: number
}

export interface WakeDecision {
  /** Deferred wakes are repeated once the pass or the recording has ended, dropped ones are not. */
  act: 'run' | 'recover' | 'defer' | 'drop'
  text?: string
  waitMs?: number
  isWaitingForRecording?: boolean
}

const wifiPhases: readonly TransferPhase[] = [
  'SWITCHING_TO_WIFI',
  'WIFI_OPENING',
  'WIFI_STATUS',
  'WIFI_ACTIVE',
]

function ownsWifi(now: Situation) {
  const isOnTheWay = now.isSwitchingByHand || now.attemptSwitchTo === 'WIFI'
  const isWifi = now.hasWifiTakeover || now.channel === 'WIFI' || isOnTheWay
  return isWifi && (isOnTheWay || wifiPhases.includes(now.phase))
}

/** The first rule that applies decides what a wake does. */
export function decideWake(now: Situation): WakeDecision {
  const { trigger } = now
  if (now.isRecording && trigger !== 'app-show')
    return { act: 'defer', text: '背板录音中，保留同步唤醒等待停止后执行', isWaitingForRecording: true }
  if (now.isReleasing) return { act: 'drop', text: 'BLE 文件通道释放中，暂缓同步唤醒' }
  if (!now.isRunning && ownsWifi(now)) return { act: 'drop', text: 'Wi-Fi 接管期间忽略新的同步唤醒' }
  if (now.isRunning && now.hasWifiTakeover) {
    // Only the network's return lets failed uploads go on.
    const isWanted = trigger === 'network-restored' || now.attemptSwitchTo || now.hasChannelSwitch
    return { act: isWanted ? 'defer' : 'drop', text: 'Wi-Fi 接管期间忽略同步唤醒' }
  }
  if (now.retryIn !== undefined && trigger !== 'manual-retry')
    return { act: 'drop', text: 'BLE 下载重试冷却中，忽略同步唤醒', waitMs: Math.max(0, now.retryIn) }
  if (now.isRunning) {
    if (trigger === 'app-show') return { act: 'drop', text: '合并重复唤醒' }
    if (trigger === 'blePrepared' && now.listRest > 0)
      return { act: 'drop', text: '文件列表失败冷却中，忽略重复唤醒', waitMs: now.listRest }
    return { act: 'defer', text: '合并重复唤醒' }
  }
  if (now.hasRecovery && !now.isHidden)
    return now.isGateOpen ? { act: 'recover' } : { act: 'drop', text: '前台恢复等待现有传输或重试闸门结束' }
  return { act: 'run' }
}
