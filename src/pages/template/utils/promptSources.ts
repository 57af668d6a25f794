/** The data sources of a prompt: their normal form and their option ids. */
import type { DataSourceEntry, DataSourceOptionItem, SourceCatalogueGroup } from '@/api/template-records'
import { listOf } from '@/qv-base/http/dataOf'
import { firstList, firstPresent, firstText, isRecord, recordOf, type LooseRecord } from '@/utils/looseFields'

export const sourceCodes = {
  templateResult: 'custom-template-result',
  knowledge: 'knowledge-base',
  personal: 'personal-knowledge-base',
  project: 'project-knowledge-base',
}

/**
 * Numbers and texts compare as trimmed text, so 7 and ' 7 ' give one '7', at the place of the
 * first. Null and blanks drop out, but 0 stays as '0'.
 */
export const uniqueTexts = (values: unknown[]) => [
  ...new Set(values.map(value => String(value ?? '').trim()).filter(Boolean)),
]

/** A tag carries only a type, an id and a name; its type gives the rest. */
function referenceDefaults(refType?: number): LooseRecord {
  // Without a type nothing is filled in, so a record must bring its own name and source code to be
  // accepted by `normalizeDataSourceEntry`.
  if (refType === undefined) return {}
  if (refType === 3)
    return {
      sourceName: '知识库文档',
      sourceCode: sourceCodes.knowledge,
      sourceGroupCode: sourceCodes.knowledge,
      sourceGroupName: '知识库',
      sourceCategory: 'knowledge',
    }
  return {
    sourceName: '项目资料',
    sourceCode: `project-reference-${refType}`,
    sourceGroupCode: 'project-reference',
    sourceGroupName: '项目资料',
    sourceCategory: 'project',
  }
}

const codeOf = (record: LooseRecord, key: string) =>
  firstText(record, key, `sourceConfig.${key}`, `sourceSnapshot.${key}`)

export const selectedItemsOf = (entry: LooseRecord): DataSourceOptionItem[] =>
  (firstList(entry, 'sourceSnapshot.selectedItems', 'selectedItems') ?? []).filter(isRecord)

/** A tag refers to one record, whatever its source code. */
export const isReference = (entry: LooseRecord) =>
  Boolean(firstText(entry, 'token', 'refId', 'sourceConfig.refId'))

/**
 * The reference test has to come first: a tag of type 3 gets the knowledge base code by default,
 * and would otherwise count as a source with options.
 */
export const isMultiOptionSource = (entry: LooseRecord) =>
  !isReference(entry) &&
  (Object.values(sourceCodes).includes(codeOf(entry, 'sourceCode')) || selectedItemsOf(entry).length > 0)

const templateIds = ['templateId', 'extra.templateId']
/**
 * Order matters here: an item with both a file key and a file id is known by its key.
 */
const fileIds = ['extra.fileKey', 'fileKey', 'extra.fileId', 'fileId', 'extra.itemId', 'itemId']
const docIds = ['extra.docId', 'docId']
/**
 * Groups not listed, the knowledge base among them, use `anyIdFields`.
 */
const optionIdFields: Record<string, string[] | undefined> = {
  [sourceCodes.templateResult]: templateIds,
  [sourceCodes.personal]: fileIds,
  [sourceCodes.project]: ['extra.fileId', 'fileId', ...docIds],
}
const anyIdFields = [...templateIds, ...fileIds, ...docIds]

/** An item without a group of its own belongs to that of `entry`. */
export function resolveSourceOptionId(item: LooseRecord, entry: LooseRecord = {}): string {
  // The item's own group decides which fields are read, since an id field that is right for one
  // group may hold something else in another.
  const group = codeOf(item, 'sourceGroupCode') || codeOf(entry, 'sourceGroupCode')
  // `optionId` leads because normalised items carry it, which keeps their id stable on a second
  // pass. The plain `id` is the last resort.
  return firstText(item, 'optionId', ...(optionIdFields[group] ?? anyIdFields), 'id')
}

/**
 * Stored ids come first, then the configuration's single id, then those of the items, without
 * repeats. Stored [2] with items 2 and 1 gives ['2', '1'].
 */
export function collectSelectedOptionIds(entry: LooseRecord): string[] {
  const { selectedIds, id } = recordOf(entry.sourceConfig)
  const stored = uniqueTexts([...listOf(selectedIds), id])
  const items = selectedItemsOf(entry)
  // A preset stands for the whole source until items are chosen, so its id is the source's own.
  if (!stored.length && !items.length)
    return entry.presetSelected === true ? [] : uniqueTexts([resolveSourceOptionId(entry)])
  return uniqueTexts([...stored, ...items.map(item => resolveSourceOptionId(item, entry))])
}

const itemNames = ['sourceName', 'name', 'templateName', 'extra.templateName', 'title', 'extra.title']
export const itemSubTitle = (item: LooseRecord) =>
  firstText(item, 'sourceSubTitle', 'subTitle', 'content', 'extra.content')

/**
 * The computed fields follow the spread and so replace the item's own. Name and subtitle are set
 * only when found, so that an empty text doesn't overwrite what the item has.
 */
function normalizeOptionItem(item: LooseRecord, entry: DataSourceEntry): DataSourceOptionItem {
  const optionId = resolveSourceOptionId(item, entry)
  const name = firstText(item, ...itemNames, 'extra.fileName')
  const subTitle = itemSubTitle(item)
  return {
    ...item,
    sourceGroupCode: item.sourceGroupCode || entry.sourceGroupCode,
    sourceCode: item.sourceCode || entry.sourceCode,
    optionId,
    id: item.id ?? optionId,
    ...(name && { name }),
    ...(subTitle && { subTitle }),
  }
}

