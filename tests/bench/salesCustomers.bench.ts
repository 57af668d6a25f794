/** The sales manager's list of the large project: scrolling, "select all", and its filter with 800 sources. */
import type { Locator } from 'playwright-core'
import type { Bench } from './bench'
import { longestScrollFrame, openSignedInPhone } from './session'

const tap = (target: Locator) =>
  target.evaluate(async (element: HTMLElement) => {
    // Starting just after a frame begins gives the runs the same position within a frame, instead
    // of adding a random wait for the next one.
    await new Promise(requestAnimationFrame)
    const began = performance.now()
    element.click()
    await new Promise(requestAnimationFrame)
    // A frame's callback runs before that frame is painted; the timeout after it runs once the
    // frame's work is over, so layout and paint are counted.
    await new Promise(done => setTimeout(done))
    return performance.now() - began
  })

const bench: Bench = async tools => {
  const { page, context, visit } = await openSignedInPhone(tools, '13800000035')
  await page.route('**/channel/v1/channelTree*', route => {
    const children = Array.from({ length: 800 }, (_, at) => ({ id: 46_000_000 + at, name: `来源${at}` }))
    return route.fulfill({ json: { code: '0', data: [{ id: 46, name: '渠道', children }] } })
  })
  await visit('/qvapp-vrz/qvappPage/managerpages/managerList/index?type=1')
  await page.locator('.customer-item').first().waitFor()
  await page.waitForLoadState('networkidle')
  const frame = await longestScrollFrame(page, '.page-scroller')

  const cell = page.getByRole('button', { name: '客户来源' })
  const sources = page.getByRole('dialog', { name: '客户来源' }).getByRole('checkbox')
  // The second tap puts the filter back as it was, so that the next run opens it afresh. Its time
  // is left out, because `took` is read before it.
  const openFilter = await tools.quickest(async () => {
    const took = await tap(cell)
    await tap(cell)
    return took
  })
  // From here the filter stays open, since both measurements below tap boxes inside it.
  await tap(cell)
  // The first box stands for all sources. Repeated taps flip it, so the runs alternate between
  // choosing all 800 and clearing them.
  const allSources = await tools.quickest(() => tap(sources.first()))
  const oneSource = await tools.quickest(() => tap(sources.nth(5)))
  await cell.tap()

  await page.getByRole('button', { name: '批量操作' }).tap()
  // This is measured once, as a second click would undo the selection. The clock stops in the next
  // frame's callback, so it covers the click's handlers and what runs before that frame, but not
  // its painting.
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
    { what: 'Opening the filter of 800 sources', unit: 'ms', value: openFilter, most: 200 },
    { what: 'Choosing all 800 sources, or none', unit: 'ms', value: allSources, most: 200 },
    { what: 'A tap on one of 800 sources', unit: 'ms', value: oneSource, most: 200 },
  ]
}
export default bench
