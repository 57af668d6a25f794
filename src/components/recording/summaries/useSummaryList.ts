import { computed, ref, shallowRef } from 'vue'
import {
  fetchSummaryHistory,
  getCustomerOverviewSummaries,
  getOutsideSummaryPage,
  getSummaryAnswers,
  getSummaryPage,
  type SummaryTab,
} from '@/api/summaryApi'
import { useLatest } from '@/composables/useLatest'
import { usePoll } from '@/composables/usePoll'
import { useReread } from '@/composables/useReread'
import { reportError } from '@/platform/log'
import { listOf } from '@/qv-base/http/dataOf'
import { failureText, isRefusal } from '@/qv-base/http/failure'
import { sameId } from '@/utils/ids'
import { splitList } from '@/utils/looseFields'
import { noResult, summariesToShow, tabAfterLoad, type RunningTab } from './summaryRules'

/** Whose summaries are shown, and to whom. */
export interface SummaryRecord {
  /** "customer" on the customer's pages; goes to the template centre. */
  source?: string
  bizId?: string
  bizType?: string | number
  vorId?: string
  /** All that is known of the customer, in place of one record. */
  customerOverview?: boolean
  isOutside?: boolean
  isShare?: boolean
  tenantId?: string
  estateId?: string
  /** The summary to begin with; of a share the ids of its summaries, joined by ",". */
  summaryId?: string
}

const period = 2000
type Wanted = { id?: unknown; templateId?: unknown }

/** The list of a record's summaries. It waits while one of them is streamed, and watches those that nobody streams. */
export function useSummaryList(record: SummaryRecord, isStreaming: () => boolean) {
  const tabs = ref<RunningTab[]>([])
  const currentIndex = ref(0)
  const currentTab = computed(() => tabs.value.at(currentIndex.value))
  const state = shallowRef<'loading' | 'ready' | 'failed'>('loading')
  const { begin, invalidate } = useLatest()
  let isDeferred = false

  async function request(isQuiet: boolean): Promise<SummaryTab[]> {
    const { source, customerOverview, vorId = '', bizId = '', bizType, isOutside } = record
    const quiet = { isShowToast: isQuiet ? 'none' : 'error' } as const
    if (source !== 'customer') {
      const { tenantId, estateId } = record
      const ask = isOutside ? getOutsideSummaryPage : getSummaryPage
      const { data } = await ask({ bizId, bizType, tenantId, estateId }, quiet)
      return listOf(data?.content)
    }
    if (customerOverview) return listOf((await getCustomerOverviewSummaries(vorId, quiet)).data)
    const { error, data } = await fetchSummaryHistory({ id: bizId, type: bizType }, quiet)
    if (error) throw error
    return listOf(Array.isArray(data) ? data : data?.content)
  }

  /** A summary keeps its tab, because a request that changes it may be under way. */
  function tabOf(summary: SummaryTab): RunningTab {
    const reply = summary.reply || (summary.status === 1 ? noResult : '')
    const known = tabs.value.find(({ id }) => sameId(id, summary.id))
    return Object.assign(known ?? {}, { highlightingContent: '', problem: '' }, summary, { reply })
  }

  function place(list: SummaryTab[], wanted?: Wanted) {
    const before = currentTab.value
    const ids = splitList(record.summaryId)
    tabs.value = summariesToShow(list, ids, record).map(tabOf)
    const index = currentIndex.value
    currentIndex.value = tabAfterLoad(tabs.value, { wanted, before, target: ids[0], index })
  }

  /** `wanted`: a template or a summary whose tab is to stand afterwards. */
  async function loadTabsData(wanted?: Wanted, isQuiet = false) {
    isDeferred = isStreaming()
    if (isDeferred) return
    const isLatest = begin()
    poll.stop()
    try {
      const list = await request(isQuiet)
      if (!isLatest()) return
      // A run that began meanwhile writes into a tab that this answer does not know.
      isDeferred = isStreaming()
      if (isDeferred) return
      place(list, wanted)
      state.value = 'ready'
    } catch (thrown) {
      if (!isLatest()) return
      reportError('summaries', thrown)
      if (!tabs.value.length) state.value = 'failed'
      if (isRefusal(thrown)) giveUp(thrown)
    }
    watchPending()
  }
  /** The streams have ended: what had to wait for them, and what they left unfinished. */
  const loadDeferred = () => void (isDeferred ? loadTabsData() : watchPending())

  const pending = () => tabs.value.filter(tab => tab.status === 0 && !tab.isStreaming)
  function watchPending() {
    if (pending().length) poll.start()
  }
  /** After a refusal the pending summaries can't be followed any more, so they show as failed. */
  function giveUp(thrown: unknown) {
    for (const tab of pending()) Object.assign(tab, { status: -1, problem: failureText(thrown) })
  }

  /** How far the server has got with what nobody streams. */
  async function getAnswer() {
    const waiting = pending()
    const { data } = await getSummaryAnswers(waiting.map(({ id }) => id))
    for (const { id, status, reply } of data ?? []) {
      const tab = waiting.find(one => String(one.id) === String(id))
      if (!tab || tab.isStreaming || !tabs.value.includes(tab)) continue
      Object.assign(tab, { status, reply: reply || (status === 1 ? noResult : '') })
    }
  }
  const poll = usePoll(
    async () => {
      if (!pending().length) return false
      // Viewers without a login, a customer's tracks, and a run that was never named have the list only.
      const isListOnly =
        record.isOutside ||
        (record.source === 'customer' && !record.customerOverview) ||
        pending().some(({ id }) => !id)
      if (isListOnly) await loadTabsData(undefined, true)
      else await getAnswer()
      if (pending().length) return
      return false
    },
    period,
    { onRefused: giveUp },
  )

  useReread(() => (state.value === 'ready' ? loadTabsData(undefined, true) : undefined))

  /** Another record: what is on its way counts no more. */
  function reset() {
    invalidate()
    poll.stop()
    tabs.value = []
    currentIndex.value = 0
    isDeferred = false
    state.value = 'loading'
  }

  return { tabs, currentIndex, currentTab, state, loadTabsData, loadDeferred, reset }
}
