/** The app's recorder, for features that keep their recordings until they are submitted. */
import { writeFile } from '@/platform/files'
import { shellBrings } from '@/platform/phone'
import { needsNetwork } from '@/platform/recorder'
import { checkRecordPermission, requestRecordPermission } from '@/qv-base/utils/recordPermission'
import {
  customerRecorderManager,
  type ErrorRecord,
  type InterruptRecord,
  type RecorderStartOptions,
  type RecordingResult,
} from '@/utils/customerRecorderManager'

/** What the recorder hands over. */
export interface TakeFile {
  /** '' when nothing was recorded. */
  path: string
  seconds: number
  /** The recorder did not answer in time; the file may come later. */
  isLate?: boolean
  /** The id given to `start`. */
  recordingId?: string
}

/** An interruption right after the start still counts as a failed start. */
const confirmDelay = 300
/** Without a response by then, the microphone counts as occupied. A browser on a busy phone takes seconds to open it. */
const startLimit = shellBrings('recorder') ? 1000 : 10_000
/** The file is still being closed when the recorder reports its end. */
const fileDelay = 300
const collectLimit = 5000

export type StartAnswer = 'recording' | 'refused' | 'occupied' | 'offline'
export type Interruption = { reason: InterruptRecord['reason']; take?: TakeFile }

const isRefusal = (text: string) => /没有录音权限|NotAllowedError|Permission denied/.test(text)

async function takeOf({ tempFilePath, duration, error, recordingId }: RecordingResult): Promise<TakeFile> {
  const take = { seconds: Math.round(duration), isLate: Boolean(error), recordingId }
  if (typeof tempFilePath === 'string') return { ...take, path: tempFilePath }
  // A web recorder's data would not outlive a reload.
  const extension = /webm|mp4/.exec(tempFilePath.type)?.[0] ?? 'mp3'
  const { path } = await writeFile(`_doc/recordings/${Date.now()}.${extension}`, tempFilePath)
  return { ...take, path }
}

export function createTakeRecorder(
  feature: 'panke' | 'sop' | 'essay',
  options: RecorderStartOptions = { sampleRate: 8000, numberOfChannels: 1, encodeBitRate: 16_000 },
  manager = customerRecorderManager,
) {
  /** While a start or a stop is under way, what the recorder reports belongs to it. */
  let isAwaited = false
  let hear: (interruption: Interruption) => void = () => {}
  let hearFile: (file: TakeFile) => void = () => {}
  const isOwn = () => manager.feature === feature && !isAwaited
  const isRecording = () => manager.isRecording && manager.feature === feature

  manager.onInterrupt(({ reason }) => isOwn() && hear({ reason }))
  manager.onError(() => isOwn() && hear({ reason: 'unexpected_stop' }))
  // Recorders that know a greatest length end by themselves.
  manager.onStop(async result => {
    if (isOwn()) hear({ reason: 'unexpected_stop', take: await takeOf(result) })
  })
  const handOverLateFiles = async () => {
    for (const result of manager.collectLateFiles(feature)) hearFile(await takeOf(result))
  }
  manager.onLateFile(handOverLateFiles)

  async function allow(): Promise<boolean> {
    const { result, platform, status } = await checkRecordPermission()
    if (result === 1) return true
    if (platform !== 'ios' || status !== 'undetermined') return false
    return (await requestRecordPermission()).result === 1
  }

  function waitForStart(begin: () => number | Promise<number>): Promise<StartAnswer> {
    return new Promise(resolve => {
      let confirmed: ReturnType<typeof setTimeout> | undefined
      let isSettled = false
      const settle = (answer: StartAnswer) => {
        isSettled = true
        clearTimeout(confirmed)
        clearTimeout(limit)
        manager.offStart(started)
        manager.offError(failed)
        manager.offInterrupt(interrupted)
        resolve(answer)
      }
      const giveUp = (answer: StartAnswer, stopNative = false) => {
        if (isSettled) return
        manager.resetStartFailedState({ stopNative })
        settle(answer)
      }
      const started = () => {
        clearTimeout(limit)
        confirmed = setTimeout(settle, confirmDelay, 'recording')
      }
      const failed = ({ errMsg }: ErrorRecord) =>
        giveUp(errMsg.includes(needsNetwork) ? 'offline' : isRefusal(errMsg) ? 'refused' : 'occupied')
      const interrupted = () => giveUp('occupied')
      const limit = setTimeout(giveUp, startLimit, 'occupied', true)
      manager.onStart(started)
      manager.onError(failed)
      manager.onInterrupt(interrupted)
      Promise.resolve()
        .then(begin)
        .then(session => session || giveUp('occupied'))
        .catch(thrown => failed({ errMsg: String(thrown?.errMsg ?? thrown?.message) }))
    })
  }

  const collect = () =>
    new Promise<TakeFile>(resolve => {
      const limit = setTimeout(resolve, collectLimit, { path: '', seconds: 0, isLate: true })
      manager.stopForUpload(result => {
        clearTimeout(limit)
        resolve(takeOf(result))
      }, feature)
    })

  const stop = () =>
    new Promise<TakeFile>(resolve => {
      const stopped = (result: RecordingResult) => {
        manager.offStop(stopped)
        setTimeout(() => resolve(takeOf(result)), fileDelay)
      }
      manager.onStop(stopped)
      manager.stop()
    })

  async function awaited<T>(work: () => Promise<T>): Promise<T> {
    isAwaited = true
    try {
      return await work()
    } finally {
      isAwaited = false
    }
  }

  return {
    isRecording,
    /** Another feature has the microphone. */
    isTaken: () => manager.isRecording && manager.feature !== feature,
    isVoiceSales: () => manager.isRecording && manager.feature === 'voice-sales',
    hasTake: () => manager.hasInterruptedTake(feature),
    allow,
    start: (seconds: number, recordingId?: string, isWanted = () => true): Promise<StartAnswer> =>
      awaited(async () => {
        // The device forgets its last recording at a start.
        await handOverLateFiles()
        if (!isRecording() && manager.hasInterruptedTake(feature)) hearFile(await collect())
        if (!isWanted()) return 'occupied'
        return waitForStart(() =>
          manager.start({
            ...options,
            feature,
            recordingId,
            duration: seconds * 1000,
            format: 'mp3',
            retryOnOccupied: false,
          }),
        )
      }),
    stop: () => awaited(isRecording() ? stop : collect),
    /** What an interruption or a reload has left. */
    collect: () => awaited(collect),
    /** The device may delete its copy. */
    forget: (recordingId: string) => manager.deleteCache(feature, recordingId),
    onInterrupted: (listener: typeof hear) => void (hear = listener),
    /** Files that nobody waited for any more. */
    onLateFile: (listener: typeof hearFile) => void (hearFile = listener),
  }
}
export type TakeRecorder = ReturnType<typeof createTakeRecorder>
