/*
 * Places the tab with the customer's tracks and lets the other parts reach into its view by
 * command. Nothing of the tab's state is kept here: each command asks shown() for the view at the
 * moment of the call. While there is no view, the getters give undefined or an empty string, and
 * the actions do nothing.
 */
import { addPopup } from '@/components/page/addPopup'
import { lateView } from '@/components/page/lateView'
import { normalizeSceneKey } from '@/utils/businessScene'
import { definePart } from '../context'
import type CustomerStage from '../journey/CustomerStage.vue'
import StageSkeleton from '../journey/StageSkeleton.vue'
import type { MissingRecording } from '../visitRules'

/** The first tab. Its code loads after the header has been shown. */
export default definePart(detail => {
  const { view, shown } = lateView<InstanceType<typeof CustomerStage>>(
    () => import('../journey/CustomerStage.vue'),
    StageSkeleton,
  )
  detail.add('tabs', { id: 'ai', order: 10, text: '智能', view })

  const noReason = addPopup<{ show(missing: MissingRecording): void }>(detail, {
    id: 'no-reason',
    load: () => import('../journey/NoReasonPopup.vue'),
  })

  const getActiveTrack = () => shown()?.activeTrack
  const activeKind = () => normalizeSceneKey(getActiveTrack()?.sourceKey)
  return {
    getActiveTrack,
    // The track's own visitId comes first. Only interview and medical_beauty tracks lend their id
    // instead: with no visitId and id 7, an interview gives '7' and a track of another kind gives
    // ''.
    getActiveVisitId() {
      const { visitId, id } = getActiveTrack() ?? {}
      return String(visitId || (['interview', 'medical_beauty'].includes(activeKind()) && id) || '')
    },
    getActiveVisitTimes: () => getActiveTrack()?.visitTimes ?? undefined,
    handleRefreshTrack: async options => shown()?.handleRefreshTrack(options),
    // Without a view, or without an answer from it, the choice counts as not confirmed.
    handleConfirmManualLevel2Popup: async choice =>
      (await shown()?.handleConfirmManualLevel2Popup(choice)) ?? false,
    async refreshActiveMedicalBeautyCards() {
      if (activeKind() === 'medical_beauty') await shown()?.refreshContent()
    },
    refreshCurrentTrackSummary: async () => void (await shown()?.stage.summaries?.refreshSummary()),
    removeCurrentSummary: async () => void (await shown()?.stage.summaries?.deleteCurrentSummaryTab()),
    openNoReasonPop: missing => noReason.use(popup => popup.show(missing)),
  }
})
