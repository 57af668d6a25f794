import { asPhoneError, type Reason } from '@/platform/phone'
import type { SyncError } from '@/stores/qixRecordingSync'

/** The app or a server has broken its own rules. All other failures come with panels, phones and networks. */
const faults = new Set([
  'BOUND_DEVICE_MAC_MISSING',
  'BOUND_DEVICE_RESPONSE_INVALID',
  'CURRENT_ESTATE_MISSING',
  'FILE_ID_MISSING',
  'FILE_SIZE_INVALID',
  'FILE_TRANSFER_STOP_ALREADY_PENDING',
  'INVALID_TRANSFER_CHANNEL',
  'LOCAL_FILE_INFO_FAILED',
  'LOCAL_FILE_REMOVE_FAILED',
  'LOCAL_FILE_SIZE_INVALID',
  'LOCAL_PATH_INVALID',
  'LOCAL_PATH_MISSING',
  'LOCAL_PATH_NOT_FILE',
  'TASK_STATUS_UNRECOVERABLE',
  'UPLOAD_ALREADY_RUNNING',
  'UPLOAD_RECORD_ID_MISSING',
  'UPLOAD_RECORD_ID_REQUIRED_FOR_DELETE',
  'WIFI_RECOVERY_ALREADY_PENDING',
])

/** A failure with the code and the text that the sync shows. */
export class SyncFailure extends Error implements SyncError {
  constructor(
    readonly code: string,
    message: string,
    readonly diagnostic?: unknown,
  ) {
    super(message, { cause: diagnostic })
    this.name = 'SyncFailure'
  }
  /** "failed" sends it to the developers. */
  get reason(): Reason {
    if (faults.has(this.code)) return 'failed'
    const { data, reason } = asPhoneError(this.diagnostic)
    return data instanceof Error ? reason : 'refused'
  }
  get errorCode() {
    return this.code
  }
}

/** The panel records: nothing has failed, and the work goes on afterwards. */
export const recordingPause = () => new SyncFailure('QIX_RECORDING_IN_PROGRESS', '背板录音中，同步已暂停')
export const isRecordingPause = (thrown: unknown) =>
  thrown instanceof SyncFailure && thrown.code === 'QIX_RECORDING_IN_PROGRESS'

interface LibraryError {
  code?: number | string
  errorCode?: number | string
  errCode?: number | string
  errorMessage?: string
  errMsg?: string
  message?: string
}

/** Code and message of whatever was thrown: by the panel's library, a request or a rule of our own. */
export function failureOf(
  thrown: unknown,
  code = 'UNKNOWN',
  message = '底层未返回可读取的错误信息',
): SyncFailure {
  if (thrown instanceof SyncFailure) return thrown
  const error = (thrown ?? {}) as LibraryError
  return new SyncFailure(
    String(error.errorCode || error.errCode || error.code || code),
    error.errorMessage || error.errMsg || error.message || message,
    thrown,
  )
}
