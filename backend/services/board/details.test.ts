/*
 * Checks that the board's figures agree with one another and with the records behind them. `post`
 * sends requests to one shared backend with a common date range, and `total` adds up the rows of
 * an answer whichever name their figure has. The table of cases follows a card's figure through
 * teams, staff and the latest period to a customer list filtered separately. Two further tests
 * follow reception lengths and risk hits to their recordings, the latter also checking who is
 * refused. The last one calls neighbourOf directly with fixed dates and needs no backend.
 */
import { expect, it } from 'vitest'
import { sum } from '#backend/records/board/figures'
import { neighbourOf } from '#backend/records/board/periods'
import { estateScope } from '#backend/records/board/scope'
import { customerFilter } from '#backend/records/filters'
import { backendOf } from '#backend/testing/ask'
import { dayAt, stamp } from '#backend/world/time'
import badgeHome from '../badge/home'
import countDetails from './countDetails'
import customerCards from './customerCards'
import listDetails from './listDetails'
import speechCards from './speechCards'
import staffCards from './staffCards'

const { ask, as } = backendOf(badgeHome, customerCards, speechCards, staffCards, countDetails, listDetails)
const [startTime, endTime] = [dayAt(-150, '00:00'), `${stamp().slice(0, 10)} 23:59:59`]
/**
 * The body is spread last, so a test can replace the range or the date type. Only the data is
 * returned; a test that needs the answer's code has to call ask itself.
 */
const post = async (path: string, body: object, userId = '9002') =>
  (await ask(`POST /quantum${path}`, { startTime, endTime, dateType: 'day', ...body }, as(userId))).data
/**
 * The services name their figure differently, so the first one present is taken: count for deals,
 * value for visits, num for risks. A count of 0 is kept, because ?? passes over only null and
 * undefined.
 */
const total = (rows: any[]) => sum(rows.map(row => row.count ?? row.value ?? row.num))

/**
 * A case holds the card's path with a function that picks its figure, and the customer condition
 * that should find the same people. `choice` is what the detail pages receive on top of the
 * configuration; the deal case has none.
 */
const cases = [
  {
    name: 'deal',
    config: { dealStatus: [1, 2, 3] },
    card: ['card', (data: any) => data.deals[0].total],
    condition: { fieldCode: 'deal_status', values: ['1', '2', '3'] },
  },
  {
    name: 'intent',
    config: { dimension: 'ai' },
    choice: { intentLevel: 'B' },
    card: ['card', (data: any) => data.intentLevels[1].count],
    condition: { fieldCode: 'ai_intent_level', values: ['B'] },
  },
  {
    name: 'visit',
    config: { dimension: 'customer_num' },
    choice: { visitType: 'second', userId: '9001' },
    card: ['stat', (data: any) => data.visitNumberDTO.secondVisit],
    condition: { fieldCode: 'visit_status', values: ['2'] },
  },
  {
    name: 'follow',
    config: { dimension: 'customer_num' },
    choice: { timeType: 'follow_time', wechatStatusType: 'added' },
    card: ['stat', (data: any) => data.followNumberDTO.addedWechatCustomer],
    condition: { fieldCode: 'wechat_id', values: [], operator: 'is_not_empty' },
  },
] as const

