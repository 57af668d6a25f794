/** The sales module's filter bar and allocation, against the local back end. */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openPhone, type Phone } from './phone'

let phone: Phone
beforeAll(async () => {
  phone = await openPhone({ as: 'manager' })
})
afterAll(() => phone.close())

const dialog = (name: string) => phone.page.getByRole('dialog', { name })
/**
 * A string name matches a part of the label, so 认知途径 also finds the button once it reads 认知途径 3.
 * Where a longer label would match too, a pattern with ^ and $ is passed.
 */
const tap = (role: 'button' | 'checkbox' | 'radio' | 'tab', name: string | RegExp) =>
  phone.page.getByRole(role, { name }).last().tap()
const toast = (text: string) => phone.page.getByText(text, { exact: true }).last().waitFor()
const result = async () => JSON.parse(await phone.top.locator('output').innerText())

it('keeps a filter that is confirmed unchanged, and changes none during a batch', async () => {
  await phone.visit('/dev/gallery/index?section=SalesFilters')
  await tap('button', '认知途径')
  await tap('tab', '线上')
  await tap('checkbox', '全部')
  await tap('checkbox', '公众号')
  await tap('button', '确定')
  await expect.poll(result).toMatchObject({ knowWays: ['6231', '6232', '6223'] })

  await tap('button', '认知途径 3')
  await tap('button', '确定')
  // An unchanged filter gives no new result to poll for, so the closed dialog is the sign that the
  // confirmation has been handled.
  await dialog('认知途径').waitFor({ state: 'hidden' })
  expect(await result()).toMatchObject({ knowWays: ['6231', '6232', '6223'], sortTime: { value: 1 } })

  await tap('checkbox', '批量选择')
  await tap('button', '认知途径')
  await tap('button', '重置')
  await tap('button', '确定')
  await toast('正在批量选择，请勿更改筛选条件')
  // A refused change leaves the dialog open, and the three ids chosen earlier stay in force
  // despite the reset.
  expect(await dialog('认知途径').isVisible()).toBe(true)
  expect((await result()).knowWays).toHaveLength(3)
  expect(phone.errors).toEqual([])
})

it('a long filter takes a tap right after a scroll, and opens each group at its top', async () => {
  // A hundred entries make the list long enough to scroll. Both groups share them, so the second
  // group could inherit the first one's scroll position.
  const children = Array.from({ length: 100 }, (_, id) => ({ id, name: `来源${id}` }))
  const data = ['渠道', '活动'].map(name => ({ id: name, name, children }))
  await phone.page.route('**/channelTree*', route => route.fulfill({ json: { code: '0', data } }), {
    times: 1,
  })
  await phone.visit('/dev/gallery/index?section=SalesFilters')
  await tap('button', '客户来源')
  // The match is exact because 来源5 is also the start of 来源50 to 来源59.
  const entry = dialog('客户来源').getByRole('checkbox', { name: '来源5', exact: true })
  // The check runs inside the page, so that it comes right after the scroll, without the waiting
  // that Playwright does before a tap.
  const hits = await entry.evaluate(async row => {
    const list = row.closest<HTMLElement>('.chooser > div')!
    // The listener is added before the position changes. The scroll event comes later, with a
    // frame, and one more frame passes before the row is measured.
    const scrolled = new Promise(done => list.addEventListener('scroll', done, { once: true }))
    list.scrollTop = 100
    await scrolled
    await new Promise(requestAnimationFrame)
    const { x, y } = row.getBoundingClientRect()
    // elementFromPoint ignores elements without pointer events. The row must be hit while the list
    // is open and must inherit none from it afterwards; a row that set its own value would still
    // take taps in a closing popup.
    const isHit = () => row.contains(document.elementFromPoint(x + 20, y + 20))
    const whileOpen = isHit()
    // As a closing popup does.
    list.style.pointerEvents = 'none'
    return [whileOpen, isHit()]
  })
  expect(hits).toEqual([true, false])
  await tap('tab', '活动')
  const all = dialog('客户来源').getByRole('checkbox', { name: '全部', exact: true })
  // The first group was left scrolled by 100, so 0 shows that changing the tab starts the list
  // anew.
  expect(await all.evaluate(row => row.parentElement!.scrollTop)).toBe(0)
})

