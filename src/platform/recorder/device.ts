/** Whole seconds, bytes. Each recording has a path of its own: a known one is taken for an old file. */
export interface RecordedFile {
  filePath: string
  duration: number
  size: number
  format: string
  /** Why its last seconds could not be stored, in words for the user. */
  problem?: string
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
    /** `filePath` comes with code 2, from devices that know it by then. */
    report: (status: { code: number; msg?: string; filePath?: string }) => void,
  ): void
  /**
   * After an interruption or a reload too, until `deleteCache` or the next start. A device that has reported the
   * `filePath` hands over that recording, however many came after it.
   */
  stop(answer: (file: RecordedFile) => void, filePath?: string): void
  pause(answer: () => void): void
  resume(answer: () => void): void
  /** Deletes the last recording; one that runs goes on. */
  deleteCache(answer?: () => void): void
  /** One listener: a new one replaces it. */
  onElapsed(hear: (seconds: number) => void): void
}
