/** The time conditions of the board's filter, and the parsing of card settings. */
import { reportError } from '@/platform/log'
import { listOf } from '@/qv-base/http/dataOf'
import { periodName } from '@/qvapp-customer/edit/quantumTime'
import { fieldCodeOf, type TempGroupCondition } from '@/utils/temp-condition'

export const timeFieldCodes = [
  'last_event_time',
  'follow_time',
  'reserve_time',
  'subscribe_time',
  'sign_time',
]
export const DEFAULT_TIME_FIELD = 'last_event_time'
export const PARKING_TIME_FIELD = 'follow_time'

/** The request word of each date tab, by the tab's id. */
export const dateTypeWords: Readonly<Record<string, string>> = {
  0: 'day',
  1: 'week',
  2: 'month',
  3: 'year',
  4: 'total',
}

export type CardConfig = Record<string, any>

export const isTimeCondition = (condition: TempGroupCondition) =>
  timeFieldCodes.includes(fieldCodeOf(condition))

/** Two dates as the first and the last second of the range. */
export const wholeDays = ([start, end]: readonly string[]) => [`${start} 00:00:00`, `${end} 23:59:59`]

export const timeCondition = (fieldCode: string, values: readonly string[]): TempGroupCondition => ({
  fieldCode,
  fieldName: periodName,
  field: periodName,
  fieldFormat: 5,
  isChange: true,
  values: [...values],
})

export function replaceTimeConditionValues(
  conditions: TempGroupCondition[] = [],
  timeField = DEFAULT_TIME_FIELD,
  dates: string[] = [],
): TempGroupCondition[] {
  const values = [...listOf(dates)]
  return listOf(conditions).map(condition =>
    isTimeCondition(condition) && fieldCodeOf(condition) === timeField
      ? { ...condition, fieldCode: timeField, values }
      : condition,
  )
}

/** A card's settings from JSON text or a record; anything unreadable gives an empty record. */
export function parseConfig(config: unknown): CardConfig {
  try {
    const parsed = typeof config === 'string' && config ? JSON.parse(config) : config
    return parsed && typeof parsed === 'object' && !Array.isArray(parsed) ? parsed : {}
  } catch (error) {
    reportError('card config parse', error)
    return {}
  }
}

/** A visit counts for its main salesperson, a customer for the owner. */
export const normalizeWorkQualityRuleByTongValue = (basis: unknown) =>
  basis === 'customer' ? 'belong_sale' : 'main_sale'

const ordinals = ['first', 'second', 'third_more']

export function normalizeCommunicationConfig(config: unknown): CardConfig {
  const given = parseConfig(config)
  const visitTypes = listOf(given.visitTypes).filter(type => ordinals.includes(type))
  return {
    ...given,
    dimension: given.dimension === 'customer' ? 'customer' : 'visit',
    rule: normalizeWorkQualityRuleByTongValue(given.dimension),
    visitTypes: visitTypes.length ? visitTypes : [...ordinals],
    label: given.label === 'standard' ? 'standard' : 'variance',
  }
}
