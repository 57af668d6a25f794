/** A building's response as units, floors and rooms. */
import {
  firstFilled,
  firstList,
  isRecord,
  type LooseRecord,
  textOf,
  isEmpty,
  recordsOf,
} from '@/utils/looseFields'
import { decimalOf } from '@/utils/money'
import { saleManagerStatApi as api } from './saleManagerStatApi'
import { amountText } from './statText'

/**
 * The order is the preference: `formatWanAmount` shows the first of these fields that is filled,
 * so moving a key can change the amount on rooms that carry several.
 */
const received = ['returnMoney', 'receivedMoney', 'receiveMoney', 'actualMoney']
const receivableKeys = ['shouldMoney', 'receivableMoney', 'tradeMoney', 'totalMoney']

export const houseTradeConfig = {
  SUB: {
    unitApi: api.subHouseBuildUnitStatistics,
    statusLabel: '认购',
    receivedKeys: [...received, 'paidMoney'],
  },
  SIGN: {
    unitApi: api.signHouseBuildUnitStatistics,
    statusLabel: '签约',
    receivedKeys: [...received, 'paidMoney'],
  },
  RETURN: { unitApi: api.returnHouseBuildUnitStatistics, statusLabel: '回款', receivedKeys: received },
}
export type HouseTradeType = keyof typeof houseTradeConfig

/**
 * Looked up by the row's own `tradeKind`, or else the list's trade type, and then by `tradePhase`.
 * PRE stands here although it is no `HouseTradeType`, because a row may name it itself. A pair
 * without an entry falls back to the config's `statusLabel`, as 回款 does.
 */
const housePhaseLabels: Record<string, Record<string, string | undefined> | undefined> = {
  PRE: { 1: '认筹', 2: '转认购', 3: '转签约' },
  SUB: { 1: '认购', 2: '转签约' },
  SIGN: { 1: '签约' },
}
/** The sale status whose colours a badge takes. */
const houseLabelColorStates: Record<string, number | undefined> = {
  认筹: 8,
  认购: 8,
  转认购: 8,
  签约: 9,
  转签约: 9,
}

export type HouseCell = ReturnType<typeof normalizeHouse>

export interface HouseUnitChip {
  id: string
  label: string
  raw: unknown
}

export interface HouseFloorRow {
  id: string
  floorValue: number
  label: string
  rooms: HouseCell[]
}

const first = (row: unknown, keys: string) => firstFilled(row, ...keys.split(' ')) ?? ''

const pickRowList = (answer: unknown): unknown[] =>
  Array.isArray(answer)
    ? answer
    : (firstList(answer, 'records', 'list', 'data', 'unitRanks', 'unitStatistics', 'units') ?? [])

/** `returnMoney` comes in ten thousands, `tradeMoney` in yuan; other fields are told by their size. */
export function formatWanAmount(row: LooseRecord, keys: string[]): string {
  const key = keys.find(one => !isEmpty(row[one])) ?? ''
  // A `receivedMoney` of 2500000 is taken as yuan, one of 800 as ten thousands already; `abs` lets
  // a negative amount follow the same rule. `returnMoney` is exempt from the size test, so a large
  // repayment is not scaled down.
  const isYuan = key === 'tradeMoney' || (key !== 'returnMoney' && decimalOf(row[key])?.abs().gte(10_000))
  return amountText(row[key], '万', isYuan ? 10_000 : 1)
}

/**
 * A bare number or letter code gets the suffix, so 3 becomes 3单元, while a name such as 3单元 stays
 * as it is.
 */
const formatUnitLabel = (name: string) => (/^[\da-z]+$/i.test(name) ? `${name}单元` : name)

/**
 * The rows may be records or plain names. The row itself is kept in `raw`, since `housesOfUnit`
 * later reads the unit's rooms from it.
 */
export function adaptUnits(answer: unknown): HouseUnitChip[] {
  const units = new Map<string, HouseUnitChip>()
  for (const raw of pickRowList(answer)) {
    const name = textOf(
      isRecord(raw) ? first(raw, 'unitName unit buildUnit fullUnitName name title houseUnit') : raw,
    )
    const id = textOf(first(raw, 'id unitId fullUnitName')) || name
    const label = first(raw, 'fullUnitName unitFullName fullName displayName') || formatUnitLabel(name)
    // Rows without a name are dropped, and the first row of an id wins. The map keeps insertion
    // order, so the chips stay in the order of the answer.
    if (name && !units.has(id)) units.set(id, { id, label, raw })
  }
  return [...units.values()]
}

