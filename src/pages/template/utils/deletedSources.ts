/** Finds the chosen sources whose files no longer exist. */
import type { DataSourceEntry } from '@/api/template-records'
import { reportError } from '@/platform/log'
import { listOf } from '@/qv-base/http/dataOf'
import { firstText, isRecord, type LooseRecord } from '@/utils/looseFields'
import {
  collectSelectedOptionIds,
  isMultiOptionSource,
  normalizeDataSourceList,
  resolveSourceOptionId,
  selectedItemsOf,
  sourceCodes,
  uniqueTexts,
} from './promptSources'

type Fetcher<A> = (asked: A) => Promise<{ data?: any }>
/**
 * Each fetcher is optional. Without one, its kind of file is not checked, which is different from
 * finding it gone.
 */
export interface DeletedStateFetchers {
  preview?: Fetcher<string>
  resourceFiles?: Fetcher<string[]>
  personalFiles?: Fetcher<string[]>
}

/**
 * Only a literal `true` counts, either on the item or in its `extra`.
 */
export const hasMark = (item: LooseRecord, mark: string) => item[mark] === true || item.extra?.[mark] === true
/**
 * Such items are left out of the request for personal files and are not marked as deleted.
 */
export const isLocalUpload = (item: LooseRecord) => hasMark(item, 'skipDeletedStateCheck')

const holdsFiles = (entry: DataSourceEntry) =>
  isMultiOptionSource(entry) && [sourceCodes.knowledge, sourceCodes.personal].includes(entry.sourceCode)

/**
 * Covers entries that stand for a single document. It excludes sources with several options, so no
 * entry is handled both here and by `holdsFiles`.
 */
const isDocument = (entry: DataSourceEntry) =>
  !isMultiOptionSource(entry) &&
  (entry.refType === 3 ||
    (Boolean(entry.refId) &&
      (entry.sourceCategory === 'knowledge' || entry.sourceCode === sourceCodes.knowledge)))

/** The ids that still exist; undefined when they could not be checked. */
async function existing(ids: string[], fetcher: Fetcher<string[]> | undefined, idOf: (one: any) => unknown) {
  // With nothing to ask, the request is saved. The empty set is harmless, since no item is looked
  // up in it except local uploads, which are exempt.
  if (!ids.length) return new Set<string>()
  try {
    return fetcher && new Set(uniqueTexts(listOf((await fetcher(ids)).data).map(idOf)))
  } catch (error) {
    // After reporting, the function ends with undefined. An empty set here would make a failed
    // request look as if every file were gone.
    reportError('checking knowledge files', error)
  }
}

export async function markDeletedDataSources(list: unknown, fetchers: DeletedStateFetchers) {
  const entries = normalizeDataSourceList(list)
  const itemsOf = (entry: DataSourceEntry) => selectedItemsOf(entry).filter(({ optionId }) => optionId)
  const itemsWith = (code: string) =>
    entries.filter(entry => holdsFiles(entry) && entry.sourceCode === code).flatMap(itemsOf)
  const idsOf = (items: LooseRecord[]) => uniqueTexts(items.map(({ optionId }) => optionId))
  // A document is gone when its preview answers without a url. A failed request or a missing
  // fetcher counts as not gone.
  const isGone = async (entry: DataSourceEntry) =>
    isDocument(entry) &&
    Boolean(
      await fetchers.preview?.(entry.refId ?? '').then(
        ({ data }) => !data?.url,
        () => false,
      ),
    )

  // The checks run side by side: one request for each kind of file list, but one preview per
  // document. `gone` keeps the order of the entries, so it can be read by index below.
  const [resources, personal, gone] = await Promise.all([
    existing(idsOf(itemsWith(sourceCodes.knowledge)), fetchers.resourceFiles, one =>
      isRecord(one) ? one.id : one,
    ),
    existing(
      idsOf(itemsWith(sourceCodes.personal).filter(item => !isLocalUpload(item))),
      fetchers.personalFiles,
      one => (one?.exists === true ? one.fileId : ''),
    ),
    Promise.all(entries.map(isGone)),
  ])

  return entries.map((entry, index): DataSourceEntry => {
    if (!holdsFiles(entry)) return { ...entry, deleted: gone[index] }
    const valid = entry.sourceCode === sourceCodes.knowledge ? resources : personal
    // If the check gave no answer, an earlier mark is kept. If items 1 and 2 are chosen and only 1
    // still exists, 2 is marked but the entry is not. Items without an option id are dropped from
    // the snapshot.
    const selectedItems = itemsOf(entry).map(item => ({
      ...item,
      deleted: !isLocalUpload(item) && (valid ? !valid.has(item.optionId!) : hasMark(item, 'deleted')),
    }))
    // The length is tested because `every` is true for an empty list, which would mark a source
    // without items as deleted.
    const deleted = selectedItems.length > 0 && selectedItems.every(item => item.deleted)
    return { ...entry, deleted, sourceSnapshot: { ...entry.sourceSnapshot, selectedItems } }
  })
}

/** Changes exactly when other sources or items are chosen. */
export const selectionSignature = (list: DataSourceEntry[]) =>
  JSON.stringify(
    list.map(entry => ({
      sourceKey: entry.sourceKey,
      sourceCode: entry.sourceCode,
      sourceCategory: entry.sourceCategory,
      refId: firstText(entry, 'refId'),
      selectedIds: collectSelectedOptionIds(entry),
      selectedItemIds: selectedItemsOf(entry).map(item => resolveSourceOptionId(item, entry)),
    })),
  )
