/** An agent's report as the manager's statistics show it: its row, its fields and its progress. */
import type { ReportRow } from '@/qvapp-vrz/qvappPage/managerpages/statistical/reports'
import type { ReportProgressEvent } from '@/qvapp-vrz/util/api/customerHistory'
import { estateOf } from '../../world/organisation'
import { certificateTypes } from '../../world/sales/catalogue'
import { opportunities } from '../../world/sales/opportunities'
import { type Report, reports, reportStatusNames } from '../../world/sales/reports'
import { day, hour, later, stamp } from '../../world/time'
import { reportedPhone, reportInfo } from '../desk/visits'

/**
 * The flags derive from the one status number: 5 to 7 set `dealStatus` to 1, and below 3 the
 * report is near its delay once more than 25 days have passed since it was made. The project must
 * exist, because its name is read without a check.
 */
export function reportRow(report: Report) {
  const { repId, agentName, interceptStatus } = reportInfo(report)
  const repShowStatus = reports.statusOf(report)
  return {
    repId,
    agentName,
    interceptStatus,
    repName: report.name,
    repPhone: reportedPhone(report),
    estateName: estateOf(report.estateId)!.name,
    createTime: report.time,
    repShowStatus,
    repShowStatusDesc: reportStatusNames[repShowStatus],
    dealStatus: Number(repShowStatus >= 5 && repShowStatus <= 7),
    nearDelayFlag: repShowStatus < 3 && later(report.time, 25 * day) < stamp(),
  } satisfies ReportRow
}

export function reportFields(report: Report) {
  // A report not yet tied to a customer leaves `known` undefined, so its certificate fields end up
  // as empty texts.
  const known = report.customer && opportunities.of(report.customer)
  // `gender` serves as an index: 0 gives an empty text, 1 and 2 the two labels.
  const fields = [
    ['name', '客户姓名', report.name],
    ['phone', '手机号', reportedPhone(report)],
    ['gender', '性别', ['', '男', '女'][report.gender]],
    ['cardType', '证件类型', certificateTypes.find(one => one.fieldKey === known?.cardType)?.fieldValue],
    ['cardNo', '证件号码', known?.cardNo],
    ['knowWay', '认知途径', '6253'],
  ]
  // The default replaces undefined only, so each field keeps its place in the list even without a
  // value.
  return fields.map(([fieldCode, fieldName, fieldValue = '']) => ({ fieldCode, fieldName, fieldValue }))
}

/** Newest first. */
export function reportProgress(report: Report): ReportProgressEvent[] {
  // Without a recorded `judgedTime`, the verdict is dated one hour after the report.
  const { customer, verdict, time, judgedTime = later(time, hour), reason } = report
  const isReturn = (customer?.visitCount ?? 0) > 1
  // Each possible event is listed, and an empty or missing time marks one that hasn't happened. A
  // report without a verdict therefore shows neither 12 nor 13. Visits make a single event, dated
  // by the last one: 21 for a first visit, 22 from the second on.
  const events: [eventType: number, eventDesc: string, eventTime?: string, pcRemark?: string][] = [
    [11, '经纪人报备', time],
    [12, '报备有效', verdict === 'valid' ? judgedTime : '', '案场判客通过<br/>带看保护期 30 天'],
    [13, '报备无效', verdict === 'invalid' ? judgedTime : '', reason],
    [isReturn ? 22 : 21, isReturn ? '客户复访' : '客户到访', customer?.lastVisitTime],
    [32, '客户认筹', customer?.reserveTime],
    [33, '客户认购', customer?.subscribeTime],
    [34, '客户签约', customer?.signTime],
  ]
  // The default for `eventTime` must come before the filter and the sort, which calls
  // `localeCompare` on it. Events with equal times keep the order of the list above.
  return events
    .map(([eventType, eventDesc, eventTime = '', pcRemark]) => ({
      eventType,
      eventDesc,
      eventTime,
      pcRemark,
    }))
    .filter(event => event.eventTime)
    .sort((a, b) => b.eventTime.localeCompare(a.eventTime))
}
