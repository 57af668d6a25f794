/** The main paths of golden quotes, sales-talk sets, essays and the AI coach. */
import { buffer } from 'node:stream/consumers'
import { afterEach, expect, it } from 'vitest'
import type { Account } from '../backend/tour'
import { rhetorics } from '../backend/world/rhetorics'
import { openPhone, type Phone } from './phone'

let phone: Phone
/**
 * Each test opens a phone of its own under the account it needs; the hook below closes it and then
 * checks that the page raised no errors.
 */
const start = async (as: Account, route: string) => {
  phone = await openPhone({ as, permissions: ['microphone'] })
  await phone.visit(route)
}
const tap = (name: string | RegExp) => phone.page.getByRole('button', { name, exact: true }).last().tap()
/**
 * Hidden copies of a text are skipped, so waiting for the last one can't hang on an element that
 * is never shown.
 */
const sees = (text: string | RegExp) => phone.page.getByText(text).locator('visible=true').last().waitFor()
afterEach(async () => {
  await phone.close()
  expect(phone.errors).toEqual([])
})

it('rewrites a quote into a custom one, eliminates a card and restores quotes', async () => {
  await start('manager', '/qvapp-aicard/goldenScript/manager-golden-script')
  await tap('AI改写')
  await tap('更亲切')
  await sees(/^您的心情我特别理解/)
  await tap('海报')
  // Holding the button down for 900 ms makes this a long press, which is what saves the poster.
  await phone.page.locator('.poster').click({ delay: 900, position: { x: 8, y: 8 } })
  await sees('保存成功')
  await tap('长按海报保存到相册')
  await tap('创建为自定义金句')
  const saved = phone.page.waitForResponse(/addUserDefinedGolden/)
  await tap('保存')
  expect((await (await saved).json()).data.content).toMatch(/^您的心情/)

  // The count is read before the tap, so the test doesn't depend on how many quotes the sample
  // data holds. With 12 pending, the page must say 11 afterwards.
  const pending = Number(/\d+/.exec(await phone.top.getByText(/^待处理/).innerText()))
  await tap('淘汰')
  await sees(`待处理 ${pending - 1} 条`)
  await tap('更多')
  await phone.page.getByRole('menuitem', { name: '淘汰池' }).tap()
  await sees(/^共 \d+ 条，/)
  const total = Number(/\d+/.exec(await phone.top.getByText(/^共 \d+ 条，/).innerText()))
  await tap('批量操作')
  await phone.page.getByRole('checkbox').first().tap()
  await tap('恢复（1）')
  await sees(`共 ${total - 1} 条，`)
})

it('leaves the place of a picture blank on a saved poster where it can’t be read', async () => {
  await start('consultant', '/qvapp-aicard/goldenScript/manager-golden-script')
  const { page } = phone
  // The visible image still loads, as only requests made by script get the broken body. The face
  // is thus on the screen but can't be read for the saved file.
  await page.route('**/oss/avatar/*', route =>
    route.request().resourceType() === 'fetch' ? route.fulfill({ body: 'no picture' }) : route.continue(),
  )
  await tap('海报')
  const poster = page.locator('.poster')
  const saving = page.waitForEvent('download')
  await poster.click({ delay: 900, position: { x: 8, y: 8 } })
  const picture = await buffer(await (await saving).createReadStream())
  const [frame, face] = await Promise.all([poster.boundingBox(), poster.locator('img').boundingBox()])
  // The boxes are in screen pixels and the saved picture has twice as many. A face 20 pixels right
  // of the frame starts at 40 there, and the square that is checked starts at 54.
  const colours = await page.evaluate(
    async ([picture, x, y]) => {
      const blob = await (await fetch(`data:image/png;base64,${picture}`)).blob()
      // The middle of the round face, at twice the size of the screen.
      const part = await createImageBitmap(blob, +x * 2 + 14, +y * 2 + 14, 28, 28)
      const context = new OffscreenCanvas(28, 28).getContext('2d')!
      context.drawImage(part, 0, 0)
      // Each pixel is read as one 32-bit number, so the set's size is the number of different
      // colours. A blank place has one, a photograph many.
      return new Set(new Uint32Array(context.getImageData(0, 0, 28, 28).data.buffer)).size
    },
    [picture.toString('base64'), face!.x - frame!.x, face!.y - frame!.y],
  )
  expect(colours).toBe(1)
})

