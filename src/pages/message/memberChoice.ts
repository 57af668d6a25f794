import type { ContactNode } from '@/api/contactsApi'
import { descendantsOf } from '@/services/contactTree'
import { cutByWidth } from '@/utils/cutByWidth'

export interface MemberEntry {
  userID: string
  name: string
  /** Already a member of the group. */
  disabled: boolean
}

const accountOf = ({ user }: ContactNode) => String(user?.imAccId ?? '')

/** The tree nodes of a group's members; a colleague listed in two departments counts at the first place. */
export function memberNodes(root: ContactNode, accounts: string[]): Set<ContactNode> {
  const pending = new Set(accounts)
  return new Set([...descendantsOf(root)].filter(node => pending.delete(accountOf(node))))
}

/** One entry per chat account; a chosen department stands for everyone below it. */
export function memberEntries(chosen: ContactNode[], members: Set<ContactNode>): MemberEntry[] {
  const entries: Record<string, MemberEntry> = Object.create(null)
  for (const node of chosen.flatMap(one => (one.type === 'org' ? [...descendantsOf(one)] : [one]))) {
    const userID = accountOf(node)
    if (userID) entries[userID] = { userID, name: node.user?.name ?? '', disabled: members.has(node) }
  }
  return Object.values(entries)
}

export function formatGroupName(entries: Pick<MemberEntry, 'name'>[], ownName = '') {
  const others = entries.map(entry => entry.name).filter(name => name !== ownName)
  return `${cutByWidth(others.slice(0, 2).join('') + ownName, 13)}的群聊`
}
