/*
 * Drives the assistant chat with a fake backend and scripted answer streams, and checks the
 * entries, the toasts and the requests. open starts a chat in the test's effect scope, say and
 * finish write events of the running answer, and sent lists what was posted to a path. Tests
 * override single backend answers, and those about timing hold a response back and release it by
 * hand.
 */
import { afterEach, beforeEach, expect, it, onTestFinished, vi } from 'vitest'
import { effectScope, type EffectScope } from 'vue'
import { storage } from '@/platform/storage'
import { useBackend } from '@/qv-base/testing/backend'
import { setEstateInfoSync, setLoginInfoSync } from '@/qv-base/utils/store'
import { recordToOpen, writeLaunchRecord, type AiAgentStore } from './chat/launch'
import { multiAgent, singleAgent } from './chat/variants'
import { scriptedStreams, settle } from './testing/streams'
import { useAssistantChat } from './useAssistantChat'
import { longestSilence } from '@/utils/sse'

const promptOptions = ['tone', 'points'].map(variable => ({ variable, label: variable }))
/**
 * Gives the ids '1' to '6'. Only '6' is in the group 单, so choosing that group must send promptId
 * '6'.
 */
const recommendPrompts = [...'12345', '6'].map(id => ({
  promptId: id,
  alias: `问${id}`,
  context: `指令${id}`,
  group: id === '6' ? '单' : '多',
}))
const agent = { id: 'a', module: 'common', name: '助理', promptOptions, recommendPrompts }

let backend: ReturnType<typeof useBackend>
let server: ReturnType<typeof scriptedStreams>
let scope: EffectScope

beforeEach(() => {
  scope = effectScope()
  server = scriptedStreams()
  backend = useBackend({
    'POST /ai-agent/chat/open': { data: { chatId: 'c', agentId: 'a' } },
    'POST /ai-agent/chat/create': { data: { chatId: 'new', agentId: 'a' } },
    'GET /ai-agent/chat/c': { data: { chatId: 'c', agentId: 'a', options: null, agent } },
    'GET /ai-agent/agent/a': { data: agent },
  })
})
afterEach(() => {
  scope.stop()
  backend.end()
  vi.unstubAllGlobals()
  // The silent-stream test leaves its fake timers on, and the next test's settle would hang on
  // them.
  vi.useRealTimers()
})

async function open(record: AiAgentStore = { module: 'common' }, variant = singleAgent) {
  const chat = scope.run(() => useAssistantChat(variant))!
  await chat.start(record)
  // start resolves even while the chat details are still pending; this lets those that are ready
  // arrive.
  await settle()
  return chat
}
/**
 * The kind of event is in the payload's type, while the event name stays at the default 'message'.
 */
const say = (content: string) => server.send({ type: 'message', data: { content } })
const finish = () => server.send({ type: 'end', data: { content: '{"contextId":"x"}' } })
const sent = (path: string) =>
  backend.requests.filter(request => request.path.includes(path)).map(({ data }) => data)

// Each last element lists the bodies expected at chat/open. The third record has only a chatId and
// is opened anew without it; the fourth has an agentId too and posts nothing.
it.each([
  [{ module: 'customer' }, singleAgent, [{ module: 'customer', scene: 'list' }]],
  [
    { module: 'agent_ai_portrait_assistant', bizId: '1' },
    singleAgent,
    [{ module: 'agent_ai_portrait_assistant', bizId: '1', scene: 'detail' }],
  ],
  [{ module: 'resource', chatId: 'c' }, multiAgent, [{ module: 'resource' }]],
  [{ module: 'resource', chatId: 'c', agentId: 'a' }, singleAgent, []],
])('opens %j', async (record, variant, bodies) => {
  await open(record, variant)
  expect(sent('chat/open')).toEqual(bodies)
})

// Without any text the reason becomes the whole answer and is marked as a notice; after some text
// it is appended in bold. In each case the next question must be accepted, so no ending may leave
// the chat in its sending state.
it.each([
  ['', 'close', '抱歉，连接已关闭，请重试', true],
  ['一半', 'close', '一半\n\n**抱歉，连接已关闭，请重试**', undefined],
  ['一半', 'fail', '一半\n\n**很抱歉，连接出现异常，请稍后重试。**', undefined],
] as const)('ends %j at a %s and takes the next question', async (text, ending, shown, isNotice) => {
  const chat = await open()
  chat.newChatSSE({ context: '问' })
  if (text) await say(text)
  await server[ending]()
  const answer = chat.count.at(-1)!
  expect([answer.contextData[0].data.content, answer.isNotice]).toEqual([shown, isNotice])
  expect(chat.newChatSSE({ context: '再问' })).toBe(true)
})

