/** Decides which fields of the review form are shown, given the answers so far. */
import type { SkipQuestionRule } from '@/api/pankeApi'
import { splitList } from '@/utils/looseFields'

interface Condition {
  name?: string
  rule?: { fieldId?: string; values?: { valueId?: string }[] | null } | null
}

/** Repeats a replacement until it changes nothing, so malformed text always ends. */
function settle(text: string, pattern: RegExp, replace: (...match: string[]) => string): string {
  // Each match is replaced by something shorter, so the loop ends; an empty text skips it and
  // comes back as it is.
  for (let before = ''; before !== text;) {
    before = text
    text = text.replace(pattern, replace)
  }
  return text
}

/**
 * Takes a text of 0, 1, &, | and brackets. Innermost brackets go first, then & before |: '1|0&0'
 * becomes '1|0', then '1'. Malformed parts match no pattern and stay in the text, so the result is
 * not '1'.
 */
function reduce(text: string): string {
  const flat = settle(text, /\(([^()]+)\)/g, (_, inner) => reduce(inner))
  const products = settle(flat, /([01])&([01])/, (_, a, b) => (a === '1' && b === '1' ? '1' : '0'))
  return settle(products, /([01])\|([01])/, (_, a, b) => (a === '1' || b === '1' ? '1' : '0'))
}

export const getFieldValueId = (field: { valueId?: string }) => splitList(field.valueId)

export function createSkipQuestion<F extends { fieldId: string }>(options: {
  conditions?: readonly SkipQuestionRule[] | null
  getFieldValueId(field: F): string[]
}) {
  // Returns the ids of the shown fields in form order. Conditions read the answers of all given
  // fields, including those that are hidden themselves.
  function exec(fields: readonly F[], presets?: readonly F[] | null): string[] {
    const holds = (condition: Condition | null) => {
      const { fieldId, values } = condition?.rule ?? {}
      const isTested = (field: F) => field.fieldId === fieldId
      // A field of the form wins even when it has no answer yet; presets count just for fields the
      // form lacks.
      const tested = fields.find(isTested) ?? presets?.find(isTested)
      const chosen = tested ? options.getFieldValueId(tested) : []
      return (values ?? []).some(value => chosen.includes(value?.valueId as string))
    }
    const isShown = ({ fieldId }: F) => {
      const rule = options.conditions?.find(one => one?.fieldId === fieldId)
      const conditions: Condition[] = rule?.conditions ?? []
      // Comes before the relation checks, so a field without conditions is shown whatever its
      // relation says.
      if (!rule || !conditions.length) return true
      if (rule.relation === 'all') return conditions.every(holds)
      if (rule.relation === 'any') return conditions.some(holds)
      if (rule.relation !== 'custom') return false
      const held = conditions.filter(holds).map(({ name }) => name)
      const expression = String(rule.relationValue ?? '').replace(/\s/g, '')
      // Letters are looked up one by one, and a name that does not hold or is unknown becomes 0.
      // Digits pass through, so a rule may contain a literal 1. Anything that does not reduce to
      // exactly '1' hides the field.
      return reduce(expression.replace(/[a-z]/g, name => (held.includes(name) ? '1' : '0'))) === '1'
    }
    return fields.filter(isShown).map(({ fieldId }) => fieldId)
  }
  return { exec }
}
