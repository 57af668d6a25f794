import { computed, reactive, ref } from 'vue'
import { useTimeoutFn } from '@vueuse/core'
import {
  checkStartReception,
  getVirtuallyTodayTodo,
  rematchVirtualVisit,
  type StartReception,
} from '@/api/virtualVisit'
import { restoreVisit, submitVisitSpecial } from '@/api/visitor-order'
import { usePoll } from '@/composables/usePoll'
import { useSecondClock } from '@/composables/useSecondClock'
import { isLunexEdition } from '@/config/baseUrl'
import { showToast } from '@/platform/dialogs'
import { openPage, pageUrl } from '@/platform/pages'
import { hasMenu } from '@/qv-base/utils/hlv'
import { redirectTab } from '@/qv-base/utils/tools'
import { formatElapsed } from '@/utils/duration'
import { analyticsEvents } from '@/utils/qt-analytics'
import { buildVoiceDetailRoute } from '@/utils/voiceDetailRoute'
import { useDetail } from './context'
import {
  audioIdList,
  markedRisks,
  shortTitle,
  showsClock,
  sliceOfRisk,
  type RiskItem,
  type RiskPayload,
  type SliceRequest,
} from './visitRules'

const receptionConsole = '/qvapp-aicard/receive/index'
const doubleTap = 300

