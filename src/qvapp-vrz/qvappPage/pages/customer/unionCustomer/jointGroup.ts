import { listOf } from '@/qv-base/http/dataOf'
import { createdOnce } from '@/qv-base/http/sentOnce'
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

/** Adds customers to a group. One who has joined already, although the answer got lost, would be refused. */
export const joinOnce = () =>
  createdOnce(customerCenterApi.addGroup, async (_, { masterOppId, oppIds }: JoinRequest) => {
    const members = listOf((await customerCenterApi.getGroup({ oppId: masterOppId })).data?.follower)
    return oppIds.every(oppId => members.some(member => sameId(member.oppId, oppId)))
  })
