/** The app's main tasks with any ordinary customer. */
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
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

/**
 * One phone belongs to the consultant who does the work. The manager's phone reads the customers
 * before and after, and takes over what the consultant can't do.
 */
let phone: Phone
let manager: Phone
beforeAll(async () => {
  ;[phone, manager] = await Promise.all([openPhone({ as: '13800000011' }), openPhone({ as: 'manager' })])
  await manager.visit('/dev/gallery/index')
})
afterAll(() => Promise.all([phone.close(), manager.close()]))

/**
 * The last match is taken, because a sheet that lies over the page comes later in the document.
 */
const button = ({ top }: Phone, name: string | RegExp) => top.getByRole('button', { name }).last()

/** Ticks one more option of a field with several. */
async function tickFocus({ top }: Phone, { focus = '' }: { focus?: string }) {
  const option = top.getByLabel('关注点', { exact: true }).getByRole('checkbox', { checked: false }).first()
  // The name is read before the tap. The locator asks for an unticked option and is looked up anew
  // each time, so after the tap it would point to the next one.
  const name = await option.innerText()
  await option.tap()
  // Without an earlier choice, split() gives one empty text, which the filter drops. With "A、B"
  // and a tick at C the expected choices are A, B and C.
  return { focus: sameChoices([...focus.split('、'), name].filter(Boolean)) }
}

describe('visit order for a customer', () => {
  const areas: Record<string, string> = { '00852': '中国香港', '00886': '中国台湾' }

  async function choose(row: RegExp, title: string, name: string) {
    await button(phone, row).tap()
    const popup = phone.page.getByRole('dialog', { name: title })
    // The rows of a wheel overlap.
    await popup.getByText(name).first().dispatchEvent('click')
    await popup.getByRole('button', { name: '确定' }).tap()
    // The popup has to be gone before the next step, or it would catch the tap meant for the row
    // below.
    await popup.waitFor({ state: 'hidden' })
  }
  async function open() {
    await phone.visit('/qvapp-aicard/visitorOrder/next?goBack=-1')
    await choose(/^沟通类型/, '沟通类型', '接待')
  }
  async function enter(number: string, area?: string) {
    // The area comes before the number. Customers whose code is not in the table of areas have
    // none passed, and the form keeps its default.
    if (area) await choose(/^地区/, '选择地区', area)
    await button(phone, /^手机号/).tap()
    const popup = phone.page.getByRole('dialog', { name: '手机号' })
    await popup.getByLabel('输入手机号').fill(number)
    await popup.getByRole('button', { name: '确定' }).tap()
    await popup.waitFor({ state: 'hidden' })
  }
  // The other way to a customer: a search by name in the list, for those whose number can't be
  // typed in.
  async function pick(name: string) {
    await button(phone, '选择已有客户').tap()
    await phone.top.getByPlaceholder('搜索客户姓名、手机号、画像信息').fill(name)
    await button(phone, '查询').tap()
    await phone.top.getByRole('radio', { name: new RegExp(`^${name}`) }).tap()
    await button(phone, '确认').tap()
  }
  // The pattern requires the path to end after "visit" or to go on with a query, so requests to
  // longer paths don't count as the creation.
  const create = () => save(phone, '创建', /\/app\/visit(\?|$)/)

  // The callback gets the customer as stored before and returns the fields that are expected to
  // differ afterwards.
  it.each(customersBut('1101', 'joint, of the pool'))('%s', (kind, customer) =>
    expectChanges(manager, customer, async before => {
      const { name, phone: number, areaCode } = customer
      await open()
      // A number that isn't 8 to 11 plain digits can't be entered, and the area code 0065 is
      // missing from the table above, so these customers are picked by name. The others are found
      // by their number; one from Taiwan gets a leading zero, so 912345678 is typed as 0912345678.
      if (!/^\d{8,11}$/.test(number) || areaCode === '0065') await pick(name)
      // As people there write it.
      else await enter(kind === 'from Taiwan' ? `0${number}` : number, areas[areaCode])
      // A customer of somebody else needs one more confirmation before the form goes on.
      if (kind === 'of a colleague') await button(phone, '确认并继续创建').tap()
      await phone.top.getByText('已关联').waitFor()
      const visited = { visitStatus: before.visitStatus + 1 }
      // Nobody fills in a profile that they can't read.
      if (kind === 'of a colleague') await phone.top.getByText('无法查看').waitFor()
      else Object.assign(visited, await tickFocus(phone, before))
      await create()
      // A customer who has a consultant keeps them, even when another one creates the visit. One
      // without gets the consultant who is signed in.
      return { ...visited, saleId: before.saleId || '79011', cusStage: 1 }
    }),
  )

  // Each further run of the test in the same process takes the next number, 13955570002 after
  // 13955570001, since a number that is already known would find the customer made before.
  let made = 0
  it('who is new', async () => {
    const number = String(13955570001 + made++)
    await open()
    await enter(number)
    await phone.top.getByLabel('客户姓名').fill('Alexandra Konstantinova')
    const entered = await tickFocus(phone, {})
    const visitId = await create()
    // Creating the visit returns the id of the visit, so the new customer's id has to be looked up
    // through it.
    const id = await readRecord(phone, `/ai-voice/visit/customer-id?visitId=${visitId}`)
    expect(await readCustomer(manager, idsWith(id))).toMatchObject({
      ...entered,
      name: 'Alexandra Konstantinova',
      phone: number,
      saleId: '79011',
      visitStatus: 1,
    })
  })
})

