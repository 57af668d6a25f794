/** The agent chat and the AI reports, against the local back end's streams. */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openPhone, type Phone } from './phone'

let phone: Phone
// One phone serves the tests of this file, except the one on older history. Each test therefore
// opens its route itself, and conversations from earlier tests may still exist.
beforeAll(async () => {
  phone = await openPhone({ as: 'manager' })
})
afterAll(() => phone.close())

/**
 * Takes the last match, since the same words may stand in earlier turns, and allows 30 seconds for
 * an answer that is streamed. A text that is already on the page satisfies it at once.
 */
const see = (text: string | RegExp) => phone.page.getByText(text).last().waitFor({ timeout: 30_000 })
const tap = (name: string) => phone.top.getByRole('button', { name, exact: true }).last().tap()
async function say(text: string) {
  await phone.top.locator('textarea').fill(text)
  await tap('发送')
}

it('lets a manager choose a scope, compare, switch, answer a question and publish a comment', async () => {
  const { top, page } = phone
  await phone.visit('/qvapp-new-agent/employee-assistant/index')
  await top.getByRole('radio', { name: '销售二组' }).tap()
  await tap('分析销售二组')
  await tap('比较员工之间的差异')
  const boxes = top.getByRole('checkbox')
  await boxes.first().waitFor()
  // The name is read from the page and used for the switch below, so the test does not depend on
  // who is last in the list.
  const name = (await boxes.last().innerText()).trim()
  // A tap on a ticked box would clear it, so just the unticked ones are tapped.
  for (const box of [boxes.first(), boxes.last()]) if (!(await box.isChecked())) await box.tap()
  await tap('确认比较')
  await phone.toast('已确认员工比较范围')

  await say(`看看${name}`)
  await tap('确认切换')
  await phone.toast(`已切换到${name}`)
  await say('制定辅导计划')
  await see('这份计划按多长时间来安排？')
  await say('十天')
  await see('行动计划（十天）')
  await top.getByRole('button', { name: '重新生成' }).waitFor()

  await say('写一条评论')
  await see('评论草稿')
  // The wait begins before the text is sent; started afterwards, it could miss the request.
  const published = page.waitForRequest(/detail\/comments/)
  await say('确认，发布！')
  expect((await published).headers()['idempotency-key']).toMatch(/^evt_/)
  await phone.toast('评论已发布')
  // The typed confirmation works like the button: it publishes the draft and must not appear as a
  // message in the chat.
  expect(await top.getByText('确认，发布！').count()).toBe(0)
}, 120_000)

it('names the team of an employee whose name a colleague has, too, until the comment is published', async () => {
  const { top, page } = phone
  await phone.visit('/qvapp-new-agent/employee-assistant/index')
  await top.getByPlaceholder('搜索员工').fill('方小满')
  // Two employees share this name, so the team is part of the pattern; `\s*` allows for a line
  // break between the two.
  await top.getByRole('radio', { name: /方小满\s*销售二组/ }).tap()
  await tap('分析方小满')
  await say('写一条评论')
  await see('方小满 · 销售二组')
  const published = page.waitForRequest(/detail\/comments/)
  await tap('确认发布')
  // The id in the address shows that the comment went to the chosen employee and not to the
  // namesake.
  expect((await published).url()).toContain('/staff/9061/')
}, 60_000)

it('takes a typed text as the answer to the question that the last visit left open', async () => {
  const route =
    '/qvapp-new-agent/employee-assistant/index?entry_mode=manager_employee_detail&targetUserId=9012'
  await phone.visit(route)
  await say('制定下一步行动计划')
  await see('这份计划按多长时间来安排？')
  // Opens the route again while the question is unanswered. The question then comes from the
  // history, and '十天' still has to count as its answer.
  await phone.visit(route)
  await tap('下拉查看历史对话')
  await see('这份计划按多长时间来安排？')
  await say('十天')
  await see('行动计划（十天）')
}, 60_000)

it('retries, stops, and rejoins a run that is still active', async () => {
  const { top, page } = phone
  const route =
    '/qvapp-new-agent/employee-assistant/index?entry_mode=manager_employee_detail&targetUserId=9011'
  await phone.visit(route)
  await say('会超时吗')
  // The answer is still being written when the user stops it.
  await phone.fault({ path: '/new-agent/conversations/:conversationId/runs/:runId/retry', rest: 60_000 })
  await tap('重试')
  await see('先核对接')
  // Waits for the answer to the cancel request, so that the run is stopped before the next
  // question is prepared.
  const cancelled = page.waitForResponse(/\/cancel/)
  await tap('停止')
  await cancelled

  // Another device has started a run just before this question arrives.
  await phone.fault({ path: '/new-agent/conversations/:conversationId/runs/stream', rest: 8000 })
  // Sends the page's request once from the test itself, with the same headers and body, and then
  // lets the original through. The original thus meets a run that is already active. `times: 1`
  // leaves later requests alone.
  await page.route(
    '**/runs/stream',
    async intercepted => {
      const request = intercepted.request()
      const started = await fetch(request.url(), {
        method: 'POST',
        headers: request.headers(),
        body: request.postData(),
      })
      // Gives up reading this first stream, as its content is of no use here; the page has to
      // follow the run by itself.
      await started.body?.cancel()
      await intercepted.continue()
    },
    { times: 1 },
  )
  await say('有跟进风险吗')
  await see('排队中')
  await expect.poll(() => top.locator('[data-status="done"]').count(), { timeout: 40_000 }).toBe(2)

  await phone.visit(route)
  await tap('下拉查看历史对话')
  await see('本次分析未完成，请稍后重试。')
}, 120_000)

