/** The app stays open overnight. The back end has the second day all the time: only the phone's clock is moved. */
import type { Request } from 'playwright-core'
import { afterEach, expect, it } from 'vitest'
import { moduleAccounts, type Account } from '../backend/tour'
import { openPhone, type Phone } from './phone'

/**
 * Sets the phone's clock to 21:30 the evening before, prepares a page, then moves the clock on to
 * the present and checks that the page follows the new day and keeps what the user had chosen.
 * Each test assigns the phone first, then calls stayUp, and sleep once the evening's state is on
 * the screen. The first tests look for the new date in requests and rows; the later ones compare
 * requests, marks or scroll position before and after. afterEach closes the phone and fails on
 * page errors.
 */
let phone: Phone
afterEach(async () => {
  const { errors } = phone
  await phone.close()
  expect(errors).toEqual([])
})

/**
 * The Swedish locale writes dates as 2024-05-01, and in local time, where toISOString would give
 * the UTC day.
 */
const dayText = (date: Date) => date.toLocaleDateString('sv')
const morning = new Date()
const evening = new Date(morning)
// On the first of a month this sets day 0, which Date turns into the last day of the month before.
evening.setDate(morning.getDate() - 1)
evening.setHours(21, 30)
const [yesterday, today] = [evening, morning].map(dayText)

async function stayUp(url: string) {
  // The clock is installed before the visit, so that the page's scripts see the evening from their
  // first line.
  await phone.page.clock.install({ time: evening })
  await phone.visit(url)
}
/**
 * Started at 09:00, this jumps 11 hours and 30 minutes. Timers that fall due on the way fire once
 * at most, as after a real sleep of the device.
 */
const sleep = () => phone.page.clock.fastForward(morning.getTime() - evening.getTime())

/**
 * Must be called before the action that causes the request. The path is compared first, so the
 * body is read only for matching requests.
 */
const answerFor = (day: string, path: string) =>
  phone.page.waitForResponse(
    response =>
      response.url().includes(path) && response.request().postDataJSON().startTime === `${day} 00:00:00`,
  )

it('shows today’s visits under "今日" the next morning', async () => {
  phone = await openPhone({ as: 'manager' })
  const { page, top } = phone
  await stayUp('/qvapp-aicard/aiCard/cardList')
  const period = top.locator('.search-filter button').first()
  const visits = top.locator('article')
  await visits.first().waitFor()
  await period.tap()
  await Promise.all([
    answerFor(yesterday, '/app/visit/page'),
    page.getByRole('radio', { name: '今日' }).tap(),
  ])
  await expect.poll(() => period.innerText()).toBe('今日')
  await visits.first().getByText(/今天/).waitFor()
  // Taken only once the first row says today, so that it is the filtered list that the morning is
  // compared with.
  const evenings = await visits.first().innerText()

  await Promise.all([answerFor(today, '/app/visit/page'), sleep()])
  // The answer arrives before the rows are drawn anew, hence the polling.
  await expect.poll(() => visits.first().innerText()).not.toBe(evenings)
  expect(await period.innerText()).toBe('今日')
  // Rows of the evening that were merely relabelled would now say yesterday and a time.
  expect(await top.getByText(/昨天 \d/).count()).toBe(0)
})

it('shows today’s recordings under "今日" the next morning', async () => {
  phone = await openPhone({ as: 'manager' })
  const { page, top } = phone
  await stayUp('/qvapp-aicard/recordingCenter/index')
  await top.getByRole('button', { name: '时间', exact: true }).tap()
  const choose = page.getByRole('dialog').getByRole('button', { name: '今日' })
  await Promise.all([answerFor(yesterday, '/app/audios/page'), choose.tap()])
  await Promise.all([answerFor(today, '/app/audios/page'), sleep()])
  // The popup, which has such a button too, may still be closing.
  await top.locator('.page-layout').getByRole('button', { name: '今日', exact: true }).waitFor()
})

