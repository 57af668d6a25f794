/** A manager reviews a staff member by hand and by voice. */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openPhone, type Phone } from './phone'

let phone: Phone
beforeAll(async () => {
  phone = await openPhone({ as: 'manager' })
})
afterAll(() => phone.close())

const tap = (name: string) => phone.page.getByRole('button', { name }).last().tap()
const see = (text: string | RegExp) => phone.page.getByText(text).last().waitFor()

it('posts a written review as a comment, and lets a recording that a reload cut off be cancelled', async () => {
  const { page } = phone
  await phone.visit('/qvapp-sales-center/pages/staff/detail/index?targetUserId=9013&tab=comment')
  await tap('语音盘销')
  await tap('手写盘销')
  await page.getByPlaceholder('请输入盘销总结').fill('接待节奏稳')
  await page.getByPlaceholder('请输入提升建议').fill('多问预算')
  await tap('保存并评论')
  await see('盘销总结：接待节奏稳')

  await tap('语音盘销')
  await tap('开始录音')
  await tap('盘销中')
  await see('录音不足30秒')
  await page.reload()
  await tap('取消本次盘销')
  await see('已取消本次盘销')
  expect(phone.errors).toEqual([])
})
