import { afterEach, expect, it } from 'vitest'
import { reportError, sendReportsBy } from '@/platform/log'
import { PhoneError } from '@/platform/phone'
import { failureOf, SyncFailure } from './failure'

let sent: string[]
afterEach(() => sendReportsBy(undefined))

it.each<[string, unknown, boolean]>([
  ['no network', new SyncFailure('BOUND_DEVICE_QUERY_FAILED', '查询当前账号绑定的背板失败'), false],
  ['silent panel', new SyncFailure('BADGE_LIBRARY_SILENT', '背板没有响应'), false],
  ['panel out of reach', new PhoneError('failed', '背板未连接', 'BLE_NOT_CONNECTED'), false],
  ['event of the panel', { errorCode: 'BLE_BUSY', errorMessage: '已连接其他背板' }, false],
  ['request without a response', new PhoneError('offline', 'request:fail', 0, new TypeError('fetch')), false],
  ['refusal by the server', { code: '500', message: '录音已存在' }, false],
  ['task in an impossible state', new SyncFailure('TASK_STATUS_UNRECOVERABLE', '无法恢复任务'), true],
  ['error in the code', new TypeError('no task'), true],
  ['error in the code of the phone layer', new PhoneError('failed', 'no file', 0, new RangeError('1')), true],
])('%s: reported as a fault only when a developer can mend it', (about, thrown, isFault) => {
  sent = []
  sendReportsBy(({ message }) => void sent.push(message))
  reportError(about, failureOf(thrown))
  expect(sent).toHaveLength(isFault ? 1 : 0)
})
