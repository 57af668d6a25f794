// @vitest-environment node
/** A new visit and a new deal reach every figure of the app and the sales module. */
import { expect, it } from 'vitest'
import { backendOf } from '#backend/testing/ask'
import { world } from '#backend/world'
import { dayAt, msOf } from '#backend/world/time'
import customerCards from './board/customerCards'
import tracks from './customer/tracks'
import basicData from './dataCards/basicData'
import followUps from './desk/followUps'
import receptions from './desk/receptions'
import registration from './desk/registration'
import dealApplications from './sales/dealApplications'
import managerStatistics from './sales/managerStatistics'
import search from './workbench/search'

/**
 * Holds the services whose calls are used below; a new call in this test needs its service added
 * here.
 */
const { ask, as } = backendOf(
  customerCards,
  tracks,
  basicData,
  followUps,
  receptions,
  registration,
  dealApplications,
  managerStatistics,
  search,
)
/**
 * Three users in the same estate: the desk registers the visit, the consultant receives it and
 * writes it up, and the manager approves the deal and reads the figures.
 */
const [desk, consultant, manager] = ['9036', '9034', '9035'].map(id => as(id, '1102'))

/**
 * Fails on any answer other than a plain success. The path is part of the comparison, so that a
 * failure shows which call it was.
 */
async function post(path: string, body: object, user = manager) {
  const { code, data, msg } = await ask(`POST ${path}`, body, user)
  expect([path, code, msg]).toEqual([path, '0', ''])
  return data
}

/**
 * Reaches from yesterday to the end of tomorrow, so records made during the test stay inside it
 * even when midnight passes.
 */
const [startTime, endTime] = [dayAt(-1, '00:00'), dayAt(1, '23:59')]
/**
 * Sends the range twice, at the top level and as a condition on the time field that belongs to the
 * card.
 */
const board = (card: string, fieldCode: string) =>
  post(`/quantum/data/${card}`, {
    startTime,
    endTime,
    config: '{}',
    customerParam: {
      tempCondition: { conditions: [{ fieldCode, fieldFormat: 5, values: [startTime, endTime] }] },
    },
  })
/**
 * These calls take the range in milliseconds, unlike the board, which takes the stamps as they
 * are.
 */
const statistics = (name: string) =>
  post(`/vazaviv-doris-data/app/ground/v1/sale-manager/${name}`, {
    estateId: '5102',
    startTime: msOf(startTime),
    endTime: msOf(endTime),
    periodType: 'DAY',
  })
/**
 * Gives undefined when no entry has that name; reading a figure from it then throws, so a missing
 * card fails the test.
 */
const valueOf = (list: any[], key: string, name: string) => list.find(one => one[key] === name)

/**
 * Gathers each quantity from several independent calls. The order inside a list matters, since the
 * values are compared position by position.
 */
async function figures() {
  const cards = await post('/vuredir/basic-data/stat', {
    startTime,
    endTime,
    orgNodes: [{ id: '1102' }],
    config: '{"condition":"all"}',
  })
  return {
    visits: [
      (await board('visit/stat', 'last_event_time')).visitNumberDTO.totalVisit,
      valueOf(cards, 'key', 'visit').statValue,
      (await statistics('visit-statistics')).totalVisit.total,
      (await statistics('visit-list')).totalRecords,
    ],
    followUps: [
      (await board('follow/stat', 'follow_time')).followNumberDTO.phoneFollow,
      (await post('/follow/app/follow/list', { startTime, endTime, followMethod: [0] })).total,
    ],
    deals: [
      valueOf((await board('deal/card', 'subscribe_time')).deals, 'dealText', '认购').count,
      (await statistics('sub-statistics')).totalSub.total,
      (await statistics('sub-list')).totalRecords,
    ],
  }
}

it('counts a visit, its follow-up and a subscription once in each', async () => {
  // Must be read before anything is posted. The world may already hold visits and deals, so the
  // test measures growth rather than totals.
  const before = await figures()
  // Serves to find the new visit again below, so no other visit in the estate may use this number.
  const phone = '13955550601'
  const { saleId } = world.people.get('9034')
  await post('/vazaviv-crm/crm/visit/v1/visit', { phone, remarkName: '东方朔', saleId }, desk)
  const visitId = world.sales.deskVisits.ofEstate('1102').find(one => one.phone === phone)!.id
  // Receiving the visit yields the opportunity on which the follow-up, the deal and the track all
  // depend, so it has to come before them.
  const { oppId } = await post('/vazaviv-crm/crm/visit/v1/sale/reception', { visitId }, consultant)
  await post('/vazaviv-crm/crm/customer-center/app/v1/visit/complete', { visitId }, consultant)
  const written = { followType: '去电', content: '想先看贷款测算。' }
  // The form is sent as a list of field and value pairs, one for each key of written.
  const data = [{ data: Object.entries(written).map(([fieldId, fieldValue]) => ({ fieldId, fieldValue })) }]
  await post('/crm/v3/save-follow', { oppId, data }, consultant)
  // Picks the first house with sale status 2. The test needs the estate to have one.
  const house = world.sales.houses.ofEstate('1102').find(one => world.sales.deals.saleStatusOf(one) === 2)!
  const deals = '/vazaviv-crm/deal/apply/v1/app'
  const terms = {
    detailApplyType: 50,
    customers: [{ oppId }],
    applyDetailReqs: [{ houseId: house.id, roomTradePrice: 3_000_000 }],
  }
  await post(`${deals}/add`, terms, consultant)
  // Sent by the manager, the default user of post. The application's id is read from the world
  // through the house.
  await post(`${deals}/approve`, { applyId: world.sales.deals.underReview(house)!.id })

  // Every figure must grow by exactly one: a visits list of [5, 5, 5, 5] has to become [6, 6, 6,
  // 6]. A source that misses the new record or counts it twice breaks the equality.
  const grown = Object.entries(before).map(([name, values]) => [name, values.map(value => value + 1)])
  expect(await figures()).toEqual(Object.fromEntries(grown))

  // The customer's id is the opportunity's with its first character replaced by 1. This goes
  // through ask because post sends POST requests alone.
  const journey = (
    await ask(`GET /customer/customer/detail/tracks?vorId=1${oppId.slice(1)}`, undefined, manager)
  ).data
  expect(journey.map((one: any) => one.bizType)).toEqual(['all', 'visit', 'follow', 'sub'])
}, 60_000)
