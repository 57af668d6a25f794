import { createApp, ref } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { pageKey } from '@/platform/pages/hooks'
import { standIn } from '@/platform/phone'
import { usePoll, type PollOptions } from './usePoll'

const shown = ref(true)
let appShown = true
const putBack = standIn('app', { isAppShown: () => appShown })
const close: (() => void)[] = []

/** A page that polls; the answer closes it. */
function poll(task: () => unknown, options?: PollOptions) {
  let made: ReturnType<typeof usePoll>
  const app = createApp({
    setup: () => {
      made = usePoll(task, 2000, options)
      return () => null
    },
  })
  app.provide(pageKey, { entry: {}, shown, hooks: {} } as any)
  app.mount(document.createElement('div'))
  close.push(() => app.unmount())
  return made!
}

beforeEach(() => {
  vi.useFakeTimers()
  shown.value = appShown = true
})
afterEach(() => {
  close.splice(0).forEach(end => end())
  vi.useRealTimers()
})
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)

it('waits for the end of a run before it counts to the next, also after a failure', async () => {
  const task = vi.fn(() => new Promise((_, fail) => setTimeout(() => fail(new Error('offline')), 5000)))
  const { start } = poll(task, { immediate: true })
  start()
  await pass(6900)
  expect(task).toHaveBeenCalledTimes(1)
  await pass(200)
  expect(task).toHaveBeenCalledTimes(2)
})

it.each([
  ['false is answered', (_: ReturnType<typeof poll>) => {}, () => false, 1],
  ['it is stopped', ({ stop }: ReturnType<typeof poll>) => stop(), () => true, 1],
  ['its page is closed', () => close.pop()!(), () => true, 1],
  ['nothing happens', () => {}, () => undefined, 4],
])('ends when %s', async (_, end, answer, runs) => {
  const task = vi.fn(answer)
  const made = poll(task)
  made.start()
  await pass(2000)
  end(made)
  await pass(6000)
  expect(task).toHaveBeenCalledTimes(runs)
})

it.each([false, true])('rests with the app and makes up for it once (background: %s)', async background => {
  const task = vi.fn()
  poll(task, { background }).start()
  await pass(2000)
  shown.value = appShown = false
  await pass(9000)
  expect(task).toHaveBeenCalledTimes(1)
  shown.value = appShown = true
  await pass(0)
  expect(task).toHaveBeenCalledTimes(2)
  await pass(2000)
  expect(task).toHaveBeenCalledTimes(3)
})

it('does not overlap when the page comes back during a run', async () => {
  let answer = () => {}
  const task = vi.fn(() => new Promise<void>(done => (answer = done)))
  poll(task, { immediate: true }).start()
  shown.value = false
  await pass(0)
  shown.value = true
  await pass(5000)
  expect(task).toHaveBeenCalledTimes(1)
  answer()
  await pass(2000)
  expect(task).toHaveBeenCalledTimes(2)
})

it('runs on under another page where it is asked to, but not behind the phone’s other apps', async () => {
  const task = vi.fn()
  poll(task, { background: true }).start()
  shown.value = false
  await pass(4000)
  expect(task).toHaveBeenCalledTimes(2)
  appShown = false
  await pass(4000)
  expect(task).toHaveBeenCalledTimes(2)
  appShown = true
  await pass(2000)
  expect(task).toHaveBeenCalledTimes(3)
  putBack()
})
