import { expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { answerWith, failsWith } from '../testing/answerWith'
import { useCustomerEntry } from './useCustomerEntry'

it.each([
  ['edits the customer that it has added', '周宁', '9'],
  ['sends them again when the number belongs to somebody else', '林晓', undefined],
])('after a lost answer %s', async (_, name, oppId) => {
  const data = [
    { colName: 'name', fieldValue: '周宁' },
    { colName: 'phone', fieldValue: '13800000001,13900000002' },
  ]
  const sent = answerWith({
    '/get-cus-detail': { form: [{ data }] },
    '/save-cus': vi.fn().mockImplementationOnce(failsWith('-88')).mockReturnValue({ oppId: '9' }),
    'query/13800000001': { oppId: '9', cusId: '8', name },
  })
  const entry = effectScope().run(() => useCustomerEntry())!
  entry.readQuery({ type: 'add' })
  await entry.load()
  await entry.save().catch(() => {})
  expect(await entry.save()).toBe('9')
  expect(sent('/save-cus').map(body => body.oppId)).toEqual([undefined, oppId])
})
