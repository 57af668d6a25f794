/*
 * Checks the house grid of sales control and the parts around it: counts per status, merging of
 * loaded pages, batch locking and the filter panel. The grid cases turn flat houses into units and
 * floors with getAssemblyData and then merge a further page into what is shown. The lock cases
 * flip houses first and look at what is sent, or at what is marked after a reload. The filter
 * cases edit the filter objects in place and read the request parameters from applyFilters.
 */
import { expect, it, vi } from 'vitest'
import { nextTick, reactive } from 'vue'
import { houseApi } from '@/qvapp-vrz/houses/houseApi'
import { houseStatistic } from '@/qvapp-vrz/houses/houseOverview'
import { applyFilters, createHouseFilters, setBuilds, toggleUnit } from './components/houseFilters'
import { baseStatuses, getAssemblyData, mergeHouseData, specialStatusCounts } from './houseGrid'
import { useTransferLock } from './useTransferLock'

vi.mock('@/platform/dialogs')

const counts = (byStatus: [number, number][]) =>
  byStatus.map(([saleStatus, count]) => ({ saleStatus, count }))
/**
 * The unit name is the same for every house, so a grouping by unit name alone would mix up
 * buildings.
 */
const cell = (houseId: string, floor: number, saleStatus = 2) => ({
  houseId,
  floor,
  saleStatus,
  unit: '1单元',
})

// For the first role, everything outside status 2 is pooled under 0: 4 + 1 + 2 = 7. The other role
// gets an entry for each status of the group, with 0 where the response has no count.
it.each([
  [
    'ZYGW',
    '',
    [
      [2, 5],
      [0, 7],
    ],
  ],
  ['ZYGW', 'SOLD', [[0, 7]]],
  [
    'XSJL',
    'SOLD',
    [
      [7, 0],
      [8, 4],
      [9, 0],
    ],
  ],
] as [string, string, [number, number][]][])(
  'counts for %s in the group "%s"',
  (role, saleType, expected) => {
    expect(
      specialStatusCounts(
        counts([
          [2, 5],
          [8, 4],
          [0, 1],
          [10, 2],
        ]),
        saleType,
        role,
      ),
    ).toEqual(counts(expected))
  },
)

it('filters by the sale group only without a building', () => {
  expect(baseStatuses({ buildId: '', saleType: 'SOLD' }, 'ZYGW')).toEqual([3, 4, 5, 6, 7, 8, 9])
  expect(baseStatuses({ buildId: '1', saleType: 'SOLD' }, 'XSJL')).toEqual([])
})

// The total of 8 is 5 + 2 + 1; the 9 houses of status 1 are left out of it. The single house of
// status 0 is in the total but has no tile of its own.
it("fills the house tab's tiles by role", () => {
  const figures = (isManager: boolean) => {
    const { all, other } = houseStatistic(
      counts([
        [2, 5],
        [10, 2],
        [0, 1],
        [1, 9],
      ]),
      'KIND_RESIDENCE',
      isManager,
    )
    return [all, ...other].map(tile => tile.num)
  }
  expect(figures(true)).toEqual([8, 5, 0, 0, 2])
  expect(figures(false)).toEqual([8, 5, 2])
})

// The arriving page is the first argument and wins: house b changes from status 2 to 4 in its
// place. Floors stay in descending order, with the new floor 1 at the end.
it('merges a page into the shown floors without doubling a house', () => {
  const shown = getAssemblyData([cell('b', 2), cell('a', 3)])
  const [unit] = mergeHouseData(getAssemblyData([cell('b', 2, 4), cell('c', 2), cell('d', 1)]), shown)
  expect(
    unit.showFloorDtoList.map(row => row.houseDtoList.map(one => `${one.houseId}${one.saleStatus}`)),
  ).toEqual([['a2'], ['b4', 'c2'], ['d2']])
})

