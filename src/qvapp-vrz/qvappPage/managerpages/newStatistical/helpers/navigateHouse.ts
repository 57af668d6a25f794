/*
 * Opens the house view for a clicked building. The click's data are first completed by
 * `resolveBuildMeta`, under a loading mask, and then go into the page's query with the trade type
 * and title. A failed lookup is logged and the page still opens with what the click carried; an
 * error in opening it ends in a toast.
 */
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { masked } from '@/platform/masked'
import { houseApi } from '@/qvapp-vrz/houses/houseApi'
import type { LooseRecord } from '@/utils/looseFields'
import { recordsOf, isEmpty, textOf } from '@/utils/looseFields'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'
import { openStatPage } from './detailNavigation'
import type { HouseTradeType } from './houseRows'
import type { HouseBuildItem, HousePhase } from './tradeMappers'

export interface HouseClick {
  phase: HousePhase
  item: HouseBuildItem
}

/** A building that came without its id is looked up by name and stage. */
async function resolveBuildMeta({ phase, item }: HouseClick, code: string, estateId: string) {
  const wanted = {
    buildId: item.buildId,
    estateStage: item.estateStage || phase.estateStage,
    buildPartition: item.buildPartition,
    buildName: item.name,
  }
  if (!isEmpty(wanted.buildId) || !estateId) return wanted
  try {
    const { data } = await houseApi.getKindPushedBuilds({ estateId, code })
    for (const group of recordsOf(data))
      for (const build of recordsOf(group.builds)) {
        // The stage may stand on the building or only in its group's name.
        const isInStage =
          build.estateStage === wanted.estateStage || textOf(group.name).includes(wanted.estateStage)
        // Containing the wanted name is enough, and the first match in the order of the answer
        // ends the search.
        if (isInStage && textOf(build.buildName).includes(wanted.buildName))
          return {
            buildId: build.buildId,
            estateStage: build.estateStage || wanted.estateStage,
            buildPartition: build.buildPartition || wanted.buildPartition,
            buildName: build.buildName || wanted.buildName,
          }
      }
  } catch (error) {
    reportError('resolveBuildMeta', error)
  }
  return wanted
}

export async function navigateHouseViewManager(
  options: HouseClick & { tradeType?: HouseTradeType; title?: string; params?: LooseRecord },
) {
  const { tradeType = 'SUB', title, params } = options
  const kind = options.item.kind || 'KIND_RESIDENCE'
  // An estate given by the caller wins over the current one.
  const estateId = params?.estateId || getCurrentIdsSync().estateId
  try {
    const build = await masked('加载中', () => resolveBuildMeta(options, kind, estateId))
    // `build` follows `params`, so the resolved building replaces keys of the same name.
    await openStatPage('houseSourceView', { ...params, ...build, kind, tradeType, title })
  } catch (error) {
    reportError('navigateHouseViewManager', error)
    showToast('跳转失败')
  }
}
