/** The journey on the customer page, and the boxes of the earlier page. */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openPhone, type Phone } from './phone'

let phone: Phone
beforeAll(async () => {
  phone = await openPhone({ as: 'consultant' })
})
afterAll(() => phone.close())

const button = (name: string | RegExp) => phone.top.getByRole('button', { name })
const sheet = (name: string) => phone.page.getByRole('dialog', { name })

it('filters the journey and corrects the type of a visit', async () => {
  await phone.visit('/qvapp-customer/detail/index?id=10100006')
  await phone.top.getByText('成交时间').waitFor()
  await button(/^全部/).tap()
  await sheet('筛选沟通类型').getByText('首次接待').tap()
  await sheet('筛选沟通类型').getByText('确定').tap()
  const nodes = phone.top.locator('.track-row b')
  await expect.poll(() => nodes.allInnerTexts()).toEqual(['综合', '首次接待'])

  await nodes.last().tap()
  await button('修改沟通类型').tap()
  await sheet('沟通类型').getByText('签约办理').tap()
  await sheet('沟通类型').getByText('确认', { exact: true }).tap()
  await expect.poll(() => nodes.last().innerText()).toBe('首次接待/签约办理')
  expect(phone.errors).toEqual([])
})

it('never shows a failed risk request as no risk', async () => {
  await phone.page.route('**/risk/vor/list*', route => route.abort(), { times: 1 })
  await phone.visit('/qvapp-customer/detail/index?id=10100006')
  await button(/^综合/).tap()
  await button(/沟通风险.*加载失败/).tap()
  await button(/沟通风险.*\d+ ?次/).tap()
  await sheet('风险预警').getByText('学区承诺').waitFor()
})

it('follows a running reception', async () => {
  await phone.visit('/qvapp-customer/detail/index?id=10100002')
  await phone.top.getByRole('heading', { name: '实时记录' }).waitFor()
  await button(/销讲指数/).tap()
  await sheet('服务分').getByText('销讲指数').waitFor()
})

it('lists the focus points and opens the delete form on the earlier page', async () => {
  await phone.visit('/qvapp-customer/detail/index-old?id=10100001')
  await phone.top.getByRole('tab', { name: '关注点' }).tap()
  await phone.top.locator('.overview li:has(.point)').first().getByRole('button', { name: /^删除/ }).tap()
  await phone.page.getByText('删除并提交反馈').waitFor()
})