it.each([
  ['a consultant', moduleAccounts.consultant, '/qvapp-vrz/qvappPage/pages/codeToCheckIn/index'],
  ['the desk', moduleAccounts.desk, '/qvapp-reception/receptionPages/codeToCheckIn/checkInList'],
])('shows %s the new day’s sign-ins the next morning', async (_, as, url) => {
  phone = await openPhone({ as })
  const { page, top } = phone
  await page.route(/sign\/c\/sale-sign/, route => {
    // The day comes in the body or, where there is none, in the query.
    const { signTime } = route.request().postDataJSON() ?? {}
    const day = signTime ?? new URL(route.request().url()).searchParams.get('signTime')
    // Slashes become dashes, so 2024/05/01 and 2024-05-01 both match. Only the evening's day
    // counts as signed in.
    const signStatus = day.replaceAll('/', '-').startsWith(yesterday)
    const row = {
      name: '程野',
      saleName: '程野',
      signStatus,
      signTime: signStatus ? `${yesterday} 08:40` : '',
    }
    // The row is given both on its own and in a list, so one answer serves both pages of the
    // table.
    return route.fulfill({ json: { code: '0', data: { ...row, users: [row] } } })
  })
  await stayUp(url)
  await top.getByText('已签到 08:40').waitFor()
  await sleep()
  await top.getByText('已签到 08:40').waitFor({ state: 'detached' })
  await top.getByText('未签到', { exact: true }).last().waitFor()
  if (as === moduleAccounts.consultant) await top.getByRole('button', { name: '扫码签到' }).waitFor()
})

it.each([
  ['follow-ups', '/qvapp-follow/filter/filter', '跟进方式', '短信'],
  ['reviews', '/qvapp-beta/customerTrim/filter', '盘客表状态', '未完善'],
])('keeps a choice in the open filter of %s the next morning', async (_, url, field, option) => {
  phone = await openPhone({ as: 'manager' })
  const { page, top } = phone
  await stayUp(url)
  await top.getByLabel(field).tap()
  await page.getByRole('dialog').getByText(option, { exact: true }).tap()
  await page.getByRole('dialog').getByRole('button', { name: '确认' }).tap()
  const chosen = top.getByLabel(`${field}：${option}`)
  await chosen.waitFor()
  // This request shows that the page has noticed the new day. Without waiting for it, the choice
  // would be counted before anything could have cleared it.
  const readAgain = page.waitForResponse(response => response.url().includes('/estate/consultants'))
  await sleep()
  await (await readAgain).finished()
  // Gives the page time to handle the answer, as a lost choice would show only then.
  await page.evaluate(() => new Promise(done => setTimeout(done, 100)))
  expect(await chosen.count()).toBe(1)
})

/** What the page asks its servers for. Days move along with the periods that were chosen. */
function noteRequests() {
  // Maps each path to the distinct queries and bodies sent to it.
  const asked = new Map<string, Set<string>>()
  const running = new Set<Request>()
  phone.page.on('request', request => {
    const { pathname, search } = new URL(request.url())
    if (!['fetch', 'xhr'].includes(request.resourceType()) || pathname.startsWith('/dc/')) return
    running.add(request)
    const query = `${search.replace(/[?&]_t=\d+/, '')} ${request.postData() ?? ''}`
    // Dates and 13-digit timestamps become one word, so "2024-05-01 00:00:00" and "2024-05-02
    // 00:00:00" both read "day 00:00:00" and compare as equal.
    const steady = query.replace(/\d{4}-\d\d-\d\d|\d{13}/g, 'day')
    asked.set(pathname, (asked.get(pathname) ?? new Set()).add(steady))
  })
  const ended = (request: Request) => void running.delete(request)
  // Failed requests must leave the set too, or settled would wait for them forever.
  phone.page.on('requestfinished', ended).on('requestfailed', ended)
  return {
    asked,
    /** A page that polls never rests for long. */
    async settled() {
      // Needs three looks in a row, 100 ms apart, with nothing running; a single running request
      // sets the count back to 0.
      for (let quiet = 0; quiet < 3; quiet = running.size ? 0 : quiet + 1)
        await new Promise(done => setTimeout(done, 100))
    },
  }
}

/** Texts of what is chosen: tabs, chips and lit filters. Counts change. */
const chosen = () =>
  phone.top.evaluate(page => {
    const marks = '[aria-selected=true], [aria-pressed=true], [aria-checked=true], .on'
    return [...page.querySelectorAll<HTMLElement>(marks)]
      .filter(({ offsetParent }) => offsetParent)
      .map(({ innerText }) => innerText.replace(/\d+/g, ''))
  })

/** In the popup, if one is open. */
async function tap(text: string) {
  const popup = phone.page.getByRole('dialog').filter({ visible: true })
  const area = (await popup.count()) ? popup.last() : phone.top
  await area.getByText(text, { exact: true }).filter({ visible: true }).first().tap()
}

