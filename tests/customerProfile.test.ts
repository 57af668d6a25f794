/** A customer's profile as a consultant edits it. */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openPhone, type Phone } from './phone'

let phone: Phone
beforeAll(async () => {
  phone = await openPhone({ as: 'consultant' })
})
afterAll(async () => {
  expect(phone.errors).toEqual([])
  await phone.close()
})

const button = (name: string | RegExp, exact = true) => phone.top.getByRole('button', { name, exact }).last()
const open = (id: string) => phone.visit(`/qvapp-customer/detail/index?id=${id}`)

it('keeps what was typed through a tap beside the popup, and clears what was emptied', async () => {
  await open('10100011')
  await button(/客户描述/).click()
  await button('填写').click()
  const text = phone.top.getByPlaceholder('请填写')
  await text.fill('周末带父母来看')
  // The veil of the loading sign takes taps until it has faded.
  await phone.page.locator('.van-overlay').first().waitFor({ state: 'hidden' })
  await phone.page.mouse.click(180, 40)
  await phone.page.getByRole('button', { name: '继续编辑' }).click()
  expect(await text.inputValue()).toBe('周末带父母来看')
  await button('保存').click()
  await text.waitFor({ state: 'detached' })

  await open('10100011')
  await button(/客户描述\s*周末带父母来看/).click()
  await button('编辑').click()
  await text.fill('')
  await button('保存').click()
  await text.waitFor({ state: 'detached' })
  await open('10100011')
  await button(/^客户描述$/).waitFor()
  expect(await phone.top.getByText('周末带父母来看').count()).toBe(0)
})

it('confirms nobody when the search hides the main salesperson who is ticked', async () => {
  await phone.visit('/qvapp-customer/detail/reception-sale?visitId=601000011')
  await button(/^更换/).click()
  await phone.top.getByRole('radio', { name: /唐澈/ }).click()
  await phone.top.getByPlaceholder('主销名称').fill('秦悦')
  await phone.page.keyboard.press('Enter')
  await phone.top.getByRole('radio', { name: /唐澈/ }).waitFor({ state: 'detached' })
  await button('确定').click()
  await phone.top.getByPlaceholder('主销名称').waitFor({ state: 'detached' })
  expect(await phone.top.getByText('是否确认更改本次接待主销').count()).toBe(0)
})
