/*
 * Checks that visits 6 and 7 both read 五访及以上, whichever field holds the number, and that audio ids
 * alone, without a count, offer viewing instead of binding.
 */
import { expect, it } from 'vitest'
import { mount } from '@/qv-base/testing/mount'
import SlideStatus from './SlideStatus.vue'

it('names every visit from the fifth on, and leads to its recordings although nobody has counted them', () => {
  const listData = [{ visitTimes: 6, audioIds: ['900'] }, { visitCount: 7 }]
  const { root } = mount(SlideStatus, { listData })
  const visits = [...root.querySelectorAll('li')].map(({ textContent }) => textContent)
  expect(visits).toEqual(['五访及以上查看录音', '五访及以上绑定录音'])
})