const { consultant, manager, desk, channelAgent } = moduleAccounts
const statistics = '/qvapp-vrz/qvappPage/managerpages'
it.each<[string, Account, string, string[]]>([
  ['customers', 'consultant', '/qvapp-customer/customer/index', ['我的关注']],
  ['visits', 'manager', '/qvapp-aicard/aiCard/cardList', ['来访类型', '特殊来访']],
  ['recordings', 'manager', '/qvapp-aicard/recordingCenter/index', ['客户面谈']],
  ['follow-ups', 'manager', '/qvapp-follow/follow/follow', ['电话']],
  ['reviews', 'manager', '/qvapp-beta/customerTrim/index', ['未完善']],
  ['staff', 'manager', '/qvapp-sales-center/pages/staff/index', ['全部团队', '销售一组', '确定']],
  ['data board', 'manager', '/qvapp-quantum/index', ['知道了', '月', '客户']],
  ['dashboard', 'manager', '/qvapp-vuredir/index', ['周', '客户']],
  [
    'sales consultant’s board',
    consultant,
    '/qvapp-vrz/qvappPage/pages/dataBoard/dataBoard',
    ['成交统计', '上月'],
  ],
  ['sales manager’s figures', manager, `${statistics}/statistical/index`, ['案场客户']],
  ['sales manager’s data', manager, `${statistics}/newStatistical/index`, ['全部']],
  ['desk’s visits', desk, '/qvapp-reception/receptionPages/visitorOrder/reception', ['接待中']],
  [
    'channel agent’s customers',
    channelAgent,
    '/qvapp-marketing/marketingPages/customerList/index?queryType=0',
    ['状态', '有效', '确定'],
  ],
])('keeps what was chosen among the %s the next morning', async (_, as, url, taps) => {
  phone = await openPhone({ as })
  const { asked, settled } = noteRequests()
  await phone.page.route('**/good-news-list*', route => route.fulfill({ json: { code: '0', data: [] } }))
  await stayUp(url)
  for (const text of taps) {
    await settled()
    // Cleared before each tap, so that in the end only the requests since the last tap remain.
    asked.clear()
    await tap(text)
  }
  const hasAsked = () => expect.poll(() => asked.size).toBeGreaterThan(0)
  await hasAsked()
  await settled()
  // The map is copied because the next line empties the original. Its sets can be shared: after
  // the clearing, new requests start new ones.
  const [evenings, marks] = [new Map(asked), await chosen()]
  asked.clear()
  await sleep()
  await hasAsked()
  await settled()
  // At least one path of the evening must be asked again, or the loop below would prove nothing.
  const again = [...asked.keys()].filter(path => evenings.has(path))
  expect(again).not.toEqual([])
  // What is asked in the morning must be among the evening's queries. Fewer are fine, but a
  // dropped or reset filter makes a new query and fails.
  for (const path of again)
    expect([...evenings.get(path)!]).toEqual(expect.arrayContaining([...asked.get(path)!]))
  expect(await chosen()).toEqual(marks)
})

it.each<[string, Account, string]>([
  ['customers', 'consultant', '/qvapp-customer/customer/index?groupId=1'],
  ['visits', 'manager', '/qvapp-aicard/aiCard/cardList'],
  [
    'channel agent’s customers',
    channelAgent,
    '/qvapp-marketing/marketingPages/customerList/index?queryType=0',
  ],
])('keeps the place in a long list of %s the next morning', async (_, as, url) => {
  phone = await openPhone({ as })
  const { asked, settled } = noteRequests()
  const rows = phone.top.locator('article, .customer-cell')
  /** The first row in the lower half of the screen. */
  const place = () =>
    rows.evaluateAll(all => {
      const row = all.find(row => row.getBoundingClientRect().top > 400)!
      // Name and height together, such as "Abc at 412", so both a changed order and a moved list
      // are noticed.
      return `${row.textContent!.trim().slice(0, 3)} at ${Math.round(row.getBoundingClientRect().top)}`
    })
  await stayUp(url)
  // Each round scrolls to the last row and lets the list load, so that the next round starts from
  // a longer one.
  for (let page = 0; page < 3; page++) {
    await rows.last().scrollIntoViewIfNeeded()
    await settled()
  }
  const evenings = await place()
  asked.clear()
  await sleep()
  // The place is compared only after the list has been asked for again, which is what could move
  // it.
  await expect.poll(() => asked.size).toBeGreaterThan(0)
  await settled()
  expect(await place()).toBe(evenings)
})
