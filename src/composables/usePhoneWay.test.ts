/*
 * Drives the phone form's state through `usePhoneWay`, with the config request answered by a
 * backend that is set up and ended around each test. A form opens with a number or empty, is typed
 * into or switched, and its area code, way and value are compared as one string.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { usePhoneWay } from './usePhoneWay'

let backend: ReturnType<typeof useBackend>
beforeEach(() => {
  backend = useBackend({ 'GET /ai-voice/sysConfig': { data: { phoneMaskRuleList: [10, 20, 30] } } })
})
afterEach(() => backend.end())

/** The form as it opens with a number that is on file. */
async function openWith(stored: string, areaCode: string, way: string) {
  const entry = usePhoneWay()
  await entry.initPhoneConfig()
  entry.chooseArea(areaCode)
  // Marks the way as preset, which a plain `chooseWay` call does not; `fetch: false` keeps it from
  // requesting a virtual number while the field is empty.
  entry.applyWayConfigByLabel(way, { clear: false, fetch: false })
  entry.set(stored)
  return entry
}
const shown = ({ phone: { value } }: ReturnType<typeof usePhoneWay>) =>
  [value.area.showCode, value.way?.label, value.value].join(' ')

it.each([
  ['139****7746', '0086', '前三后四', '13912342222', '+86 全号 13912342222'],
  ['139****7746', '0086', '前三后四', '1392222', '+86 前三后四 139****2222'],
  ['139****7746', '0086', '前三后四', '+852 9123 4567', '+852 全号 91234567'],
  ['****7746', '00886', '后四位', '0912345678', '+886 全号 912345678'],
  ['V8A01', '0086', '虚拟号手动', '13912342222', '+86 全号 13912342222'],
  ['V8A01', '0086', '虚拟号手动', 'V8A02', '+86 虚拟号手动 V8A02'],
  // A foreign number may only have been taken for a virtual one.
  ['81234567', '0086', '虚拟号手动', '81234568', '+86 虚拟号手动 81234568'],
])('%s of %s (%s) typed over with %s is %s', async (stored, areaCode, way, typed, result) => {
  const entry = await openWith(stored, areaCode, way)
  entry.set('')
  // Each step passes the whole text so far, built on what the previous step left in the state.
  for (const character of typed) entry.type(entry.phone.value.value + character)
  expect(shown(entry)).toBe(result)
  const pasted = await openWith(stored, areaCode, way)
  pasted.type(typed)
  expect(shown(pasted)).toBe(result)
})

it('keeps the stars where the user has chosen them, or the project wants them', async () => {
  const entry = await openWith('139****7746', '0086', '前三后四')
  entry.chooseWay(entry.phone.value.ways.find(({ label }) => label === '前三后五'))
  entry.type('13912342222')
  expect(shown(entry)).toBe('+86 前三后五 139***42222')

  // Set before the form opens, because `initPhoneConfig` reads the rules only once.
  backend.answers['GET /ai-voice/sysConfig'] = { data: { phoneMaskRuleList: [20] } }
  const masked = await openWith('139****7746', '0086', '前三后四')
  masked.type('13912342222')
  expect(shown(masked)).toBe('+86 前三后四 139****2222')
})

it('takes a number that was typed before its area was chosen', async () => {
  const entry = await openWith('', '0086', '全号')
  entry.type('0912345678')
  // Reads the number again for the new area, which drops the leading 0.
  entry.chooseArea('00886')
  expect(shown(entry)).toBe('+886 全号 912345678')
})

it('has the number and its area again after a tap on 虚拟号手动', async () => {
  const entry = await openWith('', '00852', '全号')
  const tap = (wanted: string) =>
    entry.chooseWay(entry.phone.value.ways.find(({ label }) => label === wanted))
  entry.type('91234567')
  tap('虚拟号手动')
  // Nothing was stored for this area and way, so the value is empty and the joined string ends in
  // a space.
  expect(shown(entry)).toBe('+86 虚拟号手动 ')
  tap('全号')
  expect(shown(entry)).toBe('+852 全号 91234567')
})
