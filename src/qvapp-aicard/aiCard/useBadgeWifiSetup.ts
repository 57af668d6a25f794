import { ref } from 'vue'
import type { BadgeConnection } from '@/composables/useBadgeConnection'
import { useLatest } from '@/composables/useLatest'
import type { Wifi } from '@/platform/badge'
import { ask, showToast } from '@/platform/dialogs'
import { sleep } from '@/qv-base/utils/tools'
import * as ble from '@/utils/bleUtils'
import { setupProvider } from '@/utils/deviceModel'
import { sendSteps } from './network/steps'

export interface SetupHost {
  connection: BadgeConnection
  getDeviceNo(): string
  getDistributeWifiList(): Wifi[]
  finishInitialCard(ssid: string): unknown
}

type IsCurrent = () => boolean

export const toastAnswer = ({ msg }: { msg: string }) => msg && showToast({ title: msg, duration: 3000 })

export async function blueAuthVerify() {
  const { code, msg, available } = await ble.getBluetoothAdapterState()
  if (code !== 200) showToast(msg)
  return code === 200 && available
}

/**
 * Writes networks to a badge, restarts it and waits until it is back and online. A new run replaces the one under
 * way, which stops at its next step; so does leaving.
 */
export function useBadgeWifiSetup(host: SetupHost) {
  const runs = useLatest()
  const connectStep = ref(sendSteps())
  const isConnectFail = ref(false)

  function fail(step: number) {
    connectStep.value.steps[step].checkFail = true
    isConnectFail.value = true
  }

  async function recursiveInitCard(isCurrent: IsCurrent, limit: number) {
    for (let attempt = 1; isCurrent(); attempt++) {
      const answer = await host.connection.connect(host.getDeviceNo())
      if (answer.code === 200) return true
      if (attempt < limit) await sleep(1000)
      else if (isCurrent()) return void toastAnswer(answer)
    }
  }

  async function recursiveWifiConnectStatus(isCurrent: IsCurrent, limit = 80) {
    for (let attempt = 1; attempt <= limit && isCurrent(); attempt++) {
      const { code, data } = await ble.getBadgeWifiState()
      if (code === 200 && data.connect === 1) return true
      if (attempt < limit) await sleep(2000)
    }
    return false
  }

  async function verifyBluetooth() {
    const step = connectStep.value.steps[3]
    if (!(await blueAuthVerify())) Object.assign(step, { failTitle: '请确保工牌、手机蓝牙开启', desc: '' })
  }

  async function relaunchCard(isCurrent: IsCurrent, ssid: string) {
    const restarted = await ble.rebootBadge()
    if (!isCurrent()) return
    if (restarted.code !== 200) return fail(2)
    await sleep(10_000)
    const isBack = await recursiveInitCard(isCurrent, 10)
    if (!isCurrent()) return
    connectStep.value.current = 3
    // A wrong password shows only here: the badge comes back over Bluetooth all the same.
    const isOnline = isBack && (await recursiveWifiConnectStatus(isCurrent))
    if (!isCurrent()) return
    if (!isOnline) {
      fail(3)
      return verifyBluetooth()
    }
    await sleep(2000)
    if (isCurrent()) host.finishInitialCard(ssid)
  }

  /** A restart ends a running recording, so the user decides. */
  async function mayRestart(isCurrent: IsCurrent) {
    const { code, data } = await ble.getBadgeRecordingState()
    if (!isCurrent()) return false
    if (code !== 200) isConnectFail.value = true
    return code !== 200 || data !== 1 || ask({ title: '下发配置', content: '当前设备正在录音，是否继续？' })
  }

  async function distributeConfig(checksRecording = false) {
    const isCurrent = runs.begin()
    const networks = host.getDistributeWifiList()
    connectStep.value = sendSteps()
    isConnectFail.value = false
    const isLibraryReady = (await ble.initBadgeSdk(setupProvider)).code === 200
    const isConnected = isLibraryReady && (await recursiveInitCard(isCurrent, 1))
    if (!isCurrent()) return
    if (!isConnected) return fail(0)

    connectStep.value.current = 1
    const written = await ble.setBadgeWifiList(networks)
    if (!isCurrent()) return
    if (written.code !== 200) {
      toastAnswer(written)
      return fail(1)
    }

    connectStep.value.current = 2
    const isAllowed = !checksRecording || (await mayRestart(isCurrent))
    if (!isCurrent()) return
    if (!isAllowed) return fail(2)
    await relaunchCard(isCurrent, networks.at(-1)?.ssid ?? '')
  }

  return { connectStep, isConnectFail, distributeConfig }
}
