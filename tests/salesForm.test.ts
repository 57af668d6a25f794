/** The sales module's server-described form, in the gallery and against the local back end. */
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import { openPhone, type Phone } from './phone'

let phone: Phone
// One phone serves all the tests here, so the page is visited and the customer name filled in
// again before each of them.
beforeAll(async () => {
  phone = await openPhone({ as: 'consultant' })
})
afterAll(() => phone.close())
beforeEach(async () => {
  await phone.visit('/dev/gallery/index?section=SalesForm')
  await input('客户姓名').fill('乔木')
})

const input = (name: string) => phone.top.getByRole('textbox', { name, exact: true })
/**
 * Popups lie outside the top page's locator, so the whole page is searched, and the last match
 * wins when several buttons share a name.
 */
const button = (name: string) => phone.page.getByRole('button', { name, exact: true }).last()
const toast = (text: string) => phone.page.getByText(text, { exact: true }).last().waitFor()
const sheet = () => phone.page.locator('.sheet')
/**
 * The sheet locator takes no first or last, so Playwright would reject it if two sheets were
 * present. Waiting until one is gone from the document, not just hidden, lets the next be opened.
 */
const closed = () => sheet().waitFor({ state: 'detached' })

/**
 * The taps run in the given order, and the last one must close the sheet: 确定 or 取消 where the sheet
 * has such a button, or the choice itself, as for 区号.
 */
async function choose(field: string, ...taps: string[]) {
  await phone.page
    .getByRole('button', { name: `${field}：` })
    .last()
    .tap()
  for (const text of taps) await sheet().getByText(text, { exact: true }).tap()
  await closed()
}

async function save(): Promise<Record<string, any>> {
  const output = phone.top.locator('output')
  // A save is recognised by a change in the output, so two saves in one test must give different
  // records, or the poll times out.
  const before = await output.innerText()
  await button('保存').tap()
  await expect.poll(() => output.innerText()).not.toBe(before)
  const fields = JSON.parse(await output.innerText())
  expect(phone.errors).toEqual([])
  return Object.fromEntries(fields.map((field: any) => [field.fieldName, field]))
}

it('writes every kind of choice into its record, and skips an unknown kind', async () => {
  await input('手机号').fill('13900001')
  await button('保存').tap()
  await toast('手机号格式不正确')
  await input('手机号').fill('13900001234')
  await choose('认知途径', '房产网站', '广告位', '开屏', '确定')
  // 三房 is expected below although it is not tapped here, and 四房 is tapped but not expected: the
  // taps change a choice that the form already holds.
  await choose('意向户型', '四房', '两房', '确定')
  await choose('意向等级', 'A级', '取消')
  await choose('居住区域', '西湖区', '确定')
  // 重置 discards the pending 余杭区, and confirming then leaves the 西湖区 chosen just before, as the
  // saved record must show.
  await choose('居住区域', '余杭区', '重置', '确定')
  await choose('标签', '看重学区', '确定')
  await input('信用代码').fill('9133 0106 ma2h 1qk7 3')
  // Spaces go, letters become capitals and the length stops at 18: the first part gives 17
  // characters, x adds the last one, and 9 is dropped.
  await input('信用代码').pressSequentially(' x9')
  // Typing key by key lets the input filter each character: x and the second point are dropped,
  // which leaves 80.5.
  await input('首付预算(万)').pressSequentially('8x0.5.')
  expect(await input('首付预算(万)').inputValue()).toBe('80.5')
  expect(await phone.top.getByText('未知字段').count()).toBe(0)

  const saved = await save()
  expect(saved).toMatchObject({
    认知途径: { fieldValue: '线上-房产网站-广告位-开屏', otherId: '6241' },
    意向户型: { fieldValue: ['三房', '两房'] },
    居住区域: { fieldValue: '西湖区', fieldId: 'id-西湖区' },
    标签: { fieldValue: [{ tagName: '关注重点', childrenTags: [{ tagName: '看重学区', tagSource: 0 }] }] },
    信用代码: { fieldValue: '91330106MA2H1QK73X' },
  })
  // The level was picked but cancelled, so its field must be absent from the record, not merely
  // empty.
  expect(saved.意向等级).toBeUndefined()
})

it('saves the numbers that are on the screen, each with its area code', async () => {
  await input('手机号').fill('13900001234')
  await button('添加号码').tap()
  await input('手机号').nth(1).fill('13900001234')
  await toast('重复号码')
  // This number differs from the first one but belongs to an existing customer. It must not reach
  // the record, which holds only 13900001234.
  await input('手机号').last().fill('15912340317')
  await toast('重复客户')
  expect((await save()).手机号.fieldValue).toBe('13900001234')

  await choose('区号', '中国香港 00852')
  // Eight digits pass under 00852, though eight were refused without an area code in the first
  // test. The code is put in front, and a comma joins the two numbers.
  await input('手机号').last().fill('61230000')
  expect((await save()).手机号.fieldValue).toBe('13900001234,0085261230000')
})

