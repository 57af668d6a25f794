/** Conditions on texts: an operator and, for two of them, a keyword. */
export const textOperators = [
  { value: 'contains', label: '包含' },
  { value: 'not_contains', label: '不包含' },
  { value: 'is_empty', label: '为空' },
  { value: 'is_not_empty', label: '不为空' },
] as const

export const needsKeyword = (operator: unknown) => operator === 'contains' || operator === 'not_contains'
const isKnown = (operator: unknown) => textOperators.some(({ value }) => value === operator)
const keywordOf = (values: unknown) => String([values].flat()[0] ?? '').trim()

export const isActiveTextFilter = (operator: unknown, values?: unknown) =>
  needsKeyword(operator) ? Boolean(keywordOf(values)) : isKnown(operator)

/** Older conditions name none, or one of their own: with a keyword they meant "contains". */
export const normalizeOperator = (operator: unknown, values?: unknown): string =>
  isKnown(operator) ? String(operator) : keywordOf(values) ? 'contains' : ''

/** "包含：三房", "为空"; "" while the condition says nothing. */
export function textFilterText(operator: unknown, values?: unknown): string {
  if (!isActiveTextFilter(operator, values)) return ''
  const label = textOperators.find(({ value }) => value === operator)!.label
  return needsKeyword(operator) ? `${label}：${keywordOf(values)}` : label
}

/** A name as people read it: records of other systems hold it escaped, or with line breaks. */
export function cleanDisplayText(value: unknown): string {
  let text = String(value ?? '').trim()
  for (let round = 0; round < 2 && /%[\da-f]{2}/i.test(text); round++) {
    try {
      text = decodeURIComponent(text)
    } catch {
      break
    }
  }
  return text
    .replace(/\\[trn]/gi, ' ')
    .replace(/[\r\n\t]+/g, ' ')
    .replace(/\s{2,}/g, ' ')
    .trim()
}
