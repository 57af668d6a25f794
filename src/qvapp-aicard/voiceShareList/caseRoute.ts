import { pageUrl } from '@/platform/pages'
import type { ShareCaseRecord } from './api'

function sharedSummaryIds(shareConfig: ShareCaseRecord['shareConfig']) {
  try {
    const settings = typeof shareConfig === 'string' ? JSON.parse(shareConfig) : shareConfig
    return String(settings?.shareSummaryId ?? '').trim()
  } catch {
    return ''
  }
}

/** The recording page's address for a shared case. */
export function getDetailUrl({ caseShareRecordId: id, audioId, hasAll, shareConfig }: ShareCaseRecord) {
  const shareSummaryId = sharedSummaryIds(shareConfig)
  return pageUrl('/pages/voice-detail/index', {
    id,
    sourceType: 3,
    sourceTypeId: id,
    audioId,
    hasAll,
    ...(shareSummaryId && { shareSummaryId }),
  })
}
