/** Whether the account panel offers the outside CRM's accounts, and for whom that was asked. */
import { GET } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'
import { getEstateInfoSync, getLoginInfoSync } from '@/qv-base/utils/store'

export interface AuthorizationSummary {
  entryVisible: boolean
  authorizedCount: number
}

export const portraitPath = `${servicePrefixes.DEFAULT}/app/mingyuan-portrait`

export const getAuthorizationSummary = () =>
  GET<AuthorizationSummary>({ url: `${portraitPath}/authorization-summary`, isShowToast: 'none' })

/** The user in a tenant's project; a page that was opened under another key has nothing to say any more. */
export function portraitSessionKey(): string | undefined {
  const { userinfo, tenant } = getLoginInfoSync()
  const ids = [userinfo?.id, tenant?.id, getEstateInfoSync().id]
  return ids.every(Boolean) ? JSON.stringify(ids) : undefined
}
