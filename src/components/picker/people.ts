export interface Person {
  userId: any
  userName: string
  /** A picture's address, or a file record with `url`. */
  avatar?: any
  teamName?: string
  /** Under the name, in place of the team. */
  note?: string
  disabled?: boolean
  [field: string]: any
}
/** A team, or at the ends of the tree a person. */
export interface Team {
  teamId?: any
  teamName?: string
  children?: readonly (Team | Person)[]
  /** What some answers call the people of a team. */
  userInfoList?: readonly Person[]
  [field: string]: any
}

export interface TeamGroup {
  key: string
  name: string
  people: Person[]
}

const isPerson = (node: Team | Person): node is Person => 'userId' in node && !node.children

/** Every team with people of its own, in the order of the tree; teams within teams under their joined names. */
export function groupsOf(nodes: readonly (Team | Person)[], above: readonly string[] = []): TeamGroup[] {
  const people = nodes.filter(isPerson)
  const name = above.join(' / ')
  const own = people.length
    ? [{ key: name, name, people: people.map(one => ({ teamName: name, ...one })) }]
    : []
  const below = nodes
    .filter((node): node is Team => !isPerson(node))
    .flatMap(team => groupsOf(team.children ?? team.userInfoList ?? [], [...above, team.teamName ?? '']))
  return [...own, ...below]
}

const holds = (text: unknown, keyword: string) =>
  String(text ?? '')
    .toLowerCase()
    .includes(keyword)

/** The groups with those whose name, team or phone number holds the keyword. */
export function searchGroups(groups: readonly TeamGroup[], typed: string): TeamGroup[] {
  const keyword = typed.trim().toLowerCase()
  if (!keyword) return [...groups]
  return groups
    .map(group => ({
      ...group,
      people: group.people.filter(one =>
        [one.userName, one.teamName, one.phone].some(text => holds(text, keyword)),
      ),
    }))
    .filter(group => group.people.length)
}
