import { computed, reactive, ref } from 'vue'
import { useLatest } from '@/composables/useLatest'
import { useLoad } from '@/composables/useLoad'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import { dataOf, listOf } from '@/qv-base/http/dataOf'
import { isOk } from '@/qv-base/http/http'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'
import { customerCrmApi, type SaleChoice } from '../../util/api/crm'
import { customerCenterApi } from '../../util/api/customerCenter'
import { fetchTeamPeople } from '../../util/api/manageList'
import type { CustomerCard, Id, JointGroup, SaleTeam, TeamMember } from '../../util/api/records'
import { choosableTeams } from '../../util/consultant'

export interface AllocationTarget {
  /** Opportunity ids, or clue ids with `isClue`. */
  ids: Id[]
  isBatch?: boolean
  isClue?: boolean
}

export const saleChoice = ({ saleId, name }: TeamMember): SaleChoice => ({ saleId, saleName: name ?? '' })

/** How many customers each chosen consultant gets. */
export const shareOf = (customers: number, consultants: number) =>
  consultants ? Math.max(1, Math.floor(customers / consultants)) : 0

function sendAssignment({ ids, isBatch, isClue }: AllocationTarget, sales: SaleChoice[]) {
  const { estateId } = getCurrentIdsSync()
  if (isClue)
    return customerCrmApi.batchAssignClue({
      estateId,
      estateClueIds: ids,
      saleIds: sales.map(sale => sale.saleId),
    })
  const request = { estateId, fastDistribution: 0 as const, oppIds: ids, sales }
  return isBatch
    ? customerCrmApi.batchAssign(request)
    : customerCrmApi.assign({ assignWay: '管理员分配', ...request })
}

/** What the allocation page and popup share: consultants by team, the choice, the joint group and the request. */
export function useAllocation({ showsLoading = false } = {}) {
  const searched = ref('')
  const teamIndex = ref(0)
  const chosen = ref<SaleChoice[]>([])
  const group = ref<JointGroup>()
  const { begin } = useLatest()
  let groupLoaded: Promise<unknown> = Promise.resolve()
  let allTeams: SaleTeam[] = []
  const keyOf = ({ saleTeamId, name, teamName }: SaleTeam) => saleTeamId || name || teamName

  const teams = useLoad(
    async () => {
      const { estateId } = getCurrentIdsSync()
      const searchKey = searched.value
      const people = dataOf(await fetchTeamPeople({ estateId, searchKey }, showsLoading))
      const found = listOf(people?.team)
      if (!searchKey) allTeams = found
      // A search may leave out teams. Each keeps its place, as the choice belongs to the team on show.
      const team = allTeams.length
        ? allTeams.map(one => found.find(other => keyOf(other) === keyOf(one)) ?? { ...one, userSet: [] })
        : found
      return choosableTeams<TeamMember, SaleTeam>({ ...people, team })
    },
    {
      onFirstLoaded(found) {
        // The person searched for may be in another team than the one on show.
        const first = found.findIndex(team => team.userSet.length)
        if (first >= 0 && !found[teamIndex.value]?.userSet.length) teamIndex.value = first
      },
    },
  )

  return reactive({
    teams,
    teamIndex,
    searched,
    chosen,
    group,
    /** Empty for a project without teams. */
    tabs: computed(() =>
      teams.data?.some(team => team.name || team.teamName)
        ? teams.data.map(team => ({ label: team.name || team.teamName, count: team.userSet?.length ?? 0 }))
        : [],
    ),
    members: computed(() => teams.data?.[teamIndex.value]?.userSet ?? []),
    isChosen: (member: TeamMember) => chosen.value.some(sale => sale.saleId === member.saleId),
    search(keyword: string) {
      searched.value = keyword.trim()
      return teams.load()
    },
    /** Without an id, or when the request fails, the customer counts as in no group. */
    async loadGroup(oppId?: Id) {
      const isLatest = begin()
      group.value = undefined
      if (!oppId) return
      await (groupLoaded = customerCenterApi.getGroup({ oppId }).then(
        ({ data }) => isLatest() && data?.groupId && (group.value = data),
        error => reportError('joint group', error),
      ))
    },
    /** Waits for the group request, so that a quick tap cannot skip the confirmation. */
    async needsJointConfirm() {
      await groupLoaded
      return !!(group.value?.master || group.value?.follower)
    },
    async assign(target: AllocationTarget): Promise<boolean> {
      const { code, msg } = await masked('', () => sendAssignment(target, chosen.value))
      showToast(isOk(code) ? '分配成功' : msg || '分配失败')
      return isOk(code)
    },
  })
}

/** What was given away, whatever the popup shows by then. */
export interface Allocated {
  card: CustomerCard
  ids: Id[]
  isBatch: boolean
}

export type Allocation = ReturnType<typeof useAllocation>
