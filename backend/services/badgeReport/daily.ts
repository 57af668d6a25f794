/*
 * Serves the daily report and the pages behind it, for a whole project or a single visit. The
 * project routes take their report from managedReport, which also checks that the user may read
 * it, and fill it with rows from the data board. The visit routes go through requireVisit and then
 * pointsIn, which matches a list of speech items against the visit's recordings. Missed points,
 * found risks, labels and scores are all views of that one result.
 */
import type {
  DailyReportDetail,
  VisitScoreDetail,
} from '../../../src/qvapp-aicard/dailyReport/api/dailyReport'
import type { ManageReport } from '../../../src/qvapp-aicard/managePaper/api'
import { badgeVisitRow } from '#backend/records/badgeVisitRecords'
import { mean, percent } from '#backend/records/board/figures'
import { visitsIn, type VisitRow } from '#backend/records/board/scope'
import {
  executionRows,
  itemRates,
  itemsOf,
  modelItems,
  modelsOf,
  riskRows,
  speechRows,
  type SpeechRow,
} from '#backend/records/board/speech'
import { talkNameOf } from '#backend/records/recordingRecords'
import { type Call, defineService, refuse } from '#backend/server/service'
import { world } from '#backend/world'
import type { SpeechItem } from '#backend/world/speechItems'
import {
  customerOf,
  isBound,
  isUnprocessed,
  isViewed,
  managedReport,
  markViewed,
  newestFirst,
  openWork,
  pointsOf,
  reportOf,
  stageOf,
  targets,
  userOf,
  type Report,
} from './reports'
import { toMinute } from '#backend/world/time'

function requireVisit({ params, query, body, user }: Call) {
  // The id may come from the path, the query or the body, so one check serves routes of all three
  // forms. The consultant of the visit may read it, and so may managers of the visit's project.
  const visit =
    world.visits.find(params.visitId ?? query.visitId ?? body?.visitId) ?? refuse('404', '来访记录不存在')
  return visit.userId === user.id || world.people.manages(user, visit.estateId)
    ? visit
    : refuse('403', '暂无权限')
}

function ratesOf(rows: SpeechRow[]) {
  const rateOf = (category: number, target: number) => {
    const rate = mean(executionRows(rows, pointsOf(category)))
    // A rate is not marked when there are no rows, whatever the mean of nothing is. With a speech
    // target of 40, a rate of 39 is marked and 40 is not.
    return { rate, hasAbnormal: rows.length > 0 && rate < target }
  }
  return { speech: rateOf(1, targets.speech), demand: rateOf(2, targets.demand) }
}

const visitInfoOf = (row: VisitRow) => ({
  id: row.visit.id,
  visitTime: row.visit.startTime,
  cusStatus: stageOf(row),
  specialReason: row.visit.specialReason,
  majorSaleUser: userOf(row.userId),
})

function detailOf(report: Report): DailyReportDetail {
  // The rows are fetched once for the whole report and then narrowed for each visit below, which
  // spares a new lookup per visit.
  const [visits, analysed, risks] = [newestFirst(report), speechRows(report), riskRows(report)]
  return {
    reportTimeInfo: { startTime: report.startTime, endTime: report.endTime },
    noDealVisitCount: visits.filter(isUnprocessed).length,
    riskCount: risks.length,
    ...ratesOf(analysed),
    visitDetailInfos: visits.map(row => {
      // Rows are matched by the visit object itself and not by its id, so both lists have to hold
      // the same objects from the world.
      const own = analysed.filter(({ visit }) => visit === row.visit)
      // A visit with no analysed row gets analyzeStatus 1 and no warnings. Otherwise warnings are
      // counted for the recording of its first analysed row.
      const visitInfo = {
        ...visitInfoOf(row),
        analyzeStatus: own.length ? 2 : 1,
        ifAssist: isViewed(row),
        audioCount: row.visit.recordingIds.length,
        warnCount: risks.filter(risk => risk.recording === own[0]?.recording).length,
      }
      return { visitInfo, customerInfo: customerOf(row), exInfo: ratesOf(own) }
    }),
    speechList: (analysed.length ? modelsOf(1) : []).map(({ id, modelName }) => ({
      modelName,
      speechInfos: itemRates(analysed, modelItems(id)),
    })),
  }
}

/** The items with the visit's transcribed recordings in which each came up. */
function pointsIn(call: Call, items: SpeechItem[]) {
  // Recordings count from status 4 on no other condition; a visit without one still gets all the
  // items, each with an empty list of matches.
  const recordings = world.recordings.ofVisit(requireVisit(call).id).filter(({ status }) => status === 4)
  return items.map(item => {
    const { id: speechId, name: speechName, modelIds, group: dimensionId } = item
    // One match per recording, however often the item came up in it.
    const matches = recordings
      .filter(recording => world.speechItems.hits(recording, item).length)
      .map(({ id }) => ({ fileId: { id }, speechId }))
    return {
      speechId,
      speechName,
      modelId: modelIds[0],
      dimensionId,
      hasSelected: matches.length > 0,
      matches,
    }
  })
}
/**
 * Takes the category first and the call later, so that the result can be registered as a route
 * handler. A visit without transcribed recordings misses every item.
 */
const missed = (category: number) => (call: Call) =>
  pointsIn(call, pointsOf(category)).filter(point => !point.hasSelected)