// Who has no number must be given one in the form.
describe('form of a customer', () => {
  it.each(customersBut('1101', 'without a number'))('%s', (_, customer) =>
    expectChanges(manager, customer, async before => {
      // The consultant edits their own customers, and the manager the rest.
      const editor = customer.consultantId === '9011' ? phone : manager
      await editor.visit(`/qvapp-customer/customer/edit?vorId=${customer.vorId}`)
      const entered = await tickFocus(editor, before)
      await save(editor, '保存', /phone\/update\/v2/)
      // Only the ticked option may differ. The form sends the other fields back too, so this also
      // shows that it loads and returns them unharmed.
      return entered
    }),
  )

  let made = 0
  it('who is new, with a long name and note', async () => {
    const { top } = phone
    const name = top.getByLabel('客户姓名')
    const note = top.getByLabel('备注', { exact: true })
    // The note repeats eleven characters 21 times, which makes 231, long enough to show a limit
    // that cuts it off.
    const texts = { name: 'Alexandra Konstantinova', note: '周末带父母来看样板间。'.repeat(21) }
    await phone.visit('/qvapp-customer/customer/create')
    await name.fill(texts.name)
    await top.getByLabel('手机号', { exact: true }).fill(String(13955580001 + made++))
    await top.getByRole('radio', { name: '女', exact: true }).tap()
    await note.fill(texts.note)
    const { vorId } = await save(phone, '保存', /customer\/create/)
    expect(await readCustomer(manager, idsWith(vorId))).toMatchObject(texts)

    await phone.visit(`/qvapp-customer/customer/edit?vorId=${vorId}`)
    // The text is extended at its end and not filled in anew. If the form had loaded a shortened
    // text, the exclamation mark would follow the wrong character in the stored one.
    await name.press('End')
    await name.pressSequentially('!')
    await note.press('End')
    await note.pressSequentially('!')
    await save(phone, '保存', /phone\/update\/v2/)
    expect(await readCustomer(manager, idsWith(vorId))).toMatchObject({
      name: `${texts.name}!`,
      note: `${texts.note}!`,
    })
  })
})

describe('call to a customer', () => {
  // So many new calls would push all others off the first page of follow-ups, which other tests look at.
  beforeAll(() =>
    phone.page.route('**/follow/phone-record*', route => route.fulfill({ json: { code: '0' } })),
  )
  // Lists only the kinds whose dialled number isn't simply the stored phone: those with an area
  // get an international prefix, and the last two are completed by hand.
  const dialled: Record<string, string> = {
    'from Hong Kong': '+85291345678',
    'from Taiwan': '+886912345678',
    'from Singapore': '+6581234567',
    'with a hidden number': '13755506120',
    'without a number': '13788102264',
  }
  // What has to be typed before the call. For the hidden number it is just the four covered
  // digits, which turn 137****6120 into 13755506120; without a number it is the whole one.
  const typed: Record<string, string> = { 'with a hidden number': '5550', 'without a number': '13788102264' }

  it.each(customersBut('1101', 'of a colleague', 'of the pool', 'joint, of the pool'))(
    '%s',
    (kind, customer) =>
      expectChanges(manager, customer, async () => {
        await phone.visit(`/qvapp-customer/detail/index?id=${customer.vorId}`)
        await button(phone, '拨打电话').tap()
        // A virtual number can't be called, so the case ends with the message, and nothing about
        // the customer may change.
        if (kind === 'with a virtual number') {
          await phone.toast('虚拟手机号不支持拨打')
          return {}
        }
        const dialog = phone.top.getByRole('dialog').last()
        if (typed[kind]) await dialog.getByRole('textbox').first().fill(typed[kind])
        await dialog.getByRole('button', { name: /拨打$/ }).tap()
        const number = dialled[kind] ?? customer.phone
        // Exactly one call is expected, so a second one or a wrong prefix fails. The list is
        // polled because the call follows the tap with a delay.
        await expect.poll(() => callsOf(phone)).toEqual([number])
        // A number completed by hand is also stored with the customer, while a plain call leaves
        // the record as it was.
        return typed[kind] ? { phone: number } : {}
      }),
  )
})

describe('allotting a customer', () => {
  it.each(customersBut('1101'))('%s', (_, customer) =>
    expectChanges(manager, customer, async () => {
      await manager.visit(`/qvapp-customer/detail/index?id=${customer.vorId}`)
      // The first match is the menu of the page itself, which holds the entry tapped next.
      await manager.top.getByRole('button', { name: '更多' }).first().tap()
      await button(manager, '重分配客户').tap()
      await manager.page.getByRole('dialog', { name: '重分配客户' }).getByText('秦悦').tap()
      await save(manager, '确认分配', /update-batch/)
      // The id stands for the consultant chosen in the dialog, whoever had the customer before.
      return { saleId: '79012', cusStage: 1 }
    }),
  )

  // Only reads, so it depends on the cases above having run: allotting one member must have moved
  // the others of the group to the same consultant.
  it('takes the whole joint group along', async () => {
    for (const name of ['娄知行', '芮青'])
      expect(await readCustomer(manager, customerOf('1101', name))).toMatchObject({ saleId: '79012' })
  })
})
