/*
 * Types phone numbers into the search page and checks the form in which they are sent.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { mount } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import SearchByAll from './index-unocss.page.vue'

// A number with 852 gets the prefix 00852, +86 and spaces are dropped, and a masked number passes
// unchanged.
it.each([
  ['+852 9123 4567', '0085291234567'],
  ['85291234567', '0085291234567'],
  ['0085291234567', '0085291234567'],
  ['+86 136 5671 0528', '13656710528'],
  ['135****0685', '135****0685'],
])('looks %s up as it is stored', async (typed, phone) => {
  onTestFinished(() => void vi.restoreAllMocks())
  const sent = answerWith({ '/global-search-cus': { data: [] } })
  const { root } = mount(SearchByAll)
  const field = root.querySelector('input')!
  field.value = typed
  field.dispatchEvent(new Event('input'))
  // A hand-made event does not bubble by default, whereas a real `focusout` does.
  field.dispatchEvent(new Event('focusout', { bubbles: true }))
  await expect.poll(() => sent('/global-search-cus')).toMatchObject([{ phone }])
})
