/*
 * Throws a TypeError at the first value that breaks a rule, so code after a check can rely on the
 * shape. The file check narrows an unknown value to DeviceFile and leans on the text and amount
 * checks for its fields.
 */
import { isRecord } from '@/utils/looseFields'
import type { DeviceFile, SyncError, UploadCheckpoint } from './tasks'

export function checkTextField(value: unknown, name: string): string {
  if (typeof value !== 'string' || !value) throw new TypeError(`${name} 必须是非空字符串`)
  return value
}

/**
 * Zero is a valid id and comes back as '0'; an empty string is refused.
 */
export function checkIdField(value: unknown, name: string): string {
  if ((typeof value !== 'string' && typeof value !== 'number') || value === '')
    throw new TypeError(`缺少 ${name}`)
  return String(value)
}

export function checkAmount(value: unknown, name: string) {
  if (!Number.isFinite(value) || (value as number) < 0)
    throw new TypeError(`${name} 必须是大于或等于 0 的有效数字`)
}

/** Only code and message are kept of a failure. */
export const checkError = (error: SyncError): SyncError => ({
  code: checkTextField(error?.code, 'code'),
  message: checkTextField(error?.message, 'message'),
})

export function checkDeviceFile(file: unknown): asserts file is DeviceFile {
  if (!isRecord(file)) throw new TypeError('设备文件必须是对象')
  if (!Number.isFinite(file.sn)) throw new TypeError('sn 必须是有效数字')
  checkTextField(file.fileName, 'fileName')
  checkAmount(file.size, 'size')
  // Only the presence of these keys counts: their types are unknown, so a null startTime passes.
  for (const key of ['scene', 'startTime', 'endTime'])
    if (!(key in file)) throw new TypeError(`设备文件缺少 ${key}`)
}

export function checkCheckpoint(checkpoint: UploadCheckpoint) {
  if (!isRecord(checkpoint)) throw new TypeError('uploadCheckpoint 必须是对象')
  const { completedPartCount: completed, totalPartCount: total } = checkpoint
  // With 5 parts, 0 to 5 completed pass. A total of 0 is refused, since progress is completed
  // divided by total.
  if (![completed, total].every(Number.isInteger) || completed < 0 || completed > total || total <= 0)
    throw new TypeError('上传分片断点无效')
}
