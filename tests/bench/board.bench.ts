/** The data board of the large project with every kind of card. */
import { cardCatalogue } from '../../backend/records/board/cardCatalogue'
import { moduleAccounts } from '../../backend/tour'
import type { Bench } from './bench'
import { longestScrollFrame, openSignedInPhone } from './session'

const bench: Bench = async tools => {
  const { page, context, visit } = await openSignedInPhone(tools, moduleAccounts.manager)
  // The whole catalogue goes into a single group, which the route below serves in place of the
  // server's template.
  const cardGroupVOList = [{ groupId: '1', name: '所有卡片', cardInfoList: cardCatalogue }]
  await page.route(/quantum\/card\/template\b/, route =>
    route.fulfill({ json: { code: '0', data: { cardGroupVOList } } }),
  )
  // Waits for a card first, because a board without cards has no placeholders either and would
  // pass as loaded.
  const loaded = async () => {
    await page.locator('.board-card').first().waitFor()
    await page.locator('.board-card .placeholder').last().waitFor({ state: 'detached' })
  }
  await visit('/qvapp-quantum/index')
  await page.getByLabel('下一步').click()
  await loaded()

  // Not awaited here: the promise resolves only after the tap below, so waiting for it now would
  // never end. The observer has to be watching before the period changes.
  const timings = page.evaluate(
    () =>
      new Promise<{ shown: number; slowest: number }>(resolve => {
        performance.clearResourceTimings()
        let shownAt = 0
        let hasCleared = false
        new MutationObserver((_, observer) => {
          const [first] = document.querySelectorAll('.board-card')
          // At the start the first card still shows the old period. Only after its placeholder has
          // been seen does a card without one count as redrawn.
          if (first.querySelector('.placeholder')) hasCleared = true
          else if (hasCleared) shownAt ||= performance.now()
          // The first card's time is kept by `||=` while the others go on loading; the result
          // waits for the last placeholder, so that the slowest request is among the entries.
          if (!shownAt || document.querySelector('.board-card .placeholder')) return
          observer.disconnect()
          const requests = (performance.getEntriesByType('resource') as PerformanceResourceTiming[]).filter(
            ({ name }) => name.includes('/quantum/'),
          )
          // `shown` runs from the end of the response to the redrawn card: 1200 ms and 1260 ms
          // give 60. `slowest` runs from sending a request to its first byte, so it leaves out
          // drawing and download.
          resolve({
            shown: shownAt - requests.find(({ name }) => name.includes('/data/visit/stat'))!.responseEnd,
            slowest: Math.max(...requests.map(one => one.responseStart - one.requestStart)),
          })
        }).observe(document.body, { childList: true, subtree: true })
      }),
  )
  await page.getByRole('tab', { name: '年', exact: true }).click()
  const { shown, slowest } = await timings
  const frame = await longestScrollFrame(page, '.board-scroller')
  await context.close()

  return [
    { what: 'board: first card after its response', unit: 'ms', value: shown, most: 100 },
    { what: "board: slowest figure of the large project's year", unit: 'ms', value: slowest, most: 200 },
    { what: 'board of 30 cards: longest frame while scrolling', unit: 'ms', value: frame, most: 50 },
  ]
}

export default bench
