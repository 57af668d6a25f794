/** The user's tenants in the account panel, and the move to another one. */
import { ref } from 'vue'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import { isOk } from '@/qv-base/http/http'
import { getTenantEstateList, type TenantEstateGroup } from '@/qv-base/http/interfaces/project'
import { isEnabled } from '@/qv-base/places'
import { enterProject } from '@/qv-base/session'
import { getLoginInfoSync } from '@/qv-base/utils/store'

export type TenantRow = Pick<TenantEstateGroup, 'tenantId' | 'tenantName' | 'tenantStatus' | 'tenantLogo'>
export type ProjectRow = TenantEstateGroup['estateList'][number] & Pick<TenantRow, 'tenantId' | 'tenantName'>

export const tenantRow = ({
  tenantId,
  tenantName,
  tenantStatus,
  tenantLogo,
}: TenantEstateGroup): TenantRow => ({
  tenantId,
  tenantName,
  tenantStatus,
  tenantLogo,
})

/**
 * A group without an estate list gives an empty array, which `chooseTenant` treats differently
 * from a tenant missing in the map.
 */
export const projectRows = ({ tenantId, tenantName, estateList }: TenantEstateGroup): ProjectRow[] =>
  (estateList ?? []).map(estate => ({ ...estate, tenantId, tenantName }))

const currentTenant = () => String(getLoginInfoSync().tenant?.id ?? '')

export function useTenants() {
  const activeId = ref(currentTenant())
  const tenantList = ref<TenantRow[]>([])
  const hasFailed = ref(false)
  // Keyed by the tenant id as a string, the form `chooseTenant` looks up. A failed load keeps the
  // previous map and list.
  let estateMap = new Map<string, ProjectRow[]>()

  async function loadTenants(): Promise<boolean> {
    try {
      const { code, data } = await getTenantEstateList({})
      hasFailed.value = !isOk(code)
      if (hasFailed.value) return false
      const groups = data ?? []
      tenantList.value = groups.map(tenantRow)
      estateMap = new Map(groups.map(group => [String(group.tenantId), projectRows(group)]))
      return true
    } catch (error) {
      reportError('tenants', error)
      hasFailed.value = true
      return false
    }
  }

  /** Returns whether the session is in that tenant now. */
  async function chooseTenant(tenantId: string): Promise<boolean> {
    const id = String(tenantId)
    if (id === activeId.value) return false
    try {
      // The await keeps a rejection inside this try, and makes the finally block run only after
      // the move has ended.
      return await masked('', async () => {
        await loadTenants()
        const projects = estateMap.get(id)
        const project = projects?.find(isEnabled)
        // A tenant missing in the map is entered without a project. One that is listed needs an
        // enabled project: with an empty list, or with none enabled, the toast appears and the
        // session stays as it is.
        if (!projects || project)
          return enterProject({ tenantId: id, estateId: project ? String(project.estateId) : '' })
        showToast({ title: '暂无权限', icon: 'none' })
        return false
      })
    } catch (error) {
      reportError('tenant', error)
      return false
    } finally {
      // Read from the session instead of taken from `id`, so that after a refused or failed move
      // the active tenant is still the one the session is in.
      activeId.value = currentTenant()
    }
  }

  return { activeId, tenantList, hasFailed, loadTenants, chooseTenant }
}
