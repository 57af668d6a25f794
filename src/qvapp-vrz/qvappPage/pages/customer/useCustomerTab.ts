/*
 * Two customer lists share one set of state here, and `kind` says which of them is open. Opening a
 * tab, choosing a status and changing conditions all end in `reload`, which builds the query anew
 * from the kind's defaults and the latest filter report, then resets the list. The list looks at
 * `kind` when it requests, so the state must be set before `reload` runs. Option trees arrive
 * separately through `loadOptions` and flow into `filterTabs` as they come.
 */
import { computed, ref } from 'vue'
import { useEvent } from '@/platform/events'
import { usePage } from '@/platform/pages'
import type { ConditionValues } from '@/qvapp-vrz/components/conditions/useConditions'
import { useCustomerList } from '@/qvapp-vrz/composables/useCustomerList'
import { useIntentLevelFilter } from '@/qvapp-vrz/composables/useIntentLevelFilter'
import { customerCenterApi } from '@/qvapp-vrz/util/api/customerCenter'
import { fetchClueClientPage } from '@/qvapp-vrz/util/api/manageList'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'
import { customerListFilterTables, filterReportToQuery } from './filterTables'
import { defaultQuery, type ListKind } from './listRules'
import { useFilterOptions } from './useFilterOptions'

/** The open tab of the customer page: its filter cells, status chip, query and list. */
export function useCustomerTab() {
  const page = usePage()
  const kind = ref<ListKind>(2)
  /** A `cusStatus`; 0 for all. */
  const status = ref(0)
  const startSort = ref<number>()
  /** Changes whenever the filter bar must start afresh. */
  const barKey = ref(0)
  const options = useFilterOptions()
  const intent = useIntentLevelFilter()
  // Not reactive: a new report has no effect until `reload` reads it.
  let report: ConditionValues = {}

  // `kind` is read on each call, so one list object serves both endpoints. The first one takes the
  // sort under `sortType` as well.
  const list = useCustomerList(
    query =>
      kind.value === 1
        ? fetchClueClientPage({ ...query, sortType: query.sort, estateId: getCurrentIdsSync().estateId })
        : customerCenterApi.saleCus(query),
    () => kind.value === 1,
  )

  const filterTabs = computed(() =>
    intent
      .matchIntentToSingleFilterTab(options.withOptions(customerListFilterTables[kind.value]))
      .map(cell =>
        cell.type === 'sort' && startSort.value ? { ...cell, defaultValue: [startSort.value] } : cell,
      ),
  )

  function reload() {
    const query = filterReportToQuery(defaultQuery(kind.value), report, options.trees.field?.list)
    // The status is put in last and so wins over a `cusStatus` from the filters. Status 3 sends
    // [3], while 0 adds nothing.
    return list.record.reset(status.value ? { ...query, cusStatus: [status.value] } : query)
  }

  function open(tab: ListKind, sort?: number) {
    kind.value = tab
    status.value = 0
    startSort.value = sort
    barKey.value++
    list.counts.value = {}
    // Seeds the first query with the starting sort without waiting for a report from the bar:
    // `open(2, 1)` gives a `sortTime` entry with the value 1.
    report = sort ? { sortTime: { field: 'sort', value: sort } } : {}
    return reload()
  }

  useEvent('clienteleEditJump', change => {
    // An edit without an `oppId` counts as an addition. When the other list is open, additions are
    // ignored.
    if (change.editType === 'edit' && change.oppId) void list.renewCard(change)
    else if (kind.value === 2) {
      // Newest first, so that the added customer is on top. A covered list would stay scrolled.
      page.scrollTo({ top: 0, duration: 0 })
      void open(2, 1)
    }
  })

  return {
    kind,
    status,
    barKey,
    filterTabs,
    list,
    open,
    loadOptions: () => Promise.all([options.loadSources(), options.loadFields(), intent.fetchIntentLevels()]),
    retryIntentLevels: intent.retryIntentLevels,
    changeConditions({ data }: { data: ConditionValues }) {
      report = data
      return reload()
    },
    chooseStatus(chosen: number) {
      status.value = chosen
      return reload()
    },
  }
}
