/** The projects by tenant, with the recent ones first, or those that a search has found. */
import { computed, ref } from 'vue'
import {
  projectRows,
  tenantRow,
  type ProjectRow,
  type TenantRow,
} from '@/components/workbench/switchRole/useTenants'
import { useLoad } from '@/composables/useLoad'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { dataOf } from '@/qv-base/http/dataOf'
import { getRecentEstates, getTenantEstateList } from '@/qv-base/http/interfaces/project'
import { isEnabled } from '@/qv-base/places'
import { enterProject } from '@/qv-base/session'
import { getEstateInfoSync } from '@/qv-base/utils/store'

/**
 * Takes the place of a tenant id in the lists, so the recent projects can be selected like a
 * tenant.
 */
export const recentId = '0'
const recentGroup: TenantRow = { tenantId: recentId, tenantName: '最近使用', tenantStatus: 1 }

async function fetchProjects(searchKey: string) {
  // Started before the tenant list is awaited, so both requests run side by side. Its failure is
  // caught here and only costs the recent group, while a failure of the tenant list fails the
  // whole load. A search asks for no recent projects.
  const recentRequest = searchKey
    ? undefined
    : getRecentEstates()
        .then(dataOf)
        .catch(error => reportError('recent projects', error))
  const groups = dataOf(await getTenantEstateList({ searchKey })) ?? []
  const recent = await recentRequest
  const tenants = groups.map(tenantRow)
  // Keys are texts because ids may come as numbers; every lookup converts with `String` too.
  const estateMap: Record<string, ProjectRow[]> = Object.fromEntries(
    groups.map(group => [String(group.tenantId), projectRows(group)]),
  )
  // One recent project alone gets no group of its own.
  if (recent && recent.length > 1) {
    tenants.unshift(recentGroup)
    estateMap[recentId] = recent
  }
  return { tenants, estateMap }
}

export function useEstateSwitch() {
  const searchKey = ref('')
  const activeTenantIndex = ref(-1)
  const currentEstateId = ref('')
  /** Search results are listed without their tenants. */
  const searchStatus = ref(false)

  const state = useLoad(fetchProjects, {
    isEmpty: ({ tenants }) => !tenants.length,
    // Index 0 is the recent group when there is one, otherwise the first tenant. -1 selects none.
    onFirstLoaded: ({ tenants }) =>
      (activeTenantIndex.value = searchStatus.value || !tenants.length ? -1 : 0),
  })
  const tenantList = computed(() => state.data?.tenants ?? [])

  const estateList = computed(() => {
    // Without a tenant, as at index -1, the key becomes "undefined", which no group has, so the
    // result is an empty list.
    const rows = (tenant?: TenantRow) => state.data?.estateMap[String(tenant?.tenantId)] ?? []
    return searchStatus.value
      ? tenantList.value.flatMap(rows)
      : rows(tenantList.value[activeTenantIndex.value])
  })

  // The text of the last load that was started. It is set before the request, so a second trigger
  // for the same text is ignored even while the first is running; `load` resets it to empty, after
  // which the same text can be searched again.
  let filledFor = ''
  async function fill(key: string) {
    filledFor = key
    searchStatus.value = key !== ''
    // Read again at each load, because `chooseEstate` compares with this copy and not with the
    // store.
    currentEstateId.value = String(getEstateInfoSync().id ?? '')
    await state.load(key)
  }

  const load = () => fill('')

  async function search() {
    const key = searchKey.value.trim()
    // Both the enter key and the pause after typing start it.
    if (key && (key !== filledFor || state.status === 'failed')) await fill(key)
  }

  async function chooseEstate({ estateId, tenantId, enable }: ProjectRow) {
    // Checked before the permission, so tapping the current project does nothing even if it is
    // closed.
    if (String(estateId) === currentEstateId.value) return
    if (!isEnabled({ enable })) return showToast({ title: '暂无权限', icon: 'none' })
    try {
      await enterProject({ tenantId: String(tenantId), estateId: String(estateId) })
    } catch (error) {
      // The failure ends here: callers of `chooseEstate` see no rejection.
      reportError('project', error)
    }
  }

  return {
    searchKey,
    activeTenantIndex,
    currentEstateId,
    tenantList,
    estateList,
    searchStatus,
    state,
    load,
    search,
    chooseEstate,
  }
}
