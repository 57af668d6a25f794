import { nextTick } from 'vue'
import {
  collaborateUserAuthority,
  customerConsultantInfo,
  postCollaborateViewLog,
} from '@/api/customerCollaborateApi'
import { getCustomerDetail, type CustomerRecord } from '@/api/customerApi'
import { getCustomerTodos } from '@/api/customerTodoApi'
import { getSysConfig } from '@/api/virtualVisit'
import { useIdMap } from '@/composables/useIdMap'
import { useLatest } from '@/composables/useLatest'
import { showToast } from '@/platform/dialogs'
import { useEvent } from '@/platform/events'
import { onPageHide, onPageLoad, onPageShow, onPageUnload, queryTexts } from '@/platform/pages'
import { safeCustomReport } from '@/qv-base/utils/logs'
import { isManagerRole } from '@/qv-base/utils/roles'
import { getUserInfoSync } from '@/qv-base/utils/store'
import { customerEvents } from '@/utils/customerEvents'
import { useDetail } from './context'
import { mergedRefresh } from './mergedRefresh'
import { fetchPermission } from './permission'
import { failureOf, withIntent, withNameClass } from './record'

/** The customer's record: the order in which the page loads, and the one merged refresh. */
export function useCustomerDetail() {
  const detail = useDetail()
  const { commands } = detail
  const latest = useLatest()
  const { ids, generateIdMap } = useIdMap()
  const openedAt = Date.now()
  let isClosed = false

  function take(record: CustomerRecord) {
    const vorData = withNameClass(record)
    generateIdMap(record.mappingList)
    detail.customerId = detail.aiVoiceId = ids.AI_VOICE
    detail.pankeId = ids.PANKE
    detail.thirdId = ids.third ?? ''
    detail.vorData = vorData
    detail.isAttenCus = Number(record.focus ?? 0)
    detail.valid = Number(record.valid ?? 0)
    detail.cusInfo = {
      ...vorData,
      cusHead: record.avatar,
      cusId: detail.customerId,
      cusStatus: record.visitStatus,
    }
    detail.title = record.cusName || '客户详情'
    detail.hintList = record.todoList ?? []
    detail.failure = undefined
  }

  async function cusVisitInfo({ silent = false } = {}) {
    const isLatest = latest.begin()
    detail.isLoading = true
    try {
      const { data } = await getCustomerDetail(detail.vorId, {
        token: detail.options.linkToken,
        isShowToast: 'none',
      })
      if (!isLatest()) return
      take(data)
      detail.isLoading = false
      if (detail.thirdId) await commands.checkMoreTabAvailable?.()
      if (!isLatest()) return
      void commands.handleTodoList?.()
      if (detail.aiVoiceId) void commands.checkStartReceive?.()
    } catch (answer: any) {
      if (!isLatest()) return
      console.warn('customer record', answer)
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
      await commands.handleRefreshTrack?.(options)
      return true
    },
    failed(error) {
      console.error('刷新客户详情失败', error)
      showToast('刷新客户详情失败，请稍后重试')
    },
  })

  async function refreshTodoList() {
    try {
      const { data } = await getCustomerTodos(detail.vorId, {}, { isShowToast: 'none' })
      detail.hintList = data ?? []
    } catch (error) {
      console.warn('customer todos', error)
    }
  }

  async function getUserAuthority() {
    const { sourceType = 'LIST', linkToken: token } = detail.options
    const { data } = await collaborateUserAuthority({ vorId: detail.vorId, sourceType, token })
    if (data) detail.authority = data.authority ?? ''
  }
  async function getConsultantInfo() {
    const { data } = await customerConsultantInfo({ vorId: detail.vorId })
    detail.consultantName = data?.name ?? ''
  }
  async function getReceiveConfig() {
    try {
      detail.receiveConfig = (await getSysConfig()).data ?? {}
    } catch (error) {
      console.warn('reception settings', error)
    }
  }

  onPageLoad(async query => {
    const options = (detail.options = queryTexts(query))
    const { todoLinkCode: linkCode = '', todoId = '', todoParams = '' } = options
    detail.todoEntry = { linkCode, todoId, todoParams }
    detail.vorId = options.id ?? ''
    detail.isManager = isManagerRole()
    if (!detail.vorId) {
      detail.failure = failureOf({ code: 'noId' })
      detail.isLoading = false
      return
    }
    const { hasSop, codes } = await fetchPermission()
    Object.assign(detail, { hasSop, permissionCodes: codes })
    if (isClosed) return
    void cusVisitInfo()
    detail.userInfo = { ...getUserInfoSync(), vorId: detail.vorId }
    void getUserAuthority()
    commands.refreshRedistributePermission?.()
    void getConsultantInfo()
    const { collaborateId, sourceType = 'LIST' } = options
    void postCollaborateViewLog({ vorId: detail.vorId, collaborateId, sourceType })
    commands.onSketch?.()
    commands.getAudios?.()
    commands.initPankeVoiceRecorderEvents?.()
    await commands.initPankeSession?.()
    if (isClosed) return
    commands.handlePankeEntryAction?.()
    safeCustomReport(
      { eventType: 'button_click' },
      { button_title: '查看客户中心详情', biz_id: detail.vorId },
    )
  })

  let wasShown = false
  onPageShow(() => {
    detail.pageisShow = true
    if (!detail.vorId) return
    commands.syncPankeSessionOnShow?.()
    if (wasShown) {
      commands.refreshRedistributePermission?.()
      commands.reflash?.()
      void refresh({ selectNewVisit: true })
    }
    wasShown = true
    if (detail.aiVoiceId) void commands.checkStartReceive?.()
    void getReceiveConfig()
    void nextTick(() => commands.startVoiceSalesCustomerVisit?.())
  })
  onPageHide(() => (detail.pageisShow = false))

  onPageUnload(() => {
    isClosed = true
    detail.pageisShow = false
    drop()
    latest.invalidate()
    commands.stopVoiceSalesCustomerVisit?.()
    if (!detail.vorId) return
    safeCustomReport(
      { eventType: 'button_click' },
      {
        button_title: '查看客户详情时长',
        biz_id: detail.vorId,
        biz_duration: Math.floor((Date.now() - openedAt) / 1000),
        page_id: 'qvapp-customer/detail/index',
        page_title: '客户中心详情',
      },
    )
  })

  useEvent('memoDone', refreshTodoList)
  useEvent(customerEvents.SuperInfoCancelTodo, ({ vorId }: { vorId?: string } = {}) => {
    if (String(vorId) === detail.vorId) void refreshTodoList()
  })
  useEvent('updateIntent', change => {
    if (detail.cusInfo && detail.vorData)
      [detail.cusInfo, detail.vorData] = withIntent(detail.cusInfo, detail.vorData, change)
  })
  useEvent('qvapp-lunex-card:visit-composite-updated', async ({ visitId }: { visitId?: string } = {}) => {
    await nextTick()
    const active = commands.getActiveVisitId?.()
    if (visitId && active && String(visitId) !== String(active)) return
    await commands.refreshActiveMedicalBeautyCards?.()
  })

  detail.offer({ refreshCustomerDetail: refresh, cusVisitInfo, refreshTodoList })
}
