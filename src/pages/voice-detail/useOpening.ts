/*
 * Leads from the query of the page to the loading of a recording. The query is checked first; an
 * outside link then trades its token for the record of the share; then come the permissions, the
 * list of recordings and the load itself, by the special kind of page or by the shared fetchInfo
 * command. Results go into the shared detail state. A reload repeats the path from the token on,
 * but keeps what has already been found.
 */
import { findCaseShareByToken } from '@/api/caseShareApi'
import { analytics } from '@/platform/analytics'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { onPageLoad, onPageShow, onPageUnload, queryTexts, type Query } from '@/platform/pages'
import { isUnanswered } from '@/qv-base/http/failure'
import { isOk } from '@/qv-base/http/http'
import { safeCustomReport } from '@/qv-base/utils/logs'
import { isManagerRole } from '@/qv-base/utils/roles'
import { compoundMacId } from '@/qv-base/utils/store'
import { ensureCardPermission } from '@/services/cardRights'
import { checkCardPermission } from '@/utils/cardPermission'
import { recordingIds } from '@/utils/voiceDetailRoute'
import { useVoiceDetail } from './context'
import { failureOf } from './recordingRules'

const pageName = 'pages/voice-detail/index'
const badRoute = '参数错误'
const deadLink = '链接已失效，请到系统中查看'

/** From the route to the first recording. */
export function useOpening() {
  const detail = useVoiceDetail()

  // Ends the opening for good: the loading state is cleared and no retry is offered.
  function refuse(desc: string) {
    showToast(desc)
    detail.failure = { type: 'empty', desc, canRetry: false }
    detail.baseLoading = false
  }

  /** When a push or a link opens a recording first of all, no rights are stored yet. */
  async function staticAuth() {
    // Awaited before the checks below, which would otherwise read rights that aren't stored yet.
    if (!detail.isOutside) await ensureCardPermission()
    const auth = {
      shareContent: checkCardPermission('app:av:audio:audio_share'),
      downloadAudio: checkCardPermission('app:av:audio:audio_download'),
      downloadTranscript: checkCardPermission('app:av:audio:audio_text_download'),
      downloadSummary: checkCardPermission('app:av:audio:summary_download'),
    }
    detail.shareDownloadAuth = auth
    // True as soon as one of the four rights above is granted; the flags below don't count towards
    // it.
    detail.isShare = Object.values(auth).includes(true)
    detail.isAudioAi = checkCardPermission('app:av:audio:ai')
    detail.marketing = checkCardPermission('@app:av:op:rhetoric')
    detail.isRecycle = checkCardPermission('app:an:recycle')
  }

  /** An outside link names a token only: the rest stands in the record of the share. Returns whether there is one. */
  async function getOutParams() {
    detail.baseLoading = true
    detail.macId = compoundMacId()
    // With isReject off a refusal comes back as an answer, so its code can be told apart below.
    const answer = await findCaseShareByToken(detail.options.token!, { isReject: false })
    const { code, data } = answer
    // Tested before the code: without an answer nothing is known about the link, so this failure
    // may allow a retry, while a refused token is final.
    if (isUnanswered(answer)) {
      Object.assign(detail, { failure: failureOf(answer), baseLoading: false })
      return false
    }
    if (!isOk(code) || !data?.id) {
      refuse(deadLink)
      return false
    }
    // The fields of the record come after the spread, so they override an id or tenant that the
    // link itself carried. Other fields, such as the summary ids, are kept.
    detail.options = {
      ...detail.options,
      id: data.id,
      sourceType: '3',
      sourceTypeId: data.id,
      tenantId: data.tenantId,
      estateId: data.estateId,
      audioId: data.audioId,
    }
    // The link shares summaries, so the page starts on their tab.
    if (detail.options.summaryId || detail.options.shareSummaryId) detail.currentTabIndex = 1
    return true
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

  // Stays false after a failed lookup, so a reload asks again; once true, later reloads skip the
  // request and keep the options it filled in.
  let isShareKnown = false
  async function init() {
    if (detail.isOutside && !(isShareKnown ||= await getOutParams())) return
    await staticAuth()
    // After a failure the one of the list that was asked for comes again.
    if (!detail.audioIds.length) {
      // Filled once, so a reload keeps the place in the list. With ids 1,2,3 and sourceTypeId 2
      // the index is 1; an id that isn't in the list gives -1, which becomes 0.
      detail.audioIds = recordingIds(detail.options)
      detail.activeAudioIndex = Math.max(0, detail.audioIds.indexOf(detail.options.sourceTypeId ?? ''))
    }
    // A kind of page with its own init replaces the common load, and the loading state is then
    // cleared here.
    const kind = detail.placed('kinds')[0]
    if (kind?.init) {
      await kind.init()
      if (detail.isAiReceptionType) reportReception()
      detail.baseLoading = false
    } else await detail.commands.fetchInfo()
    detail.videoFetched = true
    // Read after the load, since the visit card may be filled by it.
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
    // A staff voice link may name its session alone, which then serves as the id and passes the
    // check below.
    if (detail.isStaffVoiceType && !id) detail.options.id = sessionId
    const isNamed = detail.isAiReceptionType || Boolean(detail.options.id)
    // An outside link needs its token, and an id doesn't make up for it. Inside, an id is needed
    // except for a reception.
    if (detail.isOutside ? !token : !isNamed) return refuse(badRoute)
    await init()
  }

  onPageLoad(query => {
    detail.isPageUnloading = false
    handleOptions(query).catch(error => reportError('recording page', error))
  })
  // Read again whenever the page shows, as the role may have changed in between.
  onPageShow(() => (detail.isManager = isManagerRole()))
  onPageUnload(() => (detail.isPageUnloading = true))

  // Returns whether the viewer is outside, so a caller can show the hint and stop in one step.
  function checkOutsideToast() {
    if (detail.isOutside) showToast('请到系统中操作')
    return detail.isOutside
  }
  // Reload starts at init and not at the query, so the options from the token aren't overwritten
  // by the bare link.
  return { reload: init, checkOutsideToast }
}
