/*
 * Turns the tool and process events of an agent run into steps for display and into short lines of
 * text. An event with an id becomes a step through processStepOf, and mergeProcessStep folds later
 * events of that id into it; toolNote words an event as reasoning text instead. Both read the
 * event through readToolEvent, so they agree on its phase. closeProcessSteps ends what is still
 * running. Step lists are replaced by new ones, not changed in place.
 */
import { shorten } from '@/utils/cutText'
import { firstFilled, firstText, isRecord, parseJsonObject } from '@/utils/looseFields'
import type { AgentStreamEvent } from './events'

export interface AgentProcessStep {
  id: string
  type: 'tool' | 'process'
  status: 'running' | 'completed' | 'error'
  title: string
  detail?: string
  toolName?: string
  toolKey?: string
  rawToolName?: string
  rawToolKey?: string
  progressText?: string
  inputSummary?: string
  presentationSummary?: string
  presentationDetail?: string
  order?: number
  createdAt?: string
  children?: AgentProcessStep[]
}

/**
 * Phrases that say no more than that a tool has finished. summarizeText turns them into an empty
 * string, which lets summarizeToolResult go on to the next field.
 */
const emptyResults = ['完成', '查询完成', '工具执行完成']
const emptyDetails = [
  ...emptyResults,
  '执行中...',
  '查询中...',
  '识别中...',
  '执行失败',
  '已完成',
  '执行完成',
]
const countFields = ['count', 'total', 'result_count', 'resultCount', 'record_count']
const resultText = (count: number) => `已获取 ${count} 条结果`

function summarizeText(text: string): string {
  const lines = text.split('\n').map(line => line.trim())
  const title = lines.map(line => /^【(.+)】$/.exec(line)?.[1]).find(Boolean)
  const count = lines
    .map(line => /^(?:记录数|结果数|数量|命中数)\s*[:：]\s*(.+)/.exec(line)?.[1])
    .find(Boolean)
  // A unit already present is removed before it is added, so that 12条 does not become 12条条.
  if (title && count) return `${title}，${count.replace(/条$/, '')}条`
  const cleaned = text.replace(/\s+/g, ' ').trim()
  return emptyResults.includes(cleaned) ? '' : cleaned
}

/**
 * Calls itself for nested values and returns the first summary that is not empty. An empty list
 * does produce a text, so it ends the search.
 */
export function summarizeToolResult(given: unknown): string {
  const value = parseJsonObject(given) ?? given ?? ''
  if (Array.isArray(value)) return value.length ? resultText(value.length) : '暂无相关数据'
  if (!isRecord(value)) return summarizeText(String(value))
  // In an envelope the data is tried first, or a general message beside the code would hide the
  // actual result.
  const isEnvelope = 'code' in value || 'success' in value
  for (const field of [...(isEnvelope ? ['data'] : []), 'summary', 'message', 'text', 'content', 'result']) {
    const summary = summarizeToolResult(value[field])
    if (summary) return summary
  }
  // A count that is zero or no number gives way to the one in the metadata. If that is missing
  // too, the result is NaN, and the hit flag or the error decides.
  const count =
    Number(firstFilled(value, ...countFields)) || Number(firstFilled(value.metadata, ...countFields))
  if (Number.isFinite(count)) return resultText(count)
  return value.metadata?.hit === false ? '未查询到相关数据' : summarizeToolResult(value.error)
}

/**
 * Events of one step often leave these fields empty. Merging by spread alone would let a completed
 * event without a title blank the title that the started event brought.
 */
const keptWhenEmpty = [
  'title',
  'detail',
  'toolName',
  'toolKey',
  'rawToolName',
  'rawToolKey',
  'progressText',
] as const

/** Returns the steps with this one added, or merged into the step of the same id. */
export function mergeProcessStep(steps: AgentProcessStep[], step: AgentProcessStep): AgentProcessStep[] {
  const old = steps.find(({ id }) => id === step.id)
  if (!old) return [...steps, step]
  // The newer event wins except for order and createdAt, which stay with the first one so that the
  // step keeps its place.
  const merged = {
    ...old,
    ...step,
    order: old.order ?? step.order,
    createdAt: old.createdAt || step.createdAt,
  }
  for (const field of keptWhenEmpty) merged[field] = step[field] || old[field] || ''
  return steps.map(one => (one === old ? merged : one))
}

