/*
 * Checks the rules behind the board's choices and figures: selections in the estate tree, the
 * settings list, number and budget texts, the sort wheels and the column chart. The tree cases
 * share one small tree, and the replay cases run a choice through handleOrgData,
 * applyReplaySelection and toggleOrgNode, the way it is stored, shown again and tapped. The others
 * compare literal inputs with the expected output.
 */
import { describe, expect, it } from 'vitest'
import type { BasicOrgRow, OrgNode } from '@/api/vureDir'
import { columnOption, withShownFigures } from '../cardIndex/basicFigures'
import { settingKeys } from '../cardIndex/enum'
import { wheelsOf } from '../cardIndex/selectOptions'
import { budgetRangeText, budgetUnit, formatValue } from './format'
import {
  applyReplaySelection,
  flattenOrgTree,
  handleOrgData,
  toggleOrgNode,
  unfoldedRows,
  type CheckStates,
} from './orgTree'

describe('organisation choices', () => {
  // Object.assign writes parentId into the child itself, so a node can belong to one parent only.
  // The root gets no parentId.
  const node = (id: string, type: number, ...subNodes: OrgNode[]): OrgNode => ({
    id,
    name: id,
    type,
    subNodes: subNodes.map(child => Object.assign(child, { parentId: id })),
  })
  const roots = [node('G', 0, node('X', 2, node('a', 3), node('b', 3)), node('Y', 2, node('c', 3)))]
  const all = flattenOrgTree(roots)
  // Matches by substring, which works because the ids are single letters. The result is in
  // pre-order, whatever the order of the letters.
  const pick = (ids: string) => all.filter(({ id }) => ids.includes(id!))
  const idsOf = (nodes: OrgNode[]) => nodes.map(({ id }) => id).join('')
  const withStatus = (states: CheckStates, status: string) =>
    idsOf(all.filter(one => states.get(one) === status))

  it.each([
    ['GXabYc', 'XY', 'G', 'abc'],
    ['ac', 'ac', 'a、c', 'ac'],
    ['Xabc', 'Xc', 'X、c', 'abc'],
  ])('builds the selection of %s', (ids, top, name, end) => {
    const { topOrg, topOrgName, endOrg } = handleOrgData(pick(ids))
    expect([idsOf(topOrg), topOrgName, idsOf(endOrg)]).toEqual([top, name, end])
  })

  // The columns are the stored ids, the tapped ids, and the nodes that end up 'all' and 'part'.
  // For 'G' and 'a', replaying G chooses the whole tree; clearing a then leaves b, Y and c, and
  // makes G and X partial.
  it.each([
    ['', '', '', ''],
    ['a', '', 'a', 'GX'],
    ['ab', '', 'Xab', 'G'],
    ['G', 'a', 'bYc', 'GX'],
    ['ac', 'X', 'GXabYc', ''],
    ['X', 'X', '', ''],
  ])('replays %j and toggles %j', (stored, tapped, chosen, partial) => {
    let states = applyReplaySelection(roots, handleOrgData(pick(stored)).selectedOrgs)
    for (const one of pick(tapped)) states = toggleOrgNode(roots, states, one)
    expect([withStatus(states, 'all'), withStatus(states, 'part')]).toEqual([chosen, partial])
  })

  it('reads a tree with gaps', () => {
    // The root is a copy while its children are the shared objects, so its state has to be looked
    // up by tree[0], not by roots[0].
    const tree = [{ ...roots[0], subNodes: [null, ...roots[0].subNodes!] as OrgNode[] }]
    const nodes = flattenOrgTree(tree)
    expect([idsOf(nodes), idsOf(handleOrgData(nodes).topOrg)]).toEqual(['GXabYc', 'XY'])
    expect(unfoldedRows(tree, new Set())).toHaveLength(6)
    // G isn't among the chosen cities; it is 'all' because X and Y both are.
    expect(applyReplaySelection(tree, { cities: pick('XY') }).get(tree[0])).toBe('all')
  })

  it('hides the rows under a folded node', () => {
    const rows = unfoldedRows(roots, new Set(pick('X')))
    expect(rows.map(({ node, depth }) => `${node.id}${depth}`)).toEqual(['G0', 'X1', 'Y1', 'c2'])
  })
})

