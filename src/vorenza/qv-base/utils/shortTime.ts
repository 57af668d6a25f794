import { formatRecentTime } from '@/utils/date'

/** "2026-03-05 09:30:12" as "今天 09:30" or "03/05 09:30". Dates without a time and other texts stay as they are. */
export const shortTime = (text?: string | null) =>
  (/^\d{4}-\d\d-\d\d[ T]\d\d:\d\d/.test(text ?? '') && formatRecentTime(text, { checkSameYear: true })) ||
  (text ?? '')
