/** Each figure of the board, its drill-down pages and the data cards leads to a list of as many records. */
import dayjs from 'dayjs'
import { createApp, ref } from 'vue'
import { afterAll, beforeEach, expect, it, vi } from 'vitest'
import { backendOf } from '#backend/testing/ask'
import { world } from '#backend/world'
import { getBasicDataOrgStat, getEstateTree, getRealTimeReceptionPage, type BasicOrgRow } from '@/api/vureDir'
import { pageKey } from '@/platform/pages/hooks'
import { dataOf } from '@/qv-base/http/dataOf'
import { useBackend } from '@/qv-base/testing/backend'
import { mountSetup } from '@/qv-base/testing/mount'
import { listParams, setFormData, sourceFormOf } from '@/qvapp-aicard/aiCard/home/listForm'
import { groupQuery, queryTempCondition } from '@/qvapp-customer/customer/groups'
import { filterOfQuery } from '@/qvapp-follow/utils/followFilter'
import { changedFilter } from '@/qvapp-quantum/dataQuantum/boardFilter'
import type { DrillCard, DrillSpec } from '@/qvapp-quantum/dataDetail/drillSpec'
import { dealCount } from '@/qvapp-quantum/dataDetail/frames/dealCount'
import { followCount } from '@/qvapp-quantum/dataDetail/frames/followCount'
import { intentCount } from '@/qvapp-quantum/dataDetail/frames/intentCount'
import { timeCount } from '@/qvapp-quantum/dataDetail/frames/timeCount'
import { visitCount } from '@/qvapp-quantum/dataDetail/frames/visitCount'
import { useDrillFrame, type DrillFrame } from '@/qvapp-quantum/dataDetail/useDrillFrame'
import { setCardDetailConfig } from '@/qvapp-quantum/utils/detail'
import { wholeDays } from '@/qvapp-quantum/utils/condition'
import { minDate, tabLists, type DateRange } from '@/qvapp-quantum/utils/period'
import { getQuantumTempCondition, saveQuantumTempCondition, takeJumpPayload } from '@/services/quantumStorage'
import { useDataCards } from '@/qvapp-vuredir/cardIndex/useDataCards'
import { usePagedDetail } from '@/qvapp-vuredir/cardDetail/useCardDetail'
import { flattenOrgTree, handleOrgData } from '@/qvapp-vuredir/utils/orgTree'
import { setOrgSelection, setTimeSelection } from '@/services/vureDirStorage'
import { recordsOf } from '@/utils/looseFields'
import badgeHome from '../badge/home'
import directory from '../account/directory'
import customers from '../customer/customers'
import dataCards from '../dataCards/cards'
import basicData from '../dataCards/basicData'
import dataCardCustomers from '../dataCards/customers'
import dataCardRankings from '../dataCards/rankings'
import search from '../workbench/search'
import countDetails from './countDetails'
import customerCards from './customerCards'
import staffCards from './staffCards'

/**
 * vi.mock calls are moved above the imports, so the array they write to has to be created just as
 * early.
 */
const opened = vi.hoisted(() => [] as string[])
// The rest of the module stays real. Only openPage is replaced: it notes the address instead of
// navigating, and the new length of the array serves as a truthy `ok`.
vi.mock('@/platform/pages', async original => ({
  ...(await original<object>()),
  openPage: async (url: string) => ({ ok: opened.push(url) }),
}))
// Opening the customer list leaves a mere marker, not an address. `listed` recognises it and reads
// the conditions from the stored query instead.
vi.mock('@/qvapp-customer/utils/openTemporaryGroup', () => ({
  openTemporaryGroup: () => opened.push('customers'),
}))

const { ask, as } = backendOf(
  badgeHome,
  directory,
  customers,
  search,
  countDetails,
  customerCards,
  staffCards,
  dataCards,
  basicData,
  dataCardCustomers,
  dataCardRankings,
)
/**
 * Read anew at each request, so assigning another user switches both `post` and the frontend's
 * calls. A test has to set it before its first request.
 */