const scoreDetail =
  (category: number) =>
  (call: Call): VisitScoreDetail => {
    const visitId = requireVisit(call).id
    const visitDemands = pointsIn(call, pointsOf(category))
    // The rate is the share of items that came up at least once: with 3 of 4 selected, percent
    // gets 3 and 4. The audio list holds all recordings of the visit, including those that are not
    // transcribed yet.
    return {
      visitId,
      demandRate: percent(visitDemands.filter(point => point.hasSelected).length, visitDemands.length),
      visitDemands,
      audios: world.recordings.ofVisit(visitId).map(recording => ({
        id: recording.id,
        name: talkNameOf(recording),
        fileId: { url: recording.fileId && call.files.url(recording.fileId) },
      })),
    }
  }

/**
 * Both feedback routes share this check: the visit has to be readable for the user and the text
 * has to be filled in.
 */
function feedback(call: Call) {
  requireVisit(call)
  if (!call.body.feedbackContent) refuse('400', '请填写反馈内容')
}

export default defineService({
  'GET /ai-voice/app/report/detail/:reportId': call => detailOf(managedReport(call)),
  'GET /ai-voice/app/report/no-up-audio-count/:reportId': call => {
    const rows = visitsIn(managedReport(call))
    return {
      visitCount: rows.length,
      audioNoUpCount: rows.filter(row => !isBound(row)).length,
      supplier: 'HLV',
    }
  },
  'GET /ai-voice/app/report/before-7-info/:reportId': call =>
    Array.from({ length: 7 }, (_, back) => {
      // The id is put together as reportOf reads it: "91", the project, the days back. Project
      // 1234 two days ago is "9112342". The seven days count back from today, whichever report was
      // asked for.
      const report = reportOf(`91${managedReport(call).estateId}${back}`)
      // A day without visits counts as dealt with, because every is true for an empty list.
      // Otherwise each visit has to be viewed and either have a recording or be special.
      const ifDeal = visitsIn(report).every(row => isViewed(row) && !isUnprocessed(row))
      // The slice drops the year and the seconds, so a start of "05-06 00:00" within the stamp is
      // shown as "05.06 00:00".
      return {
        reportId: report.id,
        ifDeal,
        startStr: report.startTime.slice(5, 16).replace('-', '.'),
        endStr: '23:59',
      }
    }),
  'GET /ai-voice/app/report/sale-risk-info/:reportId': call =>
    riskRows(managedReport(call)).map(({ recording, item }) => ({
      matches: [{ fileId: { id: recording.id }, speechId: item.id }],
    })),
  'GET /ai-voice/app/report/visit-to-risk/:visitId': call =>
    pointsIn(call, itemsOf(3)).filter(point => point.hasSelected),
  'GET /ai-voice/app/report/no-select-marketing-visit': missed(1),
  'GET /ai-voice/app/report/no-select-demand-visit': missed(2),
  'GET /ai-voice/app/report/portrait-tag/:visitId': call =>
    pointsIn(call, pointsOf(4)).flatMap(point => (point.hasSelected ? { name: point.speechName } : [])),
  'PUT /ai-voice/app/report/assist-visit': call => {
    // Called for its refusal alone: the request has to name a report that the user manages, even
    // though the mark is kept per visit.
    managedReport(call)
    markViewed(requireVisit(call).id)
  },
  'POST /ai-voice/app/report/feedback/missing-point': feedback,
  'POST /ai-voice/app/report/feedback/tag': feedback,

  'GET /ai-voice/app/report/report-to-visit': call =>
    (call.query.visitId ? [requireVisit(call)] : speechRows(managedReport(call)).map(row => row.visit)).map(
      visit => ({
        visit: badgeVisitRow(visit, call.user),
      }),
    ),
  'GET /ai-voice/app/report/visit-speech-detail': scoreDetail(1),
  'GET /ai-voice/app/report/visit-demand-detail': scoreDetail(2),
  'GET /ai-voice/app/report/visit-tag-detail': scoreDetail(4),

  'GET /ai-voice/app/report/mange/detail': (call): ManageReport => {
    // An empty reportId falls back to "latest" as well, which managedReport turns into today's
    // report of the session's project.
    const report = managedReport(call, call.query.reportId || 'latest')
    const rows = newestFirst(report)
    // Repeat visits are later taken as the remainder, so first and repeat visits add up to all
    // rows.
    const firstCount = rows.filter(row => row.visit.ordinal === 1).length
    const bindCount = rows.filter(isBound).length
    const specialVisits = rows
      .filter(row => row.visit.special)
      .map(row => {
        const visitInfo = visitInfoOf(row)
        // The time is cut to the minute for this page alone; the daily detail sends the full stamp
        // from the same helper.
        return {
          customerInfo: customerOf(row),
          visitInfo: { ...visitInfo, visitTime: toMinute(visitInfo.visitTime) },
        }
      })
    // The set merges equal dates, so a daily report shows one date and a weekly one shows two,
    // joined by the separator.
    return {
      estateName: world.estateOf(report.estateId)?.name,
      periodText: [...new Set([report.startTime, report.endTime].map(time => time.slice(0, 10)))].join(
        ' 至 ',
      ),
      visitCus: { allCount: rows.length, firstCount, repeatCount: rows.length - firstCount, specialVisits },
      audioCover: {
        bindCount,
        unbindCount: rows.length - bindCount,
        coverRate: percent(bindCount, rows.length),
      },
      saleMange: openWork(report),
    }
  },
})
