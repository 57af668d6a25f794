/*
 * Drives `useAgentChat` through whole conversations without a network. The stream connector is
 * replaced by one that records its options in `streams`, and the tests play the server by calling
 * the callbacks found there. User actions go in through `dispatch`, and results are read from
 * `chat.state` or from the URLs and bodies of the recorded streams. `turns`, `streams` and `chat`
 * are renewed before each test. Helpers address the newest stream unless given another, and steps
 * that depend on a cancellation or on the history need `settle` before the next one.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { connectAgentStream, type StreamBridgeOptions } from '@/utils/agent-stream-bridge-core'
import { cancelAgentRun } from '../api/agent'
import { newStamp, useAgentChat } from './useAgentChat'

// Vitest hoists these mocks above the imports, so the chat module already receives the
// replacements when it loads.
vi.mock('@/utils/agent-stream-bridge-core', () => ({
  connectAgentStream: vi.fn(),
  // Returns the path unchanged, which lets `paths` compare what the API module built.
  buildAgentUrl: (path: string) => path,
}))
// Hands the draw function straight back, so an update is visible right after `emit` without
// waiting for a frame.
vi.mock('@/components/ai/markdown/useFrames', () => ({ useFrames: (draw: () => void) => draw }))
// Keeps the real URL and body builders and replaces only the cancellation and the history request.
vi.mock('../api/agent', async original => ({
  ...(await original<object>()),
  cancelAgentRun: vi.fn(),
  // Reads `turns` at the time of the call, so a test may assign it after the chat was created.
  getAgentTurns: async () => ({ code: '0', data: { turns } }),
}))

let turns: object[]
let streams: StreamBridgeOptions[]
let chat: ReturnType<typeof useAgentChat>

beforeEach(() => {
  turns = []
  streams = []
  // Also undoes the pending promise that the cancellation test installs.
  vi.mocked(cancelAgentRun).mockResolvedValue({ skipped: true })
  // The comma expression records the options and returns the handle. Its `abort` does nothing, so
  // a stopped stream can still deliver late events, which some tests do on purpose.
  vi.mocked(connectAgentStream).mockImplementation(options => (streams.push(options), { abort() {} }))
  // The scope lets the composable run outside a component.
  chat = effectScope().run(() =>
    useAgentChat(
      () => ({ id: 'c', agentId: 'a' }),
      () => {},
    ),
  )!
})

/**
 * A timer fires after the promise callbacks already waiting, so resolved cancellations and history
 * requests have taken effect by then.
 */
const settle = () => new Promise(done => setTimeout(done))
/**
 * Returns the verdict of `dispatch`; false means that the question was not accepted.
 */
const send = (text: string) => chat.dispatch({ type: 'send', text, stamp: newStamp() })
/**
 * The real event name sits inside the JSON, while the outer one stays 'message'. Every event
 * claims run r1, and the empty default id stands for an event without one.
 */
const emit = (event: string, data: unknown, stream = streams.at(-1)!, id = '') =>
  stream.onMessage!({
    event: 'message',
    id,
    rawData: JSON.stringify({ event, run_id: 'r1', data }),
    data: '',
  })
const close = (stream = streams.at(-1)!) => stream.onClose!({ reason: 'normal-complete', error: null })
/**
 * Reports the error first and the close second, both with the same error object. The default
 * status 0 plays a broken connection.
 */
function fail(raw = {}, statusCode = 0, stream = streams.at(-1)!) {
  const error = { message: '网络异常', code: '', statusCode, raw }
  stream.onError!(error)
  stream.onClose!({ reason: 'error', error })
}
/**
 * A 409 names the run that is still active, nested two `data` levels deep. The wait lets the chat
 * look up the history and open its next stream.
 */
const refuse = () => (fail({ data: { data: { run_id: 'r1' } } }, 409), settle())
/**
 * Picks the reply by its position among the assistant's messages, not among all messages.
 */
const retry = (at = 0) => chat.dispatch({ type: 'retry', message: replies()[at] })
const replies = () => chat.state.value.messages.filter(({ role }) => role === 'assistant')
/**
 * Leaves "stream" for a new run and "r1/stream" for a joined one.
 */
