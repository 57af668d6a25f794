import type { StatPage } from '@/api/vureDir'
import { listOf } from '@/qv-base/http/dataOf'

/** The rows of a response that is either a list or a page. */
export const rowsOf = <T>(data: T[] | StatPage<T> | null | undefined): T[] =>
  listOf(Array.isArray(data) ? data : data?.content)
