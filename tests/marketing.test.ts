/** The channel staff's customers and downline, and the consultant's card and posters. */
import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import type { Locator } from 'playwright-core'
import { beforeAll, expect, it } from 'vitest'
import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader'
import { moduleAccounts } from '../backend/tour'
import { openPhone, type Phone } from './phone'

const agentPage = (name: string) => `/qvapp-marketing/marketingPages/${name}/index`
const pages = '/qvapp-vrz/qvappPage/pages'
/**
 * For the tests that walk through several pages.
 */
const long = { timeout: 150_000 }

/**
 * A string matches any part of a button's name, so '返回' would also find '返回应用'. Callers pass
 * /^返回$/ where only the short one is meant. Of several matches the last in the document is tapped.
 */
const tap = ({ top }: Phone, name: string | RegExp) => top.getByRole('button', { name }).last().tap()
/**
 * Looks only inside the question, as the page beneath may have a button of the same name: '确定' is
 * tapped first there and then here.
 */
const confirm = ({ page }: Phone, name: string) =>
  page.locator('.phone-question').getByRole('button', { name }).tap()
const sees = ({ top }: Phone, text: string) => top.getByText(text).first().waitFor()
const openTab = ({ top }: Phone, name: string) => top.getByRole('tab', { name }).tap()

beforeAll(() => {
  const wasm = readFileSync(createRequire(import.meta.url).resolve('zxing-wasm/reader/zxing_reader.wasm'))
  // A Node buffer can be a view into a larger block of memory. The copy has a buffer of its own
  // that holds exactly the file.
  prepareZXingModule({ overrides: { wasmBinary: new Uint8Array(wasm).buffer } })
})

/**
 * Numbers the people of this file from 0 to 5, as there are six characters to choose from. Person
 * 0 is 司空遥 with a number ending in 0, person 1 is 司空远 with one ending in 1.
 */
let people = 0
/** Somebody whom no test has recommended or recruited, nor its first try. */
const newPerson = () => ({ name: `司空${'遥远青越宁安'[people]}`, number: `1395555030${people++}` })

/**
 * Reads the poster as a scanner would and returns the text of its first code. The picture is
 * fetched inside the page, where its address is sure to resolve, and comes back as a plain array,
 * since only serializable values leave the page. A poster without a code makes the test fail here.
 */
async function posterCode({ top }: Phone) {
  const poster = top.getByRole('img', { name: '海报' })
  await poster.waitFor()
  const bytes = await poster.evaluate(async ({ src }: HTMLImageElement) => [
    ...new Uint8Array(await (await fetch(src)).arrayBuffer()),
  ])
  return (await readBarcodes(new Uint8Array(bytes)))[0].text
}

it('keeps a recommendation that is not sent yet when the agent changes tabs, and asks before dropping it', async () => {
  const phone = await openPhone({ as: moduleAccounts.channelAgent })
  const nameBox = phone.top.getByRole('textbox', { name: '客户姓名' })
  await phone.visit(agentPage('customerRecommend'))
  await nameBox.fill('司空遥')
  await tap(phone, '团队')
  await sees(phone, '团队成员')
  // For a moment after a change the bar takes no taps.
  await expect
    .poll(() => tap(phone, '推荐').then(() => nameBox.isVisible()), { timeout: 20_000, interval: 300 })
    .toBe(true)
  await expect.poll(() => nameBox.inputValue()).toBe('司空遥')
  // The form holds a name that was never sent, so leaving has to be confirmed.
  await tap(phone, '返回应用')
  await confirm(phone, '离开')
  await phone.top.getByRole('button', { name: '返回应用' }).waitFor({ state: 'detached' })

  // The dropped form comes back empty, so the same button now leaves without a question; one would
  // keep it on the page and this wait would time out.
  await phone.visit(agentPage('customerRecommend'))
  await nameBox.waitFor()
  await tap(phone, '返回应用')
  await phone.top.getByRole('button', { name: '返回应用' }).waitFor({ state: 'detached' })
  expect(phone.errors).toEqual([])
  await phone.close()
})

