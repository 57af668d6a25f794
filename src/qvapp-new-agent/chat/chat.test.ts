import { beforeEach, describe, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { connectAgentStream, type StreamBridgeOptions } from '@/utils/agent-stream-bridge-core'
import { cancelAgentRun } from '../api/agent'
import { newStamp, useAgentChat } from './useAgentChat'

vi.mock('@/utils/agent-stream-bridge-core', () => ({
  connectAgentStream: vi.fn(),
  buildAgentUrl: (path: string) => path,
}))
vi.mock('@/components/ai/markdown/useFrames', () => ({ useFrames: (draw: () => void) => draw }))
vi.mock('../api/agent', async original => ({
  ...(await original<object>()),
  cancelAgentRun: vi.fn(),
  getAgentTurns: async () => ({ code: '0', data: { turns: [] } }),
}))

let streams: StreamBridgeOptions[]
let chat: ReturnType<typeof useAgentChat>

beforeEach(() => {
  streams = []
  vi.mocked(cancelAgentRun).mockResolvedValue({ skipped: true })
  vi.mocked(connectAgentStream).mockImplementation(options => (streams.push(options), { abort() {} }))
  chat = effectScope().run(() =>
    useAgentChat(
      () => ({ id: 'c', agentId: 'a' }),
      () => {},
    ),
  )!
})

const settle = () => new Promise(done => setTimeout(done))
const send = (text: string) => chat.dispatch({ type: 'send', text, stamp: newStamp() })
const emit = (event: string, data: unknown, stream = streams.at(-1)!, id = '') =>
  stream.onMessage!({
    event: 'message',
    id,
    rawData: JSON.stringify({ event, run_id: 'r1', data }),
    data: '',
  })
const close = (stream = streams.at(-1)!) => stream.onClose!({ reason: 'normal-complete', error: null })
function fail(raw = {}, statusCode = 0, stream = streams.at(-1)!) {
  const error = { message: '网络异常', code: '', statusCode, raw }
  stream.onError!(error)
  stream.onClose!({ reason: 'error', error })
}
const refuse = () => (fail({ data: { data: { run_id: 'r1' } } }, 409), settle())
const replies = () => chat.state.value.messages.filter(({ role }) => role === 'assistant')
const paths = () => streams.map(({ url }) => url.split('/runs/')[1])
const card = {
  type: 'component',
  protocol_version: '1.0',
  event_id: 'e1',
  component_type: 'employee_comment',
  props: { draft: '不错' },
}

describe('the end of a reply', () => {
  it.each<[string, [string, unknown][], object]>([
    [
      'text without a completion',
      [
        ['message.delta', '你'],
        ['message', { delta: ' 好' }],
      ],
      { status: 'done', text: '你 好', blocks: [] },
    ],
    ['nothing', [], { status: 'error', error: '未生成有效回复，请重试' }],
    [
      'only a step',
      [['tool.completed', { tool_call_id: 't', output: [] }]],
      { status: 'error', error: '暂无相关数据' },
    ],
    ['a failure', [['run.failed', {}]], { status: 'error', error: '生成失败' }],
    [
      'a failure and an end event',
      [
        ['message.delta', '半句'],
        ['run.failed', { message: '额度不足' }],
        ['run.completed', {}],
      ],
      { status: 'error', error: '额度不足' },
    ],
    [
      'a tool note',
      [['tool.started', { tool_name: '查询', input: '本周' }]],
      { reasoningText: '\n\n调用工具：查询\n入参：本周' },
    ],
    [
      'a structured response',
      [['run.completed', { final_message: '结论', structured_response: { a: 1 } }]],
      { blocks: [{ text: '结论' }, { data: { a: 1 } }] },
    ],
    [
      'an echo of its card',
      [
        ['component', card],
        ['message.delta', '{"status":"pending_confirmation"}'],
      ],
      { status: 'done', text: '', components: [{ draft: '不错' }] },
    ],
    [
      'an incomplete card',
      [
        ['component', card],
        ['status', { ...card, type: 'component_status', component_event_id: 'e1', status: 'incomplete' }],
      ],
      { status: 'error' },
    ],
    [
      'a card of another version',
      [['component', { ...card, protocol_version: '2' }]],
      { text: expect.stringContaining('不错'), components: [] },
    ],
    [
      'an interrupt and an end event',
      [
        ['interrupt.raised', { interrupt_id: 'i' }],
        ['run.completed', {}],
      ],
      { status: 'paused', interrupt: { interrupt_id: 'i' } },
    ],
  ])('after %s', (_, events, expected) => {
    send('问')
    events.forEach(([name, data]) => emit(name, data))
    close()
    expect(replies()).toMatchObject([expected])
    expect(chat.state.value.loading).toBe(false)
    expect(streams).toHaveLength(1)
  })
})

it('starts the next run after the cancellation, untouched by the stopped stream', async () => {
  let refuseCancel = () => {}
  vi.mocked(cancelAgentRun).mockReturnValue(new Promise((_, reject) => (refuseCancel = reject)))
  send('一')
  emit('message.delta', '旧')
  chat.dispatch({ type: 'stop' })
  send('二')
  expect(send('三')).toBe(false)
  emit('message.delta', '迟到', streams[0])
  close(streams[0])
  await settle()
  expect(streams).toHaveLength(1)
  refuseCancel()
  await settle()
  expect(streams[1].options!.body).toMatchObject({ message: '二' })
  expect(replies()).toMatchObject([
    { status: 'done', text: '旧' },
    { status: 'streaming', text: '' },
  ])
})

describe('a conflict', () => {
  async function queueSecondQuestion() {
    send('一')
    emit('message.delta', '前', streams[0], '7')
    fail()
    send('二')
    await refuse()
  }

  it('lets the first reply take over the active run without asking again', async () => {
    send('一')
    await refuse()
    emit('run.completed', { final_message: '答' })
    expect(paths()).toEqual(['stream', 'r1/stream'])
    expect(replies()).toMatchObject([{ status: 'done', runId: 'r1' }])
  })

  it.each(['run.completed', 'run.failed', 'run.cancelled'])(
    'sends the queued question once after %s',
    async name => {
      await queueSecondQuestion()
      const rejoin = streams[2]
      expect(rejoin.options!.headers).toMatchObject({ 'Last-Event-ID': '7' })
      expect(replies()).toMatchObject([{ status: 'streaming' }, { status: 'queued' }])
      emit('message.delta', '后')
      emit(name, {})
      close(rejoin)
      expect(streams.slice(3).map(({ options }) => options!.body)).toMatchObject([{ message: '二' }])
      expect(replies()).toMatchObject([{ text: '前后' }, { status: 'streaming' }])
    },
  )

  it('replays the whole run when a reply is retried after a broken connection', async () => {
    send('一')
    emit('message.delta', '前', streams[0], '7')
    fail()
    chat.dispatch({ type: 'retry', message: replies()[0], stamp: newStamp() })
    await refuse()
    expect(paths()).toEqual(['stream', 'r1/retry', 'r1/stream'])
    expect(streams[2].options!.headers).not.toHaveProperty('Last-Event-ID')
  })

  it('gives up when the run can not be joined', async () => {
    await queueSecondQuestion()
    while (chat.state.value.loading) {
      fail()
      await refuse()
    }
    expect(paths().slice(1)).toEqual(
      Array.from({ length: 3 }, () => ['stream', 'r1/stream'])
        .flat()
        .concat('stream'),
    )
    expect(replies()[1].error).toBe('当前会话已有生成任务，续流失败，请稍后重试')
  })

  it('drops the queued question on stop', async () => {
    await queueSecondQuestion()
    chat.dispatch({ type: 'stop' })
    close()
    expect(streams).toHaveLength(3)
    expect(replies()).toMatchObject([{ status: 'done' }, { status: 'done' }])
  })
})

it('resumes the reply that carries the interrupt, and a history one in a new reply', () => {
  const resume = (interrupt_id: string, isFromHistory = false) =>
    chat.dispatch({
      type: 'resume',
      interrupt: { interrupt_id },
      value: '是',
      isFromHistory,
      stamp: newStamp(),
    })
  send('一')
  emit('interrupt.raised', { interrupt_id: 'i' })
  send('二')
  expect(resume('i')).toBe(false)
  emit('run.completed', { final_message: '答' })
  resume('i')
  fail()
  expect(resume('i')).toBe(false)
  resume('old', true)
  chat.dispatch({ type: 'stop' })
  resume('older', true)
  expect(replies()).toMatchObject([
    { status: 'error', interrupt: null },
    { status: 'done' },
    { status: 'done', interrupt: null },
    { status: 'streaming' },
  ])
})

it('accepts a question after a conversation switch in the middle of a reply', () => {
  send('一')
  chat.dispatch({ type: 'reset' })
  expect(send('二')).toBe(true)
  expect(replies()).toHaveLength(1)
})
