import type { SummaryRun } from '@/api/summaryApi'
import { eventStream, joinRun } from '../server/streams'
import { world } from '../world'
import type { Summary } from '../world/summaries'
import type { Template } from '../world/templates'

/**
 * The model at work. A run goes on whether somebody listens or not; who asks for its stream hears it from the
 * first piece.
 */
const runName = (runId: string) => `summary:${runId}`
/** A summary's newest run is the one that writes it. */
const newest = new Map<string, string>()
let runs = 0

export function startRun(summary: Summary): SummaryRun {
  const runId = `${summary.id}${String(++runs).padStart(4, '0')}`
  const text = world.summaries.textFor(summary.bizId, summary.templateId)
  const breaks = summary.breaks > 0
  if (breaks) summary.breaks--
  Object.assign(summary, { reply: '', status: 0, questionTime: Date.now() })
  newest.set(summary.id, runId)
  const isNewest = () => newest.get(summary.id) === runId

  const listener = eventStream(
    async ({ send, type, wait }) => {
      await wait(600)
      let reply = ''
      await type(breaks ? text.slice(0, text.length / 2) : text, content => {
        reply += content
        if (isNewest()) summary.reply = reply
        send({ data: { event: 'NODE_MESSAGE', content, qaId: summary.id } })
      })
      if (isNewest()) summary.status = breaks ? -1 : 1
      if (breaks) return send({ event: 'error', data: { msg: '分析过程中断' } })
      send({ data: { event: 'COMPLETE', qaId: summary.id } })
      send({ data: '[DONE]' })
    },
    { run: runName(runId) },
  )
  // Nobody listens yet.
  void listener.body?.cancel()
  return { taskId: summary.id, runId }
}

export const streamOf = (runId: unknown, request: Request) => joinRun(runName(String(runId)), request)

const defaults = (level1Type: string) =>
  world.templates.filter(template => template.isDefault && template.level1Type === level1Type)
const byId = (id: string) => world.templates.find(template => template.id === id)!

/** The first visit of a customer also shows a run that failed, and fails once more. */
const withFailure = new Set(['701000011'])

/** A recording is summed up by itself once it is transcribed. */
function begin(bizId: string) {
  const recording = world.recordings.find(bizId)
  const add = (template: Template, more: Partial<Summary>) => world.summaries.add(bizId, template, more)
  if (!recording) {
    if (!world.customers.find(bizId)) return
    for (const template of defaults('customer'))
      add(template, { reply: world.summaries.textFor(bizId, template.id), status: 1 })
    return
  }
  if (recording.isRecycled || ![2, 3, 4, 6].includes(recording.status)) return
  // A review by a manager is summed up when somebody asks for it.
  if (recording.kind === 'sales') return
  const questionTime = world.summaries.beganAt(bizId)
  for (const template of defaults(recording.kind === 'follow' ? 'follow' : 'note')) {
    if (recording.status === 3) startRun(add(template, {}))
    else if (recording.status === 6) add(template, { status: -1, questionTime })
    else add(template, { status: 1, questionTime, reply: world.summaries.textFor(bizId, template.id) })
  }
  if (withFailure.has(bizId)) add(byId('410004'), { status: -1, questionTime, breaks: 1 })
}

export function summariesOf(bizId: string): Summary[] {
  if (!world.summaries.of(bizId)) begin(bizId)
  return world.summaries.of(bizId) ?? []
}

/** The number of the recording or the customer stands in the ids of its summaries. */
export function findSummary(id: unknown): Summary | undefined {
  for (const kind of ['7', '1']) summariesOf(kind + String(id).slice(2, -2))
  return world.summaries.find(id)
}
