import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { pickFromBrowser } from './pick'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers().restoreAllMocks())

const iPhone = (version: string) => `Mozilla/5.0 (iPhone; CPU iPhone OS ${version} like Mac OS X)`
const webView = (version: number) => `Mozilla/5.0 (Linux; Android 12) Chrome/${version}.0.0.0 Mobile`
const touch = () => dispatchEvent(new Event('pointerdown'))
const wait = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000)

it.each([
  ['is cancelled soon after the next touch', iPhone('16_3_1'), [5, touch, 4], 'cancelled'],
  ['is cancelled soon after the next touch', webView(105), [5, touch, 4], 'cancelled'],
  ['stays open without a touch', iPhone('16_0'), [60], 'open'],
  ['stays open after a double tap on its button', iPhone('16_0'), [0.2, touch, 60], 'open'],
  ['counts when it arrives after the touch', iPhone('16_0'), [5, touch, 2, 'choose', 60], 'chosen'],
  ['is left to the browser that reports a closed picker', iPhone('16_4'), [5, touch, 60], 'open'],
  ['is left to the browser that reports a closed picker', webView(113), [5, touch, 60], 'open'],
])('a choice %s: %s', async (_, userAgent, steps, expected) => {
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue(userAgent)
  let state = 'open'
  pickFromBrowser().then(
    () => (state = 'chosen'),
    thrown => (state = thrown.reason),
  )
  const input = document.querySelector('input[type=file]')!
  for (const step of steps)
    if (typeof step === 'number') await wait(step)
    else if (step === 'choose') input.dispatchEvent(new Event('change'))
    else (step as () => void)()
  expect([state, input.isConnected]).toEqual([expected, expected === 'open'])
  input.remove()
})