it('keeps buildings apart whose units and houses have the same names, also when a page cuts through one', () => {
  // The floor is the room number without its last two digits, so 1801 lies on floor 18.
  const house = (buildId: string, roomNo: string) => ({
    ...cell(`${buildId}-${roomNo}`, Number(roomNo.slice(0, -2))),
    buildId,
    roomNo,
  })
  const first = getAssemblyData([house('2', '1801'), house('3', '1801')])
  const merged = mergeHouseData(getAssemblyData([house('3', '1802'), house('3', '1701')]), first)
  expect(
    merged.map(({ buildId, showFloorDtoList }) => [
      buildId,
      showFloorDtoList.map(row => row.houseDtoList.map(one => one.roomNo).join()),
    ]),
  ).toEqual([
    ['2', ['1801']],
    ['3', ['1801,1802', '1701']],
  ])
})

it('sends only the flipped houses of a batch lock, each with the state it leaves', async () => {
  const send = vi
    .spyOn(houseApi, 'postHouseTransferLock')
    .mockResolvedValue({ code: '0', msg: '', data: null })
  const { flip, postHouseTransferLock } = useTransferLock({
    setStatus: vi.fn(),
    reload: vi.fn(),
    loading: false,
  })
  // The last two entries are one house flipped and flipped back, which cancels out. The house with
  // status 8 is not sent either.
  for (const house of [
    cell('a', 1),
    cell('b', 1, 4),
    cell('sold', 1, 8),
    cell('back', 1),
    cell('back', 1, 4),
  ])
    flip(house)
  await postHouseTransferLock()
  // A second call finds nothing left to send, so the request must have gone out once.
  await postHouseTransferLock()
  expect(send.mock.calls).toEqual([
    [
      {
        houses: [
          { houseId: 'a', status: 2 },
          { houseId: 'b', status: 4 },
        ],
      },
    ],
  ])
})

it('marks a flipped house again when a page arrives with its stored state', async () => {
  const shown = new Map<unknown, number>()
  // The grid has to be reactive, since the lock responds to `loading` turning false.
  const grid = reactive({
    loading: true,
    reload: vi.fn(),
    setStatus: (houseId: unknown, status: number) => void shown.set(houseId, status),
  })
  useTransferLock(grid).flip(cell('a', 1))
  // Stands for the page that arrives and overwrites the mark with the stored status.
  shown.set('a', 2)
  grid.loading = false
  await nextTick()
  expect([...shown]).toEqual([['a', 4]])
})

// Typed prices count in units of ten thousand. A plain floating-point product of 1.13 and 10000
// gives 11299.999999999998, so the expected 11300 demands exact arithmetic. Typed limits outrank a
// preset and are swapped when reversed. Applying twice must neither convert nor swap again.
it.each([
  [3, 0, { presetIndex: 1 }, { minStadTotalPrice: 800_000, maxStadTotalPrice: 1_500_000 }],
  [3, 0, { presetIndex: 0 }, { minStadTotalPrice: '', maxStadTotalPrice: 800_000 }],
  [3, 1, { min: '1.13' }, { minBuildUnitPrice: 11_300, maxBuildUnitPrice: '' }],
  [4, 0, { presetIndex: 1, min: '120', max: '90' }, { minRealUseArea: 90, maxRealUseArea: 120 }],
])('turns a range into parameters, also when applied twice (%#)', (at, child, edit, expected) => {
  const filters = createHouseFilters({ kind: 'KIND_RESIDENCE' })
  Object.assign((filters[at] as (typeof filters)[3]).children[child], edit)
  applyFilters(filters)
  expect(applyFilters(filters)).toMatchObject(expected)
})

it('drops chosen buildings that the panel no longer lists', () => {
  const builds = ['1', '2'].map(buildId => ({ buildId, buildUnitOrFloor: ['东', '西'] }))
  const filters = createHouseFilters({ kind: 'KIND_RESIDENCE' }, { builds })
  toggleUnit(filters[2], builds[0], '东')
  // An empty unit selects the whole building, which is sent as the list of its units.
  toggleUnit(filters[2], builds[1], '')
  setBuilds(filters[2], [builds[1]])
  expect(applyFilters(filters)).toEqual({ buildDtoList: [{ buildId: '2', unitOrShowFloor: ['东', '西'] }] })
})
