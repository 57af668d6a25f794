/*
 * Turns raw codes and figures of the quantum pages into display text, with a fallback for missing
 * values.
 */
import { specialVisitReasonLabels } from '@/qvapp-customer/utils/options'
import { durationText, durationWordings } from '@/utils/duration'

export function getSpecialVisitLabel(code: unknown) {
  // An empty code, including 0, is looked up as "-"; a code without a label is shown as it is.
  const reason = String(code || '').trim() || '-'
  return specialVisitReasonLabels[reason] ?? reason
}

/** At most two decimals, without trailing zeros; "0" for what is no number. */
export const formatDecimal = (value: unknown) =>
  Number.isFinite(Number(value)) ? String(Number(Number(value).toFixed(2))) : '0'

export const formatStay = (seconds: unknown) =>
  durationText(seconds, Number(seconds) >= 3600 ? durationWordings.hoursMinutes : durationWordings.spoken)

/**
 * For example, 1234.5 gives "1,235".
 */
export const formatCredit = (credits: unknown) => Math.round(Number(credits) || 0).toLocaleString('en-US')
