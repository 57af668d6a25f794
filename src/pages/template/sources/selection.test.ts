/*
 * Runs the catalogue, the popup's checks and the chosen list together, with only the option
 * request replaced. Most cases resolve a catalogue from the shared groups, turn a chosen list into
 * checks, change them and build the list again. The results are compared by the names or fields of
 * the rows, so the order of entries is tested too.
 */
import { expect, it, vi } from 'vitest'
import type { DataSourceEntry } from '@/api/template-records'
import { normalizeDataSourceList, presetDataSourcesFromCatalogue } from '../utils/promptSources'
import { groupRenderItems, resolveCatalogue } from './catalogue'
import { displayRows, withoutRow } from './chosenList'
import {
  buildDataSourceListFromPendingState,
  checksOf,
  getGroupCheckState,
  setChecked,
  toggleGroup,
} from './pendingChecks'

// Each source that asks for options gets the same two, so equal ids occur under different sources.
// The ids are numbers here, while the catalogue's option ids are strings.
vi.mock('@/api/template-api', () => ({
  fetchSourceOptions: async () => [
    { id: 1, name: '甲' },
    { id: 2, name: '乙' },
  ],
}))

const group = (code: string, ...children: object[]) => ({
  sourceGroupCode: code,
  sourceGroupName: code,
  children,
})
const source = (sourceCode: string, more = {}) => ({ sourceCode, sourceName: sourceCode, ...more })
/**
 * The ids 77 and 88 match no option, so a source's own id taken for a chosen item would show up in
 * the results.
 */
const groups = [
  group(
    'business',
    source('transcript', { presetSelected: true }),
    source('followup-records', { presetSelected: true }),
    source('portrait'),
  ),
  group('custom-template-result', source('custom-template-result', { id: 77 })),
  group('knowledge-base', source('knowledge-base', { id: 88 })),
]
const names = (list: DataSourceEntry[]) => displayRows(list).map(row => row.sourceName)

it('unchecks a group except for its locked presets', async () => {
  const [business] = await resolveCatalogue(groups, [])
  const checks = checksOf(presetDataSourcesFromCatalogue(groups))
  // Two of the three children are presets and `portrait` is not, hence the mixed state.
  expect(getGroupCheckState(checks, business)).toBe('indeterminate')
  toggleGroup(checks, business)
  expect(getGroupCheckState(checks, business)).toBe('checked')
  toggleGroup(checks, business)
  // `followup-records` is preset as well but gets cleared, so being preset alone does not lock a
  // child.
  expect([...checks.codes]).toEqual(['transcript'])
})

it('gives sources the code and name of their group where their own are null', async () => {
  const own = { presetSelected: true, sourceGroupCode: null, sourceGroupName: null }
  const bare = [group('business', source('portrait', own))] as never
  const named = { sourceGroupCode: 'business', sourceGroupName: 'business' }
  expect(presetDataSourcesFromCatalogue(bare)).toMatchObject([named])
  expect((await resolveCatalogue(bare, []))[0].children).toMatchObject([named])
})

it('keeps the tags of the prompt and chosen items that the source no longer lists', async () => {
  const chosen = normalizeDataSourceList([
    { refType: 3, refId: '5', name: '手册', token: 'tq:3:5|手册' },
    source('knowledge-base', { sourceSnapshot: { selectedItems: [{ id: 9, name: '旧文件' }] } }),
  ])
  const catalogue = await resolveCatalogue(groups, chosen)
  // A chosen item that the options lack is put before the fetched ones, which makes index 2 the
  // second fetched option.
  expect(catalogue[2].children.map(child => child.sourceName)).toEqual(['旧文件', '甲', '乙'])
  const checks = checksOf(chosen)
  setChecked(checks, catalogue[2].children[2], true)
  // The reference was first in the chosen list but comes last, because references are appended
  // after the sources.
  expect(names(buildDataSourceListFromPendingState(checks, catalogue, chosen))).toEqual([
    '旧文件',
    '乙',
    '手册',
  ])
})

it('names a template result after its first item, and keeps only a default source without items', async () => {
  const catalogue = await resolveCatalogue(groups, [])
  // The search text leaves the title row and the one matching item.
  expect(groupRenderItems(catalogue[1], '乙')).toMatchObject([{ title: '自定义模板' }, { optionId: '2' }])
  const checks = checksOf([])
  setChecked(checks, catalogue[1].children[1], true)
  const list = buildDataSourceListFromPendingState(checks, catalogue, [])
  expect(list).toMatchObject([
    { sourceName: '乙', templateId: 2, sourceConfig: { id: '2', selectedIds: ['2'] } },
  ])

  const [row] = displayRows(list)
  // Removing the last item removes the source too, unless its code is passed as a default; then
  // the entry stays with an empty selection.
  expect(withoutRow(list, row, [])).toEqual([])
  expect(normalizeDataSourceList(withoutRow(list, row, ['custom-template-result']))).toMatchObject([
    { sourceConfig: { id: '', selectedIds: [] } },
  ])
})

it('keeps the chosen items of a source that the scene no longer offers', async () => {
  // No shared group contains this source, so its entry has to pass through unchanged while
  // `portrait` is added.
  const chosen = normalizeDataSourceList([
    source('personal-knowledge-base', { sourceSnapshot: { selectedItems: [{ id: 9, name: '话术.pdf' }] } }),
  ])
  const catalogue = await resolveCatalogue(groups, chosen)
  const checks = checksOf(chosen)
  setChecked(checks, catalogue[0].children[2], true)
  expect(names(buildDataSourceListFromPendingState(checks, catalogue, chosen))).toEqual([
    'portrait',
    '话术.pdf',
  ])
})
