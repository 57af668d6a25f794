/** The wheels of the sort and visit-stage popup. */
import { visitOptions } from './enum'

const risk = { label: '按预警数量排序', value: 'risk' }
const special = { label: '按特殊来访占比排序', value: 'special' }

const ruleOptions = {
  transfer_process: [
    { label: '按转化率排序', value: 'transfer' },
    { label: '按首访时长排序', value: 'duration' },
    { label: '按服务分排序', value: 'score' },
    { label: '按录音覆盖率排序', value: 'cover' },
  ],
  risk_warning: [risk, special],
  risk_warning_detail: [risk],
  risk_warning_special: [special],
}
const sortOptions = [
  { label: '从高到低', value: '-1' },
  { label: '从低到高', value: '1' },
]

export type SortType = keyof typeof ruleOptions
export type SelectOptions =
  | { type: 'visit'; curVisitIndex?: string }
  | { type: 'sort'; sortType: SortType; curRuleIndex?: string; curSortIndex?: string }

export interface SortChoice {
  rule: string
  sort: string
  name: string
}

/** The wheels, and the values they open on; a stored key that a wheel lacks gives its first row. */
export function wheelsOf(options: SelectOptions) {
  const [columns, keys] =
    options.type === 'visit'
      ? [[visitOptions], [options.curVisitIndex]]
      : [
          [ruleOptions[options.sortType], sortOptions],
          [options.curRuleIndex, options.curSortIndex],
        ]
  const values = columns.map(
    (rows, at) => (rows.find(row => row.value === String(keys[at])) ?? rows[0]).value,
  )
  return { columns, values }
}