it('leads from the result to an empty form when the agent has changed tabs while sending', long, async () => {
  const phone = await openPhone({ as: moduleAccounts.channelAgent })
  const { page, top } = phone
  const nameBox = top.getByRole('textbox', { name: '客户姓名' })
  let release = () => {}
  // Holds the request until the test calls `release`, so that tabs can be changed while it is
  // under way.
  const released = new Promise<void>(resolve => (release = resolve))
  let sent = 0
  await page.route('**/add-rep-agent-report', route => {
    sent++
    return released.then(() => route.continue())
  })
  await phone.visit(agentPage('customerRecommend'))
  const { name, number } = newPerson()
  await nameBox.fill(name)
  await top.getByRole('textbox', { name: /手机号/ }).fill(number)
  // Waits for the request from before the tap. It is reported as soon as the page makes it,
  // although the route still holds it back.
  await Promise.all([page.waitForRequest('**/add-rep-agent-report'), tap(phone, '立即推荐')])
  // For a moment after a change the bar takes no taps.
  const changeTab = (name: string, shown: Locator) =>
    expect
      .poll(() => tap(phone, name).then(() => shown.isVisible()), { timeout: 20_000, interval: 300 })
      .toBe(true)
  await changeTab('团队', top.getByText('团队成员').first())
  await changeTab('推荐', nameBox)
  // The form is still being sent, and can't be sent twice.
  await top.locator('.page-body[inert]').waitFor()
  // The answer has to arrive while the form is out of sight; the result must show all the same.
  await changeTab('团队', top.getByText('团队成员').first())
  release()
  await sees(phone, '推荐成功')
  await tap(phone, '继续推荐')
  await sees(phone, '立即推荐')
  await expect.poll(() => nameBox.inputValue()).toBe('')
  // Counts at the route, so a second attempt would show even if the page hid it.
  expect(sent).toBe(1)
  expect(phone.errors).toEqual([])
  await phone.close()
})

it('recommends a customer, follows them up and hands them over', long, async () => {
  const phone = await openPhone({ as: moduleAccounts.channelAgent })
  const { top } = phone
  const { name, number } = newPerson()
  // Sends the same person each time, which makes the second call a duplicate of the first.
  async function recommend() {
    await top.getByRole('textbox', { name: '客户姓名' }).fill(name)
    await top.getByRole('textbox', { name: /手机号/ }).fill(number)
    await tap(phone, '立即推荐')
  }
  await phone.visit(agentPage('customer'))
  await tap(phone, '推荐客户')
  await tap(phone, '置业顾问')
  await tap(phone, /程野/)
  await tap(phone, '完成')
  await recommend()
  await sees(phone, '推荐成功')
  await tap(phone, '继续推荐')
  await sees(phone, '立即推荐')
  await recommend()
  // The first of the earlier reports is chosen.
  await top.getByRole('button', { name, pressed: true }).waitFor()
  // Insisting is refused while the customer is protected. After going back, sending once more
  // offers the details of the report that exists.
  await tap(phone, '仍要推荐')
  await sees(phone, '仍在保护期内')
  await tap(phone, /^返回$/)
  await tap(phone, '立即推荐')
  await tap(phone, '查看详情')
  await openTab(phone, '报备信息')
  // The consultant chosen before the form was filled in has to be in the report.
  await sees(phone, '程野')

  await tap(phone, '填写跟进')
  await top.getByText('去电').tap()
  await top.getByPlaceholder('请填写跟进内容').fill('约好周六看房')
  await tap(phone, '保存')
  await openTab(phone, '跟进记录')
  await sees(phone, '约好周六看房')

  await phone.visit(agentPage('customerList'))
  await tap(phone, '批量操作')
  await top.getByRole('checkbox', { name }).tap()
  await tap(phone, '批量分配')
  await tap(phone, /罗一帆/)
  await tap(phone, '确定')
  await confirm(phone, '确定')
  // Looks in this customer's own entry, as others in the list may have the same follower.
  await top.locator('article', { hasText: name }).getByText('跟进自渠：罗一帆').waitFor()
  expect(phone.errors).toEqual([])
  await phone.close()
})

