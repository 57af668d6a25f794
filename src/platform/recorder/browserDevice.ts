import { reportError } from '../log'
import { asPhoneError, type Reason } from '../phone'
import { startCapture, type Capture } from './capture'
import type { RecordingDevice } from './device'
import { keepScreenOn } from './screenOn'
import { createTake, deleteTake, forgetLastTake, handOver, lastTake, removeOldTakes } from './takes'

type Report = (status: { code: number; msg?: string }) => void

const codes: Partial<Record<Reason, number>> = { busy: 101, denied: 3, notAvailable: 4 }
const failedWrites = 10

/** The microphone from a start to the end of its file. */
interface Run {
  capture?: Capture
  take?: ReturnType<typeof createTake>
  letScreenGo: () => void
}

export function createBrowserDevice(): RecordingDevice {
  let run: Run | undefined
  let ending: Promise<unknown> = Promise.resolve()
  let hearElapsed: (seconds: number) => void = () => {}

  async function end(mine: Run) {
    run = undefined
    mine.letScreenGo()
    await mine.capture?.end()
    await mine.take?.add()
  }

  async function begin(mine: Run, rate: number, report: Report) {
    const early: Blob[] = []
    const broken = (code: 1 | 101) => {
      if (run !== mine) return
      ending = end(mine)
      report({ code })
    }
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
    if (run !== mine) return capture.end()
    mine.capture = capture
    mine.take = createTake(capture.kbps)
    early.forEach(keep)
    report({ code: 2 })
  }

  return {
    start({ rate }, report) {
      if (run) return queueMicrotask(() => report({ code: 101, msg: '正在录音' }))
      forgetLastTake()
      const mine: Run = { letScreenGo: keepScreenOn() }
      run = mine
      begin(mine, rate, report).catch(thrown => {
        mine.letScreenGo()
        void mine.capture?.end()
        if (run !== mine) return
        run = undefined
        const { reason, message } = asPhoneError(thrown)
        report({ code: codes[reason] ?? 5, msg: message })
      })
      void navigator.storage?.persist?.()
      void removeOldTakes().catch(() => {})
    },
    async stop(answer) {
      // The next recording may begin before this one's end is written.
      const take = lastTake()
      const ended = !!run?.take
      if (run) ending = end(run)
      await ending
      answer(await handOver(take, ended))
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
