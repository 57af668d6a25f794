/*
 * Checks the path lookup in the folder tree and the shortening of long crumb rows.
 */
import { expect, it } from 'vitest'
import { pathOfFolder } from './resources/folders'
import { layoutCrumbs } from './shares/crumbs'

/**
 * The names are empty because only ids are compared; "0" is not in the tree and so has no path.
 */
const tree = [
  { id: '1', name: '' },
  { id: '2', name: '', children: [{ id: '3', name: '' }] },
]

it.each([
  ['3', ['2', '3']],
  ['0', []],
])('finds the path of folder %s', (id, ids) =>
  expect(pathOfFolder(tree, id).map(step => step.id)).toEqual(ids),
)

// Four crumbs are the longest row shown whole; with five, b and c move behind the dots.
it.each([
  ['abcd', 'a/b/c/d', ''],
  ['abcde', 'a/.../d/e', 'bc'],
])('lays the crumbs %s out', (names, shown, hidden) => {
  const { fileNames, otherFiles } = layoutCrumbs(
    [...names].map((name, float) => ({ name, float, dirId: name })),
  )
  expect(fileNames.map(crumb => (crumb === '...' ? crumb : crumb.name)).join('/')).toBe(shown)
  expect(otherFiles.map(({ name }) => name).join('')).toBe(hidden)
})
