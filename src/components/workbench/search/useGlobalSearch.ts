/** Searches the modules that the user may see, one after another; each pages on by itself. */
import { computed, ref, shallowRef } from 'vue'
import { getCustomerListItem, type VorId } from '@/api/customerApi'
import { renewShown, type ShownRows } from '@/composables/renewShown'
import { useLatest } from '@/composables/useLatest'
import { usePagedList, type PagedRecord } from '@/composables/usePagedList'
import { reportError } from '@/platform/log'
import { hideKeyboard } from '@/platform/screen'
import { shouldRemoveMissingCustomer, type TodoRefreshMarker } from '@/services/todoRefreshMarkers'
import { allowedModules, searchModules, type ModuleKey, type SearchModule } from './modules'

/** The hits of one module. */
export type SearchModuleState = PagedRecord<any, { keyword: string }>

export function useGlobalSearch(onlyResource: () => boolean | undefined) {
  const keyword = ref('')
  /** What the hits on show were found by. */
  const searched = ref('')
  const isLoading = ref(false)
  const activeKey = ref<ModuleKey | ''>('')
  const allowed = shallowRef<SearchModule[]>([])
  const { begin, invalidate } = useLatest()

  const searchData = Object.fromEntries(
    searchModules.map(({ key, size, id, search }) => [
      key,
      usePagedList<any, { keyword: string }>(search, { size, key: id }),
    ]),
  ) as Record<ModuleKey, SearchModuleState>

  const allowedModuleKeys = computed(() => allowed.value.map(({ key }) => key))
  const canShowModule = (key: ModuleKey) => allowedModuleKeys.value.includes(key)
  const resourcePermissionDenied = computed(() => Boolean(onlyResource()) && !canShowModule('resource'))
  const searchable = computed(() =>
    onlyResource() ? allowed.value.filter(({ key }) => key === 'resource') : allowed.value,
  )
  const titleTab = computed(() => [
    ...(onlyResource() ? [] : [{ label: '全部', value: '' as const }]),
    ...searchable.value.map(({ label, key }) => ({ label, value: key })),
  ])
  /** A module's hits, once they are those of the word that was searched last. */
  const hitsOf = (key: ModuleKey) =>
    searched.value && searchData[key].params.keyword === searched.value ? searchData[key] : undefined
  const record = computed(() => (activeKey.value ? hitsOf(activeKey.value) : undefined))
  const noAllData = computed(() => {
    const isEmpty = ({ key }: SearchModule) => {
      const hits = hitsOf(key)
      return hits && !hits.loading && !hits.list.length && !hits.error
    }
    return !searchable.value.length || (!isLoading.value && searchable.value.every(isEmpty))
  })

  /** Without a network every module fails; one message is enough. */
  const hasAllFailed = computed(
    () =>
      !isLoading.value &&
      searchable.value.length > 0 &&
      searchable.value.every(({ key }) => hitsOf(key)?.error && !hitsOf(key)?.list.length),
  )

  function refreshSearchPermissions(activeIndex = 0) {
    allowed.value = allowedModules()
    activeKey.value = titleTab.value[activeIndex]?.value ?? titleTab.value[0]?.value ?? ''
  }

  function changeActiveIndex(key: ModuleKey | ''): boolean {
    if (key && !canShowModule(key)) return false
    activeKey.value = key
    return true
  }

  /** Forgets the hits, and whatever is still on its way. */
  function initParams() {
    invalidate()
    searched.value = ''
    isLoading.value = false
  }

  async function search() {
    const word = keyword.value.trim()
    if (!word || word === searched.value || !searchable.value.length) return
    initParams()
    const isLatest = begin()
    searched.value = word
    isLoading.value = true
    for (const { key } of searchable.value) {
      const hits = searchData[key]
      // Hits of the same word stay until the response is there, so that nothing jumps below a finger.
      await (hits.params.keyword === word ? hits.refresh() : hits.reset({ keyword: word }))
      // Somebody types on: what follows is asked with the new word.
      if (!isLatest()) return
    }
    isLoading.value = false
  }

  function searchAgain() {
    initParams()
    return search()
  }

  /** The same word may find more by now, such as a customer who was just created. */
  function confirm() {
    hideKeyboard()
    return isLoading.value ? search() : searchAgain()
  }

  const loadMore = () => record.value?.loadMore()

  /** When the page shows again: renews the hits on the screen. */
  async function renewHits(rows: ShownRows) {
    const shown = activeKey.value ? [activeKey.value] : searchable.value.map(({ key }) => key)
    for (const key of shown) {
      // Somebody may search for another word meanwhile.
      const hits = hitsOf(key)
      if (hits?.list.length) await renewShown(hits, rows)
    }
  }

  /** Returns whether the list was replaced. */
  const refreshCustomerList = async () =>
    Boolean(searched.value && searchData.customer.list.length) && searchData.customer.rebuild()

  /** After a reminder was dealt with: its customer's row, which may be gone. Returns whether something changed. */
  async function refreshCustomerTodoFields(id: unknown, marker?: Partial<TodoRefreshMarker>) {
    const { list, update, remove } = searchData.customer
    const row = list.find(hit => String(hit.id) === String(id ?? ''))
    if (!row) return false
    try {
      const { data } = await getCustomerListItem({ id: row.id as VorId })
      if (data) return update({ ...data, id: row.id, todos: data.todos ?? [] })
      return shouldRemoveMissingCustomer(marker) && remove(row.id)
    } catch (error) {
      reportError('customer hit', error)
      return false
    }
  }

  return {
    keyword,
    searched,
    isLoading,
    activeKey,
    hitsOf,
    searchable,
    titleTab,
    record,
    noAllData,
    hasAllFailed,
    resourcePermissionDenied,
    refreshSearchPermissions,
    changeActiveIndex,
    initParams,
    search,
    searchAgain,
    confirm,
    loadMore,
    renewHits,
    refreshCustomerList,
    refreshCustomerTodoFields,
  }
}
