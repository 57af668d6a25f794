/*
 * Checks that an entrance whose icon is null, an empty text or an object with an empty url still
 * shows its name with exactly one svg.
 */
import { expect, it } from 'vitest'
import { mount } from '@/qv-base/testing/mount'
import PinnedEntranceGrid from './PinnedEntranceGrid.vue'

it.each([
  ['no', null],
  ['an empty', { url: '' }],
  ['an unnamed', ''],
])('shows an entrance with %s picture by a common icon', (_, icon) => {
  const entrance = { id: '1', type: 'PAGE', name: '本周到访', path: '/a', source: 'PAGE', icon }
  const { root } = mount(PinnedEntranceGrid, { list: [entrance] })
  expect([root.textContent.trim(), root.querySelectorAll('svg').length]).toEqual(['本周到访', 1])
})
