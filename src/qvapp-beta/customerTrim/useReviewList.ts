/*
 * Keeps the state of the review list: the chosen view, its conditions, the totals, completion
 * rates and team members. Loading a project or switching the view sets the conditions first and
 * then resets the paged list, whose loader reads them. The filter also lives in storage, where
 * another page can change it, so synchronise compares the stored filter and project with the last
 * ones seen here.
 */
import { computed, reactive, ref, shallowRef } from 'vue'
import { getProjectTeamTree, type StaffRow, type StaffTeam } from '@/api/consultantApi'
import { getPankePage, type PankeRecord } from '@/api/pankeApi'
import { usePagedList } from '@/composables/usePagedList'
import { reportError } from '@/platform/log'
import { listOf } from '@/qv-base/http/dataOf'
import { isManagerRole } from '@/qv-base/utils/roles'
import { getEstateInfoSync } from '@/qv-base/utils/store'
import { sameId } from '@/utils/ids'
import { getCompletionRates, type FilterField } from '../api/table'
import { loadPankePermissions } from '../utils/permission'
import { getRecentFilter, setRecentFilter } from '../utils/storage'
import { incompleteCondition } from './conditions'

/**
 * Walks the tree depth first, a team's own people before those of its children. Someone in two
 * teams appears twice.
 */
const membersOf = (teams?: StaffTeam[] | null): StaffRow[] =>
  (teams ?? []).flatMap(team => [...(team.userInfoList ?? []), ...membersOf(team.children)])

/** The review list in its three views: 0 all, 1 incomplete, 2 filtered. */
export function useReviewList() {
  const selectedIndex = ref(0)
  const conditions = shallowRef<FilterField[]>([])
  const totals = ref<(number | undefined)[]>([])
  const rateObj = reactive<Record<string, number | string>>({})
  const members = shallowRef<StaffRow[]>([])
  let lastEstateId: string | undefined
  let lastFilterToken = '[]'

  const record = usePagedList<PankeRecord>(
    async query => {
      // Read before the request, because the user may switch views while it runs.
      const view = selectedIndex.value
      // Another project brings a new list of totals.
      const counts = totals.value
      const { data } = await getPankePage({
        ...query,
        userIds: [],
        tempCondition: { conditions: conditions.value },
      })
      // The filtered view keeps no total. A missing or unreadable one counts as 0.
      if (view < 2) counts[view] = Number(data?.total) || 0
      const open = listOf(data?.content)
        .filter(({ status }) => status === 0)
        .map(row => row.eventRecordId)
      // Rates are fetched without waiting, so they neither delay the rows nor fail the page.
      if (open.length)
        getCompletionRates(open).then(
          rates => Object.assign(rateObj, rates.data),
          error => reportError('completion rates', error),
        )
      return data ?? {}
    },
    { size: 15, key: 'eventRecordId' },
  )

  function switchView(index: number) {
    selectedIndex.value = index
    // Leaving the filtered view empties the stored filter. This must come before the token is
    // taken, or synchronise would take the list's own write for a change from outside.
    if (index !== 2) setRecentFilter([])
    const filter = getRecentFilter<FilterField>()
    lastFilterToken = JSON.stringify(filter)
    conditions.value = index === 1 ? [incompleteCondition] : filter
    void record.reset()
  }

  async function loadProject(filter: FilterField[] = []) {
    lastEstateId = getEstateInfoSync().id
    // A new array, set before the reset, leaves answers still under way writing to the old one.
    totals.value = []
    setRecentFilter(filter)
    // Comes after the filter is stored, since switchView reads it back from there.
    switchView(filter.length ? 2 : 0)
    try {
      await loadPankePermissions()
      if (isManagerRole()) members.value = membersOf((await getProjectTeamTree()).data)
    } catch (error) {
      reportError('review context', error)
    }
  }

  /** Takes up a change of project or filter that happened while the page was covered. */
  function synchronise() {
    const estateId = getEstateInfoSync().id
    // A change of project wins over a change of filter, and loading without an argument empties
    // the stored filter.
    if (estateId && lastEstateId && estateId !== lastEstateId) return void loadProject()
    const filter = getRecentFilter()
    if (JSON.stringify(filter) === lastFilterToken) return
    // Once the filter is emptied, view 2 falls back to 0 (2 % 2), while 0 and 1 stay as they are.
    switchView(filter.length ? 2 : selectedIndex.value % 2)
  }

  // People are named from the loaded members. Until those arrive, a condition without descVal
  // shows its field name.
  const describe = ({ fieldCode, fieldFormat, fieldName, defVal, descVal }: FilterField) => {
    if (fieldFormat === 5) return defVal?.join(' - ')
    const names =
      fieldCode === 'user_id'
        ? members.value
            .filter(({ userId }) => defVal?.some(one => sameId(one, userId)))
            .map(({ userName }) => userName)
        : []
    return descVal || names.join('|') || fieldName
  }
  const filterText = computed(() =>
    selectedIndex.value === 2 ? conditions.value.map(describe).join('；') : '',
  )
  return { record, selectedIndex, totals, rateObj, filterText, switchView, loadProject, synchronise }
}
