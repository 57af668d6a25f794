/** The way into the second module. */
import { pageUrl } from '@/platform/pages'
import { getEstateInfoSync, getLoginInfoSync, getAllMenu, getRoleInfoSync } from './store'
import { menuCatalogue, type MenuItem } from './menuCatalogue'
import { serviceGet } from '../http/serviceRequest'

/** The user's role code in the app's current project. */
export function getAppRole(): string | undefined {
  const { estateRole, tenantRole } = getRoleInfoSync()
  return (estateRole ?? tenantRole)?.roleCode
}

/** The query with which the module's tab page opens. */
export function getPageBaseParams() {
  const { userinfo, tenant } = getLoginInfoSync()
  const estate = getEstateInfoSync()
  return {
    sourceType: 'tabbar',
    tenantId: estate.tenantId || tenant?.id || '',
    estateId: estate.id ?? '',
    userId: userinfo?.id ?? '',
    phone: userinfo?.phone ?? '',
  }
}

/** Opens a page of the module through its tab page. The user goes on in the app's role, if the module has it too. */
export const pageInModule = (redirect: string) =>
  pageUrl(menuCatalogue.APP_VRZ.pagePath, { ...getPageBaseParams(), role: getAppRole(), redirect })

/** The module's tab page, or "" for a user without it. */
export const getVRZPage = () =>
  getAllMenu<MenuItem>().some(({ code }) => code === 'APP_VRZ') ? menuCatalogue.APP_VRZ.pagePath : ''

/** The module's customer id of an opportunity, "" when there is none. */
export async function getCusIdByOppId(oppId: string): Promise<string> {
  const { data } = await serviceGet<{ cusId?: string }>({
    service: '/vazaviv-crm',
    url: '/crm/customer-center/app/v1/single-info',
    params: { oppId },
    isShowToast: 'none',
  })
  return data?.cusId ? String(data.cusId) : ''
}
