/** A customer with 60 receptions as a PDF: how long the page stands still. */
import { accounts } from '../../backend/tour'
import type { Bench } from './bench'
import { openSignedInPhone } from './session'

const bench: Bench = async tools => {
  const { page, context, visit } = await openSignedInPhone(tools, accounts.consultant)
  // The server is still asked, and the first reception of its answer is copied 60 times with ids
  // from 0 to 59. It must therefore return at least one.
  await page.route(/\/visit\/10100001\?/, async route => {
    const answer = await (await route.fetch()).json()
    const [visited] = answer.data
    const data = Array.from({ length: 60 }, (_, id) => ({ ...visited, id }))
    return route.fulfill({ json: { ...answer, data } })
  })
  await visit('/qvapp-customer/detail/export?vorId=10100001')
  // Counting starts at 0, so this is the sixtieth entry, and the whole list is there before
  // printing begins.
  await page.locator('.export-customer li').nth(59).waitFor()
  await page.waitForLoadState('networkidle')
  const button = page.getByRole('button', { name: '导出PDF' })
  const print = () =>
    button.evaluate(async (button: HTMLButtonElement) => {
      const pause = () => new Promise(done => setTimeout(done))
      await pause()
      let [last, longest] = [performance.now(), 0]
      button.click()
      // A timeout can fire only when the main thread is free, so the gap between two of them shows
      // how long the page stood still. Gaps of 5, 140 and 30 ms give 140. The first one includes
      // the click itself. The button has to be disabled by the end of that first pause, or the
      // loop stops there.
      do {
        await pause()
        const now = performance.now()
        longest = Math.max(longest, now - last)
        last = now
      } while (button.disabled)
      return longest
    })
  const standstill = await tools.quickest(print, 3)
  await context.close()
  return [
    { what: 'Longest standstill while 60 receptions are printed', unit: 'ms', value: standstill, most: 1000 },
  ]
}
export default bench
