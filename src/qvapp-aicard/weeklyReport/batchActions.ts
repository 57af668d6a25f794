/*
 * Runs the weekly report's batch actions through one shared sequence: ask, send under a mask, then
 * report the click. Each action supplies its verb, its question and its request.
 */
import { ask } from '@/platform/dialogs'
import { reportClick } from '../reportClick'
import { runMasked } from '../runMasked'
import { pushStudyTask, remindBindAudio, type StudyTask } from './api/weeklyReportApi'
import type { ReportContext } from './reportContext'

async function confirmBatch(
  report: ReportContext,
  verb: string,
  content: string,
  request: () => Promise<unknown>,
) {
  // Declining ends here, before any request is sent.
  if (!(await ask({ title: `批量${verb}`, content, confirmText: `确认${verb}` }))) return
  // The click is reported only after a successful run, and only where the report has
  // `reportsBatches` set.
  if ((await runMasked(`正在${verb}`, `${verb}成功`, request)) && report.reportsBatches)
    reportClick(`正在${verb}`)
}

/**
 * `count` appears only in the question. The request names no visit and so covers every unbound
 * one.
 */
export const remindAll = (report: ReportContext, count: number) =>
  confirmBatch(report, '提醒', `将提醒销售顾问为${count}组来访绑定录音`, () =>
    remindBindAudio(report.reportId),
  )

export const pushToAll = (report: ReportContext, pushName: string, task: StudyTask) =>
  confirmBatch(report, '下发', `将向${task.detailList.length}位销售顾问下发【${pushName}】的学习任务`, () =>
    pushStudyTask(report.reportId, task),
  )
