/*
 * Loads one piece of content with its addresses and reports that it was shared.
 */
import { vrzEndpoint, vrzServicePrefixes } from '@/vorenza/qv-base/http/request'
import type { Id } from './api/records'
import type { ContentItem } from './cmeApi'

export interface ContentDetail extends ContentItem {
  previewUrl?: string
  shareUrl?: string
}

/**
 * Both requests need the pair; `cmeId` alone isn't accepted.
 */
type ContentKey = { cmeId: Id; cmeType: Id }

export const cmeShareApi = {
  getContentDetail: vrzEndpoint<ContentDetail | null, ContentKey & { type: Id }>(
    'GET',
    '/api/v3/cme-share-detail',
  ),
  reportShare: vrzEndpoint<void, ContentKey & { opId: Id; shareUrl?: string }>(
    'POST',
    `${vrzServicePrefixes.sale}/saas-cme/v1/share-report`,
  ),
}
