/*
 * Turns house and trade records into label and value pairs for display, and into the `DealHouse`
 * entries that a deal starts from. Both fact lists end in `filled`, which drops pairs without a
 * value, so a row is hidden by giving it an empty string. `singleDealHouse` chooses the areas for
 * both purposes.
 */
import { listOf } from '@/qv-base/http/dataOf'
import { yuanText } from '@/utils/money'
import { formatDate } from '@/utils/date'
import type { DealHouse, HouseRecord, HouseTradeInfo } from './houseRecords'

export type Fact = [label: string, value: string]

const filled = (facts: [string, string | null | undefined][]) =>
  facts.filter((fact): fact is Fact => !!fact[1])
const areaText = (area: unknown) => (area ? `${area}㎡` : '-')

/** Measured areas come before projected ones. */
export const singleDealHouse = (house: HouseRecord): DealHouse => ({
  houseId: house.houseId,
  houseName: house.roomFullName,
  buildArea: Number(house.realBuildArea || house.preBuildArea) || 0,
  useArea: house.realUseArea || house.preUseArea,
})

/**
 * A group flag without members falls back to the house itself.
 */
export const dealHousesOf = (house: HouseRecord): DealHouse[] =>
  house.groupFlag && house.houseGroups?.length
    ? listOf(house.houseGroups).map(({ houseId, houseName, buildArea, useArea }) => ({
        houseId,
        houseName,
        buildArea,
        useArea,
      }))
    : [singleDealHouse(house)]

/**
 * For a parking space the unit, inner area and unit price are blanked and so disappear. A missing
 * area keeps its row, because `areaText` turns 0 into '-', which `filled` lets through.
 */
export function basicFacts(house: HouseRecord, isCarport: boolean, isSalesManager: boolean): Fact[] {
  const { buildArea, useArea } = singleDealHouse(house)
  return filled([
    [isCarport ? '区域' : '楼栋', house.buildName],
    ['单元', isCarport ? '' : house.unit],
    ['楼层', house.showFloor],
    [isCarport ? '车位类型' : '户型', house.layout],
    ['建筑面积', areaText(buildArea)],
    ['套内面积', isCarport ? '' : areaText(useArea)],
    ['标准总价', yuanText(house.stadTotalPrice)],
    ['建筑单价', isCarport ? '' : yuanText(house.buildUnitPrice, '元/㎡')],
    [isCarport ? '车位底价' : '底价', isSalesManager ? yuanText(house.basePrice) : ''],
  ])
}

export const tradeFacts = (trade: HouseTradeInfo): Fact[] =>
  filled([
    ['客户', trade.cusName],
    ['置业顾问', trade.saleName],
    ['交易日期', formatDate(trade.tradeTime, 'YYYY-MM-DD')],
    ['认筹金额', yuanText(trade.preDepositAmount)],
    ['交易总价', yuanText(trade.roomTradePrice)],
    ['付款方式', trade.payHeaderName],
    ['折扣', trade.discountName],
  ])
