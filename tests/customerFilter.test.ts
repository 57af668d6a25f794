/** The filter of the customer list: each end of a time has a picker of its own. */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openPhone, type Phone } from './phone'

let phone: Phone
beforeAll(async () => {
  phone = await openPhone({ as: 'consultant' })
})
afterAll(() => phone.close())

it('keeps the picker open for a day that can not be, and the filter after a reload', async () => {
  const { page, top } = phone
  // Matches by part of the name because the same locator is used for the start and for the end
  // picker.
  const sheet = page.getByRole('dialog', { name: /来访时间/ })
  const say = (text: string) => page.getByText(text, { exact: true }).last().waitFor()
  const confirm = () => sheet.getByRole('button', { name: '确定' }).tap()

  await phone.visit('/qvapp-customer/edit/tempGroup?source=customer')
  await top.getByLabel('来访时间开始日期').tap()
  // Confirmed without choosing a day, so the start takes what the picker offers. The end stays
  // empty, which is what the message below is about.
  await confirm()
  await sheet.waitFor({ state: 'hidden' })
  await top.getByRole('button', { name: '确定' }).tap()
  await say('请完善时间筛选')

  await top.getByLabel('来访时间结束日期').tap()
  // Any day of last month lies before a start in this month, so the refusal does not depend on
  // today's date.
  await sheet.getByLabel('上个月').tap()
  await sheet.getByText('15', { exact: true }).last().tap()
  await confirm()
  await say('不能小于开始时间')
  // From last month's 15th to the next one's, whatever today is.
  for (const month of ['下个月', '下个月']) await sheet.getByLabel(month).tap()
  await sheet.getByText('15', { exact: true }).last().tap()
  await confirm()
  await sheet.waitFor({ state: 'hidden' })
  // The shown text is kept and compared after the reload, so the test need not work out or format
  // a date.
  const end = await top.getByLabel('来访时间结束日期').innerText()
  await top.getByRole('button', { name: '确定' }).tap()

  await page.waitForURL(/customer\/index/)
  await phone.visit('/qvapp-customer/edit/tempGroup?source=customer')
  // This heading tells that the stored filter is back; the field read next could still be empty
  // before it.
  await top.getByRole('heading', { name: '已筛选' }).waitFor()
  expect(await top.getByLabel('来访时间结束日期').innerText()).toBe(end)
})

it('confirms a text by Enter, unless that only ends a word of the input method', async () => {
  const { page, top } = phone
  await phone.visit('/qvapp-customer/edit/tempGroup?source=customer')
  const row = top.getByRole('button', { name: /^客户姓名/ })
  await row.tap()
  const popup = page.getByRole('dialog', { name: '客户姓名' })
  const keyword = popup.getByRole('textbox')
  await keyword.fill('林')
  // `press` would send a plain Enter, so the event is built by hand to carry `isComposing`, as
  // when an input method takes Enter for itself.
  await keyword.dispatchEvent('keydown', { key: 'Enter', isComposing: true })
  expect(await row.innerText()).not.toContain('林')
  await keyword.fill('林晓')
  await keyword.press('Enter')
  // Only now may the row change: the plain Enter has confirmed the text and closed the popup.
  await popup.waitFor({ state: 'hidden' })
  expect(await row.innerText()).toContain('包含：林晓')
})
