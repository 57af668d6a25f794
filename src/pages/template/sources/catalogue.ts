/** The data sources that a scene offers, with the items of multi-item sources in their place. */
import { fetchSourceOptions } from '@/api/template-api'
import type { DataSourceEntry, SourceCatalogueGroup } from '@/api/template-records'
import { listOf } from '@/qv-base/http/dataOf'
import {
  collectSelectedOptionIds,
  isMultiOptionSource,
  isReference,
  normalizeDataSourceList,
  selectedItemsOf,
  sourceCodes,
  sourcesOfGroup,
} from '../utils/promptSources'
import { fetchedItem, itemLabel, rebuiltItem, type CatalogueOptionItem } from './catalogueItems'

export type CatalogueChild = DataSourceEntry | CatalogueOptionItem
export interface CatalogueGroup {
  sourceGroupCode: string
  sourceGroupName: string
  sources: DataSourceEntry[]
  children: CatalogueChild[]
}

export const isItem = (child: CatalogueChild): child is CatalogueOptionItem => child.isOptionItem === true
export const childLabel = (child: CatalogueChild) => (isItem(child) ? itemLabel(child) : child.sourceName)

export const entryOfSource = (list: DataSourceEntry[], code: string) =>
  list.find(entry => entry.sourceCode === code && !isReference(entry))

/** A source that stays in the list even with no item chosen. */
export const isDefaultSource = (source: DataSourceEntry) => source.presetSelected || source.isRequired === 1

/** Follow-up records are the one preset that users may leave out. */
const isFollowupRecordsUnlocked = ({ sourceCode }: CatalogueChild) => /follow/i.test(sourceCode)
export const isLocked = (child: CatalogueChild) =>
  child.isRequired === 1 || (child.presetSelected === true && !isFollowupRecordsUnlocked(child))

async function resolveSource(source: DataSourceEntry, chosen: DataSourceEntry[]): Promise<CatalogueChild[]> {
  if (!isMultiOptionSource(source)) return [source]
  const records = await fetchSourceOptions(source.sourceCode)
  const items = new Map(records.map(record => fetchedItem(record, source)).map(item => [item.optionId, item]))
  items.delete('')
  const entry = entryOfSource(chosen, source.sourceCode)
  if (!entry) return [...items.values()]
  const stored = new Map(selectedItemsOf(entry).map(item => [item.optionId, item]))
  const missing = collectSelectedOptionIds(entry).filter(id => !items.has(id))
  return [...missing.map(id => rebuiltItem(id, entry, stored.get(id))), ...items.values()]
}

export const resolveCatalogue = (groups: SourceCatalogueGroup[], chosen: DataSourceEntry[]) =>
  Promise.all(
    listOf(groups).map(async (group): Promise<CatalogueGroup> => {
      const { sourceGroupCode, sourceGroupName } = group
      const sources = normalizeDataSourceList(
        sourcesOfGroup(group).map((child, index) => ({ sortOrder: index + 1, ...child })),
      )
      const resolved = await Promise.all(sources.map(source => resolveSource(source, chosen)))
      return { sourceGroupCode, sourceGroupName, sources, children: resolved.flat() }
    }),
  )

export interface CatalogueTitle {
  isCatalogCategoryTitle: true
  sourceKey: string
  title: string
}

const titled = (
  key: string,
  title: string,
  children: CatalogueChild[],
): (CatalogueChild | CatalogueTitle)[] =>
  children.length
    ? [{ isCatalogCategoryTitle: true, sourceKey: `catalog-section-title::${key}`, title }, ...children]
    : []

export function groupRenderItems(group: CatalogueGroup, keyword: string) {
  const word = keyword.trim().toLowerCase()
  const found = group.children.filter(child => !word || childLabel(child).toLowerCase().includes(word))
  const isCustom = ({ sourceCode }: CatalogueChild) => sourceCode === sourceCodes.templateResult
  if (group.sourceGroupCode !== sourceCodes.templateResult && !group.sources.some(isCustom)) return found
  return [
    ...titled(
      'official-template-result',
      '官方模板',
      found.filter(child => !isCustom(child)),
    ),
    ...titled('custom-template-result', '自定义模板', found.filter(isCustom)),
  ]
}