/**
 * Steps that have already ended keep their status, and nested children are closed the same way.
 */
export const closeProcessSteps = (
  steps: AgentProcessStep[],
  status: 'completed' | 'error',
): AgentProcessStep[] =>
  steps.map(step => ({
    ...step,
    status: step.status === 'running' ? status : step.status,
    children: step.children && closeProcessSteps(step.children, status),
  }))

/**
 * The list is reversed after map has made a new array, so the caller's steps keep their order.
 */
export const lastStepDetail = (steps: AgentProcessStep[]) =>
  steps
    .filter(({ status }) => status !== 'running')
    .map(({ detail }) => detail?.trim() ?? '')
    .reverse()
    .find(detail => detail && !emptyDetails.includes(detail)) ?? ''

/** Tool input or output as one short line. */
function readable(value: unknown): string {
  const text = typeof value === 'object' && value ? JSON.stringify(value) : String(value ?? '')
  return shorten(text, 200, 200, '…')
}

function readToolEvent({ event, data }: AgentStreamEvent) {
  const kind = event.toLowerCase()
  // The phase comes from a word in the event name. A name without started, progress or failed
  // counts as completed.
  return {
    phase:
      (['started', 'progress', 'failed'] as const).find(phase => kind.includes(phase)) ??
      ('completed' as const),
    name: firstText(data, 'tool_name', 'toolName', 'tool_key', 'name'),
    input: readable(firstFilled(data, 'input_summary', 'inputSummary', 'input')),
    output: firstFilled(data, 'output_summary', 'outputSummary', 'output'),
    progress: readable(firstFilled(data, 'message', 'progress', 'output_summary', 'outputSummary')),
    error: readable(firstFilled(data, 'error_message', 'errorMessage', 'message')) || '调用失败',
  }
}

/** Tool and process events become steps when they carry an id to merge them by. */
export function processStepOf(event: AgentStreamEvent, order: number): AgentProcessStep | undefined {
  // The name must begin with tool or process followed by a dot or an underscore, as in
  // tool.started; otherwise there is no type and no step.
  const type = /^(tool|process)[._]/i.exec(event.event)?.[1].toLowerCase() as AgentProcessStep['type']
  const id = type && firstText(event.data, 'tool_call_id', 'toolCallId', 'call_id', 'step_id', 'stepId')
  if (!id) return undefined
  const { phase, name, input, output, progress, error } = readToolEvent(event)
  const result = phase === 'completed' ? summarizeToolResult(output) : ''
  // An empty input is left out instead of stored, because mergeProcessStep does not protect
  // inputSummary and would overwrite the earlier one.
  return {
    id,
    type,
    status: phase === 'failed' ? 'error' : phase === 'completed' ? 'completed' : 'running',
    title: firstText(event.data, 'title'),
    detail: phase === 'failed' ? error : result,
    toolName: name,
    toolKey: firstText(event.data, 'tool_key', 'toolKey'),
    progressText: phase === 'progress' ? progress : '',
    presentationSummary: result,
    ...(input && { inputSummary: input }),
    order,
    createdAt: event.ts,
  }
}

/** The line that a tool event without an id adds to the reasoning text. */
export function toolNote(event: AgentStreamEvent): string {
  const { phase, name: given, input, output, progress, error } = readToolEvent(event)
  const name = given || '工具'
  const result = readable(output)
  const notes = {
    started: `调用工具：${name}${input && `\n入参：${input}`}`,
    progress: progress || `工具处理中：${name}`,
    failed: `工具失败：${name}\n${error}`,
    completed: `工具完成：${name}${result && `\n结果：${result}`}`,
  }
  return `\n\n${notes[phase]}`
}

/**
 * Children count as steps of their own, one level deep. With two of five steps completed and one
 * running, the summary reads 已完成 2/5 步, but a single error replaces that with the number of failed
 * steps.
 */
export function processSummary(steps: AgentProcessStep[]) {
  const all = steps.flatMap(step => [step, ...(step.children ?? [])])
  const count = (wanted: string) => all.filter(({ status }) => status === wanted).length
  const isRunning = count('running') > 0
  const progress = isRunning ? `已完成 ${count('completed')}/${all.length} 步` : `已完成 ${all.length} 个步骤`
  return {
    title: isRunning ? '正在分析' : '执行过程',
    summary: count('error') ? `${count('error')} 个步骤异常` : progress,
  }
}
