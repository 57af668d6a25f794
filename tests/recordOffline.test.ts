/** Recording where there is no network. */
import type { Route } from 'playwright-core'
import { afterAll, afterEach, beforeAll, describe, expect, it } from 'vitest'
import { builtApp, openPreparedPhone, serveApp, type AppServer } from './offline'
import { openPhone, type Phone } from './phone'

/**
 * Every test assigns its own phone and the hook closes it. The optional call covers a first test
 * that fails before a phone is opened.
 */
let phone: Phone
afterEach(() => phone?.close())

const button = (name: string) => phone.page.getByRole('button', { name, exact: true }).last()

/**
 * One build and one server serve all tests here. The first test stops the server and starts it
 * again, and the browser tests after it need it running at `app.url`.
 */
let built: ReturnType<typeof builtApp>
let app: AppServer
beforeAll(async () => {
  built = builtApp()
  app = await serveApp(built.folder)
})
afterAll(async () => {
  // A setup that broke off halfway, or a stop that rejects, must not keep the built folder from
  // being removed.
  await app?.stop().catch(() => {})
  built?.remove()
})

describe('with a phone that keeps the app', () => {
  it('records a talk after a start without a network, and the server stores it once', async () => {
    // The phone is prepared while the server still runs. Only then is the server stopped, so the
    // visit below has to manage without it.
    phone = await openPreparedPhone(app)
    const { page } = phone
    await app.stop()
    await phone.visit('/pages/message/index')
    await button('手机录音').tap()
    await button('开始录音').tap()
    const clock = page.getByRole('group', { name: '手机录音' })
    // Matches 00:00:03 to 00:00:59 but not 00:00:02, so the take has at least three seconds when
    // it is ended.
    await clock.getByText(/^00:00:(0[3-9]|[1-5]\d)$/).waitFor()
    await button('结束').tap()
    await phone.toast('上传失败，可重试')

    await app.start()
    // The server stores it, but the phone doesn't learn of it before it starts again.
    const loseAnswer = async (route: Route) => {
      // Fetching passes the request on to the server, and aborting afterwards lets the page see a
      // failure. The route works once, so the second upload gets its real answer.
      await route.fetch()
      await route.abort()
    }
    await page.route('**/phone-record/save*', loseAnswer, { times: 1 })
    await button('上传').tap()
    await phone.toast('上传失败，可重试')
    await phone.visit('/pages/addressBook/index')
    await button('上传').tap()
    await phone.toast('上传成功')
    await clock.waitFor({ state: 'detached' })

    const { token, startTime } = await page.evaluate(() => {
      const read = (key: string) => JSON.parse(localStorage.getItem(key)!)
      const [start] = Object.values<string>(read('phone:sphoneRecordStartTime'))
      // Pads digits that stand alone: 2025-3-7 9:05:00 becomes 2025-03-07 09:05:00, while the 05
      // stays as it is.
      const twoDigits = start.replace(/\b\d\b/g, '0$&')
      return { token: read('app:_HLV_TOKEN'), startTime: twoDigits }
    })
    const answer = await page.request.post(`${app.url}/vorane-audio/app/audios/page`, {
      headers: { 'X-Auth-Token': token },
      data: { startTime, endTime: startTime, page: 1, size: 20 },
    })
    // Start and end of the asked period are the same moment, and the expected array has one entry.
    // A second copy stored by the repeated upload would make it longer and fail the test.
    expect((await answer.json()).data.records).toMatchObject([{ startTime }])
    expect(phone.errors).toEqual([])
  }, 150_000)
})

describe('with a browser that keeps nothing', () => {
  const setOffline = (isOffline: boolean) => phone.page.context().setOffline(isOffline)
  /** Waits for what the app loads while nobody waits for anything. */
  async function cutOff() {
    const encoder = () => phone.page.workers().find(worker => worker.url().includes('encoder'))
    // The poll yields undefined until the worker exists and false until its script has set a
    // message handler. Going offline earlier could leave the recording without its encoder.
    await expect
      .poll(() => encoder()?.evaluate(() => Boolean(self.onmessage)), { timeout: 30_000 })
      .toBe(true)
    await phone.page.waitForLoadState('networkidle')
    await setOffline(true)
  }

  it('records a review, and submits it when the network is back', async () => {
    phone = await openPhone({ as: 'consultant', origin: app.url })
    const { page, top } = phone
    await phone.visit('/qvapp-customer/detail/index?id=10100012')
    await button('盘客').waitFor()
    await cutOff()
    await button('盘客').click()
    await page.getByText('语音盘客', { exact: true }).click()
    await button('打开语音盘客').click()
    const badge = top.getByRole('button', { name: '盘客中' })
    await badge.waitFor()
    await page.waitForTimeout(3000)
    await badge.click()
    await page.getByRole('button', { name: /结束/ }).last().click()
    await phone.toast('录音上传失败，请点击重试提交')
    await setOffline(false)
    // Listens before the tap, since a request sent before the listener exists would be missed.
    const submitted = page.waitForRequest('**/sop/v3/submit*')
    await button('重试提交').click()
    expect((await submitted).postDataJSON()).toMatchObject({ type: 3, fileId: expect.any(String) })
    await badge.waitFor({ state: 'detached' })
    expect(phone.errors).toEqual([])
  }, 150_000)

  it('keeps a voice message until it can be sent', async () => {
    phone = await openPhone({ as: '13800000014', origin: app.url })
    const { page, top } = phone
    await phone.visit('/pages/messageChat/index?type=C2C&chatId=im_9015')
    await button('语音').click()
    await cutOff()
    await top.getByLabel('按住说话').hover()
    await page.mouse.down()
    // Keeps the button pressed until the counter shows at least two seconds; 1" does not match.
    await top.getByText(/[2-9]" 松开发送/).waitFor()
    await page.mouse.up()
    await top.getByLabel('发送失败').waitFor()
    await setOffline(false)
    // Comes back to the chat with the network restored. The failed message must still be listed
    // there, because the tap below sends that one and records nothing new.
    await phone.visit('/pages/messageChat/index?type=C2C&chatId=im_9015')
    await top.getByLabel('发送失败').last().click()
    // The failure mark may give way to the sending mark, so both have to be gone before the
    // message counts as sent.
    await top.getByLabel('发送失败').waitFor({ state: 'detached' })
    await top.getByLabel('发送中').waitFor({ state: 'detached' })
    await top.getByLabel('播放语音').last().waitFor()
    expect(phone.errors).toEqual([])
  }, 150_000)
})
