/** The values of a card's settings popup: how they are read from the settings, checked and written back. */
import { listOf } from '@/qv-base/http/dataOf'
import { isEmpty } from '@/utils/looseFields'
import { normalizeWorkQualityRuleByTongValue, type CardConfig } from '../utils/condition'

interface Choice {
  key: string | number
  label: string
}

/**
 * The bounds may be text while they are edited. Only ranges with `sel` are checked and written,
 * and the mark itself is not stored.
 */
export interface TimeRange {
  start: number | string | null
  end: number | string | null
  sel?: boolean
}

export interface EditValues {
  svalue?: string
  showValue?: (string | number)[]
  wechatStatusTypes?: string[]
  tongValue?: string
  showNum?: string | number
  managev?: string[]
  salev?: string[]
  visit?: string[]
  visitValue?: string
  showTagValue?: string
  latitudeValue?: string
  rules?: string[]
  ranges?: TimeRange[]
  rule?: string
}
export type Slot = keyof EditValues

/** A section of the popup: the settings key that it edits, and what it offers. */
export interface Setting {
  key: string
  options?: readonly Choice[]
  title?: string
  /** Choosing nothing keeps the stored choice. */
  keepsEmpty?: boolean
}
export type Settings = Partial<Record<Slot, Setting>>

/**
 * Keys come out as text, and whole-number keys in ascending order whatever order they are written
 * in, so 10 cannot be offered before 3.
 */
export const choices = (labels: Record<string, string>) =>
  Object.entries(labels).map(([key, label]) => ({ key, label }))
export const rowCounts: Setting = { key: 'limit', options: choices({ 3: '3条', 6: '6条', 10: '10条' }) }
export const orders = choices({ best: '最好', worst: '最差' })
export const ordinals = choices({ first: '首访', second: '复访', third_more: '三访+' })

/**
 * Has to name every slot of `EditValues` that holds an array. Those read as an empty list when
 * their key is missing, the others as empty text.
 */
export const listSlots: Slot[] = [
  'showValue',
  'wechatStatusTypes',
  'managev',
  'salev',
  'visit',
  'rules',
  'ranges',
]
const entriesOf = (settings: Settings) => Object.entries(settings) as [Slot, Setting][]
const isNothing = (value: unknown) => Array.isArray(value) && !value.length

/**
 * Lists are copied, so ticking in the popup does not change `config`.
 */
export function readValues(settings: Settings, config: CardConfig): EditValues {
  const values = Object.fromEntries(
    entriesOf(settings).map(([slot, { key }]) => [
      slot,
      listSlots.includes(slot) ? [...listOf(config[key])] : (config[key] ?? ''),
    ]),
  ) as EditValues
  // Only chosen ranges are ever stored, so all start ticked. Copying each one keeps edits to its
  // bounds out of `config` too.
  if (values.ranges) values.ranges = values.ranges.map(range => ({ ...range, sel: true }))
  return values
}

/** The settings keys to change. A slot without a value leaves its key as it is. */
export function writeValues(settings: Settings, values: EditValues): CardConfig {
  // The rule follows from `tongValue` alone; a `rule` in `values` is ignored. A blank bound would
  // become 0 here, so `problemOf` has to be asked first.
  const result: EditValues = {
    ...values,
    ranges: values.ranges
      ?.filter(({ sel }) => sel)
      .map(({ start, end }) => ({ end: Number(end), start: Number(start) })),
    rule: normalizeWorkQualityRuleByTongValue(values.tongValue),
  }
  return Object.fromEntries(
    entriesOf(settings).flatMap(([slot, { key, keepsEmpty }]) =>
      isEmpty(result[slot]) || (keepsEmpty && isNothing(result[slot])) ? [] : [[key, result[slot]]],
    ),
  )
}

/**
 * Cards of other types may be saved with none of these lists filled.
 */
const needsFigures = [
  'visit',
  'follow',
  'intent',
  'deal',
  'work_performance',
  'work_quality',
  'usage',
  'lunex_visit',
  'beta_usage',
]

/** Why the values cannot be saved; empty when they can. */
export function problemOf(type: string, values: EditValues): string {
  const { ranges = [], showValue = [], wechatStatusTypes = [], managev = [], salev = [] } = values
  const ticked = ranges.filter(({ sel }) => sel)
  // Comes first, so a ticked range with an open bound is reported before any missing choice.
  // Unticked ranges may stay incomplete.
  if (ticked.some(({ start, end }) => isEmpty(start) || isEmpty(end))) return '请完善展示数据时间范围'
  if (type === 'receiption_time' && !ticked.length) return '至少选择一个展示时间段'
  // The four lists count together: one entry in any of them is enough.
  if (needsFigures.includes(type) && ![...showValue, ...wechatStatusTypes, ...managev, ...salev].length)
    return '至少选择一个展示数据'
  // Matches only when `special` is the sole entry; `special,first` passes.
  if (type === 'visit' && values.svalue === 'customer_num' && showValue.join() === 'special')
    return '除特殊来访外，至少选择一个展示数据'
  return ''
}
