import { getAivoicePermission } from '@/api/aiVoicePermission'
import { findCaseShareByToken } from '@/api/caseShareApi'
import { analytics } from '@/platform/analytics'
import { showToast } from '@/platform/dialogs'
import { onPageLoad, onPageShow, onPageUnload, queryTexts, type Query } from '@/platform/pages'
import { isOk } from '@/qv-base/http/http'
import { safeCustomReport } from '@/qv-base/utils/logs'
import { isManagerRole } from '@/qv-base/utils/roles'
import { compoundMacId } from '@/qv-base/utils/store'
import { checkCardPermission, getCardPermission, setCardPermission } from '@/utils/cardPermission'
import { recordingIds } from '@/utils/voiceDetailRoute'
import { useVoiceDetail } from './context'

const pageName = 'pages/voice-detail/index'
const badRoute = '参数错误'
const deadLink = '链接已失效，请到系统中查看'

/** From the route to the first recording. */
export function useOpening() {
  const detail = useVoiceDetail()

  function refuse(desc: string) {
    showToast(desc)
    detail.failure = { type: 'empty', desc, canRetry: false }
    detail.baseLoading = false
  }

  /** Whoever opens a recording first of all, from a push or a link, has no rights stored yet. */
  async function staticAuth() {
    try {
      if (!getCardPermission().length && !detail.isOutside) {
        const { data } = await getAivoicePermission()
        if (Array.isArray(data)) setCardPermission(data)
      }
    } catch (error) {
      console.warn('recording permissions', error)
    }
    const auth = {
      shareContent: checkCardPermission('app:av:audio:audio_share'),
      downloadAudio: checkCardPermission('app:av:audio:audio_download'),
      downloadTranscript: checkCardPermission('app:av:audio:audio_text_download'),
      downloadSummary: checkCardPermission('app:av:audio:summary_download'),
    }
    detail.shareDownloadAuth = auth
    detail.isShare = Object.values(auth).includes(true)
    detail.isAudioAi = checkCardPermission('app:av:audio:ai')
    detail.marketing = checkCardPermission('@app:av:op:rhetoric')
    detail.isRecycle = checkCardPermission('app:an:recycle')
  }

  /** An outside link names a token only: the rest stands in the record of the share. */
  async function getOutParams() {
    detail.macId = compoundMacId()
    try {
      const { code, data } = await findCaseShareByToken(detail.options.token!, {
        isShowToast: 'none',
        isReject: false,
      })
      if (!isOk(code) || !data) return
      detail.options = {
        ...detail.options,
        id: data.id,
        sourceType: '3',
        sourceTypeId: data.id,
        tenantId: data.tenantId,
        estateId: data.estateId,
        audioId: data.audioId,
      }
    } catch (error) {
      console.warn('shared recording', error)
    }
    if (detail.options.summaryId || detail.options.shareSummaryId) detail.currentTabIndex = 1
  }

  function reportReception() {
    const { bind, cusName = '', phone = '' } = detail.visitCard
    safeCustomReport(
      { eventType: 'button_click' },
      {
        biz_id: bind,
        customer_name: cusName,
        customer_phone: phone,
        page_id: pageName,
        button_title: 'AI接待助理:详情',
        page_title: 'AI接待助理',
      },
    )
  }

  async function init() {
    await staticAuth()
    detail.audioIds = recordingIds(detail.options)
    const kind = detail.placed('kinds')[0]
    if (kind?.init) {
      await kind.init()
      if (detail.isAiReceptionType) reportReception()
      detail.baseLoading = false
    } else {
      detail.activeAudioIndex = Math.max(0, detail.audioIds.indexOf(detail.options.sourceTypeId ?? ''))
      await detail.commands.fetchInfo()
    }
    detail.videoFetched = true
    const { cusName, phone, visitId } = detail.visitCard
    analytics.setPageProperty(pageName, {
      extension_field_1: cusName,
      extension_field_2: phone,
      extension_field_3: visitId,
    })
  }

  async function handleOptions(query: Query) {
    detail.options = queryTexts(query)
    const { id, token, sessionId } = detail.options
    if (detail.isStaffVoiceType && !id) detail.options.id = sessionId
    const isNamed = () => detail.isAiReceptionType || Boolean(detail.options.id)
    if (detail.isOutside ? !token : !isNamed()) return refuse(badRoute)
    if (detail.isOutside) {
      await getOutParams()
      if (!isNamed()) return refuse(deadLink)
    }
    await init()
  }

  onPageLoad(query => {
    detail.isPageUnloading = false
    handleOptions(query).catch(error => console.error('recording page', error))
  })
  onPageShow(() => (detail.isManager = isManagerRole()))
  onPageUnload(() => (detail.isPageUnloading = true))

  function checkOutsideToast() {
    if (detail.isOutside) showToast('请到系统中操作')
    return detail.isOutside
  }
  detail.offer({ reload: init, checkOutsideToast })
}
