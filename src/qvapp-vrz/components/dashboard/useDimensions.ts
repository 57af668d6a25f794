import { reactive, shallowRef } from 'vue'
import { reportError } from '@/platform/log'
import { dataOf, listOf } from '@/qv-base/http/dataOf'
import { isOk } from '@/qv-base/http/http'
import { getCurrentIdsSync } from '@/vorenza/qv-base/utils/gutils'
import type { Id } from '../../util/api/records'
import { statisticsApi } from '../../util/statisticsApi'
import type { Dimension } from '../../util/statisticsRecords'

export interface DimensionOptions {
  /** Sent when the fields are read; without it the server takes the session's project. */
  readEstateId?: Id
  saveEstateId?: Id
  savesLevelAsText?: boolean
  firstLevel?: Id
}

/** The customer fields by which a pie can be split. Edits stay on this copy until they are saved. */
export function useDimensions({
  readEstateId,
  saveEstateId,
  savesLevelAsText,
  firstLevel = 1,
}: DimensionOptions = {}) {
  const lists = reactive({ selected: [] as Dimension[], notSelected: [] as Dimension[] })
  const current = shallowRef<Dimension>()

  /** Rejects on failure, and then leaves the lists as they were. */
  async function load() {
    const meta = dataOf(await statisticsApi.metaForStatistics(readEstateId ? { estateId: readEstateId } : {}))
    if (!meta) return
    Object.assign(lists, { selected: listOf(meta.selected), notSelected: listOf(meta.notSelected) })
    if (lists.selected.length) current.value ??= { ...lists.selected[0], level: firstLevel }
  }
  const reload = () => load().catch(error => reportError('dimensions', error))

  async function save() {
    const { code } = await statisticsApi.metaForStatisticsP({
      fieldIds: lists.selected
        .filter(one => one.canRemove)
        .map(({ fieldId, level }) => ({ fieldId, level: savesLevelAsText ? String(level ?? 1) : level })),
      estateId: saveEstateId || getCurrentIdsSync().estateId,
    })
    if (isOk(code)) await reload()
    return isOk(code)
  }

  return {
    lists,
    current,
    load,
    reload,
    save,
    add: (index: number) => lists.selected.push(...lists.notSelected.splice(index, 1)),
    del: (index: number) => lists.notSelected.push(...lists.selected.splice(index, 1)),
  }
}
