import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { setEstateInfoSync } from '@/qv-base/utils/store'
import type { StreamBridgeOptions, StreamError } from '@/utils/agent-stream-bridge-core'
import { resumeDelays } from './chat/replyStream'
import { normalizeClawAttachment } from './clawAttachment'
import { isReply } from './clawMessage'
import { useClawChat, type ClawChat } from './useClawChat'

const streams = vi.hoisted(() => [] as (StreamBridgeOptions & { abort: () => void })[])
vi.mock('@/utils/agent-stream-bridge-core', () => ({
  buildAgentUrl: (path: string) => path,
  connectAgentStream: (options: StreamBridgeOptions) =>
    streams[streams.push({ ...options, abort: vi.fn() }) - 1],
}))

const base = '/vorclaw/app/v3/conversations'
const stream = () => streams.at(-1)!
const emit = (id: string, event: string, data = {}, to = stream()) =>
  to.onMessage!({ id, event, data: JSON.stringify(data), rawData: '' })
const say = (id: string, text: string, to = stream()) =>
  emit(id, 'content', { contentType: 'text', text }, to)
function cut(statusCode: number | '' = '', message = '网络异常，请稍后重试') {
  const error: StreamError = { message, code: 'network', statusCode, raw: null }
  const broken = stream()
  broken.onError!(error)
  broken.onClose!({ reason: 'error', error })
}
const useProject = (id: string) => setEstateInfoSync({ id })

let backend: ReturnType<typeof useBackend>
let chat: ClawChat
const reply = () => chat.messages.filter(isReply).at(-1)!
const keys = () => backend.requests.flatMap(({ header }) => header['Idempotency-Key'] ?? [])

beforeEach(() => {
  vi.useFakeTimers()
  streams.length = 0
  backend = useBackend({ [`POST ${base}`]: { data: { conversationId: 'c1' } } })
  useProject('p1')
  chat = useClawChat()
})
afterEach(() => {
  backend.end()
  vi.useRealTimers()
  vi.restoreAllMocks()
})

