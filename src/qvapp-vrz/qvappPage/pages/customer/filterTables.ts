/** The filter cells of the consultant's lists, and how the bar's report becomes a list query. */
import type {
  ConditionTab,
  FilterGroup,
  FilterOption,
  SortOption,
} from '@/qvapp-vrz/components/conditions/types'
import type { ConditionValues } from '@/qvapp-vrz/components/conditions/useConditions'
import type { Id, TreeNode } from '@/qvapp-vrz/util/api/records'
import { customerEnums } from '@/qvapp-vrz/util/customerEnums'
import { formatDate } from '@/utils/date'
import { deepClone } from '@/utils/deepClone'

/**
 * The fourth item overrides the group's field. It is needed where choices of one group set
 * different query keys, as `jointMaster` and `exemptionLate` do.
 */
type Choice = [id: string, name: string, value: unknown, field?: string]

/**
 * Turns the short tuples into a filter group. A choice of three items takes the group's `field`:
 * 新增时间 gets `time`, while 主客户 keeps its own `jointMaster`.
 */
const group = (
  [id, name, type]: [string, string, string],
  actionType: FilterGroup['actionType'],
  field: string,
  choices: Choice[],
): FilterGroup => ({
  id,
  name,
  type,
  value: '',
  actionType,
  children: choices.map(([id, name, value, ownField = field]) => ({ id, name, value, field: ownField })),
})

/**
 * Fixes the component type first, so that each kind of cell has its own short maker. `field` is
 * also the key under which `filterReportToQuery` finds the cell's report. A `filtrate` cell starts
 * from an empty object, the others from an empty list.
 */
const cell =
  (componentType: ConditionTab['componentType']) =>
  (id: number, type: string, text: string, field: string, data: unknown[] = []): ConditionTab => ({
    id,
    type,
    text,
    componentType,
    field,
    data,
    defaultValue: componentType === 'filtrate' ? {} : [],
  })
const [filtrateCell, sourceCell] = [cell('filtrate'), cell('source')]

/** The first choice is the starting one. */
export const sortCell = (...choices: [label: string, value: number][]): ConditionTab => ({
  ...cell('sort')(1, 'sort', '排序', 'sortTime'),
  data: choices.map<SortOption>(([label, value]) => ({ label, value, field: 'sort' })),
  defaultValue: [choices[0][1]],
})
/**
 * A list's mixed groups share this one cell, so their choices arrive together under
 * `report.filter` and are told apart by the field of each option.
 */
export const filterCell = (...groups: FilterGroup[]) => filtrateCell(6, 'filter', 'filter', 'filter', groups)

const master: Choice = ['customerTypeC02', '主客户', 1, 'jointMaster']
const exempt: Choice = ['customerTypeC01', '免逾期客户', 1, 'exemptionLate']
/**
 * The group's own field is empty, so every choice passed here must name its field. Otherwise its
 * value would be written under an empty key.
 */
const customerType = (...choices: Choice[]) =>
  group(['customerTypeG01', '客户类型', 'customerTypeG'], 'multi', '', choices)
/**
 * These choices don't become a query key named `time`. The report brings them in `timeList`, and
 * their value ends up in `timeType`.
 */
const time = (...choices: Choice[]) => group(['timeG012', '时间', 'timeG'], 'radioTime', 'time', choices)
const added: Choice = ['timeC01', '新增时间', 1]

/**
 * Ids are counted from the position or the level: status 20 at position 0 becomes
 * `customerStatusC01`, and intention level 0 becomes `intentionC05`. Reordering the status codes
 * would therefore change their ids. Percentages are sent as fractions, so `<25%` has the value
 * 0.25.
 */
export const commonFilterGroups = {
  status: group(
    ['customerStatusG01', '客户状态', 'customerStatus'],
    'multi',
    'cusStatus',
    [20, 31, 32, 40, 50, 60].map((code, at) => [
      `customerStatusC0${at + 1}`,
      customerEnums.customerStatus[code]!,
      code,
    ]),
  ),
  intention: group(
    ['intentionG01', '意向等级', 'intentionG'],
    'multi',
    'intentLevel',
    [0, 1, 2, 3, 4].map(level => [`intentionC0${5 - level}`, customerEnums.intentLevel[level]!, level]),
  ),
  master: customerType(master),
  masterOrExempt: customerType(master, exempt),
  time: time(added, ['timeC05', '最新到访时间', 4], ['timeC04', '最新跟进时间', 5]),
  perfection: group(
    ['cusPerfection', '客户资料完善度', 'customerTypeG'],
    'radio',
    'perfectScale',
    [25, 50, 75, 100].map((percent, at) => [`cusPerfection0${at + 1}`, `<${percent}%`, percent / 100]),
  ),
  expireDay: {
    ...group(['expireDayG01', '逾期时间', 'expireDayG'], 'input', '', []),
    field: 'expireDay',
    placeholder: '输入即将逾期天数',
    suffix: '天后逾期',
  },
}
const groups = commonFilterGroups

export const commonFilterCells = {
  consultant: cell('choose')(101, 'consultant', '服务顾问', 'saleIds'),
  customerStatus: filtrateCell(2, 'customerStatus', '客户状态', 'cusStatus', [groups.status]),
  intention: filtrateCell(3, 'intention', '意向等级', 'intentLevel', [groups.intention]),
  source: sourceCell(4, 'source', '客户来源', 'channelIds'),
  knowWay: sourceCell(5, 'knowWay', '认知途径', 'knowWays'),
}
const { intention, source, knowWay } = commonFilterCells
/**
 * Follows the order in which the cells are declared above. A cell added there joins all three
 * overdue tables.
 */
