/*
 * Keeps a panel's period and team and derives its request parameters from them, so that panels
 * using it filter in the same way.
 */
import { computed, shallowRef } from 'vue'
import { useTeamColumn } from '@/qvapp-vrz/components/dashboard/teamColumn'
import { chipSelection, type DateChipSelection, periodQuery } from '@/qvapp-vrz/util/statisticalParams'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'

/** The period and, for a team leader, the team of a panel. */
export function usePanelQuery(selectDate?: DateChipSelection) {
  const period = shallowRef(selectDate ?? chipSelection())
  const team = useTeamColumn()
  // With a team the dimension is 3 and `teamId` is sent; without one it is 2 and the key is
  // absent.
  const query = computed(() => ({
    ...periodQuery(period.value),
    timeRegion: Number(period.value.val),
    estateIds: [getCurrentIdsSync().estateId],
    showTimeline: true,
    searchDimension: team.current ? 3 : 2,
    ...(team.current && { teamId: team.current.id }),
  }))
  return { period, team, query }
}