let user = as('9002')
const post = async (path: string, body: object) => (await ask(`POST ${path}`, body, user)).data
/**
 * The proxy answers any route name with a handler that passes the request to the backend above.
 * The frontend code can thus call its usual API functions without a route table here. GET routes
 * are sent without a body.
 */
const phone = useBackend(
  new Proxy(
    {},
    {
      get: (_, route: string) => (request: any) =>
        ask(route, route.startsWith('GET') ? undefined : request.data, user),
    },
  ),
)
afterAll(phone.end)
// Emptied in place, because the mocks hold on to this same array.
beforeEach(() => void (opened.length = 0))

/**
 * Runs the drill-down logic inside a real component without rendering anything. `frame` is
 * assigned in setup, which runs during mount, so it can be used as soon as mount returns. The
 * provided page entry is a minimal one, marked as loaded and shown. The caller must call `close`
 * to unmount the app.
 */
async function openPage(spec: DrillSpec, config: object) {
  setCardDetailConfig(config)
  let frame!: DrillFrame
  const app = createApp({ setup: () => ((frame = useDrillFrame(spec)), () => null) })
  app.provide(pageKey, { entry: { query: {} }, loaded: true, shown: ref(true), hooks: {} } as any)
  app.mount(document.createElement('div'))
  // The first load is asynchronous; reading the frame earlier would compare figures that have not
  // arrived yet.
  await vi.waitUntil(() => !frame.dataLoading, 10_000)
  return { frame, close: () => app.unmount() }
}

const people = { dimension: 'customer_num' }
const visitTypes = ['first', 'second', 'third_more', 'special']
const intervals = [0, 30, 60, 120].map((start, at, all) => ({ start, end: all[at + 1] ?? 1000 }))
const today = dayjs()
const earlier = today.subtract(2, 'month')
const days = (...dates: dayjs.Dayjs[]) => dates.map(date => date.format('YYYY-MM-DD')) as DateRange
/**
 * The second element is the position in tabLists, kept as a string and converted when the filter
 * is built.
 */
const periods: [name: string, tab: string, date: DateRange][] = [
  ['today', '0', days(today, today)],
  ['this month', '2', days(today.startOf('month'), today)],
  ['an earlier month', '2', days(earlier.startOf('month'), earlier.endOf('month'))],
  // Also holds the customers of somebody who has left.
  ['all time', '4', days(dayjs(minDate), today)],
]
/**
 * The name identifies a card in the test titles and is also what `variant` searches for, so it has
 * to stay unique.
 */
const cards: [name: string, spec: DrillSpec, config: object][] = [
  ['visitors', visitCount, { ...people, visitTypes }],
  ['visits', visitCount, { dimension: 'visit_times', visitTypes }],
  ['some visits', visitCount, { dimension: 'visit_times', visitTypes: ['second'] }],
  ['followed customers', followCount, people],
  ['follow-ups', followCount, {}],
  ['deals', dealCount, { dealStatus: [1, 2, 3] }],
  ['signings', dealCount, { dealStatus: [3] }],
  ['intent', intentCount, { dimension: 'review' }],
  ['intent by AI', intentCount, { dimension: 'ai' }],
  ['receptions', timeCount, { dimension: 'visit', rule: 'main_sale', visitType: 'all', intervals }],
  [
    'received customers',
    timeCount,
    { dimension: 'customer', rule: 'belong_sale', visitType: 'all', intervals },
  ],
]
interface Case {
  spec: DrillSpec
  config: object
  field: string
  tab: string
  date: DateRange
  userId: string
  estateId: string
  groupIds?: string[]
}
/**
 * Combines 4 periods, 2 time fields and 11 cards into 88 cases for one user and estate; the
 * variants below add 13 more. They must be pushed before it.each reads the array.
 */
