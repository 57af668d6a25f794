/*
 * Drives useCreateForm from the opening key to the created customer, against a simulated backend
 * and a dialog that records its titles. open() creates a form inside an effect scope, initialises
 * it with a key and fills in what a valid customer needs. Drafts go through the real storage, so
 * opening a second form within one test stands for a reload. The storage is cleared before each
 * test, and the scope is stopped after it.
 */
import { afterAll, afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, type EffectScope } from 'vue'
import { storage } from '@/platform/storage'
import { standIn } from '@/platform/phone'
import { useBackend } from '@/qv-base/testing/backend'
import { useCreateForm } from './useCreateForm'

const create = 'POST /customer/customer/create'
/**
 * The value is the index as text, so '0' is 学区 and '1' is 采光.
 */
const selectors = ['学区', '采光'].map((name, id) => ({ id, name, value: `${id}` }))
let backend: ReturnType<typeof useBackend>
let asked: string[]
let putBack: () => void
let page: EffectScope

beforeEach(() => {
  storage.clear()
  page = effectScope()
  asked = []
  // push returns the new length, which is at least 1, so the dialog is always confirmed and its
  // title is kept.
  const ask = async ({ title }: { title: string }) => asked.push(title) > 0
  backend = useBackend({
    'GET /ai-voice/sysConfig': { data: { phoneMaskRuleList: [20] } },
    'GET /customer/field/cfg/scene': {
      data: [
        { fieldName: '关注点', fieldCode: 'focus', fieldFormat: 2, selectors, supportOther: 1 },
        { fieldName: '停用', fieldFormat: 3, status: 0 },
      ],
    },
    'GET /customer/customer/phone/check': { data: [] },
    [create]: { data: { vorId: '7' } },
  })
  putBack = standIn('dialogs', { ask })
})
afterEach(() => {
  // Ends the watchers of all the forms that the test has opened.
  page.stop()
  putBack()
  backend.end()
})

// The last draft is still on its way into the storage.
afterAll(() => new Promise(done => setTimeout(done, 450)))

async function open(key = '') {
  const form = page.run(useCreateForm)!
  await form.init(key)
  form.form.consultantId = '9001'
  // Fills in the name only if neither the key nor a draft has brought one, so 林晓 in a result may
  // simply mean that the name was empty.
  form.form.cusName ||= '林晓'
  return form
}

it('sends what was entered, and keeps it when the server refuses', async () => {
  const form = await open('138****6620')
  expect(form.fields.value.map(({ fieldName }) => fieldName)).toEqual(['关注点'])
  // The choice 'other' stands for the typed text: '1' and 'other' are sent as 采光,安静.
  Object.assign(form.fields.value[0], { value: ['1', 'other'], showOtherInput: true, otherValue: '安静' })
  backend.answers[create] = { code: '400', msg: '系统繁忙' }
  // A refusal is no exception: send shows the server's message and returns nothing, so the same
  // form can be sent again.
  expect(await form.send()).toBeUndefined()
  expect([backend.toasts, backend.isLoading()]).toEqual([['系统繁忙'], false])
  backend.answers[create] = { data: { vorId: '7' } }
  expect(await form.send()).toBe('7')
  expect(backend.requests.at(-1)?.data).toMatchObject({
    cusName: '林晓',
    cusPhone: '138****6620',
    internationalAreaCode: '0086',
    consultantId: '9001',
    tags: [{ tagName: '关注点', tagValue: '采光,安静' }],
  })
})

it('a whole number that the project does not take blocks the form only until it is changed', async () => {
  const form = await open('13812346620')
  expect(form.routeKeyFullPhoneUnsupported.value).toBe(true)
  expect(asked).toEqual(['不支持录入全号'])
  expect(form.validateFields()?.row).toBe('phone')
  // The number is changed and phoneChanged is called separately, since typing alone does not clear
  // the mark.
  form.phoneEntry.type('1386620')
  form.phoneChanged()
  expect([form.routeKeyFullPhoneUnsupported.value, form.validateFields()]).toEqual([false, undefined])
})

// Digits and stars make a number. With letters, a key is a number only if it has a digit and the
// form of a virtual number, as V8806 has; Vivian lacks the digit, and AB 12 lacks the form. An
// empty name shows as 林晓 through open().
it.each([
  ['林晓 ', '林晓', ''],
  ['AB 12', 'AB 12', ''],
  ['139**12', '林晓', '139**12'],
  ['V8806', '林晓', 'V8806'],
  ['Vivian', 'Vivian', ''],
])('"%s" fills in a name or a number', async (key, name, number) => {
  const { form, phoneEntry } = await open(key)
  expect([form.cusName, phoneEntry.phone.value.value]).toEqual([name, number])
})

it('takes the number that was searched for after the user has begun with the name', async () => {
  const form = page.run(useCreateForm)!
  // Not awaited, so the name is entered while the form is still loading; the number field is still
  // empty when the key is applied.
  const ready = form.init('138****6620')
  form.form.cusName = '陈屿'
  await ready
  expect([form.form.cusName, form.phoneEntry.phone.value.value]).toEqual(['陈屿', '138****6620'])
})

it('counts nothing as entered that only the search has filled in', async () => {
  const { form, init, isDirty } = page.run(useCreateForm)!
  await init('138****6620')
  expect(isDirty.value).toBe(false)
  form.cusName = '林晓'
  expect(isDirty.value).toBe(true)
})