it.each(cases)(
  'gives the $name card, its teams, its staff, its period and its list one figure',
  async one => {
    const choice: { timeType?: string } = 'choice' in one ? (one.choice as object) : {}
    const get = (path: string, more = {}) =>
      post(`/data/${one.name}/${path}`, { config: JSON.stringify(one.config), ...choice, ...more })
    const figure = one.card[1](await get(one.card[0]))
    // Without this, data that yields nothing would let the comparisons below pass as zero against
    // zero.
    expect(figure).toBeGreaterThan(0)

    const { teams } = await get('teams')
    // Deals and intent answer under `consultants`, visits and follow-ups under `ranks`. Taking the
    // object's first value serves both.
    const staffOf = async (more = {}) => Object.values<any[]>(await get('users', more))[0]
    const { content } = await get(['deal', 'intent'].includes(one.name) ? 'periods' : 'time', {
      direction: 'left',
    })
    // The period is applied to the last event unless the case names another time field, as the
    // follow case does. The values are copied because `as const` makes the arrays of the cases
    // readonly.
    const meets = customerFilter('1101', [
      { fieldCode: choice.timeType ?? 'last_event_time', values: [startTime, endTime] },
      { ...one.condition, values: [...one.condition.values] },
    ])
    const list = estateScope('1101').listed.filter(meets)
    // Of the columns only the last is compared, since it is the one that has to match the card's
    // range.
    expect({ period: total(content.slice(-1)), list: list.length }).toEqual({ period: figure, list: figure })
    // A customer without a consultant is in the card, the period and the list but belongs to no
    // team or person. Teams and staff are therefore measured against this smaller number.
    const owned = list.filter(customer => customer.consultantId).length
    expect({ teams: total(teams), staff: total(await staffOf()) }).toEqual({ teams: owned, staff: owned })
    expect(total(await staffOf({ teamId: teams[0].teamId }))).toBe(total([teams[0]]))
  },
)

it('leads from each reception length to as many visits', async () => {
  // An interval ends where the next one starts, and the last, having no successor, ends at 1000: 0
  // to 30, 30 to 60, 60 to 120, 120 to 1000.
  const intervals = [0, 30, 60, 120].map((start, at, starts) => ({ start, end: starts[at + 1] ?? 1000 }))
  const lengths = await post('/visit/timer/stat', { config: JSON.stringify({ intervals }) })
  const listed = lengths.map(async ({ start, end }: any) => {
    // Only the interval starting at 0 asks for recordings with audio by sending true.
    const range = { visitTimerMin: start, visitTimerMax: end, hasAudio: start ? '' : true }
    const filter = { startTime, endTime, visitSpecial: '0', ...range, page: 1, size: 1 }
    // One record per page is enough, as only the total is read.
    return (await ask('POST /ai-voice/app/visit/page', filter, as('9002'))).data.total
  })
  expect(await Promise.all(listed)).toEqual(lengths.map((one: any) => one.visitNum))
})

it('leads from the risk total to as many recorded hits, which only their owner and managers may hear', async () => {
  const { content } = await post('/risk/stat', { dimension: 'all' })
  // The ranking and the separate total must agree, and one speech's hits must in turn add up over
  // its staff.
  expect(total(content)).toBe((await post('/risk/all/stat', { dimension: 'all' })).num)
  const staff = await post('/risk/user/stat', { dimension: 'all', speechId: content[0].speechId })
  expect(total(staff)).toBe(content[0].num)

  const { hitIdList, num, userId } = staff[0]
  const recordings = await post('/speech/hit/detail', { hitIdList })
  expect(recordings.flatMap((one: any) => one.hitItemList)).toHaveLength(num)
  // Needs a second person with hits on the same speech; if the staff list held only one, reading
  // userId would throw.
  const other = staff.find((one: any) => one.userId !== userId).userId
  expect((await ask('POST /quantum/speech/hit/detail', { hitIdList }, as(other))).code).toBe('403')
})

// Three days from 1 March 2024 step back to 27 to 29 February, as 2024 is a leap year. A week
// given only up to Wednesday still has a full week before it. The last two rows expect no
// neighbour.
it.each([
  ['day', '2024-03-01', '2024-03-03', -1, '2024-02-27 2024-02-29'],
  ['week', '2024-03-04', '2024-03-06', -1, '2024-02-26 2024-03-03'],
  ['month', '2024-01-01', '2024-01-31', 1, '2024-02-01 2024-02-29'],
  ['year', '2022-01-01', '2022-12-31', -1, undefined],
  ['total', '2022-01-01', '2024-12-31', -1, undefined],
])('finds the neighbour of a %s', (dateType, start, end, steps, days) => {
  const period = neighbourOf({ startTime: `${start} 00:00:00`, endTime: `${end} 23:59:59` }, dateType, steps)
  // A missing period stays undefined here instead of failing on the slice, so it can be compared
  // with the undefined in the table.
  expect(period && `${period.startTime.slice(0, 10)} ${period.endTime.slice(0, 10)}`).toBe(days)
})