const cases = periods.flatMap(([period, tab, date]) =>
  ['last_event_time', 'follow_time'].flatMap(field =>
    cards.map(([name, spec, config]): [string, string, string, Case] => [
      name,
      field,
      period,
      { spec, config, field, tab, date, userId: '9002', estateId: '1101' },
    ]),
  ),
)
const variant = (name: string, field: string, title: string, change: Partial<Case>) => {
  // The period has to match exactly, so a variant added before is not picked as the model. A
  // misspelt card name finds nothing and throws on the next line while the file loads.
  const like = cases.find(one => one[0] === name && one[1] === field && one[2] === 'an earlier month')!
  cases.push([name, field, `an earlier month ${title}`, { ...like[3], ...change }])
}
variant('visitors', 'last_event_time', 'in a clinic', { estateId: '1201' })
variant('follow-ups', 'follow_time', 'of a consultant', { userId: '9001' })
// The group cases run through all cards but only by last event and for the earlier month, which
// keeps their number at 11.
for (const [name] of cards) variant(name, 'last_event_time', 'in a group', { groupIds: ['102'] })

/** How many records the opened list shows. Visits are counted by their customers' visits of the period. */
async function listed({ state }: DrillFrame) {
  // Popping also empties the record again, so the next comparison can tell whether its own drill
  // opened something.
  const address = opened.pop()!
  if (address === 'customers') {
    // Customers are counted from the returned content, not from a total, so a list of more than
    // 1000 would come out too short.
    const query = { ...groupQuery('0', queryTempCondition()), page: 1, size: 1000 }
    const { content } = await post('/customer/customer/list', query)
    const { timeParams, config } = state.scope
    // When the card counts people, the length of the list is the answer. When it counts visits,
    // the customers found are expanded into their visits first.
    if (config.dimension !== 'visit_times') return content.length
    const { startTime, endTime, timeType } = timeParams
    // By last event, only visits that started within the range count, both ends included: a
    // customer with three visits, two of them inside, adds 2. By another time field all visits of
    // the customer count.
    return content
      .flatMap(({ vorId }: any) => world.visits.ofCustomer(vorId))
      .filter(
        (one: any) =>
          timeType !== 'last_event_time' || (one.startTime >= startTime && one.startTime <= endTime),
      ).length
  }
  const query = Object.fromEntries(new URLSearchParams(address.split('?')[1]))
  if (address.startsWith('/qvapp-follow'))
    return (await post('/follow/app/follow/list', filterOfQuery(query))).total
  // Part of the conditions may travel outside the address, under the key given in the query. They
  // are merged into the form first, and the list is then asked with the parameters the real page
  // would send.
  const form = setFormData(1, sourceFormOf(query, takeJumpPayload(query.quantumJumpKey)))
  return (await post('/ai-voice/app/visit/page', listParams(form))).total
}

it.each(cases)('%s by %s, %s', async (_, __, ___, given) => {
  const { spec, config, field, tab, date, userId, estateId, groupIds = ['0'] } = given
  user = as(userId, estateId)
  const change = {
    fieldCode: field,
    allTypeFieldCode: ['last_event_time', 'follow_time'],
    date,
    type: tabLists[+tab],
  }
  const filter = changedFilter(getQuantumTempCondition(), { ...change, shouldClearPrev: true })
  // The groups are added after changedFilter has built the new condition, so clearing the previous
  // one can't remove them. This must be stored before the page is opened.
  saveQuantumTempCondition({ ...filter, tempCondition: { ...filter.tempCondition, groupIds } })
  const { frame, close } = await openPage(spec, config)
  // Both sides are collected under the same names and compared once at the end, so a failure shows
  // all differing figures together.
  const figures: string[] = []
  const lists: string[] = []
  async function compare(name: string, figure: unknown, row?: any) {
    frame.drill(row)
    // A drill that opens nothing adds to neither side, so the two arrays stay aligned.
    if (!opened.length) return
    figures.push(`${name}: ${figure}`)
    lists.push(`${name}: ${await listed(frame)}`)
  }
  for (const { title } of frame.cards.filter(one => one.field)) {
    // Looked up again by title at each use, so that the figure is read from the cards as they are
    // after the selection.
    const find = () => frame.cards.find(one => one.title === title) as DrillCard
    await frame.selectCondition(find())
    await compare(title!, find().num)
    // The last column of the strip has to show the same number as the card and lead to the same
    // list.
    await compare(`${title} on the strip`, frame.columns.at(-1)!.count)
    // Staff are compared before a team is chosen, so their figures are still those of the whole
    // selection.
    for (const row of frame.users) await compare(`${title} of ${row.userName}`, row[spec.staff.figure], row)
    for (const team of frame.teams.data!) {
      await frame.selectTeam(team)
      await compare(`${title} of ${team.title}`, team.num)
    }
  }
  // The page is closed before the comparison, so a mismatch does not leave it mounted for the next
  // case.
  close()
  expect(lists).toEqual(figures)
})

