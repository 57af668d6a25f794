import { listOf } from '@/qv-base/http/dataOf'
import { createdOnce } from '@/qv-base/http/sentOnce'
import { customerCenterApi } from '@/qvapp-vrz/util/api/customerCenter'
import type { Id, JointGroup } from '@/qvapp-vrz/util/api/records'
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

/** Adds customers to a group. One who has joined already, although the answer got lost, would be refused. */
export function joinOnce() {
  let group: JointGroup | null | undefined
  const isMissing = (oppId: Id) => !listOf(group?.follower).some(member => sameId(member.oppId, oppId))
  return createdOnce(
    ({ groupId = group?.groupId, oppIds, ...request }: JoinRequest) =>
      customerCenterApi.addGroup({ ...request, groupId, oppIds: oppIds.filter(isMissing) }),
    async (_, { masterOppId, oppIds }) => {
      group = (await customerCenterApi.getGroup({ oppId: masterOppId })).data
      return !oppIds.some(isMissing)
    },
  )
}
