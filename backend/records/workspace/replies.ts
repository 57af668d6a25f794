/** The workspace agent. It answers from the same records as the other agents. */
import { contentTypes, eventKinds } from '../../../src/qvapp-vor-claw/protocol'
import type { Fields, Script } from '#backend/records/agents/conversations'
import { customerScript } from '#backend/records/agents/customerAgent'
import { employeeScript } from '#backend/records/agents/employeeAgent'
import { visibleStaff } from '#backend/records/agents/scopes'
import type { Call } from '#backend/server/service'
import { eventStream, runIsActive } from '#backend/server/streams'
import {
  addFile,
  isoTime,
  nextId,
  type Conversation,
  type LoggedEvent,
  type Turn,
  type Workspace,
  type WorkspaceFile,
} from './store'

export const logged = (event: string, data: LoggedEvent['data'] = {}): LoggedEvent => ({
  id: nextId('evt'),
  event,
  data,
})
/**
 * Works because `streamReply` starts its stream with the turn's id as `run`.
 */
export const runningTurn = ({ turns }: Conversation) => turns.find(turn => runIsActive(turn.id))

function scriptFor(call: Call, question: string): Script {
  const { world, user, session } = call
  // Names of one character are skipped, since they would turn up in many questions by chance.
  const named = world.customers
    .seenBy(user.id, session.estateId)
    .find(({ name }) => name.length > 1 && question.includes(name))
  // A named customer wins even when the question also contains one of these words. With neither a
  // name nor such a word, the customer agent answers without a customer id.
  if (named || !/表现|业绩|复盘|接待/.test(question))
    return customerScript(call, question, { customer_id: named?.vorId })
  // A manager asks about all visible staff, others only about themselves.
  const staff = world.people.manages(user, session.estateId) ? visibleStaff(call) : [user]
  return employeeScript(call, '复盘', { active_scope: { employee_ids: staff.map(({ id }) => id) } })
}

function markdownOf({ text, failure, items = [] }: Script) {
  const table = (columns: unknown[], rows: unknown[][]) =>
    [columns, columns.map(() => '---'), ...rows].map(cells => `| ${cells.join(' | ')} |`).join('\n')
  const tables = items.flatMap(({ type, columns, rows, option }) => {
    // Tables are copied and pie charts become two columns: a slice 'A' of 3 gives the cells 'A'
    // and '3位'. Other items yield an empty list, which `flatMap` drops.
    if (type === 'table') return table(columns, rows)
    const series = option?.series?.[0]
    return series?.type === 'pie'
      ? table(
          [option.title.text, '客户'],
          series.data.map(({ name, value }: Fields) => [name, `${value}位`]),
        )
      : []
  })
  return [text ?? failure, ...tables].join('\n\n')
}

export function addTurn(
  conversation: Conversation,
  text: string,
  files: WorkspaceFile[] = [],
  time = Date.now(),
): Turn {
  const id = nextId('turn')
  // The text must stay the first part: `replyEvents` reads it as the question and takes the rest
  // as attachments.
  const content = [
    { type: contentTypes.text, text },
    ...files.map(file => ({ type: 'file', fileId: file.id, name: file.name })),
  ]
  const turn = {
    id,
    events: [logged(eventKinds.message, { role: 'user', messageId: id, createdAt: isoTime(time), content })],
  }
  conversation.turns.push(turn)
  conversation.lastActivityAt = isoTime(time)
  return turn
}

/** The events of a reply; text comes in one piece. "超时" in a question shows a retry, "失败" a failed reply. */
function* replyEvents(
  call: Call,
  space: Workspace,
  turn: Turn,
  time?: number,
): Generator<[string, LoggedEvent['data']]> {
  const [{ text: question }, ...attachments] = turn.events[0].data.content
  const script = scriptFor(call, question)
  const content = (contentType: string, more: object): [string, object] => [
    eventKinds.content,
    { contentType, messageId: `${turn.id}_reply`, ...more },
  ]

  yield content(contentTypes.reasoning, {
    text: script.reasoning ?? '先确定要看的数据范围，再查询并整理结论。',
  })
  const steps = [
    ...attachments.map((file: { name: string }) => `读取${file.name}`),
    ...(script.steps ?? []).map(({ title }) => title),
  ]
  for (const name of steps) {
    // The shared id ties the result to its call.
    const callId = nextId('call')
    yield content(contentTypes.toolCall, { callId, name, status: 'running' })
    yield content(contentTypes.toolResult, { callId, status: 'completed' })
  }
  // The generator carries on after this event, so the answer still follows.
  if (question.includes('超时'))
    yield [eventKinds.error, { error: { type: 'timeout', retry_status: { type: 'retrying' } } }]
  // Returning here means that no text, file or done event comes after the failure.
  if (question.includes('失败'))
    return yield [
      eventKinds.fatalError,
      { code: 'MODEL_UNAVAILABLE', message: '模型服务暂时不可用，请稍后重试' },
    ]

  const text = markdownOf(script)
  yield content(contentTypes.text, { text })
  if (/报告|导出|周报|日报/.test(question)) {
    const parentId = space.files.find(file => file.isDirectory)?.id
    // 周报 or 日报 in the question becomes the file's name; 报告 and 导出 alone give the default. The day
    // is cut from the ISO time and so is in UTC.
    const name = `${/周报|日报/.exec(question)?.[0] ?? '客户情况报告'}-${isoTime(time).slice(0, 10)}.txt`
    // Only a live reply passes no time, so only its file starts out as preparing. `addFile` may
    // number a name that is taken, which is why the event below uses `file.name`.
    const file = addFile(space, name, {
      text,
      parentId,
      updatedAt: isoTime(time),
      preparing: !time,
    })
    yield [eventKinds.file, { fileId: file.id, filename: file.name, mimeType: 'text/plain', size: file.size }]
  }
  yield [eventKinds.done, {}]
}

/** Adds a turn that was answered in the past. */
export function addAnsweredTurn(
  call: Call,
  space: Workspace,
  conversation: Conversation,
  question: string,
  time: number,
) {
  const turn = addTurn(conversation, question, [], time)
  // `replyEvents` reads just the turn's first event, so appending to the list while it runs
  // doesn't disturb it.
  for (const [event, data] of replyEvents(call, space, turn, time)) turn.events.push(logged(event, data))
}

export const streamReply = (call: Call, space: Workspace, turn: Turn) =>
  eventStream(
    async ({ send, type, wait }) => {
      function emit(event: string, data = {}) {
        turn.events.push(logged(event, data))
        // Sends the logged object itself, so the stream and the history share one event id.
        send(turn.events.at(-1)!)
      }
      // Acceptance is sent but not logged. The question is already in the turn, so it is sent
      // without `emit`, which would log it twice.
      send(logged(eventKinds.accepted))
      send(turn.events[0])
      emit(eventKinds.running)
      for (const [event, data] of replyEvents(call, space, turn)) {
        // Each piece that `type` hands over is logged as its own event, so a live turn can hold
        // more text events than a past one.
        if (data.text) await type(data.text, text => emit(event, { ...data, text }))
        else emit(event, data)
        // The pauses leave time to see a retry (1.5 s) or a running tool (0.4 s) before the next
        // event replaces it.
        if (event === eventKinds.error || data.status === 'running')
          await wait(event === eventKinds.error ? 1500 : 400)
      }
    },
    { run: turn.id, heartbeat: () => ({ event: eventKinds.ready, data: {} }) },
  )
