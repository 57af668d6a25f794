/*
 * Lets the user pick colleagues for a chat from the department tree or from search results. `open`
 * starts a fresh choice and loads the tree, whose nodes then serve as identities: `members` and
 * `chosen` hold these very objects. Rows from either source are first turned into their tree node,
 * so a colleague ticked in a search is also ticked when browsing. `entries` finally turns the
 * choice into chat accounts.
 */
import { computed, markRaw, ref, shallowReactive, shallowRef, watch } from 'vue'
import { getStaffTree, type ContactNode } from '@/api/contactsApi'
import { namesakeNotes } from '@/utils/namesakes'
import { useLoad } from '@/composables/useLoad'
import { dataOf } from '@/qv-base/http/dataOf'
import {
  childrenOf,
  colleaguesIn,
  crumbsOf,
  findChild,
  isSignedInUser,
  personOf,
  searchColleagues,
} from '@/services/contactTree'
import { loadGroupMembers } from '@/services/groupMembers'
import { memberEntries, memberNodes } from './memberChoice'

/** Choosing colleagues by browsing the organisation or by searching it. A group's members are locked in. */
export function useMemberChooser() {
  const chosen = shallowReactive(new Set<ContactNode>())
  const members = shallowRef(new Set<ContactNode>())
  const departmentId = ref<string>()
  const keyword = ref('')
  /** The keyword that `results` belong to. */
  const searched = ref('')
  /** A failed search leaves these on show. */
  let lastFound: ContactNode[] = []
  // An empty keyword gives an empty list without a request.
  const results = useLoad(async (key: string) => (key ? searchColleagues(key) : []), {
    onLoaded: found => (lastFound = found),
  })
  // Emptying the field starts a load of its own, which outdates a search still running.
  // `immediate` makes the results an empty list from the start.
  watch(keyword, typed => typed || results.load(''), { immediate: true })

  const tree = useLoad(
    async (groupID: string, total: number | string) => {
      // A new group has no id and hence no members to load.
      const current = groupID ? (await loadGroupMembers(groupID, total)).members : []
      const data = dataOf(await getStaffTree())
      // Nodes are compared by identity, so they must not become reactive proxies.
      return data && markRaw({ root: data, accounts: current.map(member => member.userID) })
    },
    {
      isEmpty: ({ root }) => !childrenOf(root).length,
      onLoaded({ root, accounts }) {
        members.value = memberNodes(root, accounts)
        // Nodes chosen from an earlier tree are different objects and would match nothing in the
        // new one.
        chosen.clear()
        // The signed-in user is kept out of the choice, and so out of `entries`, but still shows
        // as checked through `members`.
        for (const node of members.value) if (!isSignedInUser(node)) chosen.add(node)
      },
    },
  )
  const crumbs = computed(() => crumbsOf(tree.data?.root, departmentId.value))
  // The last crumb is the department being browsed.
  const rows = computed(() => childrenOf(crumbs.value.at(-1)))

  const colleagues = computed(
    () => new Map(colleaguesIn(tree.data?.root).map(one => [String(one.userId), one])),
  )
  const namesakes = computed(() => {
    const shown = (keyword.value.trim() ? results.data : rows.value) ?? []
    const people = shown.filter(({ type }) => type === 'user').map(personOf)
    // People are compared by their entry in the tree where there is one, so search hits and
    // browsed rows are handled alike.
    return namesakeNotes(people.map(one => colleagues.value.get(String(one.userId)) ?? one))
  })
  const noteOf = ({ user }: ContactNode) => namesakes.value.get(String(user?.id))

  function open(groupID: string, total: number | string) {
    chosen.clear()
    departmentId.value = undefined
    keyword.value = ''
    void tree.load(groupID, total)
  }

  async function inputSearch(key: string) {
    keyword.value = searched.value = key
    await results.load(key)
    // Puts the last found colleagues back after a failure.
    if (results.error) results.data = lastFound
  }

  /** A search result stands for its colleague's node in the tree. */
  const treeNodeOf = (node: ContactNode) =>
    node.id != null ? node : tree.data && findChild(tree.data.root, 'user', node.user?.id).at(-1)

  function stateOf(row: ContactNode) {
    const node = treeNodeOf(row)
    const isMember = !!node && members.value.has(node)
    // A department can be chosen as one node; its colleagues are not marked one by one, and
    // `memberEntries` expands it later.
    return { checked: isMember || (!!node && chosen.has(node)), disabled: isMember || isSignedInUser(row) }
  }

  function chooseItem(row: ContactNode) {
    const node = treeNodeOf(row)
    // Without a node, as when the tree has not loaded, a tap on a search hit does nothing.
    if (!node || stateOf(node).disabled) return
    // `delete` returns false if the node was not chosen, so this one line toggles it.
    if (!chosen.delete(node)) chosen.add(node)
  }

  const entries = () => memberEntries([...chosen], members.value)

  return {
    tree,
    chosen,
    departmentId,
    crumbs,
    rows,
    keyword,
    searched,
    results,
    open,
    inputSearch,
    stateOf,
    noteOf,
    chooseItem,
    entries,
  }
}
