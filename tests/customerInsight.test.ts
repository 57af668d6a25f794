/** Service scores, the group portrait and the predicted customer type, as a manager uses them. */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openPhone, type Phone } from './phone'

let phone: Phone
beforeAll(async () => {
  phone = await openPhone({ as: 'manager' })
})
afterAll(() => phone.close())

/**
 * Playwright refuses to act on a locator that matches several elements, so both helpers narrow the
 * matches to the last visible one.
 */
const visible = (text: string | RegExp) => phone.page.getByText(text).filter({ visible: true }).last()
const button = (name: string | RegExp) =>
  phone.page.getByRole('button', { name }).filter({ visible: true }).last()
const scorePage = '/qvapp-customer/detail/serviceScore?customerId=20100001&vorId=10100001&visitId=601000011'

it('calibrates a score only with a number, and takes it back', async () => {
  await phone.visit(scorePage)
  await button(/综合得分/).tap()
  await button(/评分记录/).tap()
  // Made only of characters a number may contain, so a check of single characters would let it
  // through; the value as a whole has to be a number.
  await phone.page.getByLabel('人工校准').fill('1.2.3')
  await button('确认').tap()
  await phone.toast('请输入0到100之间的分数')
  // The field is still open after the refusal, so the correction goes into the same popup.
  await phone.page.getByLabel('人工校准').fill('85.5')
  await button('确认').tap()
  await visible(/85\.5（/).waitFor()
  await button('重置').tap()
  await visible(/重置人工评定/).waitFor()
})

it('leads from the sales talk to its passages, and plays the evidence of a judgement', async () => {
  await phone.visit(scorePage)
  await button(/^销讲/).tap()
  await button(/地铁距离/).tap()
  await visible('查看录音').waitFor()

  // Starts the score page afresh, so nothing opened by the first half lies over the judgement
  // tapped next.
  await phone.page.reload()
  await button(/^主动提问/).tap()
  await visible(/证据 1\//).waitFor()
  // The evidence may be drawn after its heading, so the count is polled until it is exactly one.
  await expect.poll(() => phone.page.locator('.evidence blockquote').count()).toBe(1)
  // Playback is tried only after the dimmed part of the player is gone.
  await phone.page.locator('.player .dim').waitFor({ state: 'detached' })
  await button('播放').tap()
  // The button changing its name to pause is what shows that playing has started.
  await button('暂停').waitFor()
})

it('asks for the right to edit from the score page', async () => {
  // Answers a path in the page itself, wrapped in the `code` and `data` envelope; the trailing `*`
  // lets a query string follow. The request does not reach the server.
  const fulfil = (path: string, data: unknown) =>
    phone.page.route(`**${path}*`, route => route.fulfill({ json: { code: '0', data } }))
  // Gives the manager a mere right to view, whatever the server would say, so that the question
  // about editing has to appear.
  await fulfil('/customer-collaborate/user-authority', { authority: 'VIEW' })
  // Answered here as well, so the test files no real application for approval.
  await fulfil('/customer-collaborate/approval-initiate', null)
  await phone.visit(scorePage)
  await button(/^销讲/).tap()
  await button(/地铁距离/).tap()
  await button('查看录音').tap()
  await visible(/申请编辑权限？/).waitFor()
  await button('确定').tap()
  await phone.toast('已发送申请，请等待审核结果')
  // Both answers must go, or the later tests would still run with the right to view only.
  await phone.page.unrouteAll()
})

it('drills from a portrait value into the customer list; the data board needs a period', async () => {
  await phone.visit('/qvapp-customer/portrait/index?key=shared')
  await button(/^A级/).tap()
  // No period has been chosen yet, so the board refuses with a message and the portrait stays
  // open. The customer list needs no period and opens from the same place.
  await button('前往量子数据看板').tap()
  await phone.toast('请先选择一个时间筛选条件后再进入量子数据')
  await button('前往量子客户列表').tap()
  await expect.poll(() => phone.page.url()).toContain('qvapp-customer/customer/index')
})

it('asks for consent before the predicted portrait, and corrects the type', async () => {
  await phone.visit('/qvapp-customer/predict/index?id=10100001')
  await visible('预测画像').tap()
  await button('我已阅读并同意').tap()
  await visible(/置信度>/).waitFor()
  await button('修改客户类型').tap()
  await visible('投资观望型').tap()
  await phone.page.getByPlaceholder(/您的反馈/).fill('名下已有两套房')
  await button('确认').tap()
  await phone.top.getByRole('heading', { name: /投资观望型/ }).waitFor()
})

it('shows a shared portrait to a viewer without a session', async () => {
  // Opened without a role and apart from the shared phone, so the manager's session neither helps
  // the guest nor is disturbed.
  const guest = await openPhone()
  await guest.visit('/qvapp-customer/portrait/index?type=outside&key=shared')
  await guest.top.getByText('客户范围：全部客户').waitFor()
  await guest.top.getByText('改善置换').waitFor()
  await guest.close()
})

it('removes a card from a portrait that someone else stored, and brings it back', async () => {
  await phone.visit('/qvapp-customer/portrait/index?key=shared')
  await button('客户姓名的操作').tap()
  await button('移除').tap()
  await button('客户姓名的操作').waitFor({ state: 'detached' })
  // The menu of the removed card went with it, so the editor is reached through the menu of
  // another card.
  await button('成交状态的操作').tap()
  await button('编辑量子画像').tap()
  await phone.top.getByRole('switch', { name: '客户姓名' }).tap()
  // Nothing is saved explicitly: turning the switch and going back must be enough to bring the
  // card back.
  await phone.page.goBack()
  await button('客户姓名的操作').waitFor()
})
