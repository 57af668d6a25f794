/** What a hundred pages, opened and closed in one running app, leave behind. */
import type { CDPSession, Page } from 'playwright-core'
import { accounts, type Tour, type Visit } from '../../backend/tour'
import { pageUrl } from '../../src/platform/pages/query'
import type { Bench } from './bench'
import { openSignedInPhone } from './session'

/**
 * The most addresses that are visited. A larger collection is thinned evenly: of 250, positions 0,
 * 3 and 5 are kept first, as there `at * count / length` reaches a new whole number. With 100 or
 * fewer, all stay.
 */
const count = 100
const quietPage = '/qvapp-customer/customer/index'

const tours = Object.values(
  import.meta.glob<Tour>('../../backend/tour/*.ts', { eager: true, import: 'default' }),
)
/**
 * A visit fits if it names no account, the consultant's role or the consultant's own number,
 * because the whole run is signed in as that account.
 */
const isOpen = ({ as }: Visit) => !as || as === 'consultant' || as === accounts.consultant
/**
 * Keyed by route, so a page that several tours visit is opened once per round, with the query of
 * the last tour.
 */
const urls = new Map<string, string>()
for (const [name, visits] of tours.flatMap(tour => Object.entries(tour))) {
  const route = `/${name.replace(/^\//, '')}`
  // An entry may be one visit or a list of them; `flat` makes both a list.
  const visit = [visits].flat().find(isOpen)
  if (visit && !/\/login\/|^\/pages\/index\//.test(route)) urls.set(route, pageUrl(route, visit.query))
}
/** Spread over the features. */
const pages = [...urls.values()].filter(
  (_, at, all) => Math.floor((at * count) / all.length) !== Math.floor(((at - 1) * count) / all.length),
)

/** Notes what outlives a page unless somebody ends it: where it was made, by kind. */
function watchResources() {
  // From the resource itself, or an entry standing for a listener, to the text that says what it
  // is and where it was made.
  const alive = new Map<unknown, string>()
  Object.assign(window, { alive })
  // Drops the heading of the stack, this function and its direct caller, and keeps the next four
  // lines. It has to be called straight from a wrapper, or the lines shift.
  const place = () => new Error().stack!.split('\n').slice(3, 7).join('\n')

  // Taken before they are replaced, since the wrappers still need the browser's own functions.
  const { setInterval, clearInterval, EventSource, WebSocket } = window
  Object.assign(window, {
    setInterval(...args: Parameters<typeof setInterval>) {
      const timer = setInterval.apply(window, args)
      alive.set(timer, `interval\n${place()}`)
      return timer
    },
    clearInterval(timer: number) {
      alive.delete(timer)
      clearInterval(timer)
    },
  })

  // A line is forgotten when the page closes it or when it reports `close` itself. Both may happen
  // to one line; the second deletion does nothing.
  const watchLine = (kind: string, line: EventSource | WebSocket) => {
    alive.set(line, `${kind} ${line.url}\n${place()}`)
    const { close } = line
    line.close = () => {
      alive.delete(line)
      close.call(line)
    }
    line.addEventListener('close', () => alive.delete(line))
    return line
  }
  // A proxy passes everything but construction through, so constants and `instanceof` go on
  // working.
  window.EventSource = new Proxy(EventSource, {
    construct: (Line, args) => watchLine('stream', new Line(...(args as [string]))),
  })
  window.WebSocket = new Proxy(WebSocket, {
    construct: (Line, args) => watchLine('socket', new Line(...(args as [string]))),
  })

  for (const target of [window, document, window.visualViewport!]) {
    const { addEventListener, removeEventListener } = target
    // By listener, then by type and capture, which is how the browser tells registrations apart.
    const listeners = new Map<unknown, Map<string, object>>()
    const forget = (type: string, hear: unknown, capture: boolean) => {
      const key = `${type} ${capture}`
      alive.delete(listeners.get(hear)?.get(key))
      listeners.get(hear)?.delete(key)
    }
    target.addEventListener = (type: string, hear: any, options?: any) => {
      // `Object` turns a missing option into an empty object. For a plain `true` it has no
      // `capture` to read, so the default applies and yields `true`.
      const { capture = options === true, once, signal } = Object(options)
      const key = `${type} ${capture}`
      // The browser adds nothing in these cases either: no listener, a signal already aborted, or
      // the same registration again. Noting a duplicate would leave an entry that one removal
      // could not clear.
      if (!hear || signal?.aborted || listeners.get(hear)?.has(key)) return
      const entry = {}
      listeners.set(hear, (listeners.get(hear) ?? new Map()).set(key, entry))
      alive.set(entry, `listener ${type}\n${place()}`)
      const end = () => forget(type, hear, capture)
      signal?.addEventListener('abort', end)
      // Registered ahead of the real listener, so the entry is gone before that one runs. A
      // listener that adds itself again from within would otherwise be refused as a duplicate.
      if (once) addEventListener.call(target, type, end, { once, capture, signal })
      addEventListener.call(target, type, hear, options)
    }
    target.removeEventListener = (type: string, hear: any, options?: any) => {
      forget(type, hear, options === true || !!Object(options).capture)
      removeEventListener.call(target, type, hear, options)
    }
  }
}

/**
 * Marks the page on show, then changes the hash. Without the mark the wait below would be met by
 * the old page at once. The document stays the same throughout, and so does the `alive` map.
 */
async function open(page: Page, url: string) {
  await page.evaluate(to => {
    document.querySelector('.page:not([aria-hidden])')?.classList.add('visited')
    location.hash = to
  }, url)
  await page.locator('.page:not([aria-hidden]):not(.visited)').waitFor()
  await page.waitForTimeout(150)
}

/** Where what is alive was made, with how often; on a page that holds nothing open itself. */
async function leftovers(page: Page) {
  // Every reading is taken on the same page, so whatever that page holds itself appears in all of
  // them alike.
  await open(page, quietPage)
  await page.waitForTimeout(2000)
  // Only the texts cross over to the test; timers and sockets could not.
  const places = await page.evaluate(() => [...(window as any).alive.values()] as string[])
  const counts = new Map<string, number>()
  for (const place of places) counts.set(place, (counts.get(place) ?? 0) + 1)
  return counts
}

/** Script text, modules and style sheets as the browser keeps them, and what it keeps for this measurement. */
const loadedCode =
  /ExternalStringData|Module|modulepreload|StyleSheet|stylesheet|StyleRule|RuleSet|CSS|ResourceData/
const codeTypes = ['code', 'closure', 'hidden', 'object shape']

/** Bytes in use, without the code that pages have loaded and what only code refers to, such as its constants. */
async function heap(cdp: CDPSession) {
  const chunks: string[] = []
  // The snapshot arrives in pieces as events while the command runs, so the listener goes on
  // before it and comes off after it.
  const take = ({ chunk }: { chunk: string }) => void chunks.push(chunk)
  cdp.on('HeapProfiler.addHeapSnapshotChunk', take)
  // The developer tools keep every logged object.
  await cdp.send('Runtime.discardConsoleEntries')
  await cdp.send('HeapProfiler.collectGarbage')
  await cdp.send('HeapProfiler.takeHeapSnapshot', { reportProgress: false })
  cdp.off('HeapProfiler.addHeapSnapshotChunk', take)
  // Nodes and edges are flat lists of numbers, with a fixed count of fields for each item. The
  // third field of an edge is already an offset into `nodes`, not the number of a node.
  const { snapshot, nodes, edges, strings } = JSON.parse(chunks.join(''))
  const {
    node_fields: fields,
    node_types: types,
    edge_fields: edgeFields,
    edge_types: edgeTypes,
  } = snapshot.meta
  const [type, name, size, edgeCount] = ['type', 'name', 'self_size', 'edge_count'].map(field =>
    fields.indexOf(field),
  )
  const typeOf = (at: number): string => types[0][nodes[at + type]]
  const isCode = (at: number) => codeTypes.includes(typeOf(at)) || loadedCode.test(strings[nodes[at + name]])

  // What at least one object that is neither code nor synthetic refers to. A set, so something
  // used from many sides is summed once.
  const usedByData = new Set<number>()
  for (let at = 0, edge = 0; at < nodes.length; at += fields.length) {
    // The edges lie in the order of their nodes. `edge` must therefore pass over those of skipped
    // nodes too, or all later ones would be credited to the wrong node. With three fields, a node
    // of two edges moves it on by six.
    const end = edge + nodes[at + edgeCount] * edgeFields.length
    const isData = typeOf(at) !== 'synthetic' && !isCode(at)
    for (; edge < end; edge += edgeFields.length)
      if (isData && !['weak', 'shortcut'].includes(edgeTypes[0][edges[edge]])) usedByData.add(edges[edge + 2])
  }
  let sum = 0
  for (const at of usedByData) if (!isCode(at)) sum += nodes[at + size]
  return sum
}

const bench: Bench = async tools => {
  const { page, context, cdp } = await openSignedInPhone(tools, accounts.consultant)
  // No times are taken here, so the processor runs at full speed.
  await cdp.send('Emulation.setCPUThrottlingRate', { rate: 1 })
  await page.addInitScript(watchResources)
  // The init script takes effect only in a new document; after the reload it runs before the app's
  // code.
  await page.reload()
  await page.locator('.page:not([aria-hidden])').waitFor()

  // Ten pages first, so that what the app loads and keeps once is already part of the heap used
  // for comparison.
  for (const url of pages.slice(0, 10)) await open(page, url)
  await leftovers(page)
  const first = await heap(cdp)
  for (const url of pages.slice(10)) await open(page, url)
  const before = await leftovers(page)
  const last = await heap(cdp)
  // Code that was loaded on the first round may keep a listener of its own for good; a second one must not add any.
  for (const url of pages) await open(page, url)
  const after = await leftovers(page)
  await context.close()

  // Compares the two rounds place by place. One that held 3 before and 5 now is reported with 2;
  // one not seen before counts from 0. The row gives the number of such places, while the warnings
  // tell how often each was left.
  const left = [...after].filter(([place, times]) => times > (before.get(place) ?? 0))
  for (const [place, times] of left) console.warn(`left ${times - (before.get(place) ?? 0)} times: ${place}`)
  return [
    { what: 'Heap after 100 pages, by that after ten', unit: '%', value: (100 * last) / first, most: 150 },
    { what: 'Timers, listeners and streams that they leave', unit: '', value: left.length, most: 0 },
  ]
}
export default bench
