/*
 * Gathers the actions offered for a customer's visits and returns them as one `commands` object
 * beside the reactive state their popups read. Each handler takes what it needs from the shared
 * detail context, checks its preconditions, then calls an API, opens a page or hands over to a
 * command of that context. The two editors and the notice popup share `isAsking`, which is set
 * before any of them opens. Actions that change a visit finish by asking the context to reload, so
 * what is shown comes from the server again.
 */
import { reactive, ref } from 'vue'
import { getVirtuallyTodayTodo, rematchVirtualVisit } from '@/api/virtualVisit'
import { restoreVisit, submitVisitSpecial } from '@/api/visitor-order'
import { useEditor } from '@/composables/useSave'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { maskedLookup } from '@/platform/masked'
import { openPage, pageUrl } from '@/platform/pages'
import { failureText } from '@/qv-base/http/failure'
import { hasMenu } from '@/qv-base/utils/hlv'
import { redirectTab } from '@/qv-base/utils/tools'
import { customerParamOf } from '@/qvapp-customer/components/profile'
import { analyticsEvents } from '@/utils/qt-analytics'
import { buildVoiceDetailRoute } from '@/utils/voiceDetailRoute'
import { useDetail } from './context'
import {
  audioIdList,
  markedRisks,
  sliceOfRisk,
  type IncompleteRecording,
  type RiskItem,
  type RiskPayload,
  type SliceRequest,
} from './visitRules'

const receptionConsole = '/qvapp-aicard/receive/index'

