import type { VisitRecord } from './state'

/** The summary that the journey wants to share. */
export interface SummaryShareRequest {
  summaryId?: string
  bizId?: string
  track?: {
    id?: string
    sourceKey?: string
    longAudioId?: string
    audioId?: string
    audioIds?: string[]
  }
  /** The long recording of the chosen visit. */
  visitDetailLongAudioId?: string
}

/** The recording that the summary belongs to; "" when none is known. */
export function summaryBizId(request: SummaryShareRequest, newest: VisitRecord): string {
  const { bizId, track, visitDetailLongAudioId } = request
  const ofAll = track?.sourceKey?.toLowerCase() === 'all' ? newest.longAudioId : ''
  return String(bizId || track?.longAudioId || visitDetailLongAudioId || ofAll || '')
}
