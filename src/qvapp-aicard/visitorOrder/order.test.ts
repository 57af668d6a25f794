/*
 * Runs the order form, the phone check and the creation together without a page, against a faked
 * backend, and judges them mostly by the orders sent. A customer enters by a typed number that
 * nextStep checks or by a row given to handleCustomerSelected. checkAndCreate then sends the order
 * or stops at a prompt, which cancelCenterConfirm or confirmCenterConfirm answers. Answers of the
 * backend can be replaced between two steps, so a test sets them before the call that needs them.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, type EffectScope } from 'vue'
import { goBackOrHome } from '@/composables/goBackOrHome'
import { useBackend } from '@/qv-base/testing/backend'
import { appGlobalData } from '@/qv-base/utils/globalData'
import { setLoginInfoSync } from '@/qv-base/utils/store'
import type { VisitorPhoneMatch } from './api'
import type { PickedCustomer } from './customerRow'
import { useOrderCreation } from './useOrderCreation'
import { useOrderForm } from './useOrderForm'
import { usePhoneCheck } from './usePhoneCheck'

// Replaced so that tests can count the departures, or close the page at that moment.
vi.mock('@/composables/goBackOrHome', () => ({ goBackOrHome: vi.fn() }))

const create = 'POST /ai-voice/app/visit'
const types = 'GET /ai-voice/communication/v2/by-user'
/**
 * Belongs to user 1, who is logged in below, so no question about an owner comes up.
 */
const lin = { id: '21', userId: '1', user: { id: '1' }, name: '林晓', phone: '13812346620', gender: 2 }
/**
 * The same customer and number, but both the owner and the main salesperson are user 2.
 */
const colleagues = { ...lin, userId: '2', user: { id: '2', name: '乔安' } }
let backend: ReturnType<typeof useBackend>
let page: EffectScope

// The backend has to exist before matches, which writes into its answers. Unless a test says
// otherwise, nobody has the number.
beforeEach(() => {
  vi.mocked(goBackOrHome).mockClear()
  page = effectScope()
  setLoginInfoSync({ userinfo: { id: '1' } } as never)
  backend = useBackend({ [types]: { data: [{ code: 'reception', name: '接待' }] }, [create]: { data: '66' } })
  matches({ matchType: 0 })
})
// The scope stops first, so its watchers send nothing to a backend that has ended.
afterEach(() => {
  page.stop()
  backend.end()
})

const matches = (data: VisitorPhoneMatch) => (backend.answers['POST /ai-voice/app/visit/add-next'] = { data })
const precise = (preciseCustomer: object) => ({ matchType: 1, preciseCustomer })
const suspected = (customer: object) => ({ matchType: 2, suspectedCustomers: [customer] })
/**
 * The bodies sent to a path, in the order of sending; an empty list shows that nothing was sent.
 */
const bodies = (path: string) =>
  backend.requests.filter(request => request.path === path).map(({ data }) => data)
const orders = () => bodies('/ai-voice/app/visit')

/**
 * Builds the form in the scope of the page, so that page.stop() ends its watchers as closing
 * would. An order needs a communication type, hence the wait. The number is set but not yet
 * checked.
 */
async function open(phone = lin.phone, query = {}) {
  const opened = page.run(() => {
    const order = useOrderForm()
    const creation = useOrderCreation(order, () => '-1')
    return { ...order, ...creation, ...usePhoneCheck(order, creation.submitCreate, () => true) }
  })!
  await opened.initRouteOptions(query)
  await vi.waitFor(() => expect(opened.communication.problem).toBe(''))
  opened.phoneEntry.set(phone)
  return opened
}

it.each([
  [{}, '全号'],
  [{ id: '2' }, '前三后四'],
  [{ id: '2', pickerWay: '0' }, '全号'],
])('opens with %o on the way %s', async (query, label) => {
  // An id in the query starts with the masked way unless pickerWay asks for the whole number. A
  // number typed then stays whole all the same.
  const { phoneEntry } = await open('', query)
  expect(phoneEntry.phone.value.way?.label).toBe(label)
  // Nobody has chosen the stars.
  phoneEntry.type(lin.phone)
  expect(phoneEntry.phone.value.value).toBe(lin.phone)
})

