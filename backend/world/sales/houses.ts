import { chance } from '../random'
import { makeId, perEstate } from './perEstate'

export interface Building {
  id: string
  estateId: string
  name: string
  /** KIND_RESIDENCE, KIND_APARTMENT, KIND_COMMERCIAL or KIND_CARPORT. */
  kind: string
  stage: string
  partition: string
  units: string[]
  /** Released for sale. */
  pushed: boolean
}

export interface House {
  id: string
  building: Building
  unit: string
  floor: number
  roomNo: string
  fullName: string
  layout: string
  /** m² */
  buildArea: number
  useArea: number
  /** List price in yuan. */
  totalPrice: number
  /** Its state apart from deals: 2 for sale, 3 held back, 4 locked, 5 reserved, 6 small deposit. */
  hold: 2 | 3 | 4 | 5 | 6
  lockReason: string
  /** Sold only together with the building's other houses that have this flag. */
  bundled: boolean
}

/**
 * rooms counts the doors on one floor of one unit, so the last three numbers multiply to the size
 * of the building: 2, 11 and 2 give 44 houses.
 */
type Plan = [name: string, kind: string, stage: string, units: number, floors: number, rooms: number]

const usualPlans: Plan[] = [
  ['1号楼', 'KIND_RESIDENCE', '一期', 2, 11, 2],
  ['2号楼', 'KIND_RESIDENCE', '一期', 2, 18, 2],
  ['3号楼', 'KIND_RESIDENCE', '一期', 1, 18, 4],
  ['5号楼', 'KIND_RESIDENCE', '二期', 2, 18, 2],
  ['6号楼', 'KIND_RESIDENCE', '二期', 2, 11, 2],
  ['沿街商铺', 'KIND_COMMERCIAL', '一期', 1, 2, 8],
  ['地下车库', 'KIND_CARPORT', '一期', 1, 2, 30],
]
/** The large project has a building of a thousand homes. */
const plansOf = (estateId: string): Plan[] =>
  estateId === '1102' ? [['江景塔楼', 'KIND_RESIDENCE', '一期', 5, 50, 4], ...usualPlans] : usualPlans

/**
 * Needs an entry for each kind in the regular plans, since destructuring a missing one throws.
 * Apartments have none because their odd plan brings its own layout and price.
 */
const layouts: Record<string, { pricePerArea: number; sizes: [layout: string, area: number][] }> = {
  KIND_RESIDENCE: {
    pricePerArea: 28_600,
    sizes: [
      ['三室两厅两卫', 118.36],
      ['两室两厅一卫', 89.12],
      ['三室两厅两卫', 105.48],
      ['四室两厅两卫', 139.25],
    ],
  },
  KIND_COMMERCIAL: { pricePerArea: 42_000, sizes: [['商铺', 56.8]] },
  KIND_CARPORT: { pricePerArea: 16_500, sizes: [['标准车位', 13.25]] },
}

/** Prices with cents, a price below the usual deposit, and numbers that are more than a floor and a door. */
const oddPlans = [
  {
    name: '云璟公寓',
    kind: 'KIND_APARTMENT',
    stage: '二期',
    roomNos: ['1801', '1802', '1803', '1805'],
    house: { layout: '一室一厅一卫', floor: 18, buildArea: 46.37, totalPrice: 1_287_654.33 },
  },
  {
    name: '二期车库',
    kind: 'KIND_CARPORT',
    stage: '二期',
    roomNos: ['B1-A001', 'B1-A002', 'B1-B001', 'B1-B002'],
    house: { layout: '机械车位', floor: -1, buildArea: 12.1, totalPrice: 35_400 },
  },
]