it("offers the user's own customer for editing, and refuses a colleague's", async () => {
  await input('手机号').fill('13757166204')
  await phone.page.getByText('该客户已归属其他顾问').waitFor()
  await button('确定').tap()
  await expect.poll(() => input('手机号').inputValue()).toBe('')

  await input('手机号').fill('18612344402')
  await button('编辑客户资料').tap()
  // The name was 乔木 before, so 周宁 shows that the customer's own data has replaced what was typed.
  await expect.poll(() => input('客户姓名').inputValue(), { timeout: 10_000 }).toBe('周宁')
})

it('looks a number up at the desk only when the input is left', async () => {
  await phone.top.getByRole('radio', { name: '案场' }).tap()
  const asked: string[] = []
  phone.page.on('request', request => request.url().includes('simple-detail') && asked.push(request.url()))
  // Two complete numbers are filled in without leaving the input. A lookup on each change would be
  // counted twice, whereas the one expected request comes from the blur.
  await input('手机号').fill('13757166205')
  await input('手机号').fill('13757166204')
  await input('手机号').blur()
  await phone.page.getByText('该客户已归属其他顾问').waitFor()
  expect(asked).toHaveLength(1)
})

it('warns of a certificate number that another customer holds, but saves', async () => {
  await input('手机号').fill('13900001234')
  await input('证件号码').fill('330106 19770520 7876')
  await input('证件号码').blur()
  await toast('与【何以宁-139****1176】证件号重复。')
  // The number is saved without its spaces, as cardNo inside the 证件类型 field.
  expect((await save()).证件类型.cardNo).toBe('330106197705207876')
})

it('holds the save while a picture is being compressed and uploaded', async () => {
  const { page } = phone
  await page.evaluate(() => {
    const { toBlob } = HTMLCanvasElement.prototype
    // The promise's executor runs at once, so window.compress exists before any picture is chosen.
    // Until it is called, each toBlob waits, which holds the form in its compressing stage.
    const compressing = new Promise(resolve => Object.assign(window, { compress: resolve }))
    // A plain function is needed here, because this must be the canvas on which toBlob was called.
    HTMLCanvasElement.prototype.toBlob = function (...given) {
      void compressing.then(() => toBlob.apply(this, given))
    }
  })
  await input('手机号').fill('13900001234')
  let release = () => {}
  // This second gate holds the upload request, so that compressing and uploading can be tested
  // apart.
  const released = new Promise<void>(resolve => (release = resolve))
  await page.route('**/minio/upload*', route => released.then(() => route.continue()))
  await button('添加图片').tap()
  // The wait for the file chooser starts before the tap, or the event could be missed.
  const chooser = page.waitForEvent('filechooser')
  await page.getByText('拍照上传').tap()
  await (await chooser).setFiles('public/icon.png')
  await phone.top.getByRole('status', { name: '上传中' }).waitFor()
  // A dispatched event skips Playwright's check that the button can be reached, so the click
  // arrives even if something covers it.
  await button('保存').dispatchEvent('click')
  await toast('图片上传中，请稍候')
  await Promise.all([page.waitForRequest(/minio\/upload/), page.evaluate('compress()')])
  // The first message must be gone, or the next check would find it again and prove nothing about
  // the upload stage.
  await page.getByText('图片上传中，请稍候').waitFor({ state: 'hidden' })
  await button('保存').dispatchEvent('click')
  await toast('图片上传中，请稍候')
  release()
  await button('查看图片').waitFor()
  await input('跟进内容').fill(' 已发户型图 ')
  await input('跟进内容').blur()
  expect((await save()).跟进内容).toMatchObject({
    fieldValue: '已发户型图',
    followImgs: [expect.any(String)],
  })
})

it('fills fields from the company register and from a quick phrase', async () => {
  await input('手机号').fill('13900001234')
  await button('搜索企业').tap()
  await phone.page.getByPlaceholder('请输入企业名称').last().fill('青禾')
  await button('杭州青禾网络科技有限公司').tap()
  await closed()
  await input('跟进内容').fill('来电：')
  await button('更多快捷用语').tap()
  // The phrase is read from the sheet, so the test does not depend on its wording. It must be
  // added after the text already typed.
  const phrase = sheet().locator('li .text').last()
  const text = await phrase.innerText()
  await phrase.tap()
  await closed()
  expect(await save()).toMatchObject({
    企业名称: { fieldValue: '杭州青禾网络科技有限公司' },
    跟进内容: { fieldValue: `来电：${text}` },
  })
})

it('empties the number when grabbing its customer is refused', async () => {
  // Only the first assignment is answered with a refusal. The route has to be in place before the
  // tap that sends it.
  await phone.page.route(
    '**/com/v1/assign',
    route => route.fulfill({ json: { code: '1', msg: '今日抢客已达上限' } }),
    {
      times: 1,
    },
  )
  await input('手机号').fill('15137150732')
  await button('抢客并编辑客户资料').tap()
  await toast('今日抢客已达上限')
  await expect.poll(() => input('手机号').inputValue()).toBe('')
})