it.each([
  ['周先生', '周先生'],
  ['', '客户6620'],
])('creates one order on a double tap, for the typed name "%s"', async (typed, name) => {
  const order = await open()
  order.form.name = typed
  // Leaving closes the page, so the third call below meets a stopped scope and must send nothing.
  vi.mocked(goBackOrHome).mockImplementationOnce(async () => page.stop())
  await Promise.all([order.checkAndCreate(), order.checkAndCreate()])
  await order.checkAndCreate()
  // One expected body stands for exactly one order. Without a typed name it gets 客户 and the last
  // four digits: 13812346620 gives 客户6620.
  expect(orders()).toMatchObject([{ name, userId: '1', level2Type: ['reception'], visitCount: 1 }])
})

/** Chooses a customer from the list; the tags are on file. */
async function choose(order: Awaited<ReturnType<typeof open>>, tags: object[], row: PickedCustomer = {}) {
  backend.answers['GET /customer/customer/detail/12'] = { data: { tagClassList: [{ tags }] } }
  await order.handleCustomerSelected({ id: '12', cusId: '21', cusPhone: lin.phone, ...row })
}

/**
 * Puts in a new array with a new field, and leaves the old objects unchanged for whoever still
 * holds them.
 */
function enter({ portrait }: Awaited<ReturnType<typeof open>>, fieldName: string, value: unknown) {
  portrait.fields = portrait.fields.map(field =>
    field.fieldName === fieldName ? { ...field, value } : field,
  )
}

it('asks every configured field that can be answered, and the gender only in its own row', async () => {
  const options = [{ id: '1', name: '认购', value: '认购' }]
  backend.answers['GET /customer/field/cfg/scene'] = {
    data: [
      { id: '1', fieldCode: 'sex', fieldName: '客户性别', fieldFormat: 1 },
      { id: '2', fieldCode: 'deal_status', fieldName: '成交状态', fieldFormat: 1, selectors: options },
      { id: '3', fieldName: '子女性别', fieldFormat: 3 },
      { id: '4', fieldName: '来源', fieldFormat: 1, supportOther: false },
    ],
  }
  const order = await open()
  await vi.waitFor(() => expect(order.portrait.status).toBe('ready'))
  // 客户性别 is left out by its code sex, while 子女性别 stays although its name speaks of a gender, too.
  // 来源 has neither options nor free text, so nobody could answer it.
  expect(order.portrait.fields.map(({ fieldName }) => fieldName)).toEqual(['成交状态', '子女性别'])
  await choose(order, [{ tagName: '成交状态', tagValue: '认购' }])
  expect(order.createBody().tags).toEqual([{ tagName: '成交状态', tagValue: '认购' }])
})

it('takes back only the portrait that a picked customer has filled in', async () => {
  backend.answers['GET /customer/field/cfg/scene'] = {
    data: ['学历', '职业', '爱好'].map((fieldName, id) => ({ id, fieldName, fieldFormat: 3 })),
  }
  const order = await open()
  await vi.waitFor(() => expect(order.portrait.status).toBe('ready'))
  const [school, job, hobby] = ['学历', '职业', '爱好']
  await choose(order, [
    { tagName: school, tagValue: '本科' },
    { tagName: job, tagValue: '教师' },
  ])
  // The user changes one value of the customer and adds one of their own; only 学历 stays as the
  // customer filled it in.
  enter(order, job, '医生')
  enter(order, hobby, '钓鱼')
  order.removeCustomer()
  expect(order.createBody().tags).toEqual([
    { tagName: job, tagValue: '医生' },
    { tagName: hobby, tagValue: '钓鱼' },
  ])
})

it('passes on what was ticked for a customer picked by mistake, but not their own choices', async () => {
  const selectors = ['学区', '地铁', '价格'].map(name => ({ id: name, name, value: name }))
  const config = { id: '1', fieldName: '关注点', fieldFormat: 2, selectors }
  backend.answers['GET /customer/field/cfg/scene'] = { data: [config] }
  const order = await open()
  await vi.waitFor(() => expect(order.portrait.status).toBe('ready'))
  await choose(order, [{ tagName: '关注点', tagValue: '学区' }])
  // 学区 came with the first customer and 地铁 from the user, so the next customer gets 地铁 only.
  enter(order, '关注点', ['学区', '地铁'])
  await choose(order, [], { cusId: '22', cusPhone: '13955551234' })
  expect(order.createBody()).toMatchObject({
    customerId: '22',
    tags: [{ tagName: '关注点', tagValue: '地铁' }],
  })
})

const detail = 'GET /customer/customer/detail/12'
const profileOf = (tags: object[]) => ({ data: { tagClassList: [{ tags }] } })

