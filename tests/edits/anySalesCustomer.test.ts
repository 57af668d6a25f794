/** The main tasks of the sales module with any ordinary customer. */
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import { moduleAccounts } from '../../backend/tour'
import { openPhone, type Phone } from '../phone'
import {
  callsOf,
  customerOf,
  customersBut,
  expectChanges,
  idsWith,
  readCustomer,
  sameChoices,
  save,
} from './customers'
import { readRecord } from './forms'

const pages = '/qvapp-vrz/qvappPage/pages'
const managerPages = '/qvapp-vrz/qvappPage/managerpages'
let phone: Phone
let manager: Phone
let desk: Phone
/** Whose customer is the one of a colleague. */
let colleague: Phone
// The order of the accounts must match the order of the four names that the result is spread into.
beforeAll(async () => {
  const accounts = ['13800000064', moduleAccounts.manager, moduleAccounts.desk, '13800000065'] as const
  ;[phone, manager, desk, colleague] = await Promise.all(accounts.map(as => openPhone({ as })))
  await Promise.all([phone, manager, colleague].map(({ visit }) => visit('/dev/gallery/index')))
  // The desk is offered only those who have signed in.
  for (const one of [phone, colleague])
    await readRecord(one, ['/vazaviv-crm/crm/sign/c/sale-sign', { estateId: '5102' }])
})
afterAll(() => Promise.all([phone, manager, desk, colleague].map(one => one.close())))

/**
 * Takes the last of several matches. A text given as name also matches a button whose name merely
 * contains it.
 */
const button = ({ top }: Phone, name: string | RegExp) => top.getByRole('button', { name }).last()
const queryOf = ({ oppId, cusId }: ReturnType<typeof customerOf>) => `oppId=${oppId}&cusId=${cusId}`

// Who has no number must be given one in the form.
describe('form of a customer', () => {
  // The manager reads the record before and after, so the remark must be its only difference,
  // whoever edits it.
  it.each(customersBut('1102', 'without a number'))('%s', (_, customer) =>
    expectChanges(manager, customer, async ({ remark }) => {
      // A customer of consultant 9064 is edited on the consultant's own page. Any other one goes
      // through the manager's page, with the manager's phone.
      const isOwn = customer.consultantId === '9064'
      const editor = isOwn ? phone : manager
      await editor.visit(`${isOwn ? pages : managerPages}/clienteleEdit/index?${queryOf(customer)}`)
      // The old remark is extended, so the new text differs from what is on file, and a save that
      // does nothing fails the test.
      const text = `${remark}已约周末。`
      await editor.top.getByLabel('备注', { exact: true }).fill(text)
      await save(editor, '保存', /save-cus/)
      return { remark: text }
    }),
  )
})

describe('follow-up of a customer', () => {
  // Reads the first entry of the list, so the test holds only if the one just written comes first.
  // An empty list gives undefined, which toContain rejects.
  const lastFollowUp = async ({ oppId }: { oppId: string }) => {
    const { data } = await readRecord(manager, `/vazaviv-crm/locus/v1/locus?oppId=${oppId}&locusType=1`)
    return data[0]?.locusDesc
  }
  // Needs the form to be open already. It returns after the server has answered, so a read that
  // follows finds the entry.
  const write = async (text: string) => {
    await phone.top.getByLabel('跟进内容', { exact: true }).fill(text)
    await save(phone, '保存', /save-follow/)
  }

  it.each(customersBut('1102', 'of a colleague', 'of the pool', 'joint, of the pool'))(
    '%s',
    (kind, customer) =>
      expectChanges(manager, customer, async () => {
        await phone.visit(`${pages}/visitorFollowUp/index?pageType=edit&${queryOf(customer)}`)
        if (kind === 'joint') await button(phone, '我知道了').tap()
        await write(`约${customer.name}周末再来`)
        expect(await lastFollowUp(customer)).toContain(`约${customer.name}周末再来`)
        // No changes are returned: a follow-up must leave each field that readCustomer collects as
        // it was.
        return {}
      }),
  )

  // 沃若 is the joint customer of this project. Her follow-up form must lead on to that of 沃野, where
  // the entry is then expected.
  it('joint, by way of the main customer', async () => {
    const main = customerOf('1102', '沃野')
    await phone.visit(`${pages}/visitorFollowUp/index?pageType=edit&${queryOf(customerOf('1102', '沃若'))}`)
    await button(phone, /去跟进/).tap()
    // Without this wait the text could still be typed into the form of the first customer.
    await phone.page.waitForURL(({ hash }) => hash.includes(main.oppId))
    await write('约全家周末再来')
    expect(await lastFollowUp(main)).toContain('约全家周末再来')
  })
})

