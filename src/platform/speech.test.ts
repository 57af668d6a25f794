/*
 * Drives the speech functions with two fake engines, a browser's `SpeechRecognition` and a
 * `phoneShell`, and compares the exact order in which hearers are told of pieces and ends. The
 * first test also counts the engine's starts and checks whether a recording is still noted.
 */
import { expect, it, vi } from 'vitest'
import { isRecording } from './recording'
import { onSpeech, startSpeech, stopSpeech } from './speech'

it('listens on after a lost connection, and ends with what was said when that fails', async () => {
  const engine = Object.assign(new EventTarget(), { start: vi.fn(), stop() {} })
  // A constructor that returns an object makes `new` yield that object, so the test can dispatch
  // events on the engine in use.
  vi.stubGlobal('SpeechRecognition', function () {
    return engine
  })
  vi.useFakeTimers()
  const heard: string[] = []
  const stopListening = onSpeech({
    recognition: ({ result }) => heard.push(result),
    end: () => heard.push('end'),
  })
  const breakOff = () => {
    engine.dispatchEvent(Object.assign(new Event('error'), { error: 'network' }))
    engine.dispatchEvent(new Event('end'))
  }

  const started = startSpeech()
  engine.dispatchEvent(new Event('audiostart'))
  // `startSpeech` settles 300 ms after `audiostart`; with fake timers, awaiting it without this
  // step would hang.
  await vi.advanceTimersByTimeAsync(300)
  await started
  const results = [Object.assign([{ transcript: '预算三百万' }], { isFinal: true })]
  engine.dispatchEvent(Object.assign(new Event('result'), { results, resultIndex: 0 }))
  // The engine has now run for over 500 ms, so the first break starts it again. The second comes 0
  // ms after that restart and ends the session.
  await vi.advanceTimersByTimeAsync(5000)
  breakOff()
  expect([engine.start.mock.calls.length, heard, isRecording()]).toEqual([2, ['预算三百万'], true])
  breakOff()
  expect([heard, isRecording()]).toEqual([['预算三百万', 'end'], false])

  stopListening()
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

it('hands over what a shell hears, and can start again after its end', async () => {
  let speak: ((text: string, isFinal: boolean) => void) | undefined
  let end = () => {}
  const shell = {
    speech: {
      async startSpeech(_options: object, heard: typeof speak, ended: () => void) {
        speak = heard
        end = ended
      },
      stopSpeech: () => end(),
    },
  }
  vi.stubGlobal('phoneShell', shell)
  const heard: string[] = []
  const stopListening = onSpeech({
    recognizing: ({ partialResult }) => heard.push(`${partialResult}…`),
    recognition: ({ result }) => heard.push(result),
    end: () => heard.push('end'),
  })
  for (const text of ['预算', '三居室']) {
    await startSpeech()
    speak!(text, false)
    speak!(text, true)
    stopSpeech()
    // `stopSpeech` has already ended the session, so this repeated end must not reach the hearers.
    end()
  }
  expect(heard).toEqual(['预算…', '预算', 'end', '三居室…', '三居室', 'end'])
  stopListening()
  vi.unstubAllGlobals()
})
