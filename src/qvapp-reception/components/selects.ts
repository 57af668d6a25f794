export interface FilterOption {
  id: string
  label: string
  /** Set on a team: its consultants. */
  child?: FilterOption[]
}

export interface FilterDescriptor {
  key: string
  name: string
  /** "select" takes one option, "selects" several, "tree" several of teams and their members. */
  type: 'date' | 'select' | 'selects' | 'tree'
  list?: FilterOption[]
}

/** The applied ids of each filter, or its one or two days. */
export type FilterValues = Record<string, string[] | undefined>

export const leafIds = (options: readonly FilterOption[] = []): string[] =>
  options.flatMap(option => (option.child ? leafIds(option.child) : [option.id]))

/** Ticks all of `ids`, or unticks them when all are ticked: a row is one id, "全部" all of its list. */
export const toggleIds = (ticked: readonly string[], ids: readonly string[]) =>
  ids.every(id => ticked.includes(id))
    ? ticked.filter(id => !ids.includes(id))
    : [...new Set([...ticked, ...ids])]
