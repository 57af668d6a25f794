/** The grid of the building with a thousand houses. */
import type { Bench } from './bench'
import { longestScrollFrame, openSignedInPhone } from './session'

/**
 * Runs in the page, so the time from tap to first cell holds no round trip to the test. It gives
 * up after 30 seconds with an error instead of looping on.
 */
async function openBuilding(tile: HTMLElement) {
  const began = performance.now()
  tile.click()
  while (!document.querySelector('.house-list .cell')) {
    if (performance.now() - began > 30_000) throw new Error('the grid did not open')
    await new Promise(requestAnimationFrame)
  }
  return performance.now() - began
}

async function longestSidewaysFrame(area: HTMLElement) {
  const frame = () => new Promise<number>(requestAnimationFrame)
  let longest = 0
  for (let step = 0, last = await frame(); step < 60; step++) {
    // Ten frames of 8 pixels to the right, then ten back: the area swings by 80 pixels, three
    // times in 60 steps, and ends where it began if there is room to scroll.
    area.scrollLeft += step % 20 < 10 ? 8 : -8
    const now = await frame()
    longest = Math.max(longest, now - last)
    last = now
  }
  return longest
}

const bench: Bench = async tools => {
  const { page, context, visit } = await openSignedInPhone(tools, '13800000035')
  await page.setViewportSize({ width: 320, height: 640 })
  // Each run returns to the list of buildings and opens the tower anew. The last one leaves the
  // grid open, and both scroll measurements below work on it.
  const opening = await tools.quickest(async () => {
    await visit('/qvapp-vrz/qvappPage/managerpages/salesControl/index')
    const tile = page.getByRole('button', { name: '江景塔楼' })
    await tile.waitFor()
    // Waits for the list's own requests, so that they do not compete with the opening.
    await page.waitForLoadState('networkidle')
    return tile.evaluate(openBuilding)
  }, 3)
  const down = await longestScrollFrame(page, '.house-list')
  const sideways = await page.locator('.house-list').evaluate(longestSidewaysFrame)
  await context.close()
  return [
    { what: 'A building of 1,000 houses opens', unit: 'ms', value: opening, most: 300 },
    { what: 'Longest frame while its grid scrolls down', unit: 'ms', value: down, most: 50 },
    { what: 'Longest frame while its grid scrolls sideways', unit: 'ms', value: sideways, most: 50 },
  ]
}
export default bench
