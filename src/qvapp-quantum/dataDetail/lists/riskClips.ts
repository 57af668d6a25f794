import type { SpeechHitRecord } from '@/api/speechModelApi'
import type { SpeechHitItem } from '@/components/recording/hits/passages'
import { listOf } from '@/qv-base/http/dataOf'

/** One clip per hit, named after the risk point of the consultant's row. */
export const riskClips = (
  recordings: SpeechHitRecord[] | null | undefined,
  { speechId, speechName }: { speechId?: string; speechName?: string },
) =>
  listOf(recordings).flatMap(recording =>
    listOf(recording?.hitItemList).map(
      ({
        hitId,
        beginTime,
        endTime,
        modelId,
        textContext,
        text,
        matches,
        feedback,
        checkStatus,
      }): SpeechHitItem => ({
        ...{ hitId, modelId, matches, feedback, checkStatus, speechId, speechName },
        id: recording.fileId?.audioId,
        audioId: recording.fileId?.audioId,
        url: recording.fileId?.url,
        beginTime: Number(beginTime) || 0,
        endTime: Number(endTime) || 0,
        text: textContext || text,
      }),
    ),
  )