describe('a broken stream', () => {
  it.each([1, 2, 3, 4, 5, 6, 7, 8])(
    'ends with the whole answer, once, when cut at random (seed %i)',
    async seed => {
      let state = seed * 7919
      const random = () => (state = (state * 48_271) % 2_147_483_647) / 2_147_483_647
      const pieces = Array.from({ length: 60 }, (_, at) => `片段${at}，`)
      await chat.sendMessage('问题')
      say('0', pieces[0])
      for (let next = 1, cuts = 0; next < pieces.length;) {
        if (cuts < resumeDelays.length && random() < 0.4) {
          cut()
          cuts++
          expect(reply().streaming).toBe(true)
          await vi.runOnlyPendingTimersAsync()
          expect(stream().options!.headers!['Last-Event-ID']).toBe(String(next - 1))
          // A service may repeat what it sent last.
          if (random() < 0.5) say(String(next - 1), pieces[next - 1])
        } else {
          say(String(next), pieces[next++])
          cuts = 0
        }
      }
      emit('end', 'done')
      stream().onClose!({ reason: 'normal-complete', error: null })
      expect(chat.messages.filter(isReply)).toMatchObject([
        { text: pieces.join(''), streaming: false, error: null },
      ])
      expect(streams.filter(({ url }) => !url.endsWith('/resume'))).toHaveLength(1)
      expect(chat.busy).toBe(false)
    },
  )

  it.each([
    [404, 1],
    [401, 1],
    [429, 6],
    [502, 6],
  ])(
    'with status %i leaves the reply running after %i connections, and a refresh completes it',
    async (status, count) => {
      const events = [
        { id: 'u', event: 'message', data: { role: 'user', text: '问题' } },
        { id: 'a', event: 'content', data: { contentType: 'text', text: '一半和另一半' } },
      ]
      await chat.sendMessage('问题')
      say('1', '一半')
      while (chat.streaming) {
        cut(status)
        await vi.runOnlyPendingTimersAsync()
      }
      expect(streams).toHaveLength(count)
      expect(chat).toMatchObject({ running: true, messages: [{}, {}, { text: '一半', error: null }] })
      backend.answers[`GET ${base}/c1/history`] = { code: 500, msg: '服务繁忙' }
      await chat.refreshConversation()
      expect([backend.toasts, reply().text]).toEqual([['服务繁忙'], '一半'])
      backend.answers[`GET ${base}/c1/history`] = { data: { events, sessionStatus: 'IDLE' } }
      await chat.refreshConversation()
      expect(chat).toMatchObject({ running: false, messages: [{ text: '问题' }, { text: '一半和另一半' }] })
    },
  )

  it('at once lets the question be sent again, and the service know it by its id', async () => {
    await chat.sendMessage('问题')
    cut()
    expect(reply()).toMatchObject({ streaming: false, error: '网络异常，请稍后重试' })
    chat.resend(reply())
    say('1', '回答')
    emit('2', 'done')
    expect(chat.messages).toMatchObject([{}, { text: '问题' }, { text: '回答', error: null }])
    expect(streams[1].options!.body).toEqual(streams[0].options!.body)
    chat.resend(reply())
    expect(streams).toHaveLength(2)
  })

  it('for a reply that another window has asked for can be stopped, and the question is not lost', async () => {
    await chat.sendMessage('问题')
    cut(409, 'TaskInProgress: task is already running')
    expect(chat).toMatchObject({ running: true, streaming: false })
    await chat.stopStreaming()
    expect(backend.paths()).toContain(`POST ${base}/c1/interrupt`)
    backend.answers[`GET ${base}/c1/history`] = { data: { events: [] } }
    await chat.refreshConversation()
    expect(chat.inputText).toBe('问题')
  })

  it("is not resumed from the previous reply's cursor", async () => {
    chat.lastEventId = 'old'
    await chat.sendMessage('问题')
    emit('1', 'accepted')
    stream().onClose!({ reason: 'normal-complete', error: null })
    expect(reply()).toMatchObject({ streaming: false, error: '流连接意外结束，请重试' })
  })

  it('of a reopened conversation may repeat what its history holds', async () => {
    const events = [
      { id: '1', event: 'message', data: { role: 'user', text: '问题' } },
      { id: '2', event: 'content', data: { contentType: 'text', text: '甲乙' } },
    ]
    backend.answers[`GET ${base}/c9/history`] = {
      data: { events, sessionStatus: 'RUNNING', resumeEventId: '2' },
    }
    await chat.openConversation('c9')
    for (const { id, event, data } of events) emit(id, event, data)
    say('3', '丙丁')
    expect(chat.messages).toMatchObject([{ text: '问题' }, { text: '甲乙丙丁' }])
  })

  it('leaves a reopened conversation running when it cannot be joined', async () => {
    const events = [{ id: 'u', event: 'message', data: { role: 'user', text: '问题' } }]
    backend.answers[`GET ${base}/c9/history`] = {
      data: { events, sessionStatus: 'RUNNING', resumeEventId: 'u' },
    }
    await chat.openConversation('c9')
    expect(reply().streaming).toBe(true)
    cut(404)
    expect(chat).toMatchObject({ streaming: false, running: true, messages: [{ role: 'user' }] })
  })
})

it('shows a question once when the service reports it back', async () => {
  await chat.sendMessage('问题')
  emit('1', 'message', { role: 'user', messageId: 't1', text: '问题' })
  say('2', '回答')
  expect(chat.messages).toMatchObject([
    { role: 'divider' },
    { role: 'user', messageId: 't1', text: '问题' },
    { role: 'assistant', turnId: 't1', text: '回答' },
  ])
})

it('stops although the interrupt fails, and ignores what the old stream still sends', async () => {
  backend.answers[`POST ${base}/c1/interrupt`] = new Error('offline')
  await chat.sendMessage('一')
  const old = stream()
  await chat.stopStreaming()
  expect(reply().streaming).toBe(false)
  await chat.sendMessage('二')
  say('late', '迟到', old)
  old.onClose!({ reason: 'manual-stop', error: null })
  expect(reply()).toMatchObject({ text: '', streaming: true })
})

