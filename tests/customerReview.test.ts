/** A review by voice, with everything going wrong that can go wrong on a phone. */
import { afterEach, expect, it } from 'vitest'
import { world } from '../backend/world'
import { appUrl, openPhone, type Phone } from './phone'

/**
 * Each test stores the phone it opens here, so the hook below closes it even when an assertion
 * fails halfway, and the next test starts with a phone of its own.
 */
let phone: Phone
afterEach(() => phone.close())

it('a recording that a reload cuts off is sent after all, when the network is back', async () => {
  phone = await openPhone({ as: 'consultant' })
  const { page, top } = phone
  const vorId = '10100012'
  await phone.visit(`/qvapp-customer/detail/index?id=${vorId}`)
  await top.getByRole('button', { name: '盘客', exact: true }).click()
  await page.getByText('语音盘客', { exact: true }).click()
  await page.getByRole('button', { name: '打开语音盘客' }).click()
  const badge = top.getByRole('button', { name: '盘客中' })
  await badge.waitFor()
  const wave = badge.locator('.lottie')
  await wave.waitFor()
  // Real time has to pass, because the sound itself is measured at the end. The test later asks
  // for a duration of at least 2 and for more than 2 * 3000 = 6000 bytes, and three and a half
  // seconds of recording leave a margin for a slow start.
  await page.waitForTimeout(3500)

  // The route has to be in place before the reload, which is what sets off the upload. It is used
  // up by one request, so the first attempt fails and the retry further down reaches the backend.
  await page.route('**/saas/file/upload:pre*', route => route.abort(), { times: 1 })
  await page.reload()
  await page.getByText('录音已中断，已录内容未提交，请点击盘客重试提交').waitFor()
  // The second reload shows that the unsent recording is kept in more than the memory of the page.
  await page.reload()
  await badge.waitFor()
  // The wave marks a running recording, so it must be missing now. As count() does not wait, the
  // badge is awaited first; otherwise a page that is still empty would pass as well.
  expect(await wave.count()).toBe(0)
  await badge.click()
  await page.getByText('录音已中断，请提交已录内容').waitFor()
  // The wait for the response starts before the click, since a quick answer would otherwise be
  // over before anybody listens.
  const [answer] = await Promise.all([
    page.waitForResponse(response => response.url().includes('/sop/v3/submit')),
    page.getByRole('button', { name: '重试提交' }).click(),
  ])
  await page.getByText('录音已中断，已录内容已提交').waitFor()
  await badge.waitFor({ state: 'detached' })

  const { type, fileId, duration, customerId } = answer.request().postDataJSON()
  expect([type, customerId]).toEqual([3, vorId])
  expect(duration).toBeGreaterThanOrEqual(2)
  const sound = await page.request.get(appUrl(`/file/storage/${fileId}`))
  // 24 kbit a second
  expect((await sound.body()).length).toBeGreaterThan(2 * 3000)
  expect(phone.errors).toEqual([])
}, 150_000)

it('a typed review takes no more input while it is sent in the background', async () => {
  phone = await openPhone({ as: 'consultant' })
  const { page } = phone
  // The document inherits visibilityState from its prototype, so an own property is laid over it.
  // It has to be configurable, because the second call, with 'visible', defines it again and would
  // throw otherwise. Changing the value fires nothing by itself, hence the event sent by hand.
  const show = (value: string) =>
    page.evaluate(value => {
      Object.defineProperty(document, 'visibilityState', { value, configurable: true })
      document.dispatchEvent(new Event('visibilitychange'))
    }, value)
  // The promise runs its callback at once, so answer is already the real resolver when the route
  // is set up. The placeholder only gives the variable a value before that.
  let answer = () => {}
  const held = new Promise<void>(resolve => (answer = resolve))
  await page.route('**/sop/v3/submit*', route => held.then(() => route.abort()), { times: 1 })
  await phone.visit('/qvapp-customer/detail/index?id=10100013&pankeAction=normal')
  await phone.top.getByRole('button', { name: '盘客中' }).click()
  const summary = page.getByPlaceholder('请输入盘客总结')
  await summary.fill('看中六号楼')
  // Hiding the page is what sends the review. The request then hangs in the route until answer()
  // is called, which keeps the page in its sending state for the checks that follow.
  await Promise.all([page.waitForRequest(/sop\/v3\/submit/), show('hidden')])
  await show('visible')
  await expect.poll(() => summary.isDisabled()).toBe(true)
  answer()
  // fill() waits until the field can be edited, so this line also proves that the failed request
  // has unlocked it again.
  await summary.fill('看中六号楼，约周六复看')
  expect(phone.errors).toEqual([])
})

it('a manager’s review follows a merge of its customer, and the next customer has one of its own', async () => {
  phone = await openPhone({ as: 'manager' })
  const { page, top } = phone
  const [merged, kept, next] = ['10100181', '10100182', '10100183'].map(id => world.customers.find(id)!)
  const badge = top.getByRole('button', { name: '盘客中' })
  await phone.visit(`/qvapp-customer/detail/index?id=${merged.vorId}`)
  await badge.waitFor()
  await top.getByRole('button', { name: '更多' }).last().click()
  await top.getByRole('button', { name: '编辑客户' }).click()
  // Giving this customer the phone number of another one is what makes the app offer to merge the
  // two.
  await top.getByRole('textbox', { name: '手机号' }).fill(kept.phone)
  await top.getByRole('button', { name: '保存', exact: true }).click()
  const [review] = await Promise.all([
    page.waitForRequest(/sop\/v3\/submit/),
    top.getByRole('button', { name: '合并客户' }).click(),
  ])
  // The review began on the page of the merged customer, yet it has to be sent under the id of the
  // one that is kept.
  expect(review.postDataJSON()).toMatchObject({ id: kept.vorId, customerId: kept.vorId, type: 5 })
  await phone.toast('合并成功')
  // A link opened the merged customer's page, so there is no page to go back to.
  await expect.poll(() => page.url()).toContain(`/detail/index?id=${kept.vorId}`)

  await phone.visit(`/qvapp-customer/detail/index?id=${next.vorId}`)
  await badge.waitFor()
  expect(phone.errors).toEqual([])
})

it('a review that was left without a network ends there, and its customer opens as always', async () => {
  phone = await openPhone({ as: 'manager' })
  const { page, top } = phone
  // The clock is replaced before the visit, so that the timers of the page are under the test's
  // control from its first script on.
  await page.clock.install()
  await phone.visit('/qvapp-customer/detail/index?id=10100184')
  const badge = top.getByRole('button', { name: '盘客中' })
  await badge.waitFor()
  await page.clock.runFor(120_000)
  await page.route('**/sop/v3/submit*', route => route.abort(), { times: 1 })
  await Promise.all([
    page.waitForRequest(/sop\/v3\/submit/),
    top.getByRole('button', { name: '返回' }).click(),
  ])
  await badge.waitFor({ state: 'detached' })
  // More than an hour passes after the failed request, so that a review still running by mistake
  // would show in its duration.
  await page.clock.runFor(70 * 60_000)
  const [review] = await Promise.all([
    page.waitForRequest(/sop\/v3\/submit/),
    phone.visit('/qvapp-customer/detail/index?id=10100184'),
  ])
  // The review ran for 120 seconds of the page's clock and a little real time. If the 70 minutes
  // after leaving counted too, the duration would be above 120 + 4200 = 4320.
  expect(review.postDataJSON().duration).toBeLessThan(200)
  await badge.waitFor()
})
