/** Whether the phone's Bluetooth can be used for a back panel, and the way to the setting that is missing. */
import { reactive } from 'vue'
import { backPanel } from '@/platform/backPanel'
import { openSettings } from '@/platform/permissions'
import { systemInfo } from '@/platform/system'

export type PanelProblem =
  'bluetoothDisabled' | 'permissionDenied' | 'identityFailed' | 'occupied' | 'boundToOther'

const problemsByCode: Record<string, PanelProblem> = {
  BLUETOOTH_DISABLED: 'bluetoothDisabled',
  BLE_PERMISSION_DENIED: 'permissionDenied',
  BLE_PERMISSION_BLOCKED: 'permissionDenied',
  PERMISSION_DENIED: 'permissionDenied',
  PERMISSION_BLOCKED: 'permissionDenied',
  READ_DEVICE_INFO_FAILED: 'identityFailed',
}

const backplaneErrorTypeOf = (code: unknown): PanelProblem | '' => problemsByCode[String(code)] ?? ''

/** The problem that a readiness record or an error stands for. */
export function problemOf(answer: unknown) {
  const { status, errorCode, code } = (answer ?? {}) as Record<string, unknown>
  return backplaneErrorTypeOf(status) || backplaneErrorTypeOf(errorCode) || backplaneErrorTypeOf(code)
}

export const checkBackplaneBluetooth = (askUser: boolean) => backPanel.readiness(askUser)

/** iOS lets no app open its Bluetooth settings. */
async function openBackplaneSettings(type: PanelProblem) {
  if (type === 'bluetoothDisabled' && systemInfo().platform === 'ios') return false
  await openSettings(type === 'bluetoothDisabled' ? 'bluetooth' : 'app')
  return true
}

/** The problem that a page shows, and its detour through the phone's settings. */
export function usePanelProblem() {
  const problem = reactive({
    type: '' as PanelProblem | '',
    /** Replaces the description after the settings could not be opened. */
    manualHelp: '',
    /** The user may have left the app; the next show checks again. */
    isSettingsPending: false,

    show(type: PanelProblem | '') {
      if (type !== problem.type) problem.manualHelp = ''
      problem.type = type
      problem.isSettingsPending = false
    },

    async openSettings(type: PanelProblem) {
      problem.isSettingsPending = true
      if (await openBackplaneSettings(type).catch(() => false)) return
      problem.isSettingsPending = false
      problem.manualHelp =
        type === 'bluetoothDisabled'
          ? '请前往手机「设置 → 蓝牙」开启蓝牙，返回后点击重试。'
          : '请前往手机设置，为Vorane开启蓝牙及附近设备权限，返回后点击重试。'
    },

    /** On a show of the page: whether Bluetooth has to be checked again. */
    takeRecheck() {
      const isDue =
        problem.isSettingsPending || ['bluetoothDisabled', 'permissionDenied'].includes(problem.type)
      problem.isSettingsPending = false
      return isDue
    },
  })
  return problem
}
