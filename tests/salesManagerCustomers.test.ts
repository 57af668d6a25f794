/** The sales manager's work on customer cards, and what the pages do when the server refuses or is away. */
import { afterAll, afterEach, beforeAll, expect, it, onTestFinished } from 'vitest'
import { moduleAccounts } from '../backend/tour'
import { openPhone, type Phone } from './phone'

const managerPages = '/qvapp-vrz/qvappPage/managerpages'
let phone: Phone
beforeAll(async () => {
  phone = await openPhone({ as: moduleAccounts.manager })
})
// The phone is shared, so a route left behind by a failed test would also answer requests in the
// next one.
afterEach(() => phone.page.unrouteAll())
afterAll(() => phone.close())

const say = (text: string) => phone.page.getByText(text, { exact: true }).last().waitFor()
const tap = (name: string) => phone.page.getByRole('button', { name, exact: true }).last().tap()
const cards = () => phone.top.locator('.customer-item')
/**
 * The first card's phone number serves as its identity: a changed number means that another card
 * has moved up.
 */
const phoneOfFirst = () => cards().first().locator('.phone').innerText()

it('keeps a card that the server refuses to move, and removes it once the move succeeds', async () => {
  const { page } = phone
  await phone.visit(`${managerPages}/managerList/index?type=3`)
  await phone.top.getByRole('tab', { name: '首访' }).tap()
  // The number is read only once the filtered list is there, or it could belong to a card of the
  // unfiltered one.
  await cards().first().getByText('首访').waitFor()
  const first = await phoneOfFirst()
  // Both attempts take the same steps, so only the server's answer differs between them.
  async function moveToDustbin() {
    await cards().first().getByRole('button', { name: '更多' }).tap()
    await tap('移入垃圾箱')
    await tap('确定')
  }

  // This refusal has no limit on its use and lasts until unrouteAll lets the second attempt
  // through.
  await page.route('**/change-phase', route =>
    route.fulfill({ json: { code: '400', msg: '客户正在接待中' } }),
  )
  await moveToDustbin()
  await say('客户正在接待中')
  expect(await phoneOfFirst()).toBe(first)

  await page.unrouteAll()
  await moveToDustbin()
  await say('操作成功～')
  // The card may leave a little after the message appears, so the number is polled.
  await expect.poll(phoneOfFirst).not.toBe(first)
  expect(phone.errors).toEqual([])
})

it('selects the whole result, and restores a customer chosen before sorting from the dustbin', async () => {
  const { page, top } = phone
  await phone.visit(`${managerPages}/managerList/index?type=2`)
  // Everything but the digits is removed, so 共 12 组 gives 12.
  const total = Number((await top.getByText(/^共 \d+ 组$/).innerText()).replace(/\D/g, ''))
  await tap('批量操作')
  await tap('恢复客户')
  await say('请选择操作卡片')
  await top.getByRole('checkbox', { name: '全选' }).tap()
  await say(`已选 ${total} 组`)
  // The second tap clears the selection again, so that the card tapped next is the only one
  // chosen.
  await top.getByRole('checkbox', { name: '全选' }).tap()

  const first = await phoneOfFirst()
  await cards().first().tap()
  // The wait is set up before the sort is changed and accepts only an answer to a request with
  // sort 1. The optional chaining covers requests without a body.
  const sorted = page.waitForResponse(answer => answer.request().postDataJSON()?.sort === 1)
  await tap('最新进入')
  await page.getByRole('dialog').getByText('最新新增').tap()
  await sorted
  // The count is checked after the newly sorted list has arrived, which shows that the selection
  // outlives the change of cards.
  await say('已选 1 组')
  await tap('恢复客户')
  await tap('确定')
  // This button comes back when the batch mode has ended.
  await top.getByRole('button', { name: '批量操作' }).waitFor()
  await expect.poll(phoneOfFirst).not.toBe(first)
})