it.each([
  [['一', '半'], '一半\n\n**抱歉，连接已关闭，请重试**'],
  [['全', '文', null, '多余'], '全文'],
])('reads the pieces %j that arrive together with the close', async (pieces, shown) => {
  const chat = await open()
  chat.newChatSSE({ context: '问' })
  // The null piece becomes the end event, so '多余' comes after the end and must not show. All
  // pieces go out in one write with the close, which would expose text lost because the connection
  // ended right behind it.
  await server.close(...pieces.map(content => ({ type: content ? 'message' : 'end', data: { content } })))
  expect([chat.count.at(-1)!.contextData[0].data.content, chat.sending]).toEqual([shown, false])
})

it('gives up on a silent stream', async () => {
  const chat = await open()
  // Only after open, whose settle needs a real timer to fire.
  vi.useFakeTimers()
  chat.newChatSSE({ context: '问' })
  await vi.advanceTimersByTimeAsync(longestSilence)
  expect([chat.count.at(-1)!.context, chat.sending]).toEqual(['响应超时，请重试', false])
})

it.each([
  [singleAgent, '正在生成内容，请稍后'],
  [multiAgent, '发送太过频繁，请稍后'],
])('regenerates with the same body and refuses questions meanwhile, case %#', async (variant, refusal) => {
  const chat = await open(undefined, variant)
  chat.showq('单')
  await say('旧')
  await finish()
  chat.chatRefreshApi()
  // Asked while the rewrite is running, so it must be refused and open no stream of its own.
  expect(chat.newChatSSE({ context: '问' })).toBe(false)
  await say('新')
  // One body for the first answer and one for its rewrite; a stream for the refused question would
  // make a third.
  expect(server.streams.map(({ body }) => body)).toEqual(Array(2).fill({ chatId: 'c', promptId: '6' }))
  // The first entry is left out. An entry without a content block is read by its message, and '旧'
  // must have given way to '新'.
  expect(chat.count.slice(1).map(item => item.contextData[0]?.data.content ?? item.message)).toEqual([
    '问6',
    '新',
  ])
  expect(backend.toasts).toEqual([refusal])
})

it.each([
  ['at once', ''],
  ['halfway', '新'],
])('keeps the old answer when writing it again breaks off %s', async (_, text) => {
  const chat = await open()
  chat.newChatSSE({ context: '问' })
  await say('旧')
  await finish()
  chat.chatRefreshApi()
  if (text) await say(text)
  await server.fail()
  // Whether or not the rewrite had begun to show text, '新' is dropped and '旧' returns unmarked.
  // The reason for the break therefore appears only as a toast.
  expect(chat.count.slice(1).map(item => item.contextData[0]?.data.content ?? item.message)).toEqual([
    '问',
    '旧',
  ])
  expect([backend.toasts, chat.count.at(-1)!.showJiaohu]).toEqual([
    ['很抱歉，连接出现异常，请稍后重试。'],
    true,
  ])
})

it('stops the old answer when a new conversation starts', async () => {
  const chat = await open()
  chat.newChatSSE({ context: '问' })
  await say('一半')
  await chat.addTalk()
  chat.newChatSSE({ context: '新问' })
  await settle()
  // Leaving the conversation has to abort the request of the half-written answer, and the next
  // question has to carry the new chat id.
  expect(server.streams.map(({ body, signal }) => [body.chatId, signal.aborted])).toEqual([
    ['c', true],
    ['new', false],
  ])
})

it('takes no question to the old conversation while a new one is being created', async () => {
  const chat = await open()
  // Not awaited, so the question below falls between the create request and its answer.
  const switching = chat.addTalk()
  expect(chat.newChatSSE({ context: '问' })).toBe(false)
  await switching
  // The first toast belongs to the refused question, the second to the completed switch; only then
  // is a question accepted.
  expect([chat.newChatSSE({ context: '问' }), backend.toasts]).toEqual([
    true,
    ['发送太过频繁，请稍后', '已切换至新会话'],
  ])
})

