import type { SyncError } from '@/stores/qixRecordingSync'

/** A failure with the code and the text that the sync shows. */
export class SyncFailure extends Error implements SyncError {
  constructor(
    readonly code: string,
    message: string,
    readonly diagnostic?: unknown,
  ) {
    super(message)
    this.name = 'SyncFailure'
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
