import { expect, it, vi } from 'vitest'
import { h } from 'vue'
import { isMasked } from '@/platform/masked'
import { mount, typeInto } from '@/qv-base/testing/mount'
import CustomFrom from '../components/customFromItem/CustomFrom.vue'
import { answerWith, failsWith } from '../testing/answerWith'
import { useCustomerEntry } from './useCustomerEntry'

it.each<[string, () => unknown, string, string?]>([
  ['edits the customer that it has added', () => null, '周宁', '9'],
  ['sends them again when the number belongs to somebody else', () => null, '林晓', undefined],
  ['overwrites no older customer whom the form could not look up', failsWith('-88'), '周宁', undefined],
])('after a lost answer %s', async (_, firstLookUp, name, oppId) => {
  const data = [
    { fieldFormat: 1, colName: 'name', fieldValue: '周宁' },
    { fieldFormat: 30, colName: 'phone', fieldValue: '13900000001,13900000002', enableEdit: true },
  ]
  const sent = answerWith({
    '/get-cus-detail': { form: [{ data }] },
    '/save-cus': vi.fn().mockImplementationOnce(failsWith('-88')).mockReturnValue({ oppId: '9' }),
    'query/13800000001': vi
      .fn()
      .mockImplementationOnce(firstLookUp)
      .mockReturnValue({ oppId: '9', cusId: '8', name }),
  })
  let entry!: ReturnType<typeof useCustomerEntry>
  const { root } = mount({
    setup() {
      entry = useCustomerEntry()
      return () => h(CustomFrom, { customFrom: entry.groups })
    },
  })
  entry.readQuery({ type: 'add' })
  await entry.load()
  await vi.waitFor(() => typeInto(root.querySelector('[inputmode=tel]'), '13800000001'))
  await expect.poll(isMasked).toBe(false)
  expect(await entry.save().catch(() => entry.save())).toBe('9')
  expect(sent('/save-cus').map(body => body.oppId)).toEqual([undefined, oppId])
})
