/** The reception console while it refreshes: nothing has changed, so nothing in its list may. */
import { accounts } from '../../backend/tour'
import type { Bench } from './bench'
import { openSignedInPhone } from './session'

/**
 * The helper is taken out by name, and everything else goes on to the sign-in as one object.
 */
const bench: Bench = async ({ quickest, ...tools }) => {
  const { page, context, visit } = await openSignedInPhone(tools, accounts.consultant)
  await visit('/qvapp-aicard/receive/index')
  await page.locator('.reception-cell').first().waitFor()

  // Kept outside the measured function, so the changes of all runs add up. A change in one run
  // can't be hidden by a quicker one without any.
  let changes = 0
  const longestFrame = await quickest(async () => {
    const seen = await page.evaluate(async () => {
      let mutations = 0
      // Several changes may arrive in one call, so the records are counted and not the calls.
      const observer = new MutationObserver(records => (mutations += records.length))
      const everything = { subtree: true, childList: true, characterData: true, attributes: true }
      // Watching starts after the first row has appeared. It covers rows, texts and attributes at
      // every depth, so even a class set again to the same value counts.
      observer.observe(document.querySelector('.receptions')!, everything)
      const frame = () => new Promise<number>(requestAnimationFrame)
      let longest = 0
      // Six seconds of frames, timed by the stamps the browser passes to each callback.
      for (let last = await frame(), end = last + 6000; last < end;) {
        const now = await frame()
        longest = Math.max(longest, now - last)
        last = now
      }
      observer.disconnect()
      return { mutations, longest }
    })
    changes += seen.mutations
    return seen.longest
  }, 2)
  await context.close()
  return [
    { what: 'Changes to unchanged reception rows in a refresh', unit: '', value: changes, most: 0 },
    { what: 'Longest frame while the console refreshes', unit: 'ms', value: longestFrame, most: 50 },
  ]
}
export default bench
