import { onScopeDispose, watch } from 'vue'
import {
  createSummaryRun,
  rerunSummary,
  summaryRunStreamUrl,
  type SummaryRun,
  type SummaryStreamChunk,
} from '@/api/summaryApi'
import { isCustomTemplate, type SummaryTemplate } from '@/api/template-api'
import { classifyValidationScene } from '@/api/template-records'
import { reportError } from '@/platform/log'
import { failureText } from '@/qv-base/http/failure'
import { BaseUrlOem } from '@/config/baseUrl'
import { showToast } from '@/platform/dialogs'
import { usePage } from '@/platform/pages'
import { isOk, type HttpAnswer } from '@/qv-base/http/http'
import { getToken } from '@/qv-base/utils/store'
import type { SseConnectOptions, SseStreamEvent } from '@/utils/sse'
import { chunkText, isStreamComplete, noResult, type RunningTab } from './summaryRules'

export interface Streams {
  connect(options: SseConnectOptions): void
  disconnect(id?: string): void
}
interface Run {
  /** The connection's id. */
  id: string
  tab: RunningTab
  /** What the tab showed before the run. */
  before?: Partial<RunningTab>
  /** Text that has come but is not drawn yet. */
  waiting: string
  drawing?: ReturnType<typeof setTimeout>
  heardAt: number
}

const connectionFailed = '连接失败，请重试'
const connectionBroke = '连接异常，请重试'
/** Pieces come faster than anybody reads: they are drawn together. */
const drawEvery = 160

/**
 * Writes templates' summaries into their tabs. A run is active from the tap until it has ended in one way or
 * another; whatever comes for a run that is no longer active changes nothing.
 */
export function useSummaryRuns(
  streams: () => Streams | null,
  record: () => { bizId?: string; vorId?: string },
  /** The last active run has ended. */
  onIdle: () => void,
) {
  const active = new Map<string, Run>()
  const isActive = (run: Run) => active.get(run.id) === run

  const { shown } = usePage()
  let turnedAt = 0
  watch(shown, () => (turnedAt = Date.now()), { flush: 'sync' })
  /** Nothing has been heard since the page was out of sight: a locked phone hears no stream. */
  const wasAway = (run: Run) => !shown.value || run.heardAt <= turnedAt

  function leave(run: Run) {
    clearTimeout(run.drawing)
    active.delete(run.id)
    run.tab.isStreaming = false
    streams()?.disconnect(run.id)
  }
  function finish(run: Run) {
    leave(run)
    if (!active.size) onIdle()
  }
  function draw(run: Run) {
    const { tab, waiting } = run
    run.waiting = ''
    run.drawing = undefined
    if (!waiting) return
    tab.reply += waiting
    if (tab.status === 0) tab.status = 1
  }
  function complete(run: Run) {
    draw(run)
    // A model that finds nothing to say ends without a word.
    Object.assign(run.tab, { status: 1, reply: run.tab.reply || noResult })
    finish(run)
  }
  /** A summary that could not be written again stays as it was. */
  function fail(run: Run, toast: string, problem = toast, reply = '') {
    const failed = { status: -1, reply, highlightingContent: '', problem }
    Object.assign(run.tab, run.before ?? failed)
    showToast(toast)
    finish(run)
  }
  /** The stream broke or timed out. A locked phone does that to healthy runs, so then the list asks the server. */
  function lose(run: Run) {
    if (!wasAway(run)) return fail(run, connectionBroke)
    draw(run)
    run.tab.status = 0
    finish(run)
  }

  const create = ({ id, level2Type, isCustom }: SummaryTemplate) => {
    const { bizId = '', vorId } = record()
    const [sceneCode] = [level2Type].flat()
    return createSummaryRun({
      ownerId: id,
      bizId,
      // The kind of record that the scene analyses, as in an effect check.
      bizType: classifyValidationScene(sceneCode ?? ''),
      vorId,
      sceneCode,
      ownerType: isCustomTemplate({ isCustom }) ? 'custom_template' : 'general_template',
      frontendRequestId: `frontend-id-${Date.now()}`,
    })
  }
  /** The ids under which the run can be heard. */
  function idsOfRun({ code, data, msg }: HttpAnswer<SummaryRun>) {
    if (!isOk(code) && String(code) !== '200')
      throw msg ? { msg } : new Error('创建分析任务失败', { cause: code })
    const [taskId, runId] = [data?.taskId, data?.runId].map(id => String(id ?? '').trim())
    if (!taskId || !runId) throw new Error('分析任务缺少任务标识')
    return { taskId, runId }
  }
  const connect = (run: Run, body: { taskId: string; runId: string }) =>
    streams()!.connect({
      id: run.id,
      url: summaryRunStreamUrl(),
      options: {
        method: 'POST',
        headers: {
          accept: '*/*',
          'content-type': 'application/json',
          'x-platform-client': BaseUrlOem.sourcePlatform.toLowerCase(),
          'x-auth-token': getToken() || '',
        },
        body,
        endsInSilence: true,
      },
    })

  /** A tab that the server knows is written again, any other for the first time. */
  async function start(tab: RunningTab, template: SummaryTemplate) {
    const older = [...active.values()].find(run => run.tab === tab)
    if (older) leave(older)
    const key = String(template.id ?? '').trim()
    const { status, reply, highlightingContent, questionTime } = tab
    const written = status === 1 ? { status, reply, highlightingContent, questionTime } : undefined
    // With an id, the server has begun the first text and is still writing it.
    const unfinished = tab.id ? { status: 0, reply: '' } : undefined
    const before = older ? (older.before ?? unfinished) : written
    const run: Run = { id: `template_${key}_${Date.now()}`, tab, before, waiting: '', heardAt: Date.now() }
    active.set(run.id, run)
    const began = { status: 0, reply: '', highlightingContent: '', problem: '', isStreaming: true }
    Object.assign(tab, began, { questionTime: Date.now() })
    try {
      if (!key) throw new Error('缺少模板标识')
      const answer = await (tab.id
        ? rerunSummary({ historyId: tab.id, vorId: record().vorId })
        : create(template))
      if (!isActive(run)) return
      connect(run, idsOfRun(answer))
    } catch (thrown: any) {
      reportError('summary run', thrown)
      const toast = failureText({ msg: thrown?.msg }, connectionFailed)
      if (isActive(run)) fail(run, toast, connectionFailed, connectionFailed)
    }
  }

  const heard =
    (hear: (run: Run, event: SseStreamEvent<SummaryStreamChunk>) => void) => (event: SseStreamEvent) => {
      const run = active.get(event.id)
      if (run) hear(run, event)
    }

  const onMessage = heard((run, { data, event }) => {
    run.heardAt = Date.now()
    if (event === 'error') return fail(run, connectionBroke, failureText(data, ''))
    if (typeof data === 'object' && data?.qaId && data.qaId !== run.tab.id) run.tab.id = String(data.qaId)
    if (isStreamComplete(data)) return complete(run)
    run.waiting += chunkText(data)
    if (!run.tab.reply) draw(run)
    else run.drawing ??= setTimeout(() => draw(run), drawEvery)
  })
  /** An orderly close ends the run and keeps its text, with or without an end marker. */
  const onEnd = heard((run, { error }) => {
    if (error) return error.msg ? fail(run, connectionBroke, failureText(error, '')) : lose(run)
    draw(run)
    finish(run)
  })

  /** Another record comes, or the page goes. */
  function reset() {
    active.forEach(leave)
  }
  onScopeDispose(reset)

  return { start, reset, isAnyActive: () => active.size > 0, onMessage, onEnd }
}
