/** The checks of the catalogue popup, and the chosen list that they stand for. */
import type { DataSourceEntry } from '@/api/template-records'
import {
  collectSelectedOptionIds,
  isMultiOptionSource,
  isReference,
  normalizeDataSourceList,
  sourceCodes,
  templateFields,
} from '../utils/promptSources'
import {
  entryOfSource,
  isDefaultSource,
  isItem,
  isLocked,
  type CatalogueChild,
  type CatalogueGroup,
} from './catalogue'
import { buildSourceOptionSnapshotItem } from './catalogueItems'

/**
 * The two collections never share a source: one with selectable items is tracked under its code in
 * `optionIds`, any other in `codes`. Item ids are looked up per source, because two sources can
 * list the same id.
 */
export interface PendingChecks {
  /** Codes of the checked plain sources. */
  codes: Set<string>
  /** Checked item ids by source code, in the order of checking. */
  optionIds: Map<string, Set<string>>
}

/**
 * References are left out here and put back from the list on confirmation. A source with items but
 * none chosen still gets an empty set, which lets a default source survive a confirmation without
 * changes. The sets are new, so checking and unchecking does not touch the list.
 */
export function checksOf(list: DataSourceEntry[]): PendingChecks {
  const sources = list.filter(entry => !isReference(entry))
  const withItems = sources.filter(isMultiOptionSource)
  return {
    codes: new Set(sources.filter(entry => !withItems.includes(entry)).map(({ sourceCode }) => sourceCode)),
    optionIds: new Map(withItems.map(entry => [entry.sourceCode, new Set(collectSelectedOptionIds(entry))])),
  }
}

export const isChecked = ({ codes, optionIds }: PendingChecks, child: CatalogueChild) =>
  isItem(child) ? Boolean(optionIds.get(child.sourceCode)?.has(child.optionId)) : codes.has(child.sourceCode)

/** A locked child can be checked but not unchecked. */
export function setChecked({ codes, optionIds }: PendingChecks, child: CatalogueChild, checked: boolean) {
  const { sourceCode } = child
  // The set is created on first touch, even when unchecking. An empty set left behind is harmless:
  // on confirmation it counts as nothing chosen.
  if (isItem(child) && !optionIds.has(sourceCode)) optionIds.set(sourceCode, new Set())
  const [set, key] = isItem(child) ? [optionIds.get(sourceCode)!, child.optionId] : [codes, sourceCode]
  // Checking an id twice keeps its place, but unchecking and checking it again moves it to the
  // end. That order matters, as the first id becomes the id in the source's config.
  if (checked) set.add(key)
  else if (!isLocked(child)) set.delete(key)
}

/**
 * Zero is tested before the total, so a group without children is unchecked rather than checked.
 * With one of three children checked the result is indeterminate.
 */
export function getGroupCheckState(checks: PendingChecks, { children }: CatalogueGroup) {
  const count = children.filter(child => isChecked(checks, child)).length
  return !count ? 'unchecked' : count === children.length ? 'checked' : 'indeterminate'
}

/**
 * The target state is read once before the loop, since each change would alter it. A partly
 * checked group is filled first; clearing a full one leaves its locked children checked.
 */
export function toggleGroup(checks: PendingChecks, group: CatalogueGroup) {
  const checked = getGroupCheckState(checks, group) !== 'checked'
  for (const child of group.children) setChecked(checks, child, checked)
}

/**
 * The chosen entry's fields win over the catalogue's, except for the identity and status fields,
 * which are refreshed from the catalogue. A preset mark on either side is kept.
 */
function merged(source: DataSourceEntry, current?: DataSourceEntry) {
  const { sourceCode, sourceName, sourceCategory, status } = source
  const presetSelected = source.presetSelected || current?.presetSelected === true
  return { ...source, ...current, sourceCode, sourceName, sourceCategory, status, presetSelected }
}

function entryWithItems(
  source: DataSourceEntry,
  current: DataSourceEntry | undefined,
  ids: string[],
  children: CatalogueChild[],
) {
  // The children come from the whole catalogue, so they are narrowed to this source before ids are
  // compared.
  const own = children.filter(isItem).filter(item => item.sourceCode === source.sourceCode)
  const byId = new Map(own.map(item => [item.optionId, item]))
  // Follows the order of the ids, not of the catalogue. An id without a catalogue child yields no
  // snapshot item but stays in `selectedIds`: for ids 2 and 9 with only 2 listed, the snapshot has
  // one item and the config two ids.
  const selectedItems = ids.flatMap(id => byId.get(id) ?? []).map(buildSourceOptionSnapshotItem)
  const entry = {
    ...merged(source, current),
    // The source's own id would be taken for a chosen item.
    ...Object.fromEntries(['id', ...templateFields].map(field => [field, current?.[field]])),
    sourceConfig: { ...source.sourceConfig, ...current?.sourceConfig, id: ids[0] ?? '', selectedIds: ids },
    sourceSnapshot: { ...source.sourceSnapshot, ...current?.sourceSnapshot, selectedItems },
  }
  if (source.sourceCode !== sourceCodes.templateResult) return entry

  const first = selectedItems.at(0)
  const id = first?.id ?? ids[0]
  const template = {
    templateId: id,
    templateName: first?.name ?? '',
    content: first?.content ?? '',
    llm: first?.llm ?? '',
    systemLlm: first?.systemLlm ?? '',
    templateConfig: first?.templateConfig ?? {},
  }
  // Must be spread after the entry, so that the template's fields replace the general ones. An
  // empty item name falls back to the name already chosen, then to the catalogue's.
  return {
    ...entry,
    ...template,
    id,
    sourceName: first?.name || current?.sourceName || source.sourceName,
    sourceSnapshot: { ...entry.sourceSnapshot, ...template, level2Type: source.sourceCode },
  }
}

export function buildDataSourceListFromPendingState(
  checks: PendingChecks,
  catalogue: CatalogueGroup[],
  list: DataSourceEntry[],
) {
  const sources = new Map(
    catalogue.flatMap(group => group.sources).map(source => [source.sourceCode, source]),
  )
  const children = catalogue.flatMap(group => group.children)
  // A checked code that the catalogue lacks is dropped here, unlike a source with items, which is
  // kept as it was.
  const plain = [...checks.codes].flatMap(code => {
    const source = sources.get(code)
    return source ? merged(source, entryOfSource(list, code)) : []
  })
  const withItems = [...checks.optionIds].flatMap(([code, ids]) => {
    const source = sources.get(code)
    const current = entryOfSource(list, code)
    // The scene no longer offers it, so the popup could not change it.
    if (!source) return current ?? []
    // Without chosen ids only a default source stays in the list, with an empty selection.
    return ids.size || isDefaultSource(source) ? entryWithItems(source, current, [...ids], children) : []
  })
  // The popup has no check box for the prompt's tags, so confirming it must not drop them.
  return normalizeDataSourceList([...plain, ...withItems, ...list.filter(isReference)])
}
