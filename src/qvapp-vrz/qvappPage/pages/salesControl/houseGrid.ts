/** The rules of the house grid: status filters, counters and the grouping of pages. */
import type { HouseCell, StatusCount } from '@/qvapp-vrz/houses/houseRecords'
import {
  type HouseStatusGroup,
  houseStatusGroups,
  isTakenStatus,
  statusCountTemplates,
} from '@/qvapp-vrz/houses/houseStatus'
import type { Id } from '@/qvapp-vrz/util/api/records'

export interface FloorRow {
  floor: number
  showFloor?: string
  houseDtoList: HouseCell[]
}

export interface HouseGridUnit {
  unit?: string
  buildId?: Id
  showFloorDtoList: FloorRow[]
}

/** 0 is the "已售" tab of everybody but the sales manager. */
export type StatusTab = 'ALL' | number

/**
 * Every role's "已售" tab stands for a whole group of codes, the other tabs for their own code
 * alone: tab 3 gives [3], while 'ALL' gives an empty list.
 */
export const tabStatuses = (tab: StatusTab) =>
  tab === 'ALL' ? [] : tab === 0 ? houseStatusGroups.ZYGW_SOLD.statuses : [tab]

/**
 * Only SOLD depends on the role. Roles other than XSJL get the statuses of ZYGW_SOLD, the group
 * that tab 0 uses too.
 */
const groupFor = (saleType: string, roleCode: string) =>
  roleCode !== 'XSJL' && saleType === 'SOLD' ? 'ZYGW_SOLD' : saleType

/**
 * A given building empties the list whatever the sale type is. A sale type without a group ends in
 * an empty list as well, through the optional access.
 */
export const baseStatuses = (
  { buildId, saleType }: { buildId: string; saleType: string },
  roleCode: string,
) => (buildId ? [] : (houseStatusGroups[groupFor(saleType, roleCode) as HouseStatusGroup]?.statuses ?? []))

/**
 * The template decides which statuses appear and in what order, so a status without rows still
 * gets a count of 0. Code 0 also sums the rows with a taken status, and such a row counts again
 * under its own code if the template has it. Counts that aren't numbers add 0.
 */
export function specialStatusCounts(rows: StatusCount[], saleType: string, roleCode: string): StatusCount[] {
  // An unknown sale type falls back to ALL, which the next line swaps for ZYGW_ALL unless the role
  // is XSJL.
  const name = saleType in houseStatusGroups ? groupFor(saleType, roleCode) : 'ALL'
  const template = statusCountTemplates[name === 'ALL' && roleCode !== 'XSJL' ? 'ZYGW_ALL' : name] ?? []
  return template.map(saleStatus => ({
    saleStatus,
    count: rows
      .filter(
        row => Number(row.saleStatus) === saleStatus || (saleStatus === 0 && isTakenStatus(row.saleStatus)),
      )
      .reduce((sum, row) => sum + (Number(row.count) || 0), 0),
  }))
}

/** Units of different buildings share their names. */
const isSameUnit = (one: Pick<HouseCell, 'buildId' | 'unit'>, other: Pick<HouseCell, 'buildId' | 'unit'>) =>
  one.buildId === other.buildId && one.unit === other.unit

/**
 * Units keep the order in which they first appear, and houses that of the records within their
 * floor. Records on floors 3, 12 and 3 of one unit give two rows: 12 with one house, then 3 with
 * two.
 */
export function getAssemblyData(records: HouseCell[]): HouseGridUnit[] {
  const units: HouseGridUnit[] = []
  for (const house of records) {
    const { unit, buildId, floor, showFloor } = house
    let group = units.find(one => isSameUnit(one, house))
    // The unit is pushed while still empty. The rows added below reach it because the list holds
    // the same object.
    if (!group) units.push((group = { unit, buildId, showFloorDtoList: [] }))
    const row = group.showFloorDtoList.find(one => one.floor === floor)
    if (row) row.houseDtoList.push(house)
    else group.showFloorDtoList.push({ floor, showFloor, houseDtoList: [house] })
  }
  for (const group of units) group.showFloorDtoList.sort((one, other) => other.floor - one.floor)
  return units
}

/** Appends a page. Rows that it doesn't touch keep their identity, so they don't render again. */
export function mergeHouseData(newGroups: HouseGridUnit[], shownGroups: HouseGridUnit[]): HouseGridUnit[] {
  const merged = [...shownGroups]
  for (const group of newGroups) {
    // The search runs over the merged list, so a unit that comes twice among the new groups is
    // joined with itself too.
    const at = merged.findIndex(one => isSameUnit(one, group))
    if (at < 0) merged.push(group)
    else merged[at] = { ...merged[at], showFloorDtoList: mergeFloors(merged[at], group) }
  }
  return merged
}

function mergeFloors(shown: HouseGridUnit, added: HouseGridUnit): FloorRow[] {
  // The map keeps the order of the shown rows, and a floor not shown yet goes to the end. Floors
  // 12 and 11 plus a page with 11 and 10 give 12, 11, 10. Nothing is sorted again here.
  const rows = new Map(shown.showFloorDtoList.map(row => [row.floor, row]))
  for (const row of added.showFloorDtoList) {
    const houses = [...(rows.get(row.floor)?.houseDtoList ?? []), ...row.houseDtoList]
    // A house that comes again keeps its place but takes the newer record: a, b plus a new b and c
    // give a, new b, c. The other fields of the row come from the added page.
    rows.set(row.floor, {
      ...row,
      houseDtoList: [...new Map(houses.map(one => [one.houseId, one])).values()],
    })
  }
  return [...rows.values()]
}

export const cellCount = (units: HouseGridUnit[]) =>
  units.flatMap(unit => unit.showFloorDtoList).reduce((sum, row) => sum + row.houseDtoList.length, 0)

/** The whole floors that hold the first `count` houses. */
export function leadingFloors(units: HouseGridUnit[], count: number): HouseGridUnit[] {
  // The remainder runs on across floors and units, so the units have to be filtered in order.
  let left = count
  return units
    .map(unit => ({
      ...unit,
      showFloorDtoList: unit.showFloorDtoList.filter(row => {
        // Decided before the subtraction, so the floor that crosses the limit stays whole. With
        // floors of 4 houses and a count of 6, the remainder is 6, 2 and then -2: two floors stay,
        // with 8 houses.
        const fits = left > 0
        left -= row.houseDtoList.length
        return fits
      }),
    }))
    .filter(unit => unit.showFloorDtoList.length)
}

/**
 * Only the row that holds the house is rebuilt, and the other rows keep their identity. The unit
 * objects are new in any case.
 */
export const withStatus = (units: HouseGridUnit[], houseId: Id, saleStatus: number): HouseGridUnit[] => {
  // Compared as text, so that the id 7 finds '7'.
  const isIt = (house: HouseCell) => String(house.houseId) === String(houseId)
  const changed = (row: FloorRow) => ({
    ...row,
    houseDtoList: row.houseDtoList.map(house => (isIt(house) ? { ...house, saleStatus } : house)),
  })
  return units.map(unit => ({
    ...unit,
    showFloorDtoList: unit.showFloorDtoList.map(row => (row.houseDtoList.some(isIt) ? changed(row) : row)),
  }))
}
