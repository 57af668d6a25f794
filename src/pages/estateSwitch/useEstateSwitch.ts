/** The projects by tenant, with the recent ones first, or those that a search has found. */
import { computed, ref } from 'vue'
import {
  isEnabled,
  projectRows,
  tenantRow,
  type ProjectRow,
  type TenantRow,
} from '@/components/workbench/switchRole/useTenants'
import { useLatest } from '@/composables/useLatest'
import { hideLoading, showLoading, showToast } from '@/platform/dialogs'
import { isOk } from '@/qv-base/http/http'
import { getRecentEstates, getTenantEstateList } from '@/qv-base/http/interfaces/project'
import { enterProject } from '@/qv-base/session'
import { getEstateInfoSync } from '@/qv-base/utils/store'

export const recentId = '0'
const recentGroup: TenantRow = { tenantId: recentId, tenantName: '最近使用', tenantStatus: 1 }
const quiet = { isShowToast: 'none' } as const

export function useEstateSwitch() {
  const searchKey = ref('')
  const activeTenantIndex = ref(-1)
  const currentEstateId = ref('')
  const tenantList = ref<TenantRow[]>([])
  const estateMap = ref<Record<string, ProjectRow[]>>({})
  /** The hits of a search stand without their tenants. */
  const searchStatus = ref(false)
  const isLoading = ref(false)
  const hasFailed = ref(false)
  const { begin } = useLatest()

  const estateList = computed(() => {
    const rows = (tenant?: TenantRow) => estateMap.value[String(tenant?.tenantId)] ?? []
    return searchStatus.value
      ? tenantList.value.flatMap(rows)
      : rows(tenantList.value[activeTenantIndex.value])
  })

  async function fill(key: string) {
    const isLatest = begin()
    isLoading.value = true
    hasFailed.value = false
    searchStatus.value = key !== ''
    currentEstateId.value = String(getEstateInfoSync().id ?? '')
    const recent = key
      ? undefined
      : getRecentEstates(quiet).catch(error => console.warn('recent projects', error))
    try {
      const { code, data } = await getTenantEstateList({ searchKey: key }, quiet)
      const last = await recent
      if (!isLatest()) return
      const groups = isOk(code) ? (data ?? []) : []
      hasFailed.value = !isOk(code)
      const rows: [string, ProjectRow[]][] = groups.map(group => [String(group.tenantId), projectRows(group)])
      const hasRecent = isOk(last?.code) && (last?.data?.length ?? 0) > 1
      tenantList.value = [...(hasRecent ? [recentGroup] : []), ...groups.map(tenantRow)]
      estateMap.value = Object.fromEntries(hasRecent ? [...rows, [recentId, last!.data]] : rows)
      activeTenantIndex.value = key || !tenantList.value.length ? -1 : 0
    } catch (error) {
      if (!isLatest()) return
      console.warn('projects', error)
      hasFailed.value = true
      tenantList.value = []
      estateMap.value = {}
    } finally {
      if (isLatest()) isLoading.value = false
    }
  }

  const load = () => fill('')

  function search() {
    const key = searchKey.value.trim()
    if (key) void fill(key)
  }

  async function chooseEstate({ estateId, tenantId, enable }: ProjectRow) {
    if (String(estateId) === currentEstateId.value) return
    if (!isEnabled({ enable })) return showToast({ title: '暂无权限', icon: 'none' })
    showLoading({ mask: true })
    try {
      await enterProject({ tenantId: String(tenantId), estateId: String(estateId) })
    } catch (error) {
      console.error('project', error)
    } finally {
      hideLoading()
    }
  }

  return {
    searchKey,
    activeTenantIndex,
    currentEstateId,
    tenantList,
    estateList,
    searchStatus,
    isLoading,
    hasFailed,
    load,
    search,
    retry: () => fill(searchKey.value.trim()),
    chooseEstate,
  }
}
