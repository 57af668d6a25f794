import type { PinnedEntrance } from '@/services/top-trance'
import { sameId } from '@/utils/ids'

export interface GridOptions {
  list: readonly PinnedEntrance[]
  /** Always the last cell, and never alone. */
  workbenchEntrance?: PinnedEntrance
  /** 1: six cells a row, else five. */
  moreType?: number
  maxRows: number
  expandable?: boolean
  expanded?: boolean
}

const rowHeight = 84

export function gridCells({ list, workbenchEntrance, moreType, maxRows, expandable, expanded }: GridOptions) {
  const perRowCount = moreType === 1 ? 6 : 5
  const baseLimit = perRowCount * maxRows
  const others = list.filter(({ id }) => !sameId(id, workbenchEntrance?.id))
  const room = workbenchEntrance ? Math.max(0, baseLimit - 1) : baseLimit
  const chosen = expandable && expanded ? others : others.slice(0, room)
  const showList = chosen.length && workbenchEntrance ? [...chosen, workbenchEntrance] : chosen
  const rowCount = Math.ceil(showList.length / perRowCount)
  return {
    perRowCount,
    baseLimit,
    rawListLength: others.length,
    showList,
    listHeight: `${rowCount * rowHeight}px`,
    hasMore: others.length > room && room > 0,
  }
}

const isAddress = (value: unknown): value is string => typeof value === 'string' && value.includes('/')

/** The picture of an entrance: its own address, or the one of its file. */
export const entrancePicture = ({ icon }: Pick<PinnedEntrance, 'icon'>): string | undefined =>
  [icon, icon?.url].find(isAddress)
