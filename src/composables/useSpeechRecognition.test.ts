import { expect, it, onTestFinished, vi } from 'vitest'
import { effectScope } from 'vue'
import { standIn } from '@/platform/phone'
import { useSpeechRecognition, utterance } from './useSpeechRecognition'

it.each([
  ['~你好', '你好'],
  ['你好 ~世界', '你好世界'],
  ['你好 世界', '你好世界'],
  ['~你 ~你好 你好 ~世', '你好世'],
  ['', ''],
])('hears "%s" as "%s" (~: not final yet)', (heard, text) => {
  const pieces = utterance()
  for (const piece of heard.split(' '))
    if (piece.startsWith('~')) pieces.hearPart(piece.slice(1))
    else pieces.hearFinal(piece)
  expect(pieces.text()).toBe(text)
})

it('goes on with the utterance when it is started again while Android still delivers the last words', async () => {
  vi.useFakeTimers()
  let say = (_: string) => {}
  let end = () => {}
  const startSpeech = async (_: object, heard: typeof say, ended: typeof end) => {
    say = heard
    end = ended
  }
  onTestFinished(standIn('speech', { startSpeech, stopSpeech: () => end() }))
  onTestFinished(standIn('system', { systemInfo: () => ({ platform: 'android' }) }))
  onTestFinished(() => void vi.useRealTimers())
  const heard: string[] = []
  const speech = effectScope().run(() => useSpeechRecognition(text => heard.push(text)))!
  for (const words of ['预算三百万', '要三居室']) {
    await speech.start()
    vi.advanceTimersByTime(1500)
    say(words)
    speech.stop()
    // Half of the 2000 ms that a stop waits on Android, so the next start cancels the stop and
    // keeps the pieces.
    vi.advanceTimersByTime(1000)
  }
  // Completes the 2000 ms after the second stop: stopSpeech now ends the session, and the joined
  // text comes once.
  vi.advanceTimersByTime(1000)
  expect(heard).toEqual(['预算三百万要三居室'])
})
