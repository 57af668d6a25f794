/** The journey's filter by communication type. */
import type { TypeOption } from '../useContactTypes'
import { getLevel2List, isOverall, type CustomerTrack } from './tracks'

/** Level-2 codes by level-1 code. `{}` shows everything, `__none__` only the overall track, `__leaf__` a whole type. */
export type TrackFilterSelection = Record<string, string[] | true>
export interface TrackFilterOptions {
  level1Options: TypeOption[]
  level2OptionsMap: Record<string, TypeOption[]>
}

export const wholeType = '__leaf__'
export const globalColumn = '__all__'
export const isAllSelected = (selection: TrackFilterSelection) => !Object.keys(selection).length
export const isNoneSelected = (selection: TrackFilterSelection) => '__none__' in selection
/**
 * Both a missing type and the value true read as an empty list, so callers that care about true
 * must look at the selection itself.
 */
export const codesOf = (selection: TrackFilterSelection, level1: string): string[] => {
  const codes = selection[level1]
  return Array.isArray(codes) ? codes : []
}

export function trackFilterOptions(tracks: readonly CustomerTrack[]): TrackFilterOptions {
  // Maps keep insertion order, so types and codes are listed in the order in which the tracks
  // first mention them.
  const types = new Map<string, { label: string; level2: Map<string, string> }>()
  for (const track of tracks) {
    if (isOverall(track) || !track.level1Type) continue
    // The first track of a type supplies its label; later ones only contribute codes.
    const type = types.get(track.level1Type) ?? { label: track.label, level2: new Map() }
    types.set(track.level1Type, type)
    // A code that comes up again keeps its place but takes the newer name.
    for (const { code, name } of track.level2TypeV2 ?? []) type.level2.set(code, name ?? '')
  }
  return {
    level1Options: [...types].map(([key, { label }]) => ({ key, label })),
    level2OptionsMap: Object.fromEntries(
      [...types].map(([code, { level2 }]) => [code, [...level2].map(([key, label]) => ({ key, label }))]),
    ),
  }
}

export function visibleTrackOptions(tracks: readonly CustomerTrack[], selection: TrackFilterSelection) {
  if (isAllSelected(selection)) return tracks
  return tracks.filter(track => {
    if (isOverall(track)) return true
    const codes = selection[track.level1Type ?? '']
    // Without a list there is nothing to match: true lets the whole type through, and an absent
    // type is hidden. A selection holding only the none marker therefore leaves just the overall
    // track.
    if (!Array.isArray(codes)) return codes !== undefined
    // One shared code is enough for a track with several. A track without codes shows only if the
    // whole type is chosen.
    return codes.includes(wholeType) || getLevel2List(track).some(code => codes.includes(code))
  })
}

export const getLevel2AllKeys = ({ level2OptionsMap }: TrackFilterOptions, level1: string) =>
  (level2OptionsMap[level1] ?? []).map(({ key }) => key)

/** Drops the types and codes that no track has any more; without any left, everything shows. */
export function reconcileSelection(selection: TrackFilterSelection, options: TrackFilterOptions) {
  // The marker is not a type, so the filter below would drop it and turn a choice of nothing into
  // everything.
  if (isNoneSelected(selection)) return selection
  const entries = Object.keys(selection)
    .filter(level1 => options.level1Options.some(({ key }) => key === level1))
    .map(level1 => {
      // No track carries the whole-type code, so it has to be added here or each refresh would
      // discard that choice.
      const known = [wholeType, ...getLevel2AllKeys(options, level1)]
      return [level1, codesOf(selection, level1).filter(code => known.includes(code))] as const
    })
  // A type that lost its codes stays with an empty list while another still has some: talk with
  // none beside call with d. If all lists are empty the filter is lifted.
  return entries.some(([, codes]) => codes.length) ? Object.fromEntries(entries) : {}
}

/**
 * True for a type without any codes, because every passes on an empty list.
 */
