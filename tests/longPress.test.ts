/** Long presses by touch: the click that ends one reaches neither the popup nor what was held. */
import { afterEach, expect, it } from 'vitest'
import type { Account } from '../backend/tour'
import { openPhone, type Phone } from './phone'

/**
 * The tests use different accounts, so each opens its own phone through `open`.
 */
let phone: Phone
afterEach(() => phone.close())

async function open(as: Account, route: string) {
  phone = await openPhone({ as })
  await phone.page.addInitScript(() => {
    // The script runs in each new document before the page's own scripts, so the app finds the
    // values for both guides at its start. A blank page has no storage to write to and would
    // throw.
    if (location.protocol === 'about:') return
    for (const guide of ['aiListGuide', 'quantumIndexGuide'])
      localStorage.setItem(`app:_PERSIST_VALUE_NOT_CLEAR_${guide}`, 'false')
  })
  await phone.visit(route)
}

const dialog = () => phone.page.getByRole('dialog')
/** Longer than a popup takes to close. */
const settled = () => phone.page.waitForTimeout(500)

it('pins an agent, and renames and removes entrances on the customer page', async () => {
  // No other test pins anything for this consultant.
  await open('13800000015', '/qvapp-resources/ai/aiList')
  const { page, top } = phone
  const agent = top.locator('.agent-row').first()
  const name = await agent.locator('.heading').innerText()
  await phone.hold(agent)
  // The next visit leaves this page, so the pinned entry has to be saved before. The wait starts
  // ahead of the tap that sends the request.
  const saved = page.waitForResponse('**/top-up/save*')
  await dialog().getByText('添加置顶入口').tap()
  await saved

  await phone.visit('/qvapp-customer/customer/index')
  const shortcut = (label: string) => top.locator('.shortcuts').getByText(label, { exact: true })
  await phone.hold(shortcut(name))
  await dialog().getByText('取消置顶').tap()
  await shortcut(name).waitFor({ state: 'detached' })
  await phone.hold(shortcut('线索'))
  await dialog().getByText('重命名').tap()
  // Gives the menu time to close and a late click time to show its effect before the name is
  // typed.
  await settled()
  await page.getByPlaceholder('请输入名称').fill('我的线索')
  await page.getByRole('button', { name: '确定', exact: true }).tap()
  await shortcut('我的线索').waitFor()
  // Holding an entrance must not follow it as a tap would, so the page is still the list of
  // customers.
  expect(page.url()).toContain('/qvapp-customer/customer/index')
  expect(phone.errors).toEqual([])
})

// The last column finds what is held: the title of a card in the first two cases, the comment
// itself in the third.
it.each([
  ['a board card', '/qvapp-quantum/index', '.board-card h3'],
  ['a data card', '/qvapp-vuredir/index', '.data-card h3'],
  ['a comment', '/qvapp-sales-center/pages/staff/detail/index?targetUserId=9001&tab=comment', '.comment'],
])('keeps the menu of %s open', async (_, route, held) => {
  await open('manager', route)
  const address = phone.page.url()
  await phone.hold(phone.top.locator(held).first())
  // A click that follows the release would do its harm within this time. After it, exactly one
  // dialog must be open, and the address must not have changed.
  await settled()
  expect(await dialog().count()).toBe(1)
  expect(phone.page.url()).toBe(address)
})
