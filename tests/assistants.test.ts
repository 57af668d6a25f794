/** The assistant chats and the note writer, used from end to end. */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openPhone, type Phone } from './phone'

/**
 * One phone serves all the tests here, so each begins by visiting its own page.
 */
let phone: Phone
beforeAll(async () => {
  phone = await openPhone({ as: 'consultant' })
})
afterAll(() => phone.close())

/**
 * With several buttons of the same name on the page, the last one is meant. Without last(),
 * Playwright refuses to tap an ambiguous match.
 */
const button = (name: string) => phone.top.getByRole('button', { name, exact: true }).last()
const sees = (text: string) => phone.page.getByText(text).last().waitFor()
async function ask(text: string) {
  await phone.top.getByRole('textbox').fill(text)
  await button('发送').tap()
}

it('answers after a broken stream, follows the answer, and keeps its rating', async () => {
  const { page, top } = phone
  await phone.visit('/qvapp-resources/ai/robot?module=agent_ai_portrait_assistant')
  await sees('我可以根据客户画像')
  await ask('断线')
  await sees('抱歉，连接已关闭，请重试')
  await ask('哪些客户值得优先跟进？')
  await button('没有帮助').waitFor()
  // Zero when scrolled to the very end: a box 2000 high, 600 of it visible, has scrollTop 1400
  // there. The limit of 3 leaves room for fractional scroll positions.
  const distanceToEnd = () =>
    top.locator('.scroller').evaluate(box => box.scrollHeight - box.scrollTop - box.clientHeight)
  await expect.poll(distanceToEnd).toBeLessThan(3)

  await button('没有帮助').tap()
  await page.getByText('内容不准确').tap()
  await page.getByRole('button', { name: '提交' }).tap()
  await phone.toast('已反馈')

  // Visiting anew makes the pressed state come from the loaded history instead of the button
  // tapped above.
  await phone.visit('/qvapp-resources/ai/robot')
  await button('上拉查看历史对话').tap()
  await button('更多操作').tap()
  await expect.poll(() => button('没有帮助').getAttribute('aria-pressed')).toBe('true')
  await top.locator('.content-list .row').first().tap()
  await page.waitForURL(/qvapp-customer\/detail\/index\?id=1/)
  expect(phone.errors).toEqual([])
})

it('rewrites a note on a suggestion and keeps the first version', async () => {
  await phone.visit('/qvapp-xhs/general/index')
  await phone.top.getByText('区位配套').tap()
  await button('生成笔记').tap()
  await button('发布到小红书').waitFor()
  await ask('加上物业费')
  await sees('补充一点大家关心的：加上物业费')
  // Two matching headings mean that the rewritten note stands beside the first version; one alone
  // would mean it had been replaced.
  await expect
    .poll(() => phone.top.getByRole('heading', { name: /步行八分钟/ }).count(), { timeout: 20_000 })
    .toBe(2)
  expect(phone.errors).toEqual([])
})

it('looks an unknown file up once and never loads its link as an address', async () => {
  const { page } = phone
  const events = [
    { type: 'message', data: { content: '![外立面](resource_file://404404.jpg)\n\n' } },
    { type: 'message', data: { content: '[航拍.mp4](resource_file://404405.mp4) 以上供参考' } },
    { type: 'end', data: { content: '' } },
  ]
  // Each server-sent event is a data line closed by a blank line.
  const body = events.map(event => `data: ${JSON.stringify(event)}\n\n`).join('')
  await page.route('**/chat/sse/stream', route => route.fulfill({ contentType: 'text/event-stream', body }), {
    times: 1,
  })
  const requests: string[] = []
  // Listens before the visit so that early requests count too. Address and body are joined, so a
  // match in either is found.
  page.on('request', request => requests.push(`${request.url()} ${request.postData()}`))
  await phone.visit('/qvapp-resources/ai/agent')
  await ask('看看外立面')
  await phone.top.getByAltText('外立面').waitFor()
  await phone.top.locator('video').waitFor()
  // Checked once the image and the video are both shown, because an empty list would prove nothing
  // earlier.
  expect(requests.filter(request => request.includes('_file:'))).toEqual([])
  await expect.poll(() => requests.filter(request => request.includes('404404')).length).toBe(1)
})

it('returns to the workbench on a back press', async () => {
  const { page, top } = phone
  await phone.visit('/pages/workbench/index')
  await top.getByText('AI助手', { exact: true }).tap()
  await page.waitForURL(/ai\/agent/)
  await button('上拉查看历史对话').waitFor()
  // Going back in the page's history stands for the back press.
  await page.evaluate(() => history.back())
  await page.waitForURL(/pages\/workbench\/index/)
  await sees('常用')
})
