/*
 * Changes ticks in the popup without confirming them, then lets the day change while the tree
 * gains a third project, which must come in unticked.
 */
import { expect, it } from 'vitest'
import { markRaw } from 'vue'
import { mount } from '@/qv-base/testing/mount'
import { beginNextDay } from '@/qv-base/testing/nextDay'
import ChangeOrgPop from './ChangeOrgPop.vue'

it('keeps the ticks that were not confirmed when the tree is read again the next morning', async () => {
  const project = (name: string) => ({ id: name, name, type: 3 })
  const projects = [project('雅苑'), project('云著')]
  // Each read gets a copy, so the push below reaches the popup only through another call of
  // `loadTree`.
  const { root, tap, view } = mount(ChangeOrgPop, { loadTree: async () => markRaw([...projects]) })
  const ticks = () =>
    [...root.querySelectorAll('[role=checkbox]')].map(one => one.getAttribute('aria-checked'))

  view.show({ org: { projects: [projects[0]] } })
  await expect.poll(ticks).toEqual(['true', 'false'])
  await tap('雅苑')
  await tap('云著')
  expect(ticks()).toEqual(['false', 'true'])

  projects.push(project('江湾'))
  beginNextDay()
  await expect.poll(ticks).toEqual(['false', 'true', 'false'])
})
