/*
 * Opens the score popup for a visit and the popup with recorded passages. Each has a shallowRef
 * with its subject, which is filled before the popup opens and replaced as a whole by the next
 * request. The passages can also be opened from within the score popup.
 */
import { defineAsyncComponent, nextTick, shallowRef } from 'vue'
import { addPopup } from '@/components/page/addPopup'
import type { SliceVoiceParam } from '@/components/recording/slices/hitClips'
import { ensureCardPermission } from '@/services/cardRights'
import type { ScoreOpenRequest } from '@/qvapp-customer/score/scoreRules'
import type { ScoreSubject } from '../commands'
import { definePart } from '../context'

const LookDemension = defineAsyncComponent(
  () => import('@/components/customer/lookDemension/LookDemension.vue'),
)

/** The score popup, and the passages behind risks and selling points. */
export default definePart(detail => {
  const visitData = shallowRef<ScoreSubject>()
  const scorePop = addPopup<{ open(request: ScoreOpenRequest): void }>(detail, {
    id: 'score',
    load: () => import('@/qvapp-customer/score/ServicescoreScorePop.vue'),
    props: () => ({
      visitData: visitData.value,
      customerId: detail.aiVoiceId,
      onOpenSliceVoicePop: detail.commands.openSliceNoComnentVoicePop,
    }),
  })

  const slices = shallowRef<{ sliceVoiceParam: SliceVoiceParam; comments: boolean }>()
  const slicePop = addPopup(detail, {
    id: 'slices',
    load: () => import('@/components/recording/slices/SliceVoicePop.vue'),
    // Before the first request slices is undefined, and spreading that adds no props.
    props: () => ({ ...slices.value, onChangeHandle: () => detail.commands.refreshTodoList() }),
  })
  // slices is never emptied, so this view stays placed from the first request on.
  detail.add('popups', { id: 'prompt-words', view: LookDemension, when: () => Boolean(slices.value) })
  // Returns the opener for one setting of comments; the two commands below differ in nothing else.
  const openSlices = (comments: boolean) => (request: SliceVoiceParam) => {
    // vorId comes after the spread, so the customer of this page replaces one named in the
    // request.
    slices.value = { sliceVoiceParam: { ...request, vorId: detail.vorId }, comments }
    // The popup opens without waiting for the permission check that follows.
    slicePop.open()
    // Whether the prompt words may be changed.
    void ensureCardPermission({ isShowToast: 'none' })
  }

  return {
    openSliceVoicePop: openSlices(true),
    openSliceVoicePopF: openSlices(false),
    // Gives the visit of the latest score request, even after its popup has closed, and undefined
    // before the first.
    getRealtimeScoreVisitId: () => visitData.value?.virtuallyVisitId,
    async openRealtimeScorePop(payload) {
      visitData.value = payload.visitData
      // A popup already on the page gets the new visitData only with the next rendering. Without
      // this wait, open could run while the view still holds the previous visit.
      await nextTick()
      void scorePop.use(view => view.open(payload.popup))
    },
  }
})
