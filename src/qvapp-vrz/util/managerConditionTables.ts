/** The filter bars of the managers' lists, and the queries that they start from. */
import { formatDate } from '@/utils/date'
import type { ConditionTab, FilterGroup } from '../components/conditions/types'
import type { ConditionValues } from '../components/conditions/useConditions'
import {
  commonFilterCells,
  commonFilterGroups as groups,
  filterCell,
  sortCell,
} from '../qvappPage/pages/customer/filterTables'

/**
 * These texts are both what the filter shows and the values that it selects, so rewording one
 * changes the query.
 */
export const reasonOptions = {
  backReason: ['手动移入', '垃圾箱恢复', '逾期回收'],
  assignWay: ['管理员分配', '系统自动分配', '到访分配', '顾问自拓', '经纪人指定', '公客池抢客'],
  rubbishReason: ['手动移入', '自动移入'],
}

/**
 * The field is part of the id because "手动移入" occurs under `backReason` and `rubbishReason`; the
 * text alone would give two options the same id.
 */
const reasons = (field: keyof typeof reasonOptions, name: string): FilterGroup => ({
  id: field,
  name,
  actionType: 'multi',
  children: reasonOptions[field].map(text => ({ id: `${field}${text}`, name: text, value: text, field })),
})

/**
 * Adds one more time to the common choices. The children go into a new array, so the shared group
 * stays unchanged for the other bars.
 */
const timeWith = (name: string, value: number): FilterGroup => ({
  ...groups.time,
  children: [...groups.time.children!, { id: `time${value}`, name, value, field: 'time' }],
})

const { source, knowWay } = commonFilterCells
const consultant: ConditionTab = { ...commonFilterCells.consultant, id: 2 }
/**
 * Built on the source cell: whatever is not overridden here, it takes from there.
 */
const field: ConditionTab = { ...source, id: 7, type: 'field', text: '客户描摹', field: 'filtCusFields' }

type Sort = [label: string, value: number]
/**
 * The number is the sort code. These three are shared by the customer bars, which list them in
 * different orders.
 */
const added: Sort = ['最新新增', 1]
const visited: Sort = ['最新到访', 3]
const followed: Sort = ['最新跟进', 4]

/**
 * The groups in `own` join the intention group in the last cell. Lists without a consultant cell
 * pass false.
 */
const customerBar = (sorts: Sort[], hasConsultant: boolean, ...own: FilterGroup[]) => [
  sortCell(...sorts),
  ...(hasConsultant ? [consultant] : []),
  source,
  knowWay,
  field,
  filterCell(groups.intention, ...own),
]

function clueBar(isFollowed: boolean): ConditionTab[] {
  // Clue lists number their sorts differently: 3 is "最新分配" here but "最新到访" in the customer bars,
  // where "最新分配" is 5. Codes must not be carried over from one to the other.
  const sort = sortCell(added, ['最近访问', 2], ...(isFollowed ? [['最新分配', 3] as Sort] : []))
  // Copies the options to set their field to `sortType`, leaving the cell from `sortCell`
  // untouched.
  return [
    { ...sort, data: sort.data!.map(option => ({ ...option, field: 'sortType' })) },
    ...(isFollowed ? [consultant] : []),
    source,
    knowWay,
    { id: 8, type: 'timePicker', text: '时间', componentType: 'timePicker', field: 'selectTime' },
  ]
}

/** By list type. The customer status has no cell, because the chips under the bar choose it. */
export const managerConditionTables: Record<string, ConditionTab[]> = {
  '': customerBar([added, followed, visited], true, groups.masterOrExempt, groups.time),
  0: customerBar(
    [['最新入池', 7], added, visited],
    false,
    groups.master,
    reasons('backReason', '公客池原因'),
    timeWith('入池时间', 9),
  ),
  1: customerBar(
    [followed, added, visited, ['最新分配', 5]],
    true,
    groups.masterOrExempt,
    reasons('assignWay', '分配方式'),
    timeWith('分配时间', 7),
  ),
  2: customerBar(
    [['最新进入', 8], added],
    false,
    reasons('rubbishReason', '垃圾箱原因'),
    timeWith('进入时间', 10),
  ),
  3: customerBar([added, visited], false, groups.time),
  4: customerBar([added, followed, visited], true, groups.master, groups.time),
  5: customerBar([added, followed, visited], true, groups.master, groups.time),
  6: clueBar(false),
  7: clueBar(true),
}

/** The times of the clue bar's range cell; an open end is left out. */
export const clueTimes = ({ selectTime }: ConditionValues) => ({
  startTime: selectTime?.startTime ? `${formatDate(selectTime.startTime, 'YYYY-MM-DD')} 00:00:00` : undefined,
  endTime: selectTime?.endTime ? `${formatDate(selectTime.endTime, 'YYYY-MM-DD')} 23:59:59` : undefined,
})
