/*
 * Mounts the fragment popup in an app of its own, with a fake backend, and checks what it draws
 * and what it sends when a judgement is tapped. Shared reactive state feeds the props, so a test
 * can close the popup or swap its passage without mounting again. `beforeEach` rebuilds the
 * backend, data and DOM, and `afterEach` takes them down through `close`.
 */
import { createApp, h, reactive } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import AudioFragment, { type FragmentItem } from './AudioFragment.vue'

const mark = 'POST /ai-voice/audio/nlp-mark'
const item = (more: Partial<FragmentItem>): FragmentItem => ({
  url: '/a.mp3',
  beginTime: 61_500,
  endTime: 65_900,
  hitId: 'h',
  modelId: 'm',
  ...more,
})
let backend: ReturnType<typeof useBackend>
let root: HTMLElement
let close: () => void
const acted = vi.fn()
const state = reactive({ showPopup: true, data: [] as FragmentItem[] })

beforeEach(() => {
  acted.mockClear()
  backend = useBackend()
  state.data = [
    item({ text: '坐地铁，<b>地铁</b>站 5 分钟', matches: ['地铁', 'b', '5'] }),
    item({ hitId: 'h2', feedback: 1 }),
  ]
  root = document.createElement('div')
  // Spreading `state` inside the render function reads its keys there, so a later change to one of
  // them renders the popup again.
  const app = createApp({ render: () => h(AudioFragment, { ...state, onAction: acted }) })
  app.mount(root)
  document.body.append(root)
  close = () => {
    app.unmount()
    root.remove()
  }
})
afterEach(() => {
  close()
  backend.end()
})
const tap = (label: string) => root.querySelector<HTMLElement>(`[aria-label="${label}"]`)!.click()
/**
 * A timer callback runs after the promise callbacks already queued, so answers that are ready have
 * been handled by then.
 */
const settle = () => new Promise(done => setTimeout(done))

it('marks each word once, as text', () => {
  expect(root.querySelector('.highlight-text')!.textContent).toBe('坐地铁，<b>地铁</b>站 5 分钟')
  expect([...root.querySelectorAll('mark')].map(({ textContent }) => textContent)).toEqual(['地铁', 'b', '5'])
})

// The start is rounded down and the end up: 61.5 s gives 61, shown as 01:01, and 65.9 s gives 66,
// shown as 01:06.
it('plays whole seconds round the sentence', () =>
  expect([...root.querySelectorAll('time')].map(({ textContent }) => textContent)).toEqual([
    '01:01',
    '01:06',
  ]))

it('takes a judgement once, and a reason with a bad one', async () => {
  tap('命中正确')
  tap('命中正确')
  await settle()
  expect(backend.requests.map(({ data }) => data)).toEqual([
    { feedback: 1, illustrate: '', hitId: 'h', modelId: 'm' },
  ])
  expect(root.textContent).toContain('感谢你的反馈')
  expect(acted).toHaveBeenCalledWith(expect.objectContaining({ hitId: 'h' }), 1)
})

it('leaves the passage alone that is opened while a judgement is still being saved', async () => {
  let saved = () => {}
  // The answer stays open until the test calls `saved`, which leaves time to close the popup and
  // open another passage in between.
  backend.answers[mark] = () => new Promise(done => (saved = () => done({})))
  tap('命中正确')
  await settle()
  state.showPopup = false
  await settle()
  Object.assign(state, { showPopup: true, data: [item({ hitId: 'next', text: '下一段' })] })
  saved()
  await vi.waitFor(() => expect(acted).toHaveBeenCalled())
  await settle()
  expect(root.textContent).not.toContain('感谢你的反馈')
})

it('keeps the reason when it could not be sent', async () => {
  backend.answers[mark] = { code: '500', msg: '提交失败' }
  tap('命中有误')
  await settle()
  const field = root.querySelector('textarea')!
  field.value = '说的是别的地铁'
  field.dispatchEvent(new Event('input'))
  const send = () => [...root.querySelectorAll('button')].find(one => one.textContent === '提交反馈')!.click()
  send()
  await settle()
  expect([backend.toasts, root.querySelector('textarea')?.value]).toEqual([['提交失败'], '说的是别的地铁'])
  delete backend.answers[mark]
  send()
  await settle()
  expect(backend.requests.at(-1)!.data).toMatchObject({ feedback: -1, illustrate: '说的是别的地铁' })
})
