/** What the overdue list shows and asks for, by role and kind. */
import type {
  FilterOption,
  FilterOptionGroup,
  FilterPageGroups,
  SelectFilterList,
} from '@/qvapp-vrz/composables/useFilterPage'
import { customerCenterApi } from '@/qvapp-vrz/util/api/customerCenter'
import type { Id } from '@/qvapp-vrz/util/api/records'
import { formatDate } from '@/utils/date'
import { commonFilterGroups } from '../../pages/customer/filterTables'
import { type OverdueKind, overdueKinds } from '../../pages/customer/overdueKinds'

export interface OverdueListPreset extends OverdueKind {
  /** 1 and 12 order, 2 sales team, 11 filter page, 3 source, 4 know-way. */
  filterIds: number[]
  groups: FilterPageGroups
}

export const sortColumns = [
  { label: '最近回收', value: 1 },
  { label: '最早回收', value: 2 },
]

/**
 * Reshapes a shared filter table for the filter page. Each option's `field` becomes its `type`,
 * which overdueQuery later uses as the name of the query field. A table without children gives an
 * empty list.
 */
const groupOf = (key: keyof typeof commonFilterGroups): FilterOptionGroup => {
  const { name, children } = commonFilterGroups[key]
  return { name, list: (children ?? []).map(({ field, name, value }) => ({ type: field!, name, value })) }
}
/**
 * The names are matched to the keys by position, so both lists must keep the same order.
 */
const [master, status, intention, time] = (['master', 'status', 'intention', 'time'] as const).map(groupOf)
/**
 * Each text is both the label and the value sent with the query, so rewording one changes the
 * request.
 */
const assignWays = ['管理员分配', '系统自动分配', '到访分配', '顾问自拓', '经纪人指定', '公客池抢客']
const allocation = {
  name: '分配方式',
  list: assignWays.map(name => ({ type: 'assignWay', name, value: name })),
}

export const consultantGroups = {
  radioSelectList: [master],
  multiSelectList: [status, intention],
  timeSelectList: [time],
}
/**
 * Spread after the entries of overdueKinds in the presets, so these fields win over any of the
 * same name there.
 */
const consultant = { filterIds: [11, 12, 3, 4], groups: consultantGroups }
/**
 * Adds the allocation group and one more time option. The time group is copied, so the
 * consultants' filter does not gain the option.
 */
const managerGroups = {
  radioSelectList: [master],
  multiSelectList: [status, intention, allocation],
  timeSelectList: [{ ...time, list: [...time.list, { type: 'time', name: '分配时间', value: 7 }] }],
}

/** The key, role and kind, is also the filter page's `filterType`. */
export const presets = new Map<string, OverdueListPreset>(
  Object.entries({
    'ZYGW-follow': {
      ...overdueKinds.follow,
      ...consultant,
      groups: { ...consultantGroups, radioSelectList: [groupOf('masterOrExempt')] },
    },
    'ZYGW-futureOverdue': { ...overdueKinds.futureOverdue, ...consultant },
    'ZYGW-overdue': { ...overdueKinds.overdue, ...consultant },
    'XSJL-overdue': {
      title: '逾期客户',
      cardType: 'overdue',
      hint: '客户已逾期，请督促顾问跟进或重新分配',
      request: customerCenterApi.manageExpiredCus,
      filterIds: [2, 11, 3, 4],
      groups: managerGroups,
    },
    'XSJL-noOverdue': {
      title: '免逾期客户',
      cardType: 'noOverdue',
      hint: '设置为免逾期的客户不再参与逾期限制',
      request: customerCenterApi.overdueExemption,
      filterIds: [1, 2, 11, 3, 4],
      groups: managerGroups,
    },
  } satisfies Record<string, OverdueListPreset>),
)

export interface OverdueFilterData {
  filter?: SelectFilterList
  sortTime?: { value: number }
  saleIds?: Id[]
  channelIds?: Id[]
  knowWays?: Id[]
}

/**
 * Widens the range to whole days, from the first second of the start day to the last second of the
 * end day, so that both days count in full.
 */
const timeFields = ({ value, startTime, endTime }: FilterOption) => ({
  timeType: value,
  startTime: `${formatDate(startTime, 'YYYY-MM-DD')} 00:00:00`,
  endTime: `${formatDate(endTime, 'YYYY-MM-DD')} 23:59:59`,
})

/**
 * Starts from defaults, lays the chosen options over them by `type` and adds the time range last.
 * With no input the id lists are empty and no time fields are sent.
 */
export function overdueQuery({
  filter,
  sortTime,
  saleIds = [],
  channelIds = [],
  knowWays = [],
}: OverdueFilterData) {
  const query: Record<string, any> = { sort: sortTime?.value, saleIds, channelIds, knowWays, jointMaster: 0 }
  // These fields start as arrays, which marks them as able to hold several values.
  for (const key of ['assignWay', 'intentLevel', 'followStatus', 'transStatus', 'cusStatus']) query[key] = []
  // Options of an array field are collected, so two assignWay options give a list of two. For any
  // other type the later option replaces the earlier, and radio options come after the multiple
  // ones.
  for (const { type, value } of [...(filter?.multiList ?? []), ...(filter?.radioList ?? [])])
    query[type] = Array.isArray(query[type]) ? [...query[type], value] : value
  // Only the first time option is used.
  const range = filter?.timeList[0]
  return { ...query, ...(range && timeFields(range)) }
}
