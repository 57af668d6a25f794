/** A sales-talk set of 500 nodes: its first screen, and scrolling while the rest is rendered. */
import { accounts } from '../../backend/tour'
import { rhetorics } from '../../backend/world/rhetorics'
import type { Bench } from './bench'
import { longestScrollFrame, openSignedInPhone } from './session'

/**
 * Taking `id` apart throws while the module loads if no set bears this name.
 */
const { id } = rhetorics.find(set => set.rhetoricInfoName === '接待实录汇编')!

const bench: Bench = async tools => {
  const { page, context, visit } = await openSignedInPhone(tools, accounts.consultant)
  // Observes `document`, since the script runs before there is a body. The first element whose id
  // starts with `w_` ends the watch; the timeout inside the animation frame then lets that frame
  // be drawn before the clock is read. The figure therefore starts at the end of the response and
  // includes rendering.
  await page.addInitScript(`new MutationObserver((_, observer) => {
    if (!document.querySelector('[id^="w_"]')) return
    observer.disconnect()
    const response = performance.getEntriesByType('resource').find(entry => entry.name.includes('/rhetoric/detail'))
    requestAnimationFrame(() => setTimeout(() => (window.firstScreen = performance.now() - response.responseEnd)))
  }).observe(document, { childList: true, subtree: true })`)
  await visit(`/qvapp-aicard/marketing/details?id=${id}`)
  // Waits until the script has set a figure other than zero; what comes back is a handle, hence
  // `jsonValue`.
  const firstScreen = Number(await (await page.waitForFunction('window.firstScreen')).jsonValue())
  const frame = await tools.quickest(() => longestScrollFrame(page, '#scroll-content'))
  await context.close()
  return [
    { what: 'talk set of 500 nodes: first screen', unit: 'ms', value: firstScreen, most: 300 },
    { what: 'talk set of 500 nodes: longest frame while scrolling', unit: 'ms', value: frame, most: 50 },
  ]
}
export default bench
