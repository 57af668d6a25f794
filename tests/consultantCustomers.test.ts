/** A consultant's customers in the sales module: entering, joining, releasing and taking back, and clues. */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { moduleAccounts } from '../backend/tour'
import { openPhone, type Phone } from './phone'

const pages = '/qvapp-vrz/qvappPage/pages'
let phone: Phone
beforeAll(async () => {
  phone = await openPhone({ as: moduleAccounts.consultant })
})
afterAll(() => phone.close())

const say = (text: string) => phone.page.getByText(text, { exact: true }).last().waitFor()
const button = (name: string) => phone.page.getByRole('button', { name, exact: true }).last()
const card = (name: string) => phone.top.locator('.customer-item', { hasText: name })
const refuseOnce = (path: string) =>
  phone.page.route(`**${path}`, route => route.fulfill({ json: { code: '500', msg: '服务繁忙' } }), {
    times: 1,
  })

let made = 0
/** A second try must not meet the customers of the first one. */
const newCustomer = (): [name: string, number: string] => [
  `司空${'甲乙丙丁戊己庚辛壬癸子丑寅卯辰巳午未申酉戌亥'[made]}`,
  String(13522290001 + made++),
]

async function fillForm(name: string, number: string) {
  await phone.top.getByRole('textbox', { name: '客户姓名' }).fill(name)
  const checked = phone.page.waitForResponse(/simple-detail/)
  await phone.top.getByRole('textbox', { name: '手机号' }).fill(number)
  await checked
}

/** A save tap counts only a second after the one before. */
async function saveAgain() {
  await phone.page.waitForTimeout(1100)
  await button('保存').tap()
}

async function addCustomer(name: string, number: string, beforeSave?: () => Promise<void>) {
  await phone.visit(`${pages}/customer/index`)
  await button('录入客户').tap()
  await fillForm(name, number)
  await beforeSave?.()
  await saveAgain()
  await card(name).waitFor()
}

async function release(name: string) {
  await card(name).getByRole('button', { name: '更多' }).tap()
  await button('移入公客池').tap()
  await phone.page.getByRole('dialog').getByText('无意向', { exact: true }).tap()
  await phone.page.getByRole('dialog').getByRole('button', { name: /^确/ }).tap()
  await card(name).waitFor({ state: 'detached' })
}

it('keeps the form after a failed save, then releases the customer and takes them back', async () => {
  const [name, number] = newCustomer()
  await addCustomer(name, number, async () => {
    await refuseOnce('/save-cus')
    await button('保存').tap()
    await say('服务繁忙')
    await phone.page.goBack()
    await button('继续填写').tap()
    expect(await phone.top.getByRole('textbox', { name: '客户姓名' }).inputValue()).toBe(name)
  })

  await release(name)

  await phone.top.getByRole('tab', { name: '公客池' }).tap()
  await card(name).getByText(name).tap()
  await say('当前客户不属于你，不能查看详情')
  await card(name).getByRole('button', { name: '抢客' }).tap()
  await button('确定').tap()
  await card(name).waitFor({ state: 'detached' })

  await button('搜索客户').tap()
  const search = phone.page.getByRole('region', { name: '搜索客户' })
  await search.getByRole('searchbox').fill(name)
  await search.getByRole('searchbox').press('Enter')
  await search.getByRole('tab', { name: /^客户\s*1/ }).tap()
  await search.locator('.customer-item', { hasText: name }).waitFor()
  expect(phone.errors).toEqual([])
})

it('shows a customer who was taken in the search there and in the list below it', async () => {
  const [name, number] = newCustomer()
  await addCustomer(name, number)
  await release(name)
  await button('筛选').tap()
  await button('搜索客户').tap()
  const search = phone.page.getByRole('region', { name: '搜索客户' })
  await search.getByRole('searchbox').fill(name)
  await search.getByRole('searchbox').press('Enter')
  await search.getByRole('button', { name: '抢客' }).tap()
  await button('确定').tap()
  await search.getByRole('button', { name: '更多' }).waitFor()
  await search.getByRole('button', { name: '取消' }).tap()
  await card(name).waitFor()
})

it('adds a customer with the button that was dragged to the top', async () => {
  await phone.visit(`${pages}/customer/index`)
  // Until the page knows whether it may add, the button is disabled.
  await button('录入客户').tap({ trial: true })
  await button('录入客户').hover()
  await phone.page.mouse.down()
  // A longer step would leave the button before the drag begins.
  await phone.page.mouse.move(350, 20, { steps: 40 })
  await phone.page.mouse.up()
  await button('录入客户').tap()
  await phone.top.getByRole('textbox', { name: '客户姓名' }).waitFor()
})

