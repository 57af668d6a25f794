/** One customer's page as a consultant uses it. */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openPhone, type Phone } from './phone'

/**
 * One phone serves every test here, so what a test leaves behind, such as a route, a viewport size
 * or a stored value, meets the next one. Tests that hold requests or resize the screen therefore
 * undo it at their end.
 */
let phone: Phone
beforeAll(async () => {
  phone = await openPhone({ as: 'consultant' })
})
afterAll(async () => {
  // Whatever the phone gathered in `errors` during any of the tests fails the file here, even if
  // each test passed by itself.
  expect(phone.errors).toEqual([])
  await phone.close()
})

const open = (id: string) => phone.visit(`/qvapp-customer/detail/index?id=${id}`)
/**
 * A function, because `phone` is assigned only in `beforeAll`; reading `phone.top` while the
 * module loads would fail.
 */
const bar = () => phone.top.getByRole('navigation', { name: '客户操作' })

it('keeps the toolbar as it was arranged, for every customer and after a reload', async () => {
  const { top } = phone
  await open('10100006')
  await bar().getByText('更多').click()
  const sheet = top.getByRole('dialog')
  await sheet.getByText('编辑', { exact: true }).click()
  // Room for one more, then the one that is wanted.
  await sheet.getByText('快捷汇报').click()
  await sheet.getByText('发起盘客').click()
  await sheet.getByText('完成').click()
  // Deliberately another customer than the one whose toolbar was arranged, to show that the
  // arrangement does not belong to a single customer.
  await open('10100010')
  // `count()` does not wait, so the added action has to be there first. Otherwise the zero below
  // could come from a toolbar that is not drawn yet.
  await bar().getByText('发起盘客').waitFor()
  expect(await bar().getByText('快捷汇报').count()).toBe(0)
})

it("asks for the right to edit before a colleague's customer is changed", async () => {
  await open('10100013')
  await bar().getByText('更多').click()
  await phone.top.getByText('绑定录音').click()
  const question = phone.top.getByRole('heading', { name: '申请编辑权限' })
  await question.waitFor()
  // The system's back closes the question, not the page.
  await phone.page.goBack()
  await question.waitFor({ state: 'hidden' })
  // The name still being on the page shows that going back took away the question and nothing
  // else.
  expect(await phone.top.getByText('丁一').count()).toBeGreaterThan(0)
})

it('can be left while an action looks something up', async () => {
  const { page, top } = phone
  const recordings = '**/customer/audios?*'
  // A handler that neither continues nor answers leaves the request pending, so the lookup cannot
  // end by itself during the test.
  await page.route(recordings, () => {})
  await open('10100006')
  await bar().getByText('更多').tap()
  await top.getByRole('dialog').getByText('查看录音').tap()
  // The mask proves that the lookup has begun; going back before that would test an idle page.
  await page.locator('.phone-mask').waitFor()
  await top.getByLabel('返回').tap()
  await page.waitForURL(url => !url.href.includes('detail'))
  await page.unroute(recordings)
})

it('shows what the list knows while the record loads, and the rest does not move it', async () => {
  const { page, top } = phone
  await page.setViewportSize({ width: 320, height: 700 })
  // The promise runs its executor at once, so `answer` is set before anybody calls it. TypeScript
  // cannot see that, hence the `!`.
  let answer!: () => void
  const held = new Promise<void>(done => (answer = done))
  await page.route('**/customer/customer/detail/10100013*', route => held.then(() => route.continue()))
  await phone.visit('/qvapp-customer/customer/index')
  await top.getByPlaceholder('姓名或手机号').fill('丁一')
  await top.locator('.customer-cell', { hasText: '130 **** 0001' }).tap()

  const card = top.locator('.cus-basic-card')
  const boxes = () =>
    Promise.all(['丁一', 'B级', '130 **** 0001'].map(text => card.getByText(text).boundingBox()))
  // Waits until the page has slid in.
  await card.getByText('130 **** 0001').tap({ trial: true })
  // The record is still held here, so these boxes come from what the list already knew.
  const before = await boxes()
  answer()
  // `time` serves as the sign that the record has been drawn. Without this wait the first drawing
  // could be compared with itself.
  await card.locator('time').waitFor()
  expect(await boxes()).toEqual(before)
  await page.setViewportSize({ width: 375, height: 812 })
})

