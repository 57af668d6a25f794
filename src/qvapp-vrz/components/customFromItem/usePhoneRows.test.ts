import { expect, it } from 'vitest'
import { createApp, effectScope } from 'vue'
import { answerWith } from '@/qvapp-vrz/testing/answerWith'
import { saveAuthConfig } from '@/vorenza/qv-base/utils/storage'
import type { CustomField } from './fields'
import { formRulesKey, type FormVariant, formVariants } from './formVariants'
import { usePhoneRows } from './usePhoneRows'

function phoneRows(filedInfo: CustomField, variant: FormVariant = 'consultant') {
  const app = createApp({}).provide(formRulesKey, () => formVariants[variant])
  return app.runWithContext(() => effectScope().run(() => usePhoneRows({ filedInfo }))!)
}

it('takes an existing customer from the pool for the consultant, not for the account', async () => {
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
  const type = () => phones.type(phones.rows.value[0], '13800000001')
  type()
  phones.remove(phones.rows.value[0])
  type()
  await expect.poll(() => phones.found.value?.customer.oppId).toBe('5')
})

it.each([
  ['agent', '00852', '00886'],
  ['consultant', undefined, undefined],
] as const)('leaves the area code in the record of the %s form', (variant, first, chosen) => {
  const field: CustomField = { enableEdit: true, fieldValue: '13800000001,0085261230000' }
  const phones = phoneRows(field, variant)
  expect(field.selectCode).toBe(first)
  phones.setAreaCode(phones.rows.value[0], '00886')
  expect(field.selectCode).toBe(chosen)
})
