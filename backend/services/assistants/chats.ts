/*
 * Serves chats with assistants, from opening one to history, votes and streamed answers. Every
 * chat is reached through the list of the current user and estate, so one that belongs to another
 * pair is simply not found. An answer is streamed first and stored with its question at the end;
 * the context id this yields goes out in the last event and is what the vote and suggestion routes
 * look up.
 */
import { agents } from '#backend/records/assistants/agents'
import { answerTo } from '#backend/records/assistants/answers'
import { addTurn, agentOf, chatsOf, newChat, type Chat } from '#backend/records/assistants/chats'
import { type Call, defineService, paged, refuse } from '#backend/server/service'
import { eventStream } from '#backend/server/streams'
import { hour, stamp } from '#backend/world/time'

const ownerOf = ({ user, session }: Call) => ({ userId: user.id, estateId: session.estateId })
/**
 * The id is turned into a string first, so a number in the body still matches.
 */
const requireChat = (call: Call, id: unknown) =>
  chatsOf(ownerOf(call)).find(chat => chat.id === String(id)) ?? refuse('404', '会话不存在')

const chatRecord = (chat: Chat) => ({
  chatId: chat.id,
  agentId: chat.agentId,
  options: chat.options ?? null,
  agent: agentOf(chat),
})

function openChat(call: Call, { reuse }: { reuse: boolean }) {
  const { module, bizId } = call.body
  const agent = agents.find(one => one.module === module) ?? refuse('404', '智能体不存在')
  const chats = chatsOf(ownerOf(call))
  // A chat is reused when both agent and bizId agree; two missing bizIds count as equal. Without
  // reuse this is false and a new chat follows.
  const current = reuse && chats.find(chat => chat.agentId === agent.id && chat.bizId === bizId)
  // The new chat goes to the front, which is why chats[0] below is the one just made.
  if (!current) chats.unshift(newChat(ownerOf(call), agent.id, bizId))
  return chatRecord(current || chats[0])
}

function vote(call: Call, value: number) {
  const turns = chatsOf(ownerOf(call)).flatMap(chat => chat.turns)
  const turn =
    turns.find(({ contextId }) => contextId === call.params.contextId) ?? refuse('404', '回答不存在')
  // The same vote twice takes it back: 1 on 1 gives 0, while -1 on 1 gives -1.
  turn.up = turn.up === value ? 0 : value
}

/**
 * Turns are stored in pairs, the question before its answer, so the second last turn is the latest
 * question. The chat list and the suggestions both rely on this, and the list leaves out chats
 * without turns.
 */
export default defineService({
  'POST /ai-agent/agent/list': () => paged(agents, { size: 100 }),
  'GET /ai-agent/agent/:id': ({ params }) =>
    agents.find(({ id }) => id === params.id) ?? refuse('404', '智能体不存在'),
  'POST /ai-agent/chat/open': call => openChat(call, { reuse: true }),
  'POST /ai-agent/chat/create': call => openChat(call, { reuse: false }),
  'GET /ai-agent/chat/:id': call => chatRecord(requireChat(call, call.params.id)),
  'POST /ai-agent/chat/list': call =>
    chatsOf(ownerOf(call))
      .filter(chat => chat.turns.length && chat.bizId === call.body.bizId)
      .map(chat => ({
        id: chat.id,
        name: chat.turns[0].context,
        lastUserAbstract: chat.turns.at(-2)!.context,
        lastUpdateTime: stamp(chat.updated),
        agent: agentOf(chat),
      })),
  'POST /ai-agent/chat/context/history': call => {
    // The client's lastTime fixes the upper end, so turns added while it pages back do not shift
    // the pages.
    const turns = requireChat(call, call.body.chatId).turns.filter(
      ({ lastTime }) => lastTime <= call.body.lastTime,
    )
    // The filter has made a new array, so reversing it leaves the stored order alone.
    return paged(turns.reverse(), call.body)
  },
  'GET /ai-agent/chat/context/:contextId/up': call => vote(call, 1),
  'GET /ai-agent/chat/context/:contextId/down': call => vote(call, -1),
  'GET /ai-agent/chat/context/:contextId/suggested': call => {
    const chat = chatsOf(ownerOf(call)).find(({ turns }) =>
      turns.some(turn => turn.contextId === call.params.contextId),
    )
    // This is the chat's latest question, whichever of its turns the id named. It is not suggested
    // again.
    const asked = chat?.turns.at(-2)?.context
    return chat
      ? agentOf(chat)
          .recommendQuestions?.filter(question => question !== asked)
          .slice(0, 2)
      : []
  },
  'POST /ai-agent/chat/options': call =>
    void (requireChat(call, call.body.chatId).options = call.body.options),

  /** A question with "断线" breaks off halfway, and one with "超时" is never answered. */
  'POST /chat/sse/stream': call => {
    const { chatId, context, promptId, options } = call.body
    const chat = requireChat(call, chatId)
    // Typed text comes first, then the alias of the chosen prompt. The refusal happens before a
    // stream is opened.
    const question: string =
      context ??
      agentOf(chat).recommendPrompts?.find(prompt => prompt.promptId === promptId)?.alias ??
      refuse('400', '请输入内容')
    const text = answerTo({ ...ownerOf(call), question, bizId: chat.bizId, options })
    return eventStream(async ({ send, type, wait }) => {
      const event = (kind: string, data: object) => send({ data: { type: kind, data } })
      // Goes out ahead of the wait, so even a question that hangs gets a first event.
      send({ data: {} })
      if (question.includes('超时')) await wait(hour)
      event('node_started', { nodeId: 'answer', nodeType: 'llm', title: '生成回答' })
      // Fences arrive in large pieces, as the results of tools do.
      for (const part of text.split(/(```[\s\S]*?```)/)) {
        // The capturing group in the split keeps the fences as parts of their own: text, fence,
        // text gives three parts.
        if (part.startsWith('```')) event('message', { content: part })
        else await type(part, content => event('message', { content }))
        // Leaves after the first part, so no end event is sent and the turn is not stored.
        if (question.includes('断线')) return
      }
      event('node_finished', { nodeId: 'answer', status: 'succeeded' })
      // The turn is stored here, after the whole answer has gone out. The content is itself a JSON
      // string that the client must parse once more.
      event('end', { content: JSON.stringify({ contextId: addTurn(chat, question, text) }) })
    })
  },
})
