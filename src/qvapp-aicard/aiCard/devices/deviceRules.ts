import type { TenantDevice, TenantDeviceGroup } from '@/api/badgeSyncApi'
import { showToast } from '@/platform/dialogs'
import { copyText } from '@/platform/share'
import { isSameMac } from '@/services/recordingSync/scannedBadge'
import type { BadgeDeviceDetail } from '../../api/device'

export const devicesRoute = '/qvapp-aicard/aiCard/devices'
export const bindRoute = '/qv-base/pages/nfc/nfcTransfer?source=list'

type Model = Partial<Pick<TenantDevice, 'deviceCategoryCode' | 'provider' | 'recordUploadPattern'>>

export const isBackplaneDevice = (device?: Model | null) => device?.deviceCategoryCode === 'DEVICE_BACKPLANE'

/** The badge that gets its Wi-Fi from the phone. */
export const needsWifiSetup = ({ provider, deviceCategoryCode }: Model) =>
  provider === 'minglue' && deviceCategoryCode === 'DEVICE_GP_MINGLUE'

/** Whether the device's row offers to clear its data. */
export const hasCard = (device: Model) =>
  !(device.provider === 'hlv' && device.recordUploadPattern === 'NOTHING') &&
  device.provider !== 'rcrai' &&
  !needsWifiSetup(device)

/** Other 4G models have no page of their own. */
export const detailRouteOf = ({ deviceCategoryCode }: Model) =>
  `/qvapp-aicard/aiCard/device-detail${deviceCategoryCode === 'DEVICE_GP_MINGLUE_4G' ? '-4g' : ''}`

const groupOf = (groups: TenantDeviceGroup[], estateId: unknown) =>
  groups.find(group => String(group?.estateId) === String(estateId))

export function hasBackplane(groups: TenantDeviceGroup[], estateId: unknown) {
  const devices = groupOf(groups, estateId)?.deviceInfoList
  return Array.isArray(devices) && devices.some(isBackplaneDevice)
}

/** Throws where the list can't tell. */
export function isAuthorizedBackplane(
  groups: TenantDeviceGroup[] | undefined,
  estateId: unknown,
  deviceNo: string,
) {
  if (!Array.isArray(groups) || !estateId || !deviceNo) throw new Error('无法校验当前项目的背板授权信息')
  const group = groupOf(groups, estateId)
  if (!group) return false
  if (!Array.isArray(group.deviceInfoList)) throw new Error('项目设备列表格式无效')
  return group.deviceInfoList.some(
    device =>
      isBackplaneDevice(device) &&
      typeof device.deviceNo === 'string' &&
      isSameMac(device.deviceNo, deviceNo),
  )
}

export const remainingHours = (battery: number) => ((battery * 5.6) / 60).toFixed(1)

export function signalOf(rssi?: number | null) {
  if (rssi == null) return { type: 'null', text: '未知' }
  if (rssi >= 30) return { type: 'strong', text: '强' }
  return rssi >= 25 ? { type: 'medium', text: '中' } : { type: 'weak', text: '弱' }
}

export function getDeviceStatusText({ chargingState, audioState }: BadgeDeviceDetail) {
  if (Number(chargingState) === 1) return '充电中'
  return { 1: '空闲', 2: '录音中' }[Number(audioState)] ?? '未知'
}

export const onCopy = (text = '') =>
  copyText(text).then(
    () => showToast('复制成功'),
    () => showToast('复制失败'),
  )
