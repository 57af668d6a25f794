/*
 * Lets a manager mark buildings as pushed and saves the marks as one complete list. toSelectPush
 * refreshes the project, remembers the stored marks and starts managing; toggle then writes
 * straight into the loaded build records. updatePushBuild refreshes once more before it asks and
 * saves, and toExitManage puts the remembered marks back.
 */
import { computed, ref, watch } from 'vue'
import { useSubmit } from '@/composables/useSubmit'
import { ask, showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import { failureText } from '@/qv-base/http/failure'
import { houseApi } from '@/qvapp-vrz/houses/houseApi'
import type { PushBuild } from '@/qvapp-vrz/houses/houseRecords'
import type { HouseOverview } from '@/qvapp-vrz/houses/useHouseOverview'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'

/** The manager's choice of the buildings that are released for sale. */
export function usePushProjectManager(overview: Pick<HouseOverview, 'project' | 'typeCode'>) {
  const isManaging = ref(false)
  const builds = computed(() => overview.project.data?.flatMap(group => group.builds) ?? [])
  const pushedIds = computed(() => builds.value.filter(build => build.pushed).map(build => build.buildId))
  // Matched with `builds` by position, so it holds only for the list it was taken from.
  let pushedBefore: boolean[] = []
  // A reload brings the stored marks back, so it ends the choice.
  watch(
    () => overview.project.data,
    () => (isManaging.value = false),
    { flush: 'sync' },
  )

  // Empty outside managing, when the remembered marks may belong to an older list.
  const changed = () =>
    builds.value.filter((build, at) => isManaging.value && build.pushed !== pushedBefore[at])

  /** Takes in what colleagues have pushed since. The own changes stay, as the save sends all pushed buildings. */
  async function catchUp() {
    // Must be read before the refresh: new data ends managing at once through the watcher, and
    // changed() would then be empty.
    const own = new Map(changed().map(build => [build.buildId, build.pushed]))
    if (!(await masked('加载中', overview.project.refresh))) return
    // Taken before the own marks are laid over the list, so that changed() goes on comparing with
    // the stored state.
    pushedBefore = builds.value.map(build => build.pushed)
    // The `??` also keeps an own `false`, so a building the manager has taken back stays that way.
    for (const build of builds.value) build.pushed = own.get(build.buildId) ?? build.pushed
    isManaging.value = true
    return true
  }
  const { submit: toSelectPush } = useSubmit(catchUp)

  function restore() {
    if (isManaging.value) builds.value.forEach((build, at) => (build.pushed = pushedBefore[at]))
    isManaging.value = false
  }
  // `busy` is declared further down, which works because it is read only when this is called.
  const toExitManage = () => busy.value || restore()

  /** Pushes all of them, or none when all are pushed already. */
  function toggle(some: PushBuild[]) {
    if (busy.value) return
    const pushed = !some.every(build => build.pushed)
    for (const build of some) build.pushed = pushed
  }

  async function toSavePush() {
    try {
      await houseApi.putKindBuildPush({
        estateId: getCurrentIdsSync().estateId,
        code: overview.typeCode,
        buildIds: pushedIds.value,
      })
      isManaging.value = false
      showToast('推盘成功')
    } catch (error) {
      reportError('push buildings', error)
      // Puts back the marks of the last refresh, not those the manager had set.
      restore()
      showToast(failureText(error, '推盘失败'))
    }
  }

  const { submit: updatePushBuild, busy } = useSubmit(async () => {
    if (changed().length && !(await catchUp())) return
    // Colleagues may have made the same changes, in which case the refresh leaves nothing to save
    // and managing simply ends. If the question below is declined, managing goes on with the marks
    // kept.
    if (!changed().length) return restore()
    const content = `保存后将有 ${pushedIds.value.length} 个楼栋处于推盘状态，是否确认？`
    if (await ask({ title: '确认推盘', content })) await toSavePush()
  })

  return {
    isManaging,
    isChanged: () => changed().length > 0,
    builds,
    pushedIds,
    busy,
    toSelectPush,
    toExitManage,
    toggle,
    updatePushBuild,
  }
}
