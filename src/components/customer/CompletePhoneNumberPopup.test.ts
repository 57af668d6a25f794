import { nextTick } from 'vue'
import { expect, it } from 'vitest'
import { mount } from '@/qv-base/testing/mount'
import { useBackend } from '@/qv-base/testing/backend'
import CompletePhoneNumberPopup from './CompletePhoneNumberPopup.vue'

/** Types each text into the box that has the focus, as a keyboard does. */
async function complete(typed: string[]) {
  const backend = useBackend({})
  const numbers: string[] = []
  const { tap } = mount(CompletePhoneNumberPopup, {
    prefix: '138',
    suffix: '5678',
    missingCount: 4,
    onConfirm: (phone: string) => numbers.push(phone),
  })
  await nextTick()
  await nextTick()
  for (const text of typed) {
    const box = document.activeElement as HTMLInputElement
    box.value += text
    box.dispatchEvent(new Event('input'))
    await nextTick()
  }
  await tap('确定')
  backend.end()
  return [numbers, backend.toasts]
}

it.each<[string, string[], string[], string[]]>([
  ['the hidden digits', [...'9999'], ['13899995678'], []],
  ['the hidden digits, pasted', ['9999'], ['13899995678'], []],
  ['the whole number, pasted', ['+86 138 9999 5678'], ['13899995678'], []],
  ['the whole number, typed', [...'13899995678'], ['13899995678'], []],
  ["somebody else's number, pasted", ['13999995678'], [], ['只需补全隐藏的4位', '请补全手机号']],
])('takes %s', async (_, typed, numbers, toasts) => {
  expect(await complete(typed)).toEqual([numbers, toasts])
})
