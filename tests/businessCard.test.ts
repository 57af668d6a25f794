/** The business card: edited, sent, and opened by a visitor. */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openPhone, type Phone } from './phone'

let phone: Phone
beforeAll(async () => {
  phone = await openPhone({ as: 'manager' })
})
afterAll(() => phone.close())

const button = (name: string) => phone.top.getByRole('button', { name, exact: true })
const section = (title: string) =>
  phone.top.locator('section', { has: phone.page.getByRole('heading', { name: title, exact: true }) })
async function addTo(title: string, source: string) {
  await section(title).getByRole('button', { name: /^添加/ }).first().tap()
  await phone.page.getByRole('dialog').getByText(source).tap()
}

it('adds files to the list that asked for them, and keeps a deleted one deleted', async () => {
  const { page, top, visit } = phone
  await visit('/pages/selfCard/selfCard')
  await button('编辑名片').tap()
  await section('项目资料').getByLabel('删除').first().tap()

  await addTo('项目资料', '项目知识库')
  await top.getByPlaceholder('搜索文件').waitFor()
  await page.goBack()
  await addTo('AI问答', '项目知识库')
  await top
    .getByRole('checkbox', { name: /竞品对比/ })
    .first()
    .tap()
  await top.getByRole('button', { name: /^确定/ }).tap()
  await section('AI问答')
    .getByText(/竞品对比/)
    .waitFor()

  await addTo('项目资料', '微信聊天记录')
  await section('AI问答').getByText('本周房源价格表.pdf').waitFor()
  expect(await section('项目资料').innerText()).not.toMatch(/竞品对比|户型手册/)

  await top.getByLabel('职位').fill('案场负责人')
  await button('预览').tap()
  await top.getByText('案场负责人').waitFor()
  await page.goBack()
  await button('保存').tap()
  await button('发名片').waitFor()
  await top.getByText('案场负责人').waitFor()
})

it('shares the ticked files by a code whose page counts the visit', async () => {
  const { page, top, visit } = phone
  await visit('/pages/selfCard/selfCard')
  await button('发名片').tap()
  await top
    .getByRole('checkbox', { name: /样板间/ })
    .first()
    .tap()
  await button('AI分身设置').tap()
  await top.getByText('AI分身问答数据范围').waitFor()
  await top.getByText('全选').tap()
  await button('确认').tap()

  const [response] = await Promise.all([
    page.waitForResponse('**/share-records*'),
    button('面对面扫码').tap(),
  ])
  await page.getByAltText('名片二维码').waitFor()
  expect(response.request().postDataJSON().aiFileGroups.length).toBeGreaterThan(1)
  const { shareToken } = (await response.json()).data
  const cardPage = await (
    await fetch(new URL(`/web/business-card?shareToken=${shareToken}`, page.url()))
  ).text()
  expect(cardPage).toContain('样板间')
  expect(cardPage).not.toContain('航拍')

  await visit('/pages/selfCard/selfCard')
  await top.getByText('扫码访客').waitFor()
})
