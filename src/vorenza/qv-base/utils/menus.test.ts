/*
 * Checks `fillTabbar` with one registered page: "/a?type=1" matches without its query yet keeps
 * it, while "/gone?type=1" gets no tab.
 */
import { expect, it } from 'vitest'
import { addPages } from '@/platform/pages'
import { fillTabbar } from './menus'

it('makes a tab of every visible menu entry that has a page, also with a query', () => {
  addPages({ '/src/a.page.vue': async () => ({}) })
  const menus = ['/a?type=1', '/gone?type=1'].map(pagePath => ({ pagePath, visible: true }))
  expect(fillTabbar(menus).map(({ pagePath }) => pagePath)).toEqual(['/a?type=1'])
})