const hasAllKeys = (selection: TrackFilterSelection, options: TrackFilterOptions, level1: string) =>
  getLevel2AllKeys(options, level1).every(key => codesOf(selection, level1).includes(key))

export function filterHeaderTitle(selection: TrackFilterSelection, options: TrackFilterOptions): string {
  if (isAllSelected(selection)) return '全部'
  if (isNoneSelected(selection)) return '未选择'
  const labelOf = (list: TypeOption[] | undefined, code: string) =>
    list?.find(({ key }) => key === code)?.label
  const all = Object.keys(selection).flatMap(level1 => {
    const codes = codesOf(selection, level1)
    // A wholly chosen type is named by its own label instead of its codes.
    if (codes.includes(wholeType)) return labelOf(options.level1Options, level1)
    // With all codes chosen the title uses the order of the options, otherwise the order of
    // choosing: c, b, a reads A/B/C, but c, a stays C/A.
    const ordered = hasAllKeys(selection, options, level1) ? getLevel2AllKeys(options, level1) : codes
    return ordered.map(code => labelOf(options.level2OptionsMap[level1], code))
  })
  // Codes without a label drop out, and a label shared by two types is named once.
  const labels = [...new Set(all.filter(Boolean))]
  // The fallback applies to the whole joined text, since + binds tighter than ||. Five labels show
  // four and an ellipsis.
  return labels.slice(0, 4).join('/') + (labels.length > 4 ? '…' : '') || '未选择'
}

export function isGlobalAllSelected(selection: TrackFilterSelection, options: TrackFilterOptions) {
  if (isAllSelected(selection)) return true
  // The length check is needed because every would report an empty list of types as fully chosen.
  if (isNoneSelected(selection) || !options.level1Options.length) return false
  return options.level1Options.every(({ key }) => hasAllKeys(selection, options, key))
}

export function isActiveAllChecked(
  selection: TrackFilterSelection,
  options: TrackFilterOptions,
  column: string,
) {
  if (column === globalColumn) return isGlobalAllSelected(selection, options)
  // Keeps a type that has no codes from appearing ticked, which hasAllKeys alone would allow.
  return getLevel2AllKeys(options, column).length > 0 && hasAllKeys(selection, options, column)
}

/** The column that the filter opens on: the last one, as long as there is a choice and the type still exists. */
export function columnToOpen(
  selection: TrackFilterSelection,
  { level1Options }: TrackFilterOptions,
  last: string,
) {
  if (isAllSelected(selection) || isNoneSelected(selection)) return globalColumn
  // The global column is not among the types, so if it was the last one, a narrowed filter opens
  // on the first type.
  return (level1Options.find(({ key }) => key === last) ?? level1Options[0])?.key ?? globalColumn
}

/** Replaces the codes of one type. Choosing anything narrows an unfiltered selection to that choice. */
export function withCodes(
  selection: TrackFilterSelection,
  level1: string,
  codes: string[],
): TrackFilterSelection {
  // The marker must not survive beside real codes, so such a selection starts afresh. Otherwise a
  // copy is changed and the caller's object stays as it was.
  const next = isNoneSelected(selection) ? {} : { ...selection }
  if (codes.length) next[level1] = codes
  else delete next[level1]
  // An empty object would mean everything, so removing the last type yields the marker: talk with
  // only a, minus a, becomes none.
  return isAllSelected(next) ? { __none__: true } : next
}

export function toggleLevel2(selection: TrackFilterSelection, level1: string, key: string) {
  const codes = codesOf(selection, level1)
  // The whole-type code replaces the single codes of its type, and a second toggle clears the
  // type.
  if (key === wholeType) return withCodes(selection, level1, codes.includes(key) ? [] : [key])
  return withCodes(
    selection,
    level1,
    codes.includes(key) ? codes.filter(code => code !== key) : [...codes, key],
  )
}
