/** What a page has shown keeps its place while the rest loads, so that a tap opens what the user has seen. */
import type { Page } from 'playwright-core'
import { describe, expect, it, onTestFinished } from 'vitest'
import { moduleAccounts, type Account } from '../backend/tour'
import { world } from '../backend/world'
import { sampleShares } from '../backend/world/oddRecordings'
import { pageUrl } from '../src/platform/pages/query'
import { appUrl, openPhone } from './phone'

/**
 * These are filled by scripts inside the page; the tests reach them only through `evaluate`.
 */
declare global {
  interface Window {
    /** What came to stand where something else could be tapped. */
    moved: Set<string>
    /** Responses that the app doesn't have yet, oldest first. */
    held: { path: string; release(): void }[]
    /** Requests without a response. */
    unanswered: number
    /** What moved up or down after it was drawn. */
    shifts: string[]
  }
}

/** Runs before the app: holds every response, and notes after each change what a tap would hit. */
function watchPlaces() {
  Object.assign(window, { moved: new Set(), held: [], unanswered: 0 })
  const { fetch, setTimeout } = window
  window.fetch = async (...request) => {
    // Counts a request from its sending until its response arrives; after that the response waits
    // in `held`. A failed request lowers the count as well, but holds nothing and passes its error
    // on to the app.
    window.unanswered++
    const response = await fetch(...request).finally(() => window.unanswered--)
    const { pathname: path } = new URL(response.url, location.href)
    await new Promise<void>(release => window.held.push({ path, release }))
    return response
  }
  // On a slow machine the app would lose its patience with the responses held here.
  const patient = (work: () => void, ms = 0, ...rest: unknown[]) =>
    ms < 3000 ? setTimeout(work, ms, ...rest) : 0
  // Timers of 3000 ms or more are never set and return 0, an id that clearing ignores. Shorter
  // ones work as before, among them the 50 ms steps of `release`.
  window.setTimeout = patient as typeof setTimeout

  const listening = new WeakSet<EventTarget>()
  const { addEventListener } = EventTarget.prototype
  // Click listeners leave no trace in the DOM, so they are noted as they are added. This has to be
  // in place before the app adds its first.
  EventTarget.prototype.addEventListener = function (type: string, ...rest: [any, any?]) {
    if (type === 'click') listening.add(this)
    addEventListener.call(this, type, ...rest)
  }
  // A larger part only listens for what is within it.
  const isTappable = (part: Element) =>
    part.matches('button, a, input, textarea') || (listening.has(part) && part.clientHeight < innerHeight / 2)
  /** Its first word. */
  function nameOf(part: Element) {
    // Label and placeholder come first, then the texts in order until one has a letter. Only the
    // first run of letters is returned, so "到访客户 12" gives "到访客户" and a changed number doesn't
    // look like another part. Without any letter the result is undefined.
    const texts = document.createTreeWalker(part, NodeFilter.SHOW_TEXT)
    let text = part.ariaLabel || part.getAttribute('placeholder')
    while (!text?.match(/\p{L}/u) && texts.nextNode()) text = texts.currentNode.nodeValue
    return /\p{L}+/u.exec(text ?? '')?.[0]
  }

  // Points in the window, never removed: a place once noted is checked at each later look.
  const places: { x: number; y: number; name: string }[] = []
  const known = new WeakSet<Element>()
  function look() {
    // Dialogs lie outside: they cover the page on purpose.
    const page = document.querySelector('.page[data-route]:not([aria-hidden]) > .page-scroller')
    if (!page) return
    // Finds what a tap at this point would reach by climbing from the topmost element to the
    // nearest tappable one. A point covered from outside the page, or over a disabled part, gives
    // undefined.
    const hit = (x: number, y: number) => {
      let part = document.elementFromPoint(x, y)
      if (!page.contains(part)) return undefined
      while (part && part !== page && !isTappable(part)) part = part.parentElement
      return part && part !== page && !part.matches(':disabled') ? part : undefined
    }
    for (const { x, y, name } of places) {
      const part = hit(x, y)
      const now = part && nameOf(part)
      // Only a different name counts as moved. A place that has become empty, or holds a part
      // without a name, is let pass.
      if (now && now !== name) window.moved.add(`${name} → ${now}`)
    }
    for (const part of page.querySelectorAll('*')) {
      // A part becomes known once one of its points could be hit, so those out of view or covered
      // are tried again at the next look.
      if (known.has(part) || !isTappable(part)) continue
      const name = nameOf(part)
      const { x, y, width, height } = part.getBoundingClientRect()
      // Nine points for each part: a button at x 20 with a width of 200 is probed at 50, 120 and
      // 190, each at three heights.
      for (const across of [0.15, 0.5, 0.85])
        for (const down of [0.15, 0.5, 0.85]) {
          const place = { x: x + width * across, y: y + height * down }
          // Points that belong to a nested button or to something lying above are not noted under
          // this part's name.
          if (!name || hit(place.x, place.y) !== part) continue
          known.add(part)
          places.push({ ...place, name })
        }
    }
  }
  let isDue = false
  new MutationObserver(() => {
    // However many changes come within a frame, one look follows. The flag falls before the look,
    // so later changes ask for another.
    if (!isDue) requestAnimationFrame(() => ((isDue = false), look()))
    isDue = true
  }).observe(document, { subtree: true, childList: true, attributes: true, characterData: true })
}