/** What can be done with visits, their recordings and what was heard in them. */
export function useVisitActions() {
  const detail = useDetail()
  const { commands } = detail

  // Falls back to refreshing the customer detail when the context has no `reflash`. The command is
  // looked up at call time, so one put on the same object later is still found. Callers do not
  // wait for the reload.
  const reflashTravel = () => void (commands.reflash ?? commands.refreshCustomerDetail)()

  // recordings

  async function goAudio({ audioIds, visitId }: { audioIds?: string[] | string; visitId?: string } = {}) {
    // A falsy answer from the popup ends the action before an event is logged or a page is opened.
    if (!(await commands.openApplyEditPopup())) return
    const id = audioIdList(audioIds)
    if (!id.length) return
    analyticsEvents.CustomerDetail.journeyViewAudio()
    const url = buildVoiceDetailRoute({ id, visitId, sourceType: 1, from: 'customer' })
    // The menu is asked about the bare path, since the built URL carries a query. Both ways of
    // opening still get the full URL.
    if (hasMenu(url.split('?')[0])) await redirectTab(url)
    else await openPage(url)
  }

  async function openLastVisitBindPop({ virtuallyVisitId }: { virtuallyVisitId?: string } = {}) {
    if (!virtuallyVisitId) return
    try {
      // The page opens only when the lookup brings data; an empty result ends quietly, while a
      // failure is reported below.
      const found = await maskedLookup(() => getVirtuallyTodayTodo({ id: virtuallyVisitId }))
      if (!found?.data) return
      await openPage(pageUrl(receptionConsole, { virtuallyId: virtuallyVisitId }), {
        on: { SubPageClose: reflashTravel },
      })
    } catch (error) {
      reportError('reception to bind', error)
    }
  }

  /** The questions and notices below load when the first one comes. */
  const isAsking = ref(false)

  // `about` travels with the opened value but is not sent: the request holds the id alone. Only a
  // successful rematch reloads the detail and returns true.
  const recordTry = useEditor(async ({ id }: { id: string; about: IncompleteRecording }) => {
    try {
      await rematchVirtualVisit({ id })
    } catch (error) {
      reportError('match recording', error)
      return showToast(failureText(error, '操作失败,请重试'))
    }
    showToast('操作成功')
    reflashTravel()
    return true
  })
  function openRecordTryPop(id: string, about: IncompleteRecording = {}) {
    // Set before opening and not reset here, so it stays true after the first question.
    isAsking.value = true
    void recordTry.open({ id, about })
  }

  // special visits

  const titlePopupConfig = reactive({ title: '', subTitle: '', leftButtonText: '确定' })
  const showTitlePopup = ref(false)
  function notice(title: string, subTitle: string) {
    isAsking.value = true
    // Only the two texts are overwritten, before the popup shows; `leftButtonText` keeps its
    // value.
    Object.assign(titlePopupConfig, { title, subTitle })
    showTitlePopup.value = true
  }
  // Keyed by the `code` of the failed answer. A code that is not listed brings up no notice from
  // here, and the submit still returns false.
  const refusals: Record<string, [title: string, subTitle: string]> = {
    'APPROVAL-100000': ['来访单正在审批中', '特殊来访正在审批中，请勿重复发起'],
    'APPROVAL-2000001': ['来访单审批发起失败', '审批发起失败，请检查审批人是否正常'],
  }

  /** Returns whether it was accepted, so that the form may close. */
  async function subVisitStatusConfirm(
    visitId: string,
    form: { visitType: string; visitLabel: string; specialReason: string },
  ) {
    try {
      const { data } = await submitVisitSpecial({ visitId, visitSpecial: true, ...form })
      // Any other value also counts as accepted: it skips the notice but still reloads and returns
      // true.
      if (data === 1) notice('特殊来访审批已发起', '特殊来访已发起审批，等待审批人通过后自动更新审批状态')
    } catch (answer: any) {
      const refusal = refusals[answer?.code]
      if (refusal) notice(...refusal)
      return false
    }
    // Unlike `reflashTravel`, this starts both reloads: `reflash` where there is one, and the
    // customer detail in any case.
    commands.reflash?.()
    void commands.refreshCustomerDetail()
    return true
  }

  const restoring = useEditor(async (visitId: string) => {
    try {
      await restoreVisit(visitId, { isClinic: true })
    } catch (answer: any) {
      // The server's own message wins; the fixed text covers a missing or empty one.
      return showToast(answer?.msg || '恢复失败')
    }
    showToast('已恢复正常来访')
    void commands.refreshCustomerDetail()
    return true
  })
  function openRestoreVisit(visitId: string) {
    isAsking.value = true
    void restoring.open(visitId)
  }

  // risks and selling points

  const risks = reactive({ isWanted: false, visible: false, source: '', list: [] as RiskItem[] })
  function showRiskPop(payload: RiskPayload | RiskItem[]) {
    const source = Array.isArray(payload) ? '' : (payload.source ?? '')
    // Every field is replaced at once, so a bare list, which has no source, clears the one left by
    // an earlier payload.
    Object.assign(risks, { source, list: markedRisks(payload), isWanted: true, visible: true })
  }
  async function openFkPop(item: RiskItem) {
    // The selection is tested first, so an item without one never brings up the edit popup.
    if (!item.hasSelected || !(await commands.openApplyEditPopup())) return
    commands.openSliceVoicePop(sliceOfRisk(item))
  }
  // The order of the spread matters: `params` overrides the defaults above it, but
  // `virtuallyVisitId` comes after, so an empty string there still falls back to the realtime
  // score visit.
  function openSliceNoComnentVoicePop(params: Partial<SliceRequest>) {
    commands.openSliceVoicePopF({
      audioIds: [],
      field: '',
      modelCategory: '',
      speechId: '',
      targetId: '',
      targetName: '',
      targetType: 'maidian',
      voiceApiType: '',
      vorId: detail.vorId,
      ...params,
      virtuallyVisitId: params.virtuallyVisitId || commands.getRealtimeScoreVisitId() || '',
    })
  }

  function servicescorescoreopen(visit?: unknown) {
    if (!detail.aiVoiceId) return showToast('客户信息缺失')
    const { linkToken, token, sourceType, collaborateId } = detail.options
    // Undefined, null and blank arguments fall back to the active visit, while a numeric 0 becomes
    // '0' and is kept.
    const visitId = String(visit ?? '').trim() || commands.getActiveVisitId()
    void openPage(
      pageUrl('/qvapp-customer/detail/serviceScore', {
        customerId: detail.aiVoiceId,
        vorId: detail.vorId || undefined,
        linkToken: linkToken || token || undefined,
        sourceType: sourceType || undefined,
        collaborateId: collaborateId || undefined,
        visitTimes: commands.getActiveVisitTimes() ?? -1,
        visitId: visitId || undefined,
      }),
    )
  }

  /** The overview asks for a field: the name is one, too. */
  function handleOverviewOpen({ fieldId }: { fieldId?: string } = {}) {
    // Missing data at any level gives an empty list, so nothing is found and no popup opens.
    const fields = detail.vorData?.tagClassList?.flatMap(({ tags }) => tags ?? []) ?? []
    // Compared as strings, so the number 12 matches '12'.
    const field = fields.find(tag => String(tag.fieldId) === String(fieldId))
    if (field) commands.openCustomerPop(customerParamOf(field))
  }

  return {
    isAsking,
    recordTry,
    titlePopupConfig,
    showTitlePopup,
    restoring,
    risks,
    commands: {
      goAudio,
      openLastVisitBindPop,
      openRecordTryPop,
      openRestoreVisit,
      subVisitStatusConfirm,
      showRiskPop,
      openFkPop,
      openSliceNoComnentVoicePop,
      servicescorescoreopen,
      handleOverviewOpen,
    },
  }
}
