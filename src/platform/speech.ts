/*
 * Runs one speech session at a time and passes what is heard to the hearers added by `onSpeech`.
 * `startSpeech` claims the session and notes a recording before it calls the engine, which reports
 * back through `speechHeard` and `speechEnded`. Both ignore calls made while no session runs. The
 * browser's engine is started again when it stops by itself, so one session can span several of
 * its runs.
 */
import { facility, PhoneError } from './phone'
import { noteRecording } from './recording'

interface Heard {
  recognizing?(heard: { partialResult: string }): void
  /** A final piece. */
  recognition?(heard: { result: string }): void
  end?(): void
}
interface Options {
  lang?: string
  continuous?: boolean
  punctuation?: boolean
}

interface BrowserRecognition extends EventTarget {
  lang: string
  continuous: boolean
  interimResults: boolean
  start(): void
  stop(): void
}
type RecognitionEvent = Event & {
  error: string
  resultIndex: number
  results: ArrayLike<ArrayLike<{ transcript: string }> & { isFinal: boolean }>
}

const hearers = new Set<Heard>()
let listening = false
let noteEnd = () => {}
let stopping = false
let engine: BrowserRecognition | undefined

/** What was said goes to everybody who listens, from whichever engine. */
export function speechHeard(text: string, final = true): void {
  // Empty text is normal here: the browser engine reports a final and an interim text for every
  // result, and one of them is often empty.
  if (!listening || !text) return
  for (const hear of [...hearers])
    if (final) hear.recognition?.({ result: text })
    else hear.recognizing?.({ partialResult: text })
}

function speechEnded() {
  if (!listening) return
  // The state is cleared before the hearers are told, so one that starts a new session from its
  // `end` is not refused, and its new engine is not wiped.
  listening = false
  noteEnd()
  engine = undefined
  for (const hear of [...hearers]) hear.end?.()
}

const failures: Record<string, PhoneError> = {
  'not-allowed': new PhoneError('denied', '没有麦克风权限'),
  'language-not-supported': new PhoneError('notAvailable', '当前浏览器不支持该语言的语音识别'),
}
const lacking = () => new PhoneError('notAvailable', '当前浏览器不支持语音识别')
/** Some browsers also report a missing network when they have no recognition service at all. */
const failureOf = (error: string) =>
  error === 'network' && !navigator.onLine
    ? new PhoneError('offline', '网络不可用，请联网后重试')
    : (failures[error] ?? lacking())

const speech = facility('speech', {
  /** Settles when the engine really listens: some browsers have the functions and no service behind them. */
  startSpeech(
    { lang = 'zh-CN', continuous = true }: Options,
    heard: typeof speechHeard,
    ended: typeof speechEnded,
  ): Promise<void> {
    const scope = globalThis as { SpeechRecognition?: any; webkitSpeechRecognition?: any }
    const Recognition = scope.SpeechRecognition ?? scope.webkitSpeechRecognition
    if (!Recognition) return Promise.reject(lacking())
    const mine: BrowserRecognition = Object.assign(new Recognition(), {
      lang,
      continuous,
      interimResults: true,
    })
    engine = mine
    return new Promise((resolve, reject) => {
      const fail = (error: PhoneError) => {
        // Only its own engine may be cleared, since a newer session may have put another in place.
        // Once the promise has resolved, the rejection below has no effect.
        if (engine === mine) engine = undefined
        reject(error)
      }
      let heardAt = Date.now()
      let hasStarted = false
      // An engine without a service may report audio and then fail at once. An error or end within
      // these 300 ms still rejects the start.
      mine.addEventListener('audiostart', () =>
        setTimeout(() => {
          hasStarted = true
          resolve()
        }, 300),
      )
      mine.addEventListener('error', event => {
        const { error } = event as RecognitionEvent
        // Later the `end` event that follows decides: it starts the engine again, or ends the session.
        if (!hasStarted && error !== 'no-speech' && error !== 'aborted') fail(failureOf(error))
      })
      mine.addEventListener('end', () => {
        // After `fail`, or when another engine has taken over, this late `end` must not touch the
        // session.
        if (engine !== mine) return
        // Phones end it after each sentence, whatever was asked for.
        if (continuous && !stopping && Date.now() - heardAt > 500) {
          heardAt = Date.now()
          return mine.start()
        }
        fail(lacking())
        ended()
      })
      mine.addEventListener('result', event => {
        const { results, resultIndex } = event as RecognitionEvent
        // `results` holds the whole run, and `resultIndex` is the first that changed. With two
        // final results, one interim and index 1, the second goes out as final and the third as
        // interim.
        const fresh = Array.from(results).slice(resultIndex)
        const text = (final: boolean) =>
          fresh
            .filter(result => result.isFinal === final)
            .map(result => result[0].transcript)
            .join('')
        heard(text(true), true)
        heard(text(false), false)
      })
      mine.start()
    })
  },
  // With an engine running, its `end` event closes the session, and `stopping` keeps that event
  // from starting it again.
  stopSpeech(): void {
    stopping = true
    if (engine) engine.stop()
    else speechEnded()
  },
})

/**
 * A call during a session returns at once, and its options are not used.
 */
export async function startSpeech(options: Options = {}): Promise<void> {
  if (listening) return
  listening = true
  noteEnd = noteRecording()
  stopping = false
  try {
    await speech.startSpeech(options, speechHeard, speechEnded)
  } catch (thrown) {
    listening = false
    noteEnd()
    throw thrown
  }
}

/** `end` follows. */
export const { stopSpeech } = speech

export function onSpeech(hear: Heard): () => void {
  hearers.add(hear)
  return () => void hearers.delete(hear)
}