it('finds a customer, keeps a suggestion that failed to save, and tells a lost connection from a refusal', async () => {
  const { page, top } = phone
  await phone.visit(`${managerPages}/customer/index`)
  await tap('请输入客户姓名或手机号')
  await page.getByRole('searchbox').fill('13')
  await page.keyboard.press('Enter')
  await top.getByRole('tab', { name: /跟进中 \d+/ }).tap()
  await cards().first().getByText('顾问：').waitFor()

  await cards().first().getByRole('button', { name: '更多' }).tap()
  await tap('盘客建议')
  const text = page.getByPlaceholder('请输入盘客建议')
  await text.fill('本周再约一次到访')
  // An aborted request fails as a lost connection does, with no answer at all, unlike the refusals
  // in the other tests, which arrive with a code and a message.
  await page.route('**/add-follow-suggestion', route => route.abort())
  await tap('确认')
  await say('网络开小差～')
  expect(await text.inputValue()).toBe('本周再约一次到访')
  await page.unrouteAll()
  // The same text is sent again without being retyped, and the input closes only now.
  await tap('确认')
  await text.waitFor({ state: 'hidden' })

  await page.route('**/userDetails', route => route.abort())
  await cards().first().locator('header').tap()
  await top.getByRole('button', { name: '重新加载' }).waitFor()
  // count does not wait, so it is read after the reload button has appeared. A lost connection
  // must not be shown as a customer who belongs to somebody else.
  expect(await top.getByText('当前客户不属于你').count()).toBe(0)
  await page.unrouteAll()
  await tap('重新加载')
  await top.getByRole('tab', { name: '成交信息' }).waitFor()
  expect(phone.errors).toEqual([])
})

it('lists all matches of a stage, and only those', async () => {
  await phone.visit(`${managerPages}/searchStateUser/index?keyword=138`)
  // The section is found by its heading, because each stage may have a 更多 button of its own.
  const pool = phone.top.locator('section', { has: phone.page.getByRole('heading', { name: '公客池' }) })
  await pool.getByRole('button', { name: '更多' }).tap()
  await phone.top.getByRole('tab', { name: /公客池 \d+/, selected: true }).waitFor()
  expect(await phoneOfFirst()).toMatch(/^138/)
})

it('keeps the chosen filter when a status chip is added, and ticks a whole team for allocation', async () => {
  const { page, top } = phone
  await phone.visit(`${managerPages}/managerList/index?type=1`)
  await cards().first().waitFor()
  await top.getByText('筛选', { exact: true }).tap()
  await page.getByRole('checkbox', { name: '到访分配' }).tap()
  await page.getByRole('dialog').getByRole('button', { name: /^确/ }).tap()
  // Confirming the filter may also send a request to this path. Requiring a non-empty cusStatus
  // picks out the one that the chip causes.
  const request = page.waitForRequest(
    one => one.url().endsWith('/manage') && one.postDataJSON().cusStatus.length,
  )
  await top.getByRole('tab', { name: '首访' }).tap()
  // assignWay comes from the filter and cusStatus from the chip, so finding both in one request
  // shows that neither replaced the other.
  expect((await request).postDataJSON()).toMatchObject({
    assignWay: ['到访分配'],
    cusStatus: [31],
    cusStage: [1],
    sort: 4,
    handleType: 5,
  })

  await cards().first().getByRole('button', { name: '分配' }).tap()
  const consultants = page.locator('.sale-cell')
  // The count below does not wait for cards, so at least one has to be there first.
  await consultants.first().waitFor()
  await page.getByRole('checkbox', { name: '全选' }).tap()
  await page.getByText(`已选 ${await consultants.count()} 人`).waitFor()
})

it('allots to a large team but for one consultant, who is searched for', async () => {
  const { page } = phone
  // The ids run from 0 to 29 and the names from 1 to 30, so the last one is 顾问30号.
  const people = Array.from({ length: 30 }, (_, at) => ({ saleId: `${at}`, name: `顾问${at + 1}号` }))
  await page.route('**/get-team-people?*', route => {
    // Without a search key the empty string matches every name and all 30 are returned, while
    // 顾问30号 matches just one.
    const key = new URL(route.request().url()).searchParams.get('searchKey') ?? ''
    const userSet = people.filter(({ name }) => name.includes(key))
    return route.fulfill({ json: { code: '0', data: { team: [{ name: '一组', userSet }] } } })
  })
  await page.setViewportSize({ width: 320, height: 568 })
  // The size is restored even if the test fails, because later tests would use the same phone.
  onTestFinished(() => page.setViewportSize({ width: 375, height: 812 }))
  await phone.visit(`${managerPages}/managerList/index?type=1`)
  await cards().first().getByRole('button', { name: '分配' }).tap()
  await page.locator('.sale-cell').first().waitFor()
  await page.getByRole('checkbox', { name: '全选' }).tap()
  await page.getByPlaceholder('搜索顾问姓名或手机号').fill('顾问30号')
  // Searching hides the first consultant from the results, but the remove button shows that the
  // choice still holds.
  await page.getByRole('button', { name: '移除顾问1号' }).waitFor()
  // All 30 were ticked, so this tap takes one off and leaves 29, including those the search has
  // hidden.
  await page.getByRole('checkbox', { name: '顾问30号' }).tap()
  await page.getByText('已选 29 人').waitFor()
})
