/** Swiping through the weekly report. */
import { accounts } from '../../backend/tour'
import type { Bench } from './bench'
import { openSignedInPhone } from './session'

/**
 * Nine swipes, each after a pause of 700 ms that is not measured. A swipe ends within one pixel of
 * its target, as the scroll position may be a fraction, or after a second at the latest. With a
 * track 375 wide, slide 2 aims at 750 and ends from 749 on.
 */
const swipeThrough = `(async () => {
  const track = document.querySelector('.slide-view')
  const frame = () => new Promise(requestAnimationFrame)
  let longest = 0
  track.scrollTo({ left: 0 })
  for (let slide = 1; slide < 10; slide++) {
    await new Promise(resolve => setTimeout(resolve, 700))
    const left = slide * track.clientWidth
    track.scrollTo({ left, behavior: 'smooth' })
    for (let last = await frame(), end = last + 1000; last < end && track.scrollLeft < left - 1; ) {
      const now = await frame()
      longest = Math.max(longest, now - last)
      last = now
    }
  }
  return longest
})()`

const bench: Bench = async tools => {
  const { page, context, visit } = await openSignedInPhone(tools, accounts.manager)
  // Every run visits the report again and waits for its text, so the swipes do not start on an
  // empty page.
  const value = await tools.quickest(async () => {
    await visit('/qvapp-aicard/weeklyReport/index?reportId=9211010')
    await page.getByText('本周到访客户').waitFor()
    return Number(await page.evaluate(swipeThrough))
  }, 2)
  await context.close()
  return [{ what: 'Longest frame while the weekly report is swiped', unit: 'ms', value, most: 50 }]
}
export default bench
