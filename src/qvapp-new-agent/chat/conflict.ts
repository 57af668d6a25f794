/*
 * Recognises the error by which the service refuses a request because another run is active, and
 * works out which run that is. `activeRunOf` takes the run's id from the error or else from the
 * conversation's turns, then finds that run's reply and question among the parsed turns. The
 * reducer uses the result to rejoin the run and to match it with a reply on screen.
 */
import type { StreamError } from '@/utils/agent-stream-bridge-core'
import { firstList, firstText } from '@/utils/looseFields'
import { conflictCode } from '../protocol'
import { parseHistoryTurns, parseTurnsPage } from '../utils/history'

const activeStatuses = ['running', 'streaming', 'pending', 'in_progress', 'queued']
const statusPaths = ['status', 'run_status', 'active_run_status']
const isActive = (source: unknown, paths = statusPaths) =>
  activeStatuses.includes(firstText(source, ...paths).toLowerCase())
const runIdOf = (source: unknown) => firstText(source, 'runId', 'run_id')
const activeRunIdOf = (source: unknown) => firstText(source, 'active_run_id', 'activeRunId')

/**
 * `Number` lets both 409 and "409" count, in either field.
 */
export const isConflictError = ({ code, statusCode }: StreamError) =>
  code === conflictCode || Number(statusCode) === 409 || Number(code) === 409

/** `raw.data` is the response's envelope, whose own `data` names the run. */
const extractConflictRunId = (error: any): string =>
  [error, error?.data, error?.raw, error?.raw?.data, error?.raw?.data?.data].map(runIdOf).find(Boolean) ?? ''

/**
 * An active status wins over mere presence. If the first turn names run "a" and is done, and the
 * second names "b" and is running, the result is "b". If neither is running, `assumeActiveRunId`
 * gives "a", and without it the result is empty.
 */
export function extractActiveRunId(answer: any, { assumeActiveRunId = false } = {}): string {
  const data = answer?.data ?? answer
  if (activeRunIdOf(data) && (assumeActiveRunId || isActive(data))) return activeRunIdOf(data)
  let fallback = ''
  for (const turn of Array.isArray(data) ? data : (firstList(data, 'turns', 'items', 'content') ?? [])) {
    const reply = turn?.assistant_message ?? turn?.assistantMessage
    const isRunning = isActive(turn, [...statusPaths, 'assistant_message.status', 'assistantMessage.status'])
    const id = activeRunIdOf(turn)
    if (assumeActiveRunId) fallback ||= id
    // An empty `id` can match a version that has no run id, so the check below tests `id` first.
    const version = firstList(turn, 'versions')?.find(one => runIdOf(one) === id)
    if (id && (isRunning || isActive(version))) return id
    const ownId = runIdOf(turn) || runIdOf(reply)
    if (isRunning && ownId) return ownId
  }
  return fallback
}

/** The run that keeps a conversation busy. */
export interface ActiveRun {
  /**
   * Empty when neither the error nor the turns name a run; `takeOverRun` then fails the waiting
   * reply.
   */
  runId: string
  /** The runs of all versions of its reply. */
  runIds: string[]
  /** Empty when the turns could not be read. */
  question: string
}

export function activeRunOf(error: StreamError, turns: unknown): ActiveRun {
  const runId = extractConflictRunId(error) || extractActiveRunId(turns, { assumeActiveRunId: true })
  const messages = parseHistoryTurns(parseTurnsPage(turns, 0, 0).turns)
  const reply = messages.find(message => message.runId === runId)
  const question = messages.find(({ role, turnId }) => role === 'user' && turnId === reply?.turnId)
  return {
    runId,
    runIds: [runId, ...(reply?.versions ?? []).map(runIdOf)].filter(Boolean),
    question: (runId && question?.text) || '',
  }
}