/** The running reception, and what can be done with visits, their recordings and what was heard in them. */
export function useVisitActions() {
  const detail = useDetail()
  const { commands } = detail

  // the running reception

  const startReceive = ref<StartReception>({})
  const now = useSecondClock()
  const isLive = computed(() => showsClock(startReceive.value, detail.isManager))
  const currentLiveTime = computed(() =>
    isLive.value
      ? formatElapsed(startReceive.value.startVisitTime, { now: now.value, forceHours: true }).text
      : '',
  )
  // Whoever only watches learns this way that it is over; who takes part ends it himself.
  const check = usePoll(checkReception, 30_000)

  async function checkReception() {
    if (isLunexEdition() || !detail.aiVoiceId) return false
    const { data } = await checkStartReception({ customerId: detail.aiVoiceId }, { isShowToast: 'none' })
    startReceive.value = { ...data, title: shortTitle(data?.title) }
    return Boolean(data?.hasReception && !(data.hasMyself && !detail.isManager))
  }
  async function checkStartReceive() {
    try {
      if (await checkReception()) check.start()
      else check.stop()
    } catch (error) {
      console.warn('reception check', error)
    }
  }

  const goVoiceControl = () => openPage(pageUrl(receptionConsole, { cusId: detail.aiVoiceId }))

  async function goVoiceDetail() {
    await checkStartReceive()
    const { receptionTime, visitId, virtuallyVisitId: virtualId } = startReceive.value
    if (receptionTime === '0') return showToast('录音正在上传中')
    await openPage(buildVoiceDetailRoute({ sourceType: 4, visitId, virtualId, vorId: detail.vorId }))
  }

  let lastTap = -Infinity
  const singleTap = useTimeoutFn(
    (kind: string) => {
      lastTap = -Infinity
      if (kind === 'control') void goVoiceControl()
    },
    doubleTap,
    { immediate: false },
  )
  function handleRecordingDragTap(kind = 'control') {
    const time = Date.now()
    if (time - lastTap <= doubleTap) {
      singleTap.stop()
      lastTap = -Infinity
      void goVoiceDetail()
    } else {
      lastTap = time
      singleTap.start(kind)
    }
  }

  // recordings

  async function goAudio({ audioIds }: { audioIds?: string[] | string } = {}) {
    if (!(await commands.openApplyEditPopup())) return
    const id = audioIdList(audioIds)
    if (!id.length) return
    analyticsEvents.CustomerDetail.journeyViewAudio()
    const url = buildVoiceDetailRoute({ id, sourceType: 1, from: 'customer' })
    if (hasMenu(url.split('?')[0])) await redirectTab(url)
    else await openPage(url)
  }

  async function openLastVisitBindPop({ virtuallyVisitId }: { virtuallyVisitId?: string } = {}) {
    if (!virtuallyVisitId) return
    try {
      const { data } = await getVirtuallyTodayTodo({ id: virtuallyVisitId })
      if (!data) return
      await openPage(pageUrl(receptionConsole, { virtuallyId: virtuallyVisitId }), {
        on: { SubPageClose: () => commands.reflash?.() },
      })
    } catch (error) {
      console.warn('reception to bind', error)
    }
  }

  /** The questions and notices below load when the first one comes. */
  const isAsking = ref(false)

  const recordTryPop = reactive({ id: '', visible: false })
  function openRecordTryPop(id: string) {
    isAsking.value = true
    Object.assign(recordTryPop, { id, visible: true })
  }
  async function recordTryFn() {
    try {
      await rematchVirtualVisit({ id: recordTryPop.id })
    } catch (error) {
      console.warn('match recording', error)
      showToast('操作失败,请重试')
      return false
    }
    showToast('操作成功')
    recordTryPop.visible = false
    commands.reflash?.()
    return true
  }

  // special visits

  const titlePopupConfig = reactive({ title: '', subTitle: '', leftButtonText: '确定' })
  const showTitlePopup = ref(false)
  function notice(title: string, subTitle: string) {
    isAsking.value = true
    Object.assign(titlePopupConfig, { title, subTitle })
    showTitlePopup.value = true
  }
  const refusals: Record<string, [title: string, subTitle: string]> = {
    'APPROVAL-100000': ['来访单正在审批中', '特殊来访正在审批中，请勿重复发起'],
    'APPROVAL-2000001': ['来访单审批发起失败', '审批发起失败，请检查审批人是否正常'],
  }

  /** Answers whether it was accepted, so that the form may close. */
  async function subVisitStatusConfirm(
    visitId: string,
    form: { visitType: string; visitLabel: string; specialReason: string },
  ) {
    try {
      const { data } = await submitVisitSpecial({ visitId, visitSpecial: true, ...form })
      if (data === 1)
        notice('特殊来访审批已发起', '特殊来访已发起审批，等待审批人通过后自动更新审批状态')
    } catch (answer: any) {
      const refusal = refusals[answer?.code]
      if (refusal) notice(...refusal)
      return false
    }
    await commands.refreshCustomerDetail()
    return true
  }

  const restoreVisitStatus = reactive({ visible: false, visitId: '' })
  function openRestoreVisit(visitId: string) {
    isAsking.value = true
    Object.assign(restoreVisitStatus, { visitId, visible: true })
  }
  async function restoreNormalVisit() {
    if (!restoreVisitStatus.visitId) return
    try {
      await restoreVisit(restoreVisitStatus.visitId)
    } catch (answer: any) {
      return showToast(answer?.msg || '恢复失败')
    }
    showToast('已恢复正常来访')
    Object.assign(restoreVisitStatus, { visible: false, visitId: '' })
    await commands.refreshCustomerDetail()
  }

  // risks and selling points

  const risks = reactive({ visible: false, source: '', list: [] as RiskItem[] })
  function showRiskPop(payload: RiskPayload | RiskItem[]) {
    const source = Array.isArray(payload) ? '' : (payload.source ?? '')
    Object.assign(risks, { source, list: markedRisks(payload), visible: true })
  }
  async function openFkPop(item: RiskItem) {
    if (!item.hasSelected || !(await commands.openApplyEditPopup())) return
    commands.openSliceVoicePop?.(sliceOfRisk(item))
  }
  function openSliceNoComnentVoicePop(params: Partial<SliceRequest>) {
    commands.openSliceVoicePopF?.({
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
      virtuallyVisitId: params.virtuallyVisitId || commands.getRealtimeScoreVisitId?.() || '',
    })
  }

  function servicescorescoreopen(visit?: unknown) {
    if (!detail.aiVoiceId) return showToast('客户信息缺失')
    const { linkToken, token, sourceType, collaborateId } = detail.options
    const visitId = String(visit ?? '').trim() || commands.getActiveVisitId?.()
    void openPage(
      pageUrl('/qvapp-customer/detail/serviceScore', {
        customerId: detail.aiVoiceId,
        vorId: detail.vorId || undefined,
        linkToken: linkToken || token || undefined,
        sourceType: sourceType || undefined,
        collaborateId: collaborateId || undefined,
        visitTimes: commands.getActiveVisitTimes?.() ?? -1,
        visitId: visitId || undefined,
      }),
    )
  }

  /** The overview asks for a field: the name is one, too. */
  function handleOverviewOpen({ fieldId }: { fieldId?: string } = {}) {
    const fields = detail.vorData?.tagClassList?.flatMap(({ tags }) => tags ?? []) ?? []
    const field = fields.find(tag => String(tag.fieldId) === String(fieldId))
    if (!field) return
    const { tagName, tagValue, noShow = false } = field
    commands.openCustomerPop?.({
      type: 'customerinfo',
      fieldId: field.fieldId,
      noShow,
      field,
      targetName: tagValue ? `${tagName}:${tagValue}` : tagName,
    })
  }

  detail.offer({
    checkStartReceive,
    goVoiceControl,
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
  })
  return {
    startReceive,
    isLive,
    currentLiveTime,
    handleRecordingDragTap,
    isAsking,
    recordTryPop,
    recordTryFn,
    titlePopupConfig,
    showTitlePopup,
    restoreVisitStatus,
    restoreNormalVisit,
    risks,
  }
}
