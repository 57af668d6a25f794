/** What the list does when it opens, shows again, and hears of changes made elsewhere. */
import { nextTick, ref, watch, type Ref } from 'vue'
import { useLatest } from '@/composables/useLatest'
import { useEvent } from '@/platform/events'
import { reportError } from '@/platform/log'
import { onPageLoad, onPageShow, queryText, type Query } from '@/platform/pages'
import { getEstateInfoSync } from '@/qv-base/utils/store'
import { loadCardPermission } from '@/services/cardRights'
import { keepChoice, keptChoice } from '@/services/keptChoice'
import { customerEvents, type CustomerChange } from '@/utils/customerEvents'
import { markForceTempGroup, resetTempGroupInfo } from '../utils/storage'
import { normalizeConsultantId } from './components/normalizeConsultantId'
import { storeConsultantFilter, temporaryId, todoGroupId } from './groups'
import { showAgain, takeChange } from './listNews'
import type { useCustomerGroups } from './useCustomerGroups'
import type { useCustomerList } from './useCustomerList'

/** ms */
const patience = 150

/** What the list showed when another tab was opened. */
export interface KeptList {
  groupId: string
  text: string
}

interface Parts {
  route: string
  groups: ReturnType<typeof useCustomerGroups>
  /** The customers of the group. */
  list: ReturnType<typeof useCustomerList>
  /** The customers found; they cover those of the group while there is a keyword. */
  search: ReturnType<typeof useCustomerList>
  /** What is typed into the search box. */
  text: Ref<string>
  isSearching: Ref<boolean>
  /** First and last row on the screen. */
  rowsOnShow(): [number, number]
  getCard(): Promise<unknown>
  toTop(): void
}

