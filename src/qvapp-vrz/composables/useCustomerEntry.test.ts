/*
 * Tests the customer form together with its phone field, through real input in a mounted page. One
 * half checks how typed numbers are normalised, and when a stored number is accepted or refused.
 * The other half lets the answer to a save get lost and checks whether the second save edits the
 * customer found under the number or sends a new one. Requests are served by `answerWith`, so each
 * case decides what a lookup finds.
 */
import { expect, it, vi } from 'vitest'
import { h, nextTick } from 'vue'
import { isMasked } from '@/platform/masked'
import { mount, typeInto } from '@/qv-base/testing/mount'
import CustomFrom from '../components/customFromItem/CustomFrom.vue'
import { answerWith, failsWith } from '../testing/answerWith'
import { useCustomerEntry } from './useCustomerEntry'

/** The entry's page, with a form of these fields. */
async function open(data: object[], type: 'add' | 'edit') {
  answerWith({ '/get-cus-detail': { form: [{ data }] } })
  let entry!: ReturnType<typeof useCustomerEntry>
  const { root, tap } = mount({
    setup() {
      entry = useCustomerEntry()
      return () => h(CustomFrom, { customFrom: entry.groups, isHaveManyPhone: true })
    },
  })
  // The type has to be known before the form loads, and the extra tick lets the loaded fields
  // reach the DOM.
  entry.readQuery({ type })
  await entry.load()
  await nextTick()
  // Looks the inputs up at each call, since drawing the form again may replace them.
  const phones = () => [...root.querySelectorAll<HTMLInputElement>('[inputmode=tel]')]
  return { entry, phones, tap }
}
const phoneField = (fieldValue: string) => ({
  fieldFormat: 30,
  colName: 'phone',
  fieldValue,
  enableEdit: true,
})

// Columns are the chosen area, the typed text and the stored value. With +886, "0912345678" loses
// its leading 0 and gets 00886 in front. A code that is already typed is not doubled, and one
// typed with 00 or + outranks the chosen area. Mainland numbers are stored without a code.
it.each([
  ['+886', '0912345678', '00886912345678'],
  ['+852', '85291234567', '0085291234567'],
  ['+86', '0085291234567', '0085291234567'],
  ['+86', '+886 912 345 678', '00886912345678'],
  ['+86', '8613900000003', '13900000003'],
])('takes a number as people write it: %s, %s', async (area, typed, stored) => {
  // Pasting and typing have to end in the same value. Typing adds each digit to what the input
  // shows at that moment, because the form may rewrite it on the way.
  for (const isPasted of [true, false]) {
    const { entry, phones, tap } = await open([phoneField('')], 'add')
    await tap('区号：+86')
    await tap({ '+86': '中国大陆', '+852': '中国香港', '+886': '中国台湾' }[area]!)
    if (isPasted) await typeInto(phones()[0], typed)
    else for (const digit of typed) await typeInto(phones()[0], phones()[0].value + digit)
    await nextTick()
    expect([entry.groups[0].data![0].fieldValue, entry.check()]).toEqual([stored, undefined])
  }
})

// The area is +852 but the number begins with +65. The input has to keep all its digits, so that
// the user sees what was refused and no shortened number passes.
it('refuses a foreign number whole, and never a shorter one', async () => {
  const { entry, phones, tap } = await open([phoneField('')], 'add')
  await tap('区号：+86')
  await tap('中国香港')
  await typeInto(phones()[0], '+65 9123 4567')
  expect(entry.check()?.message).toBe('手机号格式不正确')
  expect(phones()[0].value).toBe('+6591234567')
})

// Stored numbers that would fail as new input must not block an edit of other fields. The check
// applies once the number is changed, as the seven digits typed here show.
it.each(['20000001766724518', 'V8A01', '006581234567', '00852****6620', '13900000001,20000001766724518'])(
  'saves a customer whose number %s nobody has touched',
  async stored => {
    const { entry, phones } = await open([phoneField(stored)], 'edit')
    expect(entry.check()).toBeUndefined()
    await typeInto(phones()[0], '1391234')
    expect(entry.check()?.message).toBe('手机号格式不正确')
  },
)

/**
 * `lost` is a lookup that fails, and `nobody` one that succeeds and finds no customer. The form
 * must not treat the two alike.
 */
const lost = failsWith('-88')
const nobody = () => null
// Columns: the first lookup answers in order, the name of the customer found after them, the
// `oppId` expected in the second save, and a number typed between the saves. The id is expected
// only where the first lookup found nobody and the name and number still match. After a failed
// first lookup, the customer found may be an older one.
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
  // The queued answers are used up first, and then the default finds the customer. For `nobody,
  // lost` the third lookup is the first to find anyone.
  const findOwner = vi.fn().mockReturnValue({ oppId: '9', cusId: '8', name })
  for (const answer of lookUps) findOwner.mockImplementationOnce(answer)
  // The first save fails and later ones succeed, so the case always comes to a second save.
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
    // Waits until the page takes input again, so that the next step does not run into a lookup.
    await expect.poll(isMasked).toBe(false)
  }
  await typePhone('13800000001')
  // Saves again after the failure, as a user would, and in the last row changes the number first.
  const saved = entry.save().catch(async () => {
    if (typedSince) await typePhone(typedSince)
    return entry.save()
  })
  expect(await saved).toBe('9')
  // The first save never carries an id. The second has "9" if it edits the customer found, and
  // undefined if it sends a new one.
  expect(sent('/save-cus').map(body => body.oppId)).toEqual([undefined, oppId])
})
