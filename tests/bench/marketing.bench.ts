/** From the last picture of a poster to its exported file on the screen. */
import type { Bench } from './bench'
import { openSignedInPhone } from './session'

async function openPoster(card: HTMLElement) {
  // Entries of earlier openings would otherwise stay in the list that is read below.
  performance.clearResourceTimings()
  card.click()
  const began = performance.now()
  // Looked for once a frame, and given up after 30 seconds, so a poster that never comes ends in
  // an error and not in an endless loop.
  while (!document.querySelector('img[alt="海报"]')) {
    if (performance.now() - began > 30_000) throw new Error('the poster was not drawn')
    await new Promise(requestAnimationFrame)
  }
  const loaded = performance.getEntriesByType('resource') as PerformanceResourceTiming[]
  // Counts from the end of the last response. If that came 400 ms after the tap and the poster at
  // 520, the result is 120. With nothing loaded, the tap itself is the start.
  return performance.now() - Math.max(began, ...loaded.map(entry => entry.responseEnd))
}

const bench: Bench = async tools => {
  const { page, context, visit } = await openSignedInPhone(tools, '13800000032')
  const value = await tools.quickest(async () => {
    await visit('/qvapp-vrz/qvappPage/pages/dayShare/index')
    const card = page.getByRole('button', { name: /周末样板间开放/ })
    await card.waitFor()
    return card.evaluate(openPoster)
  }, 3)
  await context.close()
  return [{ what: 'A poster is drawn once its pictures are there', unit: 'ms', value, most: 200 }]
}
export default bench
