/*
 * Turns a visit record into labelled rows for display. `computedFields` first settles the one
 * value that depends on the view, then lists the rows in a fixed order and finally drops those
 * with an empty value unless the view is 'detail'. Phone numbers of the visitor and the agent go
 * through the caller's `showPhone`, so the caller decides how they appear.
 */
import type { Fact } from '@/qvapp-vrz/components/visit/VisitFactRows.vue'
import type { VisitDetail } from '@/qvapp-vrz/util/api/visitRecords'
import { customerPhoneText } from '@/utils/customerText'
import { type DateValue, formatDate } from '@/utils/date'

/** A server time without its seconds. */
export const toMinute = (time: DateValue) => formatDate(time, 'YYYY-MM-DD HH:mm')

/** The rows of the reception card; only the detail view keeps those without a value. */
export function computedFields(
  info: VisitDetail,
  type: string | undefined,
  visitPhone: string,
  showPhone: (phone?: string) => string,
): (Fact & { isMore?: boolean })[] {
  // A count that is missing, 0 or not a number yields no rows at all, even in the detail view.
  if (!Number(info.visitFollowCount)) return []
  const snapshots = info.visitFollowSnapshots ?? []
  // The detail view shows the first snapshot's time. Elsewhere '-' keeps the row alive through the
  // final filter, while '' lets it be dropped when there are no snapshots and the type isn't
  // 'edit'.
  const visitTime =
    type === 'detail' ? toMinute(snapshots[0]?.followTime) : type === 'edit' || snapshots.length ? '-' : ''
  return [
    { label: '到访次数', value: `第 ${info.visitFollowCount} 次` },
    { label: '到访时间', value: visitTime, isMore: snapshots.length > 0 },
    { label: '登记方式', value: info.registerAway },
    { label: '登记时间', value: toMinute(info.registerTime) },
    { label: '经纪人类型', value: info.agentChannel },
    {
      label: '经纪人信息',
      value: info.agentName && info.agentPhone && `${info.agentName} ${showPhone(info.agentPhone)}`,
    },
    {
      label: '经纪人上线',
      value: info.parentAgents?.map(one =>
        [one.parentAgentIden, one.parentAgentName, customerPhoneText(one.parentAgentPhone)].join('-'),
      ),
    },
    { label: '分配顾问时间', value: toMinute(info.allotTime) },
    { label: '接待开始时间', value: toMinute(info.receiveStart) },
    { label: '接待结束时间', value: toMinute(info.receiveEnd) },
    { label: '登记手机', value: showPhone(visitPhone) },
  ].filter(row => type === 'detail' || row.value)
}