it('loads older history above without moving the rows on screen', async () => {
  // Uses a phone of its own for another account, and closes it at the end because `afterAll` knows
  // just the shared one.
  const own = await openPhone({ as: 'consultant' })
  await own.visit('/qvapp-new-agent/employee-assistant/index')
  await own.top.getByRole('button', { name: '下拉查看历史对话' }).tap()
  const older = own.top.getByRole('button', { name: '下拉查看更早的对话' })
  await older.scrollIntoViewIfNeeded()
  // Holds on to the row by its id. `.question` with `first()` would mean another row as soon as
  // older ones are inserted above.
  const row = own.top.locator(`#${await own.top.locator('.question').first().getAttribute('id')}`)
  const before = (await row.boundingBox())!.y
  await older.tap()
  await own.top.getByText('没有更早的对话了').waitFor()
  // Compares the row's place on screen before and after. The scroll position may be corrected a
  // moment after the rows arrive, hence the poll; less than two pixels of difference is accepted.
  await expect.poll(async () => Math.abs((await row.boundingBox())!.y - before)).toBeLessThan(2)
  expect(await own.top.locator('.question').count()).toBe(14)
  await own.close()
})

it('retracts the pull indicator when there is no history', async () => {
  const { top, page } = phone
  // The pull has to start after the page has received its answer about earlier turns, so the
  // response is awaited to its end, and the welcome after it.
  const counted = page.waitForResponse(/\/turns/)
  await phone.visit('/qvapp-new-agent/customer-assistant/index')
  await (await counted).finished()
  await top.locator('.welcome').waitFor()
  const device = await page.context().newCDPSession(page)
  // Raw touch events make a real drag, which a tap cannot. Without `y` the list of points is
  // empty, as the end of a touch requires.
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', y?: number) =>
    device.send('Input.dispatchTouchEvent', { type, touchPoints: y ? [{ x: 180, y }] : [] })
  await touch('touchStart', 300)
  // Nine moves from 320 to 560 take the finger 260 pixels below its start at 300.
  for (let y = 320; y <= 560; y += 30) await touch('touchMove', y)
  await touch('touchEnd')
  await phone.toast('暂无历史对话')
  await top.getByText('加载中...').waitFor({ state: 'detached' })
})

it('writes a report, opens its file and deletes it', async () => {
  const { top, page } = phone
  await phone.visit('/qvapp-report/report/index')
  await see('蓄客期')
  await tap('开始分析')
  await see('执行待办')
  await see('顾问接待次数')
  // Listens before the tap, or a quick response could be missed.
  const file = page.waitForResponse(/\.pdf/)
  await tap('PDF')
  expect((await file).status()).toBe(200)

  await phone.visit('/qvapp-report/report/index')
  const card = top.locator('article', { hasText: '蓄客期分析报告' })
  await card.getByLabel('删除').tap()
  await page.getByRole('dialog').getByRole('button', { name: '删除' }).tap()
  await phone.toast('删除成功')
  await card.waitFor({ state: 'detached' })
}, 120_000)

it('says that a report goes on without its page when its stream breaks', async () => {
  const { top, page } = phone
  await phone.visit('/qvapp-report/report/index')
  await see('蓄客期')
  await phone.fault({ path: '/report-agent/threads/:threadId/runs/stream', after: 20 })
  await tap('开始分析')
  await see('连接中断，请稍后在报告列表中查看')
  await page.goBack()
  // A tap renews the report while it is being written, and opens it afterwards.
  const report = top.locator('article.report').first()
  await report.waitFor()
  // The tap may fail while the list changes or once the report has opened, so its error is ignored
  // and the content decides. The poll repeats this until '顾问接待次数' is on the page.
  const tapReport = async () => {
    await report.tap({ timeout: 2000 }).catch(() => {})
    return top.getByText('顾问接待次数').count()
  }
  await expect.poll(tapReport, { timeout: 60_000 }).toBeGreaterThan(0)
}, 120_000)