/** Runs in the page: gives the app its responses one at a time, until nothing more comes. Returns those held back. */
async function release({ isNewestFirst, late }: { isNewestFirst: boolean; late?: string }) {
  // Playwright sends this function to the page as text, so it can use only its argument and what
  // the page has.
  const { held } = window
  // Ends after ten quiet rounds. Any activity sets the counter to 0, which the loop raises to 1,
  // so nine more rounds, at least 450 ms, must then pass without news.
  for (let quiet = 0; quiet < 10; quiet++) {
    await new Promise(done => setTimeout(done, 50))
    await new Promise(requestAnimationFrame)
    const ready = held.filter(({ path }) => !late || !path.includes(late))
    // Nothing is given out while a request is still unanswered; otherwise "newest" would depend on
    // which response happened to arrive first.
    const next = window.unanswered ? undefined : ready.at(isNewestFirst ? -1 : 0)
    if (next) held.splice(held.indexOf(next), 1)[0].release()
    if (next || window.unanswered) quiet = 0
  }
  return held.map(({ path }) => path)
}

/**
 * Taken from the backend's own data, so that the addresses below name records that belong
 * together.
 */
const [customer] = world.customers.ofEstate('1101')
const [{ visitId, eventRecordId }] = world.reviews.ofCustomer(customer)
const module = '/qvapp-vrz/qvappPage/pages'
const { consultant, teamLeader } = moduleAccounts

