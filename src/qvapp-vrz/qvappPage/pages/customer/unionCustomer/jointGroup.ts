import { listOf } from '@/qv-base/http/dataOf'
import { isUnanswered } from '@/qv-base/http/failure'
import { customerCenterApi } from '@/qvapp-vrz/util/api/customerCenter'
import type { Id } from '@/qvapp-vrz/util/api/records'
import { sameId } from '@/utils/ids'

/** Callers write "null" or "undefined" into the route for a customer without a group. */
export const jointGroupId = (text: string) => (['', 'null', 'undefined'].includes(text) ? undefined : text)

interface JoinRequest {
  masterOppId: Id
  /** Absent when this makes the group. */
  groupId?: Id
  oppIds: Id[]
  estateId?: Id
  tenantId?: Id
}

/** Adds customers to a group, which refuses those who have joined already. */
export async function joinGroup(request: JoinRequest) {
  try {
    await customerCenterApi.addGroup(request)
  } catch (thrown) {
    if (!isUnanswered(thrown)) throw thrown
    const group = await customerCenterApi.getGroup({ oppId: request.masterOppId }).catch(() => undefined)
    const members = listOf(group?.data?.follower)
    if (!request.oppIds.every(oppId => members.some(member => sameId(member.oppId, oppId)))) throw thrown
  }
}
