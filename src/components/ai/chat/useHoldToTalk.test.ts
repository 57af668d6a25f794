/*
 * Drives the hook with a faked recogniser whose `stop` delivers no text. Each test presses at y
 * 100, moves or ends the touch, and calls `speech.heard` when the engine is meant to answer,
 * before or after the lift. What counts is the list of texts that reached the hook's callback.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { useHoldToTalk } from './useHoldToTalk'

const speech = vi.hoisted(() => ({
  isOn: false,
  heard: (_: string) => {},
  isListening: { value: false },
  isEnding: { value: false },
  text: { value: '' },
}))
vi.mock('@/composables/useSpeechRecognition', () => ({
  useSpeechRecognition(heard: (text: string) => void) {
    speech.heard = heard
    // The spread copies `isListening`, `isEnding` and `text` by reference, so a test that sets
    // their `value` changes what the hook sees. `isOn` is a plain value and has to be written on
    // `speech` itself.
    return { ...speech, start: () => (speech.isOn = true), stop: () => (speech.isOn = false) }
  },
}))
vi.mock('@/platform/dialogs', () => ({ showToast() {} }))
afterEach(() => vi.useRealTimers())

// From 100, a move to 60 is exactly 40 px and changes nothing, 59 is 41 px and cancels, 61 is 39
// px and records again. So `[59, 60]` stays cancelled.
it.each<[string, number[], 'lift' | 'cancel' | 'wait', string[]]>([
  ['a lift', [], 'lift', ['你好']],
  ['a move of exactly 40 px', [60], 'lift', ['你好']],
  ['the cancel zone', [59, 60], 'lift', []],
  ['a move back from the cancel zone', [0, 61], 'lift', ['你好']],
  ['a touch cancelled by the system', [], 'cancel', []],
  ['a hold of a minute', [], 'wait', ['你好']],
])('turns the microphone off after %s', async (_, moves, ending, expected) => {
  vi.useFakeTimers()
  const texts: string[] = []
  const talk = effectScope().run(() => useHoldToTalk(text => texts.push(text)))!
  await talk.onTouchStart(100)
  moves.forEach(talk.onTouchmove)
  const end = {
    lift: talk.onTouchEnd,
    cancel: talk.onTouchCancel,
    wait: () => vi.advanceTimersByTime(60_000),
  }
  end[ending]()
  expect(speech.isOn).toBe(false)
  speech.heard('你好')
  expect(texts).toEqual(expected)
})

it.each([
  ['sends', 100, ['你好']],
  ['drops', 0, []],
])('%s on the lift what was said before the session broke off', async (_, y, expected) => {
  const texts: string[] = []
  const talk = effectScope().run(() => useHoldToTalk(text => texts.push(text)))!
  await talk.onTouchStart(100)
  speech.heard('你好')
  expect(texts).toEqual([])
  talk.onTouchmove(y)
  talk.onTouchEnd()
  expect(texts).toEqual(expected)
})

it('sends what an earlier press has said when the next one, which goes on with it, is cancelled', async () => {
  const texts: string[] = []
  const talk = effectScope().run(() => useHoldToTalk(text => texts.push(text)))!
  await talk.onTouchStart(100)
  talk.onTouchEnd()
  speech.text.value = '预算三百万'
  // Listening alone would make the next press return at once; with `isEnding` it goes on and keeps
  // '预算三百万' as already said.
  speech.isListening.value = speech.isEnding.value = true
  await talk.onTouchStart(100)
  talk.onTouchmove(0)
  talk.onTouchEnd()
  speech.heard('预算三百万要三')
  expect(texts).toEqual(['预算三百万'])
})
