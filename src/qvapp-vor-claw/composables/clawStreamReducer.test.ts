import { expect, it } from 'vitest'
import { normalizeClawAttachment } from './clawAttachment'
import { normalizeClawError } from './clawError'
import type { ClawMessage } from './clawMessage'
import { buildMessageText, parseClawMessageText } from './clawMessageText'
import { createClawStreamReducer } from './clawStreamReducer'
import { uploadFailureText } from './clawUpload'

type Scripted = [event: string, data?: unknown, id?: string]
const content = (contentType: string, more: object, id?: string): Scripted => [
  'content',
  { contentType, ...more },
  id,
]
const text = (text: string, id?: string) => content('text', { text }, id)
const thought = (text: string) => content('reasoning', { text })
const retrying: Scripted = ['error', { error: { retry_status: { type: 'ReTrying' } } }]

function replay(script: Scripted[], status?: string) {
  const messages: ClawMessage[] = []
  const reducer = createClawStreamReducer({ messages, conversationStatus: { value: 'idle' } })
  for (const [event, data, id] of script) reducer.applyEvent({ event, data, id })
  if (status) reducer.finalizeReplay(status)
  return messages
}

it.each<[string, Scripted[], object]>([
  [
    'applies an id once, and every event without one',
    [text('a', '1'), text('a', '1'), text('b'), text('b')],
    { text: 'abb' },
  ],
  [
    'ignores unknown forms',
    [text('a'), ['content', 'not json'], content('video', { text: 'x' }), ['other', {}]],
    { text: 'a' },
  ],
  [
    'joins reasoning and completes a tool step',
    [
      thought('一'),
      thought('二'),
      content('tool_call', { callId: 'c', status: 'running' }),
      content('tool_result', { callId: 'c' }),
      thought('三'),
    ],
    { processItems: [{ text: '一二' }, { toolCall: { status: 'completed' } }, { text: '三' }] },
  ],
  [
    'lets a snapshot replace the text and keep the files',
    [
      text('草稿'),
      ['file', { fileId: 'f' }],
      ['file', { fileId: 'f' }],
      ['message', { role: 'assistant', text: '定稿', content: [{ id: 'f' }, { id: 'g', available: false }] }],
    ],
    {
      text: '定稿',
      files: [{ artifactSource: 'qoder' }, { artifactSource: 'file-center', available: false }],
    },
  ],
  [
    'keeps the streamed text when a snapshot has none',
    [text('正文'), ['message', { role: 'assistant', text: null, content: [{ id: 'f' }, null] }]],
    { text: '正文', files: [{ id: 'f' }] },
  ],
  ['shows the retry notice', [retrying], { error: '服务暂时异常，正在自动重试，请稍候', streaming: true }],
  ['clears the retry notice', [retrying, text('a'), ['done']], { error: null, streaming: false }],
  [
    'keeps the text of a failed reply',
    [text('a'), ['fatal_error', { message: '出错了' }]],
    { text: 'a', error: '出错了', phase: 'done' },
  ],
])('%s', (_, script, reply) => expect(replay(script)).toMatchObject([reply]))

it("ends a running replay with a streaming reply, and hides the service's notes", () => {
  const items = ['你好', ' <system>x</system>', null].map(text => ({ type: 'text', text }))
  expect(
    replay([text('旧'), ['message', { role: 'USER', messageId: 't', content: items }]], 'running'),
  ).toMatchObject([{ streaming: false }, { text: '你好' }, { text: '', streaming: true, turnId: 't' }])
})

it('reads back the message text that it wrote, whatever the names hold', () => {
  const files = [
    { id: '1', name: '【终】稿\\.pdf' },
    { documentId: 12, name: '楼书' },
  ].map(file => normalizeClawAttachment(file)!)
  const skills = [{ name: '甲、】乙' }, { name: '丙' }]
  const parsed = parseClawMessageText(buildMessageText('第一段\n\n第二段', files, skills), [
    ...files,
    { id: '3', name: '多余' },
  ])
  expect(parsed).toMatchObject({ text: '第一段\n\n第二段', skills, unplacedFiles: [{ id: '3' }] })
  expect(parsed.files.map(({ id }) => id)).toEqual(['1', 'knowledge-12', '3'])
})

it.each([
  '你好\n\n再见',
  '看【附件：】这个',
  '看【附件：没有结尾',
  '问\n\n请使用以下技能完成任务：【技能名或别名为：甲】,【技能名或别名为：乙】。',
])('shows %j unchanged', raw =>
  expect(parseClawMessageText(raw)).toMatchObject({ text: raw, skills: [], files: [] }),
)

it.each([
  [{ code: 'qoder_down' }, '发送失败，请稍后重试'],
  [{ data: { code: 'FILE_QODER_TOO_LARGE' } }, '文件暂时无法发送，请稍后重试'],
  [{ message: 'TaskInProgress now' }, '当前会话正在生成回复，请稍后再试，或先停止当前任务后再发送。'],
  ['TaskInProgress now', '当前会话正在生成回复，请稍后再试，或先停止当前任务后再发送。'],
  [new TypeError('x is null'), '发送失败，请稍后重试'],
  [undefined, '网络异常，请重试'],
])('words the failure %j', (failure, shown) => expect(normalizeClawError(failure)).toBe(shown))

it.each([
  [{ code: 'file_too_large_for_chat' }, '聊天附件不能超过 20 MB'],
  [{ code: 'FILE_QODER_BUSY' }, '文件暂时无法发送，请稍后重试'],
  [{ msg: 'socket hang up' }, '附件上传失败'],
  [{ data: { msg: '空间已冻结' } }, '空间已冻结'],
])('words the upload failure %j', (failure, shown) => expect(uploadFailureText(failure)).toBe(shown))