it.each([
  [['visit'], ['visit', 'cover', 'speech', 'transfer']],
  [
    ['panke', 'visit'],
    ['panke', 'visit'],
  ],
])('keeps every figure of %j in the settings', (sent, offered) =>
  expect(settingKeys(sent.map(key => ({ key })))).toEqual(offered),
)

// Rounding applies to real numbers: the string '7.555' is merely converted and keeps its three
// decimals. 1500.7 is above 1000 and loses its fraction, 999.5 isn't and keeps it.
it.each([
  [45.678, '%', 45.68],
  [3.6, 'min', 4],
  [1500.7, '', 1500],
  [999.5, '', 999.5],
  ['7.555', '%', 7.555],
  [undefined, '%', 0],
])('formats %j in %j', (value, unit, shown) => expect(formatValue(value, unit)).toBe(shown))

// The maximum picks the unit for both ends: with 12000, the minimum of 8000 becomes 0.8, while
// 9999 falls just short of the 10000 that switches units. A missing maximum reads as 0.
it.each([
  [{ min: 8000, max: 12000 }, '0.8-1.2万元'],
  [{ min: 3000, max: 9999 }, '3000-9999元'],
  [{ min: 500 }, '500-0元'],
])('words the budget %j', (row, text) => expect(budgetRangeText(row) + budgetUnit(row)).toBe(text))

it.each([
  ['transfer_process', 'score', '1', ['score', '1']],
  ['risk_warning', 'cover', undefined, ['risk', '-1']],
  ['risk_warning_special', 'risk', '-1', ['special', '-1']],
] as const)(
  'opens the wheels of %s on a row that they have',
  (sortType, curRuleIndex, curSortIndex, values) =>
    expect(wheelsOf({ type: 'sort', sortType, curRuleIndex, curSortIndex }).values).toEqual(values),
)

describe('column chart', () => {
  const figures = [{ key: 'visit', statValue: 9 }, { key: 'cover' }]
  const rows = (length: number): BasicOrgRow[] =>
    Array.from({ length }, () => ({
      orgId: '1',
      orgIds: [],
      name: '',
      type: 3,
      basicDataStatDTOList: figures,
    }))

  // The full name has six characters. It is cut to five, three and two as rows are added; the
  // fifth row brings a slider instead of a shorter label.
  it.each([
    [2, '江湾壹号二...', 0],
    [3, '江湾壹...', 0],
    [4, '江湾...', 0],
    [5, '江湾...', 1],
  ])('labels %i rows as %s', (count, label, sliders) => {
    const { xAxis, dataZoom } = columnOption(rows(count), 375)
    expect([xAxis.axisLabel.formatter('江湾壹号二期'), dataZoom.length]).toEqual([label, sliders])
  })

  // A hasHide of 1 marks a figure as shown here, whatever the name suggests. The cover figure has
  // no statValue and is drawn as 0.
  it('draws the shown figures, or all when none is shown', () => {
    const drawn = (hasHide: number) =>
      columnOption(withShownFigures(rows(1), [{ key: 'cover', hasHide }]), 375).series.map(one => [
        one.name,
        one.yAxisIndex,
        one.data,
      ])
    expect(drawn(1)).toEqual([['录音覆盖率(%)', 1, [0]]])
    expect(drawn(0)).toEqual([['来访量', 0, [9]], ...drawn(1)])
  })

  // The unit without a list adds a 0 to both series, so the values stay lined up with the units.
  it('draws the other units when the first one has no figures', () => {
    const [first, second] = rows(2)
    const units = withShownFigures([{ ...first, basicDataStatDTOList: null }, second])
    expect(columnOption(units, 375).series.map(({ data }) => data)).toEqual([
      [0, 9],
      [0, 0],
    ])
  })
})
