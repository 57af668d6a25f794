/*
 * Builds small option trees, marks them through `syncByActiveIds`, changes them with `toggleNode`
 * or `chooseOnly`, and reads the result from the marks and from `chosenLeaves`. The nodes passed
 * to those two must come from the working tree, because marks change in place there and the given
 * options stay untouched.
 */
import { describe, expect, it } from 'vitest'
import { chooseOnly, chosenLeaves, syncByActiveIds, toggleNode, type TreeNode } from './treeChoice'

/** "居住" holds 学区, 地铁 and a disabled one; "投资" holds one disabled leaf alone. */
const leaf = (value: string, status = 1): TreeNode => ({
  id: value,
  value,
  name: value,
  status,
  children: [],
})
const branch = (name: string, ...children: TreeNode[]): TreeNode => ({
  id: name,
  value: name,
  name,
  status: 1,
  children,
})
/**
 * A function, so that each call gives a fresh tree; a later call can then show that an earlier one
 * was not changed.
 */
const options = () => [
  branch('居住', leaf('学区'), leaf('地铁'), leaf('老盘', 0)),
  branch('投资', leaf('商铺', 0)),
]
const marks = (nodes: TreeNode[]): string =>
  nodes.map(node => `${node.name}${node.isSelect ? '✓' : node.isSelectPart ? '-' : ''}`).join(' ')

describe('the tree as it opens', () => {
  // An unchosen disabled leaf is dropped before counting, so two chosen of two make the branch
  // full. A chosen disabled one stays and counts: 1 of 3 is a part. "投资" loses its only leaf and
  // goes too.
  it.each([
    [[], '居住', '学区 地铁'],
    [['学区'], '居住-', '学区✓ 地铁'],
    [['学区', '地铁'], '居住✓', '学区✓ 地铁✓'],
    [['老盘'], '居住-', '学区 地铁 老盘✓'],
    [['不再有'], '居住', '学区 地铁'],
  ])('shows %j', (values, top, below) => {
    const tree = syncByActiveIds(options(), values)
    expect([marks(tree), marks(tree[0].children!)]).toEqual([top, below])
  })

  it('leaves the options as they are and takes one id for a single choice', () => {
    const given = options()
    const tree = syncByActiveIds(given, ['学区', '地铁'], true)
    expect(chosenLeaves(tree).map(({ value }) => value)).toEqual(['学区'])
    expect(given).toEqual(options())
  })
})

it('chooses a branch with all that can be chosen in it, and gives it back', () => {
  const tree = syncByActiveIds(options(), ['学区', '老盘'])
  // The branch is only partly chosen, so this turns it on; the disabled leaf keeps the mark it
  // had.
  toggleNode(tree, tree[0])
  expect(marks(tree[0].children!)).toBe('学区✓ 地铁✓ 老盘✓')
  expect(chosenLeaves(tree)[1]).toEqual({ id: '地铁', value: '地铁', name: '地铁', path: '居住/地铁' })
  // Now the branch is full and is turned off, which clears the disabled leaf as well. A toggle
  // drops no nodes.
  toggleNode(tree, tree[0])
  expect([marks(tree), chosenLeaves(tree)]).toEqual(['居住', []])
})

it('marks one of two leaves that share name and value, and gives back its path as it came', () => {
  const other = (id: string, path: string) => ({ id, path, value: '其他', name: '其他' })
  const given = [branch('线上', other('1', '渠道/线上/其他')), branch('线下', other('2', '渠道/线下/其他'))]
  // Only the id decides; by value both leaves would be marked.
  const tree = syncByActiveIds(given, ['2'])
  expect(marks(tree)).toBe('线上 线下✓')
  expect(chosenLeaves(tree)).toEqual([{ id: '2', value: '其他', name: '其他', path: '渠道/线下/其他' }])
})

it('replaces a single choice and takes it back at the second tap', () => {
  const tree = syncByActiveIds(options(), ['学区'], true)
  const [school, metro] = tree[0].children!
  chooseOnly(tree, metro)
  expect([marks(tree), marks(tree[0].children!)]).toEqual(['居住-', '学区 地铁✓'])
  chooseOnly(tree, metro)
  expect(chosenLeaves(tree)).toEqual([])
  chooseOnly(tree, school)
  expect(chosenLeaves(tree).map(({ path }) => path)).toEqual(['居住/学区'])
})