const paths = () => streams.map(({ url }) => url.split('/runs/')[1])
const card = {
  type: 'component',
  protocol_version: '1.0',
  event_id: 'e1',
  component_type: 'employee_comment',
  props: { draft: '不错' },
}

describe('the end of a reply', () => {
  // Each row gives the events of one run and the fields its reply must end with; fields not listed
  // are not compared. Two rows mark a difference: `run.failed` stays an error even if
  // `run.completed` follows, while a plain `error` event is forgotten once the run completes.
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
      'an error that no completion follows',
      [
        ['message.delta', '半句'],
        ['error', { message: '模型繁忙' }],
      ],
      { status: 'error', text: '半句', error: '回答中断：模型繁忙' },
    ],
    [
      'an error that the service has overcome',
      [
        ['error', {}],
        ['message.delta', '全句'],
        ['run.completed', {}],
      ],
      { status: 'done', text: '全句', error: '' },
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
      'text and a structured response without a final message',
      [
        ['message.delta', '结论'],
        ['run.completed', { structured_response: { a: 1 } }],
      ],
      { blocks: [{ text: '结论' }, { data: { a: 1 } }] },
    ],
    [
      'a structured response that is the text',
      [
        ['message.delta', '{"a":1}'],
        ['run.completed', { structured_response: { a: 1 } }],
      ],
      { blocks: [{ data: { a: 1 } }] },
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
    // The end of the stream must not cause a reconnection or a second sending.
    expect(streams).toHaveLength(1)
  })
})

it('starts the next run after the cancellation, untouched by the stopped stream', async () => {
  let refuseCancel = () => {}
  // Holds the cancellation open until the test rejects it.
  vi.mocked(cancelAgentRun).mockReturnValue(new Promise((_, reject) => (refuseCancel = reject)))
  send('一')
  emit('message.delta', '旧')
  chat.dispatch({ type: 'stop' })
  send('二')
  // One question may wait for the cancellation; a further one is refused.
  expect(send('三')).toBe(false)
  emit('message.delta', '迟到', streams[0])
  close(streams[0])
  await settle()
  expect(streams).toHaveLength(1)
  // A cancellation that fails must release the waiting question too, or the chat would stay
  // blocked.
  refuseCancel()
  await settle()
  expect(streams[1].options!.body).toMatchObject({ message: '二' })
  expect(replies()).toMatchObject([
    { status: 'done', text: '旧' },
    { status: 'streaming', text: '' },
  ])
})