/** An order with one field of each kind, for customers whose record the badge service knows by its id. */
async function openWithProfile(phone: string) {
  const selectors = ['学区', '地铁', '价格'].map(name => ({ id: name, name, value: name }))
  backend.answers['GET /customer/field/cfg/scene'] = {
    data: [
      { id: '1', fieldName: '关注点', fieldFormat: 2, selectors, supportOther: 1 },
      { id: '2', fieldName: '首要因素', fieldFormat: 1, selectors },
      { id: '3', fieldName: '备注', fieldFormat: 3 },
      { id: '4', fieldName: '面积', fieldFormat: 6 },
    ],
  }
  backend.answers['GET /ai-voice/app/customer/get-vor-id'] = { data: '12' }
  backend.answers[detail] = profileOf([
    { tagName: '关注点', tagValue: '学区,安静' },
    { tagName: '首要因素', tagValue: '学区' },
    { tagName: '备注', tagValue: '周末来' },
    { tagName: '面积', tagValue: '90~120' },
  ])
  const order = await open(phone)
  await vi.waitFor(() => expect(order.portrait.status).toBe('ready'))
  return order
}

type Opened = Awaited<ReturnType<typeof open>>
const pickLin = (order: Opened) =>
  order.handleCustomerSelected({ id: '12', cusId: '21', cusName: '林晓', cusPhone: lin.phone })
/**
 * Only nextStep sends the check; setting the number does not.
 */
const typeNumber = (order: Opened) => {
  order.phoneEntry.set(lin.phone)
  return order.nextStep()
}
const refused = { code: '400', msg: '无法查看' }
const unsaved = '填写的画像无法保存，仍可创建'

it.each<[string, VisitorPhoneMatch, (order: Opened) => Promise<unknown>]>([
  ['found by number', precise(lin), typeNumber],
  ['found by number, and a colleague’s', precise(colleagues), typeNumber],
  ['similar to the one with that number', suspected(lin), typeNumber],
  ['picked from the list', precise(lin), pickLin],
  [
    'picked while their record did not load',
    precise(lin),
    async order => {
      // The record fails once, at the pick, and can be read again by the time the order is
      // created.
      const stored = backend.answers[detail]
      backend.answers[detail] = { code: '500', msg: '系统繁忙' }
      await pickLin(order)
      backend.answers[detail] = stored
    },
  ],
])('adds what was entered to the profile of a customer who was %s', async (_, match, find) => {
  const order = await openWithProfile('')
  matches(match)
  enter(order, '关注点', ['地铁'])
  enter(order, '首要因素', '价格')
  await find(order)
  // For similar customers the cancel button is the one that merges, 是，合并为一位客户, while for an owner
  // the confirm button goes on.
  if (order.isPromptOpen.value)
    await order[match.matchType === 1 ? 'confirmCenterConfirm' : 'cancelCenterConfirm'](lin)
  await order.checkAndCreate()
  // A multiple choice is joined with the one on file, options in their configured order and the
  // free text 安静 last. A single choice replaces the stored 学区. The fields nobody touched are sent
  // as stored.
  expect(orders()).toMatchObject([
    {
      customerId: '21',
      tags: [
        { tagName: '关注点', tagValue: '学区,地铁,安静' },
        { tagName: '首要因素', tagValue: '价格' },
        { tagName: '备注', tagValue: '周末来' },
        { tagName: '面积', tagValue: '90~120' },
      ],
    },
  ])
})

it('shows a customer before their profile has loaded, and adds to it what was entered meanwhile', async () => {
  const order = await openWithProfile('')
  const stored = backend.answers[detail] as object
  // The profile stays open until the test answers, so everything up to that point happens without
  // it.
  let answer: (profile: object) => void
  const answered = new Promise<object>(done => (answer = done))
  backend.answers[detail] = () => answered
  matches(precise(lin))
  await typeNumber(order)
  // The name comes from the phone check and need not wait for the profile.
  expect(order.form).toMatchObject({ customerId: '21', name: '林晓' })
  enter(order, '关注点', ['地铁'])
  expect(order.portrait.tags()).toEqual([{ tagName: '关注点', tagValue: '地铁' }])
  // Taken back for another number only.
  order.phoneEntry.set('13900001234')
  enter(order, '关注点', [])
  order.phoneEntry.set(lin.phone)
  // Something was entered for this customer, so the order has to wait for the profile it is added
  // to.
  const created = order.checkAndCreate()
  expect(orders()).toEqual([])
  answer!(stored)
  await created
  // The 地铁 entered before the number changed is back and joined with 学区 and 安静, although the field
  // was emptied under the other number.
  expect(orders()[0].tags).toContainEqual({ tagName: '关注点', tagValue: '学区,地铁,安静' })
})

