/** Conversations with an agent: their turns, and the runs that write the replies. */
import { randomUUID } from 'node:crypto'
import { protocolVersion } from '../../../src/qvapp-new-agent/protocol'
import { staffComments } from '#backend/records/staff/comments'
import { keep } from '#backend/server/kept'
import { eventStream, pace, runIsActive, stopRun, type Writer } from '#backend/server/streams'
import { stamp } from '#backend/world/time'

export type Fields = Record<string, any>

/** What an agent does in one run. */
export interface Script {
  reasoning?: string
  /**
   * Played in order, each as a tool call that starts, reports progress and ends.
   */
  steps?: { title: string; tool: string; input: string; result: string }[]
  text?: string
  /** Tables, charts and references that follow the text. */
  items?: Fields[]
  card?: { type: string; props: Fields }
  /** Pauses the run until the user has answered. */
  ask?: { question: string; options: string[] }
  /**
   * Makes the tool of each step fail and ends the run after the last of them, so a question, text
   * or card in the same script isn't reached.
   */
  failure?: string
  /** Ends the stream halfway through the text, with an error in place of the run's outcome. */
  breaksOff?: string
}

export interface Turn {
  id: string
  /**
   * Counts from 1 within the conversation.
   */
  seq: number
  question: string
  context: Fields
  time: string
  /** Every version of the reply; the last one is current. */
  runIds: string[]
  /**
   * play() sets the outcome of a run that ends by itself, cancelRun() sets cancelled.
   */
  status: 'running' | 'completed' | 'failed' | 'cancelled' | 'interrupted'
  /**
   * Stays empty until the run completes; a failed or cancelled reply keeps no partial text here.
   */
  content: Fields[]
  cards: Fields[]
  interrupt?: Fields
  error?: string
}

export interface Conversation {
  id: string
  turns: Turn[]
}

export const conversations = keep('agent conversations', () => new Map<string, Conversation>())

/**
 * The first 13 characters of a UUID hold one dash; without it, 12 hex digits follow the prefix.
 */
const newId = (prefix: string) => `${prefix}_${randomUUID().slice(0, 13).replace('-', '')}`
/**
 * Needs a turn whose run was started: addTurn() leaves runIds empty, and the result would then be
 * undefined despite its type.
 */
export const currentRunId = (turn: Turn) => turn.runIds.at(-1)!
/**
 * Asks the streams whether the run is alive and doesn't rely on the stored status.
 */
export const activeTurn = ({ turns }: Conversation) => turns.find(turn => runIsActive(currentRunId(turn)))
export const contentOf = ({ text = '', items = [] }: Script) => [{ type: 'markdown', text }, ...items]

/**
 * Adds the turn as running but starts nothing; startRun() must follow. fields is spread last, so
 * it can replace any default.
 */
export function addTurn(
  { turns }: Conversation,
  question: string,
  context: Fields,
  fields?: Partial<Turn>,
): Turn {
  const turn: Turn = {
    ...{ id: newId('turn'), seq: turns.length + 1, question, context, time: stamp() },
    ...{ runIds: [], status: 'running', content: [], cards: [] },
    ...fields,
  }
  turns.push(turn)
  return turn
}

/**
 * Plays the script as events and records the outcome on the turn. Reasoning and steps come first;
 * then a failure, a question or a broken stream ends the run early, and otherwise the card and the
 * final message follow. The turn is updated before the closing event goes out, so a client that
 * reacts to the event by reading the turn finds the new state.
 */
