/** What the recording page says in each of its states. */
import type { VoiceprintQuality } from '../../http/interfaces/voiceprint'

export type VoiceprintRecordState =
  | 'IDLE'
  | 'COUNTDOWN'
  | 'RECORDING'
  | 'UPLOADING'
  | 'CHECKING'
  | 'PASS'
  | 'FAIL'
  | 'INTERRUPTED'
  | 'ERROR'
  | 'PERMISSION_DENIED'
  | 'OCCUPIED'
  | 'SUBMITTING'

/** ms; a recorder needs a moment to start and to stop. */
export const takeLength = 30_000
export const shortestTake = 29_000

/** Under the microphone; a state without a label takes no new recording. */
export const buttonLabels: Partial<Record<VoiceprintRecordState, string>> = {
  IDLE: '开始录制',
  PASS: '重新录制',
  FAIL: '重新录制',
  INTERRUPTED: '重新录制',
  ERROR: '重新录制',
  PERMISSION_DENIED: '重试',
  OCCUPIED: '重试',
}
export const canStart = (state: VoiceprintRecordState) => state in buttonLabels

/** States without a hint leave the place to the message of what was done. */
export const stateHints: Partial<Record<VoiceprintRecordState, string>> = {
  IDLE: '点击按钮，倒数 3 秒后开始朗读',
  COUNTDOWN: '即将开始，请准备朗读',
  RECORDING: '录满 30 秒后自动结束',
  UPLOADING: '正在上传录音',
  CHECKING: '正在检测录音质量',
  FAIL: '录音质量未达标，请调整后重新录制',
  PERMISSION_DENIED: '请允许本应用使用麦克风',
  OCCUPIED: '请先结束其他录音',
}

export const isChecking = (state: VoiceprintRecordState) => state === 'UPLOADING' || state === 'CHECKING'

export const qualityLabels: Record<string, string> = {
  duration: '录音时长',
  noise: '环境声音',
  clarity: '人声清晰度',
}

const results: Record<string, [passed: string, failed: string]> = {
  duration: ['达标', '不足'],
  noise: ['正常', '嘈杂'],
}

export function qualityText(
  { key, passed }: VoiceprintQuality['items'][number],
  payload?: VoiceprintQuality['qcPayload'] | null,
): string {
  const [good, bad] = results[key] ?? ['清晰']
  if (passed ?? true) return good
  if (bad) return bad
  const speechLevelDbfs = payload?.speechLevelDbfs ?? NaN
  const clippingRatio = payload?.clippingRatio ?? NaN
  if (speechLevelDbfs < -36) return '过小'
  if (speechLevelDbfs > -10) return '过大'
  return clippingRatio > 0.005 ? '爆音' : '异常'
}
