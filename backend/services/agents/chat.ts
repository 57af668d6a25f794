/** A question that contains "超时" fails on its first run, and one with "中断" breaks off. Both can be tried again. */
import { agentIds, conflictCode } from '../../../src/qvapp-new-agent/protocol'
import {
  activeTurn,
  addTurn,
  cancelRun,
  contentOf,
  conversations,
  currentRunId,
  startRun,
  turnRecord,
  type Conversation,
  type Fields,
  type Script,
} from '#backend/records/agents/conversations'
import { customerScript } from '#backend/records/agents/customerAgent'
import { employeeScript } from '#backend/records/agents/employeeAgent'
import { allowedScopes } from '#backend/records/agents/scopes'
import { type Call, defineService, refuse } from '#backend/server/service'
import { joinRun } from '#backend/server/streams'
import { dayAt } from '#backend/world/time'

/**
 * Each function builds the script of a run from the question and its context. The optional answer
 * is what the user replied to an interrupt, as the resume route passes it.
 */
const agents: Record<string, (call: Call, question: string, context: Fields, answer?: string) => Script> = {
  [agentIds.employee]: employeeScript,
  [agentIds.customer]: customerScript,
}
const timeout: Script = {
  steps: [{ title: '查询业绩数据', tool: '业绩查询', input: '近30天', result: '' }],
  failure: '数据查询超时，请稍后重试',
}

/** Consultants have already talked to the employee assistant about their own work. */
function addEarlierTurns(call: Call, conversation: Conversation) {
  const { user, session } = call
  // Both must hold: the id has the prefix with this user's own id, and the user is a consultant in
  // the session's estate. Other conversations start empty.
  if (!conversation.id.startsWith(`na_eg_${user.id}_`) || user.roles[session.estateId] !== 'consultant')
    return
  const context = { active_scope: { employee_ids: [user.id] } }
  const questions = ['我最近的表现怎么样？', '哪些客户有跟进风险？', '帮我制定下周的行动计划。']
  // The three replies are built once and then reused by all fourteen turns.
  const replies = questions.map(question => contentOf(employeeScript(call, question, context, '一周')))
  // Turns are added oldest first, with day offsets from -14 to -1. The questions rotate, so turn
  // 13 takes question 13 % 3 = 1.
  for (let at = 0; at < 14; at++)
    addTurn(conversation, questions[at % 3], context, {
      time: dayAt(at - 14, '18:20'),
      runIds: [`run_${conversation.id}_${at}`],
      status: 'completed',
      content: replies[at % 3],
    })
}

/** Conversations are kept per user, so nobody reaches another's by guessing its id. */
function conversationOf(call: Call): Conversation {
  const id = call.params.conversationId
  // The user id is part of the key alone; the conversation keeps the id the client sent.
  const key = `${call.user.id}/${id}`
  // Storing comes before filling, so the earlier turns go into the stored conversation, and just
  // once per key.
  if (!conversations.has(key)) {
    conversations.set(key, { id, turns: [] })
    addEarlierTurns(call, conversations.get(key)!)
  }
  return conversations.get(key)!
}

function requireIdle(call: Call) {
  const conversation = conversationOf(call)
  // One run at a time per conversation. The refusal carries the id of the active run, so the
  // client can tell which one to join or cancel.
  const active = activeTurn(conversation)
  if (active)
    refuse(conflictCode, '当前会话已有生成任务', { status: 409, data: { run_id: currentRunId(active) } })
  return conversation
}

const requireAgent = ({ body }: Call) =>
  agents[body.agent_id] ?? refuse('404', '智能体不存在', { status: 404 })
/**
 * A turn can hold several run ids, and any of them finds it.
 */
const requireTurn = (call: Call) =>
  conversationOf(call).turns.find(turn => turn.runIds.includes(call.params.runId)) ??
  refuse('404', '生成任务不存在', { status: 404 })

export default defineService({
  'POST /new-agent/conversations/:conversationId/runs/stream': call => {
    const { message = '', context = {} } = call.body
    // The trigger words are looked for in this route alone. Retry builds its script from the
    // agent, which is why the second run of the same question can succeed.
    const script = message.includes('超时') ? timeout : requireAgent(call)(call, message, context)
    if (message.includes('中断')) script.breaksOff = '模型繁忙，请稍后重试'
    // Must come before addTurn, or a refused request would leave a turn behind that has no run.
    const conversation = requireIdle(call)
    return startRun(conversation, addTurn(conversation, message, context), script)
  },
  'POST /new-agent/conversations/:conversationId/runs/:runId/retry': call => {
    // An unknown run is answered with 404 even while another run is active, because the turn is
    // looked up before the idle check.
    const turn = requireTurn(call)
    return startRun(requireIdle(call), turn, requireAgent(call)(call, turn.question, turn.context))
  },
  'POST /new-agent/conversations/:conversationId/runs/resume': call => {
    const conversation = requireIdle(call)
    // The first test skips turns without an interrupt, which would otherwise throw on
    // interrupt_id.
    const turn =
      conversation.turns.find(
        ({ interrupt }) => interrupt && interrupt.interrupt_id === call.body.interrupt_id,
      ) ?? refuse('400', '该问题已经回答过了', { status: 400 })
    // Runs the same turn and question again, this time with the user's answer as text.
    return startRun(
      conversation,
      turn,
      requireAgent(call)(call, turn.question, turn.context, String(call.body.resume_value)),
    )
  },
  'GET /new-agent/conversations/:conversationId/runs/:runId/stream': call => {
    // joinRun gets just the run id, so this check is what ties the run to the user's own
    // conversation.
    requireTurn(call)
    return joinRun(call.params.runId, call.request) ?? refuse('404', '生成任务已结束', { status: 404 })
  },
  'POST /new-agent/conversations/:conversationId/runs/:runId/cancel': call =>
    cancelRun(requireTurn(call), call.params.runId),
  'GET /new-agent/conversations/:conversationId/turns': call => {
    const { turns } = conversationOf(call)
    // Pages go backwards: the client passes oldest_seq of one page as before_seq for the next.
    // Without it, the page ends at the newest turn.
    const older = turns.filter(({ seq }) => seq < Number(call.query.before_seq ?? Infinity))
    // Taken from the end, so of 14 turns a limit of 5 gives the last 5 in their order, with
    // hasMore true. A missing or zero limit means 20.
    const page = older.slice(-(Number(call.query.limit) || 20))
    return {
      turns: page.map(turnRecord),
      total: turns.length,
      hasMore: older.length > page.length,
      oldest_seq: page[0]?.seq,
    }
  },
  'POST /new-agent/api/employee-assistant/scope-selection': call => {
    const scopes = allowedScopes(call)
    // A single scope needs no choice; none or several are left to the client.
    if (scopes.length === 1) return { status: 'ready', selection: { scopes, active_scope: scopes[0] } }
    return { status: 'selection_required', selection: { scopes } }
  },
})
