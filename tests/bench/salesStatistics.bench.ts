/** The manager's statistics: a change of period, and a year of daily bars. */
import type { Bench } from './bench'
import { openSignedInPhone } from './session'

/** From the last response to the frame that shows the section as loaded. */
async function redrawAfter(chip: HTMLElement) {
  performance.clearResourceTimings()
  chip.click()
  do await new Promise(requestAnimationFrame)
  while (document.querySelector('.section[aria-busy=true]'))
  const responses = performance.getEntriesByType('resource') as PerformanceResourceTiming[]
  return performance.now() - Math.max(...responses.map(one => one.responseEnd))
}

async function longestSidewaysFrame(chart: HTMLElement) {
  const frame = () => new Promise<number>(requestAnimationFrame)
  let longest = 0
  // The last frames stand still, so that the snap is measured too.
  for (let step = 0, last = await frame(); step < 150; step++) {
    if (step < 110) chart.scrollLeft -= 45
    const now = await frame()
    longest = Math.max(longest, now - last)
    last = now
  }
  return longest
}

const bench: Bench = async tools => {
  const { page, context, visit } = await openSignedInPhone(tools, '13800000035')
  await visit('/qvapp-vrz/qvappPage/managerpages/newStatistical/index?section=tab-visit')
  await page.locator('.section[aria-busy=false]').waitFor()
  const redraw = await page.getByRole('tab', { name: '昨日' }).evaluate(redrawAfter)
  const scrolling = await page.locator('.bar-chart').evaluate(longestSidewaysFrame)
  await context.close()
  return [
    { what: 'A change of period redraws after its responses', unit: 'ms', value: redraw, most: 100 },
    { what: 'Longest frame while a year of daily bars scrolls', unit: 'ms', value: scrolling, most: 50 },
  ]
}
export default bench