export function useListLife(parts: Parts) {
  const { route, groups, list, search, text, isSearching, rowsOnShow, getCard, toTop } = parts
  const { activeFilterId } = groups
  const { record } = list
  const { begin } = useLatest()
  const estateId = ref('')
  /** Asks the header for the present project and user. */
  const showUpdate = ref(false)

  function settleRoute(query: Query) {
    const consultantId = normalizeConsultantId(queryText(query, 'ownerConsultantId'))
    if (consultantId) {
      storeConsultantFilter(consultantId)
      markForceTempGroup()
      return
    }
    const groupId = ['groupId', 'groupid', 'groupID'].map(key => queryText(query, key)).find(Boolean)
    if (!groupId || groupId === temporaryId) return
    resetTempGroupInfo()
    activeFilterId.value = groupId
    text.value = ''
  }

  /** A search must not hide the customers that another page wants to show. */
  function settleFilter() {
    if (groups.getTemporaryGroupInfo()) text.value = ''
  }
  watch([activeFilterId, text], ([groupId, text]) => {
    if (groupId) keepChoice(route, { groupId, text } satisfies KeptList)
  })

  async function loadPermissions() {
    try {
      await loadCardPermission()
    } catch (error) {
      reportError('permissions', error)
    }
  }

  /** Without a network the page opens without its groups, entrances and fields. */
  let hasGaps = false
  // A list that failed loads again by itself, and one that is there keeps its place.
  useEvent('networkBack', () => void (hasGaps && loadSettings()))

  async function loadSettings() {
    showUpdate.value = true
    void loadPermissions()
    hasGaps = (await Promise.all([groups.getFilterConfig(), getCard()])).includes(false)
  }

  async function loadPage() {
    estateId.value = getEstateInfoSync().id ?? ''
    const keptId = activeFilterId.value ? undefined : keptChoice<KeptList>(route)?.groupId
    activeFilterId.value ||= keptId ?? ''
    settleFilter()
    toTop()
    if (isSearching.value) void search.record.reset()
    await Promise.all([loadSettings(), record.reset()])
    await leaveDeletedGroup(keptId)
  }

  /** Another group or filter. The old rows stay for as long as a quick answer takes, and no longer. */
  async function showGroup() {
    const isLatest = begin()
    const answer = record.refresh()
    const empty = () => {
      if (!isLatest()) return
      record.list = []
      toTop()
    }
    // A later load may have brought the rows sooner.
    const timer = setTimeout(() => record.loading && empty(), patience)
    const isLoaded = await answer
    clearTimeout(timer)
    if (record.error) empty()
    else if (isLoaded && isLatest()) toTop()
  }

  async function leaveDeletedGroup(shownId?: string) {
    const { activeGroup, allGroups } = groups
    if (!shownId || shownId === temporaryId || shownId !== activeFilterId.value) return
    if (activeGroup.value || !allGroups.value.length) return
    activeFilterId.value = ''
    groups.getTemporaryGroupInfo()
    await showGroup()
  }

  async function followGroups() {
    const shown = groups.activeGroup.value
    await groups.getFilterConfig()
    await leaveDeletedGroup(shown && String(shown.realId))
  }

  /** The editor of the temporary filter may have stored another one and then failed. */
  const filterOnShow = () =>
    activeFilterId.value === temporaryId ? JSON.stringify(groups.tempCondition.value) : activeFilterId.value

  async function show() {
    const current = getEstateInfoSync().id ?? ''
    if (current && current !== estateId.value) {
      const isSwitch = Boolean(estateId.value)
      if (isSwitch) activeFilterId.value = ''
      return loadPage()
    }
    const before = filterOnShow()
    settleFilter()
    void followGroups()
    const isOther = before !== filterOnShow()
    if (isOther) void showGroup()
    if (isSearching.value || !isOther) await showAgain(isSearching.value ? search : list, route, rowsOnShow())
  }

  /** A change of reminders can move a row out of this group. */
  const isTodoFilterActive = () =>
    activeFilterId.value === todoGroupId || activeFilterId.value === groups.intentGroupId.value

  async function UpdateCustomerListCB(change: CustomerChange) {
    const isTodo = change.action === 'todo' || (!change.action && activeFilterId.value === todoGroupId)
    const ownChange: CustomerChange = isTodo
      ? { ...change, action: isTodoFilterActive() ? 'refresh' : 'todo' }
      : change
    await Promise.all([takeChange(list, ownChange), isSearching.value && takeChange(search, change)])
    void groups.customerGroupCounts()
  }

  /** Under the portrait page the list goes back to the temporary group, or to the default one. */
  function settleGroup() {
    const active = activeFilterId.value
    groups.getTemporaryGroupInfo(true)
    if (active !== activeFilterId.value) void showGroup()
  }

  /** The temporary filter was edited. */
  function applyTemporaryGroup() {
    groups.getTemporaryGroupInfo(true)
    void groups.getFilterConfig()
    return showGroup()
  }
  function clearTemporaryGroup() {
    resetTempGroupInfo()
    groups.getTemporaryGroupInfo()
    return showGroup()
  }

  function selectedCustomerGroup({ groupId }: { groupId: string }) {
    if (!groupId || String(groupId) === activeFilterId.value) return
    activeFilterId.value = String(groupId)
    void showGroup()
  }

  /** Other conditions, other customers. */
  function groupEdited({ data }: { data: { groupId: string } }) {
    if (data.groupId === String(groups.activeGroup.value?.id)) void showGroup()
  }

  // The rows behind a search have missed what was done to the customers found.
  watch(isSearching, async now => {
    if (now) return
    await nextTick()
    await nextTick()
    void record.renew(...rowsOnShow())
  })

  onPageLoad(settleRoute)
  onPageShow(() => void nextTick(show))
  useEvent(customerEvents.UpdateCustomerList, UpdateCustomerListCB)
  useEvent(customerEvents.UpdatePortrayal, ({ action }) => {
    if (action === 'update') void applyTemporaryGroup()
    if (action === 'reset') void clearTemporaryGroup()
  })
  useEvent(customerEvents.selectCustomerGroup, selectedCustomerGroup)
  useEvent(customerEvents.GroupEdit, groupEdited)

  return { estateId, showUpdate, clearTemporaryGroup, settleGroup, showGroup }
}
