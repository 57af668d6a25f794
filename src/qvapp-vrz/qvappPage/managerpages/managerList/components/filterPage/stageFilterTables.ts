/*
 * Builds the filter choices of the customer lists, keyed by list type. Small helpers turn value
 * and name pairs into option groups, and the table at the end combines shared groups with those of
 * a single list. A type that is not in the table gives undefined.
 */
import type { FilterOptionGroup, FilterPageGroups } from '@/qvapp-vrz/composables/useFilterPage'
import { customerEnums } from '@/qvapp-vrz/util/customerEnums'
import { reasonOptions } from '@/qvapp-vrz/util/managerConditionTables'

type Choice = [value: string | number, name: string]

/**
 * Repeats `type` in each option, so a picked option tells by itself which filter it belongs to.
 */
const group = (name: string, type: string, choices: Choice[]): FilterOptionGroup => ({
  name,
  list: choices.map(([value, name]) => ({ type, value, name })),
})
/**
 * The order of `values` is the order of the options. A value missing from `customerEnums` would
 * leave its option without a name.
 */
const labelled = (name: string, type: 'intentLevel' | 'cusStage', values: number[]) =>
  group(
    name,
    type,
    values.map(value => [value, customerEnums[type][value]!]),
  )
/**
 * The text serves as both value and label, so rewording a reason also changes the value of its
 * option.
 */
const reasons = (name: string, type: keyof typeof reasonOptions) =>
  group(
    name,
    type,
    reasonOptions[type].map(text => [text, text]),
  )
const times = (...own: Choice[]) => [group('时间', 'time', [[1, '新增时间'], [2, '留电时间'], ...own])]

const intent = labelled('意向等级', 'intentLevel', [4, 3, 2, 1, 0])
/**
 * Four lists share these group objects. A change made to one in place would show in the others.
 */
const common = [
  group('到访状态', 'followStatus', [
    ['-1', '未到访'],
    ['31', '首访'],
    ['32', '复访'],
  ]),
  group('成交状态', 'transStatus', [
    ['-1', '未成交'],
    ['40', '认筹'],
    ['50', '认购'],
    ['60', '签约'],
  ]),
  intent,
]

/** By list type; the empty type is the list of all customers. */
export const stageFilterTables: Record<string, FilterPageGroups | undefined> = {
  '': {
    radioSelectList: [labelled('分配状态', 'cusStage', [3, 1, 0, 2])],
    multiSelectList: common,
    timeSelectList: times([4, '最新到访时间']),
  },
  0: {
    multiSelectList: [...common, reasons('公客池原因', 'backReason')],
    timeSelectList: times([9, '入池时间']),
  },
  1: {
    multiSelectList: [...common, reasons('分配方式', 'assignWay')],
    timeSelectList: times([7, '分配时间']),
  },
  2: {
    multiSelectList: [...common, reasons('垃圾箱原因', 'rubbishReason')],
    timeSelectList: times([10, '进入时间']),
  },
  3: { multiSelectList: [intent], timeSelectList: times() },
}
