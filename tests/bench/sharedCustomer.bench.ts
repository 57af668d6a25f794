/** The page behind a customer's link, without a session: from the customer's response to the header. */
import type { Bench } from './bench'

const bench: Bench = async ({ openPhone, appUrl, quickest }) => {
  const { page, context } = await openPhone()
  // The observer starts before the app's own scripts and stops at the first sight of the card. The
  // timeout inside the frame callback runs after that frame, so drawing the header is counted from
  // the response's end.
  await page.addInitScript(`new MutationObserver((_, observer) => {
    if (!document.querySelector('.cus-basic-card')) return
    observer.disconnect()
    const response = performance.getEntriesByType('resource').find(entry => entry.name.includes('/out/customer/detail'))
    requestAnimationFrame(() => setTimeout(() => (window.header = performance.now() - response.responseEnd)))
  }).observe(document, { childList: true, subtree: true })`)
  const value = await quickest(async () => {
    await page.goto('about:blank')
    await page.goto(`${appUrl}/#/qvapp-customer/share-detail/index?token=370100007-1`)
    // Each full load has a fresh `window`, so a figure from the run before cannot satisfy this
    // wait.
    return Number(await (await page.waitForFunction('window.header')).jsonValue())
  }, 3)
  await context.close()
  return [{ what: 'shared customer: header after its response', unit: 'ms', value, most: 100 }]
}
export default bench