export const templateFields = ['templateId', 'templateName', 'content', 'llm', 'systemLlm', 'templateConfig']
const carriedFields = ['id', 'optionId', ...templateFields, 'sourceSubTitle', 'extra']

/**
 * Completes `entry` in place. The items must be in its snapshot before the ids are collected,
 * because `collectSelectedOptionIds` reads them from there.
 */
function addSelection(entry: DataSourceEntry, record: LooseRecord) {
  const { sourceConfig, sourceSnapshot } = entry
  const items = selectedItemsOf(record).map(item => normalizeOptionItem(item, entry))
  if (items.length) sourceSnapshot.selectedItems = items
  const ids = collectSelectedOptionIds(entry)
  // The first id doubles as the configuration's `id`. With no ids the configuration is left alone,
  // so an untouched preset gets no `selectedIds`.
  if (ids.length) Object.assign(sourceConfig, { id: ids[0], selectedIds: ids })
  if (entry.sourceGroupCode !== sourceCodes.templateResult) return
  // A value already in the snapshot wins over the entry's, so normalising again doesn't alter it.
  for (const field of templateFields)
    sourceSnapshot[field] ??= entry[field] ?? (field === 'templateConfig' ? {} : '')
}

/**
 * Gives undefined for anything that isn't a record or lacks a name or source code, and
 * `normalizeDataSourceList` then leaves it out. The result is a new entry with its own
 * configuration and snapshot objects; the codes are written to all three levels.
 */
export function normalizeDataSourceEntry(record: unknown): DataSourceEntry | undefined {
  if (!isRecord(record)) return undefined
  // `Number('')` is 0, which would pass for a real type; NaN keeps a missing one undefined.
  const type = Number(firstText(record, 'refType') || NaN)
  const refType = Number.isFinite(type) ? type : undefined
  const defaults = referenceDefaults(refType)
  // A field that is present but empty ends the search, so neither later paths nor the defaults
  // replace it. An emptied name therefore makes the record invalid.
  const text = (key: string, ...others: string[]) =>
    String(firstPresent(record, key, ...others) ?? defaults[key] ?? '').trim()
  const code = (key: string) => text(key, `sourceConfig.${key}`, `sourceSnapshot.${key}`)
  const number = (...paths: string[]) => Number(firstPresent(record, ...paths)) || 0

  // Kept as text, because `readStoredPrompt` compares it strictly with the id cut out of a tag.
  const refId = String(firstPresent(record, 'refId', 'sourceConfig.refId') ?? '')
  const token = text('token')
  const sourceName = text('sourceName', 'sourceSnapshot.sourceName', 'name', 'label')
  const sourceGroupName = text('sourceGroupName', 'sourceSnapshot.sourceGroupName')
  const codes = {
    sourceCode: code('sourceCode'),
    sourceGroupCode: code('sourceGroupCode'),
    sourceCategory: code('sourceCategory'),
  }
  if (!sourceName || !codes.sourceCode) return undefined

  const config = recordOf(record.sourceConfig)
  const reference = { ...(refId && { refId }), ...(refType !== undefined && { refType }) }
  // In the configuration and snapshot the spread of the stored object comes first, so the codes
  // worked out above replace stale ones. `sourceKey` is a JSON array of its parts, so that
  // neighbouring texts can't run together into the same key.
  const entry: DataSourceEntry = {
    ...codes,
    sourceGroupName,
    sourceName,
    sortOrder: number('sortOrder'),
    isRequired: number('isRequired', 'sourceSnapshot.isRequired'),
    status: record.status == null ? 1 : number('status'),
    presetSelected: record.presetSelected === true,
    sourceConfig: {
      ...config,
      ...codes,
      selectionType: config.selectionType || (refId || token ? 'custom' : 'default'),
      selected: config.selected !== false,
      ...reference,
    },
    sourceSnapshot: {
      ...recordOf(record.sourceSnapshot),
      ...codes,
      sourceGroupName,
      sourceName,
      isRequired: number('sourceSnapshot.isRequired', 'isRequired'),
    },
    sourceKey: JSON.stringify([codes.sourceCategory, codes.sourceGroupCode, codes.sourceCode, refId, token]),
    name: sourceName,
    ...reference,
    ...(token && { token }),
  }
  // Has to run before `addSelection`, which takes the source's own id and the template fields from
  // `entry`.
  for (const field of carriedFields) if (record[field] != null) entry[field] = record[field]
  if (isMultiOptionSource(record)) addSelection(entry, record)
  return entry
}

/** This is also the form in which a list is sent. */
export const normalizeDataSourceList = (list: unknown): DataSourceEntry[] =>
  listOf(list as unknown[]).flatMap(record => normalizeDataSourceEntry(record) ?? [])

/** The sources of a group, which may leave the group's code and name to it. */
export const sourcesOfGroup = ({ sourceGroupCode, sourceGroupName, children }: SourceCatalogueGroup) =>
  listOf(children).map(child => ({
    ...child,
    sourceGroupCode: child.sourceGroupCode ?? sourceGroupCode,
    sourceGroupName: child.sourceGroupName ?? sourceGroupName,
  }))

/**
 * Positions are numbered before the filter, so they are those in the whole group: if only the
 * second and fourth children are presets, they get 2 and 4. Numbering starts again in each group.
 */
export const presetDataSourcesFromCatalogue = (groups?: SourceCatalogueGroup[] | null) =>
  normalizeDataSourceList(
    listOf(groups).flatMap(group =>
      sourcesOfGroup(group)
        .map((child, index) => ({ ...child, sortOrder: index + 1 }))
        .filter(child => child.presetSelected === true),
    ),
  )