it('creates an order at once where nothing was entered in the profile', async () => {
  const order = await openWithProfile(lin.phone)
  // This profile never arrives, so the order can be sent only if creating doesn't wait for it.
  backend.answers[detail] = () => new Promise(() => {})
  matches(precise(lin))
  await order.checkAndCreate()
  expect(orders()).toMatchObject([{ customerId: '21', tags: [] }])
})

it.each([
  ['found by number', typeNumber, ['地铁'], [unsaved]],
  ['picked', pickLin, ['地铁'], [unsaved]],
  ['found after the entry was taken back', typeNumber, [], []],
])('leaves a profile alone that can’t be read, of a customer who was %s', async (_, find, focus, told) => {
  const order = await openWithProfile('')
  backend.answers[detail] = refused
  matches(precise(lin))
  enter(order, '关注点', ['地铁'])
  // The third case takes its entry back here, so it has nothing to lose and gets no warning.
  enter(order, '关注点', focus)
  await find(order)
  // What is entered now would be lost.
  await vi.waitFor(() => expect(order.customer.value?.problem?.text).toBe('无法查看'))
  expect(order.portrait.fields).toEqual([])
  await order.checkAndCreate()
  // With an entry that can't be saved the first try only warns; without one it creates the order
  // straight away.
  expect([backend.toasts, orders().length]).toEqual([told, told.length ? 0 : 1])
  // The second try counts as consent: the order goes out without tags, and the warning does not
  // come again.
  if (told.length) await order.checkAndCreate()
  expect([backend.toasts, orders()]).toMatchObject([told, [{ customerId: '21', tags: [] }]])
})

it('says before an order is created that what was entered can’t be saved, and asks about the owner once', async () => {
  const order = await openWithProfile(lin.phone)
  backend.answers[detail] = refused
  matches(precise(colleagues))
  enter(order, '备注', '想看样板间')
  await order.checkAndCreate()
  // Agreeing to the owner leads to the warning and not yet to an order.
  await order.confirmCenterConfirm()
  expect(backend.toasts).toEqual([unsaved])
  expect(orders()).toEqual([])
  await order.checkAndCreate()
  // The next try asks neither question again.
  expect(orders()).toMatchObject([{ customerId: '21', tags: [] }])
})

it('gives no customer a text that was added to somebody else’s', async () => {
  const order = await openWithProfile('')
  await pickLin(order)
  // Both values extend what is on file for this customer, 周末来 and 90~120, and so belong to them
  // alone.
  enter(order, '备注', '周末来，带父母')
  enter(order, '面积', ['90', '140'])
  const notes = async (tags: object[]) => {
    await choose(order, tags, { cusId: '22', cusPhone: '13955551234' })
    return order.createBody().tags
  }
  const own = { tagName: '备注', tagValue: '只接电话' }
  // The next customer keeps just their own note; one without any, as below, gets none.
  expect(await notes([own])).toEqual([own])
  expect(await notes([])).toEqual([])
  order.removeCustomer()
  expect(order.createBody().tags).toEqual([])
  await pickLin(order)
  // choose has left a record without tags as the backend's answer, so the text can only come from
  // what the form remembers of this customer.
  expect(order.createBody().tags).toContainEqual({ tagName: '备注', tagValue: '周末来，带父母' })
})

it('saves a picked customer’s retired options, but never for another customer', async () => {
  const selectors = [{ id: '1', name: '学区', value: '学区' }]
  backend.answers['GET /customer/field/cfg/scene'] = {
    data: [{ id: '1', fieldName: '关注点', fieldFormat: 2, selectors }],
  }
  const order = await open()
  matches({ matchType: 1, preciseCustomer: lin })
  await choose(order, [{ tagName: '关注点', tagValue: '学区、地铁' }])
  // 地铁 is no longer an option, but the picked customer has it on file. The list is sent with
  // commas, whatever separated it before.
  expect(order.createBody().tags).toEqual([{ tagName: '关注点', tagValue: '学区,地铁' }])
  const similar = { ...lin, id: '22' }
  matches(suspected(similar))
  order.removeCustomer()
  await order.nextStep()
  // Merges with a customer of another id, for whom the retired option would be a foreign value.
  await order.cancelCenterConfirm(similar)
  expect(order.createBody()).toMatchObject({ customerId: '22', tags: [] })
})

