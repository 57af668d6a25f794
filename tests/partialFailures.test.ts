/** A request that fails or is slow takes only its own part of the page. */
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import { moduleAccounts } from '../backend/tour'
import { agents } from '../backend/world/sales/agents'
import { openPhone, type Phone } from './phone'

/**
 * Makes single requests fail, be refused or wait, and checks that the rest of the page still works
 * and that trying again or coming back succeeds. The tests share one phone and run in order; two
 * of them replace it with one for another account, so the tests after them and afterAll use
 * whichever was opened last. beforeEach removes the routes, so no failure reaches the next test. A
 * route must be set before the visit or tap that causes its request.
 */
let phone: Phone
beforeAll(async () => {
  phone = await openPhone({ as: 'manager' })
})
// Handlers may still be at work when their routes are removed; their late errors are ignored.
beforeEach(() => phone.page.unrouteAll({ behavior: 'ignoreErrors' }))
afterAll(() => phone.close())

const button = (name: string | RegExp) => phone.top.getByRole('button', { name })
const see = (text: string | RegExp) => phone.top.getByText(text).first().waitFor()
/**
 * Without times every matching request gets this answer. With 1, the second goes through to the
 * back end, which is how a retry succeeds.
 */
const answer = (url: string, json: object, times?: number) =>
  phone.page.route(url, route => route.fulfill({ json }), { times })
/**
 * These are failures in the body only: the HTTP status stays 200.
 */
const failed = { code: '500', msg: '服务繁忙' }
/**
 * The message is empty, so the text that a page shows for it must be its own.
 */
const refused = { code: '403', msg: '' }

it('a report without its preferences', async () => {
  await answer('**/report/get-preference-config*', failed)
  await phone.visit('/qvapp-aicard/managePaper/managePaper?reportId=9211010')
  await see('录音覆盖率')
})

it('a shared summary whose link is checked by a failing server', async () => {
  await phone.page.route('**/share/base/case/find/token*', route => route.fulfill({ status: 502 }), {
    times: 1,
  })
  await phone.visit('/qvapp-aicard/summary-share/index?token=sample-summaries&summaryId=420100001201')
  await button('重新加载').tap()
  await see('一句话结论')
})

it('a visit without its salesperson', async () => {
  await answer('**/customer/detail/track-user-info*', failed, 1)
  await phone.visit('/qvapp-customer/detail/index?id=10100006')
  await phone.top.locator('.track-row b').nth(1).tap()
  await phone.top.locator('.user-bar').getByText('加载失败，点击重试').tap()
  // The name must be filled in and without a hyphen: "--" or an empty text would not pass.
  await expect.poll(() => phone.top.locator('.user-bar b').innerText()).toMatch(/^[^-]+$/)
})

it.each([
  ['**/compare?*', '沟通能力', '成交能力'],
  ['**/compare/deal-capability?*', '成交能力', '沟通能力'],
])('a comparison of two staff members of which %s is refused', async (url, tab, other) => {
  await answer(url, refused)
  await phone.visit('/qvapp-sales-center/pages/staff/compare/index?targetUserId=9001')
  await button(/选择员工/).tap()
  const sheet = phone.page.getByRole('dialog')
  await sheet.getByRole('radio').first().tap()
  await sheet.getByText('确定').tap()
  await phone.top.getByRole('tab', { name: tab }).tap()
  await see('无权查看所选两名员工的对比结果')
  // The refusal must stay in its own tab, while the other still lists its rows.
  await phone.top.getByRole('tab', { name: other }).tap()
  await phone.top.locator('.staff-line').first().waitFor()
})

it('a follow-up whose chosen model has no result, and its transcript', async () => {
  await phone.visit('/qvapp-follow/follow-details/follow-details?lastFollowId=795000005')
  await see('执行率')
  // Set only after the first analysis is on the page, so that the empty result belongs to the
  // model chosen next.
  await answer('**/follow/detail/section*', { code: '0', data: { sections: { analysis_buckets: null } } })
  const change = phone.top.locator('.card', { hasText: '分析模型' }).getByRole('button').first()
  await change.tap()
  await phone.page.getByRole('dialog').getByRole('button', { name: '确定' }).tap()
  await see('暂无分析数据')
  // Opening the choice again and cancelling it must leave the page usable, with the transcript
  // still in reach.
  await change.tap()
  await phone.page.getByRole('dialog').getByRole('button', { name: '取消' }).tap()
  await button('查看原文').tap()
  await phone.top.getByRole('tab', { name: '原文', selected: true }).waitFor()
})

it('a search, whose failure is said once: by the page, else by a toast', async () => {
  await phone.close()
  phone = await openPhone({ as: moduleAccounts.channelAgent })
  const { page } = phone
  await phone.visit('/qvapp-marketing/marketingPages/myTeamSearch/index')
  // The handle refers to an array that lives in the page and keeps growing, so even a toast that
  // has gone by the time of the check is found.
  const toasts = await page.evaluateHandle(() => {
    const texts: string[] = []
    new MutationObserver(() => {
      const toast = document.querySelector('.van-toast')?.textContent
      if (toast) texts.push(toast)
    }).observe(document, { subtree: true, childList: true })
    return texts
  })
  const search = async (name: string) => {
    await phone.top.getByRole('searchbox').fill(name)
    await phone.top.getByRole('searchbox').press('Enter')
  }
  const request = '**/get-team-person-and-offline*'
  await answer(request, failed, 1)
  const [{ name }] = agents.recruitedBy('1102', '9038')
  await search(name)
  await see('服务繁忙')
  // Faster than any finger, a tap would come before the app has looked whether the page shows the failure.
  await page.evaluate(() => new Promise(done => setTimeout(done, 100)))
  await button('重新加载').tap()
  await see(name)
  // The page has shown this failure itself, so no toast may have appeared.
  expect(await toasts.jsonValue()).toEqual([])
  // The people found before stay on the page.
  await answer(request, failed, 1)
  await search('秦')
  await phone.toast('服务繁忙')
})

it('a filtered list that loads again on return', async () => {
  await phone.close()
  phone = await openPhone({ as: 'consultant' })
  const { page, top } = phone
  /** Holds the answers until `go`. */
  function hold() {
    // The promise's executor runs at once, so go is already the real resolver when hold returns
    // it.
    let go = () => {}
    const held = new Promise<void>(resolve => (go = resolve))
    const asked = new Promise<void>(resolve =>
      page.route('**/visits/page*', async route => {
        // Tells the test that the request has been made; its answer waits until go is called.
        resolve()
        await held
        await route.continue()
      }),
    )
    return { asked, go }
  }
  await phone.visit('/pages/selfCardBrowseList/selfCardBrowseList?cardId=11019001&groupType=TOTAL_QA')
  await see('条消息')
  await button('筛选').tap()
  await button(/看过\/问过/).tap()
  await page.getByRole('dialog').getByText('问过', { exact: true }).tap()
  await page.getByRole('button', { name: '确认' }).tap()
  // Held before the tap, so that the old rows can be seen to leave while the filtered ones are
  // still on their way.
  const filtered = hold()
  await button('完成').tap()
  await page.waitForURL(/BrowseList/)
  await filtered.asked
  await top.getByText('条消息').first().waitFor({ state: 'detached' })
  filtered.go()
  await top.getByText('条消息').first().tap()
  await page.waitForURL(/selfCardChat/)
  // The newest route is asked first, so this hold works although the earlier one is still
  // registered.
  const again = hold()
  await page.goBack()
  await again.asked
  // The rows must be there while the new answer is still held: on return the list is kept, not
  // emptied.
  await top.getByText('条消息').first().waitFor()
  again.go()
})
