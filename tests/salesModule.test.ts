import { expect, it } from 'vitest'
import { moduleAccounts } from '../backend/tour'
import { openPhone } from './phone'

const pages = '/vorenza/qv-base/pages'

it('enters from the menu, shows a poster and goes back to the app', async () => {
  const { page, top, errors, visit, close } = await openPhone({ as: moduleAccounts.manager })
  await visit('/pages/workbench/index')
  await top.getByRole('navigation', { name: '应用' }).getByText('更多').click()
  await page.getByRole('dialog').getByText('Vorane+').click()
  await top.getByRole('navigation', { name: '主导航' }).getByText('我的').click()
  await top.getByText('项目动态').click()
  await top.getByText('成功认购').first().click()
  await top.getByRole('img', { name: '喜报' }).waitFor()
  await top.getByRole('button', { name: '关闭' }).click()
  await top.getByRole('button', { name: '返回' }).click()
  await top.getByRole('button', { name: '返回应用' }).click()
  await top.getByRole('navigation', { name: '应用' }).waitFor()
  expect(errors).toEqual([])
  await close()
})

it('signs in by itself, chooses tenant and project, and switches project', async () => {
  const { top, errors, visit, close } = await openPhone()
  await visit(`${pages}/login/index`)
  await top.getByPlaceholder('请输入账号').fill('13800000001')
  await top.getByPlaceholder('请输入密码').fill('Abc12345')
  for (const text of ['确定', '澜悦美学', '澜悦西湖门诊', '进入首页'])
    await top.getByRole('button', { name: text }).click()
  const openMine = () => top.getByRole('navigation', { name: '主导航' }).getByText('我的').click()
  await openMine()
  await top.getByText('澜悦西湖门诊 · 澜悦美学').click()
  await top.getByRole('button', { name: '澜悦滨江门诊' }).click()
  await openMine()
  await top.getByText('澜悦滨江门诊 · 澜悦美学').waitFor()
  expect(errors).toEqual([])
  await close()
})

it('keeps a phrase that was added and dragged to the top', async () => {
  const { page, top, visit, close } = await openPhone({ as: moduleAccounts.channelAgent })
  await visit(`${pages}/mine/quickPhrase`)
  await top.getByText('贷款测算').waitFor()
  await top.getByRole('button', { name: '新增' }).click()
  await top.getByPlaceholder('请输入快捷用语').fill('已发送户型图')
  await top.getByRole('button', { name: '保存' }).click()
  await top.locator('li', { hasText: '已发送户型图' }).hover()
  await page.mouse.down()
  await top.locator('li.dragged').waitFor()
  await page.mouse.move(150, 20, { steps: 4 })
  await Promise.all([page.waitForResponse(/\/sort$/), page.mouse.up()])
  await page.reload()
  expect(await top.locator('li').first().innerText()).toContain('已发送户型图')
  await close()
})
