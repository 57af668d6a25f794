/*
 * Runs `lateView` against a loader that rejects on its first call and delivers `sheet` afterwards.
 * `mounted` hosts the view in a bare app and hands back the view and its host element; the tests
 * then queue calls with `use` and let the load settle. Without a placeholder the failed load drops
 * the queued call, while with one the call survives until the retry.
 */
import { createApp, h, nextTick, type Component, type SetupContext } from 'vue'
import { expect, it, vi } from 'vitest'
import { explainMissingCode } from '@/platform/pages/missingCode'
import { lateView } from './lateView'

vi.mock('@/platform/pages/missingCode')

const sheet: Component = {
  setup: (_: object, { expose }: SetupContext) => (expose({ open: () => 'open' }), () => 'sheet'),
}
const waiting: Component = { render: () => 'waiting' }
/**
 * A timer runs after the pending promise callbacks, so the load, Vue's update and the tick awaited
 * in `attach` are over by then.
 */
const settled = () => new Promise(done => setTimeout(done))

/** Fails once, as in a lift. */
function mounted(whileWaiting?: Component) {
  const load = vi.fn(async () => sheet as Component).mockRejectedValueOnce(new Error('offline'))
  const late = lateView<{ open(): string }>(load, whileWaiting)
  const host = document.createElement('div')
  const app = createApp({ render: () => (whileWaiting || late.isWanted() ? h(late.view) : '') })
  // Takes the error of the failed load, which Vue would otherwise throw or log.
  app.config.errorHandler = () => {}
  app.mount(host)
  return { late, host }
}

it('says that a sheet did not load, and opens it at the next tap only', async () => {
  const { late } = mounted()
  const opened: string[] = []
  late.use(view => opened.push('first ' + view.open()))
  await settled()
  expect(explainMissingCode).toHaveBeenCalledOnce()
  late.use(view => opened.push('second ' + view.open()))
  await settled()
  expect(opened).toEqual(['second open'])
})

it('offers to load a tab again in its own place, and then does what was asked of it', async () => {
  const { late, host } = mounted(waiting)
  const opened: string[] = []
  late.use(view => opened.push(view.open()))
  await settled()
  host.querySelector('button')!.click()
  await nextTick()
  await settled()
  expect([opened, host.textContent]).toEqual([['open'], 'sheet'])
})
