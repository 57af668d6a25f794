/*
 * Serves a project's weekly reception report: its base data, the interpretations written on it,
 * its push to the managers, at once or at a planned time, and the reminders that go with it.
 * Interpretations, pushes and plans are kept by report id, preferences by a prefix and the user's
 * id. Handlers that change a report or send reminders take it from managedReport, and their
 * messages leave through notify. A report counts as pushed once pushToManagers has run, and
 * base-info then shows that as operateIfPush.
 */
import type { ReportInterpretation } from '../../../src/qvapp-aicard/weeklyReport/api/weeklyReportApi'
import { visitsIn } from '#backend/records/board/scope'
import { keep } from '#backend/server/kept'
import { push } from '#backend/server/news'
import { type Call, defineService, refuse } from '#backend/server/service'
import { world } from '#backend/world'
import { msOf } from '#backend/world/time'
import { isUnprocessed, managedReport, reportOf, type Report } from './reports'

const written = keep('report interpretations', () => new Map<string, ReportInterpretation[]>())
const pushed = keep('pushed reports', () => new Set<string>())
const planned = keep('planned report pushes', () => new Map<string, string>())
const preferences = keep('report preferences', () => new Map<string, string[]>())

/** Last week's report has been interpreted by the project's director. */
function interpretationsOf({ id, estateId }: Report) {
  const userId = world.people.ofEstate(estateId).findLast(one => world.people.manages(one, estateId))?.id
  const sample = { reportType: 1, remark: '周末到访集中，建议周六、周日各增加一名接待顾问。', userId }
  // The list is filled on the first read: for estate 1101 the report 9211011 starts with the
  // sample, any other report with an empty list.
  if (!written.has(id)) written.set(id, id === `92${estateId}1` ? [sample] : [])
  // The stored array itself is returned, not a copy: the save handler adds an interpretation by
  // pushing to it.
  return written.get(id)!
}

function notify(userId: string, path: string, title: string, text: string) {
  // A path ending in ?reportId=9211011 is sent as the bare route with p { reportId: '9211011' }; a
  // path without a query gets an empty p.
  const [route, query] = path.split('?')
  push(userId, { path: route, p: Object.fromEntries(new URLSearchParams(query)) }, title, text)
}

function pushToManagers({ id, estateId }: Report) {
  pushed.add(id)
  // Dropping the plan also disarms a timer that is still waiting, so a report pushed by hand is
  // not pushed again at its planned time.
  planned.delete(id)
  for (const one of world.people.ofEstate(estateId))
    if (world.people.manages(one, estateId))
      notify(one.id, `/qvapp-aicard/weeklyReport/index?reportId=${id}`, '项目周报', '本周的接待周报已生成')
}

const savePreference = (report: string) => (call: Call) => {
  if (!call.body.configKey?.length) refuse('400', '请至少选择一项')
  // The prefix keeps the two settings of one user apart, as in weekly9002 and manage9002.
  preferences.set(report + call.user.id, call.body.configKey)
}

export default defineService({
  'GET /ai-voice/out/report/base-info': ({ query }) => {
    const report = reportOf(query.reportId ?? '')
    const [startTimeStr, endTimeStr] = [report.startTime, report.endTime].map(time =>
      time.slice(0, 10).replaceAll('-', '.'),
    )
    return {
      estateName: world.estateOf(report.estateId)?.name,
      startTimeStr,
      endTimeStr,
      operateIfPush: pushed.has(report.id),
    }
  },
  'GET /ai-voice/out/report/interpret': ({ query }) => interpretationsOf(reportOf(query.reportId ?? '')),
  'POST /ai-voice/app/report/save/interpret': call => {
    const { reportType, remark } = call.body
    interpretationsOf(managedReport(call)).push({ reportType, remark, userId: call.user.id })
  },
  'POST /ai-voice/app/report/push': call => pushToManagers(managedReport(call)),
  'POST /ai-voice/app/report/push-timing': call => {
    const report = managedReport(call)
    const { pushTime } = call.body
    const wait = msOf(String(pushTime)) - Date.now()
    // Written as a negation so that NaN is refused too; wait <= 0 would let it through.
    if (!(wait > 0)) refuse('400', '推送时间必须晚于当前时间')
    planned.set(report.id, pushTime)
    // Timers are not cancelled; each one checks on firing whether its time is still the stored
    // one. A later plan overwrites that time, and when the same time was planned twice, the first
    // timer deletes the entry and the second finds nothing.
    const isCurrent = () => planned.get(report.id) === pushTime
    // A longer wait overflows the timer, which would push at once.
    setTimeout(() => isCurrent() && pushToManagers(report), Math.min(wait, 2 ** 31 - 1)).unref()
  },

  // The director has never opened a weekly report.
  'GET /ai-voice/app/report/mange/preference-config': ({ user, session }) => {
    const select = preferences.get(`weekly${user.id}`)
    // Without a saved choice, a salerAdmin of the session's project gets no data at all, and
    // anyone else is told that this is the first time.
    return select ? { select } : user.roles[session.estateId] === 'salerAdmin' ? undefined : { ifFirst: true }
  },
  'PUT /ai-voice/app/report/mange/preference-config': savePreference('weekly'),
  'GET /ai-voice/app/report/get-preference-config': ({ user }) => {
    const select = preferences.get(`manage${user.id}`)
    return select && { select }
  },
  'PUT /ai-voice/app/report/preference-config': savePreference('manage'),

  'POST /ai-voice/app/report/remind-bind-audio': call => {
    const { visitId } = call.body
    // A given visitId reminds about that visit even if it is already processed; without one, each
    // unprocessed visit sends a reminder of its own.
    for (const row of visitsIn(managedReport(call)))
      if (visitId ? row.visit.id === visitId : isUnprocessed(row))
        notify(
          row.userId,
          `/qvapp-aicard/visitorDetail/recording?visitId=${row.visit.id}`,
          '请绑定录音',
          row.customer.name,
        )
  },
  'POST /ai-voice/app/report/week/incomplete/remind': call => {
    managedReport(call)
    notify(call.body.userId, '/qvapp-aicard/aiCard/visitList', '简报提醒', '本周还有来访未处理')
  },
  'POST /ai-voice/app/report/push-study-task': call => {
    managedReport(call)
    // An unknown point is refused before the loop, so nobody is notified about a task that has no
    // name.
    const point = world.speechItems.find(call.body.speechId) ?? refuse('404', '话术点不存在')
    for (const { userId } of call.body.detailList ?? [])
      notify(userId, '/qvapp-learning/index/index', '新的学习任务', point.name)
  },
})
