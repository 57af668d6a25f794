/** The chosen data sources as rows, and changes to that list. */
import type { DataSourceEntry } from '@/api/template-records'
import { hasMark, isLocalUpload } from '../utils/deletedSources'
import {
  collectSelectedOptionIds,
  isMultiOptionSource,
  isReference,
  itemSubTitle,
  normalizeDataSourceList,
  selectedItemsOf,
} from '../utils/promptSources'
import { isLocked } from './catalogue'
import { itemLabel } from './catalogueItems'

export interface DataSourceDisplayRow {
  sourceKey: string
  sourceName: string
  sourceGroupName: string
  sourceSubTitle: string
  deleted: boolean
  locked: boolean
  /** Set on the row of one item of a source. */
  parentSourceKey?: string
  optionId?: string
}

export const displayRows = (list: DataSourceEntry[]) =>
  list.flatMap((entry): DataSourceDisplayRow[] => {
    const { sourceKey, sourceName, sourceGroupName } = entry
    const deleted = hasMark(entry, 'deleted')
    const items = isMultiOptionSource(entry) ? selectedItemsOf(entry) : []
    if (!items.length) {
      const sourceSubTitle = entry.sourceSubTitle ?? ''
      return [{ sourceKey, sourceName, sourceGroupName, sourceSubTitle, deleted, locked: isLocked(entry) }]
    }
    return items.map(item => ({
      sourceKey: `${sourceKey}::${item.optionId}`,
      parentSourceKey: sourceKey,
      optionId: item.optionId,
      sourceName: itemLabel(item),
      sourceGroupName,
      sourceSubTitle: itemSubTitle(item),
      deleted: !isLocalUpload(item) && (deleted || hasMark(item, 'deleted')),
      locked: false,
    }))
  })

export const withoutRow = (
  list: DataSourceEntry[],
  row: DataSourceDisplayRow,
  defaultSourceCodes: string[],
) =>
  list.flatMap((entry): DataSourceEntry[] => {
    if (entry.sourceKey !== row.parentSourceKey) return entry.sourceKey === row.sourceKey ? [] : [entry]
    const selectedIds = collectSelectedOptionIds(entry).filter(id => id !== row.optionId)
    if (!selectedIds.length && !defaultSourceCodes.includes(entry.sourceCode)) return []
    const selectedItems = selectedItemsOf(entry).filter(({ optionId }) => optionId !== row.optionId)
    // An entry with nothing chosen counts its own id as chosen, which would bring the item back.
    const ownIds = !selectedIds.length && { id: undefined, optionId: undefined, templateId: undefined }
    return [
      {
        ...entry,
        ...ownIds,
        sourceConfig: { ...entry.sourceConfig, id: selectedIds[0] ?? '', selectedIds },
        sourceSnapshot: { ...entry.sourceSnapshot, selectedItems },
      },
    ]
  })

/** An empty list takes the scene's presets; any other only has its preset marks refreshed. */
export function withPresets(list: DataSourceEntry[], presets: DataSourceEntry[]) {
  if (!list.length) return presets
  return normalizeDataSourceList(
    list.map(entry => {
      const presetSelected =
        !isReference(entry) && presets.some(({ sourceCode }) => sourceCode === entry.sourceCode)
      return { ...entry, presetSelected, sourceConfig: { ...entry.sourceConfig, presetSelected } }
    }),
  )
}
