/** The weekly and the daily badge report. */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openPhone, type Phone } from './phone'

/**
 * Signed in as a director and shared by all tests but the last, which opens a guest's phone of its
 * own.
 */
let phone: Phone
beforeAll(async () => {
  phone = await openPhone({ as: 'director' })
})
afterAll(() => phone.close())

const button = (name: string) => phone.page.getByRole('button', { name, exact: true })
/**
 * Runs the action and returns the JSON body of the request it causes. The wait is set up first, so
 * a request sent at once is still caught. The path is matched as an ending, with an optional query
 * after it.
 */
async function bodyAfter(path: string, action: () => Promise<unknown>) {
  const [request] = await Promise.all([phone.page.waitForRequest(`**/${path}*`), action()])
  return request.postDataJSON()
}

it('asks for the sections once, and pushes a study task from the chosen ones', async () => {
  const { page, top, visit } = phone
  await visit('/qvapp-aicard/weeklyReport/index?reportId=9211012')
  await page.getByRole('checkbox', { name: '来访客户' }).waitFor()
  // Cancelling sends a request as well, and that is how the choice counts as asked. All ten slides
  // are then shown.
  await bodyAfter('preference-config', () => button('取消').tap())
  await top.getByText('1/10').waitFor()
  await page.getByRole('dialog').waitFor({ state: 'hidden' })

  await button('设置').tap()
  await button('推送偏好设置').tap()
  // Each tap toggles a box. What is left must be exactly scriptRate, and the report shrinks from
  // ten slides to four.
  for (const name of ['来访客户', '录音覆盖', '挖需执行率', '销售顾问管理', '话术执行率'])
    await page.getByRole('checkbox', { name }).tap()
  expect(await bodyAfter('preference-config', () => button('完成').tap())).toEqual({
    configKey: ['scriptRate'],
  })
  await top.getByText('1/4').waitFor()
  // The exact name matters, since a dialog called 推送偏好设置 would also match 设置 as a part.
  await page.getByRole('dialog', { name: '设置', exact: true }).getByRole('button', { name: '取消' }).tap()
  await page.getByRole('dialog', { name: '设置', exact: true }).waitFor({ state: 'hidden' })

  for (const index of [1, 2]) {
    await button('下一页').tap()
    await top.getByText(`${index + 1}/4`).waitFor()
    // Before a tap the browser scrolls to its target, which would push a slide that still moves on to the next one.
    await page.waitForFunction(index => {
      const view = document.querySelector('.page:not([aria-hidden]) .slide-view')!
      // A slide at rest sits at a whole multiple of the view's width: at 390 wide, index 2 rests
      // at 780. One pixel is allowed for rounding.
      return Math.abs(view.scrollLeft - index * view.clientWidth) < 1
    }, index)
  }
  await button('全部下发').tap()
  const task = await bodyAfter('push-study-task', () => button('确认下发').tap())
  // The task for all must hold as many entries as there are single task buttons.
  expect(task.detailList).toHaveLength(await button('下发学习任务').count())
})

it('pushes a report only with an interpretation, which counts as soon as it is saved', async () => {
  const { page, top, visit } = phone
  await visit('/qvapp-aicard/weeklyReport/readerIndex?reportId=9211013')
  await top.getByText('未推送').waitFor()
  await button('推送').tap()
  await page.getByText('请至少填写一条解读').waitFor()
  await button('填写解读').tap()
  // An unsent text makes leaving the page ask first, and choosing to go on keeps the reader here.
  await page.getByPlaceholder('请填写本页的解读').fill('到访量')
  await button('取消').tap()
  await button('返回').tap()
  await page.locator('.phone-question').getByText('继续填写').tap()
  await button('填写解读').tap()
  // The slides still move on while the editor opens.
  await top.locator('.slide-view').evaluate(view => view.scrollTo({ left: view.clientWidth }))
  await top.getByText('2/10').waitFor()
  await page.getByPlaceholder('请填写本页的解读').fill('到访量回升')
  expect(await bodyAfter('save/interpret', () => button('提交').tap())).toHaveProperty('reportType', 1)
  // The text was submitted while the counter stood at 2/10. Back at the start, the reader box must
  // show it without a reload.
  await top.locator('.slide-view').evaluate(view => view.scrollTo({ left: 0 }))
  await top.locator('.reader-box').getByText('到访量回升').waitFor()
  await button('推送').tap()
  await button('定时推送').tap()
  // The next hour, which is offered, may begin before the tap.
  await page.getByText('明天', { exact: true }).tap()
  // The picker takes a moment to settle on the tapped day; confirming sooner could send the day
  // selected before.
  await page.locator('.van-picker-column__item--selected', { hasText: '明天' }).waitFor()
  expect(await bodyAfter('push-timing', () => button('确定').tap())).toHaveProperty('pushTime')
  await top.getByText(/^\d\d-\d\d \d\d:00 推送$/).waitFor()
})

