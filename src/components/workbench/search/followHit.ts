/*
 * Shapes a follow-up record into the icon, title, text and time of a search hit.
 */
import type { FollowRecord } from '@/api/follow-api'
import { customerPhoneText } from '@/utils/customerText'
import { formatRecentTime } from '@/utils/date'
import { followMethodNames } from '@/utils/followMethods'

/** A follow-up as a plain hit. */
export function followHit({ customer, consultantName, followMethod, lastFollowTime }: FollowRecord) {
  // Number(null) is 0 and would look up entry 0, so a missing method becomes NaN, which finds
  // none.
  const method = followMethodNames[Number(followMethod ?? NaN)]
  return {
    icon: method?.icon ?? 'i-hlv-genjin',
    color: method?.iconColor,
    title: [customer?.cusName, customerPhoneText(customer?.cusPhone)].filter(Boolean).join(' '),
    text: [method?.name, consultantName].filter(Boolean).join(' · '),
    aside: formatRecentTime(lastFollowTime),
  }
}
