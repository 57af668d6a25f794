import { decoded } from '@/platform/pages/query'
import { normalizePositiveId } from '@/utils/ids'

/** A positive whole number as text, or ''. */
export const normalizeTargetUserId = (value: unknown) => normalizePositiveId(value) ?? ''

export const normalizeTargetUserName = (value: unknown) => decoded(String(value ?? '').trim()).trim()
