import { normalizePositiveId } from '@/utils/ids'

/** A consultant's id as a route may carry it: a whole number above 0, as text; anything else is none. */
export const normalizeConsultantId = (value: unknown) => normalizePositiveId(value) ?? ''
