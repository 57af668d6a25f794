/*
 * Runs the answers of one question through polls and stream events in different orders, on fake
 * timers. Each case loads the question, lets the stream and the poll compete, and then checks that
 * the text survives and the item has ended. The connect function is a bare spy, so stream events
 * come from the tests themselves.
 */
import { createApp } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { pageKey } from '@/platform/pages/hooks'
import { makePage } from '@/platform/pages/stack'
import { useBackend } from '@/qv-base/testing/backend'
import { useReceptionQa } from './useReceptionQa'

const answers = 'POST /template-center/app/aide/v2/get-answer'
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)
let backend: ReturnType<typeof useBackend>
let qa: ReturnType<typeof useReceptionQa>
let close: () => void

/** Loads one question and has its answer written, through a stream that has not opened yet. */
async function open(question: object) {
  backend.answers['GET /template-center/api/template/track/history'] = { data: [{ id: '1', ...question }] }
  const app = createApp({ setup: () => ((qa = useReceptionQa(() => '7', vi.fn())), () => null) })
  // The composable gets a page that counts as shown, provided the way the app does it.
  const page = makePage('')
  page.shown.value = true
  app.provide(pageKey, page).mount(document.createElement('div'))
  close = () => app.unmount()
  void qa.load('5')
  // The stream is asked for 500 ms after loading, so it has been requested by now, while the
  // second poll is still to come.
  await pass(1000)
}
/**
 * The first question has no answer yet and is polled as well as streamed. The second has an old
 * answer that a stream is to replace, and it is never polled.
 */
const pending = { status: 0, reply: '' }
const old = { status: 1, reply: '旧', ifDrivingQuestion: 1 }
/**
 * The expected texts show 请求异常 in place of this message.
 */
const [id, error] = ['1', { msg: 'No message available', code: 502 }]
const write = async (content: string) => {
  qa.onMessage({ id, data: { event: 'NODE_MESSAGE', content } })
  // Longer than the 250 ms for which chunks are held back, so the text has been rendered.
  await pass(300)
}
const polled = (reply: string) => {
  backend.answers[answers] = { data: [{ id, status: 1, reply }] }
  // One full interval, so exactly one more poll brings the new answer.
  return pass(5000)
}

beforeEach(() => {
  vi.useFakeTimers()
  backend = useBackend()
  backend.answers[answers] = { data: [{ id, status: 0 }] }
})
afterEach(() => {
  close()
  backend.end()
  vi.useRealTimers()
})

it.each<[string, object, () => unknown, string]>([
  [
    'never opens, while the poll fills the answer',
    pending,
    async () => {
      await polled('全文')
      qa.onClose({ id, error })
    },
    '全文',
  ],
  [
    'fails before the poll has the answer',
    pending,
    async () => {
      qa.onClose({ id, error })
      await polled('全文')
    },
    '全文',
  ],
  [
    'opens after the poll has filled the answer',
    pending,
    async () => {
      await polled('全文')
      qa.onOpen({ id })
      await write('新')
      await write('文')
      qa.onClose({ id })
    },
    '新文',
  ],
  [
    'breaks off after the poll has been told of the end',
    pending,
    async () => {
      qa.onOpen({ id })
      await write('全')
      // The poll gets the full text but must not write over the open stream. It has to go on
      // asking, or the text would be lost when the stream breaks off.
      await polled('全文')
      qa.onClose({ id, error })
      await pass(5000)
    },
    '全文',
  ],
  [
    'closes early without an error',
    pending,
    async () => {
      qa.onOpen({ id })
      await write('全')
      qa.onClose({ id })
      await polled('全文')
    },
    '全文',
  ],
  ['fails over an older answer', old, () => qa.onClose({ id, error }), '旧\n\n请求错误：请求异常'],
  [
    'reports an error halfway',
    old,
    async () => {
      qa.onOpen({ id })
      await write('新')
      qa.onMessage({ id, event: 'error', data: { msg: '模型繁忙' } })
      // Arrives after the error has closed the answer and must be ignored.
      await write('迟到')
      qa.onClose({ id })
    },
    '旧\n\n请求错误：模型繁忙',
  ],
  [
    'breaks off halfway',
    old,
    async () => {
      qa.onOpen({ id })
      await write('新')
      qa.onClose({ id, error })
    },
    '旧\n\n请求错误：请求异常',
  ],
])('keeps what was read when the stream %s', async (_, question, happen, reply) => {
  await open(question)
  await happen()
  expect(qa.qaList.value[0]).toMatchObject({ reply, isLoading: false, isEnd: true })
})

// The first poll answers before the 500 ms are over, so the item is no longer loading when its
// turn for a stream comes.
it('keeps an answer that the first poll brings, and has it written no second time', async () => {
  backend.answers[answers] = { data: [{ id, status: 1, reply: '全文' }] }
  await open(pending)
  expect(qa.qaList.value[0]).toMatchObject({ reply: '全文', isLoading: false, isEnd: true })
})
