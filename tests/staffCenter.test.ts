/** A manager reviews a staff member by hand and by voice. */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openPhone, type Phone } from './phone'

let phone: Phone
// One phone serves the whole file, so recordings, drafts and collected errors carry over from one
// test to the next.
beforeAll(async () => {
  // An open session shows its sheet on every phone of its user, so no other test signs in as this manager.
  phone = await openPhone({ as: '13800000020' })
})
afterAll(() => phone.close())

/**
 * Playwright refuses to act on several matches, so the last one in document order is taken.
 */
const tap = (name: string) => phone.page.getByRole('button', { name }).last().tap()
const see = (text: string | RegExp) => phone.page.getByText(text).last().waitFor()

it('posts a written review as a comment, and lets a recording that a reload cut off be cancelled', async () => {
  const { page } = phone
  await phone.visit('/qvapp-sales-center/pages/staff/detail/index?targetUserId=9013&tab=comment')
  await tap('语音盘销')
  await tap('手写盘销')
  await page.getByPlaceholder('请输入盘销总结').fill('接待节奏稳')
  await page.getByPlaceholder('请输入提升建议').fill('多问预算')
  await tap('保存并评论')
  await see('盘销总结：接待节奏稳')

  await tap('语音盘销')
  await tap('开始录音')
  // Finishing this early is refused, which leaves a recording open for the reload to interrupt.
  await tap('盘销中')
  await see('录音不足30秒')
  await page.reload()
  await tap('取消本次盘销')
  await see('已取消本次盘销')
  expect(phone.errors).toEqual([])
})

it('asks before a recording replaces what was written', async () => {
  await phone.visit('/qvapp-sales-center/pages/staff/detail/index?targetUserId=9013')
  await tap('语音盘销')
  await tap('手写盘销')
  await phone.page.getByPlaceholder('请输入盘销总结').fill('先听后说')
  await tap('改用语音')
  await tap('开始录音')
  await see('放弃手写盘销？')
  await tap('取消')
  // Refusing the dialog must leave the draft as it was, so the test goes back to the form and
  // reads it.
  await tap('手写盘销')
  expect(await phone.page.getByPlaceholder('请输入盘销总结').inputValue()).toBe('先听后说')
})

it('records a review over a customer visit, and submits it once after a failed finish and a reload', async () => {
  const { page, top } = phone
  const finishes: { requestId: string; fileId: string; customerRanges: unknown[] }[] = []
  await page.route('**/voice-sessions/*/finish*', route => {
    // The body is noted before the length is read: the first call sees 1 and gets the made-up
    // failure, the second sees 2 and reaches the server. The failure lies in the JSON code, as the
    // HTTP status stays 200.
    finishes.push(route.request().postDataJSON())
    return finishes.length > 1 ? route.continue() : route.fulfill({ json: { code: '500', msg: '服务异常' } })
  })
  await phone.visit('/qvapp-sales-center/pages/staff/detail/index?targetUserId=9001')
  await top.locator('article.card h3').first().tap()
  await tap('开始录音')
  await page.waitForURL(/qvapp-customer\/detail/)
  // The customer's page knows the visit a little later than the customer.
  await page.waitForFunction(() => /"visitId":"\d/.test(localStorage['phone:voice-sales-session-v1']))
  // The shortest review takes 30 seconds.
  await page.evaluate(() => {
    // The original is kept because the replacement calls it. The clock runs on, 40 seconds ahead,
    // which puts the recording past its 30. The later reload drops this change.
    const { now } = Date
    Date.now = () => now() + 40_000
  })
  await page.waitForTimeout(1500)
  await page.goBack()
  await page.waitForURL(/staff\/detail/)
  await tap('盘销中')
  await tap('结束并提交')
  await see('本地录音已保留')

  await page.reload()
  await see('录音尚未提交，请重试')
  await tap('重新提交')
  await page.waitForURL(/staff\/voice-detail/)
  // Exactly two requests with equal bodies: a retry that made up a new `requestId` or lost the
  // `fileId` would fail here.
  expect(finishes).toEqual([finishes[0], finishes[0]])
  expect(finishes[0].customerRanges).toEqual([expect.objectContaining({ visitId: expect.any(String) })])

  await tap('编辑盘销总结')
  await page.getByPlaceholder('请输入盘销总结').fill('逼定再早一些')
  await tap('保存')
  await see('编辑成功')
  await tap('查看录音')
  await page.waitForURL(/#\/pages\/voice-detail/)
  // Covers the errors since the phone was opened, including those of the tests before.
  expect(phone.errors).toEqual([])
}, 120_000)

it("opens the board page behind a person's figure", async () => {
  await phone.visit('/qvapp-sales-center/pages/staff/detail/index?targetUserId=9001')
  await phone.page.getByRole('tab', { name: '指标' }).tap()
  await tap('接待次数')
  await see('到访客户数')
  await see('全部到访客户')
})
