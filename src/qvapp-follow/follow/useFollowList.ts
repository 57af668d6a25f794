/*
 * Keeps the tab, the filter and the user's right to the list, and loads the rows page by page from
 * them. `checkPermission` must grant the right before `reload` asks for anything. A tab tap or an
 * update event goes through `apply`, which sets tab and filter together and reloads. The
 * conditions saved for the filter are kept beside it, because they alone tell whether a date means
 * "today"; when the day changes, both are renewed.
 */
import { computed, ref, watch } from 'vue'
import { getFollowList, getFollowPermission, type FollowRecord } from '@/api/follow-api'
import { usePagedList } from '@/composables/usePagedList'
import { useEvent } from '@/platform/events'
import { reportError } from '@/platform/log'
import { onPageLoad, onPageUnload, onReachBottom } from '@/platform/pages'
import { failureText, isRefusal } from '@/qv-base/http/failure'
import { today } from '@/utils/today'
import {
  conditionsOfFilter,
  datedToday,
  filterOfConditions,
  filterOfQuery,
  isFilterActive,
  tidyFilter,
} from '../utils/followFilter'
import {
  followEvents,
  followPermissionCodes,
  readFollowRecentFilter,
  saveFollowRecentFilter,
  type FollowFilterPayload,
} from '../utils/followShared'
import { verifyPermission } from '../utils/verifyPermission'

/** The list page's state. A method tab and a filter exclude each other. */
export function useFollowList(onReloaded: () => void) {
  // 'refused' also stands for a request that failed; `problem` then holds the text to show.
  const permission = ref<'checking' | 'granted' | 'refused'>('checking')
  /** Why the rights are not known: asking again may help. */
  const problem = ref('')
  // A number is a follow-up method, 'all' sets no method, and null means that a filter has taken
  // the tab's place.
  const tab = ref<string | number | null>('all')
  const filter = ref<FollowFilterPayload>({})
  const isFiltered = computed(() => isFilterActive(filter.value))

  // Comes before the list, which reads itself again on a new day.
  watch(
    today,
    () => {
      const conditions = readFollowRecentFilter()
      // A filter with fixed dates stays as it is. Saved conditions without an active filter are
      // left alone too.
      if (!isFiltered.value || !conditions.some(({ dynamicsTime }) => dynamicsTime)) return
      const renewed = datedToday(conditions)
      saveFollowRecentFilter(renewed)
      filter.value = filterOfConditions(renewed)
    },
    { flush: 'sync' },
  )

  const record = usePagedList<FollowRecord, FollowFilterPayload>(
    async query => (await getFollowList(query)).data,
    {
      size: 20,
      key: 'lastFollowId',
      // Read anew for each request. Tab 2 sends `followMethod: [2]` and leaves the filter out;
      // otherwise the filter is sent, which `apply` has emptied for 'all'.
      params: () => (typeof tab.value === 'number' ? { followMethod: [tab.value] } : filter.value),
    },
  )

  /** The rows still belong to the previous choice, so no further page may be appended to them. */
  let isStale = false
  async function reload() {
    if (permission.value !== 'granted') return
    isStale = true
    // After a failed refresh `isStale` stays true: scrolling loads nothing, and `retry` starts
    // over from the first page.
    if (!(await record.refresh())) return
    isStale = false
    onReloaded()
  }
  // Continuing with the next page is right only while the rows belong to the present choice.
  const retry = () => (isStale ? reload() : record.retry())
  onReachBottom(() => void (isStale || record.loadMore()))

  // Leaving out the filter clears it, which is how choosing a tab ends a filter.
  function apply(chosenTab: typeof tab.value, chosenFilter: FollowFilterPayload = {}) {
    tab.value = chosenTab
    filter.value = tidyFilter(chosenFilter)
    void reload()
  }
  function selectTab(value: string | number) {
    // A second tap on the same tab does nothing, unless a filter is active that the tap should
    // end.
    if (value !== tab.value || isFiltered.value) apply(value)
  }
  useEvent(followEvents.UpdateFollowList, payload => {
    // The filter may come under `filters` or be the payload itself.
    if (!payload.clear) return apply(null, payload.filters ?? payload)
    saveFollowRecentFilter([])
    // An active tab survives the clearing; after a filter the tab is null, so the list returns to
    // 'all'.
    apply(tab.value ?? 'all')
  })

  async function checkPermission() {
    permission.value = 'checking'
    problem.value = ''
    // A failure leaves `answer` undefined, so the check below runs without any rights.
    const answer = await getFollowPermission().catch(thrown => {
      reportError('follow-up rights', thrown)
      // For a refusal `problem` stays empty, since asking again would not change the answer.
      if (!isRefusal(thrown)) problem.value = failureText(thrown)
    })
    permission.value = verifyPermission(answer?.data, followPermissionCodes.list) ? 'granted' : 'refused'
    await reload()
  }
  onPageLoad(async query => {
    const preset = filterOfQuery(query)
    if (isFilterActive(preset)) {
      // The right is still being checked at this point, so `apply` only sets the choice; the rows
      // are loaded once, at the end of `checkPermission`.
      apply(null, preset)
      saveFollowRecentFilter(conditionsOfFilter(preset))
    }
    await checkPermission()
  })
  // The saved conditions last no longer than the page, so the next visit does not take them over.
  onPageUnload(() => void saveFollowRecentFilter([]))

  // Adds the wait for the rights to the list's own loading state, and replaces its `retry` by the
  // one that starts over when the rows are stale.
  const footer = computed(() => ({
    ...record,
    loading: record.loading || permission.value === 'checking',
    retry,
  }))
  return { permission, problem, checkPermission, tab, isFiltered, record, footer, selectTab }
}
