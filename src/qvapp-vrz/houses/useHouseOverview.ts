/*
 * Loads the figures and the buildings of the chosen house kind and opens the sales grid for them.
 * A change of kind or estate reloads both parts through one watcher. `openGrid` leaves a flag
 * behind, and the next show of the page uses it to refresh the figures.
 */
import { computed, reactive, ref, watch } from 'vue'
import { useLoad } from '@/composables/useLoad'
import { whenQuiet } from '@/platform/app'
import { fetchPage, onPageShow, openPage, pageUrl } from '@/platform/pages'
import { listOf } from '@/qv-base/http/dataOf'
import { houseApi } from './houseApi'
import type { PushBuild } from './houseRecords'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'
import { salesControlPath } from './dealEvents'
import { houseStatistic, kindTabsOf } from './houseOverview'
import type { HouseKind, HouseStatusGroup } from './houseStatus'

const gridPage = `${salesControlPath}/viewManager`

export type HouseOverview = ReturnType<typeof useHouseOverview>

/** The figures and buildings of one house kind, as every role's house tab shows them. */
export function useHouseOverview(isManager: boolean) {
  const estateId = computed(() => getCurrentIdsSync().estateId)
  const typeCode = ref<HouseKind>('KIND_RESIDENCE')

  const statistic = useLoad(async (kind: string) => {
    const { data } = await houseApi.getHouseStatistics({ estateId: estateId.value, kind })
    return houseStatistic(listOf(data), kind, isManager)
  })
  const project = useLoad(async (code: string) => {
    const { data } = await houseApi.getKindPushedBuilds({ estateId: estateId.value, code })
    // `pushed` goes through `Number` because a plain truth test would take the string '0' for
    // true. A missing value becomes false.
    return listOf(data).map(({ name, builds }) => ({
      name,
      builds: listOf(builds).map(build => ({ ...build, pushed: !!Number(build.pushed) })),
    }))
  })

  // `immediate` makes this the first load as well, so callers need not start one.
  watch([typeCode, estateId], () => [statistic, project].forEach(part => void part.load(typeCode.value)), {
    immediate: true,
  })

  void whenQuiet().then(() => fetchPage(gridPage))

  // Locks and deals made in the grid change the figures.
  let hasOpenedGrid = false
  onPageShow(() => {
    // On the first show the flag is still false, which avoids a second request beside the
    // watcher's. The buildings are not reloaded here.
    if (hasOpenedGrid) void statistic.refresh()
    hasOpenedGrid = false
  })

  function openGrid(query: Record<string, unknown>) {
    hasOpenedGrid = true
    // `kind` comes after the spread, so the selected tab wins over a `kind` in the query.
    void openPage(pageUrl(gridPage, { ...query, kind: typeCode.value }))
  }

  return reactive({
    typeList: kindTabsOf(isManager),
    typeCode,
    statistic,
    project,
    refresh: () => Promise.all([statistic.refresh(), project.refresh()]),
    viewManage: (saleType: HouseStatusGroup) => openGrid({ saleType }),
    openBuild: ({ buildId, estateStage, buildPartition }: PushBuild) =>
      openGrid({ buildId, estateStage: estateStage ?? '', buildPartition: buildPartition ?? '' }),
  })
}