it('keeps the names of people whom the list has not loaded', async () => {
  const { form, takePeople } = await open()
  takePeople('owner', [{ userId: '7', userName: '许诺' }])
  takePeople('collaborators', [{ userId: '8', userName: '周宁' }])
  // The same person again, this time without a name, as from a list that has not loaded that page.
  takePeople('owner', [{ userId: '7', userName: '' }])
  takePeople('collaborators', [{ userId: '8', userName: '' }])
  expect([form.consultantName, form.collaborators]).toEqual(['许诺', [{ userId: '8', userName: '周宁' }]])
})

it('sends a helper who was made the owner by mistake, but never as both', async () => {
  const form = await open('138****6620')
  const [owner, helper] = ['7', '8'].map(userId => ({ userId, userName: userId }))
  form.takePeople('collaborators', [helper])
  // The helper is made the owner first, then somebody else. Each send fails on purpose, so the
  // form stays and can be sent again.
  for (const consultant of [helper, owner]) {
    form.takePeople('owner', [consultant])
    backend.answers[create] = { code: '500', msg: '忙' }
    await form.send()
  }
  // Sending also asks the server about duplicates, so those requests are left out here.
  const sent = backend.requests.filter(({ path }) => create.endsWith(path))
  expect(sent.map(({ data }) => [data.consultantId, data.collaboratorIds])).toEqual([
    ['8', []],
    ['7', ['8']],
  ])
})

it('opens in a project that has no profile fields', async () => {
  // A successful answer without data counts as an empty list, not as a failed load.
  backend.answers['GET /customer/field/cfg/scene'] = { data: null }
  const form = await open()
  expect([form.fieldsState.value, form.fields.value, form.intentOptions.value]).toEqual(['ready', [], []])
})

it('a number that somebody else has registered a moment ago shows that customer', async () => {
  const form = await open('138****6620')
  // The check before sending found nobody, and the answer to the creation itself names the
  // existing customer.
  backend.answers[create] = { data: { exists: true, vorId: '8', cusName: '陈屿' } }
  expect(await form.send()).toBeUndefined()
  expect(form.duplicateCustomerDialog).toMatchObject({ visible: true, list: [{ vorId: '8' }] })
})

it('what was entered is there again after a reload, until it is saved', async () => {
  const form = await open('138****6620')
  form.form.cusName = '陈屿'
  Object.assign(form.fields.value[0], { value: ['other'], showOtherInput: true })
  // The seven digits are the first three and the last four; the number is kept as 139****0000.
  form.phoneEntry.type('1390000')
  const stored = () => JSON.stringify(storage.get('_QV_CUSTOMER_CREATE_DRAFT'))
  // Drafts are written after a pause, so the test polls the storage until the number is there.
  await vi.waitFor(() => expect(stored()).toContain('139****0000'), 2000)
  const again = await open('138****6620')
  expect(again.form.cusName).toBe('陈屿')
  expect(again.phoneEntry.phone.value.value).toBe('139****0000')
  expect(again.fields.value[0]).toMatchObject({ value: ['other'], showOtherInput: true })
  // The draft belongs to the key it was begun with, and another key does not bring it back.
  expect((await open('')).phoneEntry.phone.value.value).toBe('')
  await again.send()
  // The name is open()'s own again, which shows that sending has removed the draft.
  expect((await open('138****6620')).form.cusName).toBe('林晓')
})

it.each([
  ['was stored, shows them', true, undefined, [{ vorId: '7' }]],
  ['never arrived, stores them', false, '7', []],
])('a second try for a customer who %s', async (_, isStored, id, shown) => {
  // With this list the project takes a whole number, which the default list of these tests
  // refuses.
  backend.answers['GET /ai-voice/sysConfig'] = { data: { phoneMaskRuleList: [10] } }
  const form = await open('13812346620')
  // The first creation breaks off after setting up the second answer. Only if the customer was
  // stored does the duplicate check find them on the next try.
  backend.answers[create] = () => {
    if (isStored) backend.answers['GET /customer/customer/phone/check'] = { data: [{ vorId: '7' }] }
    backend.answers[create] = { data: { vorId: '7' } }
    return new Error('offline')
  }
  expect(await form.send()).toBeUndefined()
  expect(await form.send()).toBe(id)
  expect(form.duplicateCustomerDialog.list).toMatchObject(shown)
})

it('shows the draft at once, and keeps what it holds of the fields until they have loaded', async () => {
  const form = await open()
  form.form.cusName = '陈屿'
  form.phoneEntry.type('1386620')
  Object.assign(form.fields.value[0], { value: ['1'] })
  const stored = () => JSON.stringify(storage.get('_QV_CUSTOMER_CREATE_DRAFT'))
  await vi.waitFor(() => expect(stored()).toContain('"1"'), 2000)

  const fields = backend.answers['GET /customer/field/cfg/scene']
  // The second form cannot load its fields, so the draft's answers have nowhere to go yet.
  backend.answers['GET /customer/field/cfg/scene'] = new Error('offline')
  const again = page.run(useCreateForm)!
  const ready = again.init('')
  // Read before init has finished: the draft is put into the form without waiting for the network.
  expect([again.form.cusName, again.phoneEntry.phone.value.value]).toEqual(['陈屿', '138****6620'])
  again.form.cusName = '陈屿之'
  await ready
  await vi.waitFor(() => expect(stored()).toContain('陈屿之'), 2000)
  // The draft has been written anew without any loaded fields, and it still holds the old answer.
  expect(stored()).toContain('"1"')
  backend.answers['GET /customer/field/cfg/scene'] = fields
  // Not awaited, so send itself has to wait for the fields before it can build the tags.
  void again.loadFields()
  await again.send()
  expect(backend.requests.at(-1)?.data).toMatchObject({
    cusName: '陈屿之',
    cusPhone: '138****6620',
    tags: [{ tagName: '关注点', tagValue: '采光' }],
  })
})
