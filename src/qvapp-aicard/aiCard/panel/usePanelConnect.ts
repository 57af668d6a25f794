import { onScopeDispose, ref, watch } from 'vue'
import { useLatest } from '@/composables/useLatest'
import { backPanel, type ScannedPanel } from '@/platform/backPanel'
import { showToast } from '@/platform/dialogs'
import { onPageShow, usePage } from '@/platform/pages'
import { getEstateInfoSync } from '@/qv-base/utils/store'
import * as coordinator from '@/services/qixDeviceConnectionCoordinator'
import { SCAN_TIMEOUT } from '@/services/recordingSync/constants'
import { failureOf, SyncFailure } from '@/services/recordingSync/failure'
import { qixDeviceStore } from '@/stores/qixDevice'
import { checkDeviceOwnership } from '../../api/device'
import { checkBackplaneBluetooth, problemOf, usePanelProblem, type PanelProblem } from './panelAccess'

const NOT_FOUND = '未找到背板设备，请确认设备已唤醒并靠近手机'
const OWNERSHIP_FAILED = '查询背板归属失败'

export function connectFailureText(error: unknown, fallback: string) {
  const { code, message } = failureOf(error)
  if (code === 'BACKPLATE_ALREADY_CONNECTED' || code === 'OWNERSHIP_REFUSED') return message
  return code === 'DEVICE_NOT_FOUND' || /not found/i.test(message) ? NOT_FOUND : fallback
}

/** Searches for back panels, or for the one with `targetMac`, checks whose it is and connects it. */
export function usePanelConnect(targetMac: string, onConnected: (mac: string) => void) {
  const { shown } = usePage()
  const device = qixDeviceStore()
  const problem = usePanelProblem()
  const attempts = useLatest()
  const isScanning = ref(false)
  const connectingMac = ref('')
  const otherProject = ref({ deviceNo: '', estateName: '' })
  /** The problem that the user put off; it returns only when they ask again. */
  let heldBack: PanelProblem | '' = ''
  let timer: ReturnType<typeof setTimeout> | undefined

  function settle() {
    clearTimeout(timer)
    attempts.invalidate()
    if (isScanning.value) coordinator.stopPanelScan().catch(() => {})
    isScanning.value = false
    connectingMac.value = ''
  }

  function fail(error: unknown, fallback: string) {
    settle()
    if (!shown.value) return
    const type = problemOf(error)
    if (type) return void (type !== heldBack && problem.show(type))
    device.setErrorMessage(connectFailureText(error, fallback))
    showToast(device.errorMessage)
  }

  function succeed(mac: string) {
    settle()
    onConnected(mac)
  }

  async function startScan(askUser = true) {
    settle()
    const isLatest = attempts.begin()
    // The phone connects by itself to a panel that has come back.
    await coordinator.calibrateBadgeConnection().catch(() => {})
    if (!isLatest()) return
    if (
      device.connectionStatus === 'connecting' &&
      coordinator.isSameMac(device.selectedDevice?.mac, targetMac)
    ) {
      connectingMac.value = targetMac
      timer = setTimeout(giveUp, SCAN_TIMEOUT)
      return
    }
    isScanning.value = true
    try {
      const readiness = await checkBackplaneBluetooth(askUser)
      if (!isLatest()) return
      if (!readiness.ready) throw readiness
      problem.show('')
      const { reuseCurrent } = await coordinator.scanBadges(targetMac)
      if (!isLatest()) return
      if (reuseCurrent) return succeed(targetMac)
      timer = setTimeout(
        () => (device.devices.length ? settle() : fail({ code: 'DEVICE_NOT_FOUND' }, '')),
        SCAN_TIMEOUT,
      )
    } catch (error) {
      if (isLatest()) fail(error, '搜索背板失败，请重试')
    }
  }

  async function checkOwnership(deviceNo: string, isLatest: () => boolean) {
    const { id: estateId = '', name: estateName = '' } = getEstateInfoSync()
    const { error, data } = await checkDeviceOwnership({ deviceNo, estateId })
    if (!shown.value || !isLatest() || getEstateInfoSync().id !== estateId) return false
    const status = error ? undefined : data?.deviceStatus
    if (status === 'SUCCESS') device.setServerBound(String(estateId), deviceNo)
    else if (status === 'DIFFERENT_ESTATE') otherProject.value = { deviceNo, estateName }
    else if (status === 'DIFFERENT_TENANT') problem.show('boundToOther')
    else throw new SyncFailure('OWNERSHIP_REFUSED', data?.message || OWNERSHIP_FAILED)
    return status === 'SUCCESS'
  }

  async function connect(panel: ScannedPanel) {
    if (connectingMac.value) return
    clearTimeout(timer)
    const isLatest = attempts.begin()
    connectingMac.value = panel.mac
    try {
      if (!(await checkOwnership(panel.mac, isLatest))) return void (isLatest() && settle())
      timer = setTimeout(giveUp, SCAN_TIMEOUT)
      const { reuseCurrent } = await coordinator.connectBadge(panel)
      if (reuseCurrent && isLatest()) succeed(panel.mac)
    } catch (error) {
      if (isLatest()) fail(error, '连接背板失败，请重试')
    }
  }

  /** Without the disconnect the library would go on trying and keep every other back panel out. */
  async function giveUp() {
    fail(undefined, '连接背板超时，请靠近后重试')
    await backPanel.disconnect().catch(() => {})
    await coordinator.calibrateBadgeConnection().catch(() => {})
  }

  // The sync connects the bound back panel by itself, and may be the quicker one.
  watch(
    () => device.connectionStatus,
    status => {
      const wanted = connectingMac.value || targetMac
      if (status === 'prepared' && coordinator.isSameMac(device.selectedDevice?.mac, wanted)) succeed(wanted)
    },
  )
  watch(
    () => device.devices,
    ([found]) =>
      targetMac && isScanning.value && coordinator.isSameMac(found?.mac, targetMac) && connect(found),
  )
  const stopListening = backPanel.on(event => {
    if (connectingMac.value && ['connectFailed', 'bleFailed'].includes(event.type))
      fail(event, '连接背板失败，请重试')
  })
  onScopeDispose(() => {
    stopListening()
    settle()
  })

  let isFirstShow = true
  onPageShow(() => {
    if (isFirstShow || problem.takeRecheck()) void startScan(isFirstShow)
    isFirstShow = false
  })

  function recover() {
    heldBack = ''
    otherProject.value.deviceNo = ''
    problem.show('')
    return startScan()
  }

  return {
    problem,
    isScanning,
    connectingMac,
    otherProject,
    connect,
    recover,
    onPrimary(type: PanelProblem) {
      if (['identityFailed', 'boundToOther', 'occupied'].includes(type)) return recover()
      return problem.manualHelp ? startScan(false) : problem.openSettings(type)
    },
    onLater() {
      heldBack = problem.type
      problem.show('')
    },
  }
}
