/** Sale states of houses: names, colours, groups, and how much of them each role may see. */
import { listOf } from '@/qv-base/http/dataOf'
import type { Id } from '../util/api/records'
import { textOn } from '../util/textOn'

export type HouseSaleStatus = number

export const saleStatusMap: Record<HouseSaleStatus, string | undefined> = {
  0: '已售',
  1: '初始',
  2: '待售',
  3: '销控',
  4: '锁定',
  5: '预约',
  6: '小订',
  7: '草签',
  8: '认购',
  9: '签约',
  10: '认筹',
  11: '其他',
}

export interface HouseColor {
  itemStyle: string
  labelStyle: string
  /** The badge's ground, and a text colour that reads well on it. */
  badgeStyle: string
  /** These three come with a project's own colours only. */
  text?: string
  color?: string
  labelTextStyle?: string
}
export type HouseColors = Record<HouseSaleStatus, HouseColor | undefined>

export interface HouseColorSetting {
  houseState: number | string
  colorCode?: string | null
  stateDesc?: string | null
}

const entry = (cell: string, badge: string): HouseColor => ({
  itemStyle: `background-color:${cell}`,
  labelStyle: `background-color:${badge}`,
  badgeStyle: `background-color:${badge};color:${textOn(badge)}`,
})
const masked = entry('#EFF0F5', '#8C92A7')

/** Entry -1 stands for another user's deal. */
export const saleStatusColor: HouseColors = {
  [-1]: masked,
  0: masked,
  1: masked,
  2: entry('#ffffff', '#3AA58A'),
  3: entry('#D6E4FF', '#1FCCE4'),
  4: entry('#FBF0E2', '#FFAF40'),
  5: entry('#E4E9F7', '#2F60F1'),
  6: entry('#E4E9F7', '#C574D9'),
  7: entry('#F6ECED', '#FF6B7C'),
  8: entry('#FCE8E4', '#F2493C'),
  9: entry('#F8D0C8', '#CF3242'),
  10: entry('#FFEBCE', '#786BC8'),
}

/** The entries that a project overrides. The colours end up in style texts, so only hex codes and names are taken. */
export function estateHouseColors(config: HouseColorSetting[] | null | undefined): HouseColors {
  const colors: HouseColors = {}
  for (const { houseState, colorCode, stateDesc } of listOf(config)) {
    if (!colorCode || !/^(#[\da-f]{3,8}|[a-z]+)$/i.test(colorCode)) continue
    const parts = /^#(..)(..)(..)$/.exec(colorCode)?.slice(1)
    const cell = parts ? `rgba(${parts.map(part => parseInt(part, 16)).join(', ')}, 0.1)` : colorCode
    colors[Number(houseState)] = {
      ...entry(cell, colorCode),
      text: stateDesc ?? '',
      color: colorCode,
      labelTextStyle: `color:${colorCode}`,
    }
  }
  return colors
}

export const houseStatusGroups = {
  ALL: { label: '全部', statuses: [] as number[] },
  FOR_SALE: { label: '待售', statuses: [2, 10] },
  SOLD: { label: '已售', statuses: [7, 8, 9] },
  SALES: { label: '销控', statuses: [3, 4] },
  OTHER: { label: '其他', statuses: [5, 6] },
  ZYGW_SOLD: { label: '', statuses: [3, 4, 5, 6, 7, 8, 9] },
}
export type HouseStatusGroup = keyof typeof houseStatusGroups

/** The states that get a counter, in order. */
export const statusCountTemplates: Record<string, HouseSaleStatus[] | undefined> = {
  ALL: [2, 3, 4, 5, 6, 7, 8, 9, 10],
  ZYGW_ALL: [2, 0],
  ZYGW_SOLD: [0],
  FOR_SALE: [2],
  SOLD: [7, 8, 9],
  SALES: [3, 4],
  OTHER: [5, 6],
}

export const houseKindNames = {
  KIND_RESIDENCE: '住宅',
  KIND_HIGH_RISE: '高层住宅',
  KIND_BUNGALOW: '洋房',
  KIND_VILLAS: '别墅',
  KIND_APARTMENT: '公寓',
  KIND_APARTMENT_C: '公寓',
  KIND_COMMERCIAL: '商业',
  KIND_BOTTOM_COMMERCIA: '底商',
  KIND_DETACHED_COMMERCIA: '独栋商业',
  KIND_CENTRALIZED_COMMERCIA: '集中商业',
  KIND_HOTEL: '酒店',
  KIND_OFFICE: '办公',
  KIND_OFFICE_BUILDING: '写字楼',
  KIND_CARPORT: '车位',
  KIND_OVERGROUND_CARPORT: '地上车位',
  KIND_UNDERGROUND_CARPORT: '地下车位',
  KIND_ANTIAIRCRAFT_CARPORT: '人防车位',
}
export type HouseKind = keyof typeof houseKindNames | 'KIND_OTHER'

export const houseKindLabels: Record<string, string | undefined> = {
  KIND_RESIDENCE: '房源',
  KIND_APARTMENT: '房源',
  KIND_COMMERCIAL: '商业',
  KIND_OFFICE: '办公',
  KIND_CARPORT: '车位',
  KIND_OTHER: '其他房源',
}

export interface HouseState {
  houseId?: Id
  saleStatus?: HouseSaleStatus | null
}

export interface HouseViewer {
  roleCode: string
  /** The houses whose deals the user may see in full. */
  saleHouseRef: readonly Id[]
}

export const isTakenStatus = (status: number) => status >= 3 && status <= 10

export const seesDeal = ({ houseId }: HouseState, { roleCode, saleHouseRef }: HouseViewer) =>
  roleCode === 'XSJL' || saleHouseRef.some(id => String(id) === String(houseId))

/** The state as the viewer gets to see it; -1 hides another user's deal. */
function shownStatus(house: HouseState, viewer: HouseViewer) {
  const status = Number(house.saleStatus)
  if (viewer.roleCode === 'XSJL') return status
  if (!isTakenStatus(status)) return 2
  return status === 3 || status === 10 || seesDeal(house, viewer) ? status : -1
}

export function houseStatusText(house: HouseState, viewer: HouseViewer): string {
  const status = Number(house.saleStatus ?? NaN)
  if (viewer.roleCode === 'XSJL') return saleStatusMap[status] ?? '其他'
  if (status !== 2 && !isTakenStatus(status)) return ''
  return saleStatusMap[shownStatus(house, viewer)] ?? '已售'
}

/** `colorObj` holds the project's own entries. */
export function houseStatusStyle(house: HouseState, viewer: HouseViewer, colorObj?: HouseColors): HouseColor {
  const status = shownStatus(house, viewer)
  return colorObj?.[status] ?? saleStatusColor[status] ?? masked
}

/** The search masks differently from the grid: another user's pledge reads as for sale. */
export function searchStatusEntry(house: HouseState, viewer: HouseViewer, colorObj: HouseColors) {
  let status = Number(house.saleStatus)
  if (isTakenStatus(status) && status !== 3 && !seesDeal(house, viewer)) status = status === 10 ? 2 : -1
  const color = colorObj[status] ?? saleStatusColor[status] ?? masked
  return { ...color, text: color.text || (saleStatusMap[Math.max(status, 0)] ?? '其他') }
}
