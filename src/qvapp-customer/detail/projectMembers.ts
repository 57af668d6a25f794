/*
 * Turns the server's answer about a project's members into groups, and these into rows for the
 * people picker. The answer may be a flat or a grouped list; each row then gets the member's
 * present right and what tells namesakes apart.
 */
import type { Collaborator, ProjectMember } from '@/api/customerCollaborateApi'
import { namesakeNotes } from '@/utils/namesakes'

export interface MemberGroup {
  teamName: string
  children: ProjectMember[]
}

/** The project's people by role, whichever way the server lists them. */
export function normalizeProjectMemberGroups(answer: unknown): MemberGroup[] {
  if (!Array.isArray(answer)) return []
  // A single entry without a role or a list of users makes the whole answer count as flat. An
  // empty answer does too and gives one empty group.
  const isGrouped = answer.length > 0 && answer.every(one => 'roleName' in one && Array.isArray(one.userInfo))
  if (!isGrouped) return [{ teamName: '全部', children: answer }]
  return answer
    .filter(({ userInfo }) => userInfo.length)
    .map(({ roleName, userInfo }) => ({ teamName: String(roleName || '未分配角色'), children: userInfo }))
}

const notes = { EDIT: '已授予编辑权限', VIEW: '已授予查看权限' }

/** As the people picker takes them, each with the right that they have already. */
export function pickable(groups: MemberGroup[], collaborators: readonly Collaborator[]) {
  // Namesakes are looked for across the groups, as they can have different roles.
  const people = groups.flatMap(({ children }) => children)
  const namesakes = namesakeNotes(people.map(one => ({ ...one, userId: one.id, userName: one.name })))
  return groups.map(group => ({
    ...group,
    children: group.children.map(member => {
      // Compared as text, so 2 matches '2'.
      const known = collaborators.find(one => String(one.userId) === String(member.id))
      const namesakeNote = namesakes.get(String(member.id))
      return {
        ...member,
        userId: String(member.id),
        userName: member.name,
        authority: known?.authority ?? '',
        namesakeNote,
        note: [known && notes[known.authority], namesakeNote].filter(Boolean).join(' · ') || undefined,
      }
    }),
  }))
}