describe('desk form for a customer', () => {
  // Types the number key by key, as a person would. The area is chosen first, and without one the
  // form keeps its preset.
  async function enter(number: string, area?: RegExp) {
    await desk.visit('/qvapp-reception/receptionPages/visitorRegister/input')
    if (area) {
      await button(desk, /^区号/).tap()
      await desk.page.getByRole('radio', { name: area }).tap()
    }
    await desk.top.getByRole('textbox', { name: '客户手机号' }).pressSequentially(number)
  }
  // Whoever is chosen here is expected as saleId 79064 in the tests below.
  async function chooseConsultant() {
    await button(desk, '更换').tap()
    await desk.top.getByRole('radio', { name: /祁山/ }).tap()
    await button(desk, '确定').tap()
  }
  // Adds the first of three tags that the customer lacks: with 需要车位 known it takes 看重物业. A
  // customer who has all three cannot be used here. The result holds the old tags and the new one,
  // in any order.
  async function addTag(known: string[]) {
    const tag = ['需要车位', '看重物业', '看重户型'].find(one => !known.includes(one))!
    await button(desk, /^客户标签/).tap()
    const popup = desk.page.getByRole('dialog')
    await popup.getByText(tag, { exact: true }).tap()
    await popup.getByRole('button', { name: '确定' }).tap()
    // The popup has to be gone before the next tap, which is meant for the form below it.
    await popup.waitFor({ state: 'detached' })
    return { tag: sameChoices([...known, tag]) }
  }
  // Registers the visit at the desk, then has the consultant confirm it by its visitId. The answer
  // to the confirmation is returned, as it holds the oppId of a new customer.
  async function submit(consultant = phone) {
    const { visitId } = await save(desk, '提交', /visit\/v1\/visit$/)
    return readRecord(consultant, ['/vazaviv-crm/crm/visit/v1/sale/reception', { visitId }])
  }

  // Numbers as they are typed once the area is chosen, so without its code. A kind that is not
  // listed types the phone on file, with the preset area.
  const entered: Record<string, [string, RegExp?]> = {
    'from Hong Kong': ['92456789', /852/],
    'from Taiwan': ['0923456789', /886/],
  }
  // The desk can only type a whole number of an area that it is offered.
  const without = [
    'with a hidden number',
    'with a virtual number',
    'without a number',
    'from Singapore',
  ] as const
  it.each(customersBut('1102', ...without, 'joint, of the pool'))('%s', (kind, customer) =>
    expectChanges(manager, customer, async before => {
      await enter(...(entered[kind] ?? [customer.phone]))
      // Who has no owner yet must be given one at the desk, and is then expected to belong to
      // 79064. An existing owner stays.
      if (!before.saleId) await chooseConsultant()
      const added = await addTag(before.tag)
      await submit(kind === 'of a colleague' ? colleague : phone)
      return {
        ...added,
        saleId: before.saleId || '79064',
        cusStage: 1,
        visitStatus: before.visitStatus + 1,
      }
    }),
  )

  // This is the second number that is dialled for the same kind of customer below, there as
  // +85263451928. Owner and stage are not among the returned changes, so they must stay.
  it('with two numbers, by the second one', () =>
    expectChanges(manager, customerOf('1102', '郁离'), async before => {
      await enter('63451928', /852/)
      const added = await addTag(before.tag)
      await submit()
      return { ...added, visitStatus: before.visitStatus + 1 }
    }))

  // Rises with each run, so a repeated test gets 13955580002 after 13955580001 and meets a new
  // customer again.
  let made = 0
  it('who is new', async () => {
    const number = String(13955580001 + made++)
    await enter(number)
    await desk.top.getByRole('textbox', { name: '客户姓名' }).fill('司徒远')
    await desk.top.getByText('女', { exact: true }).tap()
    await chooseConsultant()
    const added = await addTag([])
    const { oppId } = await submit()
    // There is no earlier record to compare with, so only these fields are checked. The other two
    // ids follow from oppId by its first digit.
    expect(await readCustomer(manager, idsWith(oppId))).toMatchObject({
      ...added,
      name: '司徒远',
      gender: '女',
      phone: number,
      saleId: '79064',
    })
  })
})

describe('call to a customer', () => {
  // What each kind must dial, in this order. An empty list means that no call button may be shown,
  // and a kind that is not listed dials the phone on file.
  const dialled: Record<string, string[]> = {
    'from Hong Kong': ['+85292456789'],
    'from Taiwan': ['+886923456789'],
    'from Singapore': ['+6582345678'],
    'with two numbers': ['13616652019', '+85263451928'],
    'with a hidden number': [],
    'with a virtual number': [],
    'without a number': [],
  }
  it.each(customersBut('1102', 'of a colleague', 'of the pool', 'joint, of the pool'))(
    '%s',
    (kind, customer) =>
      expectChanges(manager, customer, async () => {
        const numbers = dialled[kind] ?? [customer.phone]
        await phone.visit(`${pages}/customer/customerCluesDetail/newindex?${queryOf(customer)}`)
        // count() does not wait. Without this line it could count zero buttons on a page that is
        // still loading, which would even pass for the empty lists.
        await phone.top.getByRole('heading', { name: customer.name }).waitFor()
        const calls = phone.top.getByRole('button', { name: '拨打' })
        expect(await calls.count()).toBe(numbers.length)
        for (const call of await calls.all()) await call.tap()
        // "00" is dialled like "+".
        const called = async () => (await callsOf(phone)).map(number => number.replace(/^00/, '+'))
        // Polls, as a call may reach the log a little after the tap.
        await expect.poll(called).toEqual(numbers)
        return {}
      }),
  )
})

describe('allotting a customer', () => {
  // The other customer of a joint pair, who must change hands as well.
  const partners: Record<string, string> = { joint: '沃野', 'joint, of the pool': '边城' }

  it.each(customersBut('1102'))('%s', async (kind, customer) => {
    const allotted = { saleId: '79031', cusStage: 1 }
    await expectChanges(manager, customer, async () => {
      await manager.visit(`${managerPages}/allocation/index?${queryOf(customer)}`)
      // A pair asks for one more tap before the choice and one more after it, so the request is
      // sent by another button than for a single customer.
      if (partners[kind]) await manager.page.getByRole('button', { name: '确定' }).tap()
      await manager.top.getByText('叶知秋').tap()
      if (partners[kind]) await button(manager, '分配给叶知秋').tap()
      await save(manager, partners[kind] ? '确定' : '分配给叶知秋', /alloc|assign/)
      return allotted
    })
    // expectChanges reads one customer only, so the partner is looked up separately.
    if (partners[kind])
      expect(await readCustomer(manager, customerOf('1102', partners[kind]))).toMatchObject(allotted)
  })
})
