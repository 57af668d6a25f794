/*
 * Types phone numbers into the popup that the phone row opens and checks what reaches the shared
 * phone entry. Each test opens the popup by a tap and waits for its input, which is not there at
 * once. The cases cover stored masked numbers, area codes, the Enter key and settings that arrive
 * late.
 */
import { expect, it, onTestFinished } from 'vitest'
import { usePhoneWay } from '@/composables/usePhoneWay'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, typeInto } from '@/qv-base/testing/mount'
import PhoneRows from './PhoneRows.vue'

// Over 139****7746, seven digits are read as the visible ones: 1392222 gives 139****2222. Eleven
// that begin with 139 and 7746 fill the stars with the rest, 1234. Other eleven digits replace the
// number whole. A +852 switches the area, while the +65 number is not entered at all.
it.each([
  ['139****7746', '13912342222', '+86 13912342222'],
  ['139****7746', '1392222', '+86 139****2222'],
  ['139****7746', '13977461234', '+86 13912347746'],
  ['', '+852 9123 4567', '+852 91234567'],
  ['', '+65 9123 4567', '+86 '],
])('over "%s", %s is entered as %s', async (stored, typed, result) => {
  const entry = usePhoneWay()
  // The way must fit the stars before the stored number is set: three digits in front, four
  // behind.
  if (stored) entry.applyWayConfigByLabel('前三后四', { clear: false })
  entry.set(stored)
  const { tap } = mount(PhoneRows, { entry })
  await tap('手机号')
  await expect.poll(() => document.querySelector('[aria-label=输入手机号]')).toBeTruthy()
  await typeInto(document.querySelector('[aria-label=输入手机号]'), typed)
  await tap('确定', -1)
  const { area, value } = entry.phone.value
  expect(`${area.showCode} ${value}`).toBe(result)
})

it('is done with a number after Enter, which must not press the row that opened it', async () => {
  const entry = usePhoneWay()
  const { tap } = mount(PhoneRows, { entry })
  await tap('手机号')
  await expect.poll(() => document.querySelector('[aria-label=输入手机号]')).toBeTruthy()
  const input = document.querySelector<HTMLInputElement>('[aria-label=输入手机号]')!
  await typeInto(input, '13912342222')
  const enter = new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true })
  input.dispatchEvent(enter)
  // Enter alone takes the number over, without a tap on 确定.
  expect([entry.phone.value.value, enter.defaultPrevented]).toEqual(['13912342222', true])
})

it('follows the rules of a project that arrive while a number is typed', async () => {
  const backend = useBackend({ 'GET /ai-voice/sysConfig': { data: { phoneMaskRuleList: [20] } } })
  onTestFinished(backend.end)
  const entry = usePhoneWay()
  const { tap } = mount(PhoneRows, { entry })
  await tap('手机号')
  await expect.poll(() => document.querySelector('[aria-label=输入手机号]')).toBeTruthy()
  await typeInto(document.querySelector('[aria-label=输入手机号]'), '13912342222')
  // The rules arrive with eleven digits already in the input, so they have to be applied on
  // confirming: 13912342222 becomes 139****2222 by the first of the two ways.
  await entry.initPhoneConfig()
  await tap('确定', -1)
  const { value, ways } = entry.phone.value
  expect([value, ways.map(({ label }) => label)]).toEqual(['139****2222', ['前三后四', '前三后五']])
})
