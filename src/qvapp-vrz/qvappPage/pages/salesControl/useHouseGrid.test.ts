/*
 * Checks that coming back to the page re-reads all loaded pages of the house grid, not just the
 * last one.
 */
import { expect, it, vi } from 'vitest'
import { hidePage, showPage } from '@/platform/pages/stack'
import { mountSetup } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import { useHouseGrid } from './useHouseGrid'

it('shows again what colleagues have locked meanwhile, on every page loaded so far', async () => {
  // A hundred houses make two pages, houses 0 to 79 and 80 to 99, since the grid asks for 80 at a
  // time.
  const stored = Array.from({ length: 100 }, (_, at) => ({
    houseId: at,
    floor: 100 - at,
    unit: '1单元',
    saleStatus: 2,
  }))
  answerWith({
    '/house-unit': ['1单元'],
    '/house-page': ({ current, size }: { current: number; size: number }) => ({
      total: stored.length,
      records: stored.slice((current - 1) * size, current * size).map(house => ({ ...house })),
    }),
  })
  const route = { kind: 'KIND_RESIDENCE', buildId: '1', estateStage: '', buildPartition: '', saleType: '' }
  const { page, result: grid } = mountSetup(() => useHouseGrid(route, () => {}))
  const shown = () => grid.list.flatMap(unit => unit.showFloorDtoList.flatMap(row => row.houseDtoList))
  await grid.restart()
  grid.scrollTolower()
  await vi.waitFor(() => expect(shown()).toHaveLength(100))

  // One house from each page changes. The answers hand out copies, so the grid can learn of it
  // only by asking again.
  for (const at of [0, 99]) stored[at].saleStatus = 4
  hidePage(page)
  showPage(page)
  await vi.waitFor(() => expect(shown().filter(one => one.saleStatus === 4)).toHaveLength(2))
  expect(shown()).toHaveLength(100)
})
