/** From the last digit of a visitor's phone to the filled visit form. */
import type { Bench } from './bench'
import { openSignedInPhone } from './session'

/** Returns the time until the form is drawn, less the time spent waiting for responses. */
async function typeNumber(input: HTMLInputElement) {
  performance.clearResourceTimings()
  const began = performance.now()
  input.value = '13955550199'
  input.dispatchEvent(new InputEvent('input', { bubbles: true }))
  while (!document.querySelector('.custom-form')) {
    if (performance.now() - began > 30_000) throw new Error('the visit form did not open')
    await new Promise(requestAnimationFrame)
  }
  const ended = performance.now()
  let waited = 0
  let counted = began
  // Requests that overlap count once.
  for (const one of performance.getEntriesByType('resource') as PerformanceResourceTiming[]) {
    if (one.initiatorType !== 'fetch') continue
    const until = Math.min(one.responseEnd, ended)
    waited += Math.max(0, until - Math.max(one.startTime, counted))
    counted = Math.max(counted, until)
  }
  return ended - began - waited
}

const bench: Bench = async tools => {
  const { page, context, visit } = await openSignedInPhone(tools, '13800000036')
  const value = await tools.quickest(async () => {
    await visit('/qvapp-reception/receptionPages/visitorRegister/input')
    const input = page.getByLabel('客户手机号')
    await input.waitFor()
    await page.waitForLoadState('networkidle')
    return input.evaluate(typeNumber)
  }, 3)
  await context.close()
  return [{ what: 'Last digit to the filled visit form, beyond its requests', unit: 'ms', value, most: 200 }]
}
export default bench
