import { createApp } from 'vue'
import { expect, it, onTestFinished, vi } from 'vitest'
import { events } from '@/platform/events'
import LoadFailure from './LoadFailure.vue'

function mount(props: { error: string; isRefused?: boolean; reopens?: boolean }) {
  const onRetry = vi.fn()
  const root = document.createElement('div')
  const app = createApp(LoadFailure, { ...props, onRetry })
  app.mount(root)
  onTestFinished(() => app.unmount())
  return { onRetry, lines: [...root.querySelectorAll('p')].map(line => line.textContent) }
}

it.each([
  ['加载失败', {}, ['网络开小差～']],
  ['会话加载失败', {}, ['会话加载失败', '网络开小差～']],
  ['网络开小差～', {}, ['网络开小差～']],
  ['客户已删除', { isRefused: true }, ['客户已删除']],
])('without a network "%s" %o reads %j', (error, props, lines) => {
  const onLine = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  onTestFinished(() => onLine.mockRestore())
  expect(mount({ error, ...props }).lines).toEqual(lines)
})

it.each([
  ['loads again', {}, 1],
  ['leaves a refusal alone', { isRefused: true }, 0],
  ['waits for the tap where a retry opens the page anew', { reopens: true }, 0],
])('%s when the network is back', (_, props, retries) => {
  const { onRetry } = mount({ error: '加载失败', ...props })
  events.emit('networkBack')
  expect(onRetry).toHaveBeenCalledTimes(retries)
})