it('leads on from a customer who is gone to all customers, whoever was searched for', async () => {
  const { page, top } = phone
  await phone.visit('/qvapp-customer/customer/index')
  const searchBox = top.getByPlaceholder('姓名或手机号')
  await searchBox.fill('丁一')
  await top.getByText('全部客户中找到').waitFor()
  // Changing the hash stays within the loaded document, so the search typed above is not lost to a
  // reload before the button is tapped.
  await page.evaluate(() => void (location.hash = '#/qvapp-customer/detail/index?id=10199999'))
  await top.getByText('客户不存在或已被删除').waitFor()
  await top.getByRole('button', { name: '查看我的客户' }).click()
  await page.waitForURL(/qvapp-customer\/customer\/index/)
  expect(await searchBox.inputValue()).toBe('')
})

it('explains itself once', async () => {
  const { page, top } = phone
  const guide = top.getByRole('dialog', { name: '使用指引' })
  await open('10100006')
  // Without this key the guide counts as not yet seen, and the next opening shows it.
  await page.evaluate(() => localStorage.removeItem('app:_PERSIST_VALUE_NOT_CLEAR_customerDetailGuideV432'))
  await open('10100006')
  await guide.getByText('下一步').tap()
  await guide.getByText('下一步').tap()
  await guide.getByText('知道了').tap()
  await guide.waitFor({ state: 'hidden' })

  await open('10100006')
  // The toolbar comes with the popups.
  await bar().getByText('更多').tap()
  expect(await guide.count()).toBe(0)
})

it('ends no printed page within the box for notes', async () => {
  const { page, top } = phone
  await phone.visit('/qvapp-customer/detail/export?vorId=10100001')
  const button = top.getByRole('button', { name: '导出PDF' })
  await page.waitForLoadState('networkidle')
  // Each page is drawn on a canvas, twice as large as the sheet on the screen.
  const drawn = await page.evaluateHandle(() => {
    const heights: number[] = []
    const sheet = document.querySelector('.export-customer')!
    // The original is kept and called with the same canvas and arguments, so the export still gets
    // its images while the heights are noted.
    const { toDataURL } = HTMLCanvasElement.prototype
    HTMLCanvasElement.prototype.toDataURL = function (...options) {
      // Only canvases of twice the sheet's width count as pages. Halving brings the height back to
      // screen pixels: a canvas 2400 high stands for 1200 of the sheet.
      if (this.width === 2 * sheet.scrollWidth) heights.push(this.height / 2)
      return toDataURL.apply(this, options)
    }
    // `evaluateHandle` keeps this array in the page, so each later `jsonValue()` also sees the
    // pages drawn since.
    return heights
  })
  const place = await top.locator('.notes').evaluate(box => {
    const { top, bottom } = box.getBoundingClientRect()
    // Subtracting the top of the sheet makes the places independent of scrolling and comparable
    // with the summed page heights.
    const sheet = box.closest('.export-customer')!.getBoundingClientRect()
    return { top: top - sheet.top, bottom: bottom - sheet.top, end: sheet.height }
  })
  await button.click()
  const ends = async () => {
    let end = 0
    // Adds the heights up to where each page ends: 1000, 1000 and 400 become 1000, 2000 and 2400.
    return (await drawn.jsonValue()).map(height => (end += height))
  }
  // The export is complete once the last page reaches the end of the sheet, with 2 pixels left for
  // rounding.
  await expect.poll(async () => (await ends()).at(-1)).toBeGreaterThan(place.end - 2)
  // A page may end exactly on an edge of the box. For a box from 1500 to 1800, an end at 1500
  // passes and one at 1600 fails.
  expect((await ends()).filter(end => end > place.top && end < place.bottom)).toEqual([])
})
