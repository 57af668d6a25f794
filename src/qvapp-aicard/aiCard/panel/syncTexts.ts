/** The recording sync in the user's words. */
import { failureText } from '@/qv-base/http/failure'
import type {
  RecordingSyncStatus,
  RecordingSyncTask,
  RecordingSyncTaskStatus,
  SyncError,
  TransferPhase,
} from '@/stores/qixRecordingSync'

export const syncStatusTexts: Record<RecordingSyncStatus, string> = {
  IDLE: '录音结束后会自动同步',
  RUNNING: '正在同步',
  DISCOVERING: '正在读取背板上的录音',
  DOWNLOADING: '正在从背板传到手机',
  UPLOADING: '正在上传',
  AUDIO_CREATING: '正在保存录音',
  DEVICE_DELETE_PENDING: '正在清理背板空间',
  LOCAL_CLEANUP: '正在清理手机缓存',
  WAITING_RECORDING_END: '背板正在录音，结束后自动继续',
  WAITING_DEVICE: '没有找到背板，请打开手机蓝牙并把背板放在手机旁',
  WAITING_DEVICE_FILE: '背板上没有可以传输的录音',
  WAITING_BLE_PREPARED: '背板正在连接',
  WAITING_SERVER_BINDING: '当前项目没有绑定背板',
  WAITING_NETWORK: '录音已在手机上，网络恢复后继续上传',
  COMPLETED: '录音已全部同步',
  FAILED: '同步中断',
}

export const taskStatusTexts: Record<RecordingSyncTaskStatus, string> = {
  DISCOVERED: '等待传输',
  DOWNLOADING: '传输中',
  DOWNLOADED: '等待上传',
  DOWNLOAD_FAILED: '传输失败',
  UPLOADING: '上传中',
  UPLOADED: '保存中',
  UPLOAD_FAILED: '上传失败',
  AUDIO_CREATING: '保存中',
  AUDIO_CREATED: '已上传',
  AUDIO_CREATE_FAILED: '保存失败',
  DEVICE_DELETE_PENDING: '已上传',
  DEVICE_DELETED: '已上传',
  DEVICE_DELETE_FAILED: '背板清理失败',
  LOCAL_CLEANUP: '已上传',
  LOCAL_CLEANUP_FAILED: '缓存清理失败',
  COMPLETED: '已同步',
}

/** The phases of a change of channel. */
export const switchTexts: Partial<Record<TransferPhase, string>> = {
  SWITCHING_TO_BLE: '正在切换到蓝牙',
  SWITCHING_TO_WIFI: '正在切换到 Wi-Fi',
  WIFI_OPENING: '正在打开背板热点',
  WIFI_STATUS: '正在连接背板热点',
  WIFI_STOPPING: '正在关闭背板热点',
}

/** Percent of the step under way; nothing where no bytes move. */
export function percentOf({ status, downloadedBytes, size, uploadProgress }: RecordingSyncTask) {
  if (status === 'UPLOADING' || status === 'UPLOAD_FAILED') return Math.floor(uploadProgress * 100)
  if (status !== 'DOWNLOADING' && status !== 'DOWNLOAD_FAILED') return undefined
  return size ? Math.min(100, Math.floor((downloadedBytes / size) * 100)) : 0
}

export function fileSizeText(bytes: number) {
  if (bytes < 2 ** 20) return `${Math.round(bytes / 1024)} KB`
  return bytes < 2 ** 30 ? `${(bytes / 2 ** 20).toFixed(1)} MB` : `${(bytes / 2 ** 30).toFixed(1)} GB`
}

/** The badge's library and the phone may give technical messages, which tell the user nothing. */
export const errorText = ({ message }: SyncError) => failureText(new Error(message), '同步失败，请稍后重试')