it('lists the customers behind a figure and behind one broker', long, async () => {
  // The director works in the other project, whose reports no test here changes.
  const phone = await openPhone({ as: '13800000019' })
  const { top } = phone
  await phone.visit(agentPage('statistics'))
  await tap(phone, /渠道拓展部/)
  await sees(phone, '罗一帆')
  const deals = top.getByRole('button', { name: /已成交/ })
  // Read before the tap leads away; the list must then state the same total.
  const count = await deals.locator('b').innerText()
  await deals.tap()
  await sees(phone, `总 ${count} 条记录`)

  await phone.visit(agentPage('unlinedBrokerList'))
  // Takes a broker with at least one customer, so that the list behind it can't be empty.
  const broker = top.getByRole('button', { name: /报备客户：\s*[1-9]/ }).first()
  // The whole number is captured: '报备客户：12' gives '12', which the heading of the list must repeat.
  const reported = /报备客户：\s*(\d+)/.exec(await broker.innerText())![1]
  await broker.tap()
  await sees(phone, `总 ${reported} 条记录`)
  expect(phone.errors).toEqual([])
  await phone.close()
})

it('recruits a broker by the poster’s code and hands them over', long, async () => {
  const phone = await openPhone({ as: moduleAccounts.channelAgent })
  await phone.visit('/vorenza/qv-base/pages/mine/index')
  const { name, number } = newPerson()
  await phone.top.getByText('招募下线').tap()
  // Plays the broker who has scanned the code: its text is the address that takes the form, sent
  // from outside the phone.
  await fetch(await posterCode(phone), {
    method: 'POST',
    body: new URLSearchParams({ name, phone: number }),
  })
  await tap(phone, /^返回$/)
  await phone.top.getByText('我的团队').tap()
  await tap(phone, /输入自渠人员/)
  await phone.top.getByRole('searchbox').fill(name)
  await tap(phone, /^搜索$/)
  await tap(phone, name)
  await tap(phone, '批量分配')
  await tap(phone, /罗一帆/)
  await tap(phone, '确定')
  await confirm(phone, '确定')
  await phone.toast('分配成功')
  expect(phone.errors).toEqual([])
  await phone.close()
})

it('edits the card, makes a poster and shares a viewing room', long, async () => {
  const phone = await openPhone({ as: '13800000033' })
  const { top, page } = phone
  await phone.visit(`${pages}/aiCard/preview`)
  await tap(phone, '编辑名片')
  await tap(phone, '编辑模块')
  await top.getByLabel('模块名称').fill('一页看懂项目')
  await tap(phone, '保存')
  // Both editors have a 保存. Waiting for the card's editor keeps the second tap from hitting the
  // module's.
  await sees(phone, '添加模块')
  await tap(phone, '保存')
  await sees(phone, '已被浏览')
  await sees(phone, '一页看懂项目')

  await phone.visit(`${pages}/dayShare/index`)
  await tap(phone, /周末样板间开放/)
  // The page behind the code must name the consultant whose poster it is.
  expect(await (await fetch(await posterCode(phone))).text()).toContain('苏念')
  // The natural size is that of the picture itself, 1125 by 1536, whatever room the layout gives
  // it.
  const size = await top
    .getByRole('img', { name: '海报' })
    .evaluate((image: HTMLImageElement) => [image.naturalWidth, image.naturalHeight])
  expect(size).toEqual([375 * 3, 512 * 3])

  await phone.visit(`${pages}/microSand/index`)
  await tap(phone, '去推广')
  await tap(phone, '复制链接')
  // What the app hands to the phone is found in its log, searched here as one JSON text.
  await page.waitForFunction(() => JSON.stringify(window.phone.log).includes('/shorturl/'))
  await tap(phone, 'VR带看')
  const invite = phone.web.getByText('邀请客户同看')
  await invite.evaluate(async (button: HTMLElement) => {
    // The button is there before the script that handles it.
    if (document.readyState === 'loading')
      await new Promise(done => document.addEventListener('DOMContentLoaded', done))
    button.click()
  })
  await tap(phone, '朋友圈')
  // The digit after `roomId=` makes sure that the shared link carries a room's number and not an
  // empty value.
  await page.waitForFunction(() =>
    /identity=audience&boxPlatform=web&roomId=\d/.test(JSON.stringify(window.phone.log)),
  )

  await phone.visit(`${pages}/myContent/index`)
  await sees(phone, '五大亮点')
  // Moves the pager by its own width to the second page, and the selected tab has to follow.
  await top.locator('.pager').evaluate(pager => pager.scrollTo({ left: pager.clientWidth }))
  await top.getByRole('tab', { name: '表单', selected: true }).waitFor()
  await sees(phone, '预约看房登记')
  expect(phone.errors).toEqual([])
  await phone.close()
})

