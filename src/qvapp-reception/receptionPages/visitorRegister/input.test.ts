/*
 * Checks how the phone page turns pasted or typed text into an area code, the digits shown and the
 * number sent to the phone lookup. Numbers outside the mainland are sent with 00 and their area
 * code, mainland ones bare.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { standIn } from '@/platform/phone'
import { mount, typeInto } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import InputPhone from './input.page.vue'

// The columns are the pasted text, the area and digits then shown, and the number looked up. Where
// the last is undefined, as for the 13 digits of 1390000000123, the field is emptied and a toast
// appears instead.
it.each([
  ['+852 9123 4567', '+852', '91234567', '0085291234567'],
  ['+86 139-0000-0001', '+86', '13900000001', '13900000001'],
  ['886 912 345 678', '+886', '912345678', '00886912345678'],
  ['1390000000123', '+86', '', undefined],
])('takes a pasted %s as it is meant, or not at all', async (pasted, area, shown, checked) => {
  const showToast = vi.fn()
  onTestFinished(standIn('dialogs', { showToast }))
  onTestFinished(() => void vi.restoreAllMocks())
  const sent = answerWith({ '/v1/phone': { status: 1 } })
  const { root } = mount(InputPhone)
  const field = root.querySelector('input')!
  await typeInto(field, pasted)
  expect([root.querySelector('.area')?.textContent, field.value]).toEqual([area, shown])
  if (checked) await expect.poll(() => sent('/v1/phone')[0]?.phone).toBe(checked)
  else expect(showToast).toHaveBeenCalledWith('手机号格式不正确')
})

// A complete length alone doesn't decide: 84123456 is looked up at its eighth digit, but 85291234
// is not, as it may be the start of 852 91234567.
it.each([
  ['中国台湾 00886', '0912345678', '00886912345678'],
  ['中国香港 00852', '85291234567', '0085291234567'],
  ['中国香港 00852', '84123456', '0085284123456'],
  ['中国澳门 00853', '28345678', '0085328345678'],
  ['中国香港 00852', '8613955501236', '13955501236'],
  ['中国大陆 86', '0085291234567', '0085291234567'],
  ['中国大陆 86', '8613900000001', '13900000001'],
])('goes on only with the last digit: %s, %s', async (area, typed, checked) => {
  onTestFinished(() => void vi.restoreAllMocks())
  const sent = answerWith({ '/v1/phone': { status: 1 } })
  const { root, tap } = mount(InputPhone)
  await tap('区号：+86')
  await tap(area)
  const field = root.querySelector('input')!
  // Adds each digit to what the field holds at that moment, so that anything the page has
  // rewritten in it counts too.
  for (const digit of typed.slice(0, -1)) await typeInto(field, field.value + digit)
  expect(sent('/v1/phone')).toEqual([])
  await typeInto(field, field.value + typed.at(-1))
  await expect.poll(() => sent('/v1/phone')[0]?.phone).toBe(checked)
})

it('keeps the first digits of a search that look like an area code', async () => {
  const { root } = mount(InputPhone)
  const field = root.querySelector('input')!
  await typeInto(field, '00853')
  expect([root.querySelector('.area')?.textContent, field.value]).toEqual(['+86', '00853'])
})
