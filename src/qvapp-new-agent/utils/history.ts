/*
 * Turns stored turns into chat messages and fits them in with those on screen. `parseTurnsPage`
 * reads a page and its cursor, and `parseHistoryTurns` makes a question and a reply from each
 * turn, either of which may be absent. `mergeHistoryMessages` then adds the page without repeats,
 * and `visibleHistoryMessages` hides what a live reply already shows. The messages of one turn
 * share a `turnId`, on which the hiding depends.
 */
import { sentLength } from '@/qv-base/http/dataOf'
import { failureText } from '@/qv-base/http/failure'
import {
  firstFilled,
  firstList,
  firstPresent,
  firstText,
  isRecord,
  type LooseRecord,
} from '@/utils/looseFields'
import { createMessage, type AgentChatMessage } from '../chat/message'
import { isRenderableBlock, parseFinalMessage } from './blocks'
import { sanitizeAgentKey } from './conversationId'
import { findCards, historyCards, type HistoryTargets } from './historyCards'

const idPaths = ['message_id', 'messageId', 'id']
const errorPaths = ['error_message', 'errorMessage', 'error']
const turnErrorPaths = [
  'error_message',
  'errorMessage',
  'failure_reason',
  'failureReason',
  'error',
  'run.error',
  'run.error_message',
  'run.errorMessage',
]
const errorFields = [
  'message',
  'msg',
  'error_message',
  'errorMessage',
  'detail',
  'reason',
  'description',
  'error',
]

function contentText(content: unknown): string {
  // The parts are joined without a separator, so pieces of one sentence fit together again.
  if (Array.isArray(content)) return content.map(contentText).join('')
  if (!isRecord(content)) return String(content ?? '')
  const { text, content: inner, message, value, data } = content
  // The first field with text wins: an empty `text` beside a `content` of "a" and "b" gives "ab".
  return [text, inner, message, value, data?.text].map(contentText).find(Boolean) ?? ''
}

function errorText(value: unknown, depth = 0): string {
  // Bounds the search in deeply nested or circular errors. { error: { message: 'x' } } is found at
  // depth 2.
  if (depth > 4) return ''
  if (typeof value === 'string' || typeof value === 'number') return String(value).trim()
  const inner = Array.isArray(value) ? value : isRecord(value) ? errorFields.map(field => value[field]) : []
  return inner.map(one => errorText(one, depth + 1)).find(Boolean) ?? ''
}

function questionOf(turn: LooseRecord, turnId: string): AgentChatMessage | undefined {
  const stored = turn.user_message ?? turn.userMessage
  const text = contentText(
    isRecord(stored) ? firstFilled(stored, 'content', 'text', 'message') : stored,
  ).trim()
  // A turn without question text still gets its reply, as the two are built separately.
  if (!text) return undefined
  return createMessage({
    id: sanitizeAgentKey(firstText(stored, ...idPaths), `agent-history-user-${turnId}`),
    role: 'user',
    text,
    createdAt: firstText(stored, 'created_at', 'createdAt') || firstText(turn, 'created_at', 'createdAt'),
    isHistory: true,
    turnId,
    historyKey: `user:${turnId}`,
  })
}

function replyOf(turn: LooseRecord, turnId: string, targets: HistoryTargets): AgentChatMessage | undefined {
  const reply = firstPresent(turn, 'assistant_message', 'assistantMessage', 'final_message') ?? {}
  const final = firstPresent(reply, 'final_message', 'finalMessage') ?? reply
  // Items that contain cards are taken out of the visible content, because `historyCards` below
  // reads them from the full `final`. Left in, they would show up as blocks too.
  const visible = Array.isArray(final.content)
    ? { ...final, content: final.content.filter((item: unknown) => !findCards(item).length) }
    : final
  const blocks = parseFinalMessage(visible).blocks.filter(isRenderableBlock)
  const text = contentText(isRecord(visible) ? firstFilled(visible, 'content', 'text') : visible)
  const versions = firstList(turn, 'versions') ?? []
  const activeVersion = versions.find(version => version?.is_active_version || version?.isActiveVersion)
  // The turn's own run comes first, then the reply's, then that of the version marked active.
  const runId =
    firstText(turn, 'active_run_id', 'activeRunId', 'run_id', 'runId') ||
    firstText(reply, 'run_id', 'runId') ||
    firstText(activeVersion, 'run_id', 'runId')
  const components = historyCards({ turn, reply, final, turnId }, targets)

  // Errors of the turn come before those of the reply, and the first one with readable text is
  // used.
  const failure = [
    ...turnErrorPaths.map(path => firstPresent(turn, path)),
    ...[reply, final].flatMap(source => errorPaths.map(path => firstPresent(source, path))),
  ]
    .map(value => errorText(value))
    .find(Boolean)
  const runState = firstText(reply, 'status') || firstText(turn, 'status')
  const interrupt = turn.interrupt || null
  let status: AgentChatMessage['status'] = 'done'
  // The order matters: an interrupt makes the turn "paused" even if it failed, and a failure makes
  // it "error" even if the stored state is still "running".
  if (interrupt) status = 'paused'
  else if (failure || /^(?:failed|fail|error|cancell?ed)$/i.test(runState)) status = 'error'
  else if (/^(?:running|streaming|pending|in_progress)$/i.test(runState)) status = 'streaming'
  // A failed state without any error text still gets the general message. A paused turn keeps its
  // failure text.
  const error = failure || status === 'error' ? failureText(failure, '本次分析未完成，请稍后重试。') : ''

  // A run id alone is enough to keep the reply, even with nothing to display.
  if (!(blocks.length || text || runId || interrupt || components.length || error)) return undefined
  return createMessage({
    id: sanitizeAgentKey(firstText(reply, ...idPaths), `agent-history-assistant-${turnId}`),
    ...{ text, blocks, components, status, error, runId, interrupt, turnId, versions },
    createdAt: firstText(reply, 'created_at', 'createdAt') || firstText(turn, 'updated_at', 'updatedAt'),
    parentCheckpointId: firstText(turn, 'parent_checkpoint_id', 'parentCheckpointId'),
    versionCount: Number(firstPresent(turn, 'version_count', 'versionCount')) || 1,
    isHistory: true,
    historyKey: `assistant:${turnId}:${runId}`,
  })
}

