/** Records of the house inventory. Any field may be null. */
import type { Id } from '../util/api/records'
import type { HouseSaleStatus } from './houseStatus'

export type Decimal = string | number

export interface DealHouse {
  houseId: Id
  houseName?: string
  buildArea?: Decimal | null
  useArea?: Decimal | null
}

export interface HouseRecord {
  houseId: Id
  roomFullName?: string
  saleStatus?: HouseSaleStatus | null
  /** The house is sold together with the others of `houseGroups`. */
  groupFlag?: boolean
  houseGroups?: DealHouse[] | null
  /** Measured and projected areas, in m². */
  realBuildArea?: Decimal | null
  preBuildArea?: Decimal | null
  realUseArea?: Decimal | null
  preUseArea?: Decimal | null
  /** The remaining fields are shown where a server sends them. */
  buildName?: string
  unit?: string
  showFloor?: string
  layout?: string
  stadTotalPrice?: Decimal | null
  buildUnitPrice?: Decimal | null
  basePrice?: Decimal | null
  lockReason?: string
}

export interface HouseCell {
  houseId: Id
  buildId?: Id
  roomNum?: Decimal
  roomNo?: string
  saleStatus: HouseSaleStatus
  stadTotalPrice?: Decimal | null
  realBuildArea?: Decimal | null
  preBuildArea?: Decimal | null
  unit?: string
  floor: number
  showFloor?: string
}

/** Only `tradeId` is relied on; the rest is shown where a server sends it. */
export interface HouseTradeInfo {
  tradeId?: Id
  cusName?: string
  saleName?: string
  tradeTime?: string
  roomTradePrice?: Decimal
  preDepositAmount?: Decimal
  payHeaderName?: string
  discountName?: string
}

export interface TradeModifyRecord {
  modifyTime?: string
  modifyTypeName?: string
  modifyContent?: string
  modifyUserName?: string
}

export interface StatusCount {
  saleStatus: HouseSaleStatus
  count: number
}

export interface EstateBuild {
  buildId: Id
  buildName?: string
  buildUnitOrFloor?: string[] | null
}

export interface PushBuild {
  buildId: Id
  buildName?: string
  pushed?: boolean | number
  estateStage?: string
  buildPartition?: string
}

export interface PushBuildGroup {
  name?: string
  builds?: PushBuild[] | null
}
