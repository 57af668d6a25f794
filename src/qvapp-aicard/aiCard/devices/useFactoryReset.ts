/*
 * Wipes a badge over Bluetooth once the user has confirmed it. Each attempt runs under a mask
 * through permission, adapter state, connection and reset order, and ends at the first step that
 * does not succeed. A failed attempt offers a retry, which repeats the whole attempt but not the
 * first confirmation.
 */
import type { TenantDevice } from '@/api/badgeSyncApi'
import { useBadgeConnection } from '@/composables/useBadgeConnection'
import { ask, showToast } from '@/platform/dialogs'
import { masked } from '@/platform/masked'
import { askPermissions } from '@/platform/permissions'
import { systemInfo } from '@/platform/system'
import { failureText } from '@/qv-base/http/failure'
import { sleep } from '@/qv-base/utils/tools'
import { getBluetoothAdapterState, resetBadgeFactory, type BleAnswer } from '@/utils/bleUtils'

const SEARCH_MS = 10_000
const CONNECT_MS = 20_000

/** Android asks for Bluetooth at run time; one of the two permissions is enough. */
async function bleSystemAuth() {
  if (systemInfo().platform !== 'android') return { code: 200, msg: 'ok' }
  const names = ['android.permission.BLUETOOTH', 'android.permission.BLUETOOTH_ADMIN'] as const
  // A rejected request counts as nothing granted, so it ends in the same failure answer as a
  // refusal.
  const answer = await askPermissions([...names]).catch(() => undefined)
  return answer?.granted.length ? { code: 200, msg: 'ok' } : { code: -1, msg: '获取权限失败' }
}

export function useFactoryReset(onBluetoothOff: () => void) {
  const connection = useBadgeConnection()

  /** The device's own library is selected first, so that no other badge's gets the order. */
  function connectTimeout({ provider = '', deviceNo }: TenantDevice) {
    // A failed opening keeps its code but gets a fixed message, which the retry dialog then
    // receives.
    const connected = connection
      .open(provider, deviceNo, { searchTimeout: SEARCH_MS })
      .then(answer => (answer.code === 200 ? answer : { ...answer, msg: '蓝牙连接失败' }))
    // The 20 s cover the whole opening, including the search with its own limit of 10 s; whichever
    // settles first gives the answer.
    return Promise.race([connected, sleep(CONNECT_MS).then(() => ({ code: -1, msg: '连接超时' }))])
  }

  /** Returns nothing while Bluetooth is off. */
  async function reset(device: TenantDevice): Promise<Pick<BleAnswer, 'code' | 'msg'> | undefined> {
    const permission = await bleSystemAuth()
    if (permission.code !== 200) return permission
    const adapter = await getBluetoothAdapterState()
    if (adapter.code !== 200) return adapter
    // Being switched off is no failure with a code: `startReset` turns undefined into
    // `onBluetoothOff` and shows no retry dialog.
    if (!adapter.available) return undefined
    const connected = await connectTimeout(device)
    return connected.code === 200 ? resetBadgeFactory() : connected
  }

  async function startReset(device: TenantDevice) {
    const answer = await masked('', () => reset(device))
    // This comes before every toast and dialog, so an attempt that outlives its connection ends
    // silently.
    if (connection.isGone()) return
    if (!answer) return onBluetoothOff()
    if (answer.code === 200) return showToast('重置成功')
    if (
      !(await ask({
        title: '清除所有数据失败',
        content: failureText(answer, '重置失败'),
        confirmText: '重试',
      }))
    )
      return
    await sleep(200)
    // Starts again at the permission check, so Bluetooth that was switched off in the meantime is
    // noticed.
    await startReset(device)
  }

  return async function onReset(device: TenantDevice) {
    const isConfirmed = await ask({
      title: '清除所有数据',
      content: '此操作会清除您设备中的所有数据，包括未上传的录音文件，配置文件，系统数据以及用户数据!',
      confirmText: '清除所有数据',
      danger: true,
    })
    if (isConfirmed) await startReset(device)
  }
}
