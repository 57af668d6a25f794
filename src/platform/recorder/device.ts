/** Whole seconds, bytes. */
export interface RecordedFile {
  filePath: string
  duration: number
  size: number
  format: string
}
export interface RecordingDevice {
  /** Reports 2: it runs; 1: it ended by itself; 101: somebody else has the microphone; anything else: it failed. */
  start(
    options: {
      format?: string
      rate: number
      encode?: 16
      channel?: number
      saveDir?: string
      showNotification?: boolean
      notificationName?: string
      notificationText?: string
    },
    report: (status: { code: number; msg?: string }) => void,
  ): void
  /** After an interruption or a reload too, until `deleteCache` or the next start. */
  stop(answer: (file: RecordedFile) => void): void
  pause(answer: () => void): void
  resume(answer: () => void): void
  /** Deletes the last recording; one that runs goes on. */
  deleteCache(answer?: () => void): void
  /** One listener: a new one replaces it. */
  onElapsed(hear: (seconds: number) => void): void
}
