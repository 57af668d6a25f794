/** A tenant can hide whole phone numbers in the sales module's lists and searches. The sample tenant does. */
import { afterAll, expect, it } from 'vitest'
import { type Account, moduleAccounts } from '../backend/tour'
import { world } from '../backend/world'
import { appUrl, openPhone, type Phone } from './phone'

const { consultant, desk, manager, teamLeader } = moduleAccounts
const module = '/qvapp-vrz/qvappPage'
/**
 * One phone for each account, shared by the cases of the table. The map holds promises, so
 * `afterAll` can wait for them together.
 */
const phones = new Map<Account, Promise<Phone>>()
// The lists of errors outlive their pages, so they are compared after everything is closed and a
// failure leaves no phone open.
afterAll(async () => {
  const used = await Promise.all(phones.values())
  await Promise.all(used.map(phone => phone.close()))
  expect(used.flatMap(({ errors }) => errors)).toEqual([])
})

/**
 * Searches by the whole number of a sample customer. What is typed into a field is no part of
 * `innerText`, so it does not upset the check for whole numbers.
 */
const searchNumber = async ({ top }: Phone) => {
  await top.getByRole('searchbox').fill(world.customers.ofEstate('1102')[0].phone)
  await top.getByRole('searchbox').press('Enter')
}
/**
 * Goes from a unit for sale to the choice of its buyer. The wait for the address matters: `top` is
 * looked up anew at each use and would otherwise still find the page before.
 */
async function chooseBuyer({ page, top }: Phone) {
  await top.locator('.cell', { hasText: '待售' }).first().tap()
  await top.getByRole('button', { name: '认购', exact: true }).tap()
  await page.waitForURL(/chooseCustomer/)
}

// Each row names the account, the page and, where the numbers show only after some steps, a
// function that takes them.
it.each<[account: Account, url: string, prepare?: (phone: Phone) => Promise<void>]>([
  [manager, `${module}/managerpages/searchStateUser/index?keyword=138`],
  [manager, `${module}/pages/statistic-customer-list/index`],
  [teamLeader, `${module}/pages/statistic-customer-list-analyze/index`],
  [manager, '/vorenza/qv-base/pages/messageCenter/transactions/index-unocss'],
  [desk, `${module}/pages/signDesk/signDesk`],
  [consultant, `${module}/pages/customer/overdueList?overdueType=follow`],
  [consultant, `${module}/pages/searchUser/index?keyword=13`],
  [consultant, `${module}/pages/searchByAll/index-unocss`, searchNumber],
  [
    consultant,
    `${module}/pages/salesControl/viewManager?kind=KIND_RESIDENCE&buildId=5602000005`,
    chooseBuyer,
  ],
  ['consultant', `${module}/pages/clues/index`],
  [
    'consultant',
    `${module}/pages/customer/unionCustomer/index?oppId=40100001&cusId=50100001&masterOppId=40100001&groupId=null`,
  ],
])('hides the middle of each number from the %s at %s', async (account, url, prepare) => {
  // The first case of an account opens its phone, and later ones only visit another page with it.
  if (!phones.has(account)) phones.set(account, openPhone({ as: account }))
  const phone = (await phones.get(account))!
  await phone.visit(url)
  await prepare?.(phone)
  // Accepts both forms, 138####0042 and 138 0000 0042, so that a whole number fails the checks
  // below with its text and not by a timeout.
  await phone.top
    .getByText(/1\d\d ?(?:####|\d{4}) ?\d{4}/)
    .first()
    .waitFor()
  // Both checks are needed: a page without numbers would pass the second one alone, and a page
  // that hides only some would pass the first.
  const text = await phone.top.innerText()
  expect(text).toMatch(/1\d\d####\d{4}/)
  expect(text.match(/1\d\d ?\d{4} ?\d{4}/g)).toBeNull()
})

// The two switches differ in both cases, so a page that followed the other one's switch would
// fail.
it.each([
  { viewList: 1, viewDetail: 0 },
  { viewList: 0, viewDetail: 1 },
])('shows whole numbers where the tenant allows them: %j', async switches => {
  const phone = await openPhone({ as: '13800000041' })
  // With 1 the number is whole and spaced, as 138 0000 0041, with 0 its middle is hidden, as
  // 138####0041.
  const numberFor = (mayBeWhole: number) => (mayBeWhole ? /1\d\d \d{4} \d{4}/ : /1\d\d####\d{4}/)
  // No other test reads this tenant's numbers.
  await phone.page.request.post(appUrl('/local-backend/tenants/12/biz-config'), { data: switches })
  await phone.visit(`${module}/managerpages/managerList/teamList`)
  const card = phone.top.locator('.customer-item').first()
  // The tap is a check too, since it finds the card only by a number in the expected form.
  await card.getByText(numberFor(switches.viewList)).tap()
  await phone.page.waitForURL(/customerCluesDetail/)
  await phone.top.locator('.phone-line').getByText(numberFor(switches.viewDetail)).first().waitFor()
  await phone.close()
})
