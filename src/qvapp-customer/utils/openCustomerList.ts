import { menuCatalogue } from '@/qv-base/utils/menuCatalogue'
import { redirectTab } from '@/qv-base/utils/tools'
import { normalizeTempConditions, type TempGroupCondition } from '@/utils/temp-condition'
import { markForceTempGroup, setTempGroupInfo } from './storage'

/** The customer tab with the temporary group that is stored. */
export async function openTemporaryGroup() {
  markForceTempGroup()
  await redirectTab(menuCatalogue.APP_CUSTOMER.pagePath)
}

/** Shows the customers that meet these conditions, on the customer tab. */
export async function openCustomerList(conditions: TempGroupCondition[], groupIds: string[] = ['0']) {
  setTempGroupInfo({
    groupId: '0',
    isChange: true,
    tempCondition: { groupIds, conditions: normalizeTempConditions(conditions) },
  })
  await openTemporaryGroup()
}
