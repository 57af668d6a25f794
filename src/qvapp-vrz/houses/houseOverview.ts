/** The kind tabs and count tiles of the house tab. */
import type { StatusCount } from './houseRecords'
import { type HouseKind, type HouseStatusGroup, houseStatusGroups } from './houseStatus'

export interface KindTab {
  title: string
  icon: string
  value: HouseKind
}

const carport: KindTab = { title: '车位', icon: 'parking', value: 'KIND_CARPORT' }
const other: KindTab = { title: '其他', icon: 'grid', value: 'KIND_OTHER' }

/**
 * The last two tabs swap places: managers get parking before the remaining kinds, others after
 * them.
 */
export const kindTabsOf = (isManager: boolean): KindTab[] => [
  { title: '住宅', icon: 'home', value: 'KIND_RESIDENCE' },
  { title: '公寓', icon: 'building', value: 'KIND_APARTMENT' },
  { title: '商业', icon: 'store', value: 'KIND_COMMERCIAL' },
  { title: '办公', icon: 'briefcase', value: 'KIND_OFFICE' },
  ...(isManager ? [carport, other] : [other, carport]),
]

interface StatisticTile {
  saleType: HouseStatusGroup
  title: string
  desc: string
  num: number
  unit: string
}

export interface HouseStatistic {
  all: StatisticTile
  other: StatisticTile[]
}

/**
 * A tile adds up the counts of all states listed in `statuses`.
 */
type Bucket = [saleType: HouseStatusGroup, desc: string, statuses: number[]]

// These differ from the grid's groups: a pledged house is not counted as for sale.
const managerBuckets: Bucket[] = [
  ['FOR_SALE', '可售', [2]],
  ['SOLD', '草签/认购/签约', [7, 8, 9]],
  ['SALES', '销控/锁定', [3, 4]],
  ['OTHER', '预约/小订/认筹', [5, 6, 10]],
]
/**
 * Consultants get every taken state, 3 to 10, in a single sold tile.
 */
const consultantBuckets: Bucket[] = [
  ['FOR_SALE', '', [2]],
  ['SOLD', '', [3, 4, 5, 6, 7, 8, 9, 10]],
]

/**
 * With counts of 5 in state 1, 10 in state 2 and 3 in state 8, the total is 13, and a manager's
 * tiles read 10, 3, 0 and 0.
 */
export function houseStatistic(rows: StatusCount[], kind: string, isManager: boolean): HouseStatistic {
  const isCarport = kind === 'KIND_CARPORT'
  // States and counts may arrive as numeric strings; a count that is not a number adds 0.
  const tile = (saleType: HouseStatusGroup, desc: string, counts: (status: number) => boolean) => ({
    saleType,
    title: houseStatusGroups[saleType].label,
    desc,
    num: rows
      .filter(row => counts(Number(row.saleStatus)))
      .reduce((sum, row) => sum + (Number(row.count) || 0), 0),
    unit: isCarport ? '个' : '套',
  })
  // State 1 stays out of the total. States 0 and 11 are in it but in no bucket, so the tiles can
  // add up to less than the total.
  return {
    all: tile('ALL', isCarport ? '车位总数' : '房源总数', status => status !== 1),
    other: (isManager ? managerBuckets : consultantBuckets).map(([saleType, desc, statuses]) =>
      tile(saleType, desc, status => statuses.includes(status)),
    ),
  }
}
