/*
 * Finds the houses a call may touch and shapes them for the sales module. A handler passes through
 * `requireHouse`, and `requireSalesManager` where the role matters, before it builds a cell or a
 * full record. Sale status isn't read from the house but asked of `deals` each time, so cells,
 * records and counts follow the same rule.
 */
import type { HouseCell, HouseRecord, StatusCount } from '@/qvapp-vrz/houses/houseRecords'
import { type Call, refuse } from '../../server/service'
import { deals } from '../../world/sales/deals'
import { type Building, type House, houses } from '../../world/sales/houses'
import { moduleRoleOf } from '../moduleSession'
import { statEstates } from './statistics/figures'

const isSalesManager = (call: Call) => moduleRoleOf(call) === 'XSJL'

export function requireSalesManager(call: Call) {
  if (!isSalesManager(call)) refuse('403', '仅销售经理可以进行此操作')
}

/** An administrator reads the houses of every project whose statistics they see. */
export function requireHouse(call: Call, houseId: unknown) {
  // The wider reach holds for GET only; with any other method even an administrator is confined to
  // the session's project.
  const readsAll = call.request.method === 'GET' && moduleRoleOf(call) === 'other'
  const estateIds = readsAll ? statEstates(call).map(one => one.id) : [call.session.estateId]
  // Projects without the house drop out of the `flatMap`, so `[0]` is the first match, or
  // undefined, which leads to the 400.
  return estateIds.flatMap(id => houses.find(id, houseId) ?? [])[0] ?? refuse('400', '房源不存在')
}

/** The newest deal that still holds the house. */
export const openDealOf = (house: House) => deals.ofHouse(house).findLast(deal => deal.state === 'open')

/** Consultants and team leaders see pushed buildings only. */
export const isListed = (call: Call, building: Building) =>
  building.pushed || !['ZYGW', 'TDJL'].includes(moduleRoleOf(call))

/**
 * Rounds to two decimals: 1,000,000 over 90 m² gives 11111.11. `area` must not be 0, since the
 * division would give Infinity or NaN.
 */
export const unitPrice = (total: number, area: number) => Math.round((total / area) * 100) / 100

/**
 * Floor -2 shows as "B2" and 3 as "3F".
 */
const showFloor = ({ floor }: House) => (floor < 0 ? `B${-floor}` : `${floor}F`)

/**
 * `roomNum` is the last two characters of the room number as a number: "1203" gives 3.
 */
export const houseCell = (house: House): HouseCell => ({
  houseId: house.id,
  buildId: house.building.id,
  roomNum: Number(house.roomNo.slice(-2)),
  roomNo: house.roomNo,
  saleStatus: deals.saleStatusOf(house),
  stadTotalPrice: house.totalPrice,
  realBuildArea: null,
  preBuildArea: house.buildArea,
  unit: house.unit,
  floor: house.floor,
  showFloor: showFloor(house),
})

export function houseRecord(call: Call, house: House): HouseRecord {
  // A bundled house is listed together with all bundled houses of its building, itself included;
  // for others the group stays empty.
  const group = house.bundled
    ? houses.ofEstate(house.building.estateId).filter(one => one.bundled && one.building === house.building)
    : []
  // Base price and lock reason are added for a sales manager alone; for other roles the spread of
  // `false` adds no keys. A list price of 2,000,000 gives a base price of 1,900,000.
  return {
    houseId: house.id,
    roomFullName: house.fullName,
    saleStatus: deals.saleStatusOf(house),
    groupFlag: house.bundled,
    houseGroups: group.map(({ id, fullName, buildArea, useArea }) => ({
      houseId: id,
      houseName: fullName,
      buildArea,
      useArea,
    })),
    realBuildArea: null,
    preBuildArea: house.buildArea,
    realUseArea: null,
    preUseArea: house.useArea,
    buildName: house.building.name,
    unit: house.unit,
    showFloor: showFloor(house),
    layout: house.layout,
    stadTotalPrice: house.totalPrice,
    buildUnitPrice: unitPrice(house.totalPrice, house.buildArea),
    ...(isSalesManager(call) && {
      basePrice: Math.round(house.totalPrice * 0.95),
      lockReason: house.lockReason,
    }),
  }
}

/**
 * Statuses come in order of first appearance, and one that no house has is absent rather than 0:
 * statuses 1, 2, 1 give counts of 2 and 1.
 */
export function statusCountsOf(list: House[]): StatusCount[] {
  const counts = new Map<number, number>()
  for (const status of list.map(deals.saleStatusOf)) counts.set(status, (counts.get(status) ?? 0) + 1)
  return [...counts].map(([saleStatus, count]) => ({ saleStatus, count }))
}
