/*
 * Drives the login page in a browser, once by SMS code and once by password. A fresh phone is
 * opened before each test and closed after it, and a test whose steps all passed still fails when
 * that phone collected errors. Within a test the steps build on each other, since the stored data
 * and the address carry over.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { appUrl, openPhone, type Phone } from './phone'

let phone: Phone
beforeEach(async () => {
  phone = await openPhone()
  await phone.page.goto(appUrl('/'))
})
afterEach(async () => {
  const { errors } = phone
  await phone.close()
  expect(errors).toEqual([])
})

const route = () => phone.page.evaluate(() => location.hash.split('?')[0])
/**
 * Only the source of the pattern crosses into the page, so flags would be lost.
 */
const arrives = (pattern: RegExp) =>
  phone.page.waitForFunction(text => new RegExp(text).test(location.hash), pattern.source)
/**
 * The lookahead rejects two places right after `#/`, and the last dot asks for at least one
 * character: `#/pages/workbench/index` passes, a bare `#/` does not.
 */
const atWork = /^#\/(?!qv-base\/pages\/login|pages\/index\/index)./
const stored = (key: string) =>
  phone.page.evaluate(name => JSON.parse(localStorage.getItem(`app:${name}`) ?? 'null'), key)

it('signs in by SMS code, stays signed in over a reload, and goes to the login when the token has ended', async () => {
  const { page } = phone
  await page.getByPlaceholder('请输入手机号').fill('13800000001')
  await page.getByText('获取验证码').click()
  await page.getByText(/^\d+s 后重新获取$/).waitFor()
  await page.getByPlaceholder('请输入验证码').fill('123456')
  await page.getByRole('button', { name: '登录', exact: true }).click()
  await page.getByText('同意并继续').click()
  // The campaign shows itself once, and leads on.
  await arrives(/pages\/activity\/appIndex/)
  await page.getByRole('button', { name: '跳过' }).click()
  await arrives(/qvapp-customer|pages\/workbench/)
  const first = await route()
  expect(await stored('moreCount')).toMatchObject([{ phone: '13800000001' }])

  await page.reload()
  await page.locator('.page').first().waitFor()
  expect(await route()).toBe(first)

  const token = await stored('_HLV_TOKEN')
  // Ends the token on the server without the app's code taking part, so the app still holds it.
  await page.request.post(appUrl('/logout'), { headers: { 'X-Auth-Token': token } })
  // Coming back to the front refreshes the session.
  await page.evaluate(() => (window as any).phone.openLink(''))
  await phone.toast('登录已失效，请重新登录')
  await arrives(/login\/smsLogin/)
  await expect.poll(() => page.getByPlaceholder('请输入手机号').inputValue()).toBe('138 0000 0001')
  expect(await stored('moreCount')).toMatchObject([{ phone: '13800000001', token: '' }])
})

it('says what is wrong with a password, and lets the right one in', async () => {
  const { page } = phone
  await page.getByText('账号密码登录').click()
  await page.getByPlaceholder('请输入账号').fill('13800000002')
  await page.getByPlaceholder('请输入密码').fill('wrong')
  await page.getByText('我已阅读并同意').last().click()
  const button = page.getByRole('button', { name: '登录', exact: true }).last()
  await button.click()
  await page.getByText('账号或密码错误').waitFor()
  await page.getByPlaceholder('请输入密码').fill('Abc12345')
  await page.getByPlaceholder('请输入密码').press('Enter')
  await arrives(atWork)
})