it('forgets a matched customer when the next phone is nobody’s', async () => {
  const order = await open()
  matches({ matchType: 1, preciseCustomer: lin })
  await order.nextStep()
  expect(order.form).toMatchObject({ customerId: '21', name: '林晓', gender: 2 })
  matches({ matchType: 0 })
  order.phoneEntry.set('13900001234')
  await order.nextStep()
  // Name and gender came with the match and go with it.
  expect(order.form).toMatchObject({ customerId: '', name: '', gender: undefined })
})

it('keeps a name that was typed while the phone was being checked', async () => {
  const order = await open()
  matches({ matchType: 1, preciseCustomer: lin })
  const checking = order.nextStep()
  // Typed between the request and its answer: it wins over the matched name, while the untouched
  // gender is still filled in.
  order.form.name = '林太太'
  await checking
  expect(order.form).toMatchObject({ customerId: '21', name: '林太太', gender: 2 })
})

it('drops the match of a number whose area has changed since', async () => {
  const order = await open('')
  order.phoneEntry.chooseArea('00852')
  // Only stars and four digits, which read the same in both areas, so the number alone can't show
  // that the answer is out of date.
  order.phoneEntry.set('****6620')
  matches({ matchType: 1, preciseCustomer: { ...lin, phone: '****6620' } })
  const checking = order.nextStep()
  order.phoneEntry.chooseArea('00853')
  await checking
  expect(order.form.customerId).toBe('')
})

it('keeps a corrected name when the same customer is checked again before the creation', async () => {
  const order = await open()
  matches({ matchType: 1, preciseCustomer: lin })
  await order.nextStep()
  order.form.name = '林太太'
  // One hour earlier, 3,600,000 ms. The visit time is sent with the check, so creating has to
  // check the number once more.
  order.form.visitTime -= 3_600_000
  await order.checkAndCreate()
  expect(orders()).toMatchObject([{ customerId: '21', name: '林太太' }])
})

// cancelCenterConfirm does not always give up: it does for an owner, but it means assisting,
// merging or creating anyway for the others. A merge with nobody ticked sends nothing, nor does
// one with a colleague's customer at this point. The undefined in a list is an order for a new
// customer, without an id.
it.each([
  ['OWNER_CONSULTANT', precise(colleagues), 'cancelCenterConfirm', undefined, []],
  ['OWNER_CONSULTANT', precise(colleagues), 'confirmCenterConfirm', undefined, ['21']],
  ['PHONE_EXIST', precise({ ...colleagues, userId: '1' }), 'cancelCenterConfirm', undefined, ['21']],
  ['PHONE_SIMILAR', suspected(lin), 'cancelCenterConfirm', lin, ['21']],
  ['PHONE_SIMILAR', suspected(lin), 'cancelCenterConfirm', undefined, []],
  ['PHONE_SIMILAR', suspected(colleagues), 'cancelCenterConfirm', colleagues, []],
  ['PHONE_SIMILAR', suspected(lin), 'confirmCenterConfirm', undefined, [undefined]],
  ['PHONE_VISIT', precise({ ...lin, sameDayLastVisitId: '5' }), 'cancelCenterConfirm', undefined, ['21']],
] as const)('prompt %s, case %#', async (type, match, button, ticked, customerIds) => {
  const order = await open()
  matches(match)
  await order.checkAndCreate()
  // The prompt has to come before any order is sent.
  expect([order.prompt.value?.type, orders()]).toEqual([type, []])
  await order[button](ticked)
  expect(orders().map(({ customerId }) => customerId)).toEqual(customerIds)
})

/**
 * Shares the number 13812346620 with customer 21 but has the id 23, so the number alone would lead
 * to the wrong person.
 */
const zhou = { id: '12', cusId: '23', cusName: '周先生', cusPhone: lin.phone }
it.each([
  ['shares a number with another customer', zhou, precise(lin), { phone: lin.phone }],
  ['is not among those with that number', zhou, suspected(lin), { phone: lin.phone }],
  ['has a number that nobody else has', zhou, { matchType: 0 }, { phone: lin.phone }],
  [
    'has a foreign number',
    { ...zhou, cusPhone: '+14155550123', internationalAreaCode: '001' },
    { matchType: 0 },
    { phone: '+14155550123', internationalAreaCode: '001' },
  ],
  ['has no number', { ...zhou, cusPhone: '' }, precise(lin), { phone: undefined }],
])('creates the order for the picked customer, who %s', async (_, row, match, body) => {
  const order = await open('')
  matches(match)
  await order.handleCustomerSelected(row)
  await order.checkAndCreate()
  // Id 23 stays in every case, though the check may name 21. A customer without a number gets an
  // order without one.
  expect([order.prompt.value, orders()]).toMatchObject([undefined, [{ customerId: '23', ...body }]])
})

