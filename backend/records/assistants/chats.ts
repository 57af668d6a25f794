/*
 * Keeps the assistant chats of each person and project and writes their turns. The first chatsOf
 * call for an owner fills the kept map with sample chats, which earlierChats builds from newChat
 * and addTurn; later calls return that same array. newChat does not enter its chat in the map, so
 * a caller must put it into the owner's array for it to be listed. Chat ids and answer ids come
 * from one counter, so they never coincide within this state.
 */
import type { AssistantTurn, ChatOptionValue } from '../../../src/api/aiAgentApi'
import { keep } from '#backend/server/kept'
import { dayAt, minute, msOf } from '#backend/world/time'
import { agents } from './agents'
import { answerTo, latestVisits, type Asked } from './answers'

export interface Chat {
  id: string
  userId: string
  estateId: string
  agentId: string
  bizId?: string
  options?: ChatOptionValue[]
  /** Oldest first. */
  turns: AssistantTurn[]
  updated: number
}
type Owner = Pick<Chat, 'userId' | 'estateId'>

const state = keep('assistant-chats', () => ({ byOwner: new Map<string, Chat[]>(), lastId: 560_000 }))

export const newChat = (owner: Owner, agentId: string, bizId?: string): Chat => ({
  ...owner,
  id: String(++state.lastId),
  agentId,
  bizId,
  turns: [],
  updated: Date.now(),
})

/** Stores a question with its answer and returns the answer's id. */
export function addTurn(chat: Chat, question: string, content: string | object, time = Date.now()) {
  const contextId = String(++state.lastId)
  // A text answer is stored twice, as plain context and as an "sse" entry in contextData. An
  // object is stored only as JSON text, so a reader has to parse context to get it back.
  const stored =
    typeof content === 'string'
      ? { context: content, contextData: [{ type: 'sse', data: { content } }] }
      : { context: JSON.stringify(content) }
  chat.turns.push(
    { role: 'user', context: question, lastTime: time },
    { role: 'assistant', ...stored, contextId, up: 0, lastTime: time },
  )
  chat.updated = time
  return contextId
}

function visitSummary(asked: Asked) {
  // Cutting characters 5 to 16 turns "2024-05-06 14:30:00" into "05-06 14:30". The fallback text
  // for the focus starts with "点" because it continues the "关注" before it.
  const details = latestVisits(asked).map(({ customer, visit }) => ({
    visitId: visit.id,
    description: `${customer.name}于 ${visit.startTime.slice(5, 16)} 第 ${visit.ordinal} 次来访，关注${customer.profile.focus || '点尚未了解'}。`,
  }))
  return { summary: `最近有 ${details.length} 组客户来访：`, details }
}

function earlierChats(owner: Owner) {
  const sketches: [agentId: string, daysAgo: number, questions: string[]][] = [
    [
      '6',
      1,
      [
        '最近的来访趋势如何？',
        '写一段邀约复访的话术',
        '看看我的客户意向分布',
        '118㎡ 户型有什么亮点？',
        '总结最近的来访',
        '哪些客户值得优先跟进？',
      ],
    ],
    ['2', 2, ['付款政策有哪些？', '周边有哪些学区配套？']],
    ['1', 3, ['最近有哪些接待录音？']],
    ['3', 6, ['写一条样板间开放的朋友圈文案']],
  ]
  return sketches.map(([agentId, daysAgo, questions]) => {
    const chat = newChat(owner, agentId)
    questions.forEach((question, index) => {
      const asked = { ...owner, question }
      // The squared index widens the gaps: six questions fall 0, 2, 8, 18, 32 and 50 minutes after
      // 09:30. addTurn copies the last of these times to `updated`, replacing the current time
      // that newChat had set.
      const time = msOf(dayAt(-daysAgo, '09:30')) + index * index * 2 * minute
      addTurn(chat, question, question.startsWith('总结') ? visitSummary(asked) : answerTo(asked), time)
    })
    return chat
  })
}

/** A person's chats in a project, the newest first. */
export function chatsOf(owner: Owner) {
  const key = `${owner.userId}:${owner.estateId}`
  if (!state.byOwner.has(key)) state.byOwner.set(key, earlierChats(owner))
  // Sorting on each call is needed because addTurn changes `updated`. It reorders the stored array
  // itself, and the caller gets that array, not a copy.
  return state.byOwner.get(key)!.sort((one, other) => other.updated - one.updated)
}

export const agentOf = (chat: Chat) => agents.find(({ id }) => id === chat.agentId)!
