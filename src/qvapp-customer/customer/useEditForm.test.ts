/*
 * Takes `useEditForm` through loading, typing, choosing a merge target and saving, against a fake
 * server. What counts is mostly the body of the update request, found in the request log by the
 * end of its path. The result of `save` tells the outcome as well: 1 after an ordinary save, 2
 * after a merge.
 */
import { afterEach, expect, it } from 'vitest'
import { useBackend } from '@/qv-base/testing/backend'
import { getFieldValue } from '@/utils/portraitFields'
import { useEditForm } from './useEditForm'

/**
 * The start of the paths that the fake answers are keyed by.
 */
const customer = '/customer/customer'
let backend: ReturnType<typeof useBackend>
afterEach(() => backend.end())

it('merges into a customer whose record has no id of its own and null for its lists', async () => {
  backend = useBackend({
    [`GET ${customer}/detail/info/phone`]: {
      data: { cusPhone: '13812346620', internationalAreaCode: '0086' },
    },
    [`GET ${customer}/detail/1`]: { data: { cusName: '林先生', tagClassList: [{ name: '', tags: null }] } },
    [`GET ${customer}/detail/2`]: { data: { cusName: '周女士', tagClassList: null } },
    'GET /customer/field/cfg/scene': { data: [] },
    'GET /customer/field/cfg/get-intent-levels': { data: [] },
  })
  const form = useEditForm()
  // Neither record names its id, so the ids in the update can come just from this call and from
  // `chooseMergeTarget`.
  await form.customer.load('1')
  expect(await form.chooseMergeTarget('2')).toBe(true)
  expect(await form.save()).toBe(2)
  const update = backend.requests.find(({ path }) => path.endsWith('/phone/update/v2'))
  // The target survives under `vorId`, with its own name; the customer that was open is the one to
  // delete.
  expect(update?.data).toMatchObject({ vorId: '2', delVorId: '1', cusName: '周女士' })
})

// A masked entry gives way to the target's whole number if the server has one, and otherwise stays
// as entered. A whole entry wins over the target's masked number.
it.each([
  ['138****6620', '13812346620', '13812346620'],
  ['138****6620', null, '138****6620'],
  ['13812346620', '138****6620', '13812346620'],
])('merges %s into a customer with %s, who keeps %s', async (entered, cusPhone, kept) => {
  backend = useBackend({
    // The open customer has another number than any entered one, so each case counts as a changed
    // number.
    [`GET ${customer}/detail/info/phone`]: ({ data }) => ({
      data: { cusPhone: data.vorId === '2' ? cusPhone : '13900000000' },
    }),
    [`GET ${customer}/detail/1`]: { data: { cusName: '林先生' } },
    [`GET ${customer}/detail/2`]: { data: { cusName: '周女士', cusPhone: '138****6620' } },
    'GET /customer/field/cfg/scene': { data: [] },
  })
  const form = useEditForm()
  await form.customer.load('1')
  // Must come before the target is chosen, because the choice holds for the number entered at that
  // moment.
  form.phoneEntry.set(entered)
  await form.chooseMergeTarget('2')
  expect(await form.save()).toBe(2)
  const update = backend.requests.find(({ path }) => path.endsWith('/phone/update/v2'))
  expect(update?.data.newPhone).toBe(kept)
})

it('stores a whole number that is typed over a masked one', async () => {
  backend = useBackend({
    [`GET ${customer}/detail/info/phone`]: {
      data: { cusPhone: '139****7746', internationalAreaCode: '0086' },
    },
    [`GET ${customer}/detail/1`]: { data: { cusName: '林先生' } },
    'GET /customer/field/cfg/scene': { data: [] },
  })
  const form = useEditForm()
  await form.customer.load('1')
  // Clears the mask first; then each digit is added to what the field holds, as typing does.
  form.phoneEntry.set('')
  for (const digit of '13912342222') form.phoneEntry.type(form.phoneEntry.phone.value.value + digit)
  expect(form.validate()).toBeUndefined()
  expect(await form.save()).toBe(1)
  const update = backend.requests.find(({ path }) => path.endsWith('/phone/update/v2'))
  // The new number goes out without any asterisk left from the masked one.
  expect(update?.data).toMatchObject({ newPhone: '13912342222', internationalAreaCode: '0086' })
})

