/** Opening and closing a page of forty rows, and what ten of them take. */
import type { CDPSession, Page } from 'playwright-core'
import type { Bench, Tools } from './bench'

/** ms from the call until the change has been drawn, and the longest frame of the half second after it. */
const measure = (page: Page, call: string) =>
  page.evaluate(`(async () => {
    const frame = () => new Promise(requestAnimationFrame)
    await frame()
    const began = performance.now()
    void (${call})
    await frame()
    await new Promise(done => setTimeout(done))
    const drawn = performance.now() - began
    let longest = 0
    for (let last = await frame(), end = last + 500; last < end; ) {
      const now = await frame()
      longest = Math.max(longest, now - last)
      last = now
    }
    return { drawn, longest }
  })()`) as Promise<{ drawn: number; longest: number }>

/**
 * Without the collection, pages already closed could still weigh on the figure. The result is in
 * units of 2 ** 20 bytes, and tryPage enables the Performance domain it reads from.
 */
async function heap(cdp: CDPSession) {
  await cdp.send('HeapProfiler.collectGarbage')
  const { metrics } = await cdp.send('Performance.getMetrics')
  return metrics.find(({ name }) => name === 'JSHeapUsedSize')!.value / 2 ** 20
}

const runs = 7
/**
 * Sorts the array it is given in place, which does no harm to the fresh one passed below. With an
 * even count it takes the upper of the two in the middle: of 14 values, the eighth smallest.
 */
const middleOf = (values: number[]) => values.sort((a, b) => a - b)[Math.floor(values.length / 2)]

/**
 * The tool is the name of a global that the page sets once it is ready. The last two arguments are
 * source text, which measure puts into its script and runs in the page, so they must be
 * expressions that make sense there.
 */
async function tryPage(tools: Tools, url: string, tool: string, open: string, close: string) {
  const { page, context, cdp } = await tools.openPhone()
  await cdp.send('Performance.enable')
  await page.goto(url)
  await page.waitForFunction(name => name in window, tool)
  await page.waitForLoadState('networkidle')
  const opened = []
  const closed = []
  // Each opening is followed by its closing, so every run starts from the same page and nothing
  // piles up before the heap is read.
  for (let run = 0; run < runs; run++) {
    opened.push(await measure(page, open))
    closed.push(await measure(page, close))
  }
  const before = await heap(cdp)
  // Opened without closing, so that all ten are there at the second reading. Measure is used for
  // its waiting: each page has been drawn and has had half a second before the next one comes.
  for (let count = 0; count < 10; count++) await measure(page, open)
  const memory = (await heap(cdp)) - before
  await context.close()
  // The quickest run stands for opening and closing, as other work on the machine only adds time.
  // For the frames it is the middle one of both kinds together, so a single hitch doesn't decide.
  return {
    open: Math.min(...opened.map(({ drawn }) => drawn)),
    close: Math.min(...closed.map(({ drawn }) => drawn)),
    frame: middleOf([...opened, ...closed].map(({ longest }) => longest)),
    memory,
  }
}

const bench: Bench = async tools => {
  // The random number is drawn in the page at each call, so every opening has an address of its
  // own.
  const app = await tryPage(
    tools,
    `${tools.devUrl}/#/dev/host/plain`,
    'host',
    `host.openPage('/dev/host/cells?n=' + Math.random())`,
    'host.goBack()',
  )
  const bare = await tryPage(tools, tools.bareUrl, 'bare', 'bare.open()', 'bare.close()')
  return [
    { what: 'Opening a page', unit: 'ms', value: app.open, bare: bare.open, most: 100 },
    { what: 'Closing it', unit: 'ms', value: app.close, bare: bare.close, most: 100 },
    { what: 'Longest frame while pages slide', unit: 'ms', value: app.frame, bare: bare.frame, most: 50 },
    { what: 'Memory of ten pages', unit: 'MB', value: app.memory, bare: bare.memory },
  ]
}
export default bench
