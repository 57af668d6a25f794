import { getStaffTree, searchContacts, type ContactNode } from '@/api/contactsApi'
import { dataOf } from '@/qv-base/http/dataOf'
import { getUserInfoSync } from '@/qv-base/utils/store'
import { sameId } from '@/utils/ids'
import type { NamedPerson } from '@/utils/namesakes'

export const childrenOf = (node?: ContactNode) => node?.subNodes?.filter(Boolean) ?? []

/** Everything below a node, depth first in list order. */
export function* descendantsOf(node?: ContactNode): Generator<ContactNode> {
  for (const child of childrenOf(node)) {
    yield child
    yield* descendantsOf(child)
  }
}

/** The colleagues below a department, each with the one that lists them as their team. */
export const colleaguesIn = (parent?: ContactNode): (NamedPerson & { imAccId?: string })[] =>
  childrenOf(parent).flatMap(node =>
    node.type === 'org' || !node.user
      ? colleaguesIn(node)
      : { ...personOf(node), teamName: parent?.org?.name, imAccId: node.user.imAccId },
  )

export const personOf = ({ user }: ContactNode): NamedPerson => ({
  userId: user?.id ?? '',
  userName: user?.name ?? '',
  phone: user?.phone,
})

/** For `useNamesakeNotes`, where people are known by their chat accounts, which tell no team. */
export const colleaguesByAccount = async (): Promise<NamedPerson[]> =>
  colleaguesIn(dataOf(await getStaffTree({ isShowToast: 'none' }))).map(one => ({
    ...one,
    userId: one.imAccId,
  }))

/**
 * The nodes from below `parent` down to the first one of this type and id; empty when there is none. A department and a
 * colleague may have the same id.
 */
export function findChild(parent: ContactNode, type: ContactNode['type'], id: unknown): ContactNode[] {
  for (const child of childrenOf(parent)) {
    if (child.type === type && sameId(child.id, id)) return [child]
    const path = findChild(child, type, id)
    if (path.length) return [child, ...path]
  }
  return []
}

export const crumbsOf = (root: ContactNode | undefined, id: unknown) =>
  root ? [root, ...findChild(root, 'org', id)] : []

export const isSignedInUser = (node: ContactNode) => sameId(node.user?.id, getUserInfoSync()?.id)

export async function searchColleagues(key: string): Promise<ContactNode[]> {
  const data = dataOf(await searchContacts(key))
  return (data?.users ?? []).filter(Boolean).map(user => ({ type: 'user', user }))
}
