/*
 * Mounts the building panel with its third building active and checks that this row alone is
 * scrolled into view.
 */
import { expect, it, vi } from 'vitest'
import { mount } from '@/qv-base/testing/mount'
import BuildPanel from './BuildPanel.vue'

it('opens with the building in sight whose units are listed', () => {
  const scroll = vi.spyOn(Element.prototype, 'scrollIntoView')
  const children = ['1号楼', '2号楼', '3号楼'].map((buildName, buildId) => ({ buildId, buildName }))
  mount(BuildPanel, { filter: { children, activeChildrenIndex: 2, buildDtoList: [] } })
  // `contexts` holds the element of each call, so a second scrolled row would fail this too.
  expect(scroll.mock.contexts.map(row => (row as Element).textContent)).toEqual(['3号楼'])
})