it('asks again for a transcript that failed, and reports a missed point', async () => {
  const { page, top, visit } = phone
  // Only the first request fails, so the reload button gets a real answer.
  await page.route(
    '**/app/audio/detail*',
    route => route.fulfill({ json: { code: '500', msg: '服务繁忙' } }),
    { times: 1 },
  )
  await visit('/qvapp-aicard/salePaperFeedback/index?type=2&visitId=601000011')
  await button('重新加载').tap()
  await top.getByText('主销').first().waitFor()

  await top.locator('.points [aria-pressed=false]').first().tap()
  await button('遗漏反馈').tap()
  await page.getByPlaceholder('描述接待中说到的关键词').fill('说到了')
  const sent = await bodyAfter('missing-point', () => page.getByText('提交反馈').tap())
  // Arrays must match in length, so exactly one point is reported. The type is the string "2"
  // here, but a number in the daily report.
  expect(sent).toMatchObject({
    visitId: '601000011',
    feedbackType: '2',
    feedbackInfo: [{ speechName: expect.any(String) }],
  })
  await page.getByText('感谢你的反馈').waitFor()
})

it('finds a word in the transcript and scrolls to its last hit', async () => {
  const { page, top, visit } = phone
  // Indexes 5 and 75 both leave 5 when divided by 70, so two of the 80 sentences hold the word,
  // far enough apart that reaching the second takes scrolling.
  const transcriptList = Array.from({ length: 80 }, (_, index) => ({
    role: 1,
    beginTime: 0,
    endTime: 1000,
    text: index % 70 === 5 ? `第${index}句(*)` : `第${index}句`,
  }))
  await page.route(
    '**/app/audio/detail*',
    route => route.fulfill({ json: { code: '0', data: { transcriptList } } }),
    { times: 1 },
  )
  await visit('/qvapp-aicard/salePaperFeedback/index?type=1&visitId=601000011')
  await top.getByText('第0句').waitFor()
  await button('搜索').tap()
  // The spaces around the word must be ignored, and its signs taken literally: as a regular
  // expression "(*)" would be a syntax error.
  await page.getByPlaceholder('请输入').fill(' (*) ')
  await page.keyboard.press('Enter')
  await top.locator('.hits').getByText('1/2').waitFor()
  await button('下一处').tap()
  await top.locator('article.current', { hasText: '第75句' }).locator('mark').waitFor()
  await button('关闭搜索').tap()
  // Closing the search must also remove the highlighting.
  await top.locator('mark').waitFor({ state: 'detached' })
})

it("warns of missing uploads, takes feedback on the day's visit and marks it viewed", async () => {
  const { page, top, visit } = phone
  const visitInfo = { id: '601000011', analyzeStatus: 2, audioCount: 1 }
  // Keyed by the end of the path: one analysed visit, one recording not uploaded, and no data for
  // the third.
  const answers = {
    'detail/*': { visitDetailInfos: [{ visitInfo }] },
    'no-up-audio-count/*': { visitCount: 1, audioNoUpCount: 1 },
    'assist-visit*': null,
  }
  // Each answer serves one request, so the report opened at the end gets its details from the
  // backend again.
  for (const [path, data] of Object.entries(answers))
    await page.route(`**/app/report/${path}`, route => route.fulfill({ json: { code: '0', data } }), {
      times: 1,
    })
  await visit('/qvapp-aicard/dailyReport/index?reportId=9111011')
  await button('忽略').tap()

  await top.locator('.figures').getByText('执行率').tap()
  await button('遗漏反馈').tap()
  await page.getByPlaceholder('描述接待中说到的关键词').fill('说到了')
  // Sent first without a point chosen, which must bring up the message below instead of thanks.
  await page.getByText('提交反馈').tap()
  await page.getByText('请至少选择一项反馈点').waitFor()
  await page.locator('.form .names button').first().tap()
  expect(await bodyAfter('missing-point', () => page.getByText('提交反馈').tap())).toMatchObject({
    visitId: '601000011',
    feedbackType: 2,
    feedbackInfo: [{ checked: true }],
  })
  await page.getByRole('dialog').filter({ hasText: '感谢你的反馈' }).getByRole('button').last().tap()

  await button('标为已查看').tap()
  await button('关闭弹窗').tap()
  await top.getByText('已全部查看').waitFor()

  await button('近期日报').tap()
  // The third entry of the list must request the details of report 9111012. The wait starts before
  // the tap.
  await Promise.all([
    page.waitForRequest('**/app/report/detail/9111012*'),
    page.locator('.reports button').nth(2).tap(),
  ])
})

it("shows a shared weekly report without the manager's controls or requests", async () => {
  // A separate phone without a sign-in, so the director's session can't affect what a guest sees.
  const guest = await openPhone()
  const paths: string[] = []
  // Attached before the visit, so the requests of the first load are recorded too.
  guest.page.on('request', request => paths.push(new URL(request.url()).pathname))
  await guest.visit('/qvapp-aicard/weeklyReport/index?type=outside&reportId=9211010')
  await guest.top.getByText('未绑定录音 ').last().waitFor()
  // Read only after the report is on screen, since an empty page would pass this check as well.
  expect(await guest.top.innerText()).not.toMatch(/一键提醒|提醒销售顾问/)
  expect(paths.filter(path => path.startsWith('/ai-voice/app'))).toEqual([])
  await guest.close()
})