it('stays with a picked customer who had no number when theirs is entered and corrected', async () => {
  const order = await open('')
  await order.handleCustomerSelected({ ...zhou, cusPhone: '' })
  // Nobody has either number, so both count as the picked customer's, and the second corrects the
  // first.
  for (const phone of ['13955551234', '13955551235']) {
    order.phoneEntry.set(phone)
    await order.nextStep()
  }
  await order.checkAndCreate()
  expect(orders()).toMatchObject([{ customerId: '23', name: '周先生', phone: '13955551235' }])
})

it.each([
  ['own', lin],
  ['colleague’s', colleagues],
])('stays with a picked customer, the %s, whose hidden digits are entered', async (_, owned) => {
  const order = await open('')
  matches(suspected({ ...owned, id: '23', name: '周先生', phone: '137****6120' }))
  await order.handleCustomerSelected({ ...zhou, cusPhone: '137****6120' })
  // Fits the visible 137 and 6120, so the customer has to stay even before a check has run.
  order.phoneEntry.set('13755506120')
  expect(order.form).toMatchObject({ customerId: '23', name: '周先生' })
  await order.checkAndCreate()
  // Only the colleague's customer raises the question about the owner.
  if (owned === colleagues) await order.confirmCenterConfirm()
  expect(orders()).toMatchObject([{ customerId: '23', phone: '13755506120' }])
  order.removeCustomer()
  // The number was entered for this customer, so it goes when they are removed.
  expect(order.number.value).toBe('')
})

it('asks about the owner of a number that is entered for a picked customer without one', async () => {
  const order = await open('')
  await order.handleCustomerSelected({ ...zhou, cusPhone: '' })
  order.phoneEntry.set(lin.phone)
  // The number belongs to customer 21, so the order changes hands, but only after the question
  // about the owner.
  matches(precise(colleagues))
  await order.checkAndCreate()
  expect([order.prompt.value?.type, orders()]).toEqual(['OWNER_CONSULTANT', []])
  await order.confirmCenterConfirm()
  expect(orders()).toMatchObject([{ customerId: '21', name: '林晓', phone: lin.phone }])
})

it('creates no order for somebody whom the form did not show', async () => {
  const order = await open('')
  await order.handleCustomerSelected({ ...zhou, cusPhone: '' })
  order.phoneEntry.set(lin.phone)
  matches(precise(lin))
  await order.checkAndCreate()
  // The form showed 周先生 until this check. The first tap only brings up 林晓, and it takes a second
  // one to create the order for her.
  expect([order.form.name, orders()]).toEqual(['林晓', []])
  await order.checkAndCreate()
  expect(orders()).toMatchObject([{ customerId: '21' }])
})

it.each([
  ['no number', ''],
  ['hidden digits', '138****6620'],
])(
  'does not rename the customer of a number that is entered for a picked one with %s',
  async (_, cusPhone) => {
    const order = await open('')
    await order.handleCustomerSelected({ ...zhou, cusPhone })
    order.phoneEntry.set(lin.phone)
    // The owner is the user but the main salesperson is a colleague, which brings the prompt whose
    // cancel button means assisting.
    matches(precise({ ...colleagues, userId: '1' }))
    await order.checkAndCreate()
    await order.cancelCenterConfirm()
    // The number turned out to be that of customer 21, so 周先生 must not be sent as their name.
    expect(orders()).toMatchObject([{ customerId: '21', name: '林晓', gender: 2, phone: lin.phone }])
  },
)

it('does not return to a customer without a number after another one was picked', async () => {
  const order = await open('')
  await order.handleCustomerSelected({ ...zhou, cusPhone: '' })
  order.phoneEntry.set('13955551234')
  matches(precise({ ...lin, id: '22', phone: '13955551234' }))
  await order.nextStep()
  matches({ matchType: 0 })
  // This pick replaces both the match and the customer without a number who stood behind it.
  await order.handleCustomerSelected({ id: '12', cusId: '21', cusPhone: lin.phone })
  // Nobody has this number, so the form must end without a customer and not fall back on 23.
  order.phoneEntry.set('13900001234')
  expect(order.form.customerId).toBe('')
})

it('removes a picked customer for good, also after a check has returned their id as a number', async () => {
  const order = await open('')
  await order.handleCustomerSelected({ ...zhou, cusPhone: '' })
  order.phoneEntry.set('13955551234')
  // The same customer, but with 23 as a number instead of '23', so a strict comparison would take
  // them for two people.
  matches(precise({ ...lin, id: Number(order.form.customerId) as never, phone: '13955551234' }))
  await order.nextStep()
  order.removeCustomer()
  expect(order.form.customerId).toBe('')
})

