import { shallowRef, watch } from 'vue'
import { useLatest } from '@/composables/useLatest'
import { usePagedList } from '@/composables/usePagedList'
import { type HttpAnswer, isOk } from '@/qv-base/http/http'
import { createSafePromise, createSafeRequest } from '@/vorenza/qv-base/http/request'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'
import type { ActionResult, Refresh } from '../components/customerActions/refreshRules'
import { customerCenterApi } from '../util/api/customerCenter'
import { clueGoneCode, fetchClueClientItem, type ManageListPage } from '../util/api/manageList'
import type { CustomerCard } from '../util/api/records'

type Target = ActionResult['data']
export type CustomerList = ReturnType<typeof useCustomerList>

/**
 * A paged list of customers or clues that follows changes without losing the scroll position.
 * Start it with `record.reset(query)`; `request` gets that query with `pageNo` and `pageSize`.
 */
export function useCustomerList(
  request: (query: any) => Promise<HttpAnswer<ManageListPage | null>>,
  isClue: () => boolean = () => false,
) {
  /** The newest page response, for the counts beside the paging fields. */
  const counts = shallowRef<Record<string, any>>({})
  const keyOf = (card: Target) => String((isClue() ? card.estateClueId : card.oppId) ?? '')
  const rowOf = (card: CustomerCard): CustomerCard => ({ ...card, rowKey: keyOf(card) || undefined })
  const { begin } = useLatest()

  const record = usePagedList<CustomerCard>(
    async ({ page, size, ...query }) => {
      const isLatest = begin()
      const response = await request({ ...query, pageNo: page, pageSize: size })
      if (!isOk(response.code)) throw response
      const { data, totalPages, totalRecords } = response.data ?? {}
      if (isLatest()) counts.value = response.data ?? {}
      return { content: data?.filter(Boolean).map(rowOf), totalPages: totalPages || 1, total: totalRecords }
    },
    { key: 'rowKey' },
  )

  // When a filter fails to load, the counts on show belong to the previous one.
  watch(
    () => !!record.error && !record.list.length,
    isFailed => isFailed && (counts.value = {}),
    { flush: 'sync' },
  )

  const placeOf = (key: string) => record.list.findIndex(row => row.rowKey === key)

  /** Removes a card and asks for the last page again, which now ends with the records that moved up. */
  async function refill(target: Target) {
    if (placeOf(keyOf(target)) < 0) return
    record.isCompleted = false
    record.remove(keyOf(target))
    await record.loadMore()
  }

  async function fetchCard({ oppId, cusId, estateClueId, estateId }: Target) {
    if (!isClue()) {
      const [ok, card] = await createSafeRequest(customerCenterApi.fetchCustomerSingleInfoApi)(
        oppId!,
        cusId ?? '',
      )
      return ok ? card : undefined
    }
    const [ok, response] = await createSafePromise(fetchClueClientItem)({
      estateId: String(estateId ?? getCurrentIdsSync().estateId),
      estateClueId: String(estateClueId),
    })
    if (ok && response.code === clueGoneCode) record.remove(estateClueId)
    return ok && isOk(response.code) ? response.data : undefined
  }

  /** Replaces one card by its fresh record. A failure leaves the card as it is. */
  async function renewCard(target: Target) {
    const key = keyOf(target)
    if (placeOf(key) < 0) return
    if (target.isConverted) return refill(target)
    const card = await fetchCard({ ...target, cusId: target.cusId || record.list[placeOf(key)].cusId })
    if (card) record.replace(key, () => ({ ...card, rowKey: key }))
  }

  /** Applies an entry of a `RefreshRules` table; after a batch or a joint group's move, all cards are read again. */
  async function follow(refresh: Refresh | undefined, target: Target) {
    if (refresh === 'rebuild' || target.isBatch || (refresh && target.isRefused)) return record.rebuild()
    if (!refresh) return
    // A long list takes a while, so the tapped card follows first.
    await (refresh === 'card' ? renewCard(target) : refill(target))
    if (target.movesGroup) await record.rebuild()
  }

  return { record, counts, refill, renewCard, follow }
}
