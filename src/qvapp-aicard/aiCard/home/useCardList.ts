/*
 * Loads what the badge home shows besides the badge itself. `init` takes over the query and calls
 * `loadPage`, which waits for the rights alone; entrances, filter options and the score flag
 * follow independently, and each is dropped once a newer load has begun. The rights decide the
 * tab, and the tab decides the filter form and the list to request. `sourceForm` holds a
 * drill-down's filter until the first form is built from it.
 */
import { computed, ref } from 'vue'
import { getProjectTeamTree, type StaffTeam } from '@/api/consultantApi'
import { getCustomerPage, getPortraitSimpleTree } from '@/api/customerLookupApi'
import { fetchHasServiceScore } from '@/api/visitScoreApi'
import { useLatest } from '@/composables/useLatest'
import { usePagedList } from '@/composables/usePagedList'
import { useEvent } from '@/platform/events'
import { isServerAnswering } from '@/platform/http'
import { reportError } from '@/platform/log'
import { failureText } from '@/qv-base/http/failure'
import { getEstateInfoSync } from '@/qv-base/utils/store'
import { loadCardPermission } from '@/services/cardRights'
import { keepChoice, keptChoice } from '@/services/keptChoice'
import { orKnown } from '@/services/lastAnswer'
import { takeJumpPayload } from '@/services/quantumStorage'
import { checkCardPermission, getCardPermission } from '@/utils/cardPermission'
import { today } from '@/utils/today'
import { getBadgeVisitPage, getCommunicationTypes } from '../../api/badgeHome'
import type { PortraitGroup } from '../../components/SearchFilter/menus'
import { daysToday, type FilterForm, type FilterOption } from '../../components/SearchFilter/options'
import { checkGoldenSquarePermission } from '../../goldenScript/utils/role'
import { supportsPhoneAudio } from '../../phoneAudio'
import { visibleEntries, type CardHomeEntry } from './entries'
import { assignRangeAndCheck, filterKeysOf, listParams, setFormData, sourceFormOf, Tab } from './listForm'

async function loadCommunicationTypes(): Promise<FilterOption[]> {
  const { error, data } = await getCommunicationTypes()
  if (error) reportError('communication types', error)
  // Without types the "all" option is left out too, because `selectArr` shows the filter as soon
  // as there is one option.
  if (!Array.isArray(data) || !data.length) return []
  return [
    { label: '全部沟通类型', value: '' },
    ...data.map(({ name, code }) => ({ label: name, value: code })),
  ]
}

/**
 * An empty store means "not known yet", not "no rights", so it is passed on as undefined.
 */
function knownRights() {
  const codes = getCardPermission()
  return codes.length ? codes : undefined
}

async function loadEntries() {
  // Both answers are needed at once, since the entries are filtered in a single pass.
  const [supportPhoneAudio, hasGoldenSquare] = await Promise.all([
    supportsPhoneAudio(),
    // The entrances don't wait on a dead line for a first answer: the phone recorder is one of them.
    orKnown(checkGoldenSquarePermission(), () => false),
  ])
  return visibleEntries({ supportPhoneAudio, hasGoldenSquare })
}

const filterName = 'badge home'
/**
 * The day is stored along with the form because the period in it consists of fixed dates.
 */
const keepFilter = (form: FilterForm) => keepChoice(filterName, { form, chosenOn: today() })
function keptFilter(): FilterForm {
  const kept = keptChoice<{ form: FilterForm; chosenOn: number }>(filterName)
  if (!kept) return {}
  const { form, chosenOn } = kept
  const period = [form.startTime, form.endTime]
  // A "today" chosen on the 30th and opened on the 31st becomes the range of the 31st; where
  // `daysToday` has no answer, the stored dates stay.
  const [startTime, endTime] = daysToday(period, chosenOn) ?? period
  return { ...form, startTime, endTime }
}

/**
 * A failed request and an answer that is no list both end as [], so one missing filter doesn't
 * stop the page.
 */
const listFrom = <T>(request: Promise<{ data: unknown }>) =>
  request.then(
    ({ data }) => (Array.isArray(data) ? (data as T[]) : []),
    () => [],
  )

