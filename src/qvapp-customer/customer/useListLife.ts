/** What the list does when it opens, shows again, and hears of changes made elsewhere. */
import { nextTick, ref } from 'vue'
import { getAivoicePermission } from '@/api/aiVoicePermission'
import { useLatest } from '@/composables/useLatest'
import { useEvent } from '@/platform/events'
import { onPageLoad, onPageShow, queryText, type Query } from '@/platform/pages'
import { getEstateInfoSync } from '@/qv-base/utils/store'
import { takeTodoRefreshMarker } from '@/services/todo-link-strategy'
import { setCardPermission } from '@/utils/cardPermission'
import { customerEvents } from '@/utils/customerEvents'
import { markForceTempGroup, resetTempGroupInfo } from '../utils/storage'
import { takeAvatarRefresh } from './cardActions'
import { normalizeConsultantId } from './components/normalizeConsultantId'
import { storeConsultantFilter, temporaryId, todoGroupId } from './groups'
import type { useCustomerGroups } from './useCustomerGroups'
import type { useCustomerList } from './useCustomerList'

/** ms */
const patience = 150

export interface CustomerChange {
  action?: 'refresh' | 'remove' | 'todo' | 'update' | (string & {})
  id?: unknown
  vorId?: unknown
}

interface Parts {
  route: string
  groups: ReturnType<typeof useCustomerGroups>
  list: ReturnType<typeof useCustomerList>
  /** First and last row on the screen. */
  rowsOnShow(): [number, number]
  getCard(): Promise<void>
  toTop(): void
}

export function useListLife({ route, groups, list, rowsOnShow, getCard, toTop }: Parts) {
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
  }

  async function loadPermissions() {
    try {
      setCardPermission((await getAivoicePermission()).data ?? [])
    } catch (error) {
      console.warn('permissions', error)
    }
  }

  async function loadPage() {
    estateId.value = getEstateInfoSync().id ?? ''
    showUpdate.value = true
    groups.getTemporaryGroupInfo()
    toTop()
    void loadPermissions()
    await Promise.all([groups.getFilterConfig(), getCard(), record.reset()])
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
    const timer = setTimeout(empty, patience)
    const isLoaded = await answer
    clearTimeout(timer)
    if (record.error) empty()
    else if (isLoaded && isLatest()) toTop()
  }

  /** Nothing has changed here; others may have changed what is on the screen. */
  async function onRefreshGroup() {
    const [from, to] = rowsOnShow()
    await Promise.all([groups.getFilterConfig(true), list.renewRows(from, to)])
  }

  async function show() {
    const current = getEstateInfoSync().id ?? ''
    if (current && current !== estateId.value) {
      const isSwitch = Boolean(estateId.value)
      if (isSwitch) activeFilterId.value = ''
      return loadPage()
    }
    const changed = takeAvatarRefresh()
    if (changed && !record.loading) void list.updateCustomerSingle(changed)
    const marker = takeTodoRefreshMarker(
      route,
      record.list.map(({ id }) => id),
    )
    const active = activeFilterId.value
    groups.getTemporaryGroupInfo()
    if (active !== activeFilterId.value) {
      void groups.getFilterConfig()
      return showGroup()
    }
    if (marker) {
      await list.refreshCustomerTodoFields(marker.id, marker)
      return groups.customerGroupCounts()
    }
    if (record.error) return record.retry()
    if (!record.loading) return onRefreshGroup()
  }

  /** A change of reminders can move a row out of this group. */
  const isTodoFilterActive = () =>
    activeFilterId.value === todoGroupId || activeFilterId.value === groups.intentGroupId.value

  async function UpdateCustomerListCB({ action, id, vorId }: CustomerChange = {}) {
    const isTodo = action === 'todo' || (!action && activeFilterId.value === todoGroupId)
    if (action === 'refresh' || (isTodo && isTodoFilterActive())) {
      // The row that was changed first, then all that are loaded.
      if (record.params.page > 1) void list.updateCustomerSingle(id || vorId)
      await list.refreshCustomerListKeepPosition()
    } else if (action === 'remove') list.removeCustomerSingle(vorId || id)
    else if (isTodo) await list.refreshCustomerTodoFields(id || vorId)
    else await list.updateCustomerSingle(id || vorId)
    void groups.customerGroupCounts()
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

  function selectedCustomerGroup({ groupId }: { groupId?: unknown } = {}) {
    if (!groupId || String(groupId) === activeFilterId.value) return
    activeFilterId.value = String(groupId)
    void showGroup()
  }

  onPageLoad(settleRoute)
  onPageShow(() => void nextTick(show))
  useEvent(customerEvents.UpdateCustomerList, UpdateCustomerListCB)
  useEvent(customerEvents.UpdatePortrayal, ({ action }: { action?: string } = {}) => {
    if (action === 'update') void applyTemporaryGroup()
    if (action === 'reset') void clearTemporaryGroup()
  })
  useEvent(customerEvents.selectCustomerGroup, selectedCustomerGroup)

  return { estateId, showUpdate, clearTemporaryGroup, showGroup }
}
