/** A consultant listens to a talk while reading it. */
import { expect, it } from 'vitest'
import { sampleShares } from '../backend/world/oddRecordings'
import { readRecord } from './edits/forms'
import { openPhone } from './phone'

it('closes the menu by a tap on a sentence, which is not played', async () => {
  const phone = await openPhone({ as: 'consultant' })
  const { page, top } = phone
  await phone.visit(
    '/pages/voice-detail/index?id=701000012&sourceTypeId=701000012&sourceType=1&startTime=48000',
  )
  const sentence = top.getByText('十一站，不用换乘')
  const place = top.getByRole('slider', { name: '播放进度' })
  await sentence.waitFor()
  // The sound is led to the start time of the link.
  const before = '48'
  // The link gives 48000 milliseconds and the slider counts in seconds. Waiting for 48 gives the
  // checks below a settled position to compare with.
  await expect.poll(() => place.inputValue()).toBe(before)

  await top.getByRole('button', { name: '更多', exact: true }).tap()
  await top.getByText('分享与下载').waitFor()
  // Touches the screen at a point just inside the sentence. Tapping the locator would first wait
  // until nothing covers it, whereas here the open menu is meant to receive the touch.
  const { x, y } = (await sentence.boundingBox())!
  await page.touchscreen.tap(x + 20, y + 5)
  await top.getByText('分享与下载').waitFor({ state: 'detached' })
  expect(await place.inputValue()).toBe(before)

  await sentence.tap()
  // The same sentence does move the sound once the menu is gone, so the unchanged position above
  // was due to the menu.
  await expect.poll(() => place.inputValue()).not.toBe(before)
  expect(phone.errors).toEqual([])
  await phone.close()
})

it('no longer says that a recording failed once it plays', async () => {
  const phone = await openPhone({ as: 'consultant' })
  // Only the first request for the sound fails. The tap on 播放 can therefore succeed and has to
  // remove the message.
  await phone.page.route('**/file/storage/*', route => route.abort(), { times: 1 })
  await phone.visit('/pages/voice-detail/index?id=701000012&sourceTypeId=701000012&sourceType=1')
  const failure = phone.top.getByText('录音播放失败')
  await failure.waitFor()
  await phone.top.getByRole('button', { name: '播放', exact: true }).tap()
  await failure.waitFor({ state: 'detached' })
  await phone.close()
})

it('opens a sentence found by a search at that sentence, not at the first one with the word', async () => {
  const phone = await openPhone({ as: 'consultant' })
  await phone.visit(
    '/pages/voice-detail/index?id=701000012&sourceTypeId=701000012&sourceType=1&startTime=59690&onSearchKey=地铁',
  )
  // The start time has to select the third of four hits; a page that took the first one would show
  // 1/4.
  await phone.top.getByRole('status').filter({ hasText: '3/4' }).waitFor()
  await phone.close()
})

it('opens a shared passage at the sentence of the link, also while it is not known who shared it', async () => {
  const phone = await openPhone({ as: 'consultant' })
  // The handler neither answers nor aborts, so this request stays open for the whole test.
  await phone.page.route('**/audio/card*', () => {})
  await phone.visit(`/pages/voice-detail/index?id=${sampleShares.passage.id}&sourceType=3&startTime=120000`)
  const sentence = phone.top.getByText('这个想得挺周到的')
  // The box is missing until the sentence is laid out, and the poll goes on meanwhile. A position
  // above 700 pixels shows that the page has scrolled to it.
  await expect.poll(async () => (await sentence.boundingBox())?.y).toBeLessThan(700)
  await phone.close()
})

it('marks the visit of the customer from whose page a shared recording was opened', async () => {
  const phone = await openPhone({ as: 'consultant' })
  const { top } = phone
  const button = (name: string | RegExp) => top.getByRole('button', { name, exact: true })
  const customer = top.locator('p.customer')
  // Reads the flag from the visit's record, so the test does not depend on what the page displays.
  const special = async (id: string) =>
    (await readRecord(phone, `/ai-voice/app/visit/${id}`)).visit.visitSpecial as boolean
  // 甘棠 and 甘泽 came together.
  const [first, second] = ['601900081', '601900091']

  await phone.visit('/pages/voice-detail/index?id=701900081&sourceType=1')
  await customer.filter({ hasText: '甘棠' }).waitFor()
  await button('客户').tap()
  // Waits for the customer panel to be filled, since a count taken too early would be zero in any
  // case.
  await button('查看详情').waitFor()
  expect(await button('置为特殊来访').count()).toBe(0)

  await phone.visit(`/qvapp-aicard/visitorDetail/customer?id=${second}`)
  // Opening the recording from the second customer's page tells it whose visit is meant, and the
  // action is now offered.
  await top.locator('.audio-row').tap()
  await customer.filter({ hasText: '甘泽' }).waitFor()
  await button('客户').tap()
  await button('置为特殊来访').tap()
  await top.getByText('老客户', { exact: true }).tap()
  await button('提交反馈').tap()
  await phone.toast('已置为特殊来访')
  // The two visits share the recording, so the first one is checked as well: it must stay
  // unmarked.
  expect([await special(first), await special(second)]).toEqual([false, true])
  expect(phone.errors).toEqual([])
  await phone.close()
})