it('takes a failed first message back and retries with the same key and title', async () => {
  backend.answers[`POST ${base}`] = { code: 500 }
  expect(await Promise.all([chat.sendMessage('第一次'), chat.sendMessage('连点')])).toEqual([false, false])
  expect(chat).toMatchObject({ messages: [], chatStarted: false })
  expect(backend.toasts).toEqual(['创建会话失败，请重试'])
  await chat.sendMessage('第二次')
  expect(backend.requests.map(({ data }) => data.title)).toEqual(['第一次', '第一次'])
  expect(new Set(keys()).size).toBe(1)
})

it('reports no fault when the user switches the project while a conversation is being created', async () => {
  const faults = vi.spyOn(console, 'error')
  backend.answers[`POST ${base}`] = () => {
    useProject('p2')
    return { data: { conversationId: 'c1' } }
  }
  expect(await chat.sendMessage('一')).toBe(false)
  expect(await chat.sendMessage('一')).toBe(false)
  expect(faults.mock.calls).toEqual([])
})

it('creates the conversation in the new project when the first try there has failed', async () => {
  backend.answers[`POST ${base}`] = { code: 500 }
  await chat.sendMessage('一')
  useProject('p2')
  expect(await chat.sendMessage('一')).toBe(false)
  backend.answers[`POST ${base}`] = { data: { conversationId: 'c1' } }
  expect(await chat.sendMessage('一')).toBe(true)
  expect(backend.requests.map(({ data }) => data.projectId)).toEqual(['p1', 'p2'])
})

it('continues a read-only conversation, with a new key after a project switch', async () => {
  backend.answers[`GET ${base}/old/history`] = { data: { events: null, readOnly: true } }
  await chat.openConversation('old')
  await chat.sendMessage('一')
  await chat.sendMessage('一')
  useProject('p2')
  backend.answers[`POST ${base}/old/continue`] = {
    data: { conversationId: 'new', conversationKind: 'workspace', readOnly: false },
  }
  expect(await chat.sendMessage('一')).toBe(true)
  expect(keys().map(key => key === keys()[0])).toEqual([true, true, false])
  expect(stream().options!.body).toMatchObject({ conversationId: 'new' })
})

it('refuses an older page whose cursor does not move', async () => {
  backend.answers[`GET ${base}/c9/history`] = { data: { events: [], hasOlder: true, olderCursor: 't5' } }
  await chat.openConversation('c9')
  await chat.loadOlder()
  expect(backend.toasts).toEqual(['历史轮次分页游标未推进'])
})

it.each([
  ['commits', true, undefined, 'c2', '提前到达'],
  ['is cancelled', true, false, 'c1', '旧回答'],
  ['never opens', false, undefined, 'c1', '旧回答'],
])('a replacement that %s', async (_, opens, commit, conversationId, text) => {
  await chat.sendMessage('旧问题')
  say('1', '旧回答')
  backend.answers[`POST ${base}`] = { data: { conversationId: 'c2' } }
  const sent = chat.sendMessage('新问题', { replaceCurrentSession: true, beforeReplaceCommit: () => commit })
  await vi.advanceTimersByTimeAsync(0)
  if (opens) say('1', '提前到达')
  expect(reply().text).toBe('旧回答')
  await vi.advanceTimersByTimeAsync(10_000)
  expect([await sent, chat.conversationId, reply().text]).toEqual([
    conversationId === 'c2',
    conversationId,
    text,
  ])
})

const files = (count: number, extension: string) =>
  Array.from({ length: count }, (_, at) => ({ id: extension + at, name: `a.${extension}` }))
it.each([
  [files(6, 'png'), '每次最多发送 5 张图片'],
  [files(6, 'pdf'), '每次最多发送 5 个文件'],
  [
    [...files(4, 'png'), ...files(4, 'pdf'), { docId: 1 }, { docId: 2 }, { docId: 3 }],
    '每次最多发送 10 个附件',
  ],
  [[{ docId: 1.5 }], '知识库附件缺少有效的 docId，请重新选择'],
  [['/local/a.pdf'], '附件未上传到文件中心'],
])('refuses attachments %#', async (inputs, toast) => {
  await chat.sendMessage('问题', { attachments: inputs.map(input => normalizeClawAttachment(input)!) })
  expect([backend.toasts, backend.requests]).toEqual([[toast], []])
})
