/** From outside into another project than the one the user works in: a link, a push, a QR code, a partner's system. */
import { expect, it } from 'vitest'
import { appUrl, openPhone, type Phone } from './phone'

const place = { tenantId: '11', estateId: '1102' }
const path = '/qvapp-customer/detail/index'
const jump = { ...place, path, p: { id: '10200001' } }
/**
 * `evaluate` takes a single argument, so the name of the call and its arguments travel as one
 * pair.
 */
const tell = ({ page }: Phone, call: 'openLink' | 'push' | 'scan', ...args: unknown[]) =>
  page.evaluate(([call, args]) => (window as any).phone[call](...args), [call, args] as const)

it.each<[string, (phone: Phone) => Promise<unknown>]>([
  ['a link while the app runs', phone => tell(phone, 'openLink', JSON.stringify(jump))],
  [
    'a link that starts the app',
    async ({ page }) => {
      // The test starts with the app running. Leaving it first makes the next address a real
      // start, with the launch text in it.
      await page.goto('about:blank')
      await page.goto(appUrl(`/?launch=${encodeURIComponent(JSON.stringify(jump))}`))
    },
  ],
  [
    'a push',
    async phone => {
      await tell(phone, 'push', jump, '刘浩然有新动态')
      await phone.page.getByText('刘浩然有新动态').click()
    },
  ],
  [
    'a QR code',
    async phone => {
      await phone.top.locator('.apply-header').getByRole('button').first().click()
      await phone.page.getByLabel('扫一扫').click()
      await phone.page.getByText('将二维码放入框内').waitFor()
      // A QR code carries the same target under other names: `url` and `params` in place of `path`
      // and `p`.
      await tell(phone, 'scan', JSON.stringify({ ...place, url: path, params: jump.p }))
    },
  ],
  [
    "a partner's system",
    async ({ page, visit }) => {
      // Read from the running app, so this way in depends on the visit made before `comeIn`.
      const access_token = await page.evaluate(() => JSON.parse(localStorage.getItem('app:_HLV_TOKEN')!))
      // The link names neither tenant nor estate as `place` does; the app has to get to estate
      // 1102 from `project_id`.
      const link = {
        access_token,
        isThird: '1',
        project_id: 'CRM-1102',
        'page-code': 'hlv1002',
        id: '40200001',
      }
      await visit(`/pages/third/index?${new URLSearchParams(link)}`)
    },
  ],
])('%s opens the customer, in the project switched first', async (_, comeIn) => {
  const phone = await openPhone({ as: 'consultant' })
  await phone.visit('/pages/workbench/index')
  // Shows that the user works in another project at first; otherwise no switch would be proved.
  await phone.top.getByText('云栖雅苑').waitFor()
  await comeIn(phone)
  await phone.top.getByText('刘浩然').first().waitFor()
  // Read once, as soon as the customer is visible: the project has to be switched by then, not
  // some time later.
  const estate = await phone.page.evaluate(() => JSON.parse(localStorage.getItem('app:_HLV_ESTATE_INFO')!))
  expect(estate).toMatchObject({ id: '1102' })
  expect(phone.errors).toEqual([])
  await phone.close()
})