// The target is made valid in the first case alone: a valid customer goes into an invalid one. If
// both are invalid, or the target is valid already, no such request may be sent.
it.each([
  [1, 0, [{ vorId: '2', valid: true }]],
  [0, 0, []],
  [1, 1, []],
])('merges a customer (valid: %s) into one (valid: %s) who stays in sight', async (own, others, sent) => {
  backend = useBackend({
    [`GET ${customer}/detail/info/phone`]: { data: { cusPhone: '13812346620' } },
    [`GET ${customer}/detail/1`]: { data: { cusName: '林先生', valid: own } },
    [`GET ${customer}/detail/2`]: { data: { cusName: '周女士', valid: others } },
    'GET /customer/field/cfg/scene': { data: [] },
  })
  const form = useEditForm()
  await form.customer.load('1')
  await form.chooseMergeTarget('2')
  expect(await form.save()).toBe(2)
  // The update's path ends differently, so this keeps just the changes of validity.
  const changes = backend.requests.filter(({ path }) => path.endsWith('/valid'))
  expect(changes.map(({ data }) => data)).toEqual(sent)
})

// A stored area is brought to the form with leading zeros, 852 to 00852, while 001 stays as it is.
// Without a stored area, the one worked out from the number is sent.
it.each([
  ['71234567', '852', '00852'],
  ['5551234567', '001', '001'],
  ['91234567', null, '00852'],
])('sends the untouched number %s with its own area %s', async (cusPhone, internationalAreaCode, sent) => {
  backend = useBackend({
    [`GET ${customer}/detail/info/phone`]: { data: { cusPhone, internationalAreaCode } },
    [`GET ${customer}/detail/1`]: { data: { cusName: '林先生' } },
    'GET /customer/field/cfg/scene': { data: [] },
    'GET /customer/field/cfg/get-intent-levels': { data: [] },
  })
  const form = useEditForm()
  await form.customer.load('1')
  expect(await form.save()).toBe(1)
  const update = backend.requests.find(({ path }) => path.endsWith('/phone/update/v2'))
  expect(update?.data).toMatchObject({ newPhone: cusPhone, internationalAreaCode: sent })
})

// Code 0 is no answer and brings the message; code 2 is shown as 女. A tag saying 未知 is an answer,
// even beside code 0.
it.each([
  [{ gender: 0 }, '请选择客户性别', ''],
  [{ gender: 2 }, undefined, '女'],
  [{ gender: 0, tagClassList: [{ tags: [{ tagName: '客户性别', tagValue: '未知' }] }] }, undefined, '未知'],
])(
  'asks for the gender of the customer, not of a child, unless it is known: %j',
  async (record, message, value) => {
    const options = ['男', '女', '未知'].map((name, id) => ({ id, name, value: name }))
    backend = useBackend({
      [`GET ${customer}/detail/info/phone`]: { data: { cusPhone: '13812346620' } },
      [`GET ${customer}/detail/1`]: { data: { cusName: '林先生', ...record } },
      'GET /customer/field/cfg/scene': {
        data: ['子女性别', '客户性别'].map(fieldName => ({ fieldName, fieldFormat: 1, selectors: options })),
      },
    })
    const form = useEditForm()
    await form.customer.load('1')
    // The child's gender stays empty and doesn't hold up the form.
    expect(form.fields.value.map(getFieldValue)).toEqual(['', value])
    expect(form.validate()?.message).toBe(message)
  },
)

it('counts a merge as done when only its answer was lost', async () => {
  const gone = { code: '400', msg: '客户不存在或已被删除' }
  backend = useBackend({
    [`GET ${customer}/detail/info/phone`]: { data: { cusPhone: '13812346620' } },
    [`GET ${customer}/detail/1`]: { data: { cusName: '林先生' } },
    [`GET ${customer}/detail/2`]: { data: { cusName: '周女士' } },
    'GET /customer/field/cfg/scene': { data: [] },
    [`POST ${customer}/phone/update/v2`]() {
      // The server has made the merge: from now on it refuses both the lookup of customer 1 and a
      // repeated merge. The error returned below stands for the lost answer.
      backend.answers[`GET ${customer}/detail/1`] = backend.answers[`POST ${customer}/phone/update/v2`] = gone
      return new Error('request:fail')
    },
  })
  const form = useEditForm()
  await form.customer.load('1')
  await form.chooseMergeTarget('2')
  // The refused lookup is what turns the lost answer into a success.
  expect(await form.save()).toBe(2)
})
