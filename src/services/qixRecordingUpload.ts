/** Uploads staged recordings in parts, one recording at a time. */
import { theSync } from './recordingSync/theSync'
import * as upload from './recordingSync/upload'

export type { UploadCheckpoint } from '@/stores/qixRecordingSync'

export const uploadRecordingFile = (recording: upload.RecordingUpload) =>
  upload.uploadRecordingFile(theSync(), recording)
export const requestUploadPause = (reason: string) => upload.requestUploadPause(theSync(), reason)
