/*
 * Fetches customer trends and decides whether the global search is offered. The permit comes from
 * one of two services, depending on `isHosted`, and each answers in its own shape.
 */
import { customerCenterApi } from '@/qvapp-vrz/util/api/customerCenter'
import type { CustomerTrend } from '@/qvapp-vrz/util/api/tracks'
import { abutmentApi } from '@/vorenza/qv-base/api/account'
import { vrzEndpoint } from '@/vorenza/qv-base/http/request'
import { getSessionUser, isHosted } from '@/vorenza/qv-base/utils/gutils'

export const getCustomerTrends = vrzEndpoint<CustomerTrend[] | null>('POST', '/api/v3/customer-trends')

/** Only the value true grants the search, and any failure denies it. */
export async function getGlobalSearchPermit(): Promise<boolean> {
  const { tenantId, currentEstateId: estateId = '', currentRoleCode: roleCode } = getSessionUser()
  try {
    // The optional chaining turns an answer without data into undefined, which the strict
    // comparison below denies.
    const flag = isHosted()
      ? (await abutmentApi.getOpenApiClientBtnPermit({ tenantId, estateId, roleCode })).data?.globalSearchFlag
      : (await customerCenterApi.getClientBtnPermit({ estateId })).data?.globalSearchPermit?.enableFlag
    return flag === true
  } catch {
    return false
  }
}
