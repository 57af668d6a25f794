/*
 * Answers questions about badges and back panels from data that is already loaded: which panel a
 * project has, whether a given panel may be used there, and how battery, signal and state are
 * worded. Both panel lookups share one search for the project and leave the panel test to
 * `modelOf`.
 */
import type { TenantDeviceGroup } from '@/api/badgeSyncApi'
import { showToast } from '@/platform/dialogs'
import { copyText } from '@/platform/share'
import { isSameMac } from '@/services/recordingSync/scannedPanel'
import { modelOf } from '@/utils/deviceModel'
import type { BadgeDeviceDetail } from '../../api/device'

export const devicesRoute = '/qvapp-aicard/aiCard/devices'
export const bindRoute = '/qv-base/pages/nfc/nfcTransfer?source=list'

/**
 * Ids are compared as strings, so 1 and '1' are the same project.
 */
const groupOf = (groups: TenantDeviceGroup[], estateId: unknown) =>
  groups.find(group => String(group?.estateId) === String(estateId))

/** The MAC of the back panel that is bound in this project; '' for none. */
export function panelMacIn(groups: TenantDeviceGroup[], estateId: unknown) {
  // A missing project and a missing list both end as '' here, whereas `isAuthorizedPanel` tells
  // them apart.
  const devices = groupOf(groups, estateId)?.deviceInfoList
  const panel = Array.isArray(devices) ? devices.find(device => modelOf(device).isPanel) : undefined
  return panel?.deviceNo ?? ''
}

/** Throws where the list can't tell. */
export function isAuthorizedPanel(
  groups: TenantDeviceGroup[] | undefined,
  estateId: unknown,
  deviceNo: string,
) {
  if (!Array.isArray(groups) || !estateId || !deviceNo) throw new Error('无法校验当前项目的背板授权信息')
  const group = groupOf(groups, estateId)
  // No group is a definite no; a group without a list is a malformed answer and throws.
  if (!group) return false
  if (!Array.isArray(group.deviceInfoList)) throw new Error('项目设备列表格式无效')
  return group.deviceInfoList.some(
    device =>
      modelOf(device).isPanel && typeof device.deviceNo === 'string' && isSameMac(device.deviceNo, deviceNo),
  )
}

/**
 * A battery of 100 gives '9.3' and 50 gives '4.7'; the result is text.
 */
export const remainingHours = (battery: number) => ((battery * 5.6) / 60).toFixed(1)

export function signalOf(rssi?: number | null) {
  // The loose comparison also catches undefined, while 0 goes on and reads as weak.
  if (rssi == null) return { type: 'null', text: '未知' }
  if (rssi >= 30) return { type: 'strong', text: '强' }
  return rssi >= 25 ? { type: 'medium', text: '中' } : { type: 'weak', text: '弱' }
}

export function getDeviceStatusText({ chargingState, audioState }: BadgeDeviceDetail) {
  // Charging is tested first, so a badge that records while it charges reads as charging.
  if (Number(chargingState) === 1) return '充电中'
  return { 1: '空闲', 2: '录音中' }[Number(audioState)] ?? '未知'
}

export const onCopy = (text = '') =>
  copyText(text).then(
    () => showToast('复制成功'),
    () => showToast('复制失败'),
  )
