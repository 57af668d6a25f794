/*
 * Checks the search for customers with the same phone number, from the typed number to the
 * dialog's list, and then the component that shows the matches. `open` joins a real phone entry to
 * `usePhoneDuplicates`, and a fake backend records the requests, so tests can tell a remembered
 * answer from a new one. The component tests mount `DuplicateCustomers` alone through `render`.
 */
import { createApp } from 'vue'
import { afterEach, beforeEach, expect, it, onTestFinished } from 'vitest'
import type { PhoneMatch } from '@/api/customerApi'
import { usePhoneWay } from '@/composables/usePhoneWay'
import { useBackend } from '@/qv-base/testing/backend'
import DuplicateCustomers from './components/DuplicateCustomers.vue'
import { usePhoneDuplicates } from './usePhoneDuplicates'

const check = 'GET /customer/customer/phone/check'
let backend: ReturnType<typeof useBackend>
// Two matches by default: a form whose own id is '7' must drop the first and show only '8'.
beforeEach(() => (backend = useBackend({ [check]: { data: [{ vorId: '7' }, { vorId: '8' }] } })))
afterEach(() => backend.end())

function open(ownId = '', checksEveryWay = false) {
  const entry = usePhoneWay()
  entry.type('13812346620')
  return { entry, ...usePhoneDuplicates(entry, { ownId: () => ownId, checksEveryWay }) }
}

it('asks once for a number, also when the save comes in the middle', async () => {
  const form = open('7')
  // The second call is forced, yet it finds a check of the same key running and joins it, so both
  // share one request.
  const answers = await Promise.all([
    form.checkDuplicateCustomerByPhone(),
    form.checkDuplicateCustomerByPhone(true),
  ])
  expect(answers).toEqual([true, true])
  form.duplicateCustomerDialog.visible = false
  // The key is remembered by now, so the closed dialog opens again from the stored list.
  expect(await form.checkDuplicateCustomerByPhone()).toBe(true)
  expect(form.duplicateCustomerDialog).toEqual({ visible: true, list: [{ vorId: '8' }] })
  expect(backend.requests).toHaveLength(1)
  // Force passes over the remembered key, and no check is running to join, hence the second
  // request.
  await form.checkDuplicateCustomerByPhone(true)
  expect(backend.requests).toHaveLength(2)
})

it('a failed check answers nothing, speaks only when forced, and is asked again', async () => {
  const form = open()
  backend.answers[check] = { code: '500', msg: '忙' }
  // Undefined means that there is no answer; false would claim that nobody has the number.
  expect(await form.checkDuplicateCustomerByPhone()).toBeUndefined()
  expect(backend.toasts).toEqual([])
  expect(await form.checkDuplicateCustomerByPhone(true)).toBeUndefined()
  expect(backend.toasts).toEqual(['忙'])
  backend.answers[check] = { data: [] }
  // The failures never reached `take`, so no key was remembered and even an unforced call asks
  // again. The empty list then gives false.
  expect(await form.checkDuplicateCustomerByPhone()).toBe(false)
})

it('hidden digits and unfinished numbers are not asked for', async () => {
  const form = open()
  form.entry.type('138')
  // This number is shown in full, so it is `validatePhoneValue` that stops it, even when forced.
  expect(await form.checkDuplicateCustomerByPhone(true)).toBe(false)
  form.entry.applyWayConfigByLabel('前三后四')
  form.entry.type('1386620')
  // Seven digits fit this way of entry, but without `checksEveryWay` a number that is not full
  // ends before validation.
  expect(await form.checkDuplicateCustomerByPhone(true)).toBe(false)
  expect(backend.requests).toEqual([])
})

it('a number is there again after a tap on the wrong way', () => {
  const { entry } = open()
  entry.applyWayConfigByLabel('前三后五')
  expect(entry.phone.value.value).toBe('')
  entry.applyWayConfigByLabel('全号')
  expect(entry.phone.value.value).toBe('13812346620')
})

it('checks a masked number too where every way is checked, and knows its own id as a number', async () => {
  // The ids are numbers here while the form's own id is the string '7', so leaving out the own
  // customer depends on `sameId` matching across types.
  backend.answers[check] = { data: [{ vorId: 7 }, { vorId: 8 }] }
  const form = open('7', true)
  form.entry.applyWayConfigByLabel('前三后四')
  form.entry.type('1386620')
  expect(await form.checkDuplicateCustomerByPhone(true)).toBe(true)
  // The seven typed digits 1386620 go out as the first three, the mask and the last four.
  expect(backend.requests[0].data.phone).toBe('138****6620')
  expect(form.duplicateCustomerDialog.list).toEqual([{ vorId: 8 }])
})

function render(list: PhoneMatch[], selected?: string) {
  const root = document.createElement('div')
  const app = createApp(DuplicateCustomers, { list, selected })
  app.mount(root)
  // These apps are not known to `afterEach`, so each one registers its own unmounting.
  onTestFinished(() => app.unmount())
  return root
}

it('tells customers of one name, number and owner apart by their level and last visit', async () => {
  backend.answers['GET /customer/customer/list-item'] = ({ data: { id } }) => ({
    data: id === '7' ? { intentLevel: 'A', visitTime: '2024-05-01 10:20:00' } : { intentLevel: 'C' },
  })
  // The ids become '7', '8' and '9'. Only the first two share a name, so '9' is not asked for;
  // otherwise its line would read 意向C.
  const root = render(['林晓', '林晓', '方圆'].map((cusName, at) => ({ vorId: String(at + 7), cusName })))
  const texts = () => [...root.querySelectorAll('li small:last-of-type')].map(one => one.textContent)
  await expect.poll(texts).toEqual(['意向A · 最近来访 2024/05/01 10:20', '意向C', ''])
  expect(backend.requests).toHaveLength(2)
})

it('names an invalid customer before anybody is merged into them', async () => {
  backend.answers['GET /customer/customer/list-item'] = { data: { intentLevel: 'A', valid: 0 } }
  // One match alone has no namesake, yet its details are fetched because it is the selected one;
  // being invalid then takes the place of its level.
  const root = render([{ vorId: '7', cusName: '林晓' }], '7')
  await expect.poll(() => root.querySelector('li small:last-of-type')?.textContent).toBe('无效客户')
})

it.each([
  ['opens', undefined, false],
  ['opens', true, false],
  ['keeps closed', false, true],
])('%s a match whose `mergeable` is %s', (_, mergeable, disabled) => {
  expect(render([{ vorId: '7', mergeable }]).querySelector('button')!.disabled).toBe(disabled)
})
