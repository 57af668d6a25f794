/*
 * Builds the recording page's address from a share record, whose id serves as both `id` and
 * `sourceTypeId`.
 */
import { pageUrl } from '@/platform/pages'
import { readRecord, trimmedText } from '@/utils/looseFields'
import type { ShareCaseRecord } from './api'

/** The recording page's address for a shared case. */
export function getDetailUrl({ caseShareRecordId: id, audioId, hasAll, shareConfig }: ShareCaseRecord) {
  // A number becomes text, 7 giving "7". Unreadable or empty settings give a falsy value, and the
  // spread below then adds no parameter.
  const shareSummaryId = trimmedText(readRecord(shareConfig)?.shareSummaryId)
  return pageUrl('/pages/voice-detail/index', {
    id,
    sourceType: 3,
    sourceTypeId: id,
    audioId,
    hasAll,
    ...(shareSummaryId && { shareSummaryId }),
  })
}