/** A page, what people open it for, and a response that this must not wait for. */
const pages: [string, string, string, Account?][] = [
  ['/pages/workbench/index', '.pinned-card', 'device/list'],
  ['/qvapp-customer/customer/index', '.customer-cell', 'group-count'],
  ['/qvapp-aicard/aiCard/cardList', 'text=录音文件', 'wifi-status'],
  ['/qvapp-aicard/aiCard/cardList', 'text=智能工牌', 'visit-audio-running'],
  ['/pages/message/index', '.message-cell', 'device/list'],
  ['/qvapp-quantum/index', '.card .figure', 'follow/stat', 'manager'],
  [`/qvapp-customer/detail/index?id=${customer.vorId}`, 'text=林晓', 'detail/tracks'],
  [`/qvapp-customer/detail/index?id=${customer.vorId}`, 'text=林晓', 'sysConfig'],
  ['/qvapp-customer/portrait/index?key=shared', 'text=林晓', 'graph/list/count'],
  ['/qvapp-customer/customer/create', '[aria-label=客户姓名]', 'cfg/scene'],
  ['/pages/voice-detail/index?id=701000012&sourceType=1', 'text=林晓的接待', 'audio/card'],
  [`/pages/voice-detail/index?id=${sampleShares.passage.id}&sourceType=3`, '.cards .name', 'audio/card'],
  ['/qvapp-aicard/recordingCenter/index', 'text=林晓的接待', 'audio/folders'],
  ['/qvapp-aicard/receive/index', 'text=去处理', 'auto-receive'],
  ['/qvapp-aicard/saleNote/index', '.note-card', 'ai-voice/permission'],
  [`/qvapp-aicard/visitorDetail/customer?id=${visitId}`, 'text=林晓', 'ai-voice/permission'],
  ['/qvapp-sales-center/pages/staff/index', 'text=销售一组', 'card-data', 'manager'],
  ['/qvapp-sales-center/pages/staff/detail/index?targetUserId=9001', 'text=客户数', 'summary', 'manager'],
  [`${module}/home/index`, 'text=待跟进', 'customer-trends', consultant],
  [`${module}/customer/index`, 'text=位客户', 'get-intent-levels', consultant],
  [`${module}/houseSource/index`, 'text=江景塔楼', 'status-statistics', teamLeader],
  [
    pageUrl('/qvapp-beta/guest-reception-sop/index', {
      id: customer.vorId,
      customerId: customer.aivoiceId,
      visitId,
      type: 4,
    }),
    'text=接诊判断',
    'getGoldenContent',
  ],
  ['/qvapp-beta/guest-reception-sop/record?id=38003&vorId=10100006', 'text=更正画像', 'user-authority'],
  [`/qvapp-beta/collect-cus-info/index?eventRecordId=${eventRecordId}`, 'text=置业目的', 'table/share'],
]

/** Other tests write to the same accounts, and each new message moves the chats. */
const holdNews = (page: Page) =>
  page.routeWebSocket(/\/im\/chat/, chat =>
    chat.connectToServer().onMessage(told => {
      // With a handler set, messages from the server no longer pass by themselves: those with an
      // `id` are sent on, the others dropped. What the page sends still goes to the server.
      if ('id' in JSON.parse(String(told))) chat.send(told)
    }),
  )

describe.each(['oldest', 'newest'])('with the %s response first', order => {
  it.each(pages)('%s', async (url, main, late, as = 'consultant') => {
    const { page, top, close } = await openPhone({ as, reducedMotion: 'reduce' })
    // Registered before anything can fail, so the phone is closed either way.
    onTestFinished(close)
    await holdNews(page)
    // Must come before `goto`, as the app's first requests and listeners have to meet the
    // replacements.
    await page.addInitScript(watchPlaces)
    await page.goto(appUrl(`/#${url}`))
    const give = (late?: string) => page.evaluate(release, { isNewestFirst: order === 'newest', late })
    // Each try gives out everything but the late response. The content must be visible while that
    // response is really waiting: a page that never asked for it would prove nothing.
    const look = async () => ({
      isWaiting: (await give(late)).some(path => path.includes(late)),
      isThere: await top.locator(main).first().isVisible(),
    })
    await expect.poll(look, { timeout: 60_000 }).toEqual({ isWaiting: true, isThere: true })
    // Now the late response comes too, and the check below covers the changes before and after it.
    await give()
    expect(await page.evaluate(() => [...window.moved])).toEqual([])
  })
})

function watchShifts() {
  window.shifts = []
  new PerformanceObserver(list => {
    for (const { sources } of list.getEntries() as unknown as { sources: Record<string, any>[] }[])
      for (const { node, previousRect, currentRect } of sources) {
        // Only the vertical way counts, and up to 8 pixels are tolerated: from y 120 to 136 is
        // noted as 16px, from 120 to 126 is not.
        const way = Math.round(currentRect.y - previousRect.y)
        if (Math.abs(way) > 8) window.shifts.push(`${node?.textContent?.trim().slice(0, 20)}: ${way}px`)
      }
  }).observe({ type: 'layout-shift', buffered: true })
}

