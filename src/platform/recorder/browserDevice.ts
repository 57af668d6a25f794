/*
 * Runs one recording at a time, from opening the microphone to the last write of its file. `run`
 * is the recording that holds the microphone; a start sets it, and a stop, a break or a failure
 * clears it. Work that outlives its run compares itself with `run` before it reports, so a late
 * result cannot disturb the next recording. `ending` is the newest end still being written, which
 * `stop` and `deleteCache` await before they touch a file.
 */
import { reportError } from '../log'
import { asPhoneError, type Reason } from '../phone'
import { noteRecording } from '../recording'
import { startCapture, type Capture } from './capture'
import type { RecordingDevice } from './device'
import { keepScreenOn } from './screenOn'
import { createTake, deleteTake, fileOf, lastTake, removeOldTakes, takeAt } from './takes'

type Report = Parameters<RecordingDevice['start']>[1]

const codes: Partial<Record<Reason, number>> = { busy: 101, denied: 3, notAvailable: 4 }
const failedWrites = 10
/** Some phones never answer, and no feature could record until the next launch. */
const openLimit = 30_000

/** The microphone from a start to the end of its file. */
interface Run {
  capture?: Capture
  take?: ReturnType<typeof createTake>
  /** The microphone is free again. */
  letGo: () => void
}

export function createBrowserDevice(): RecordingDevice {
  let run: Run | undefined
  let ending: Promise<unknown> = Promise.resolve()
  let hearElapsed: (seconds: number) => void = () => {}

  // Everything before the first await happens at once, so a new start is possible while this file
  // is still being finished. The capture must end first, as it hands over its last piece then;
  // `add` without data waits for the queue and retries what could not be written.
  async function end(mine: Run) {
    run = undefined
    mine.letGo()
    await mine.capture?.end()
    await mine.take?.add()
  }

  async function begin(mine: Run, rate: number, report: Report) {
    const early: Blob[] = []
    const broken = (code: 1 | 101) => {
      if (run !== mine) return
      // Set before the report, so that a listener that calls `stop` straight away waits for the
      // complete file.
      ending = end(mine)
      report({ code })
    }
    // Asks for `mine.take`, not `run`: the last pieces arrive after `run` is cleared and still
    // belong in this file.
    const keep = async (data: Blob) => {
      if (!mine.take) return void early.push(data)
      if ((await mine.take.add(data)) >= failedWrites) broken(1)
    }
    let heard = 0
    const capture = await startCapture(rate, {
      broken,
      piece(data, seconds) {
        void keep(data)
        if (run === mine && Math.floor(seconds) > heard) hearElapsed((heard = Math.floor(seconds)))
      },
    })
    // Given up or stopped while the microphone was opening: no take is created, so the last
    // recording stays the noted one.
    if (run !== mine) return capture.end()
    mine.capture = capture
    mine.take = createTake(capture.kbps)
    early.forEach(keep)
    report({ code: 2, filePath: mine.take.path })
  }

  return {
    start({ rate }, report) {
      if (run) return queueMicrotask(() => report({ code: 101, msg: '正在录音' }))
      const ends = [keepScreenOn(), noteRecording()]
      const mine: Run = { letGo: () => ends.forEach(end => end()) }
      run = mine
      const fail = (thrown: unknown) => {
        mine.letGo()
        void mine.capture?.end()
        // After the time limit, `begin` may still reject and come here again; only the first
        // failure is reported.
        if (run !== mine) return
        run = undefined
        const { reason, message } = asPhoneError(thrown)
        report({ code: codes[reason] ?? 5, msg: message })
      }
      const limit = setTimeout(fail, openLimit, new Error('麦克风没有响应'))
      begin(mine, rate, report)
        .catch(fail)
        .finally(() => clearTimeout(limit))
      void navigator.storage?.persist?.()
      void removeOldTakes().catch(() => {})
    },
    async stop(answer, filePath) {
      // A path other than the running one's leaves that recording alone and reads the older file.
      const stopped = filePath && filePath !== run?.take?.path ? undefined : run
      // The next recording may begin before this one's end is written.
      const take = stopped ? stopped.take : filePath ? takeAt(filePath) : lastTake()
      if (stopped) ending = end(stopped)
      await ending
      // Without an answer, the recording is asked for again later.
      const file = await fileOf(take).catch(thrown => reportError('The recording could not be read', thrown))
      if (file) answer({ ...file, problem: stopped?.take?.problem() })
    },
    pause(answer) {
      run?.capture?.pause()
      answer()
    },
    resume(answer) {
      run?.capture?.resume()
      answer()
    },
    async deleteCache(answer) {
      // Chosen before the wait, so a recording that starts meanwhile is not the one deleted.
      const take = run ? undefined : lastTake()
      await ending
      if (take)
        await deleteTake(take).catch(thrown => reportError('The recording could not be deleted', thrown))
      answer?.()
    },
    onElapsed(hear) {
      hearElapsed = hear
    },
  }
}
