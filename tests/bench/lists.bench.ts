/** A list of ten thousand customers beside one of a hundred. */
import type { CDPSession, Page } from 'playwright-core'
import type { Bench, Tools } from './bench'

/**
 * Garbage goes first, so that the figure counts what is still reachable and not what happens to
 * wait for collection. The browser answers in bytes; dividing by 2 ** 20 turns 52,428,800 into 50.
 * The Performance domain has to be enabled before, which tryList does right after opening the
 * phone.
 */
async function heap(cdp: CDPSession) {
  await cdp.send('HeapProfiler.collectGarbage')
  const { metrics } = await cdp.send('Performance.getMetrics')
  return metrics.find(({ name }) => name === 'JSHeapUsedSize')!.value / 2 ** 20
}

/** Two seconds of hard flings through the list; the longest frame on the way. */
const scrollThrough = (page: Page) =>
  page.evaluate(async () => {
    const area = document.querySelector('.page-scroller')!
    const length = area.scrollHeight - area.clientHeight
    const frame = () => new Promise(requestAnimationFrame) as Promise<unknown> as Promise<number>
    let longest = 0
    const began = await frame()
    for (let last = began, now = began; now - began < 2000; last = now) {
      // The position follows the clock and not the count of frames, at 10 px per ms: 160 px after
      // a frame of 16 ms, 500 px after one of 50. A slow frame therefore makes the next jump
      // longer. The remainder brings the list back to its top: with a length of 6,000, the
      // position after 700 ms is 1,000.
      area.scrollTop = ((now - began) * 10) % length
      now = await frame()
      longest = Math.max(longest, now - last)
    }
    return longest
  })

/** What as many records take by themselves. */
const recordsOnly = (page: Page, rows: number) =>
  page.evaluate(rows => {
    const make = (id: number) => ({
      id,
      name: `客户 ${id}`,
      phone: `138 **** ${1000 + (id % 9000)}`,
      note: `关注点 学区、三房、地铁口 ${id}`,
    })
    // Hung on window, the records stay reachable and survive the collection in the next heap
    // reading.
    Object.assign(window, { kept: Array.from({ length: rows }, (_, at) => make(at)) })
  }, rows)

async function tryList({ openPhone, devUrl, quickest }: Tools, rows: number) {
  const { page, context, cdp } = await openPhone()
  await cdp.send('Performance.enable')
  await page.goto(`${devUrl}/#/dev/gallery/index?section=Lists&rows=${rows}`)
  await page.locator('article').first().waitFor()
  await page.waitForTimeout(500)
  const frame = await quickest(() => scrollThrough(page))
  const all = await heap(cdp)
  await recordsOnly(page, rows)
  // What the heap grew by is the weight of the bare records. Taken off the first reading, it
  // leaves the list itself: 60 MB in all and 4 MB of records give 56.
  const records = (await heap(cdp)) - all
  await context.close()
  return { frame, memory: all - records }
}

const bench: Bench = async tools => {
  const few = await tryList(tools, 100)
  const many = await tryList(tools, 10_000)
  return [
    {
      what: 'Longest frame while 10,000 rows scroll by',
      unit: 'ms',
      value: many.frame,
      bare: few.frame,
      most: 50,
    },
    {
      what: 'Memory of 10,000 rows beside 100, records not counted',
      unit: 'MB',
      value: many.memory,
      bare: few.memory,
      mostTimes: 1.3,
    },
  ]
}
export default bench
