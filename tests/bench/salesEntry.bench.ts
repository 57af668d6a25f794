/** From the tap on the app's menu to the sales module's first tab. */
import type { Bench } from './bench'
import { openSignedInPhone } from './session'

/** Taps the entry and returns the time until the tab bar is drawn, less the time spent waiting for responses. */
async function enter(entry: HTMLElement) {
  performance.clearResourceTimings()
  const began = performance.now()
  entry.click()
  const isIn = () =>
    /vorenza|qvapp-vrz/.test(location.hash) &&
    !location.hash.includes('basePage') &&
    document.querySelector('.page:not([aria-hidden]) nav[aria-label="主导航"]')
  while (!isIn()) {
    if (performance.now() - began > 30_000) throw new Error('the first tab did not open')
    await new Promise(requestAnimationFrame)
  }
  const ended = performance.now()
  let waited = 0
  let counted = began
  // Requests that overlap count once.
  for (const one of performance.getEntriesByType('resource') as PerformanceResourceTiming[]) {
    if (!['fetch', 'xmlhttprequest'].includes(one.initiatorType)) continue
    const until = Math.min(one.responseEnd, ended)
    waited += Math.max(0, until - Math.max(one.startTime, counted))
    counted = Math.max(counted, until)
  }
  return ended - began - waited
}

const bench: Bench = async tools => {
  const { page, context, visit } = await openSignedInPhone(tools, '13800000035')
  const value = await tools.quickest(async () => {
    await visit('/pages/workbench/index')
    await page.getByRole('navigation', { name: '应用' }).getByText('更多').click()
    const entry = page.getByRole('dialog').getByText('Vorane+')
    await entry.click({ trial: true })
    await page.waitForLoadState('networkidle')
    return entry.evaluate(enter)
  }, 3)
  await context.close()
  return [
    { what: "Menu tap to the sales module's first tab, beyond its requests", unit: 'ms', value, most: 300 },
  ]
}
export default bench
