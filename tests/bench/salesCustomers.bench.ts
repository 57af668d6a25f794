/** The sales manager's list of the large project: scrolling, and "select all". */
import type { Bench } from './bench'
import { longestScrollFrame, openSignedInPhone } from './session'

const bench: Bench = async tools => {
  const { page, context, visit } = await openSignedInPhone(tools, '13800000035')
  await visit('/qvapp-vrz/qvappPage/managerpages/managerList/index?type=1')
  await page.locator('.customer-item').first().waitFor()
  await page.waitForLoadState('networkidle')
  const frame = await longestScrollFrame(page, '.page-scroller')

  await page.getByRole('button', { name: '批量操作' }).tap()
  const selectAll = await page.getByRole('checkbox', { name: '全选' }).evaluate(async (box: HTMLElement) => {
    const began = performance.now()
    box.click()
    await new Promise(requestAnimationFrame)
    return performance.now() - began
  })
  await context.close()
  return [
    { what: "Longest frame while the manager's customer list scrolls", unit: 'ms', value: frame, most: 50 },
    { what: 'Selecting all customers of the large project', unit: 'ms', value: selectAll, most: 100 },
  ]
}
export default bench