it.each<[string, string, Account, string?]>([
  ['/pages/workbench/index', '.pinned-card', 'consultant'],
  ['/qvapp-customer/customer/index', '.customer-cell', 'consultant'],
  ['/pages/message/index', '.message-cell', 'consultant'],
  ['/qvapp-sales-center/pages/staff/index', 'text=销售一组', 'manager'],
  ['/qvapp-quantum/dataDetail/displayData', 'text=员工', 'manager'],
  ['/qvapp-quantum/dataDetail/dealCount', 'text=员工', 'manager'],
  [
    '/qvapp-vrz/qvappPage/managerpages/newStatistical/index',
    'text=客户线索',
    moduleAccounts.manager,
    '到访客户',
  ],
])('%s puts its content where its placeholders were', async (url, main, as, tab) => {
  const { page, top, close } = await openPhone({ as, reducedMotion: 'reduce' })
  onTestFinished(close)
  await holdNews(page)
  // Needed here for the held responses that `release` gives out; `moved` is not read in this test.
  await page.addInitScript(watchPlaces)
  await page.addInitScript(watchShifts)
  await page.goto(appUrl(`/#${url}`))
  const settle = () => page.evaluate(release, { isNewestFirst: false })
  const isThere = async () => (await settle(), top.locator(main).first().isVisible())
  await expect.poll(isThere, { timeout: 60_000 }).toBe(true)
  // The shifts noted so far are kept, so the page and the tab opened here are judged together.
  if (tab) await top.getByRole('tab', { name: tab }).tap()
  await settle()
  expect(await page.evaluate(() => window.shifts)).toEqual([])
})

// The heights belong to 3, 20 and 1 lines. In the first row two more lines add 44 pixels to 40, so
// 20 lines would need 458; the 112 shows that the field stops growing. In the last row one and
// three lines both give 88, a least height.
it.each<[string, string, Account, number[]]>([
  ['/pages/messageChat/index?chatId=im_9001', '.message-list > div', 'reception', [84, 112, 40]],
  ['/qvapp-resources/ai/agent', '.scroller', 'consultant', [88, 132, 44]],
  ['/qvapp-aicard/essay/inputEssay', '.page-scroller', 'consultant', [88, 266, 88]],
])('%s stays at its end while several lines are typed', async (url, scroller, as, heights) => {
  const { page, top, visit, close } = await openPhone({ as, viewport: { width: 375, height: 420 } })
  onTestFinished(close)
  await visit(url)
  // iPhones have no scroll anchoring.
  await page.addStyleTag({ content: '* { overflow-anchor: none !important }' })
  const area = top.locator(scroller).first()
  // The browser stops at the end of the content, far before 1e5. A result above 0 shows that there
  // is something to scroll; without that the distance below would be 0 anyway.
  const scrollToEnd = () => area.evaluate(element => (element.scrollTo(0, 1e5), element.scrollTop))
  await expect.poll(scrollToEnd).toBeGreaterThan(0)
  const distanceToEnd = () =>
    area.evaluate(({ scrollHeight, scrollTop, clientHeight }) => scrollHeight - scrollTop - clientHeight)
  const field = top.getByRole('textbox')
  await field.tap()
  // Grows the field, takes it to its limit and shrinks it again, as each change of height could
  // push the end out of view.
  for (const [index, lines] of [3, 20, 1].entries()) {
    await field.fill(Array(lines).fill('车位').join('\n'))
    await expect.poll(() => field.evaluate(({ clientHeight }) => clientHeight)).toBe(heights[index])
    await scrollToEnd()
    // One more key at the end makes the field handle its input again, which must not move the
    // scroller. The 3 pixels below leave room for rounding.
    await field.press('a')
    await expect.poll(distanceToEnd).toBeLessThan(3)
  }
})