async function play(script: Script, turn: Turn, conversationId: string, { send, type, wait }: Writer) {
  const run_id = currentRunId(turn)
  const emit = (event: string, data: Fields) =>
    send({ data: { event, run_id, conversation_id: conversationId, data } })
  emit('run.started', {})
  await type(script.reasoning ?? '', delta => emit('reasoning.delta', { delta }))
  for (const { title, tool, input, result } of script.steps ?? []) {
    // The shared id lets a client join the events of one call.
    const call = { tool_call_id: newId('call'), title, tool_name: tool }
    emit('tool.started', { ...call, input_summary: input })
    await wait(pace.piece * 6)
    emit('tool.progress', { ...call, message: '正在整理数据' })
    await wait(pace.piece * 6)
    if (script.failure) emit('tool.failed', { ...call, error_message: script.failure })
    else emit('tool.completed', { ...call, output_summary: result })
  }
  if (script.failure) {
    Object.assign(turn, { status: 'failed', error: script.failure })
    return emit('run.failed', { message: script.failure })
  }
  if (script.ask) {
    Object.assign(turn, { status: 'interrupted', interrupt: { interrupt_id: newId('int'), ...script.ask } })
    return emit('interrupt.raised', turn.interrupt!)
  }
  const { text = '', breaksOff } = script
  await type(breaksOff ? text.slice(0, text.length / 2) : text, delta => emit('message.delta', { delta }))
  if (breaksOff) {
    Object.assign(turn, { status: 'failed', error: breaksOff })
    // Sent without the envelope of emit(), so it carries no run id and isn't an outcome of the
    // run.
    return send({ event: 'error', data: { message: breaksOff } })
  }
  if (script.card) {
    // A function, because the card and its status event each need an id of their own.
    const header = () => ({ protocol_version: protocolVersion, event_id: newId('evt') })
    const props = { ...script.card.props, status: 'pending_confirmation' }
    const card = {
      ...header(),
      type: 'component',
      component_type: script.card.type,
      requires_confirmation: true,
      props,
    }
    turn.cards.push(card)
    emit('component', card)
    emit('component_status', {
      ...header(),
      type: 'component_status',
      component_event_id: card.event_id,
      status: 'completed',
    })
  }
  Object.assign(turn, { status: 'completed', content: contentOf(script) })
  emit('run.completed', { final_message: { role: 'assistant', content: turn.content } })
}

/** Starts a new version of the turn's reply. The run goes on when the client disconnects. */
export function startRun(conversation: Conversation, turn: Turn, script: Script): Response {
  // Must come before the stream starts, since play() reads the current run from the end of this
  // list.
  turn.runIds.push(newId('run'))
  // A turn holds the content of one version, so a new run clears what the last one left.
  Object.assign(turn, { status: 'running', content: [], cards: [], interrupt: undefined, error: undefined })
  return eventStream(writer => play(script, turn, conversation.id, writer), {
    run: currentRunId(turn),
    heartbeat: () => ({ data: { event: 'heartbeat' } }),
  })
}

export function cancelRun(turn: Turn, run_id: string) {
  const last = { data: { event: 'run.cancelled', run_id, data: { message: '已停止生成' } } }
  // The status changes only if stopRun() reports success, so a late cancel leaves a finished turn
  // as it was.
  if (stopRun(run_id, last)) turn.status = 'cancelled'
}

/** A comment card's event id is the idempotency key of the comment that it published. */
function withPublishedComment(card: Fields) {
  const comment = staffComments.find(({ key }) => key === card.event_id)
  return comment ? { ...card, comment: { id: comment.id } } : card
}

/**
 * The turn in the field names of the interface. The last run is the active version: with runs a
 * and b, b is marked and the count is 2. Cards are matched with published comments on each call,
 * so a comment made later shows up without a change to the turn.
 */
export const turnRecord = (turn: Turn) => ({
  turn_id: turn.id,
  status: turn.status,
  created_at: turn.time,
  user_message: { content: turn.question },
  assistant_message: { final_message: { role: 'assistant', content: turn.content } },
  active_run_id: currentRunId(turn),
  versions: turn.runIds.map(run_id => ({ run_id, is_active_version: run_id === currentRunId(turn) })),
  version_count: turn.runIds.length,
  components: turn.cards.map(withPublishedComment),
  interrupt: turn.interrupt,
  error_message: turn.error,
})
