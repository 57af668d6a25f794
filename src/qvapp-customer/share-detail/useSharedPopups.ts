/*
 * Registers the popups of the shared page and returns the functions that open them. Props are
 * functions over refs and the shared customer, so an opener with something to show stores it in a
 * ref for the popup to read. Risks and scores lead on to the recordings through openSliceVoicePop,
 * where the right to hear them is checked.
 */
import { computed, ref, shallowReactive, shallowRef } from 'vue'
import type { CustomerTagField } from '@/api/customerApi'
import { fetchIsNlpModel } from '@/api/visitor-order'
import type { RiskTag, ScoredVisit, ServiceScoreCard } from '@/api/visitScoreApi'
import { addPopup } from '@/components/page/addPopup'
import type { SliceVoiceParam } from '@/components/recording/slices/hitClips'
import type { View } from '@/composables/pageParts'
import { showToast } from '@/platform/dialogs'
import { maskedLookup } from '@/platform/masked'
import { customerParamOf, type CustomerParam } from '../components/profile'
import type { ScoreOpenRequest } from '../score/scoreRules'
import { riskClips } from './linkRules'
import type { SharedCustomer } from './useSharedCustomer'

/** Usage report titles for chat, clipboard and other apps. */
const shareReports = [
  '客户中心客户描摹微信好友分享',
  '客户中心客户描摹一键复制',
  '客户中心客户描摹其他APP分享',
]

/** The page's popups; the code of each loads on its first use. */
export function useSharedPopups(customer: SharedCustomer, onRegenerated: () => void) {
  const { vorId, customerId } = customer
  const all = shallowReactive<View[]>([])
  const host = { add: (_: 'popups', view: View) => void all.push(view) }

  const comments = addPopup(host, {
    id: 'comments',
    load: () => import('../components/AllCommentPop.vue'),
    props: () => ({ vorId }),
  })
  const memo = addPopup(host, {
    id: 'memo',
    load: () => import('@/components/customer/memo/RemarkPopup.vue'),
    props: () => ({ vorId }),
  })
  const profiling = addPopup(host, {
    id: 'profiling',
    load: () => import('@/components/customer/overview/CustomerProfiling.vue'),
    // Joined at the time of reading: ['3', '4'] becomes '3,4', and no recordings give an empty
    // string.
    props: () => ({ vorId, audioId: customer.audioIds.join(','), onRegenerated }),
  })
  const share = addPopup(host, {
    id: 'share',
    load: () => import('@/components/popup/ShareTextPopup.vue'),
    props: () => ({ title: '客户描摹', shareText: customer.copyText, collectLogs: shareReports }),
  })

  const customerParam = shallowRef<CustomerParam>()
  const isNlpModel = ref<boolean>()
  const field = addPopup(host, {
    id: 'field',
    load: () => import('../components/CustomerPop.vue'),
    props: () => ({
      customerParam: customerParam.value,
      vorId,
      customerId,
      aiVoiceId: customerId,
      pankeVisible: true,
      lastVisitId: customer.lastVisitId,
      isNlpModel: isNlpModel.value,
    }),
  })

  const slices = shallowRef<{ sliceVoiceParam: SliceVoiceParam; comments: boolean }>()
  const clips = addPopup(host, {
    id: 'clips',
    load: () => import('@/components/recording/slices/SliceVoicePop.vue'),
    props: () => ({ ...slices.value }),
  })
  async function openSliceVoicePop(request: SliceVoiceParam | undefined) {
    // riskClips yields undefined for a risk that wasn't triggered, and the tap then does nothing.
    if (!request) return
    // As on the customer's own page, the passages of a risk need the right to edit, those of a selling point don't.
    const mayHear = request.targetType === 'maidian' && customer.may('recordings')
    // The right is settled before slices changes, so a refusal leaves the last request in place.
    // For a reader this call goes on to the application for edit rights.
    if (!mayHear && !(await customer.openApplyEditPopup())) return
    // vorId comes after the spread and wins over one in the request.
    slices.value = { sliceVoiceParam: { ...request, vorId }, comments: request.targetType === 'maidian' }
    clips.open()
  }

  const riskList = shallowRef<RiskTag[]>([])
  const risks = addPopup(host, {
    id: 'risks',
    load: () => import('../components/RiskPop.vue'),
    props: () => ({
      list: riskList.value,
      onOpenFkPop: (risk: RiskTag) => openSliceVoicePop(riskClips(risk)),
    }),
  })

  const scored = shallowRef<{ visitData: ScoredVisit; card?: ServiceScoreCard }>()
  const score = addPopup<{ open(request: ScoreOpenRequest): void }>(host, {
    id: 'score',
    load: () => import('../score/ServicescoreScorePop.vue'),
    // Before the first setVisitData the spread adds nothing. reachRequest is the outside request
    // where the viewer lacks 'scoreDetails', and undefined otherwise.
    props: () => ({
      ...scored.value,
      customerId,
      reachRequest: customer.may('scoreDetails') ? undefined : customer.requests.reach,
      onOpenSliceVoicePop: openSliceVoicePop,
    }),
  })

  return {
    views: computed(() => all.filter(({ when }) => when?.())),
    openComments: comments.open,
    openMemo: memo.open,
    openProfiling: profiling.open,
    async openShare() {
      // The fields are requested anew for each share, so a correction made since the last one gets
      // into the text; a failed load ends here without opening.
      if (!(await maskedLookup(customer.getSettingCopyTag))) return
      if (customer.copyText) share.open()
      else showToast('暂无数据')
    },
    async openField(shown: CustomerTagField | undefined) {
      if (!shown) return
      customerParam.value = customerParamOf(shown)
      field.open()
      // The popup has been told to open already, and its isNlpModel prop follows when the answer
      // comes. ??= asks only while the value is undefined or null, so a false answer isn't
      // requested again.
      if (customer.may('fieldRecords')) isNlpModel.value ??= await fetchIsNlpModel()
    },
    openRisks(list: RiskTag[]) {
      riskList.value = list
      risks.open()
    },
    setVisitData: (visitData: ScoredVisit, card?: ServiceScoreCard) =>
      void (scored.value = { visitData, card }),
    // The request is an argument of the popup's own open, not a prop, hence use instead of
    // score.open.
    openScore: (request: ScoreOpenRequest) => score.use(view => view.open(request)),
  }
}
