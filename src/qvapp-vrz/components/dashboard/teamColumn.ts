import { computed, reactive, shallowRef } from 'vue'
import { useLoad } from '@/composables/useLoad'
import { dataOf, listOf } from '@/qv-base/http/dataOf'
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

  async function loadTeamColumn() {
    if (!isOffered) return true
    const response = await fetchTeamPeople({ estateId }, false)
    // A manager may see the whole project, so only a team leader's panel depends on the teams.
    if (roleCode !== 'TDJL' && !isOk(response.code)) return true
    const teams = listOf(dataOf(response)?.team).map(team => ({ ...team, saleTeamId: team.saleTeamId ?? '' }))
    const pairs = teams.map(team => [team.saleTeamId, listOf(team.userSet).map(one => one.saleId)] as const)
    if (teams.length)
      members.value = { ...Object.fromEntries(pairs), all: [...new Set(pairs.flatMap(([, ids]) => ids))] }
    entries.value = [...presets, ...teams.map(team => ({ label: team.name ?? '', id: team.saleTeamId }))]
    // Read again, the list may have lost the chosen team.
    if (!entries.value.some(({ id }) => id === current.value?.id)) current.value = entries.value[0]
    return true
  }
  /** For `LoadView`: requests wait for the team, so that none goes out twice. */
  const teams = useLoad(loadTeamColumn)
  void teams.load()

  /** Missing for the whole project; empty for a team without members. */
  const saleIds = computed(() => current.value && members.value[current.value.id])
  const isReady = computed(() => teams.status === 'ready')
  const hasNobody = computed(() => saleIds.value?.length === 0)
  return reactive({ isOffered, teams, isReady, entries, current, saleIds, hasNobody })
}
