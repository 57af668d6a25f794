/*
 * Checks which lines a failed load shows, and when it loads again by itself. `show` mounts a
 * component and returns the text of its paragraphs; `mount` adds a retry spy for `LoadFailure`.
 * Being offline is faked through `navigator.onLine`, and the return of the network through the
 * app's own event.
 */
import { createApp, type Component } from 'vue'
import { expect, it, onTestFinished, vi } from 'vitest'
import { events } from '@/platform/events'
import LoadFailure from './LoadFailure.vue'
import QvNoData from './QvNoData.vue'

function show(component: Component, props: object) {
  const root = document.createElement('div')
  const app = createApp(component, { ...props })
  app.mount(root)
  onTestFinished(() => app.unmount())
  return [...root.querySelectorAll('p')].map(line => line.textContent)
}
function mount(props: { error: string; isRefused?: boolean; reopens?: boolean }) {
  const onRetry = vi.fn()
  return { onRetry, lines: show(LoadFailure, { ...props, onRetry }) }
}
function goOffline() {
  const onLine = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  onTestFinished(() => onLine.mockRestore())
}

// The general message gives way to the network line, a specific one stays above it, and the
// network line isn't doubled. A refusal stays as it is even offline.
it.each([
  ['加载失败', {}, ['网络开小差～']],
  ['会话加载失败', {}, ['会话加载失败', '网络开小差～']],
  ['网络开小差～', {}, ['网络开小差～']],
  ['客户已删除', { isRefused: true }, ['客户已删除']],
])('without a network "%s" %o reads %j', (error, props, lines) => {
  goOffline()
  expect(mount({ error, ...props }).lines).toEqual(lines)
})

it('keeps the reason that a page gives itself, also without a network', () => {
  goOffline()
  const [title, desc] = ['总结没有生成', '分析过程中断，请重新生成']
  expect(show(QvNoData, { type: 'fail', title, desc, action: '重新生成' })).toEqual([title, desc])
})

it.each([
  ['loads again', {}, 1],
  ['leaves a refusal alone', { isRefused: true }, 0],
  ['waits for the tap where a retry opens the page anew', { reopens: true }, 0],
])('%s when the network is back', (_, props, retries) => {
  const { onRetry } = mount({ error: '加载失败', ...props })
  events.emit('networkBack')
  // Checked without waiting: the retry has to happen within the event.
  expect(onRetry).toHaveBeenCalledTimes(retries)
})
