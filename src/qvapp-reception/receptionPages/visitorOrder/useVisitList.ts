/*
 * Keeps the state behind the visit list and decides when it is requested. Tab, filters and applied
 * search text flow through `visitListQuery` into each request, so they must be set before the list
 * is reset. Typing passes through a synchronous watcher and a delay before it becomes the applied
 * text, which then loads the rows and the counts. Leaving the search restores the tab from which
 * it began.
 */
import { computed, onScopeDispose, reactive, ref, watch } from 'vue'
import { useLoad } from '@/composables/useLoad'
import { onSystemBack } from '@/platform/pages'
import { visitApi } from '@/qvapp-vrz/util/api/visit'
import type { VisitListItem } from '@/qvapp-vrz/util/api/visitRecords'
import { visitStatusTag } from '@/qvapp-vrz/util/visitStatus'
import { debounce } from '@/utils/throttle'
import { useVrzList } from '@/vorenza/qv-base/composables/useVrzList'
import type { FilterValues } from '../../components/selects'
import { visitListQuery } from './listQuery'

/** The desk's visit list: browsing by tab and filters, or searching with a count on each tab. */
export function useVisitList() {
  const rule = useLoad(() => visitApi.getCrmVisitRule({}))
  // Status '1' is left out until the rule has loaded and allows it.
  const statuses = computed(() => (rule.data?.hasSureRecep ? ['0', '1', '2', '3'] : ['0', '2', '3']))
  const tabId = ref('0')
  const filters = ref<FilterValues>({})
  /** `applied` is the text whose results are shown. */
  const search = reactive({ active: false, key: 'phone', text: '', applied: '', showsCounts: false })
  let tabBeforeSearch = '0'

  // Must be undefined outside a search, since any object, even an empty one, makes
  // `visitListQuery` ignore the filters.
  const searched = () => (search.active ? { [search.key]: search.applied } : undefined)
  const showsResults = computed(() => !search.active || !!search.applied)
  /** A new search looks under the other tabs too, unlike a tap on a tab. */
  let isNewSearch = false

  // Asks for the current tab first and, for a new search without a hit there, once more across the
  // statuses. Searching 周宁 (status 2) from tab '0' finds nothing, then finds her and moves to
  // 'all'.
  async function fetchVisits(query: { status: string[] }) {
    const tab = tabId.value
    const { applied } = search
    const looksElsewhere = isNewSearch
    // Used up by the first request, so that paging, refreshing or tapping a tab afterwards never
    // moves the desk to another tab.
    isNewSearch = false
    const answer = await visitApi.getVisitListV3(query)
    if (!looksElsewhere || tab === 'all' || answer.data?.data?.length) return answer
    const everywhere = await visitApi.getVisitListV3({ ...query, status: statuses.value })
    // The desk may have chosen a tab or typed another text during the second request; its choice
    // then stands.
    const isHere = tabId.value === tab && search.applied === applied
    // No reset is needed, as the rows being returned are already those of 'all', and later pages
    // take their statuses from the new tab.
    if (isHere && everywhere.data?.data?.length) tabId.value = 'all'
    return everywhere
  }
  const visitor = useVrzList<VisitListItem>(fetchVisits, {
    key: 'visitId',
    showCompletedIfLimitCount: 1,
    params: () =>
      visitListQuery(tabId.value === 'all' ? statuses.value : [tabId.value], filters.value, searched()),
  })
  const counts = useLoad(() =>
    visitApi.visitCountScenariosV3({ mark: 0, status: statuses.value, ...searched() }),
  )

  const tabs = computed(() => {
    const countOf = (id: string) => Number(counts.data?.totalMap?.[id]) || 0
    const all = {
      value: 'all',
      name: '全部',
      total: statuses.value.reduce((sum, id) => sum + countOf(id), 0),
    }
    const others = statuses.value.map(value => ({
      value,
      name: visitStatusTag(value)!.text,
      total: countOf(value),
    }))
    // While counts are loading or have failed, the tabs show plain names rather than misleading
    // zeros.
    const isCounted = search.showsCounts && !counts.loading && !counts.error
    return [all, ...others].map(({ value, name, total }) => ({
      value,
      label: isCounted ? `${name}(${total})` : name,
    }))
  })

  const runSearch = debounce((text: string) => {
    // Comes before the reset, because the request reads `applied` from here.
    Object.assign(search, { applied: text, showsCounts: true })
    isNewSearch = true
    void visitor.reset()
    void counts.load()
  }, 300)
  // A search still waiting when the page goes away must not start.
  onScopeDispose(runSearch.cancel)

  watch(
    () => search.text.trim(),
    text => {
      // Drops the search waiting for the previous text, also when the new text is too short to
      // start one.
      runSearch.cancel()
      // A phone search needs three characters: '13' clears the results, '139' starts a search.
      if (text.length >= (search.key === 'phone' ? 3 : 1)) runSearch(text)
      else Object.assign(search, { applied: '', showsCounts: false })
    },
    { flush: 'sync' },
  )

  function cancelSearch() {
    // Emptying `text` runs the synchronous watcher at once, which cancels a waiting search and
    // clears `applied` before the list reloads.
    Object.assign(search, { text: '', active: false, showsCounts: false })
    tabId.value = tabBeforeSearch
    void visitor.reset()
  }
  onSystemBack(() => {
    if (!search.active) return
    cancelSearch()
    // Returning true claims the back action, so the page stays open; without a search nothing is
    // returned and the page may close.
    return true
  })

  // Does nothing while a search has no applied text, and refreshes the counts only during a
  // search.
  const load = (rows: () => Promise<boolean>) =>
    showsResults.value && Promise.all([rows(), search.active && counts.refresh()])

  return {
    rule,
    visitor,
    tabId,
    tabs,
    filters,
    search,
    showsResults,
    // Expects `tabId` to be set already. When browsing, a change of tab clears the filters.
    tabHandle() {
      if (!search.active) filters.value = {}
      if (showsResults.value) void visitor.reset()
    },
    applyFilter(key: string, value: string[]) {
      filters.value[key] = value
      void visitor.reset()
    },
    startSearch() {
      // Must be saved before the tab is overwritten. No reset follows, because results stay hidden
      // until a text is applied.
      tabBeforeSearch = tabId.value
      tabId.value = '0'
      Object.assign(search, { active: true, key: 'phone' })
    },
    chooseSearchKey: (key: string) => void Object.assign(search, { text: '', key }),
    cancelSearch,
    refresh: () => load(visitor.refresh),
    /** Keeps the loaded rows and their place. */
    rebuild: () => load(visitor.rebuild),
  }
}
