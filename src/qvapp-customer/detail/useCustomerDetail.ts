import { nextTick } from 'vue'
import { customerConsultantInfo, postCollaborateViewLog } from '@/api/customerCollaborateApi'
import { getSysConfig } from '@/api/virtualVisit'
import { useEvent } from '@/platform/events'
import { reportError } from '@/platform/log'
import {
  onPageHide,
  onPageLoad,
  onPageShow,
  onPageUnload,
  queryTexts,
  replacePage,
  usePage,
} from '@/platform/pages'
import { painted } from '@/platform/screen'
import { safeCustomReport } from '@/qv-base/utils/logs'
import { isManagerRole } from '@/qv-base/utils/roles'
import { getUserInfoSync } from '@/qv-base/utils/store'
import { rowOf } from '@/services/customerRow'
import { useDetail } from './context'
import { fetchPermission } from './permission'
import { failureOf } from './record'
import { useCustomerRecord } from './useCustomerRecord'

declare module '@/platform/events' {
  interface Events {
    /** The medical module has changed a visit. */
    'qvapp-lunex-card:visit-composite-updated': { visitId?: string | number } | undefined
  }
}

/** The life of the page: what it loads, in which order, and what each show renews. */
export function useCustomerDetail() {
  const detail = useDetail()
  const { commands } = detail
  const record = useCustomerRecord()
  const { entry } = usePage()
  const openedAt = Date.now()
  let isClosed = false

  async function getConsultantInfo() {
    const { data } = await customerConsultantInfo({ vorId: detail.vorId })
    detail.consultantName = data?.name ?? ''
  }
  async function getReceiveConfig() {
    try {
      detail.receiveConfig = (await getSysConfig()).data ?? {}
    } catch (error) {
      reportError('reception settings', error)
      detail.receiveConfig ??= {}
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
    detail.listRow = rowOf(detail.vorId)
    const { hasSop, codes } = await fetchPermission()
    Object.assign(detail, { hasSop, permissionCodes: codes })
    if (isClosed) return
    void commands.cusVisitInfo()
    const { collaborateId, sourceType = 'LIST' } = options
    // Sent before the counters load, which include this view.
    void postCollaborateViewLog({ vorId: detail.vorId, collaborateId, sourceType })
    // Sending all the other requests at once would hold up the page's first pictures.
    await painted()
    if (isClosed) return
    detail.userInfo = { ...getUserInfoSync(), vorId: detail.vorId }
    void getConsultantInfo()
    await painted()
    if (isClosed) return
    await detail.opened.trigger()
    if (isClosed) return
    safeCustomReport(
      { eventType: 'button_click' },
      { button_title: '查看客户中心详情', biz_id: detail.vorId },
    )
  })

  /** Begins again: what was asked beside the record, the user's rights among it, may have failed too. */
  const reloadPage = () => void replacePage(entry.url)

  let wasShown = false
  onPageShow(() => {
    detail.pageisShow = true
    if (!detail.vorId) return
    if (detail.failure) return reloadPage()
    detail.navHiddenByAvatar = false
    void detail.shown.trigger(wasShown)
    if (wasShown) {
      commands.reflash?.()
      void record.refresh({ selectNewVisit: true })
    }
    wasShown = true
    void painted().then(getReceiveConfig)
  })
  onPageHide(() => (detail.pageisShow = false))

  onPageUnload(() => {
    isClosed = true
    detail.pageisShow = false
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

  useEvent('qvapp-lunex-card:visit-composite-updated', async change => {
    await nextTick()
    const visitId = change?.visitId
    const active = commands.getActiveVisitId()
    if (visitId && active && String(visitId) !== String(active)) return
    await commands.refreshActiveMedicalBeautyCards()
  })

  return { ...record.commands, reloadPage }
}
