/*
 * Opens the voice detail page on those recordings of a customer in which the speech names of a
 * recalled item were hit. The hits are fetched under a loading mask, narrowed to the names, and
 * reduced to audio ids and a start time. Without a customer id or data it ends silently, without a
 * match it shows a toast, and an error is reported instead of reaching the caller.
 */
import { getCustomerSpeechHits, type CustomerSpeechHits } from '@/api/speechModelApi'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import { openPage } from '@/platform/pages'
import { buildVoiceDetailRoute } from '@/utils/voiceDetailRoute'
import type { AiRecallItem } from '../api/table'

/** The recordings in which one of the comma-joined speech names was hit, and where the first hit begins. */
function hitRecordings(records: readonly CustomerSpeechHits[], names = '') {
  // Names must match exactly, and a speech without an id doesn't count.
  const hits = records.flatMap(({ audioId, hitItemList }) =>
    names
      .split(',')
      .flatMap(name =>
        (hitItemList ?? [])
          .filter(hit => hit.speechList?.some(speech => speech.speechName === name && speech.speechId))
          .map(({ beginTime }) => ({ audioId, beginTime })),
      ),
  )
  // A recording with several hits is listed once, at the place of its first.
  return {
    ids: [...new Set(hits.map(hit => hit.audioId))],
    startTime: hits.find(hit => Number(hit.beginTime))?.beginTime,
  }
}

export async function openHitRecordings(item: AiRecallItem, customerId?: string) {
  if (!customerId) return
  try {
    const { data } = await masked('加载中', () => getCustomerSpeechHits({ customerId }))
    if (!data) return
    const { ids, startTime } = hitRecordings(data, item.value ?? '')
    if (!ids.length) return showToast('暂无音频')
    await openPage(buildVoiceDetailRoute({ id: ids, sourceTypeId: ids.join(','), startTime }))
  } catch (error) {
    reportError('hit recordings', error)
  }
}
