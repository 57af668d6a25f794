/** The data cards: scope, card settings and order, the detail pages, and the passenger-flow pages. */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openPhone, type Phone } from './phone'

let phone: Phone
beforeAll(async () => {
  // No other test or tour visit uses the director's cards.
  phone = await openPhone({ as: 'director' })
})
afterAll(() => phone.close())

/**
 * A popup comes after the page in the document, so last() prefers its button to one of the same
 * name underneath. For a pattern, exact has no effect.
 */
const button = (name: string | RegExp) => phone.page.getByRole('button', { name, exact: true }).last()
const card = (name: string) => phone.top.getByRole('region', { name })
const tab = (name: string) => phone.top.getByRole('tab', { name, exact: true })
const say = (text: string) => phone.page.getByText(text).last().waitFor()
/**
 * The failure is one of the service and not of the network: the response arrives with status 200
 * and an error code in its body. The pattern ends at the query or at the end of the address, so
 * "risk/stat" leaves "risk/stat/page" alone. A second request gets the real answer.
 */
const failOnce = (path: string) =>
  phone.page.route(
    new RegExp(`${path}(\\?|$)`),
    route => route.fulfill({ json: { code: '500', msg: '统计繁忙' } }),
    { times: 1 },
  )

/**
 * Returns the body of the first request that the action causes on this path. It listens before
 * acting and compares the path without its query.
 */
async function sent(path: string, action: () => Promise<unknown>) {
  const request = phone.page.waitForRequest(one => new URL(one.url()).pathname.endsWith(path))
  await action()
  return (await request).postDataJSON()
}

it('lists visitors although the counts fail, and stores a default that the board can use', async () => {
  await failOnce('real-time-reception/stat')
  const visitors = [{ customerName: '刘俊杰', visitCount: 2, estateName: '云栖雅苑二期' }]
  await phone.page.route(
    /reception\/stat\/page/,
    route => route.fulfill({ json: { code: '0', data: { content: visitors, total: 1 } } }),
    { times: 1 },
  )
  const list = await sent('reception/stat/page', () => phone.visit('/qvapp-vuredir/cardDetail/realTime'))
  expect(list).toMatchObject({ type: 'forced_order', page: 1, pageSize: 20 })
  await say('部分数据加载失败')
  // The end of its name tells the phases of a project apart.
  const project = phone.top.getByText('云栖雅苑二期')
  // Text that is cut off has a scrollWidth above its clientWidth, so a difference of 0 means that
  // the whole name fits.
  expect(await project.evaluate(tag => tag.scrollWidth - tag.clientWidth)).toBe(0)
  // The visit to the board sends the organisation that was stored as the default, which is why its
  // request is checked and not the page.
  const base = await sent('basic-data/stat', () => phone.visit('/qvapp-vuredir/index'))
  expect(base.orgNodes).toMatchObject([{ name: '云栖置业' }])
})

it('reloads the cards for a period, an organisation and a sort order', async () => {
  const { page } = phone
  await failOnce('risk/stat')
  await phone.visit('/qvapp-vuredir/index')
  await card('风险预警').getByText('重试').waitFor()
  // Choosing another period asks again, and as the single failure is used up, the card now fills.
  await tab('总').tap()
  await card('风险预警').getByText('江湾壹号').waitFor()
  await button('全部项目').tap()
  await page.getByRole('checkbox', { name: '云栖置业' }).tap()
  await page.getByRole('checkbox', { name: '望湖里' }).tap()
  // The name is a pattern because the label of this button may go on after the word.
  const budget = await sent('budget-range/stat', () => button(/^确定/).tap())
  expect(budget).toMatchObject({ orgNodes: [{ id: '1101' }, { id: '1102' }, { id: '1104' }], limitNum: 4 })
  await button('杭州公司').waitFor()

  const paths: string[] = []
  // The card has to be loaded before the requests are recorded. Otherwise a late one from the
  // change of organisation could end up in the list.
  await card('风险预警').getByText('江湾壹号').waitFor()
  page.on('request', request => paths.push(new URL(request.url()).pathname))
  await card('转化与过程').getByRole('tab', { name: '个人' }).tap()
  await button('按转化率从低到高').tap()
  await page.getByText('按服务分排序').tap()
  expect(await sent('user/page', () => button('确定').tap())).toMatchObject({ field: 'score', sort: '1' })
  await button('按服务分排序从低到高').waitFor()
  // A change of the sort order may reload the ranking of persons only, not the figures of the
  // other tab.
  expect(paths).not.toContain('/vuredir/transfer-process/stat')
})

// This test and the next one open no page: they go on with the board as the test before left it,
// so they can't run alone or in another order.
it('saves the basic card, removes cards and shows them again', async () => {
  const { page } = phone
  await card('基础数据').getByLabel('卡片操作').tap()
  await button('卡片设置').tap()
  // Each tap switches a box over. These three clear the figures that were on, so the confirmation
  // is refused until another one is ticked.
  for (const name of ['来访量', '录音覆盖率', '转化率']) await page.getByRole('checkbox', { name }).tap()
  await button('确定').tap()
  await phone.toast('至少选择一个展示数据')
  await page.getByRole('checkbox', { name: '销讲执行率' }).tap()
  // The request may carry the settings of the card, but no resData.
  expect(await sent('detail/edit', () => button('确定').tap())).not.toHaveProperty('resData')
  await card('基础数据').getByText('销讲执行率').waitFor()

  await tab('客户').tap()
  for (const name of ['客户来源', '预算范围', '客户为什么不买']) {
    await card(name).getByLabel('卡片操作').tap()
    await button('移除卡片').tap()
    // The last card can't be removed, so waiting for it to vanish would never end. The message
    // after the loop is its result.
    if (name !== '客户为什么不买') await card(name).waitFor({ state: 'detached' })
  }
  await phone.toast('至少保留一个卡片')
  await card('客户为什么不买').getByLabel('卡片操作').tap()
  await button('编辑看板').tap()
  await page.getByRole('checkbox', { name: '预算范围' }).tap()
  await button('保存').tap()
  await card('预算范围').getByText('万元').first().waitFor()
})

it('leads from a resistance point to its recording', async () => {
  const { page, top } = phone
  await card('客户为什么不买').getByRole('button', { name: '暂未选择' }).tap()
  await page.getByRole('radio', { name: '江湾壹号' }).waitFor()
  // Confirming without a choice has to be refused. The wait above makes sure that the projects are
  // there, so that it is the missing choice that is tested.
  await button('确定').tap()
  await phone.toast('请选择项目')
  await page.getByRole('radio', { name: '云栖雅苑' }).tap()
  await button('确定').tap()
  await card('客户为什么不买').getByText('查看完整榜单').tap()
  await button('我知道了').tap()
  await tab('价格因素').tap()
  await top.getByText('首付压力').tap()
  await say('建议：')
  await button('查看全部').tap()
  await top.locator('.source-text.large').first().tap()
  // The \1 repeats the captured id, so both parameters have to name the same recording: id=57 fits
  // sourceTypeId=57, but not sourceTypeId=58.
  await page.waitForURL(/voice-detail\/index\?id=(\d+)&sourceType=1&sourceTypeId=\1/)
})

it('opens a camera under its project and field', async () => {
  await phone.visit('/qvapp-flow/flow/index')
  await button('沙盘区').tap()
  await phone.web.getByText('云栖雅苑(售楼处)').waitFor()
})
