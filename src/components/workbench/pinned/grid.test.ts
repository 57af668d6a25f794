/*
 * Checks how many cells the grid shows, which one comes last and how high it gets. Rows are 84px
 * high, so 13 cells at five a row take three rows, or 252px.
 */
import { expect, it } from 'vitest'
import type { PinnedEntrance } from '@/services/top-trance'
import { gridCells } from './grid'

const entrance = (id: string) =>
  ({ id, name: id, type: 'PAGE', source: 'PAGE', path: `/${id}` }) as PinnedEntrance
const list = (count: number) => Array.from({ length: count }, (_, index) => entrance(String(index + 1)))
const last = entrance('last')

// Two rows of five hold ten cells. A workbench entrance takes one of them, so nine of the twelve
// others stay in front of it.
it.each([
  ['fills its rows', { list: list(12) }, 10, '10', '168px'],
  ['takes six a row', { list: list(12), moreType: 1, maxRows: 1 }, 6, '6', '84px'],
  ['keeps the last cell', { list: list(12), workbenchEntrance: last }, 10, 'last', '168px'],
  ['shows the last one once', { list: [last, ...list(3)], workbenchEntrance: last }, 4, 'last', '84px'],
  [
    'shows all when unfolded',
    { list: list(12), workbenchEntrance: last, expandable: true, expanded: true },
    13,
    'last',
    '252px',
  ],
  ['stays folded when it may not unfold', { list: list(12), expanded: true }, 10, '10', '168px'],
  ['is empty without entrances', { list: [], workbenchEntrance: last }, 0, undefined, '0px'],
  ['is empty without rows', { list: list(3), workbenchEntrance: last, maxRows: 0 }, 0, undefined, '0px'],
])('%s', (_, options, count, end, height) => {
  // The options come after the default of two rows, so a case can set its own maxRows.
  const { showList, listHeight } = gridCells({ maxRows: 2, ...options })
  expect([showList.length, showList.at(-1)?.id, listHeight]).toEqual([count, end, height])
})
