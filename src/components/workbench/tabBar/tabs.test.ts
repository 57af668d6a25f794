/*
 * Checks how the tab bar's lists are built and rearranged. Tabs are made from single letters, so a
 * whole list can be written and compared as one string, such as 'abcd'.
 */
import { expect, it } from 'vitest'
import { drawnTabs, listsAfterMove, otherMenus, type Tab } from './tabs'

const tab = (id: string, more: Partial<Tab> = {}) => ({ id, code: id, pagePath: `/${id}`, ...more }) as Tab
const tabs = (ids: string) => [...ids].map(id => tab(id))
const ids = (list: Tab[]) => list.map(({ id }) => id).join('')

it('draws no assistant, and the knowledge base as the menus know it', () => {
  const bar = [
    tab('ai'),
    tab('a', { customerTag: 'AI' }),
    tab('resources', { iconPath: '/old.png' }),
    tab('more'),
  ]
  // The menu's id and path win, but its blank icon must not replace the tab's own '/old.png'.
  const menu = tab('7', { code: 'APP_RESOURCES', pagePath: '/qvapp-resources/resources/index', iconPath: '' })
  const drawn = drawnTabs(bar, [menu])
  expect(drawn.map(({ id, pagePath, iconPath }) => [id, pagePath, iconPath])).toEqual([
    ['7', '/qvapp-resources/resources/index', '/old.png'],
    ['more', '/more', undefined],
  ])
  expect(drawnTabs([tab('resources')], [])[0].iconPath).toBe('/static/tabbar/nav-ziyuan_default@2x.png')
})

it('lists the other menus in the stored order, without those that are gone', () => {
  // The stored order puts d before b; x matches no menu and drops out, and c is left out because
  // it isn't stored.
  expect(ids(otherMenus(tabs('abcd'), tabs('a'), ['d', 'x', 'b']))).toBe('db')
  expect(ids(otherMenus(tabs('abcd'), tabs('ac'), []))).toBe('bd')
})

// In the second row the bar is full: y leaves 'xyz', d moves to the front of the others, and y
// lands at index 1, giving 'aybc' and 'dxz'. An empty key or an index past the end changes
// nothing.
it.each([
  ['editTabbar', 'editTabbar', 'sort', 0, 2, 'bcad', 'xyz'],
  ['editOtherTabs', 'editTabbar', 'remove', 1, 1, 'aybc', 'dxz'],
  ['editTabbar', 'editOtherTabs', 'remove', 3, 0, 'abc', 'dxyz'],
  ['', 'editTabbar', 'sort', 0, 1, 'abcd', 'xyz'],
  ['editTabbar', 'editTabbar', 'sort', 9, 0, 'abcd', 'xyz'],
] as const)('after a drag from %j to %j (%s)', (oldKey, newKey, action, oldIndex, newIndex, bar, others) => {
  const lists = { editTabbar: tabs('abcd'), editOtherTabs: tabs('xyz') }
  const next = listsAfterMove(lists, { oldKey, newKey, action, oldIndex, newIndex })
  expect([ids(next.editTabbar), ids(next.editOtherTabs)]).toEqual([bar, others])
  expect(ids(lists.editTabbar)).toBe('abcd')
})
