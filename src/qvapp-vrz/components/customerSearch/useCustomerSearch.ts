import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { useLatest } from '@/composables/useLatest'
import { events } from '@/platform/events'
import { type HttpAnswer, isOk } from '@/qv-base/http/http'
import { createSafeRequest } from '@/vorenza/qv-base/http/request'
import type { CardType } from '../../composables/useCustomerCard'
import { useCustomerList } from '../../composables/useCustomerList'
import type { ManageListPage } from '../../util/api/manageList'
import type { CardVariant } from '../customerItem/cardRules'

declare module '@/platform/events' {
  interface Events {
    customerSearchOpened: undefined
  }
}

export interface SearchTab {
  id: string | number
  text: string
  /** The tab's field in the count response. */
  countKey: string
  /** Gets `keyword`, `pageNo` and `pageSize`, and adds what else the tab sends. */
  request(query: object): Promise<HttpAnswer<ManageListPage | null>>
  type: CardType
  isClue?: boolean
  hidesMore?: boolean
}

export interface SearchConfig {
  variant: CardVariant
  placeholder: string
  tabs(): SearchTab[]
  count(keyword: string): Promise<HttpAnswer<Record<string, number> | null>> | undefined
  /** Follows the keyword in the empty view. */
  notFoundText: string
  /** The tabs show before the first response too. */
  showsTabsAtOnce?: boolean
  hidesTabs?: boolean
  /** Searching for blanks leaves the results on screen. */
  keepsOnBlank?: boolean
  formatCount?(count?: number): string | number
}

export type CustomerSearchState = ReturnType<typeof useCustomerSearch>

/** The state of a search layer; `<CustomerSearch :search>` shows it. */
export function useCustomerSearch(config: SearchConfig) {
  const keyword = ref('')
  const counts = shallowRef<Record<string, number>>({})
  const state = reactive({
    show: false,
    activeTabId: '',
    /** The keyword of the results on screen. */
    searched: '',
    hasAnswered: false,
  })
  const tab = computed(
    () => config.tabs().find(({ id }) => String(id) === state.activeTabId) ?? config.tabs()[0],
  )
  const { begin } = useLatest()

  let counted: Promise<unknown> | undefined
  /** Where to look if the open tab has no results: a new search looks under all tabs, a tap on a tab under none. */
  let otherTabs: SearchTab[] = []

  async function loadCounts() {
    const isLatest = begin()
    const request = config.count(state.searched)
    const [ok, data] = request ? await createSafeRequest(() => request)() : []
    if (ok && isLatest()) counts.value = data ?? {}
  }

  const list = useCustomerList(
    async query => {
      const { id, request } = tab.value
      if (!query.keyword) return { code: '0', msg: '', data: null }
      const others = otherTabs
      otherTabs = []
      const response = await request(query)
      state.hasAnswered = true
      if (!others.length || !isOk(response.code) || response.data?.data?.length) return response
      await counted
      const found = others.find(({ countKey }) => Number(counts.value[countKey]) > 0)
      if (!found || tab.value.id !== id || state.searched !== query.keyword) return response
      state.activeTabId = String(found.id)
      return found.request(query)
    },
    () => !!tab.value?.isClue,
  )

  function clear() {
    begin()
    state.searched = ''
    counts.value = {}
    if (tab.value) void list.record.reset({})
  }
  watch(keyword, text => text || clear())

  async function load(text: string) {
    if (text !== state.searched) counts.value = {}
    state.searched = text
    counted = loadCounts()
    await Promise.all([counted, list.record.reset({ keyword: text })])
  }

  async function search() {
    const text = keyword.value.trim()
    if (!text) return config.keepsOnBlank ? undefined : void (keyword.value = '')
    otherTabs = config.tabs()
    await load(text)
  }

  return {
    config,
    state,
    keyword,
    counts,
    tab,
    list,
    search,
    /** Searches again for the keyword of the results on screen. If none are left, the tab `nextTab` opens. */
    async refresh(nextTab?: SearchTab['id']) {
      if (!state.searched) return
      otherTabs = config.tabs().filter(({ id }) => id === nextTab)
      counted = loadCounts()
      await Promise.all([counted, list.record.rebuild()])
    },
    open(tabId: string | number) {
      Object.assign(state, { show: true, activeTabId: String(tabId) })
      events.emit('customerSearchOpened')
    },
    changeTab(tabId: string | number) {
      state.activeTabId = String(tabId)
      otherTabs = []
      const text = keyword.value.trim()
      if (text) void load(text)
      else clear()
    },
    cancel() {
      keyword.value = ''
      state.show = false
    },
  }
}
