import { isLunexEdition } from '@/config/baseUrl'
import type { NoteHit } from '@/api/searchApi'
import { openPage, pageUrl } from '@/platform/pages'
import { buildVoiceDetailRoute } from '@/utils/voiceDetailRoute'

/** The sibling badge line plays recordings on a page of its own. */
export const lunexDetailPath = '/qvapp-lunex-card/pages/audio-detail/index?source=customer'

/** Opens a recording; `startTime` in ms and `onSearchKey` lead to the place that was found. */
export function openRecording(
  { id, audioId, visitId, audioType, customerName, visitCustomerList }: NoteHit,
  place: { startTime?: number; onSearchKey?: string } = {},
  detailPath = isLunexEdition() ? lunexDetailPath : '',
) {
  const recording = audioId || id
  const hasCustomer = !visitId && Boolean(customerName || visitCustomerList?.length)
  // The page at `detailPath` only shows visits.
  const isVisit = String(audioType || 1) === '1'
  return openPage(
    detailPath && isVisit
      ? pageUrl(detailPath, { id: recording, visitId, startTime: place.startTime })
      : buildVoiceDetailRoute({
          id: recording,
          visitId,
          sourceType: audioType || undefined,
          hasCustomer: hasCustomer ? 1 : undefined,
          ...place,
        }),
  )
}
