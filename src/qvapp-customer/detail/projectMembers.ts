import type { Collaborator, ProjectMember } from '@/api/customerCollaborateApi'

export interface MemberGroup {
  teamName: string
  children: ProjectMember[]
}

/** The project's people by role, whichever way the server lists them. */
export function normalizeProjectMemberGroups(answer: unknown): MemberGroup[] {
  if (!Array.isArray(answer)) return []
  const isGrouped = answer.length > 0 && answer.every(one => 'roleName' in one && Array.isArray(one.userInfo))
  if (!isGrouped) return [{ teamName: '全部', children: answer }]
  return answer
    .filter(({ userInfo }) => userInfo.length)
    .map(({ roleName, userInfo }) => ({ teamName: String(roleName || '未分配角色'), children: userInfo }))
}

const notes = { EDIT: '已授予编辑权限', VIEW: '已授予查看权限' }

/** As the people picker takes them, each with the right that they have already. */
export const pickable = (groups: MemberGroup[], collaborators: readonly Collaborator[]) =>
  groups.map(group => ({
    ...group,
    children: group.children.map(member => {
      const known = collaborators.find(one => String(one.userId) === String(member.id))
      return {
        ...member,
        userId: String(member.id),
        userName: member.name,
        authority: known?.authority ?? '',
        note: known && notes[known.authority],
      }
    }),
  }))
