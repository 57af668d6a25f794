import { reactive, ref } from 'vue'
import type { BadgeConnection } from '@/composables/useBadgeConnection'
import { usePoll } from '@/composables/usePoll'
import { checkBadgeCommandReady, getBluetoothAdapterState, initBadgeSdk } from '@/utils/bleUtils'
import { setupProvider } from '@/utils/deviceModel'
import { blueAuthVerify, toastAnswer } from '../useBadgeWifiSetup'
import { bluetoothSteps } from './steps'

/** The first stage of a badge's set-up: Bluetooth is on, and the badge is connected and takes commands. */
export function useBluetoothStage(
  connection: BadgeConnection,
  deviceNo: string,
  offPopup: { open(): unknown; close(): unknown },
) {
  const connectStep = reactive(bluetoothSteps())
  const cardConnectStatus = ref(false)
  const mark = (checkFail: boolean, ...indexes: number[]) =>
    indexes.forEach(index => (connectStep.steps[index].checkFail = checkFail))

  const bluetoothWait = usePoll(async () => {
    if (!(await getBluetoothAdapterState()).available) return true
    offPopup.close()
    mark(false, 0, 1, 2)
    void checkStatus()
    return false
  }, 1000)

  async function recursiveCanSendCommand() {
    for (let attempt = 1; attempt <= 50 && !connection.isGone(); attempt++) {
      const { code, data } = await checkBadgeCommandReady()
      if (code === 200 && data) return true
    }
    return false
  }

  async function reCheckBluetooth() {
    if (connection.isGone() || (await blueAuthVerify())) return
    mark(true, 0, 1)
    bluetoothWait.start()
  }

  async function checkCardConnectStatus() {
    mark(false, 2)
    const connected = await connection.connect(deviceNo)
    if (connected.code !== 200) {
      mark(true, 2)
      toastAnswer(connected)
      return reCheckBluetooth()
    }
    mark(false, 0, 1)
    if (!(await recursiveCanSendCommand())) return mark(true, 2)
    connectStep.current = 4
    cardConnectStatus.value = true
  }

  async function checkStatus() {
    // A library that can't start fails the connection step below, which offers a retry.
    await initBadgeSdk(setupProvider)
    if (await blueAuthVerify()) {
      connectStep.current = 2
      return checkCardConnectStatus()
    }
    if (connection.isGone()) return
    mark(true, 0)
    offPopup.open()
    bluetoothWait.start()
  }

  return { connectStep, cardConnectStatus, checkStatus, checkCardConnectStatus }
}