/** The badge home apart from the badge: rights, entries, filters and the list. `onRights` runs once they are stored. */
export function useCardList(onRights: () => void) {
  const { begin } = useLatest()
  const status = ref<'loading' | 'failed' | 'ready'>('loading')
  const error = ref('')
  const estateId = ref('')
  const tools = ref<CardHomeEntry[]>()
  /** Which entries and filters there are is known: communication types add a filter. */
  const isSettled = ref(false)
  const rights = ref({ isAdd: false, isShowWarn: false, isVisitList: false, isCustomerProfile: false })
  const tabId = ref<number>(Tab.none)
  const form = ref<FilterForm>({})
  const communicationTypeOptions = ref<FilterOption[]>([])
  const teamTreeData = ref<StaffTeam[]>([])
  const portraitData = ref<PortraitGroup[]>([])
  const hasServiceScore = ref<boolean>()
  // Computed, so the filter for communication types appears when they arrive, even if the tab was
  // set long before.
  const selectArr = computed(() => filterKeysOf(tabId.value, communicationTypeOptions.value.length > 0))
  let sourceForm: FilterForm = {}
  let isTab = false
  let hasImChat: string | undefined

  // The tab is read at the time of each request, so one pager serves both lists and `tabId` has to
  // be set before `getData` runs.
  const record = usePagedList(params =>
    tabId.value === Tab.visits ? getBadgeVisitPage(params) : getCustomerPage(params),
  )
  function getData() {
    // Only the tab stores its filter; a drill-down must not replace what the user finds there next
    // time.
    if (isTab) keepFilter(form.value)
    return record.reset({ estateId: estateId.value, hasImChat, ...listParams(form.value) })
  }

  // Reads the stored rights, so it has to run after they are loaded. It also returns the tab,
  // where visits win for a user who may see both lists.
  function staticAuth() {
    rights.value = {
      isAdd: checkCardPermission('app:av:visit:create'),
      isShowWarn: checkCardPermission('@av:likeconfig:showwarn'),
      isVisitList: checkCardPermission('app:av:visit:list'),
      isCustomerProfile: checkCardPermission('app:av:cus'),
    }
    const { isVisitList, isCustomerProfile } = rights.value
    return isVisitList ? Tab.visits : isCustomerProfile ? Tab.customers : Tab.none
  }

  /** The last load had no network: filters without their options are missing. */
  let hasGaps = false
  // When the network returns, a load that had all its answers is not repeated.
  useEvent('networkBack', () => void (hasGaps && loadPage()))

  /** A reload within the same project and tab keeps the filter and the rows on show. */
  async function loadPage() {
    const isLatest = begin()
    const project = String(getEstateInfoSync().id ?? '')
    // After a failed load this is false even for the same project, so a retry starts from a clean
    // loading state.
    const isSameProject = project === estateId.value && status.value === 'ready'
    if (!isSameProject) {
      status.value = 'loading'
      tools.value = undefined
      isSettled.value = false
      // The old project's options go at once, because the new ones arrive later or, after a
      // failure, not at all.
      communicationTypeOptions.value = teamTreeData.value = portraitData.value = []
    }
    estateId.value = project
    // Started before the rights are awaited, so the two requests run side by side.
    const types = loadCommunicationTypes().then(
      types => isLatest() && (communicationTypeOptions.value = types),
    )
    try {
      // Nothing below may start earlier: the entrances and the tab are both worked out from the
      // stored rights.
      await orKnown(loadCardPermission(), knownRights)
    } catch (thrown) {
      // A failed reload of a project already on show leaves the page as it is; an outdated load
      // must not report its failure over the newer one.
      if (!isLatest() || isSameProject) return
      error.value = failureText(thrown)
      status.value = 'failed'
      return
    }
    // The project may have changed during the wait, and the rights must not be applied for an
    // outdated load.
    if (!isLatest()) return
    status.value = 'ready'
    onRights()
    const entries = loadEntries().then(entries => isLatest() && (tools.value = entries))
    void Promise.all([entries, types]).then(() => {
      if (!isLatest()) return
      isSettled.value = true
      // Judged only after entries and types have ended, when it is clear whether the server was
      // answering.
      hasGaps = !isServerAnswering()
    })
    void listFrom<StaffTeam>(getProjectTeamTree()).then(teams => isLatest() && (teamTreeData.value = teams))
    void listFrom<PortraitGroup>(getPortraitSimpleTree()).then(
      groups => isLatest() && (portraitData.value = groups),
    )
    void fetchHasServiceScore().then(has => isLatest() && (hasServiceScore.value = has))

    const tab = staticAuth()
    // Compared before `tabId` is overwritten; a changed right can move the user to the other tab,
    // which needs a new form.
    const isSameList = isSameProject && tab === tabId.value
    tabId.value = tab
    // With neither right there is no list to request, but the entrances still load.
    if (tab === Tab.none) return
    // Keeps the filter and asks for the rows again without starting a new query.
    if (isSameList) return record.refresh()
    const isGiven = Object.keys(sourceForm).length > 0
    // A given drill-down filter goes first, then the kept one in the tab, and otherwise an empty
    // source leaves the defaults.
    form.value = setFormData(tab, isTab && !isGiven ? keptFilter() : sourceForm)
    // Used up here, so a later change of project does not bring the drill-down's filter back.
    sourceForm = {}
    return getData()
  }

  /** `isTab`: the page goes on with the filter that it had before another tab was opened. */
  function init(query: Record<string, string>, isOpenedAsTab = false) {
    isTab = isOpenedAsTab
    // Both are set before `loadPage`, which reads them once the rights are there.
    sourceForm = sourceFormOf(query, takeJumpPayload(query.quantumJumpKey))
    hasImChat = query.hasImChat
    return loadPage()
  }

  function selectSearch() {
    // The bound fields have to be worked out again after an edit: a `visitTimer` of [10, ''] is
    // sent with 10 and 1000. The message is not used here, so the search runs for an invalid range
    // too.
    if (tabId.value === Tab.visits) form.value = assignRangeAndCheck(form.value).form
    void getData()
  }

  const filters = { form, selectArr, communicationTypeOptions, teamTreeData, portraitData }
  return {
    status,
    error,
    estateId,
    tools,
    isSettled,
    rights,
    tabId,
    hasServiceScore,
    record,
    ...filters,
    init,
    loadPage,
    selectSearch,
  }
}
