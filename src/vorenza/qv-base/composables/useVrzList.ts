/*
 * Adapts a paged request of the module to `usePagedList`, translating page parameters on the way
 * out and result fields on the way back; filters pass through unchanged.
 */
import { type PagedListOptions, usePagedList } from '@/composables/usePagedList'
import { type HttpAnswer, isOk } from '@/qv-base/http/http'
import type { VrzPage } from '../http/request'

/** `usePagedList` for the module's services, which page by `pageNo` and `pageSize`. */
export const useVrzList = <T, P extends object = Record<string, any>>(
  request: (params: any) => Promise<HttpAnswer<VrzPage<T> | null>>,
  options: PagedListOptions<P> = {},
) =>
  usePagedList<T, P>(async ({ page, size, ...params }) => {
    const answer = await request({ ...params, pageNo: page, pageSize: size })
    // Thrown, so that a refusal can't pass for an empty page.
    if (!isOk(answer.code)) throw answer
    const { data, totalPages, totalRecords } = answer.data ?? {}
    return { content: data ?? [], totalPages, total: totalRecords }
  }, options)