it('keeps option choices apart and sends only the filled ones', async () => {
  const chat = await open()
  chat.confirmArticle({ promptIndex: 1, variable: 'points', values: [{ name: '', value: '湖景' }] })
  chat.confirmArticle({ promptIndex: 0, variable: 'tone', values: [{ name: '', value: '亲切' }] })
  await settle()
  const points = { option: 'points', values: ['湖景'] }
  // points was chosen first but is saved second, as the list follows promptOptions and not the
  // order of the choices. tone is left out of the first save instead of being sent empty.
  expect(sent('chat/options').map(({ options }) => options)).toEqual([
    [points],
    [{ option: 'tone', values: ['亲切'] }, points],
  ])
})

it('keeps options chosen one right after the other, also when the chat is opened again at once', async () => {
  const arrivals: (() => void)[] = []
  let options: object[] = []
  // Each save is held until the test releases it, and only then does the stored options list
  // change.
  backend.answers['POST /ai-agent/chat/options'] = ({ data }) =>
    new Promise(done => arrivals.push(() => ((options = data.options), done({}))))
  backend.answers['GET /ai-agent/chat/c'] = () => ({ data: { chatId: 'c', agentId: 'a', options, agent } })
  const chat = await open()
  chat.confirmArticle({ promptIndex: 0, variable: 'tone', values: [{ name: '', value: '亲切' }] })
  chat.confirmArticle({ promptIndex: 1, variable: 'points', values: [{ name: '', value: '湖景' }] })
  const both = [
    { option: 'tone', values: ['亲切'] },
    { option: 'points', values: ['湖景'] },
  ]
  // No save has been answered yet and the backend still returns an empty list, so both choices
  // must come from what the client remembers.
  expect((await open()).chatOptions).toEqual(both)
  // The newest request arrives first.
  for (let saves = 0; saves < 2; saves++) {
    // A save that waits for the one before it is sent only after that one is released, so each
    // round needs time for it. Had both gone out together, pop would release the newer first and
    // the older would overwrite it with tone alone.
    await settle()
    arrivals.pop()?.()
  }
  await settle()
  expect(options).toEqual(both)
})

it('keeps a choice that could not be saved when the chat is opened again', async () => {
  backend.answers['POST /ai-agent/chat/options'] = { code: '500' }
  // The unsaved choice outlives the chat instance, as the second open shows. A chat id of its own
  // keeps it out of the tests that use 'c'.
  backend.answers['POST /ai-agent/chat/open'] = { data: { chatId: 'refused', agentId: 'a' } }
  backend.answers['GET /ai-agent/chat/refused'] = { data: { chatId: 'refused', agentId: 'a', agent } }
  const chat = await open()
  chat.confirmArticle({ promptIndex: 0, variable: 'tone', values: [{ name: '', value: '亲切' }] })
  await settle()
  expect((await open()).chatOptions[0]).toEqual({ option: 'tone', values: ['亲切'] })
})

it('keeps an option chosen before the chat details arrive, and the stored ones', async () => {
  let answer = () => {}
  // Holds the details back until answer is called, so the choice is made before the stored options
  // are known.
  const details = new Promise<void>(resolve => (answer = resolve))
  const points = { option: 'points', values: ['湖景'] }
  const stored = { chatId: 'c', options: [{ option: 'tone', values: ['正式'] }, points], agent }
  backend.answers['GET /ai-agent/chat/c'] = () => details.then(() => ({ data: stored }))
  const chat = await open()
  chat.confirmArticle({ promptIndex: 0, variable: 'tone', values: [{ name: '', value: '亲切' }] })
  answer()
  await settle()
  const options = [{ option: 'tone', values: ['亲切'] }, points]
  expect(chat.chatOptions).toEqual(options)
  // One save, sent after the merge: the new tone replaces 正式 and the stored points survive. A save
  // sent before the details came would have held tone alone.
  expect(sent('chat/options')).toEqual([{ chatId: 'c', options }])
})

