/*
 * Serves the conversations of a workspace: listing and editing them, reading their history, and
 * sending messages whose replies are streamed. A send adds a turn to the conversation and streams
 * its events, and a client that lost the stream can join the run again by the last event it saw.
 * At most one turn of a conversation may run at a time. History leaves out the intermediate events
 * of finished turns, which a separate route delivers per turn.
 */
import { contentTypes, eventKinds } from '../../../src/qvapp-vor-claw/protocol'
import { addTurn, logged, runningTurn, streamReply } from '#backend/records/workspace/replies'
import { continueConversation } from '#backend/records/workspace/artifacts'
import { addConversation, monthlyLimit, once, type LoggedEvent } from '#backend/records/workspace/store'
import { projectWorkspace, requireConversation, workspaceOf } from '#backend/records/workspace/workspace'
import { defineService, refuse } from '#backend/server/service'
import { joinRun, stopRun } from '#backend/server/streams'

const replyCost = 5
/**
 * Content other than text counts as process, meaning the steps on the way to a reply. Events of
 * other kinds, such as done, don't.
 */
const isProcess = ({ event, data }: LoggedEvent) =>
  event === eventKinds.content && data.contentType !== contentTypes.text

export default defineService({
  'POST /vorclaw/app/v2/identity/init': () => undefined,
  'GET /vorclaw/app/v2/context': () => undefined,
  'GET /vorclaw/app/v2/credits/me': call => ({ remaining: projectWorkspace(call).credits, monthlyLimit }),

  'GET /vorclaw/app/v3/conversations': call => {
    const { cursor, titleLike = '', limit } = call.query
    // Conversations that belong to a channel are left out. The cursor is the last activity of the
    // previous page's final item, so the next page takes strictly earlier ones. Sorting works on
    // the filtered copy and leaves the stored order alone.
    const found = projectWorkspace(call)
      .conversations.filter(one => !one.channelType && one.title.includes(titleLike))
      .filter(one => !cursor || one.lastActivityAt < cursor)
      .sort((one, other) => other.lastActivityAt.localeCompare(one.lastActivityAt))
    // Turns are stripped, as the list needs only the heads. With 120 matches and no limit, 50 go
    // out and the 50th supplies the next cursor.
    const items = found.slice(0, Number(limit) || 50).map(({ turns: _, ...item }) => item)
    const hasMore = found.length > items.length
    return { items, hasMore, nextCursor: hasMore ? items.at(-1)!.lastActivityAt : '' }
  },
  'POST /vorclaw/app/v3/conversations': call => {
    const space = projectWorkspace(call)
    const { conversationId } = once(space, call.request, () => addConversation(space, call.body.title ?? ''))
    return { conversationId }
  },
  'POST /vorclaw/app/v3/conversations/:id/continue': call => {
    const space = projectWorkspace(call)
    // Looked up before once is called, so an unknown conversation is refused before a new one can
    // be made.
    const former = requireConversation(call)
    const { conversationId, conversationKind } = once(space, call.request, () =>
      continueConversation(space, former),
    )
    return { conversationId, conversationKind, readOnly: false }
  },
  'PATCH /vorclaw/app/v3/conversations/:id/rename': call => {
    // The conversation is looked up first, then the title is checked. If either refuses, the old
    // title stays.
    requireConversation(call).title = call.body.title || refuse('400', '会话名称不能为空')
  },
  'DELETE /vorclaw/app/v3/conversations/:id': call => {
    const { conversations } = workspaceOf(call)
    // An unknown id is refused while the arguments are worked out. Otherwise indexOf would give -1
    // and splice would remove the last conversation.
    conversations.splice(conversations.indexOf(requireConversation(call)), 1)
  },
  'GET /vorclaw/app/v3/conversations/:id/project': call => {
    requireConversation(call)
    const estate = call.world.estateOf(call.session.estateId)
    return { projectId: estate?.id, projectName: estate?.showName }
  },

  'GET /vorclaw/app/v3/conversations/:id/history': call => {
    const conversation = requireConversation(call)
    const { turns, conversationKind } = conversation
    const end = call.query.beforeId ? turns.findIndex(({ id }) => id === call.query.beforeId) : turns.length
    // Pages run backwards from end, which is exclusive. Of 12 turns the first request gets indexes
    // 7 to 11 and the cursor of turn 7; the next gets 2 to 6, and the last gets 0 and 1 with
    // hasOlder false.
    const start = Math.max(0, end - (Number(call.query.turnLimit) || 5))
    const running = runningTurn(conversation)
    // A running turn is sent whole, process events included, because the client picks up its
    // stream after resumeEventId. Finished turns go without them.
    return {
      events: turns
        .slice(start, end)
        .flatMap(turn => turn.events.filter(event => turn === running || !isProcess(event))),
      hasOlder: start > 0,
      olderCursor: start > 0 ? turns[start].id : '',
      resumeEventId: running?.events.at(-1)!.id ?? '',
      sessionStatus: running ? 'running' : 'idle',
      conversationKind,
      readOnly: conversationKind === 'legacy',
    }
  },
  'GET /vorclaw/app/v3/conversations/:id/turns/:turnId/process': call => {
    const turn = requireConversation(call).turns.find(({ id }) => id === call.params.turnId)
    return { events: (turn ?? refuse('404', '该轮对话不存在')).events.filter(isProcess) }
  },

  'POST /vorclaw/app/v3/chat/stream': call => {
    const { conversationId, requestId, userText, fileIds = [], imageIds = [] } = call.body
    const space = workspaceOf(call)
    const conversation = requireConversation(call, conversationId)
    // A send repeated with the same request id joins the run it started. This has to come before
    // the checks below, or the retry would be refused because its own turn is running, and before
    // the credits are taken, or it would be paid twice. Without a request id nothing matches.
    const repeated = conversation.turns.find(turn => requestId && turn.requestId === requestId)
    if (repeated) return joinRun(repeated.id, call.request)
    if (conversation.conversationKind === 'legacy')
      refuse('READ_ONLY', '历史会话不能继续发送', { status: 409 })
    if (runningTurn(conversation)) refuse('409', 'TaskInProgress: task is already running', { status: 409 })
    if (space.credits <= 0) refuse('INSUFFICIENT_CREDIT', '积分不足', { status: 402 })
    const files = [...fileIds, ...imageIds].map(
      id =>
        space.files.find(file => file.id === id) ?? refuse('FILE_NOT_FOUND', '附件不存在', { status: 404 }),
    )
    // Taken only after every check and attachment lookup has passed, so a refused send costs
    // nothing. A balance of 5 drops to 0 here, and the next send is refused.
    space.credits -= replyCost
    // The request id is stored on the turn so that a repeated send can find it.
    return streamReply(call, space, Object.assign(addTurn(conversation, userText, files), { requestId }))
  },
  'POST /vorclaw/app/v3/chat/stream/resume': call => {
    const { turns } = requireConversation(call, call.body.conversationId)
    const cursor = call.request.headers.get('last-event-id')
    // The last event id alone identifies the turn. No matching turn and a run that can't be joined
    // end in the same refusal.
    const turn = turns.find(({ events }) => events.some(({ id }) => id === cursor))
    return (turn && joinRun(turn.id, call.request)) ?? refuse('404', '没有可恢复的回复', { status: 404 })
  },
  'POST /vorclaw/app/v3/conversations/:id/interrupt': call => {
    const turn = runningTurn(requireConversation(call))
    const done = logged(eventKinds.done)
    // The closing event goes to the stream through stopRun, and into the turn's log only if a run
    // was really stopped. With nothing running the request does nothing.
    if (turn && stopRun(turn.id, done)) turn.events.push(done)
  },
})
