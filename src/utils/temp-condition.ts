import { reportError } from '@/platform/log'

/** One condition of a customer filter. New records carry both spellings of their keys. */
export interface TempGroupCondition {
  fieldCode?: string
  filedCode?: string
  fieldName?: string
  filed?: string
  field?: string
  /** 1 one option, 2 several, 3 text, 5 time, 6 and 7 numbers, 8 and 9 one or several of a tree, -1 none. */
  fieldFormat?: number | string
  values?: any[]
  operator?: string
  dynamicsTime?: { timeType?: string | number; variable?: unknown }
  isChange?: boolean
  supportOther?: boolean | number
  otherContent?: string
  fullValues?: any[]
  path?: unknown
  descVal?: string
}

/** Some services misspell the key. */
export const fieldCodeOf = (
  condition: Pick<TempGroupCondition, 'fieldCode' | 'filedCode'> | null | undefined,
) => condition?.fieldCode || condition?.filedCode || ''

/** Conditions of one field become one. */
export function mergeTempConditions(conditions: unknown): TempGroupCondition[] {
  try {
    const merged = new Map<string, TempGroupCondition>()
    for (const condition of copyOf(conditions)) {
      const code = fieldCodeOf(condition)
      if (!code) continue
      const kept = merged.get(code)
      if (kept) mergeInto(kept, condition)
      else merged.set(code, condition)
    }
    return [...merged.values()]
  } catch (error) {
    reportError('conditions that do not merge', error)
    return []
  }
}

function mergeInto(kept: TempGroupCondition, later: TempGroupCondition) {
  switch (String(later.fieldFormat)) {
    case '1':
    case '5':
      kept.values = later.values
      kept.descVal = later.descVal
      break
    case '2':
      kept.values = [...new Set([...(kept.values ?? []), ...(later.values ?? [])])]
      kept.descVal = joinedText(kept, later)
      break
    case '3':
      kept.values = later.values
      kept.operator = later.operator
      kept.descVal = later.descVal
  }
}

/** None unless both have one: half of the text would be wrong. */
const joinedText = (...conditions: TempGroupCondition[]) =>
  conditions.every(({ descVal }) => descVal)
    ? [...new Set(conditions.flatMap(({ descVal }) => descVal!.split('|').filter(Boolean)))].join('|')
    : undefined

/** The form in which conditions are stored and sent: both spellings, a number as format, a list of values. */
export function normalizeTempConditions(conditions: unknown): TempGroupCondition[] {
  return copyOf(conditions).map(condition => {
    const code = fieldCodeOf(condition)
    const name = condition.fieldName || condition.filed || condition.field || ''
    const format = Number(condition.fieldFormat)
    return {
      ...condition,
      fieldCode: code,
      filedCode: code,
      fieldName: name,
      filed: name,
      field: name,
      fieldFormat: Number.isNaN(format) ? condition.fieldFormat : format,
      values: [condition.values ?? []].flat(),
    }
  })
}

const copyOf = (conditions: unknown): TempGroupCondition[] =>
  Array.isArray(conditions) ? JSON.parse(JSON.stringify(conditions)).filter(Boolean) : []