it('asks about the owner and today’s visit of the picked customer only', async () => {
  const order = await open('')
  const own = { ...lin, id: '23', sameDayLastVisitId: '5' }
  // The first of the two has a colleague as owner and a visit of their own today; neither may
  // count, as 23 was picked.
  matches({ matchType: 2, suspectedCustomers: [{ ...colleagues, sameDayLastVisitId: '6' }, own] })
  await order.handleCustomerSelected(zhou)
  expect(order.prompt.value).toBeUndefined()
  await order.checkAndCreate()
  // Visit 5 of customer 23 is what the prompt is about.
  expect([order.prompt.value?.type, orders()]).toEqual(['PHONE_VISIT', []])
})

it('renames nobody when a similar customer is ticked and no name typed', async () => {
  const order = await open()
  matches(suspected(lin))
  await order.checkAndCreate()
  await order.confirmCenterConfirm(lin)
  // Without a name in the body the stored one stays; a made-up 客户6620 would replace it.
  expect(orders()).toMatchObject([{ customerId: '21', name: undefined }])
})

it('sends the value of an intent level, not its name', async () => {
  const selectors = [{ id: '1', name: '高意向', value: 'A' }]
  const level = { id: '1', fieldCode: 'intent_level', fieldName: '意向等级', fieldFormat: 1, selectors }
  backend.answers['GET /customer/field/cfg/scene'] = { data: [level] }
  const order = await open()
  await vi.waitFor(() => expect(order.portrait.status).toBe('ready'))
  // A level never set is left out, while one that was emptied is sent as an empty text below, so
  // the two can be told apart.
  expect(order.createBody().intentLevel).toBeUndefined()
  await choose(order, [{ tagName: '意向等级', tagValue: '高意向' }])
  expect(order.createBody().intentLevel).toBe('A')
  enter(order, '意向等级', '')
  expect(order.createBody().intentLevel).toBe('')
})

it('asks about an owner once, whoever is made the main salesperson then', async () => {
  const order = await open()
  matches(precise(colleagues))
  await order.nextStep()
  // The check was started by nextStep, so agreeing settles the owner without creating an order.
  await order.confirmCenterConfirm()
  // Another main salesperson changes the form and loads other types, but must not reopen the
  // question already answered.
  order.form.userId = '2'
  await vi.waitFor(() => expect(order.communication.problem).toBe(''))
  await order.checkAndCreate()
  expect([order.isPromptOpen.value, orders()]).toMatchObject([false, [{ customerId: '21', userId: '2' }]])
})

it('keeps a corrected name of a picked customer whose owner was asked about twice', async () => {
  const order = await open()
  matches(precise(colleagues))
  await order.handleCustomerSelected({ id: '12', cusId: '21', cusName: '林晓', cusPhone: lin.phone })
  // Declining leaves the question open, so creating asks it again; the name corrected in between
  // has to outlast that.
  await order.cancelCenterConfirm()
  order.form.name = '林太太'
  await order.checkAndCreate()
  await order.confirmCenterConfirm()
  expect(orders()).toMatchObject([{ customerId: '21', name: '林太太', gender: 2 }])
})

// The form keeps a name for the known customer and one for the unknown visitor apart. Going back
// to 13812346620 shows 林晓 and not 张三, and each later change of number brings back the name last
// typed on that side.
it('gives a known customer no name that was typed for another number, and keeps their corrected one', async () => {
  const order = await open()
  const enterNumber = async (phone: string, match: VisitorPhoneMatch) => {
    order.phoneEntry.set(phone)
    matches(match)
    await order.nextStep()
  }
  await enterNumber(lin.phone, precise(lin))
  await enterNumber('13900001234', { matchType: 0 })
  order.form.name = '张三'
  await enterNumber(lin.phone, precise(lin))
  expect(order.form).toMatchObject({ customerId: '21', name: '林晓' })
  order.form.name = '林太太'
  await enterNumber('13900001234', { matchType: 0 })
  expect(order.form).toMatchObject({ customerId: '', name: '张三' })
  await enterNumber(lin.phone, precise(lin))
  expect(order.form).toMatchObject({ customerId: '21', name: '林太太' })
})

it('keeps the name and the gender of a customer whom the user only assists', async () => {
  const order = await open()
  matches(precise({ ...colleagues, userId: '1' }))
  await order.checkAndCreate()
  await order.cancelCenterConfirm()
  // The user agreed to assist, so the order carries the data of the match as they are.
  expect(orders()).toMatchObject([{ customerId: '21', name: '林晓', gender: 2 }])
})