it('marks the custom period only once the calendar is confirmed', async () => {
  await phone.visit('/dev/gallery/index?section=SalesFilters')
  const custom = phone.top.getByRole('tab', { name: '自定义' })
  await custom.tap()
  await dialog('选择日期').waitFor()
  // The tap has opened the calendar but chosen no dates yet, so the tab must not be marked.
  expect(await custom.getAttribute('aria-selected')).toBe('false')
  await tap('button', '确定')
  await expect.poll(result).toMatchObject({ period: { index: 7, data: { period: 6 } } })
})

it('allocates a whole joint group from the page, after the confirmation', async () => {
  await phone.visit('/qvapp-vrz/qvappPage/managerpages/allocation/index?oppId=40100039&cusId=50100039')
  await phone.page.getByText('整组客户都会被统一分配给置业顾问').waitFor()
  await tap('button', '确定')
  await phone.top.getByRole('searchbox').fill('12')
  // Two digits are not enough to search with. They do not narrow the list either, as the
  // consultant is still found under the team's tab below.
  expect(await phone.top.getByRole('button', { name: '搜索' }).isDisabled()).toBe(true)
  await tap('tab', '销售二组')
  await tap('radio', '宋清和')
  await tap('button', '分配给宋清和')
  // The dialog must count the three secondary customers, although the address names only one
  // customer.
  await dialog('分配联名客户').getByText('共3位从客户').waitFor()
  await tap('button', '确定')
  await phone.top.getByText('当前顾问：宋清和').waitFor()
})

it('shares a batch among the chosen consultants, and keeps the choice when that fails', async () => {
  await phone.visit('/dev/gallery/index?section=SalesCustomers')
  await tap('radio', '批量分配')
  await tap('button', /^分配$/)
  await toast('请选择置业顾问')
  await tap('checkbox', '方小满')
  await tap('checkbox', '韩知远')
  await dialog('选择置业顾问').getByText('每人约 2 组').waitFor()

  // The first request fails and the second reaches the back end. Nobody is ticked again in
  // between, so the names in the second body prove that the choice was kept.
  await phone.page.route(
    '**/client-batch-assign*',
    route => route.fulfill({ json: { code: '1', msg: '顾问已离职' } }),
    { times: 1 },
  )
  await tap('button', /^分配$/)
  await toast('顾问已离职')
  const sent = phone.page.waitForRequest('**/client-batch-assign*')
  await tap('button', /^分配$/)
  const body = (await sent).postDataJSON()
  // The list must match in length and order, so exactly these two consultants are sent.
  expect(body).toMatchObject({ estateId: '5101', sales: [{ saleName: '方小满' }, { saleName: '韩知远' }] })
  expect(body).not.toHaveProperty('assignWay')
  await dialog('选择置业顾问').waitFor({ state: 'detached' })
})

it('moves a customer to the public pool with a reason, which the log then shows', async () => {
  await phone.visit('/dev/gallery/index?section=SalesCustomers')
  await tap('radio', '移入公客池')
  await tap('button', '确定')
  await toast('请输入移入公客池原因')
  await tap('radio', '踩盘')
  await tap('radio', '已购房')
  await tap('button', '确定')
  // The log's dialog has a name that contains this one, so this wait has to come before the log is
  // opened.
  await dialog('移入公客池').waitFor({ state: 'detached' })
  await tap('radio', '公客池详情')
  // The log shows both chosen reasons run together, without a separator.
  await dialog('移入公客池详情').getByText('踩盘已购房').waitFor()
})