const floorTextKeys = 'showFloor showFloorName floorLabel floorName floorNo'
const areaKeys =
  'area preBuildArea realBuildArea buildArea roomArea houseArea buildingArea constructionArea ' +
  'roomBuildArea houseBuildArea realUseArea'

/** Room 1203 lies on floor 12. */
function floorOfRoom(roomNo: string) {
  // The last two digits are the room on its floor: 1203 gives 12 and 0305 gives 3, as `Number`
  // drops the leading zero. Two digits or fewer tell no floor.
  const digits = /\d+/.exec(roomNo)?.[0] ?? ''
  return digits.length > 2 ? String(Number(digits.slice(0, -2))) : ''
}

function normalizeHouse(row: LooseRecord, at: number, tradeType: HouseTradeType) {
  const config = houseTradeConfig[tradeType]
  const roomNo = textOf(first(row, 'roomNo houseNo houseName roomName name')) || '-'
  const floor = textOf(first(row, 'floor showFloor floorName floorNo')) || floorOfRoom(roomNo)
  const houseId = textOf(first(row, 'houseId id'))
  // The label is settled first because the colour depends on it. A label without a colour, such as
  // 回款, takes the row's `saleStatus`, or 9 when it has none.
  const statusLabel = housePhaseLabels[row.tradeKind ?? tradeType]?.[row.tradePhase] ?? config.statusLabel
  return {
    id: houseId || `${floor}-${roomNo}-${at}`,
    houseId,
    roomNo,
    floor,
    showFloor: textOf(first(row, floorTextKeys)) || floor,
    receivedText: formatWanAmount(row, config.receivedKeys),
    receivableText: formatWanAmount(row, receivableKeys),
    areaText: amountText(first(row, areaKeys), 'm²'),
    statusLabel,
    colorState: houseLabelColorStates[statusLabel] ?? Number(row.saleStatus ?? 9),
  }
}

/**
 * Hands the floor's own number and label down to its houses. They come after the spread, so they
 * replace what the house says, even with an empty text; `normalizeHouse` can then still work the
 * floor out from the room number.
 */
const housesOnFloor = (entry: LooseRecord) =>
  recordsOf(firstList(entry, 'houseDtoList', 'houses')).map(house => ({
    ...house,
    floor: first(entry, 'floor floorNo floorName'),
    showFloor: first(entry, floorTextKeys),
  }))

/** A row is a unit with floors, a floor with houses, or a house. */
export const adaptHouseRows = (answer: unknown, tradeType: HouseTradeType) =>
  recordsOf(pickRowList(answer))
    .flatMap((row): LooseRecord[] => {
      // Nested floors are flattened before the rooms are numbered, so the position in a fallback
      // id counts over the whole answer and tells apart equal room numbers without a `houseId`.
      if (Array.isArray(row.showFloorDtoList)) return recordsOf(row.showFloorDtoList).flatMap(housesOnFloor)
      return Array.isArray(row.houseDtoList) ? housesOnFloor(row) : [row]
    })
    .map((row, at) => normalizeHouse(row, at, tradeType))

/** A unit that only has a name is not a room. */
export function housesOfUnit({ raw }: HouseUnitChip, tradeType: HouseTradeType) {
  // A nested unit or a single room is wrapped in a list to count as one row. Anything else goes in
  // bare, and `pickRowList` looks for a list inside it.
  const isNested = firstList(raw, 'showFloorDtoList', 'houseDtoList') || first(raw, 'houseId roomNo houseNo')
  return adaptHouseRows(isNested ? [raw] : raw, tradeType)
}

/** The highest floor first. */
export function assembleFloors(cells: HouseCell[]): HouseFloorRow[] {
  const floors = new Map<string, HouseFloorRow>()
  cells.forEach((cell, at) => {
    const value = cell.floor || cell.showFloor
    // Rooms without a floor don't share a row: the position gives each its own.
    const id = value || `no-floor-${at}`
    if (!floors.has(id)) floors.set(id, { id, floorValue: Number(value), label: cell.showFloor, rooms: [] })
    floors.get(id)!.rooms.push(cell)
  })
  return [...floors.values()].sort((a, b) => {
    // A floor such as B1 is not a number, so the difference is NaN; the labels then decide, also
    // in descending order.
    const difference = b.floorValue - a.floorValue
    return Number.isFinite(difference) ? difference : b.label.localeCompare(a.label)
  })
}