export const parseHistoryTurns = (turns: unknown[], targets: HistoryTargets = {}): AgentChatMessage[] =>
  turns.filter(isRecord).flatMap((turn, at) => {
    const storedId = firstText(turn, 'turn_id', 'turnId', 'parent_checkpoint_id', 'parentCheckpointId', 'id')
    // The position in the page stands in when a turn has no stored id.
    const turnId = sanitizeAgentKey(storedId, `turn-${at}`)
    return [questionOf(turn, turnId) ?? [], replyOf(turn, turnId, targets) ?? []].flat()
  })

/** `shownTurns` is the number of turns loaded before this page. */
export function parseTurnsPage(answer: any, limit: number, shownTurns: number) {
  const payload = answer?.data ?? answer
  const turns: unknown[] = Array.isArray(payload)
    ? payload
    : (firstList(payload, 'turns', 'items', 'content') ?? [])
  const seqs = turns.map(turn => Number(firstFilled(turn, 'seq', 'turn_seq')))
  // On an empty page `Math.min` gives Infinity, and a turn without a number makes it NaN. Neither
  // is finite, so the cursor stays undefined, and without an explicit flag `hasMore` is then
  // false.
  const oldest = Number(firstFilled(payload, 'oldest_seq', 'oldestSeq') ?? Math.min(...seqs))
  const cursor = Number.isFinite(oldest) ? oldest : undefined
  const total = Number(firstFilled(payload, 'total', 'totalElements'))
  const flag = [payload?.hasMore, payload?.has_more].find(value => typeof value === 'boolean')
  // With a total of 40, 20 turns shown and 20 on this page, 20 + 20 >= 40 marks the end. Without a
  // total, a page below the limit does. An explicit boolean flag overrides both.
  const isShort = Number.isFinite(total) ? shownTurns + turns.length >= total : sentLength(turns) < limit
  return { turns, cursor, hasMore: (flag ?? (cursor !== undefined && !isShort)) as boolean }
}

/**
 * The run id is part of the key, so another run of the same turn is not taken for a repeat.
 */
const historyMessageKey = ({ historyKey, turnId, role, runId, id }: AgentChatMessage) =>
  historyKey || (turnId ? `${role}:${turnId}:${runId}` : id)

export function mergeHistoryMessages(
  existing: AgentChatMessage[],
  added: AgentChatMessage[],
  place: 'prepend' | 'append',
) {
  const keys = new Set(existing.map(historyMessageKey))
  const fresh = added.filter(message => {
    const key = historyMessageKey(message)
    // Keys are added while filtering, so repeats within the new page go too. The message already
    // present is the one kept.
    return key && !keys.has(key) && keys.add(key)
  })
  return place === 'prepend' ? [...fresh, ...existing] : [...existing, ...fresh]
}

/** Leaves out the turns whose run is still on screen as a live reply. */
export function visibleHistoryMessages(history: AgentChatMessage[], live: AgentChatMessage[]) {
  // Empty run ids are left out; otherwise a live message without a run would hide every stored
  // message without one.
  const runIds = new Set(live.map(({ runId }) => runId).filter(Boolean))
  // Hides by turn, because the stored question carries no run id and would otherwise stay behind
  // without its reply.
  const hidden = new Set(history.filter(({ runId }) => runIds.has(runId)).map(({ turnId }) => turnId))
  // With nothing to hide the same array is returned, so its identity does not change.
  return hidden.size ? history.filter(({ turnId }) => !hidden.has(turnId)) : history
}
