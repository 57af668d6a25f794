import { ref } from 'vue'
import type { TenantDeviceGroup } from '@/api/badgeSyncApi'
import { useLatest } from '@/composables/useLatest'
import { showToast } from '@/platform/dialogs'
import { onPageHide, openPage, pageUrl } from '@/platform/pages'
import { getEstateInfoSync } from '@/qv-base/utils/store'
import { calibrateBadgeConnection, isSameMac } from '@/services/qixDeviceConnectionCoordinator'
import { qixDeviceStore } from '@/stores/qixDevice'
import { panelDetailRoute } from '@/utils/deviceModel'
import { isAuthorizedPanel } from '../devices/deviceRules'
import { checkBackplaneBluetooth, problemOf, usePanelProblem, type PanelProblem } from './panelAccess'

export const connectRoute = '/qvapp-aicard/aiCard/qix-device-connect'

/** Takes a back panel from the device list through the Bluetooth and authorisation checks to its page. */
export function usePanelEntry(groups: () => TenantDeviceGroup[] | undefined) {
  const device = qixDeviceStore()
  const problem = usePanelProblem()
  const checks = useLatest()
  const unauthorizedBackplane = ref('')
  /** Without a number: a new back panel. */
  let pendingBackplane: { deviceNo?: string } | null = null
  onPageHide(checks.invalidate)

  async function openPendingBackplane(isLatest: () => boolean) {
    const pending = pendingBackplane
    pendingBackplane = null
    if (!pending) return
    const { deviceNo } = pending
    if (!deviceNo) return openPage(connectRoute)
    if (!isAuthorizedPanel(groups(), getEstateInfoSync().id, deviceNo))
      return (unauthorizedBackplane.value = deviceNo)
    const { ready } = await calibrateBadgeConnection()
    if (!isLatest()) return
    const isConnected = ready && isSameMac(device.selectedDevice?.mac, deviceNo)
    return openPage(
      isConnected ? pageUrl(panelDetailRoute, { deviceNo }) : pageUrl(connectRoute, { targetMac: deviceNo }),
    )
  }

  async function checkBackplaneAccess(mayAsk: boolean) {
    const isLatest = checks.begin()
    if (mayAsk) problem.isSettingsPending = true
    try {
      let readiness = await checkBackplaneBluetooth(false)
      if (isLatest() && mayAsk && !readiness.ready && !problemOf(readiness))
        readiness = await checkBackplaneBluetooth(true)
      if (!isLatest()) return
      problem.isSettingsPending = false
      if (problemOf(readiness)) problem.show(problemOf(readiness))
      else if (readiness.ready) {
        problem.show('')
        await openPendingBackplane(isLatest)
      } else if (readiness.status !== 'WAITING_FOREGROUND')
        showToast(readiness.errorMessage || '蓝牙暂不可用，请稍后重试')
    } catch (error) {
      if (!isLatest()) return
      problem.isSettingsPending = false
      if (problemOf(error)) problem.show(problemOf(error))
      else showToast('检查蓝牙状态失败，请重试')
    }
  }

  return {
    problem,
    unauthorizedBackplane,
    checkBackplaneAccess,
    openBackplane(panel: { deviceNo?: string }) {
      pendingBackplane = panel
      return checkBackplaneAccess(true)
    },
    isBackplaneConnected: ({ deviceNo }: { deviceNo: string }) =>
      device.connectionStatus === 'prepared' && isSameMac(device.selectedDevice?.mac, deviceNo),
    handleBackplaneErrorPrimary: (type: PanelProblem) =>
      problem.manualHelp ? checkBackplaneAccess(false) : problem.openSettings(type),
    dismissBackplaneError() {
      problem.show('')
      pendingBackplane = null
    },
  }
}
