/** The clue list far down: few cards are drawn, and a change stays in its place. */
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import { openPhone, type Phone } from './phone'

let phone: Phone
/** The pages of the list that were requested. */
const asked: number[] = []
beforeAll(async () => {
  phone = await openPhone({ as: 'manager' })
  // The listener stays for the whole file and adds to one array, so each test empties it just
  // before the step whose requests it counts.
  phone.page.on('request', request => {
    if (request.url().includes('/clue/page')) asked.push(request.postDataJSON().page)
  })
})
afterAll(() => phone.close())

const cards = () => phone.top.locator('article')
const scroll = (top: number) =>
  phone.top.locator('.page-scroller').evaluate((area, to) => area.scrollTo(0, to), top)

beforeEach(async () => {
  await phone.visit('/qvapp-customer/clue/index')
  await cards().first().waitFor()
  asked.length = 0
})

/**
 * One jump isn't enough: each page that arrives makes the list longer, so the jump is repeated
 * until the end mark shows.
 */
async function goDeep() {
  const isOver = async () => {
    await scroll(99_999)
    return phone.page.getByText('没有更多了').isVisible()
  }
  await expect.poll(isOver, { timeout: 30_000 }).toBe(true)
}

it('draws few cards, and searches while somebody types', async () => {
  await goDeep()
  // Page 1 was asked for before the array was emptied, so scrolling starts at 2 and must neither
  // skip nor repeat a page.
  expect(asked.slice(0, 3)).toEqual([2, 3, 4])
  expect(await cards().count()).toBeLessThan(20)
  asked.length = 0
  await phone.page.getByPlaceholder('搜索姓名或手机号').fill('没有这个人')
  await phone.page.getByText('没有符合条件的线索').waitFor()
  // The text arrives as one input, and the search must start over at page 1 with a single request.
  expect(asked).toEqual([1])
})

it('renews the clue that was changed, and asks for no other page', async () => {
  const { page } = phone
  await goDeep()
  await scroll(6000)
  await page.waitForTimeout(200)
  // This locator is evaluated anew at each use and filters by status. Once the clue is invalid it
  // would point to another card, so the name is read first and the card is found by it from then
  // on.
  const card = cards()
    .filter({ hasText: /跟进中|待跟进/ })
    .nth(2)
  const name = await card.locator('strong').innerText()
  const same = cards().filter({ hasText: name }).first()
  asked.length = 0
  await same.getByLabel('更多').tap()
  await page.getByText('置为无效').tap()
  await page.getByText('确认无效').tap()
  await same.getByText('无效', { exact: true }).waitFor()
  expect(asked).toHaveLength(1)
})