it('creates nothing when a customer is picked after an unanswered prompt, and keeps a Hong Kong area', async () => {
  const order = await open('138****6620')
  matches(suspected(lin))
  await order.checkAndCreate()
  // The first prompt is still open here. Picking a customer has to close it without carrying out
  // any of its answers.
  matches(suspected({ ...lin, id: '22' }))
  await order.handleCustomerSelected({
    id: '12',
    cusId: '22',
    cusPhone: '****3456',
    internationalAreaCode: '00852',
  })
  expect([order.isPromptOpen.value, orders()]).toEqual([false, []])
  await order.checkAndCreate()
  // The digits ****3456 don't tell the area, so 00852 can only come from the picked row.
  expect(orders()).toMatchObject([{ customerId: '22', phone: '****3456', internationalAreaCode: '00852' }])
})

it('keeps the form after a lost request and can be sent again', async () => {
  const order = await open()
  backend.answers[create] = new Error('offline')
  await order.checkAndCreate()
  // The user was not led away, and the number is still there to be sent again.
  expect([vi.mocked(goBackOrHome).mock.calls, order.checkBody().phone]).toEqual([[], lin.phone])
  backend.answers[create] = { data: '66' }
  // Reported as saved: a form that counts as unsaved unlocks before its page has closed.
  expect(await order.checkAndCreate()).toBe(true)
  expect(goBackOrHome).toHaveBeenCalledOnce()
})

it('asks before a second order when the first one was created without an answer', async () => {
  const order = await open()
  // A lost answer does not prove that no order was created, so the next try may not rely on the
  // check made before.
  backend.answers[create] = new Error('lost')
  await order.checkAndCreate()
  backend.answers[create] = { data: '66' }
  matches(precise({ ...lin, sameDayLastVisitId: '66' }))
  await order.checkAndCreate()
  // The one order counted is the first request; the second try stops at the visit of the same day,
  // 66.
  expect([order.prompt.value?.type, orders().length]).toEqual(['PHONE_VISIT', 1])
})

it('asks about today’s visit of a checked customer also when a second check gets no answer', async () => {
  const order = await open()
  matches(precise({ ...lin, sameDayLastVisitId: '5' }))
  await order.nextStep()
  // A check without an answer must not pass for one that found no visit today.
  backend.answers['POST /ai-voice/app/visit/add-next'] = new Error('offline')
  await order.nextStep()
  matches(precise({ ...lin, sameDayLastVisitId: '5' }))
  await order.checkAndCreate()
  expect([order.prompt.value?.type, orders()]).toEqual(['PHONE_VISIT', []])
})

it('takes no taps while a picked customer is looked up', async () => {
  const order = await open()
  // Not awaited yet, to look at the loading state while the request is running.
  const picking = order.handleCustomerSelected({ id: '12', cusId: '21', cusPhone: lin.phone })
  expect(backend.isLoading()).toBe(true)
  await picking
  expect(backend.isLoading()).toBe(false)
})

it('binds a waiting recording to the order of its own opening only', async () => {
  appGlobalData.bindCallBack = { audioId: '71' }
  // This opening takes recording 71 and is closed without an order, so the next opening must not
  // bind it.
  await open()
  page.stop()
  page = effectScope()
  await (await open()).checkAndCreate()
  appGlobalData.bindCallBack = { audioId: '72' }
  await (await open()).checkAndCreate()
  // One request for 72 and none for 71; 66 is the id that the creation returned.
  expect(bodies('/ai-voice/audio/bind-visits')).toEqual([{ audioId: '72', visitIds: ['66'] }])
})

it('shows the types of the last main salesperson, whichever response comes last', async () => {
  const { form, communication } = await open()
  const answer: ((response: object) => void)[] = []
  backend.answers[types] = () => new Promise(resolve => answer.push(resolve))
  form.userId = '2'
  form.userId = '3'
  // Each change of the salesperson sends its own request, the first one included.
  await vi.waitFor(() => expect(answer).toHaveLength(2))
  answer[1]({ data: [] })
  // The older request is answered last and offers a type, which must not replace the empty list of
  // salesperson 3.
  answer[0]({ data: [{ code: 'invite', name: '客户邀约' }] })
  // Lets the handlers of both answers finish; otherwise the check could pass before the late one
  // has taken effect.
  await new Promise(resolve => setTimeout(resolve))
  expect(communication).toMatchObject({ placeholder: '暂无可用类型', chosen: [] })
})
