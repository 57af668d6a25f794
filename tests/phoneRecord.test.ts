/** The floating phone recorder. */
import { expect, it } from 'vitest'
import { appUrl, openPhone } from './phone'

/**
 * Signs in, opens the card list and starts the recorder from there. `tap` and `see` both take the
 * last match, because pages below the current one stay in the document and may hold the same
 * words.
 */
async function startRecording() {
  const phone = await openPhone({ as: 'consultant' })
  const { page } = phone
  const tap = (name: string) => page.getByRole('button', { name, exact: true }).last().tap()
  const see = (text: string | RegExp) => page.getByText(text).last().waitFor()
  await phone.visit('/qvapp-aicard/aiCard/cardList')
  await tap('手机录音')
  await tap('开始录音')
  // Waits for any time from 4 to 59 seconds, so a busy machine that misses the exact fourth second
  // still goes on.
  await page
    .getByRole('group', { name: '手机录音' })
    .getByText(/^00:00:(0[4-9]|[1-5]\d)$/)
    .waitFor()
  // Spreading works because the phone's methods read their own closure and not `this`, so a test
  // may also take them out one by one.
  return { ...phone, tap, see }
}

it('keeps a recording whose upload failed over a reload, and starts no other meanwhile', async () => {
  const { page, visit, tap, see, errors, close } = await startRecording()
  // An aborted request looks to the app like a lost network, which brings up the retry.
  await page.route('**/file/upload*', route => route.abort())
  await tap('结束')
  await see('上传失败，可重试')
  await tap('手机录音')
  await see('请先上传或放弃上一段录音')

  // The block has to go before the retry. `visit` passes through about:blank, so the app starts
  // anew and can only offer what it had stored.
  await page.unrouteAll()
  await visit('/pages/addressBook/index')
  // Listening begins before the tap, since a request that is already out would be missed.
  const saving = page.waitForRequest('**/phone-record/save*')
  await tap('上传')
  await see('上传成功')
  // The clock stood at 4 seconds or more when the recording ended, so anything above 2 leaves room
  // for rounding.
  expect((await saving).postDataJSON().recordDuration).toBeGreaterThan(2)
  await page.getByRole('group', { name: '手机录音' }).waitFor({ state: 'detached' })
  expect(errors).toEqual([])
  await close()
}, 90_000)

it('is ended by nobody but its user: not by an update, another window or a sign-out', async () => {
  const { page, top, tap, see, errors, close } = await startRecording()
  // Changes only the hash, so the app and its recording run on, whereas `visit` would load the
  // document again.
  const show = (route: string) => page.evaluate(route => void (location.hash = route), route)
  const update = top.getByRole('button', { name: '立即更新' })
  await page.evaluate(() => (window as any).phone.offerUpdate({ is_mandatory: true }))
  await show('/qv-base/pages/set/set')
  await see('有重要更新，录音结束后需要安装')
  await tap('检查更新')
  await see('录音结束后可更新')

  // A second page of the same context shares the storage and the session, as another window of one
  // browser does.
  const other = await page.context().newPage()
  await other.goto(appUrl())
  await other.getByText('另一个窗口正在录音').waitFor()
  await other.close()

  await tap('退出登录')
  await tap('确定')
  await tap('继续录音')

  await show('/pages/message/index')
  // The handler only keeps the way to continue, so the upload hangs until `upload()` is called.
  // With `times: 1` later uploads pass freely.
  let upload = () => {}
  await page.route('**/file/upload*', route => void (upload = () => void route.continue()), { times: 1 })
  const uploading = page.waitForRequest('**/file/upload*')
  await tap('结束')
  await uploading
  // Two page changes while the upload hangs give the update every chance to show itself too early.
  for (const route of ['/qvapp-aicard/aiCard/cardList', '/pages/message/index']) {
    await show(route)
    await top.and(page.locator(`[data-route="${route.slice(1)}"]`)).waitFor()
  }
  expect(await update.count()).toBe(0)
  upload()
  await see('上传成功')
  // Once the upload is through, the next page change must bring the update that was held back.
  await show('/pages/addressBook/index')
  await update.waitFor()
  expect(errors).toEqual([])
  await close()
}, 90_000)

it('starts from the round button of a tab that records nothing yet', async () => {
  const { page, visit, errors, close } = await openPhone({ as: 'consultant' })
  await visit('/pages/addressBook/index')
  await page.getByRole('button', { name: '手机录音', exact: true }).tap()
  await page.getByRole('button', { name: '开始录音', exact: true }).tap()
  await page.getByRole('group', { name: '手机录音' }).getByText('录音中').waitFor()
  expect(errors).toEqual([])
  await close()
}, 90_000)

/** What the browser had not written to the disk is gone, and its files open slowly. */
function loseLastMinute() {
  // The script also runs in the about:blank that `visit` passes through, where touching
  // `localStorage` throws.
  if (location.protocol === 'about:') return
  // `Object.keys` gives a finished list, so removing entries in the loop skips none. The session
  // stays, its keys begin with `app:`.
  for (const key of Object.keys(localStorage)) if (key.startsWith('phone:')) localStorage.removeItem(key)
  // The setter is inherited from `IDBRequest`. Shadowing it on `IDBOpenDBRequest` delays only the
  // opening of a database by 1500 ms, and no read or write in it.
  const { set } = Object.getOwnPropertyDescriptor(IDBRequest.prototype, 'onsuccess')!
  Object.defineProperty(IDBOpenDBRequest.prototype, 'onsuccess', {
    set(hear: (event: Event) => void) {
      set!.call(this, (event: Event) => setTimeout(hear, 1500, event))
    },
  })
}

it.each([
  ['a reload', () => {}],
  ['the phone ended the whole browser', loseLastMinute],
])(
  'uploads what was recorded before %s',
  async (_, atStart) => {
    // The script is added after the recording has begun, so it first takes effect in the document
    // that `visit` loads.
    const { page, visit, tap, see, errors, close } = await startRecording()
    await page.addInitScript(atStart)
    await visit('/pages/message/index')
    await tap('上传')
    await see('上传成功')
    expect(errors).toEqual([])
    await close()
  },
  90_000,
)
