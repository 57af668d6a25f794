/*
 * Creates reports, streams their writing and hands out the finished text as a record, a PDF and a
 * web page. Starting one puts it in the shared list as ANALYZING and begins a run named after its
 * id, which the stream route joins. The end of the writing sets COMPLETED, and that status unlocks
 * the content, the download link and the two public pages. The record routes search within the
 * session's estate, while the public ones go by report id alone.
 */
import { randomUUID } from 'node:crypto'
import MarkdownIt from 'markdown-it'
import type { StoredReport } from '../../../src/qvapp-report/report/api'
import { textPdf } from '#backend/assets/textPdf'
import { htmlResponse } from '#backend/assets/webPages'
import { reportContent, reports, reportTitle, type Report } from '#backend/records/agents/reports'
import { keep } from '#backend/server/kept'
import { type Call, defineService, refuse } from '#backend/server/service'
import { eventStream, joinRun, pace, type Writer } from '#backend/server/streams'
import { stamp } from '#backend/world/time'

/**
 * Raised before use, so the first new report gets 560101.
 */
const ids = keep('ai report ids', () => ({ last: 560100 }))
/**
 * Steps are matched by position with the sections of the report in write: while section 0 is
 * typed, step 0 is in progress.
 */
const plan = ['汇总来访与成交数据', '分析客户意向与关注点', '评估接待质量', '撰写报告与建议']

/**
 * Keeps the order of the shared list, so the newest report comes first here too.
 */
const ofEstate = ({ session }: Call) => reports.filter(({ estateId }) => estateId === session.estateId)

/** A thread id stands for the thread's newest report. */
const requireReport = (call: Call, id = call.params.reportId) =>
  ofEstate(call).find(report => report.id === id || report.threadId === id) ??
  refuse('404', '报告不存在或已删除')

/**
 * The download link is present just for a completed report, as the PDF route answers 404 before
 * that.
 */
const row = ({ world, origin }: Call, report: Report): StoredReport & { threadId: string } => ({
  id: report.id,
  threadId: report.threadId,
  title: reportTitle(report),
  estateName: world.estateOf(report.estateId)!.name,
  reportStatus: report.status,
  reportStartTime: report.startTime,
  reportEndTime: report.endTime,
  generateTime: report.generateTime,
  downloadUrl: report.status === 'COMPLETED' ? `${origin}/local-backend/reports/${report.id}.pdf` : undefined,
})

async function write(report: Report, { send, type, wait }: Writer) {
  const sendPlan = (current: number) => {
    // With current at 1, step 0 is completed, step 1 in progress and the rest pending. The last
    // call passes the plan's length, which makes all of them completed.
    const statusOf = (at: number) => (at < current ? 'completed' : at > current ? 'pending' : 'in_progress')
    // The items are written with single quotes, so the text is not valid JSON and its reader must
    // parse it as it stands.
    const items = plan.map((content, at) => `{'content': '${content}', 'status': '${statusOf(at)}'}`)
    send({ data: { type: 'tool', content: `Updated todo list to [${items.join(', ')}]` } })
  }
  // The lookahead cuts before each second-level heading without consuming it, so a section keeps
  // its own title. Deeper headings do not split.
  const sections = reportContent(report).markdown.split(/(?=^## )/m)
  for (const [at, section] of sections.entries()) {
    sendPlan(at)
    await wait(pace.piece * 10)
    await type(section, content => send({ data: { type: 'ai', content } }))
  }
  sendPlan(plan.length)
  // The status changes before the closing message, so a client that reloads the report on that
  // message finds it completed.
  Object.assign(report, { status: 'COMPLETED', generateTime: stamp() })
  send({ data: { type: 'ai', content: '[DONE]' } })
}

/** A finished report without its charts, for the file and the shared page. */
function publicText(id: string) {
  // Takes no thread id and ignores unfinished reports. A chart marker is removed together with the
  // blank line after it.
  const report = reports.find(one => one.id === id && one.status === 'COMPLETED')
  return (
    report &&
    `# ${reportTitle(report)}\n\n${reportContent(report).markdown.replace(/\[CHART:\w+\]\n\n/g, '')}`
  )
}
const notFound = () => new Response('报告不存在或已删除', { status: 404 })

export default defineService({
  'POST /report-agent/threads': () => ({ thread_id: randomUUID() }),
  'POST /report-agent/threads/:threadId/runs/stream': call => {
    const report = requireReport(call, call.params.threadId)
    // The name must match the one given at the start of the run. If there is no run to join, the
    // report is written out again from its first section and gets a new generateTime.
    return joinRun(`report ${report.id}`, call.request) ?? eventStream(writer => write(report, writer))
  },
  'POST /agent-survey/agents/report/generate/start': ({ body, session }: Call) => {
    const { startTime, endTime, threadId, reportCategory: category } = body
    if (!startTime || !endTime || !threadId) refuse('400', '请选择分析时间')
    if (!category) refuse('400', '请选择报告阶段')
    const report: Report = {
      id: String(++ids.last),
      threadId,
      estateId: session.estateId,
      category,
      startTime,
      endTime,
      generateTime: stamp(),
      status: 'ANALYZING',
    }
    // New reports go to the front, because requireReport takes the first match for a thread id as
    // the newest.
    reports.unshift(report)
    // The run goes on without a listener; the detail page joins it.
    void eventStream(writer => write(report, writer), { run: `report ${report.id}` }).body?.cancel()
  },
  'POST /agent-survey/agents/report/list': call => {
    const { page = 0, size = 10, reportStatus } = call.body
    const found = ofEstate(call).filter(({ status }) => !reportStatus || status === reportStatus)
    return { records: found.slice(page * size, (page + 1) * size).map(report => row(call, report)) }
  },
  'GET /agent-survey/agents/report/:reportId': call => {
    const report = requireReport(call)
    return { ...row(call, report), ...(report.status === 'COMPLETED' && reportContent(report)) }
  },
  'DELETE /agent-survey/agents/report/:reportId': call => {
    const report = requireReport(call)
    // The run still holds the report and would go on writing to it after a removal.
    if (report.status === 'ANALYZING') refuse('400', '报告生成中，暂不能删除')
    // Removes in place, since the list is shared with the records module and the other routes.
    reports.splice(reports.indexOf(report), 1)
  },
  'GET /local-backend/reports/:name': ({ params }) => {
    // Heading and bold marks are stripped because the PDF takes plain text: "## 标题" becomes "标题".
    const text = publicText(params.name.replace(/\.pdf$/, ''))?.replace(/^#+ |\*\*/gm, '')
    return text ? new Response(textPdf(text), { headers: { 'content-type': 'application/pdf' } }) : notFound()
  },
  'GET /web/report/detail': ({ query }) => {
    const text = publicText(query.id)
    if (!text) return notFound()
    const head = '<!doctype html><meta name="viewport" content="width=device-width"><title>项目报告</title>'
    // With its default options markdown-it escapes raw HTML, so tags in the report show up as
    // text.
    const body = `<body style="margin:20px;font:15px/1.7 sans-serif">${new MarkdownIt().render(text)}`
    return htmlResponse(head + body)
  },
})