it('counts as many called customers as the list of the calls names', async () => {
  user = as('9002')
  // Joins the start of the earlier month to the end of today, which covers that month, the one
  // after it and the current month so far.
  const period = { startTime: `${periods[2][2][0]} 00:00:00`, endTime: `${periods[1][2][1]} 23:59:59` }
  const { content } = await post('/follow/app/follow/list', { ...period, page: 1, size: 5000 })
  const { followNumberDTO } = await post('/quantum/data/follow/stat', {
    ...period,
    timeType: 'follow_time',
    config: JSON.stringify(people),
  })
  // Without a method all follow-ups count. The check is for undefined because 0 is a method of its
  // own, the one compared with phoneFollow. Several calls to one customer count once, and only
  // valid customers of the estate are included.
  const customersBy = (method?: number) => {
    const rows = content.filter((row: any) => method === undefined || row.followMethod === method)
    const named = new Set(rows.map((row: any) => row.customer.vorId))
    return world.customers.ofEstate('1101').filter(one => one.valid && named.has(one.vorId)).length
  }
  expect(followNumberDTO).toMatchObject({
    totalFollow: customersBy(),
    phoneFollow: customersBy(0),
    smsFollow: customersBy(1),
    chatFollow: customersBy(2),
    wxPhoneFollow: customersBy(3),
  })
})

it('lists as many visits and visitors as the data cards count, also of a project that has opened since', async () => {
  user = as('9002')
  const root = dataOf(await getEstateTree())!
  // The stored selection lacks project 1102, while `root` still contains it. The cards must count
  // it all the same, because the expected sum below is taken over the full tree.
  const before = flattenOrgTree([root]).filter(({ id }) => id !== '1102')
  setOrgSelection(handleOrgData(before))
  setTimeSelection({ pdate: wholeDays(days(today.startOf('year'), today)), ptabIndex: '3' })
  const { result: board } = mountSetup(useDataCards)
  await board.cardTemplate()
  // Searches the current list at each call, since the cards' data is filled in later; until then
  // the result is undefined.
  const cardOf = (type: string) => board.cardList.value.find(card => card.type === type)?.resData

  const config = JSON.stringify({ dimension: 'project' })
  const projects = dataOf(await getBasicDataOrgStat({ ...board.period.range, orgNodes: [root], config }))
  const visits = recordsOf<BasicOrgRow>(projects).map(
    row => row.basicDataStatDTOList!.find(({ key }) => key === 'visit')!.statValue!,
  )
  // With a single project the sum would prove nothing about adding projects up.
  expect(visits.length).toBeGreaterThan(1)
  // The card is polled until it shows the sum of the projects' visits: projects with 5 and 7
  // visits require 12. If it doesn't get there within ten seconds, the test fails.
  await expect
    .poll(() => cardOf('transfer_process')?.config.visitNum, { timeout: 10_000 })
    .toBe(visits.reduce((sum, count) => sum + count))

  for (const [type, figure] of [
    ['reception', 'receptionNum'],
    ['forced_order', 'forcedOrderNum'],
  ]) {
    const { result: detail } = mountSetup(() =>
      usePagedDetail({ orgEvent: '', page: request => getRealTimeReceptionPage({ ...request, type }) }),
    )
    // The total is meaningful only after the list has finished loading, so the comparison with the
    // realtime card waits for that.
    await vi.waitUntil(() => detail.record.isCompleted, 10_000)
    expect(detail.record.total).toBe(cardOf('realtime').config[figure])
  }
})
