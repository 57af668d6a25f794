/*
 * Turns the details of a recording into rows for a settings list. The rows are built in a fixed
 * order and then filtered by value and type.
 */
import type { AudioRecord, Speaker } from '@/api/audioApi'

export interface SettingsRow {
  type: 'speaker' | 'speed' | 'device' | 'device-id' | 'belong' | 'create'
  title: string
  value: string
  /** A tap opens a further choice. */
  isMore: boolean
  /**
   * A hidden row is still returned; leaving it out of the display is up to the caller.
   */
  hidden: boolean
}
export interface SettingsInfo {
  talkRatio?: Speaker[]
  audioRate?: number
  deviceInfo?: AudioRecord['deviceInfo']
  userInfo?: { name?: string }
}

/** Rows without a value are left out; on HarmonyOS no rate can be chosen. */
export function settingsRows(
  { talkRatio = [], audioRate, deviceInfo, userInfo }: SettingsInfo,
  fragment = false,
  allowedTypes: string[] = [],
  isHarmonyOS = false,
): SettingsRow[] {
  // An undefined value becomes an empty string here, which the filter then drops.
  const row = (type: SettingsRow['type'], title: string, value = '', isMore = false): SettingsRow => ({
    type,
    title,
    value,
    isMore,
    hidden: type === 'speed' && isHarmonyOS,
  })
  // A speaker without a name appears by role. With no speakers the text is empty, and 无 keeps the
  // row alive.
  const names = talkRatio.map(({ userName, role }) => userName || role).join('、')
  // An empty `allowedTypes` admits every type, while a fragment loses its speaker row even if that
  // type is allowed.
  return [
    row('speaker', '说话人', names || '无', true),
    row('speed', '倍速调整', audioRate ? `${audioRate}x` : '', true),
    row('device', '录音来源', deviceInfo?.deviceName),
    row('device-id', '设备号', deviceInfo?.sn),
    row('belong', '录音归属人', userInfo?.name || '-'),
    row('create', '录音创建人', userInfo?.name || '-'),
  ].filter(
    ({ type, value }) =>
      value && !(fragment && type === 'speaker') && (!allowedTypes.length || allowedTypes.includes(type)),
  )
}