describe('a conflict', () => {
  // Leaves three streams: 0 broke off after event 7 of run r1, 1 was the second question refused
  // with a conflict, and 2 joins r1 again. The second question is queued meanwhile.
  async function queueSecondQuestion() {
    send('一')
    emit('message.delta', '前', streams[0], '7')
    fail()
    send('二')
    await refuse()
  }

  // A history entry for the run that the conflict names, needed where the chat never received that
  // run's id.
  const turn = { id: 't', active_run_id: 'r1', status: 'running', user_message: { content: '一' } }

  it('joins the run of a question whose first response was lost', async () => {
    turns = [turn]
    send('一')
    fail()
    retry()
    await refuse()
    emit('run.completed', { final_message: '答' })
    // The failed question had no run id, so its retry is sent as a new run. After the conflict the
    // history shows the same question, so the reply joins r1 and nothing is sent a third time.
    expect(paths()).toEqual(['stream', 'stream', 'r1/stream'])
    expect(replies()).toMatchObject([{ status: 'done', runId: 'r1' }])
  })

  it.each<[string, string[]]>([
    ['the first question', []],
    ['a question below a read answer', ['零']],
  ])("shows an unseen run's question and answer above %s, which is sent afterwards", async (_, earlier) => {
    turns = [turn]
    for (const text of earlier) {
      send(text)
      emit('run.completed', { final_message: '读过' }, streams.at(-1), '9')
      // `emit` stamps every event with r1, so the earlier reply would pass for the active run
      // without this change.
      chat.dispatch({ type: 'patch', id: replies()[0].id, fields: { runId: 'r0' } })
    }
    send('二')
    await refuse()
    emit('message.delta', '旧')
    // The earlier answer ended at event 9, but that id belongs to another run, so the unseen one
    // has to be read from its start.
    expect(streams.at(-1)!.options!.headers).not.toHaveProperty('Last-Event-ID')
    expect(replies().at(-1)).toMatchObject({ status: 'queued', text: '' })
    // Ends the joined run, which sends the queued question. The next line therefore completes a
    // different stream.
    emit('run.completed', {})
    emit('run.completed', { final_message: '新' })
    expect(streams.at(-1)!.options!.body).toMatchObject({ message: '二' })
    const shown = chat.state.value.messages.map(({ role, text, blocks }) => [
      role === 'user' ? text : blocks.map(block => block.type === 'markdown' && block.text).join(''),
    ])
    // With an earlier question the order is 零, 读过, 一, 旧, 二, 新: the unseen turn lands between what
    // was read and what is waiting.
    expect(shown.flat()).toEqual([...earlier.flatMap(text => [text, '读过']), '一', '旧', '二', '新'])
  })

  it.each(['run.completed', 'run.failed', 'run.cancelled'])(
    'sends the queued question once after %s',
    async name => {
      await queueSecondQuestion()
      // Kept because the closing event makes the new question's stream the newest, and a plain
      // `close()` would end that one.
      const rejoin = streams[2]
      expect(rejoin.options!.headers).toMatchObject({ 'Last-Event-ID': '7' })
      expect(replies()).toMatchObject([{ status: 'streaming' }, { status: 'queued' }])
      emit('message.delta', '后')
      emit(name, {})
      close(rejoin)
      // Everything after the first three streams: one sending, although the joined run both ended
      // and closed.
      expect(streams.slice(3).map(({ options }) => options!.body)).toMatchObject([{ message: '二' }])
      expect(replies()).toMatchObject([{ text: '前后' }, { status: 'streaming' }])
    },
  )

  it('counts a repeated event of the joined run once, and every event without an id of its own', async () => {
    await queueSecondQuestion()
    // Event 7 was already counted before the break, so its repetition adds nothing.
    emit('message.delta', '前', streams[2], '7')
    // In an event stream, an event without an id inherits the last one. Both carry 7 only in that
    // way, so both count: 前 plus 后 twice.
    for (const data of ['后', '后'])
      streams[2].onMessage!({ event: 'message', id: '7', inheritsId: true, data, rawData: data })
    expect(replies()[0].text).toBe('前后后')
  })

  it('counts an event once when a run that is replayed from its start repeats it', async () => {
    turns = [turn]
    send('二')
    await refuse()
    // The second 1 comes after a 2, so comparing with only the latest id would let it through.
    for (const id of ['1', '2', '1', '2', '3']) emit('message.delta', id, streams[1], id)
    expect(replies()[0].text).toBe('123')
  })

  it('shows what came too late for a stopped stream when its run is joined again', async () => {
    send('一')
    emit('message.delta', '前', streams[0], '7')
    chat.dispatch({ type: 'stop' })
    emit('message.delta', '后', streams[0], '8')
    send('二')
    await settle()
    await refuse()
    // The late event 8 was ignored and must not move the position either. Otherwise the joined run
    // would skip it, and 后 would be lost.
    expect(streams[2].options!.headers).toMatchObject({ 'Last-Event-ID': '7' })
    emit('message.delta', '后', streams[2], '8')
    expect(replies()[0].text).toBe('前后')
  })

  it('replays the whole run when a reply is retried after a broken connection', async () => {
    send('一')
    emit('message.delta', '前', streams[0], '7')
    fail()
    retry()
    await refuse()
    // The first reply has a run id by now, so its retry goes to that run instead of sending the
    // question anew.
    expect(paths()).toEqual(['stream', 'r1/retry', 'r1/stream'])
    // A retry rebuilds the answer from nothing, so continuing after event 7 would leave out its
    // beginning.
    expect(streams[2].options!.headers).not.toHaveProperty('Last-Event-ID')
  })

  it('gives up when the run can not be joined', async () => {
    await queueSecondQuestion()
    // Each round breaks the join and refuses the question that is then sent again. The loop has no
    // limit of its own and ends only when the chat gives up.
    while (chat.state.value.loading) {
      fail()
      await refuse()
    }
    // Three pairs of a refused question and a broken join, then a fourth refusal that ends in the
    // error.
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
    // The close after the stop must not send the dropped question, so no fourth stream opens.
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
  // A paused reply allows a new question, but its interrupt cannot be answered while that
  // question's run is going.
  expect(resume('i')).toBe(false)
  emit('run.completed', { final_message: '答' })
  resume('i')
  fail()
  // The first answer used up the interrupt, even though its request failed.
  expect(resume('i')).toBe(false)
  // An interrupt from the history has no reply here to continue, so each one opens its own, which
  // makes four replies in the end.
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
  // Counts only the new reply, as the switch removed the first conversation's messages.
  expect(replies()).toHaveLength(1)
})

describe('what the user has read', () => {
  const read = { text: '读过的答案', blocks: [{ text: '读过的答案' }] }
  const broken = { status: 'error', error: '网络异常' }

  // Each row ends a retry in its own way. The read answer returns in all but the last, where the
  // new answer replaces it; even the partial 新的一 gives way to the old text.
  it.each<[string, () => unknown, object]>([
    ['before its first event', () => fail(), { ...read, ...broken }],
    ['in the middle', () => (emit('message.delta', '新的一'), fail()), { ...read, ...broken }],
    ['without an event', () => close(), { ...read, status: 'error', error: '未生成有效回复，请重试' }],
    ['with a failed run', () => emit('run.failed', {}), { ...read, status: 'error', error: '生成失败' }],
    ['when it is stopped at once', () => chat.dispatch({ type: 'stop' }), { ...read, status: 'done' }],
    ['not once a new answer is there', () => emit('run.completed', { final_message: '新' }), { text: '' }],
  ])('comes back when its retry breaks off: %s', (_, end, expected) => {
    send('问')
    emit('message.delta', read.text)
    emit('run.completed', {})
    retry()
    // The old answer stays visible while the retry has brought nothing yet.
    expect(replies()).toMatchObject([{ ...read, status: 'streaming' }])
    end()
    expect(replies()).toMatchObject([expected])
    expect(retry()).toBe(true)
  })

  it('is untouched when the run of its reply cannot be joined', async () => {
    send('一')
    emit('message.delta', '答')
    close()
    send('二')
    await refuse()
    // The join of r1 fails, which must neither mark the finished first reply as broken nor hold
    // back the second question.
    fail({}, 404)
    expect(replies()[0]).toMatchObject({ status: 'done', text: '答', error: '' })
    expect(streams.at(-1)!.options!.body).toMatchObject({ message: '二' })
  })
})

it('sends a question or an answer again that failed before its first event, and keeps both readable', () => {
  send('问')
  fail()
  retry()
  expect(streams.map(({ options }) => (options!.body as { message: string }).message)).toEqual(['问', '问'])
  emit('interrupt.raised', { interrupt_id: 'i', question: '多久？', options: [{ label: '十天', value: 10 }] })
  const { interrupt } = replies()[0]
  chat.dispatch({ type: 'resume', interrupt: interrupt!, value: 10, isFromHistory: false, stamp: newStamp() })
  fail({ msg: 'No message available' })
  retry()
  // The first two streams carried the question. The next two must carry the same interrupt id and
  // the value 10.
  expect(streams.slice(2).map(({ options }) => options!.body)).toMatchObject(
    Array(2).fill({ interrupt_id: 'i', resume_value: 10 }),
  )
  // The reader sees the option's label 十天, while the request carries its value.
  expect(replies()).toMatchObject([{ answers: [{ question: '多久？', answer: '十天' }] }])
})
