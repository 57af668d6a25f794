/*
 * Mounts the whole order page against a faked backend and acts on it as a user would, by taps,
 * typing and leaving fields. These tests cover what only shows with the page in place: which of
 * two open pages takes a chosen customer, how the page opens from a customer's card, when leaving
 * must be confirmed and when a number is checked.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { hasInput } from '@/composables/forms'
import { events } from '@/platform/events'
import { hidePage } from '@/platform/pages/stack'
import { useBackend } from '@/qv-base/testing/backend'
import { mount, typeInto } from '@/qv-base/testing/mount'
import { visitorOrderSelectCustomer } from './customerRow'
import NewOrder from './next.page.vue'

it('keeps the order of an earlier visitor when a customer is chosen for the next one', async () => {
  const backend = useBackend({})
  onTestFinished(backend.end)
  const earlier = mount(NewOrder)
  // Both pages stay mounted and could hear the event, but only the visible one may take the
  // customer.
  hidePage(earlier.page)
  const next = mount(NewOrder)
  events.emit(visitorOrderSelectCustomer, { cusId: '21', cusName: '林晓', cusPhone: '13812346620' })
  await vi.waitFor(() => expect(next.root.textContent).toContain('已关联'))
  expect(earlier.root.textContent).toContain('选择已有客户')
})

it('opens with the customer from whose card the order is created', async () => {
  // The settings are held back to have the customer of the card meet a page that doesn't know its
  // phone rules yet.
  let answerSettings = () => {}
  const backend = useBackend({
    'GET /ai-voice/sysConfig': () => new Promise(resolve => (answerSettings = () => resolve({}))),
    'GET /customer/customer/detail/info/phone': { data: { cusId: '21', cusPhone: '13812346620' } },
    'GET /customer/customer/detail/12': { data: { cusName: '林晓' } },
  })
  onTestFinished(backend.end)
  const { root } = mount(NewOrder, {}, '?vorId=12')
  await vi.waitFor(() => expect(backend.isLoading()).toBe(true))
  // Answered only once the page is seen loading, so the customer must still be filled in after a
  // late answer.
  answerSettings()
  await vi.waitFor(() => expect(root.textContent).toContain('已关联'))
  expect([...root.querySelectorAll('input')].map(({ value }) => value)).toContain('林晓')
})

it('asks before leaving only while something entered would be lost', async () => {
  const backend = useBackend({})
  onTestFinished(backend.end)
  const { root, tap } = mount(NewOrder)
  const name = root.querySelector<HTMLInputElement>('input[aria-label=客户姓名]')!
  name.focus()
  await typeInto(name, '林')
  expect(hasInput()).toBe(true)
  // An emptied name leaves nothing to lose, though the field was touched.
  await typeInto(name, '')
  expect(hasInput()).toBe(false)
  // A tapped choice counts as input just like typed text.
  await tap('女')
  expect(hasInput()).toBe(true)
})

it('checks a number that is typed by hand once, not each time its field is left', async () => {
  const backend = useBackend({ 'GET /ai-voice/sysConfig': { data: { phoneMaskRuleList: [10, 30] } } })
  onTestFinished(backend.end)
  const { root, tap } = mount(NewOrder)
  await tap('虚拟号手动')
  const number = root.querySelector<HTMLInputElement>('input[aria-label=手机号]')!
  // Counts the phone checks sent so far, whatever their service prefix.
  const checked = () => backend.requests.filter(({ path }) => path.endsWith('/add-next')).length
  number.focus()
  await typeInto(number, 'V7788')
  number.blur()
  expect(checked()).toBe(1)
  // Leaving the field again with the same V7788 must not send a second check.
  number.focus()
  number.blur()
  expect(checked()).toBe(1)
})

it('checks a number that was typed for a picked customer against another area, too', async () => {
  const backend = useBackend({})
  onTestFinished(backend.end)
  const { tap, root } = mount(NewOrder)
  // The row has no number, so the one typed below belongs to a picked customer, whose number still
  // has to be checked for its format.
  events.emit(visitorOrderSelectCustomer, { cusId: '23', cusName: '周先生' })
  await vi.waitFor(() => expect(root.textContent).toContain('已关联'))
  await tap('手机号')
  await vi.waitFor(() => expect(root.querySelector('[aria-label=输入手机号]')).toBeTruthy())
  await typeInto(root.querySelector('[aria-label=输入手机号]'), '13955551234')
  await tap('确定', -1)
  await tap('地区')
  // Looked up anew on each call, since the list of areas appears only after the tap.
  const taiwan = () => [...root.querySelectorAll('li')].find(one => one.textContent.includes('中国台湾'))
  await vi.waitFor(() => expect(taiwan()).toBeTruthy())
  taiwan()!.click()
  await tap('确定', -1)
  await tap('创建')
  // 13955551234 is a mainland mobile number and does not fit the area chosen afterwards, so
  // creating stops at its format.
  await vi.waitFor(() => expect(backend.toasts).toEqual(['手机号格式错误']))
})
