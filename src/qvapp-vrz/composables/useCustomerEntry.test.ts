import { expect, it, vi } from 'vitest'
import { h } from 'vue'
import { isMasked } from '@/platform/masked'
import { mount, typeInto } from '@/qv-base/testing/mount'
import CustomFrom from '../components/customFromItem/CustomFrom.vue'
import { answerWith, failsWith } from '../testing/answerWith'
import { useCustomerEntry } from './useCustomerEntry'

const lost = failsWith('-88')
const nobody = () => null
it.each<[string, (() => unknown)[], string, string?, string?]>([
  ['edits the customer that it has added', [nobody], '周宁', '9'],
  ['edits the customer whom it finds only later', [nobody, lost], '周宁', '9'],
  ['sends them again when the number belongs to somebody else', [nobody], '林晓', undefined],
  ['overwrites no older customer whom the form could not look up', [lost], '周宁', undefined],
  ['overwrites no customer of a number typed since', [nobody, lost], '周宁', undefined, '13800000002'],
])('after a lost answer %s', async (_, lookUps, name, oppId, typedSince) => {
  const data = [
    { fieldFormat: 1, colName: 'name', fieldValue: '周宁' },
    { fieldFormat: 30, colName: 'phone', fieldValue: '13900000001,13900000002', enableEdit: true },
  ]
  const findOwner = vi.fn().mockReturnValue({ oppId: '9', cusId: '8', name })
  for (const answer of lookUps) findOwner.mockImplementationOnce(answer)
  const sent = answerWith({
    '/get-cus-detail': { form: [{ data }] },
    '/save-cus': vi.fn().mockImplementationOnce(failsWith('-88')).mockReturnValue({ oppId: '9' }),
    'query/13800000001': findOwner,
    'query/13800000002': findOwner,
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
  async function typePhone(phone: string) {
    await vi.waitFor(() => typeInto(root.querySelector('[inputmode=tel]'), phone))
    await expect.poll(isMasked).toBe(false)
  }
  await typePhone('13800000001')
  const saved = entry.save().catch(async () => {
    if (typedSince) await typePhone(typedSince)
    return entry.save()
  })
  expect(await saved).toBe('9')
  expect(sent('/save-cus').map(body => body.oppId)).toEqual([undefined, oppId])
})