const common = Object.values(commonFilterCells)
const cusFields = sourceCell(7, 'field', '客户描摹', 'filtCusFields')

/**
 * The lists differ in their extras: `follow` has no sort cell but offers the exemption choice, and
 * `futureOverdue` adds the input for days until expiry.
 */
export const overdueFilterTables = {
  overdue: [sortCell(['最近回收', 1]), ...common, filterCell(groups.master, groups.time, groups.perfection)],
  follow: [...common, filterCell(groups.masterOrExempt, groups.time, groups.perfection)],
  futureOverdue: [
    sortCell(['最近逾期', 1]),
    ...common,
    filterCell(groups.master, groups.expireDay, groups.time, groups.perfection),
  ],
}

/** By tab. The customer status has no cell, because the chips under the bar choose it. */
export const customerListFilterTables: Record<1 | 2 | 3, ConditionTab[]> = {
  1: [
    sortCell(['最新新增', 1], ['最近访问', 2]),
    source,
    knowWay,
    cusFields,
    filterCell(
      group(['leavePhoneG01', '留电情况', 'leavePhoneG'], 'radio', 'leavePhone', [
        ['leavePhoneC01', customerEnums.hasPhone[1]!, 1],
      ]),
      time(added),
    ),
  ],
  2: [
    sortCell(['最新跟进', 4], ['最新新增', 1], ['最新到访', 3]),
    intention,
    source,
    knowWay,
    cusFields,
    filterCell(groups.masterOrExempt, groups.time, groups.perfection),
  ],
  3: [
    sortCell(['最新入池', 7], ['最新新增', 1], ['最新到访', 3]),
    intention,
    source,
    knowWay,
    cusFields,
    filterCell(
      groups.master,
      group(
        ['backReasonG01', '公客池原因', 'backReasonG'],
        'multi',
        'backReason',
        ['手动移入', '垃圾箱恢复', '逾期回收'].map((text, at) => [`backReasonC0${at + 1}`, text, text]),
      ),
      group(['backCountG01', '入池次数', 'backCountG'], 'radio', 'backCountType', [
        ['backCountC01', '1次', 1],
        ['backCountC02', '2次', 2],
        ['backCountC03', '3次及以上', 3],
      ]),
      groups.time,
    ),
  ],
}

/** The chosen ids, each after the ids of the groups above it, and every id once. */
function buildFiltCusFieldsWithParents(
  chosen: readonly Id[] | null | undefined,
  tree: readonly TreeNode[] | null | undefined,
): Id[] {
  // Ids are compared as text, since the tree and the report may hold the same id as a number and
  // as a string.
  const wanted = new Set((chosen ?? []).map(String))
  const walk = (nodes: readonly TreeNode[] | null | undefined): Id[] =>
    (nodes ?? []).flatMap(node => {
      // Children are walked first, because a parent is kept for the sake of a chosen descendant.
      // With 11 and 12 chosen, group 1 gives 1, 11, 12, and group 2, whose child 21 isn't chosen,
      // gives nothing.
      const below = walk(node.children)
      return below.length || wanted.has(String(node.id)) ? [node.id, ...below] : []
    })
  // Chosen ids are appended so that those the tree lacks, or all of them when there is no tree,
  // still reach the query. The map keeps an id's first place but its last value: a tree id 11 also
  // chosen as '11' stays in the tree's place and is sent as '11'.
  return [...new Map([...walk(tree), ...(chosen ?? [])].map(id => [String(id), id])).values()]
}

/** `defaults` with the bar's choices written in. `fieldTree` holds the options of the customer-field cell. */
export function filterReportToQuery(
  defaults: Record<string, any>,
  report: ConditionValues = {},
  fieldTree?: readonly TreeNode[] | null,
): Record<string, any> {
  // The defaults may be a shared constant such as `followedDefaults`, so the choices are written
  // into a copy.
  const query = deepClone(defaults)
  if (report.sortTime?.field) query[report.sortTime.field] = report.sortTime.value
  // These three cells report their options under `select`. Each option carries its own field, so
  // they can be handled alike.
  const options: FilterOption[] = ['cusStatus', 'intentLevel', 'filter'].flatMap(
    key => report[key]?.select ?? [],
  )
  // The default decides how a value is written. `intentLevel` starts as a list, so 0 and 1 give
  // [0, 1]; `jointMaster` starts as 0 and is replaced by 1. A multiple choice whose default isn't
  // a list would keep just the last value.
  for (const { field = '', value } of options)
    query[field] = Array.isArray(query[field]) ? [...query[field], value] : value

  // Only the first range counts. Without one, the time fields of the defaults stay.
  const range: FilterOption | undefined = report.filter?.timeList?.[0]
  if (range) {
    query.timeType = range.value
    query.startTime = `${formatDate(range.startTime, 'YYYY-MM-DD')} 00:00:00`
    // A range without an end covers its starting day: 5 May runs from 00:00:00 to 23:59:59 of that
    // day.
    query.endTime = `${formatDate(range.endTime || range.startTime, 'YYYY-MM-DD')} 23:59:59`
  }
  // Here the chosen ids replace the default list instead of being added to it. They are copied, so
  // the query doesn't share its lists with the bar.
  for (const key of ['saleIds', 'channelIds', 'knowWays']) if (report[key]) query[key] = [...report[key]]
  if (report.filtCusFields)
    query.filtCusFields = buildFiltCusFieldsWithParents(report.filtCusFields, fieldTree)
  return query
}
