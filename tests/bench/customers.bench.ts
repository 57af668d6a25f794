/** The customer list in a project with ten thousand customers: the first rows, and scrolling through them. */
import type { Page } from 'playwright-core'
import { accounts } from '../../backend/tour'
import type { Bench, Tools } from './bench'

const bigProject = { id: '1102', tenantId: '11' }

/** A phone of the sales manager, who sees all customers of the project. */
async function openList({ openPhone, appUrl }: Tools) {
  const { page, context, cdp } = await openPhone()
  const phone = accounts.manager
  const answer = await context.request.post(`${appUrl}/login`, {
    data: { username: phone, password: 'Abc12345' },
  })
  const { data: token } = await answer.json()
  await context.addInitScript(
    values => {
      for (const [key, value] of Object.entries(values))
        if (!localStorage.getItem(`app:${key}`)) localStorage.setItem(`app:${key}`, JSON.stringify(value))
    },
    {
      _HLV_TOKEN: token,
      _HLV_ACCOUNT_INFO: phone,
      _HLV_ESTATE_INFO: bigProject,
      moreCount: [{ token, phone }],
      _PERSIST_VALUE_NOT_CLEAR_CAMPAIGN_SPLASH: true,
    },
  )
  // Signing in is not what is measured.
  const slowDown = (rate: number) => cdp.send('Emulation.setCPUThrottlingRate', { rate })
  await slowDown(1)
  await page.goto(appUrl)
  await page.waitForFunction(
    () => localStorage.getItem('app:_HLV_ALL_MENU') && !location.hash.includes('pages/index/index'),
  )
  await page.goto('about:blank')
  await page.goto(`${appUrl}/#/qvapp-customer/customer/index?groupId=1`)
  await page.locator('.customer-cell').first().waitFor()
  await slowDown(4)
  return { page, context }
}

/** From the end of the list's answer to the picture that shows its rows, when another group is chosen. */
const firstRows = (page: Page, group: string) =>
  page.evaluate(async group => {
    const area = document.querySelector('.page:not([inert])')!
    const chips = [...area.querySelectorAll<HTMLElement>('[role=tab]')]
    performance.clearResourceTimings()
    chips.find(chip => chip.textContent!.includes(group))!.click()
    const frame = () => new Promise(requestAnimationFrame)
    const rows = () =>
      [...area.querySelectorAll('.customer-cell .phone')].map(phone => phone.textContent).join()
    const before = rows()
    while (!rows() || rows() === before) await frame()
    await new Promise(done => setTimeout(done))
    const drawn = performance.now()
    const request = performance
      .getEntriesByType('resource')
      .find(({ name }) => name.includes('/customer/customer/list?')) as PerformanceResourceTiming
    return drawn - request.responseEnd
  }, group)

/** The longest frame of a finger that keeps the list moving, in ms. */
const scroll = (page: Page, perFrame: number, ms: number) =>
  page.evaluate(
    async ([perFrame, ms]) => {
      const area = document.querySelector('.page:not([inert]) .page-scroller')!
      const frame = () => new Promise<number>(requestAnimationFrame)
      let longest = 0
      for (let last = await frame(), end = last + ms; last < end;) {
        area.scrollTop += perFrame
        const now = await frame()
        longest = Math.max(longest, now - last)
        last = now
      }
      return longest
    },
    [perFrame, ms],
  )

/** From the tap on a customer until the new page rests, and the longest frame on the way. */
const openCustomer = (page: Page) =>
  page.evaluate(async () => {
    const frame = () => new Promise<number>(requestAnimationFrame)
    const host = document.querySelector('.page')!.parentElement!
    const isMoving = () => host.classList.contains('moving')
    const began = await frame()
    document.querySelector<HTMLElement>('.page:not([aria-hidden]) .customer-cell')!.click()
    let [last, longest, hasMoved] = [began, 0, false]
    while (!hasMoved || isMoving()) {
      hasMoved ||= isMoving()
      const now = await frame()
      longest = Math.max(longest, Math.round(now - last))
      last = now
    }
    return { rest: last - began, longest }
  })

const bench: Bench = async tools => {
  const { page, context } = await openList(tools)
  let round = 0
  const rows = await tools.quickest(() => firstRows(page, ['近30天到访', '学区三房'][round++ % 2]))
  await page.locator('.filter-bar .pinned').click()
  await page.waitForTimeout(500)
  // A slow frame of a busy machine is not the list's.
  const reading = await tools.quickest(() => scroll(page, 15, 1500))
  const flying = await tools.quickest(() => scroll(page, 80, 1500))
  let longest = Infinity
  const rest = await tools.quickest(async () => {
    const opened = await openCustomer(page)
    longest = Math.min(longest, opened.longest)
    await page.goBack()
    await page.waitForTimeout(1000)
    return opened.rest
  })
  await context.close()
  return [
    { what: 'A customer’s page rests after the tap', unit: 'ms', value: rest, most: 350 },
    { what: 'Longest frame on the way', unit: 'ms', value: longest, most: 70 },
    { what: 'Customer rows after their answer', unit: 'ms', value: rows, most: 100 },
    { what: 'Longest frame while customers scroll', unit: 'ms', value: reading, most: 50 },
    { what: 'The same, flung', unit: 'ms', value: flying, most: 50 },
  ]
}
export default bench
