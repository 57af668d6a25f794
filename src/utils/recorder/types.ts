/** Who records. Every recording belongs to one feature, and listeners of the others leave it alone. */
export type RecorderFeature =
  'phone-record' | 'voice-sales' | 'panke' | 'sop' | 'essay' | 'voiceprint' | 'chat'

export interface RecorderStartOptions {
  /** ms; only a host's own recorder keeps to it. */
  duration?: number
  sampleRate?: number
  numberOfChannels?: number
  encodeBitRate?: number
  format?: string
  frameSize?: boolean | number
  feature?: RecorderFeature
  /** The caller's name for this recording: its file carries it, however late it comes. */
  recordingId?: string
  [more: string]: unknown
}

export interface RecordingResult {
  /** '' when there is no file; the data itself when a web recorder made it. */
  tempFilePath: string | Blob
  /** Whole seconds. */
  duration: number
  fileSize: number
  format: string
  error?: 'native_stop_callback_timeout' | 'native_stop_failed'
  errMsg?: string
  /** As given to `start`. */
  recordingId?: string
}
export type RecorderStopResult = RecordingResult

export interface InterruptRecord {
  reason: 'unexpected_stop' | 'mic_occupied'
  code: 1 | 101
}
export interface ErrorRecord {
  errMsg: string
}

export interface RecorderEvents {
  onStart: undefined
  onStop: RecordingResult
  onPause: undefined
  onResume: undefined
  onError: ErrorRecord
  onFrameRecorded: unknown
  onInterrupt: InterruptRecord
  /** A file that nobody waited for any more: `collectLateFiles` hands it over. */
  onLateFile: undefined
}

export const noFile = (more: Partial<RecordingResult> = {}): RecordingResult => ({
  tempFilePath: '',
  duration: 0,
  fileSize: 0,
  format: 'mp3',
  ...more,
})
