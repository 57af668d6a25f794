/*
 * Types the four hidden digits into a masked phone number key by key, as a browser would report
 * them, and expects the full number wherever the caret began.
 */
import { expect, it } from 'vitest'
import { nextTick } from 'vue'
import { usePhoneWay } from '@/composables/usePhoneWay'
import { mount } from '@/qv-base/testing/mount'
import PhoneWayField from './PhoneWayField.vue'

it.each([
  ['before the stars', 3, [...'5550']],
  ['behind them', 7, [...'5550']],
  ['where one was deleted', 7, ['', ...'5550']],
])('takes the hidden digits of a number that are typed %s', async (_, caret, keys) => {
  const entry = usePhoneWay()
  entry.applyWayConfigByLabel('前三后四', { clear: false })
  entry.set('137****6120')
  const { root } = mount(PhoneWayField, { entry })
  const input = root.querySelector('input')!
  input.setSelectionRange(caret, caret)
  for (const key of keys) {
    const at = input.selectionStart!
    // An empty key is a deletion: with the caret at 7, 137****6120 becomes 137***6120 before the
    // digits follow.
    const before = input.value.slice(0, key ? at : at - 1) + key
    input.value = before + input.value.slice(at)
    input.setSelectionRange(before.length, before.length)
    input.dispatchEvent(new Event('input', { bubbles: true }))
    // The next key reads text and caret from the input, so the component must have finished
    // updating both.
    await nextTick()
    await nextTick()
  }
  expect(input.value).toBe('13755506120')
})