it('lets a manager change the project’s template, not the own card', long, async () => {
  const phone = await openPhone({ as: moduleAccounts.manager })
  await phone.visit(`${pages}/aiCard/templateCard/templateCard?joinRole=manager`)
  await tap(phone, '编辑模板')
  await tap(phone, /^个性签名/)
  await phone.top.getByPlaceholder('个性签名').fill('临江而居')
  await tap(phone, '确定')
  await tap(phone, '添加文章')
  await phone.top.getByRole('checkbox', { name: /工程进度/ }).tap()
  // One article is the limit, so the second is refused with a message and the button still says
  // 1/1.
  await phone.top.getByRole('checkbox', { name: /周边学校/ }).tap()
  await phone.toast('最多可以选择1个')
  await tap(phone, '添加1/1')
  await sees(phone, '编辑项目名片模板')
  await tap(phone, /^返回$/)
  await sees(phone, '编辑模板')
  // Both changes must show in the preview after the editor has been left.
  await sees(phone, '临江而居')
  await sees(phone, '本月工程进度播报')
  expect(phone.errors).toEqual([])
  await phone.close()
})

it('uploads pictures to the card and behind the invitation', long, async () => {
  const phone = await openPhone({ as: '13800000033' })
  const { top, page } = phone
  const pickSample = () =>
    page
      .getByText(/^示例图片/)
      .first()
      .tap()
  await phone.visit(`${pages}/aiCard/setCard`)
  await tap(phone, '更换二维码')
  await pickSample()
  await top.getByRole('button', { name: '更换二维码' }).locator('img').waitFor()
  await tap(phone, '去添加')
  // The chooser opens during the tap, so the wait begins before it and is awaited after it.
  const chooser = page.waitForEvent('filechooser')
  await page.getByText('拍照上传').tap()
  // The path is relative to the folder in which the tests are started.
  await (await chooser).setFiles('public/icon.png')
  await tap(phone, '删除素材')
  await confirm(phone, '删除')
  await sees(phone, '暂无相册内容')

  await phone.visit(`${pages}/registeredBroker/index`)
  await tap(phone, '更换图片')
  // Waits from before the picture is picked. The method is checked too, as reading the background
  // may use the same path.
  const saved = page.waitForResponse(
    response => response.url().includes('/background') && response.request().method() === 'POST',
  )
  await pickSample()
  expect(await (await saved).json()).toMatchObject({ code: '0' })
  // The code must stay readable on top of the new picture.
  expect(await posterCode(phone)).toContain('/web/join/')
  expect(phone.errors).toEqual([])
  await phone.close()
})
