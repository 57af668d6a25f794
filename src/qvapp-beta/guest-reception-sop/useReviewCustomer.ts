/*
 * Loads the customer record and, separately, the audio facts of one visit for a review. The
 * customer comes through a loader that also feeds the id mapping. setAudioDetail has to run before
 * toAudioDetail, since the jump takes the audio ids and the visit id from what it stored.
 */
import { ref } from 'vue'
import { getCustomerDetail } from '@/api/customerApi'
import { useIdMap } from '@/composables/useIdMap'
import { useLoad } from '@/composables/useLoad'
import { openPage } from '@/platform/pages'
import { buildVoiceDetailRoute } from '@/utils/voiceDetailRoute'
import { getSopVisitDetail, getVisitAudios } from '../api/sop'
import { audioConf, type PkMaxConf } from './rules'

/** What the review's header shows: the customer, and the recordings of the reception. */
export function useReviewCustomer() {
  const { ids, generateIdMap } = useIdMap()
  const customer = useLoad((vorId: string) => getCustomerDetail(vorId), {
    onLoaded: record => generateIdMap(record?.mappingList),
  })
  const pkMaxConf = ref<PkMaxConf>()

  let reviewedVisitId = ''
  async function setAudioDetail(visitId: string) {
    // Set before the requests, so the jump knows the visit even while they run.
    reviewedVisitId = visitId
    const [visit, { data }] = await Promise.all([getSopVisitDetail(visitId), getVisitAudios(visitId)])
    pkMaxConf.value = { ...audioConf(data?.audios ?? []), hasVideo: visit.data?.hasVideo ?? 0 }
  }
  const toAudioDetail = () =>
    openPage(buildVoiceDetailRoute({ id: pkMaxConf.value?.audioIds, visitId: reviewedVisitId || undefined }))
  return { ids, customer, pkMaxConf, setAudioDetail, toAudioDetail }
}
