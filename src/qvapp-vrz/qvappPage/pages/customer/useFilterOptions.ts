/*
 * Loads the choices of the filter cells and merges them into the cell tables. Each loader writes
 * its result under a cell type in `trees`, and `withOptions` looks the cells up there by that same
 * type, so the keys must match. Because `trees` is reactive, a computed value that calls
 * `withOptions` is worked out again when a tree arrives.
 */
import { shallowReactive } from 'vue'
import type { ChooserTree, ConditionTab } from '@/qvapp-vrz/components/conditions/types'
import { customerCenterApi } from '@/qvapp-vrz/util/api/customerCenter'
import {
  fetchChannelOptions,
  fetchConsultantOptionsV2,
  fetchKnowWayOptions,
  treeNodes,
} from '@/qvapp-vrz/util/filterOptions'
import { useLatest } from '@/composables/useLatest'
import { isOk } from '@/qv-base/http/http'
import { createSafeRequest } from '@/vorenza/qv-base/http/request'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'

/** The option trees of the filter bar, by the type of their cell. A failed load leaves its cell empty. */
export function useFilterOptions() {
  // Only the top-level keys are tracked, so a tree must be replaced as a whole, not edited in
  // place.
  const trees = shallowReactive<Record<string, ChooserTree | undefined>>({})
  const { begin } = useLatest()
  const estate = () => ({ estateId: getCurrentIdsSync().estateId })

  return {
    trees,
    loadSources: () =>
      Promise.all([
        fetchChannelOptions().then(({ data }) => (trees.source = data)),
        fetchKnowWayOptions().then(({ data }) => (trees.knowWay = data)),
      ]),
    async loadFields() {
      const [isLoaded, list] = await createSafeRequest(customerCenterApi.getFiltCusFields)(estate())
      if (isLoaded) trees.field = { showGroup: true, list: treeNodes(list) }
    },
    /** Each consultant comes with the number of their customers that match the query. */
    async loadConsultants(query: object, type?: number) {
      // Taken before the request, so that a slow reply to an earlier query can't overwrite a newer
      // one.
      const isLatest = begin()
      // The chosen consultants are left out of the query, or the numbers would be narrowed to
      // them.
      const queryMessage = { ...query, saleIds: undefined }
      const { code, data } = await fetchConsultantOptionsV2({ ...estate(), queryMessage, type })
      if (isOk(code) && isLatest()) trees.consultant = data
    },
    withOptions: (cells: readonly ConditionTab[]) =>
      cells.map(cell => (trees[cell.type] ? { ...cell, data: [trees[cell.type]] } : cell)),
  }
}
