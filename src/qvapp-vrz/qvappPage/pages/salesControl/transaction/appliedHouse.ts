/** A house of a loaded application: as field records, and as it is sent again. */
import { listOf } from '@/qv-base/http/dataOf'
import type { AppliedHouse, DealApplicationHouse } from '@/qvapp-vrz/util/api/dealRecords'
import { planRowFields, storedDiscounts } from '../dealPricing'
import { sentHouse } from './dealChecks'
import {
  buildStakeholdersFromOriginators,
  type DealHouseEntry,
  houseEntry,
  paymentMethodMap,
} from './dealFields'

export function appliedEntry(applied: AppliedHouse, transactionType: string): DealHouseEntry {
  const { houseDetail: house, planInfoVo: plan } = applied
  const entry = houseEntry({ houseId: '', ...house, houseName: house?.roomFullName }, transactionType)
  for (const key of ['buildTradePrice', 'useTradePrice', 'roomTradePrice', 'depositPrice'] as const)
    entry[key].fieldValue = applied[key] ?? ''
  entry.stadTotalPrice.fieldValue = house?.stadTotalPrice ?? ''
  entry.paymentMethod.fieldValue = plan?.payHeaderName ?? ''
  // Without a plan the method has to be chosen before the application can be sent again.
  entry.paymentMethod.enableEdit = !plan?.payHeaderName
  entry.discountInfos = storedDiscounts(applied)
  entry.stakeholders = buildStakeholdersFromOriginators(applied.originators)
  entry.planInfoVo.crmCusPlanDetailVo = listOf(plan?.crmCusPlanDetailVo).map(row =>
    planRowFields(row, row.amount),
  )
  return entry
}

export const resubmittedHouse = (entry: DealHouseEntry, applied: AppliedHouse): DealApplicationHouse => ({
  ...sentHouse(entry),
  depositPrice: entry.depositPrice.fieldValue,
  paymentMethod: paymentMethodMap.codeOf(entry.paymentMethod.fieldValue),
  discountInfos: entry.discountInfos,
  planInfoVo: applied.planInfoVo,
})
