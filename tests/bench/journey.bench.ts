/** A journey of 200 tracks, scrolled from end to end. */
import { accounts } from '../../backend/tour'
import type { Bench } from './bench'
import { openSignedInPhone } from './session'

/**
 * The days run from 01 to 28 and start over: index 27 gives 28, index 28 gives 01 again. Dates
 * therefore repeat among the 200 tracks.
 */
const tracks = Array.from({ length: 200 }, (_, index) => ({
  bizType: 'sub',
  time: `2025-03-${String((index % 28) + 1).padStart(2, '0')} 10:00:00`,
}))

const bench: Bench = async ({ quickest, ...tools }) => {
  const { page, context, visit } = await openSignedInPhone(tools, accounts.consultant)
  await page.route('**/customer/detail/tracks*', route =>
    route.fulfill({ json: { code: '0', data: tracks } }),
  )
  await visit('/qvapp-customer/detail/index?id=10100006')
  // The tracks are folded at first; without this tap the row would not hold all of them.
  await page.getByRole('button', { name: /^展开其余/ }).tap()

  const longestFrame = await quickest(() =>
    page.locator('.track-row').evaluate(async row => {
      const frame = () => new Promise<number>(requestAnimationFrame)
      let longest = 0
      let last = await frame()
      // Moves 150 pixels per frame. The first step goes back to 0, so every run covers the row
      // from its start; positions beyond the end are clamped by the browser.
      for (let left = 0; left < row.scrollWidth; left += 150) {
        row.scrollLeft = left
        const now = await frame()
        longest = Math.max(longest, now - last)
        last = now
      }
      return longest
    }),
  )
  await context.close()
  return [
    { what: 'Longest frame while 200 journey tracks scroll', unit: 'ms', value: longestFrame, most: 50 },
  ]
}
export default bench
