/** Who talked with a customer, contact by contact. */
import type { CommunicationGroup, CommunicationInfo, CommunicationUser } from '@/api/communicationApi'
import { normalizeSceneKey, sceneLabel, workSceneLabel } from '@/utils/businessScene'
import { formatDate, toTimestampMs } from '@/utils/date'
import { textOf } from '@/utils/looseFields'

export const communicationTabs = ['all', 'interview', 'follow', 'review'].map(value => ({
  value,
  label: sceneLabel(value),
}))

/**
 * A contact made ready for display: `title` is the label of its first named scene, or equals
 * `bizTypeLabel` when it has none.
 */
export interface CommunicationEntry extends CommunicationInfo {
  bizType: string
  bizTypeLabel: string
  title: string
  mainUser: { userId: string; userName: string }
  collaborators: CommunicationUser[]
}

/**
 * A kind that normalises to nothing counts as 'all', so tabs and groups are compared by the same
 * key.
 */
const keyOf = (bizType: unknown) => normalizeSceneKey(bizType) || 'all'

/** The tab that a link asks for. */
export function tabOf(bizType: unknown): string {
  const key = keyOf(bizType)
  // A key that is recognised but has no tab of its own also opens 'all'.
  return communicationTabs.some(({ value }) => value === key) ? key : 'all'
}

/** Everybody below, each person once. */
export function flattenMinors(
  minors: readonly CommunicationUser[] | null | undefined,
  known = new Set<string>(),
): CommunicationUser[] {
  // Walks the tree depth first, each person before those below. All levels share the one `known`
  // set, so a repeat is found in any branch.
  return (minors ?? []).flatMap((user): CommunicationUser[] => {
    // The name stands in where the id is missing; two people without ids and with the same name
    // therefore count as one.
    const key = textOf(user.userId || user.userName)
    const isNew = Boolean(user.userName) && !known.has(key)
    if (isNew) known.add(key)
    // The people below are visited even when this user is nameless or already known; otherwise
    // they would vanish with the user.
    return [...(isNew ? [user] : []), ...flattenMinors(user.minors, known)]
  })
}

/**
 * A missing or unreadable time becomes 0, which puts the contact after the dated ones instead of
 * upsetting the comparison with NaN.
 */
const timeOf = ({ time }: CommunicationInfo) => toTimestampMs(time) || 0

/** Newest first; of several groups of one kind only the first counts. */
export function entriesOf(groups: readonly CommunicationGroup[], tab: string): CommunicationEntry[] {
  // Without a group of this kind the result is an empty list.
  const infos = groups.find(({ bizType }) => keyOf(bizType) === tab)?.infos ?? []
  // `map` makes a new array, so the sort below does not reorder the server's data.
  return infos
    .map(info => {
      // The contact's own kind comes first; the tab only fills in where it is missing.
      const bizTypeLabel = sceneLabel(info.level1Type || tab)
      // Skips blank entries: ['', 'negotiation'] gives 'negotiation'.
      const scene = info.level2Type?.find(Boolean)
      const { userId, userName, minors } = info.userInfo ?? {}
      return {
        ...info,
        bizType: tab,
        bizTypeLabel,
        title: scene ? workSceneLabel(scene) : bizTypeLabel,
        mainUser: { userId: textOf(userId), userName: textOf(userName) },
        collaborators: flattenMinors(minors),
      }
    })
    .sort((a, b) => timeOf(b) - timeOf(a))
}

/**
 * Spreading splits by code point, so an emoji stays whole: '欧阳清歌' gives '清歌'. A single character
 * stays as it is, and an empty name gives 'NA'.
 */
export const shortName = (name?: string) => [...textOf(name)].slice(-2).join('') || 'NA'

/** An unreadable time is shown as it is. */
export const dayOf = (time?: string) => formatDate(time, 'YYYY/MM/DD') || textOf(time)
export const clockOf = (time?: string) => formatDate(time, 'HH:mm:ss')