it('joins a new customer together with the ticked ones, and repeats only that when it has failed', async () => {
  const [name, number] = newCustomer()
  const [ticked, tickedNumber] = newCustomer()
  await addCustomer(ticked, tickedNumber)
  await addCustomer(name, number)
  let saves = 0
  phone.page.on('request', request => (saves += Number(request.url().endsWith('/save-cus'))))
  await card(name).getByRole('button', { name: '更多' }).tap()
  await button('联名客户').tap()
  await phone.top.getByRole('searchbox').fill(ticked)
  await phone.top.getByRole('checkbox', { name: ticked }).tap()
  await button('新增联名客户').tap()
  await fillForm(...newCustomer())
  await refuseOnce('/joint/group/add')
  await button('保存').tap()
  await say('服务繁忙')
  expect(await phone.page.getByText('联名成功').count()).toBe(0)

  await saveAgain()
  await say('联名成功')
  await card(ticked).getByRole('img', { name: '从客户' }).waitFor()
  expect(saves).toBe(1)
})

it('marks both customers of a joint group, until it ends', async () => {
  const [name, number] = newCustomer()
  const [partner, partnerNumber] = newCustomer()
  await addCustomer(partner, partnerNumber)
  await addCustomer(name, number)
  await card(name).getByRole('button', { name: '更多' }).tap()
  await button('联名客户').tap()
  await phone.top.getByRole('searchbox').fill(partner)
  await phone.top.getByRole('checkbox', { name: partner }).tap()
  await button('保存').tap()
  await card(name).getByRole('img', { name: '主客户' }).waitFor()
  await card(partner).getByRole('img', { name: '从客户' }).waitFor()

  await card(name).getByText(name).tap()
  await phone.top.getByRole('tab', { name: '客户资料' }).tap()
  await button('管理').tap()
  await phone.top.getByRole('button', { name: partner }).tap()
  await button('删除').tap()
  await say('删除成功')
  await phone.page.goBack()
  for (const one of [name, partner]) {
    await card(one).waitFor()
    await card(one).getByRole('img', { name: /客户$/ }).waitFor({ state: 'detached' })
  }
})

it('offers a retry, not a refusal, when the connection is lost', async () => {
  await phone.page.route('**/crm/v3/userDetails', route => route.abort(), { times: 1 })
  await phone.visit(`${pages}/clienteleEdit/index?oppId=1&cusId=1`)
  await button('重新加载').tap()
  await say('当前客户不属于你，不能查看详情')
})

it('renews an edited clue in its list', async () => {
  await phone.visit(`${pages}/customer/index`)
  await phone.top.getByRole('tab', { name: '线索客户' }).tap()
  await phone.top.getByText('条线索').waitFor()
  await phone.top.locator('.customer-item').first().getByRole('button', { name: '更多' }).tap()
  await button('编辑线索').tap()
  await phone.top.getByRole('textbox', { name: '客户姓名' }).fill('看江景的小满')
  await button('完成').tap()
  await card('看江景的小满').getByText('看江景的小满').tap()
  await phone.top.getByRole('tab', { name: '基础信息' }).tap()
  await phone.top.getByRole('definition').getByText('看江景的小满').waitFor()
})

it('adds a tag beside the one that a colleague has given while the list was open', async () => {
  const [name, number] = newCustomer()
  await addCustomer(name, number)
  async function addTag(tag: string) {
    await card(name).getByRole('button', { name: '更多' }).tap()
    await button('标签').tap()
    await button(tag).tap()
    const sent = phone.page.waitForRequest(request => request.url().endsWith('/new/bind-tag'))
    await button('确定').tap()
    await phone.page.getByRole('dialog', { name: '添加标签' }).waitFor({ state: 'detached' })
    return sent
  }
  const first = await addTag('看重学区')
  const { cusId, tags } = first.postDataJSON()
  const headers = await first.allHeaders()
  const data = { cusId, tags: [...tags, { tagId: '6322' }] }
  expect((await phone.page.request.post(first.url(), { headers, data })).ok()).toBe(true)

  const last = await addTag('看重户型')
  const sentTags = last.postDataJSON().tags.map((tag: { tagName: string }) => tag.tagName)
  expect(sentTags).toEqual(['看重学区', '看重地铁', '看重户型'])
})