it('plays, folds, rates and comments on a set, reports the reading and prints it', async () => {
  await start('13800000013', '/qvapp-aicard/marketing/list')
  const { page, top } = phone
  await tap(/首访标准说辞/)
  await top.locator('.level-30 .text').first().tap()
  await tap('点赞')
  await sees('点赞成功')
  await page.getByPlaceholder('说说你的看法').fill('这段很好用')
  await tap('发送')
  await tap('删除评论')
  await tap('确定')
  await sees('删除评论成功!')
  await tap('关闭')

  await tap('区位交通')
  await top.getByText('地铁与通勤').waitFor({ state: 'hidden' })
  // Opening the set may send a GET to a similar address, so only the POST counts as the report.
  // The wait is set up before playback starts.
  const report = page.waitForRequest(
    request => /rhetoric\/read/.test(request.url()) && request.method() === 'POST',
  )
  await tap('播放全部')
  await top.getByRole('button', { name: '暂停示范' }).waitFor()
  await report
  const bar = top.getByRole('group', { name: '示范播放器' })
  await tap('下一段')
  // Without the finger: the bar may close between the search for the button and the tap.
  const skip = () => bar.getByLabel('下一段').evaluateAll((buttons: HTMLElement[]) => buttons[0]?.click())
  // Skipping goes on until the last section is over and the player closes. The optional call
  // covers a button that is already gone.
  await expect.poll(() => skip().then(() => bar.count()), { timeout: 20_000 }).toBe(0)

  await tap('设置')
  await tap('置顶')
  await sees('置顶成功')
  await tap('设置')
  await tap('打印说辞')
  await tap('确认')
  await sees('打印日期')
  await tap('打印')
  await sees('pdfName')
})

it('prints a talk whose text was pasted from a document, with its marks for line breaks', async () => {
  await start('consultant', `/qvapp-aicard/exportMarketing/index?id=${rhetorics.at(-1)!.id}&tags=1,2`)
  await sees('滨河公园')
  await tap('打印')
  await sees('pdfName')
})

it('keeps a reading after a failed upload, and contributes an essay that was once too long', async () => {
  await start('13800000016', '/qvapp-aicard/essay/essayStudy?essayId=495001&studyStatus=0')
  const { page, top } = phone
  await tap('开始朗读')
  // At least four seconds have to be on the clock before the recording is finished.
  await top
    .locator('.clock')
    .getByText(/00:(0[4-9]|[1-5]\d)/)
    .waitFor()
  await tap('完成')
  await tap('重录')
  await sees('已录内容将被删除，无法找回')
  await tap('取消')
  // Only the first upload is cut off. The second tap on submit has to succeed with the same
  // recording, without reading again.
  await page.route(/app\/essay\/study/, route => route.abort(), { times: 1 })
  await tap('提交')
  await sees('提交失败，请重试')
  await tap('提交')
  await sees('乔安')

  await phone.visit('/qvapp-aicard/essay/myEssay')
  await tap('去贡献')
  const entry = top.getByPlaceholder('写下你平时是怎么讲的')
  // One character over the limit of 500 brings the warning; the shorter text that replaces it must
  // then be accepted.
  await entry.fill('长'.repeat(501))
  await sees('最多输入500字')
  await entry.fill('出小区左转就是地铁口。')
  await tap('提交')
  await tap('我知道了')
  await sees('点击编辑')
  await sees('出小区左转就是地铁口。')
})

it('practises with the coach, whose page never gets the session token', async () => {
  await start('13800000014', '/pages/ai-coach/index')
  const { page, top } = phone
  await tap(/价格异议应对/)
  await tap('开始陪练')
  const coach = phone.web
  await coach.getByLabel('你的回答').fill('我理解，我们是精装，靠近地铁，首付也低')
  const address = new URL((await top.locator('iframe').getAttribute('src'))!)
  // The whole list of keys is compared, so a session token or anything else added to the frame's
  // address makes this fail.
  expect([...address.searchParams.keys()]).toEqual(['taskId', 'scriptRecordId', 'id', 'code'])
  await coach.getByRole('button', { name: '提交评分' }).tap()
  await coach.getByText('100分').waitFor()
  // The score was given inside the frame, and the page outside has to show its outcome after the
  // return.
  await page.goBack()
  await sees('要点都讲到了')
})
