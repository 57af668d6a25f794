/*
 * Builds a card from one visit, and tells whether several visits share a recording. Both answers
 * rest on the list of visits that the server groups under the recording.
 */
import type { VisitCard } from '@/api/audioApi'
import { getVisitDetail, getVisitGroupsOfAudios } from '@/api/visitor-order'
import { reportError } from '@/platform/log'
import { listOf } from '@/qv-base/http/dataOf'
import type { BadgeVisitDetail } from '@/qvapp-aicard/visitorDetail/api'
import { sameId } from '@/utils/ids'

const quiet = { isShowToast: 'none' } as const

/**
 * A failure is logged and gives an empty list. The card then lacks its visitStatus, and the
 * recording counts as not shared.
 */
async function loadVisitsOf(audioId: string) {
  try {
    const { data } = await getVisitGroupsOfAudios([audioId], quiet)
    return listOf(data).flatMap(({ customerInfoVOList }) => listOf(customerInfoVOList))
  } catch (error) {
    reportError('visits of the recording', error)
    return []
  }
}

/** The visit's card, if the recording is bound to it. */
export async function loadVisitCard(visitId: string, audioId: string): Promise<VisitCard | undefined> {
  // Both requests run at once. If the visit's own request fails the whole call rejects, and the
  // caller has to handle that.
  const [{ data }, visits] = await Promise.all([
    getVisitDetail<BadgeVisitDetail>(visitId, quiet),
    loadVisitsOf(audioId),
  ])
  const { visit, customer, audios } = data ?? {}
  // A visit that no longer lists the recording gives no card, and neither does one whose audios
  // are null.
  if (!visit?.id || !listOf(audios).some(({ id }) => sameId(id, audioId))) return undefined
  return {
    visitId: visit.id,
    customerId: customer?.id,
    cusName: customer?.name,
    phone: customer?.phone,
    avatar: customer?.avatar ?? undefined,
    visitStatus: visits.find(other => sameId(other.visitId, visitId))?.visitCount,
    visitTime: visit.visitTime,
    visitSpecial: Number(visit.visitSpecial ?? 0),
    specialReason: visit.specialReason,
  }
}

export async function isSharedByVisits(audioId: string) {
  const visits = await loadVisitsOf(audioId)
  // Distinct ids are counted as strings: 5 and '5' are one visit, so the same visit in two groups
  // isn't shared, while '5' and '6' are.
  return new Set(visits.map(({ visitId }) => String(visitId))).size > 1
}
