/** A change of period on the consultant's data tab. */
import type { Bench } from './bench'
import { openSignedInPhone } from './session'

/** The time from the end of the response to the frame that shows its total. */
async function redrawAfter(chip: HTMLElement) {
  const frame = () => new Promise(requestAnimationFrame)
  // Entries of the previous period would otherwise be taken for the new response.
  performance.clearResourceTimings()
  const began = performance.now()
  chip.click()
  // The pattern wants the name at the end or before a query, so a longer path that begins alike
  // does not match.
  const response = () =>
    (performance.getEntriesByType('resource') as PerformanceResourceTiming[]).find(one =>
      /vorane-customer-statistics(\?|$)/.test(one.name),
    )
  // At least one frame passes before the first check. Both are needed, the finished request and a
  // total on the page, as the old total may still stand there while the request runs.
  do {
    if (performance.now() - began > 30_000) throw new Error('the figure was not redrawn')
    await frame()
  } while (!response() || !document.querySelector('.total-line'))
  return performance.now() - response()!.responseEnd
}

const bench: Bench = async tools => {
  const { page, context, visit } = await openSignedInPhone(tools, '13800000032')
  const redraw = await tools.quickest(async () => {
    await visit('/qvapp-vrz/qvappPage/pages/dataBoard/dataBoard')
    await page.locator('.total-line').waitFor()
    // Requests of the first load must be over, or one that ends late could pass for the answer to
    // the tap.
    await page.waitForLoadState('networkidle')
    // The function is sent to the page as source, so it may use nothing from this module.
    return page.getByRole('tab', { name: '本年' }).evaluate(redrawAfter)
  }, 3)
  await context.close()
  return [{ what: 'The data tab redraws after a change of period', unit: 'ms', value: redraw, most: 100 }]
}
export default bench
