import { isImSuccess, staffUserIdOf, type ImGroupMember } from '@/qv-base/utils/imRecords'
import { im } from '@/qv-base/utils/tim'

const pageSize = 100

/** Requests all pages at once. A failed page is left out; `isFailed` says that every page failed. */
export async function loadGroupMembers(groupID: string, memberCount: number | string) {
  const answers = await Promise.all(
    Array.from({ length: Math.ceil(Number(memberCount) / pageSize) || 0 }, (_, page) =>
      im.getGroupMemberList({ groupID, offset: page * pageSize, count: pageSize }),
    ),
  )
  const pages = answers.filter(isImSuccess)
  const members: ImGroupMember[] = pages.flatMap(answer => answer?.data?.memberList ?? [])
  return { members, isFailed: answers.length > 0 && !pages.length }
}

/** For a group whose profile carries no count: reads the member list to its end. */
export async function countGroupMembers(groupID: string) {
  for (let offset = 0; ; offset += pageSize) {
    const answer = await im.getGroupMemberList({ groupID, offset, count: pageSize })
    const found = isImSuccess(answer) ? (answer.data?.memberList?.length ?? 0) : 0
    if (found !== pageSize) return offset + found
  }
}

/** The staff user id behind a chat account; '' when it can't be found. */
export async function findStaffUserId(userID: string) {
  const answer = await im.getUserProfile({ userIDList: [userID] })
  return isImSuccess(answer) ? staffUserIdOf(answer.data?.[0]) : ''
}
