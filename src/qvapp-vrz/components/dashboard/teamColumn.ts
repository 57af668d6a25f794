import { computed, reactive, ref, shallowRef } from 'vue'
import { listOf } from '@/qv-base/http/dataOf'
import { isOk } from '@/qv-base/http/http'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'
import { fetchTeamPeople } from '../../util/api/manageList'
import type { Id } from '../../util/api/records'

export interface PanelPickEntry {
  label: string
  id: Id
}

/** The members' sales ids by team id; "all" holds everybody once. */
export type TeamSaleIdMap = Record<Id, Id[] | undefined>

export const allTeams: PanelPickEntry = { label: '全部团队', id: 'all' }

/** The period codes of the requests that send no dates. */
export const periodColumn: PanelPickEntry[] = [
  { label: '全部', id: '7' },
  ...['今日', '近7天', '近30天', '本月', '上月', '近3个月'].map((label, at) => ({
    label,
    id: String(at + 1),
  })),
]

/** The team choice of a panel. Only `roles` load teams; without `presets` the first team is chosen. */
export function useTeamColumn({ roles = ['TDJL'], presets = [] as PanelPickEntry[] } = {}) {
  const { estateId, roleCode } = getCurrentIdsSync()
  const isOffered = roles.includes(roleCode)
  const entries = shallowRef(presets)
  const current = shallowRef<PanelPickEntry | undefined>(presets[0])
  const members = shallowRef<TeamSaleIdMap>({})
  /** Requests wait for the team, so that none goes out twice. */
  const isReady = ref(!isOffered)

  async function loadTeamColumn() {
    const { code, data } = await fetchTeamPeople({ estateId }, false)
    if (!isOk(code)) return
    const teams = listOf(data?.team).map(team => ({ ...team, saleTeamId: team.saleTeamId ?? '' }))
    const pairs = teams.map(team => [team.saleTeamId, listOf(team.userSet).map(one => one.saleId)] as const)
    if (teams.length)
      members.value = { ...Object.fromEntries(pairs), all: [...new Set(pairs.flatMap(([, ids]) => ids))] }
    entries.value = [...presets, ...teams.map(team => ({ label: team.name ?? '', id: team.saleTeamId }))]
    current.value = entries.value[0]
  }
  if (isOffered) void loadTeamColumn().finally(() => (isReady.value = true))

  const saleIds = computed(() => current.value && members.value[current.value.id])
  return reactive({ isOffered, isReady, entries, current, saleIds })
}
