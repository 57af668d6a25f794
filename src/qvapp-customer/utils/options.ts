/** Option tables that the data board and its drill-downs share with the customer filters. */

/** Conditions on these fields are times. */
export const timeTypeList = [
  { id: 'last_event_time', label: '按来访时间', checked: true },
  { id: 'follow_time', label: '按跟进时间', checked: true },
  { id: 'reserve_time', label: '按认筹时间', checked: true },
  { id: 'subscribe_time', label: '按认购时间', checked: true },
  { id: 'sign_time', label: '按签约时间', checked: true },
]

/**
 * The same values as `type` in `visitList`, in the same order; a type added to one list does not
 * appear in the other by itself.
 */
export const visitTypes = ['first', 'second', 'third_more']
/**
 * The ids are strings and do not follow the order of the rows: third_more has '1', while first and
 * second have '11' and '12'.
 */
export const visitList = [
  { label: '首访', id: '11', type: 'first' },
  { label: '复访', id: '12', type: 'second' },
  { label: '三访+', id: '1', type: 'third_more' },
]

export const tonglist = [
  { label: '来访单', key: 'visit' },
  { label: '客户', key: 'customer' },
]
/**
 * The keys are those of `tonglist`; only the label of 'customer' differs, 客户单 here and 客户 there.
 */
export const communicationTonglist = [
  { label: '来访单', key: 'visit' },
  { label: '客户单', key: 'customer' },
]

export const showTagList = [
  { label: '方差', key: 'variance' },
  { label: '行业标杆值', key: 'standard' },
]
export const priorityLatitudeList = [
  { label: '全部', key: 'all' },
  { label: '卖点', key: 'sell_point' },
]

/**
 * Looks up the label for a reason code. Two codes, effective_other and invalid_other, share the
 * label 其他, so a label cannot be turned back into its code. A code that is not listed gives
 * undefined at run time, although the type promises a string.
 */
export const specialVisitReasonLabels: Readonly<Record<string, string>> = {
  front_desk_triage_error: '前台分诊错误',
  not_actually_arrived: '实际未到院',
  direct_treatment_without_communication: '到院未沟通，直接执行项目',
  on_leave: '休假',
  hair_removal: '脱毛',
  other_customer_together: '和其他客户一批',
  join_activity: '参加活动',
  get_information: '拿资料',
  old_customer: '老客户',
  unable_receive: '来访量大来不及接',
  effective_other: '其他',
  invalid_other: '其他',
  competitive_review: '竞品踩盘',
  no_pricing_calculated: '没有算价',
  no_listen_explain: '不听讲解',
  borrowing_toilet: '借厕所',
  no_look_room: '不看样板间',
  sync_delay: '来访单同步不及时',
}