it('pages the history with one picture lookup a page, and rates the answer, not its question', async () => {
  const picture = { type: 'markdown', data: { content: '![](hlv_file://5)', hlv_pictures: ['5'] } }
  const turn = (role: string, lastTime: number) => ({
    role,
    lastTime,
    context: role,
    contextId: 'x',
    up: 1,
    contextData: [structuredClone(picture)],
  })
  backend.answers['POST /file/query'] = { data: [{ id: '5', url: 'u' }] }
  backend.answers['POST /ai-agent/chat/context/history'] = ({ data: { page } }) => ({
    data: {
      totalPages: 2,
      content:
        page === 1
          ? [null, turn('ai', 600_002), turn('ai', 300_001), turn('user', 300_001)]
          : [turn('ai', 1)],
    },
  })
  const chat = await open()
  // One pull more than there are pages; it must cause no further picture lookup.
  for (let pull = 0; pull < 3; pull++) await chat.showOlder()
  await settle()
  const { historyCount } = chat.history
  // On screen the oldest turn comes first, with the times 1, 300001, 300001 and 600002. The gaps
  // are 300000, 0 and 300001, and only the last shows its time, so a gap must exceed 300000.
  expect(historyCount.map(({ showsTime }) => Boolean(showsTime))).toEqual([false, false, false, true])
  // Three turns of the first page use picture '5', yet each page asks for it once.
  expect([sent('file/query'), historyCount[3].contextData[0].data.content]).toEqual([
    [['5'], ['5']],
    '![](u)',
  ])
  // All turns share the contextId 'x' and come with up set to 1. Rating this answer 1 again
  // withdraws its rating to 0, while the question at index 1 with the same id still has none.
  await chat.chatUpReq(historyCount[2], 1)
  expect(historyCount.map(({ feedback }) => feedback)).toEqual([1, undefined, 0, 1])
})

it.each([true, false])(
  'starts a new conversation with the assistant on the screen (loaded: %s)',
  async isLoaded => {
    const answer = { data: { ...agent, module: 'redBook' } }
    // The details lack the agent, so its module has to come from the separate agent request.
    backend.answers['GET /ai-agent/chat/c'] = { data: { chatId: 'c', agentId: 'a' } }
    let respond = () => {}
    backend.answers['GET /ai-agent/agent/a'] = isLoaded
      ? answer
      : () => new Promise(resolve => (respond = () => resolve(answer)))
    const chat = await open({ module: 'common', chatId: 'c', agentId: 'a' })
    const switching = chat.addTalk()
    // respond releases the newest agent request. It is called again after settle in case another
    // request has gone out by then; when the answer is given directly it does nothing.
    respond()
    await settle()
    respond()
    await switching
    // The module is that of the loaded agent, not the 'common' the chat was opened with.
    expect(sent('chat/create')).toEqual([{ module: 'redBook' }])
  },
)

// A named module that differs from the stored record opens bare, without its bizId, while a
// matching name gives the record in full. With no name the stored record is used, or 'common' if
// nothing is stored.
it.each([
  [
    'the module that the link names',
    'redBook',
    { module: 'common', bizId: '1', use: true },
    { module: 'redBook' },
  ],
  [
    'a fresh choice in full',
    'customer',
    { module: 'customer', bizId: '1' },
    { module: 'customer', bizId: '1' },
  ],
  ['the last one without a name', '', { module: 'resource', use: true }, { module: 'resource', use: true }],
  ['the general one at first', '', undefined, { module: 'common' }],
])('opens %s', (_, named, stored, record) => {
  writeLaunchRecord(stored as AiAgentStore)
  expect(recordToOpen(named)).toEqual(record)
})

it('opens no conversation of another account or project', () => {
  const launched = { module: 'customer', bizId: '1', chatId: 'c', agentId: 'a', use: true }
  const enter = (id: string) => setEstateInfoSync({ id })
  // Runs even if an assertion fails, so the login and estate stored here don't reach later tests.
  onTestFinished(storage.clear)
  setLoginInfoSync({ userinfo: { id: '9', name: '许诺', phone: '138' }, tenant: { id: '10', name: '云栖' } })
  enter('1')
  writeLaunchRecord(launched)
  expect(recordToOpen('customer')).toEqual(launched)
  // Only the estate changes. The stored record belongs to estate '1', so the same name now opens
  // without its bizId, chatId and agentId.
  enter('2')
  expect(recordToOpen('customer')).toEqual({ module: 'customer' })
})
