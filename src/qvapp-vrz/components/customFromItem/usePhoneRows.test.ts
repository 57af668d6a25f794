/*
 * Drives the phone rows mostly without a component: numbers are typed through the composable while
 * stubbed answers stand in for the customer lookup. The tests cover when a lookup is sent, how
 * typed text becomes a stored number with its area code, and which edits are refused. The caret
 * test mounts the real field, since it needs an input.
 */
import { expect, it, vi } from 'vitest'
import { createApp, effectScope } from 'vue'
import { mount } from '@/qv-base/testing/mount'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import { saveAuthConfig } from '@/vorenza/qv-base/utils/storage'
import type { CustomField } from './fields'
import { formRulesKey, type FormVariant, formVariants } from './formVariants'
import PhoneField from './PhoneField.vue'
import { usePhoneRows } from './usePhoneRows'

/**
 * The app context lets inject find the variant's rules outside a component, and the scope collects
 * the watchers and computed values.
 */
function phoneRows(filedInfo: CustomField, variant: FormVariant = 'consultant') {
  const app = createApp({}).provide(formRulesKey, () => formVariants[variant])
  return app.runWithContext(() => effectScope().run(() => usePhoneRows({ filedInfo }))!)
}

it('takes an existing customer from the pool for the consultant, not for the account', async () => {
  // The two ids differ on purpose: the assignment must carry saleUserId 79, not the account's 61.
  saveAuthConfig({ user: { userId: '61', saleUserId: '79', userName: '林晓', currentEstateId: '1' } as any })
  const sent = answerWith({ 'query/13800000001': { oppId: '5', cusId: '6' } })
  const phones = phoneRows({ colName: 'phone', enableEdit: true })
  phones.type(phones.rows.value[0], '13800000001')
  await expect.poll(() => phones.found.value).toBeTruthy()
  await phones.robFound()
  expect(sent('com/v1/assign')).toMatchObject([
    { oppIds: ['5'], sales: [{ saleId: '79', saleName: '林晓' }] },
  ])
})

it('finds the customer also when the number was removed and typed again during the request', async () => {
  answerWith({ 'query/13800000001': { oppId: '5', cusId: '6' } })
  const phones = phoneRows({ colName: 'phone', enableEdit: true })
  // Reads the row anew on each call, because removing may have put another one in its place.
  const type = () => phones.type(phones.rows.value[0], '13800000001')
  type()
  // The number is removed while its first request is still open; the same number typed again must
  // still lead to the customer.
  phones.remove(phones.rows.value[0])
  type()
  await expect.poll(() => phones.found.value?.customer.oppId).toBe('5')
})

/** The check takes the keyboard away, so it must not run while the number may go on. */
it.each([
  ['8613955501236', '13955501236'],
  ['85361230000', '0085361230000'],
  ['886912345678', '00886912345678'],
  ['61230000', '0085261230000'],
  ['86139555', '0085286139555'],
])('looks up only the whole number: %s, typed for Hong Kong', (typed, number) => {
  const sent = answerWith({})
  const phones = phoneRows({ colName: 'phone', enableEdit: true })
  const [row] = phones.rows.value
  phones.setAreaCode(row, '00852')
  // Feeds one digit at a time on top of what the row holds by then, as the row may rewrite its
  // phone along the way.
  for (const digit of typed) phones.type(row, row.phone + digit)
  // 86139555 has the length of a Hong Kong number but may also begin a mainland one with its
  // country code, so leaving the input settles it.
  phones.leave(row)
  expect(phones.field.value.fieldValue).toBe(number)
  // One request for the whole number and one in total, so no shorter beginning was looked up on
  // the way.
  expect([sent(`query/${number}`).length, sent('').length]).toEqual([1, 1])
})

// A twelfth digit is refused and the old number stays, while a pasted number with a country code
// replaces both number and area code. Deletions and a tenth digit growing to an eleventh are
// accepted.
it.each([
  ['13812346620', '138912346620', '13812346620'],
  ['13812346620', '+86 139 1234 6620', '13912346620'],
  ['0085291234567', '+886 912 345 678', '00886912345678'],
  // The start of "86 139 5550 1236".
  ['0085286139555', '861395550', '00852861395550'],
  ['13812346620', '1381234620', '1381234620'],
  ['1381234662', '13891234662', '13891234662'],
  // The hidden digits may be typed before the stars go.
  ['138****6620', '1381****6620', '1381****6620'],
])('on a deal, %s edited to %s becomes %s', (fieldValue, typed, kept) => {
  const phones = phoneRows({ enableEdit: true, fieldValue })
  phones.type(phones.rows.value[0], typed)
  expect(phones.field.value.fieldValue).toBe(kept)
})

it('leaves the caret where a digit was refused', async () => {
  const { root } = mount(PhoneField, { filedInfo: { enableEdit: true, fieldValue: '13812346620' } })
  const input = root.querySelector('input')!
  input.value = '138912346620'
  // The state a browser leaves after a 9 is typed behind 138: the digit is in the text and the
  // caret stands after it. Once the 9 is refused, the caret belongs at 3, not at the end.
  input.setSelectionRange(4, 4)
  input.dispatchEvent(new Event('input'))
  await vi.waitFor(() => expect([input.value, input.selectionStart]).toEqual(['13812346620', 3]))
})

it.each([
  ['agent', '00852', '00886'],
  ['consultant', undefined, undefined],
] as const)('leaves the area code in the record of the %s form', (variant, first, chosen) => {
  const field: CustomField = { enableEdit: true, fieldValue: '13800000001,0085261230000' }
  const phones = phoneRows(field, variant)
  // In the agent form the record starts with the second number's 00852, not the first one's 86,
  // and then follows the code set last. The consultant's record stays without the property.
  expect(field.selectCode).toBe(first)
  phones.setAreaCode(phones.rows.value[0], '00886')
  expect(field.selectCode).toBe(chosen)
})
