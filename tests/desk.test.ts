/** The reception desk and the consultant, each in a window of their own. */
import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader'
import { moduleAccounts } from '../backend/tour'
import { world } from '../backend/world'
import { appUrl, openPhone, type Phone } from './phone'

const deskPages = '/qvapp-reception/receptionPages'
const ownPages = '/qvapp-vrz/qvappPage/pages'
/**
 * The tests share the desk, while the consultant and the agent get a phone inside the test that
 * needs them.
 */
let desk: Phone

beforeAll(async () => {
  // The reader gets its WebAssembly from the installed package, before the first code is read, so
  // that it need not fetch the file. The bytes are copied because the buffer behind a Node Buffer
  // can be larger than the file, and the copy has one of exactly the right size.
  const wasm = readFileSync(createRequire(import.meta.url).resolve('zxing-wasm/reader/zxing_reader.wasm'))
  prepareZXingModule({ overrides: { wasmBinary: new Uint8Array(wasm).buffer } })
  desk = await openPhone({ as: moduleAccounts.desk })
})
afterAll(() => desk.close())

const tap = ({ top }: Phone, name: string | RegExp) => top.getByRole('button', { name }).last().tap()
const sees = ({ page }: Phone, text: string) => page.getByText(text).last().waitFor()

/** Reads the QR code from the pixels on the other phone's screen. */
async function codeOn({ top }: Phone, name: string) {
  const picture = top.getByRole('img', { name })
  // An image element can be on the page before its picture is ready. Without decode() the
  // screenshot could show an empty square.
  await picture.evaluate((image: HTMLImageElement) => image.decode())
  // Without a readable code in the screenshot there is no first result, and the test fails here.
  return (await readBarcodes(new Uint8Array(await picture.screenshot())))[0].text
}

async function scan(phone: Phone, button: string, text: string) {
  await tap(phone, button)
  // The scanner has to be open before the text is handed to it, since the simulated phone gives
  // the result to a scan in progress.
  await phone.page.getByRole('dialog', { name: '扫一扫' }).waitFor()
  await phone.page.evaluate(text => window.phone.scan(text), text)
}

it('takes a visitor from arrival to follow-up', { timeout: 150_000 }, async () => {
  const consultant = await openPhone({ as: moduleAccounts.consultant })
  await desk.visit(`${deskPages}/visitorRegister/index`)
  await tap(desk, '顾问签到码')
  // Another test may have signed him in.
  const notYet = { json: { code: '0', data: { signStatus: false } } }
  await consultant.page.route(/sale-sign-detail/, route => route.fulfill(notYet), { times: 1 })
  await consultant.visit(`${ownPages}/codeToCheckIn/index`)
  // A foreign code comes first, to show that it is refused with a message and that the consultant
  // can scan again.
  await scan(consultant, '扫码签到', 'https://example.com')
  await sees(consultant, '这不是案场的顾问签到码')
  // The desk still shows its code at this point. It is read before scan() starts, because
  // arguments are evaluated first, and the desk leaves the page only afterwards.
  await scan(consultant, '扫码签到', await codeOn(desk, '顾问签到码'))
  await sees(consultant, '已签到')

  // A plain string would match any button whose name contains it, so the pattern pins down the
  // whole name.
  await tap(desk, /^返回$/)
  await tap(desk, '手动登记')
  await desk.top.getByLabel('客户手机号').pressSequentially('13955550101')
  await desk.top.getByRole('textbox', { name: '客户姓名' }).fill('闻人澈')
  await desk.top.getByText('女', { exact: true }).tap()
  await tap(desk, '更换')
  await desk.top.getByRole('radio', { name: /程野/ }).tap()
  await tap(desk, '确定')
  await sees(desk, '指定顾问')
  // Only the first submission is lost. The second tap sends the same form without anything being
  // entered again, so the entries must have survived the failure.
  await desk.page.route('**/crm/visit/v1/visit', route => route.abort(), { times: 1 })
  await tap(desk, '提交')
  await sees(desk, '网络开小差')
  await tap(desk, '提交')
  await desk.top.getByText('请选择登记方式').waitFor()

  // An older recording of this consultant waits to be bound.
  await consultant.page.addLocatorHandler(consultant.page.getByRole('dialog', { name: '录音绑定' }), popup =>
    popup.getByRole('button', { name: '取消' }).tap(),
  )
  await consultant.visit(`${ownPages}/visitorOrder/consultant?idType=1`)
  // The locator is looked up anew at each use. It therefore stands for this visitor's card in
  // whichever tab is open: it vanishes from the first tab and is found again in the next ones.
  const card = consultant.top.getByRole('article').filter({ hasText: '闻人澈' })
  await card.getByRole('button', { name: '确认接待' }).tap()
  // The card leaves the list once the reception is confirmed. Without this wait, the steps below
  // could still find the old one.
  await card.waitFor({ state: 'detached' })
  await consultant.top.getByRole('tab', { name: /接待中/ }).tap()
  await card.getByText('已绑定录音').waitFor()
  await card.getByRole('button', { name: '完成接待' }).tap()
  await consultant.top.getByRole('textbox', { name: /跟进内容/ }).fill('看了三房样板间，周末带家人再来。')
  await tap(consultant, '保存')
  await consultant.top.getByRole('tab', { name: /已完成/ }).tap()
  await card.getByText('闻人澈').tap()
  await consultant.top.getByText('周末带家人再来').waitFor()
  // Completing the reception also has to stop the badge that recorded it, which only the simulated
  // device can tell.
  expect(
    await consultant.page.evaluate(
      () => window.phone.devices.find(({ sn }) => sn === 'HB24010032')!.recording,
    ),
  ).toBe(false)
  expect([...desk.errors, ...consultant.errors]).toEqual([])
  await consultant.close()
})

