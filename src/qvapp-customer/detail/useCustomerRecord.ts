import { nextTick } from 'vue'
import { getCustomerDetail, type CustomerRecord } from '@/api/customerApi'
import { getCustomerTodos } from '@/api/customerTodoApi'
import { useIdMap } from '@/composables/useIdMap'
import { popupsClosed } from '@/composables/popupsClosed'
import { useLatest } from '@/composables/useLatest'
import { useReread } from '@/composables/useReread'
import { showToast } from '@/platform/dialogs'
import { events, useEvent } from '@/platform/events'
import { reportError } from '@/platform/log'
import { onPageUnload, usePage } from '@/platform/pages'
import { isSaving, savesEnded } from '@/qv-base/sessionWork'
import { customerEvents } from '@/utils/customerEvents'
import { useDetail } from './context'
import { mergedRefresh, type RefreshOptions } from './mergedRefresh'
import { checkMoreTabAvailable } from './moreTab'
import { failureOf, withIntent, withNameClass } from './record'

/** The customer's record: loaded, refreshed, and changed by what other pages report. */
export function useCustomerRecord() {
  const detail = useDetail()
  const { commands } = detail
  const latest = useLatest()
  const { ids, generateIdMap } = useIdMap()
  /** Something was done here that the lists show too. */
  let isChanged = false
  /** The next load is the page's own, which nobody has asked for. */
  let isReread = false

  function take(record: CustomerRecord) {
    generateIdMap(record.mappingList)
    detail.customerId = detail.aiVoiceId = ids.AI_VOICE
    detail.pankeId = ids.PANKE
    detail.thirdId = ids.third ?? ''
    detail.vorData = withNameClass({ ...record, vorId: detail.vorId })
    detail.listRow = undefined
    detail.hintList = record.todoList ?? []
    detail.failure = undefined
  }

  async function cusVisitInfo({ silent = false } = {}) {
    const isLatest = latest.begin()
    detail.isLoading = true
    try {
      let shown, data
      do {
        shown = detail.vorData
        const query = { token: detail.options.linkToken, isShowToast: 'none' } as const
        data = (await getCustomerDetail(detail.vorId, query)).data
        if (!isLatest()) return
        // Changed on the page meanwhile: the answer may be from before that.
      } while (detail.vorData !== shown)
      if (!data) throw new Error('客户信息加载失败')
      take(data)
      detail.isLoading = false
      // The prompts don't wait for what "更多" would show.
      const handled = detail.loaded.trigger({ isReread })
      isReread = false
      const hasMore = detail.thirdId ? await checkMoreTabAvailable(detail) : false
      if (!isLatest()) return
      detail.hasMoreTab = hasMore
      if (!hasMore && detail.activeTab === 'more') detail.activeTab = ''
      void handled.then(() => (detail.isSettled = true))
    } catch (answer: any) {
      if (!isLatest()) return
      reportError('customer record', answer)
      detail.listRow = undefined
      const isGone = String(answer?.code) === '400'
      if (silent && !isGone && detail.vorData) showToast('刷新客户信息失败，请稍后重试')
      else detail.failure = failureOf(answer)
      if (isGone) detail.isGone = true
    } finally {
      if (isLatest()) detail.isLoading = false
    }
  }

  const { refresh, drop } = mergedRefresh({
    isShown: () => detail.pageisShow,
    async pass(options) {
      await cusVisitInfo({ silent: true })
      await nextTick()
      if (!detail.pageisShow) return false
      await commands.handleRefreshTrack(options)
      return true
    },
    failed(error) {
      reportError('customer', error)
      showToast('刷新客户详情失败，请稍后重试')
    },
  })

  function refreshCustomerDetail(options?: RefreshOptions) {
    isChanged = true
    return refresh(options)
  }

  const { entry } = usePage()
  useReread(async () => {
    // An editor that couldn't save stays open, and a failed refresh would replace the toast that says why.
    await popupsClosed(entry.id)
    isReread = true
    return refreshCustomerDetail()
  })

  async function refreshTodoList() {
    isChanged = true
    try {
      const { data } = await getCustomerTodos(detail.vorId, {})
      detail.hintList = data ?? []
    } catch (error) {
      reportError('customer todos', error)
    }
  }

  useEvent('memoDone', refreshTodoList)
  useEvent(customerEvents.SuperInfoCancelTodo, ({ vorId }) => {
    if (vorId === detail.vorId) void refreshTodoList()
  })
  useEvent('updateIntent', change => {
    // A reminder may have opened another customer's levels over this page.
    if (detail.vorData && change.vorId === detail.vorId) detail.vorData = withIntent(detail.vorData, change)
  })

  function tellLists() {
    if (!detail.isGone) events.emit(customerEvents.UpdateCustomerList, { action: 'update', id: detail.vorId })
  }
  onPageUnload(() => {
    drop()
    latest.invalidate()
    if (isChanged) tellLists()
    // A popup can no longer tell this page that it has saved something.
    if (isSaving()) void savesEnded().then(tellLists)
  })

  return { refresh, commands: { refreshCustomerDetail, cusVisitInfo, refreshTodoList } }
}
