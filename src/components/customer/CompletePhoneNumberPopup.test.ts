/*
 * Drives the phone number popup through DOM events and compares the confirmed numbers and the
 * toasts. One group fills in four hidden digits between 138 and 5678, with complete acting as the
 * keyboard; the other enters whole numbers under the rule of an area code.
 */
import { nextTick } from 'vue'
import { expect, it, vi } from 'vitest'
import { mount, typeInto } from '@/qv-base/testing/mount'
import { useBackend } from '@/qv-base/testing/backend'
import { areaOf } from '@/utils/phoneWay'
import CompletePhoneNumberPopup from './CompletePhoneNumberPopup.vue'

/** Types each text into the box that has the focus, as a keyboard does. "⌫" deletes, "2:" taps the second box, "2>" moves there. */
async function complete(typed: string[]) {
  const backend = useBackend({})
  const numbers: string[] = []
  const { root, tap } = mount(CompletePhoneNumberPopup, {
    prefix: '138',
    suffix: '5678',
    missingCount: 4,
    onConfirm: (phone: string) => numbers.push(phone),
  })
  await nextTick()
  await nextTick()
  for (const text of typed) {
    // Looked up anew at each use, because the popup may move the focus while digits are entered.
    const focused = () => document.activeElement as HTMLInputElement
    if (/^\d[:>]$/.test(text)) {
      const box = root.querySelectorAll('input')[parseInt(text) - 1]
      // A tap differs from arriving by arrow keys in this event alone, and both ways must let the
      // digit be replaced.
      if (text.endsWith(':')) box.dispatchEvent(new Event('pointerdown'))
      box.focus()
      continue
    }
    if (text === '⌫') focused().dispatchEvent(new KeyboardEvent('keydown', { key: 'Backspace' }))
    const box = focused()
    // Text is appended to what the box holds, so a string of several characters arrives in one
    // input event, as a paste does.
    box.value = text === '⌫' ? '' : box.value + text
    box.dispatchEvent(new Event('input'))
    await nextTick()
  }
  await tap('确定')
  backend.end()
  return [numbers, backend.toasts]
}

// Spread strings are typed one character at a time, unspread ones are pasted. For example 9, 7, ⌫,
// 8, 9, 9 leaves 9899, which gives 13898995678. A pasted number that does not fit 138…5678
// confirms nothing and brings two toasts.
it.each<[string, string[], string[], string[]]>([
  ['the hidden digits', [...'9999'], ['13899995678'], []],
  ['the hidden digits, pasted', ['9999'], ['13899995678'], []],
  ['the whole number, pasted', ['+86 138 9999 5678'], ['13899995678'], []],
  ['the whole number, typed', [...'13899995678'], ['13899995678'], []],
  ['the whole number, pasted over others', ['1111', '13899995678'], ['13899995678'], []],
  ['the whole number, typed with a slip', [...'138997⌫995678'], ['13899995678'], []],
  ['a last digit that is corrected', [...'9997⌫8'], ['13899985678'], []],
  ['a digit that is corrected on the way', [...'97⌫899'], ['13898995678'], []],
  ['no blank for a digit', [...' 97⌫ 899'], ['13898995678'], []],
  ['a digit that is tapped and typed anew', [...'9799', '2:', '8'], ['13898995678'], []],
  ["a digit reached by the keyboard's own arrows", [...'9799', '2>', '8'], ['13898995678'], []],
  ['a digit that is tapped, deleted and typed anew', [...'9799', '2:', '⌫', '8'], ['13898995678'], []],
  ["somebody else's number, pasted", ['13999995678'], [], ['只需补全隐藏的4位', '请补全手机号']],
])('takes %s', async (_, typed, numbers, toasts) => {
  expect(await complete(typed)).toEqual([numbers, toasts])
})

it.each([
  ['00886', '0912345678', '912345678'],
  ['00886', '+886 912 345 678', '912345678'],
  ['00852', '00852 6612 3456', '66123456'],
  ['00852', '+853 6612 3456', undefined],
  ['0086', '+86 138-9999-5678', '13899995678'],
])('takes a whole number of area %s as people write it: %s', async (areaCode, written, number) => {
  // The same number goes in twice: pasted whole, then character by character.
  for (const parts of [[written], [...written]]) {
    const onConfirm = vi.fn()
    const props = { forceModify: true, phoneReg: areaOf(areaCode)!.regex, onConfirm }
    const { root, tap } = mount(CompletePhoneNumberPopup, props)
    await nextTick()
    const field = root.querySelector('input')!
    // The field's value is read again for each part, since the popup may have rewritten it after
    // the last one.
    for (const part of parts) await typeInto(field, field.value + part)
    await tap('确定')
    // No number expected, as for +853 under area 00852, means that onConfirm must not be called at
    // all.
    expect(onConfirm.mock.calls).toEqual(number ? [[number]] : [])
  }
})