it('scans an agent’s code, judges the report and opens the confirmation', { timeout: 120_000 }, async () => {
  // Takes the fifth report of the estate that has no customer yet, as the index counts from 0.
  const report = world.sales.reports.ofEstate('1102').filter(one => !one.customer)[4]
  const agent = await openPhone({ as: moduleAccounts.channelAgent })
  await agent.visit(`/qvapp-marketing/marketingPages/verifyCustomerCode/index?repId=${report.id}`)
  const code = await codeOn(agent, '确客码')
  // The code is plain text by now, so the agent's phone is no longer needed.
  await agent.close()

  await desk.visit(`${deskPages}/visitorRegister/index`)
  await scan(desk, '渠道带看', code)
  await tap(desk, '提交')
  await tap(desk, /^有效$/)
  await tap(desk, /^确认$/)
  await tap(desk, '现在打印')
  await desk.top.getByRole('cell', { name: report.name }).waitFor()
  await tap(desk, '返回首页')
  // The same code a second time: the first scan has led to a reception order for this number, so
  // the desk must be warned and not given another one.
  await scan(desk, '渠道带看', code)
  await sees(desk, '系统检测到该手机号已经存在接访单')
  expect(desk.errors).toEqual([])
})

it('keeps a visitor’s own sign-in as a draft, and finds it by search', { timeout: 120_000 }, async () => {
  // The visitor signs in with a form of their own, outside the desk's pages, so the request is
  // sent directly. The desk then finds the entry in its list.
  await desk.page.request.post(appUrl('/open-api/visitor-sign/5102'), {
    form: { name: '司空岚', phone: '13955550102' },
  })
  await desk.visit(`${deskPages}/visitorRegister/auto`)
  await tap(desk, /司空岚/)
  await desk.top.getByText('男', { exact: true }).tap()
  await desk.top.getByRole('textbox', { name: '居住地址' }).fill('文华路 8 号')
  await tap(desk, '暂存')
  await desk.page.getByRole('button', { name: '确定' }).tap()
  await sees(desk, '暂存成功')

  await desk.visit(`${deskPages}/visitorOrder/reception`)
  await tap(desk, '搜索')
  // These are the last eight digits of 13955550102, so the search has to find a part of a number.
  await desk.top.getByRole('searchbox').fill('55550102')
  // The count in the tab shows that the result has arrived. Tapping earlier could hit the list
  // from before the search.
  await desk.top.getByRole('tab', { name: '待处理(1)' }).waitFor()
  await tap(desk, /司空岚/)
  // The address was entered only before the draft was saved, so finding it here proves that the
  // draft was kept and opened again.
  expect(await desk.top.getByRole('textbox', { name: '居住地址' }).inputValue()).toBe('文华路 8 号')
  expect(desk.errors).toEqual([])
})