const stock = perEstate(estateId => {
  const luck = chance(Number(estateId) + 47)
  const buildings: Building[] = []
  const houses = new Map<string, House>()
  function build({ name, kind, stage }: Pick<Building, 'name' | 'kind' | 'stage'>, unitCount: number) {
    // buildings.length is still the count before this one, so ids start at 1 and the partitions
    // alternate from 北区.
    const building: Building = {
      id: makeId(56, estateId, buildings.length + 1),
      estateId,
      name,
      kind,
      stage,
      partition: buildings.length % 2 ? '南区' : '北区',
      units: Array.from({ length: unitCount }, (_, at) => `${at + 1}单元`),
      pushed: name !== '6号楼',
    }
    buildings.push(building)
    return building
  }
  function put(building: Building, house: Omit<House, 'id' | 'building' | 'fullName' | 'useArea'>) {
    const id = makeId(47, estateId, houses.size + 1)
    const fullName = `${building.stage}-${building.name}-${house.unit}-${house.roomNo}`
    // Usable area is 79 percent of the built area, rounded to two decimals: 118.36 gives 93.5.
    houses.set(id, { ...house, id, building, fullName, useArea: Math.round(house.buildArea * 79) / 100 })
  }
  for (const [name, kind, stage, unitCount, floors, rooms] of plansOf(estateId)) {
    const building = build({ name, kind, stage }, unitCount)
    const { pricePerArea, sizes } = layouts[kind]
    for (const [unitAt, unit] of building.units.entries())
      for (let at = 0; at < floors * rooms; at++) {
        // Walks one unit floor by floor. With two rooms a floor, at = 5 gives level 3 and room 1,
        // which becomes door 302.
        const [level, room] = [Math.floor(at / rooms) + 1, at % rooms]
        // The level plays no part, so homes above each other share a layout. With two rooms a
        // floor, the second unit starts at index 2, and the two units together show all four
        // sizes.
        const [layout, buildArea] = sizes[(unitAt * rooms + room) % sizes.length]
        const isBelow = kind === 'KIND_CARPORT'
        const roomNo = `${isBelow ? 'B' : ''}${level}${String(room + 1).padStart(2, '0')}`
        const bundled = kind === 'KIND_COMMERCIAL' && at < 2
        // Drawn for bundled shops too, though they stay for sale, so bundling does not shift the
        // draws that follow. Listing 3 and 4 twice makes them twice as likely as 5 or 6.
        const drawn = luck.is(0.12) ? luck.pick([3, 3, 4, 4, 5, 6] as const) : 2
        const hold = bundled ? 2 : drawn
        // Each level adds 90 yuan per m², and the total is rounded to whole hundreds: 118.36 m² on
        // level 1 of a residence is 118.36 × 28,690, so 3,395,700.
        put(building, {
          unit,
          floor: isBelow ? -level : level,
          roomNo,
          layout,
          buildArea,
          totalPrice: Math.round((buildArea * (pricePerArea + level * 90)) / 100) * 100,
          hold,
          bundled,
          lockReason: hold === 4 ? '为意向客户保留至周末' : '',
        })
      }
  }
  for (const { roomNos, house, ...plan } of oddPlans) {
    const building = build(plan, 1)
    for (const roomNo of roomNos)
      put(building, { ...house, roomNo, unit: '1单元', hold: 2, bundled: false, lockReason: '' })
  }
  const [first] = houses.values()
  const unnamed: House = {
    ...first,
    id: '',
    roomNo: '',
    fullName: '未指定房源',
    buildArea: 0,
    useArea: 0,
    hold: 2,
    lockReason: '',
  }
  return { buildings, houses, unnamed }
})

/** A house's sale status depends on its deals: see `deals.saleStatusOf`. */
export const houses = {
  buildings: (estateId: string) => stock(estateId).buildings,
  ofEstate: (estateId: string) => [...stock(estateId).houses.values()],
  /** Stands in for the house of a pledge that names none; it is not in stock. */
  unnamed: (estateId: string) => stock(estateId).unnamed,
  find: (estateId: string, id: unknown) => stock(estateId).houses.get(String(id)),
}
