/*
 * Checks the recording assistant, from text repair and stored messages up to whole chats. The chat
 * tests run the composable in an effect scope against a fake backend and scripted fetch streams.
 * The backend finds thread 't' unless a test overrides that answer, and the test itself writes the
 * events of each run through server.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { effectScope, type EffectScope } from 'vue'
import { useBackend } from '@/qv-base/testing/backend'
import { scriptedStreams, settle } from '../testing/streams'
import { normalizeStreamingMarkdown } from './answerText'
import { audioAgentRequest } from './audioAgentApi'
import { transformMessages } from './audioAnswer'
import { readRoute, recommendedQuestions } from './route'
import { useRecordingAssistant } from './useRecordingAssistant'

// Several rows mark the limits of the repair: '#3栋' is no heading because a digit follows the
// sign, a note between single asterisks is no bullet, and decimals, negative numbers and rules are
// no list items.
it.each([
  ['```markdown\n#标题\n```', '# 标题'],
  ['```md\n还在写', '还在写'],
  ['##1. 房源\n#3栋', '## 1. 房源\n#3栋'],
  ['markdown\n\\- 一\n1\\. 二\n2.三\n-四', '\n- 一\n1. 二\n2. 三\n- 四'],
  ['*注：仅供参考*\n*注：**均价**为预估*', '*注：仅供参考*\n*注：**均价**为预估*'],
  ['*均价：**八百万**\n*首付 *三成', '* 均价：**八百万**\n* 首付 *三成'],
  ['**重点**\n3.5%\n-5℃\n---', '**重点**\n3.5%\n-5℃\n---'],
])('repairs %j', (text, expected) => expect(normalizeStreamingMarkdown(text)).toBe(expected))

// A role outside the known ones, such as 'tool', lands on the question side with chat type 1. In
// the third row the thoughts move ahead of the text; the last row holds its blocks as a JSON
// string.
it.each<[object, number, string[]]>([
  [{ role: 'tool', content: [{ type: 'text', text: '文' }] }, 1, []],
  [{ from: 'system', message: '文' }, 2, ['markdown']],
  [{ type: 'ai', content: [{ text: '文' }, { type: 'Thinking', text: '想' }] }, 2, ['thoughts', 'markdown']],
  [
    { type: 'ai', content: '[{"type":"thinking","text":"想"},{"type":"markdown","data":{"content":"文"}}]' },
    2,
    ['thoughts', 'markdown'],
  ],
])('reads the stored message %j', (stored, chatType, types) => {
  const [entry] = transformMessages([stored])
  expect([entry.chatType, entry.message, entry.contextData.map(({ type }) => type)]).toEqual([
    chatType,
    '文',
    types,
  ])
})

it('offers three distinct questions, the default one first', () => {
  // 甲 repeats the default question and null yields nothing, so 乙 and 丙 take the two free places
  // and 丁 is cut off.
  const items = [{ value: { title: '乙' } }, '甲', null, { data: { value: '丙' } }, { value: '丁' }]
  expect(recommendedQuestions('甲', items)).toEqual(['甲', '乙', '丙'])
})

describe('the chat', () => {
  let backend: ReturnType<typeof useBackend>
  let server: ReturnType<typeof scriptedStreams>
  let scope: EffectScope
  let assistant: ReturnType<typeof useRecordingAssistant>

  beforeEach(() => {
    server = scriptedStreams()
    backend = useBackend({ 'POST /audio-agent/threads/search': { data: [{ id: 't' }] } })
    scope = effectScope()
    assistant = scope.run(() => useRecordingAssistant(readRoute({ bizId: '7', type: '8' })))!
  })
  afterEach(() => {
    scope.stop()
    backend.end()
    vi.unstubAllGlobals()
    vi.restoreAllMocks()
  })

  it('sends the token to no other host', async () => {
    await expect(audioAgentRequest('HTTPS://other.example/threads')).rejects.toThrow()
    expect(backend.requests).toEqual([])
  })

  it('creates no thread when the search fails', async () => {
    backend.answers['POST /audio-agent/threads/search'] = { status: 500 }
    // No conversation was opened before, so handleSend opens one itself. The failed search gives
    // the first toast, the thread id still missing afterwards the second.
    expect(await assistant.handleSend('问')).toBe(false)
    expect(backend.paths()).not.toContain('POST /audio-agent/threads')
    expect(backend.toasts).toEqual(['初始化失败，请稍后重试', '会话未初始化'])
  })

  it.each([
    [403, 0],
    [500, 1],
  ])('reports a server that fails, not one that refuses: %i', async (status, reports) => {
    const faults = vi.spyOn(console, 'error')
    backend.answers['POST /audio-agent/threads/search'] = { status }
    await assistant.handleSend('问')
    expect(faults).toHaveBeenCalledTimes(reports)
  })

  it('stays in its thread when another fails to load', async () => {
    backend.answers['GET /audio-agent/threads/old/state'] = { status: 500 }
    await assistant.initConversation()
    await assistant.selectHistoryThread({ thread_id: 'old' })
    // The failed load must leave thread 't' in place, so this question goes to its stream.
    await assistant.handleSend('问')
    await settle()
    expect(server.streams[0].url).toMatch(/\/audio-agent\/threads\/t\/runs\/stream$/)
    // The query's type '8' was mapped to the number 8, and the run has to carry the number.
    expect(server.streams[0].body.input).toMatchObject({ biz_id: '7', type: 8 })
  })

  it('asks in the new conversation when that is still being created', async () => {
    await assistant.initConversation()
    backend.answers['POST /audio-agent/threads'] = { data: [{ id: 'new' }] }
    // Not awaited, so the question arrives while the thread is still being created. Sent at once,
    // it would go to thread 't' and be aborted when that thread is left.
    const creating = assistant.confirmAddTalk()
    expect(await assistant.handleSend('问')).toBe(true)
    await creating
    await settle()
    expect(server.streams.map(({ url, signal }) => [url.split('/').at(-3), signal.aborted])).toEqual([
      ['new', false],
    ])
    // The last entry is the answer being written; the question is the one before it.
    expect(assistant.thread.count.at(-2)?.message).toBe('问')
  })

  it('says that an answer broke off when an error and no end has come', async () => {
    await assistant.handleSend('问')
    await server.send({ type: 'answer', content: '接待十二组。' }, 'custom')
    await server.send({ message: '模型繁忙' }, 'error')
    // The error's text has joined the answer, yet hasAnswer is now false, so the close adds the
    // note instead of finishing the run.
    await server.close()
    expect(assistant.thread.count.at(-1)!.contextData[0].data.content).toBe(
      '接待十二组。模型繁忙\n\n**抱歉，连接已关闭，请重试**',
    )
  })

  it('builds an answer from its pieces and writes it again in place', async () => {
    await assistant.handleSend('问')
    await server.send({ type: 'thinking', content: '\n想\n\n一想' }, 'custom')
    // The bold marker is cut between two pieces, which only a repair of the joined text gets
    // right.
    for (const content of ['*', '*重点**']) await server.send({ type: 'answer', content }, 'custom')
    await server.close()
    // Entry 0 is the welcome message and entry 1 the question.
    const answer = assistant.thread.count[2]
    expect(answer.contextData.map(({ data }) => data)).toMatchObject([
      { thoughts: ['想\n一想'], status: 'completed' },
      { content: '**重点**' },
    ])
    await assistant.handleSend('再问')
    // This event ends the run without a close and clears isSending, or the next call would be
    // refused.
    await server.send([{ content: '答' }], 'messages/complete')
    // Takes the first answer and the two entries after it off the list: five shrink to two, and
    // the new answer makes three.
    assistant.regenerateLastAnswer(answer)
    await settle()
    expect([assistant.thread.count.length, server.streams[2].body.input.messages[0].content[0].text]).toEqual(
      [3, '问'],
    )
    // The rewrite breaks off before any text, so the three removed entries must come back in
    // order.
    await server.fail()
    expect(assistant.thread.count.map(({ message }) => message).slice(1)).toEqual([
      '问',
      '**重点**',
      '再问',
      '答',
    ])
  })
})
