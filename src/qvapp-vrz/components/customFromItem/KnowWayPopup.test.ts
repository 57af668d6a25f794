/*
 * Opens the know-way popup, scrolls its list down and enters a branch. The text shows that the
 * children replaced the list; the offset of 300 must not carry over to them.
 */
import { expect, it } from 'vitest'
import { nextTick } from 'vue'
import { mount } from '@/qv-base/testing/mount'
import KnowWayPopup from './KnowWayPopup.vue'

it('opens the list of a branch at its start', async () => {
  const branch = { id: 2, name: '广告', children: [{ id: 3, name: '短视频' }] }
  const list = [{ id: 1, name: '线上', children: [branch] }]
  const { root, tap } = mount(KnowWayPopup, { visible: true, list })
  await nextTick()
  const choices = () => root.querySelector('.choices')!
  choices().scrollTop = 300
  await tap('广告')
  expect([choices().textContent, choices().scrollTop]).toEqual(['短视频', 0])
})
