/*
 * Connects to a voice badge over Bluetooth, controls its recording and reminds the user of
 * recordings that wait on it. Calls to the badge go through `attempt`, which turns exceptions into
 * results, and recording operations first pass `whenConnected`, which reconnects if necessary.
 * Stopping a recording starts a timer for the reminder; a new recording, a disconnect or the end
 * of the scope cancels it.
 */
import { onScopeDispose } from 'vue'
import { type Answer, badge } from '@/platform/badge'
import { logNote, reportError } from '@/platform/log'
import { askPermissions } from '@/platform/permissions'
import { systemInfo } from '@/platform/system'
import { badgeProvider, connectBadgeBySn, initBadgeSdk } from '@/utils/bleUtils'
import { ownProvider } from '@/utils/deviceModel'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'
import { getAuthConfig } from '@/vorenza/qv-base/utils/storage'
import { customerCenterApi } from '../util/api/customerCenter'

/** `code` "200" is success; "-11" is a failure outside the badge's library. */
export interface BadgeResult<T = any> {
  code: string
  data: T
  msg: string
}

/** "app": the phone starts the badge over Bluetooth. "card": the badge records from power-up. */
export function blueCardRecordWay(): 'app' | 'card' | '' {
  const card = getAuthConfig().aiVoiceCard
  // Without this role or without a serial number there is no badge to record with, hence the empty
  // string.
  if (getCurrentIdsSync().roleCode !== 'ZYGW' || !card?.sn) return ''
  return card.powerUpRecord ? 'card' : 'app'
}

/**
 * Runs one call and settles every outcome as a `BadgeResult`. `data` is what the caller gets when
 * the call throws, and `msg` stands in for an error without a message.
 */
async function attempt(
  name: string,
  call: () => Promise<Answer<any>>,
  msg: string,
  data: unknown = 1,
): Promise<BadgeResult> {
  try {
    const answer = await call()
    logNote('badge call', name, answer)
    // Codes become strings, so 200 and '200' both pass the comparisons below.
    return { ...answer, code: String(answer.code) }
  } catch (error) {
    return { code: '-11', data, msg: (error as Error)?.message || msg }
  }
}

async function mayUseBluetooth() {
  // Only Android is asked for permissions here.
  if (systemInfo().platform !== 'android') return true
  const { granted } = await askPermissions([
    'android.permission.BLUETOOTH',
    'android.permission.BLUETOOTH_ADMIN',
  ])
  // One granted permission of the two is enough to go on.
  return granted.length > 0
}

/** Drives the consultant's badge. No operation rejects. */
export function useVoiceCardSDK(serialNumber: string) {
  // The badge that a reconnect without an argument looks for.
  let lastSn = serialNumber
  let noticeTimer: ReturnType<typeof setTimeout> | undefined
  let stopListening: (() => void) | undefined
  const stopNotice = () => clearTimeout(noticeTimer)
  onScopeDispose(() => {
    stopNotice()
    stopListening?.()
  })

  const minxinConnect = (sn = lastSn) =>
    attempt(
      'connect',
      async () => {
        // Remembered before the attempt, so even a failed connection changes which badge later
        // calls look for.
        lastSn = sn
        // Reaches the caller as code '-1', since `attempt` converts it.
        if (!(await mayUseBluetooth())) return { code: -1, data: {}, msg: '获取权限失败' }
        await initBadgeSdk(badgeProvider() || ownProvider)
        const answer = await connectBadgeBySn(sn, { searchTimeout: 10_000 })
        // `??=` keeps one listener however often the badge reconnects.
        if (String(answer.code) === '200') stopListening ??= badge.onDisconnect(stopNotice)
        return answer
      },
      '连接失败',
      {},
    )

  // More than a query: if the status isn't '3', it tries to connect, with a search timeout of ten
  // seconds, and reports '3' on success.
  const minxinGetBleStatus = () =>
    attempt(
      'status',
      async () =>
        String((await badge.status()).data) === '3' || (await minxinConnect()).code === '200'
          ? { code: '200', data: '3', msg: '' }
          : { code: '-11', data: '0', msg: '工牌未连接' },
      '获取连接状态失败',
      '0',
    )

  async function whenConnected(
    name: 'startRecording' | 'stopRecording' | 'currentFile' | 'isRecording',
    msg: string,
  ) {
    const status = await minxinGetBleStatus()
    // Without a connection the named call isn't made, and the caller gets the failed status
    // instead.
    return status.code === '200' ? attempt(name, () => badge[name](), msg) : status
  }

  const minxinGetWifiStatus = () => attempt('wifi', () => badge.wifi(), '获取Wi-Fi状态失败')
  const minxinGetRecordList = () => attempt('files', () => badge.files(), '获取文件列表失败')

  /** Recordings stay on a badge without Wi-Fi, so the consultant is reminded to upload them. */
  async function noticeWaitingRecordings() {
    const wifi = await minxinGetWifiStatus()
    if (wifi.code !== '200') return
    const files = await minxinGetRecordList()
    // Nothing is sent when the files can't be listed, when there are none, or when the badge
    // reports a network name.
    if (files.code !== '200' || !files.data?.length || wifi.data?.ssid) return
    // This runs from a timer with nobody awaiting it, so the failure is caught and logged here.
    await customerCenterApi
      .sendUploadVoiceRecordMsg({ uploadRecordCount: files.data.length, opId: getCurrentIdsSync().opId })
      .catch(error => reportError('upload reminder', error))
  }

  return {
    minxinGetRecordStatus: () => whenConnected('isRecording', '获取工牌录音状态失败'),
    async minxinStartRecord() {
      const result = await whenConnected('startRecording', '开始录音失败')
      // A recording that starts within the three seconds after a stop cancels the pending
      // reminder.
      if (result.code === '200') stopNotice()
      return result
    },
    async minxinStopRecord() {
      const result = await whenConnected('stopRecording', '终止录音失败')
      if (result.code !== '200') return result
      // Clears an earlier timer before its handle is overwritten; afterwards it could no longer be
      // cancelled.
      stopNotice()
      noticeTimer = setTimeout(noticeWaitingRecordings, 3000)
      return result
    },
    async minxinGetCurrentRecordFileName(): Promise<BadgeResult<string>> {
      const result = await whenConnected('currentFile', '获取当前录音文件名失败')
      // Keeps what follows the last slash: 'a/b/c.wav' gives 'c.wav', and a missing name gives an
      // empty string.
      return result.code === '200'
        ? {
            ...result,
            data: String(result.data ?? '')
              .split('/')
              .at(-1)!,
          }
        : result
    },
  }
}
