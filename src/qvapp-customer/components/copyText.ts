import type { CopyField } from '@/api/customerApi'
import { listOf } from '@/qv-base/http/dataOf'

/** What chat apps take. */
export const longestCopy = 3500

/** The chosen fields, a line each. */
export const copyTextOf = (fields: readonly CopyField[]): string =>
  listOf(fields)
    .filter(({ hasShow }) => Number(hasShow) === 1)
    .map(({ fieldName, fieldValue }) => `${fieldName ?? ''}：${fieldValue ?? ''}\n`)
    .join('')
