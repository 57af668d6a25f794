/*
 * Answers the data requests of three customer cards through a single route, where `cardId` picks
 * the trajectory, the deals or the payments. The customer is resolved and access checked once,
 * before a card is built. Visits, names and deal dates come from the world, while room and price
 * are computed from the customer's id and area, so the deal and payment cards agree with each
 * other.
 */
import { type Call, defineService, refuse } from '#backend/server/service'
import type { Customer } from '#backend/world/customers'
import { later, minute, stamp } from '#backend/world/time'
import { requireCustomer } from './customers'

/** What the second module's CRM keeps of a customer, as the cards of the customer's page ask for it. */

const dayName = (time: string) => `${Number(time.slice(5, 7))}月${Number(time.slice(8, 10))}日`

interface Event {
  time: string
  title: string
  desc: string
}
/**
 * Groups events by calendar day, newest first. Sorting before grouping matters: a Map keeps
 * insertion order, so the days come out in the order in which the sorted events first reach them.
 * `toSorted` leaves the caller's array alone. A day is created together with its first event, so
 * `list[0]` exists.
 */
const byDay = (events: Event[]) => {
  const days = new Map<string, Event[]>()
  for (const event of events.toSorted((a, b) => (a.time < b.time ? 1 : -1))) {
    const day = event.time.slice(0, 10)
    days.set(day, [...(days.get(day) ?? []), event])
  }
  return [...days.values()].map(list => ({
    dateStr: dayName(list[0].time),
    locus: list.map(({ time, title, desc }) => ({ locusTime: time, locusTitle: title, locusDesc: desc })),
  }))
}

/**
 * Indexed by `ordinal - 1`: the first visit reads 首访, and from the fifth on the fallback 再次到访 is
 * used.
 */
const ordinals = ['首访', '复访', '三访', '四访']

function journey({ world }: Call, customer: Customer) {
  const owner = world.people.find(customer.consultantId)?.name ?? '公客池'
  const visits = world.visits.ofCustomer(customer.vorId).map(visit => ({
    time: visit.startTime,
    title: `${ordinals[visit.ordinal - 1] ?? '再次到访'}登记`,
    desc: `接待人 ${world.people.find(visit.userId)?.name ?? owner}`,
  }))
  // Steps without a time have not happened yet and are dropped, as `byDay` needs a time to sort
  // and group by.
  const deals = [
    { time: customer.reserveTime, title: '认筹', desc: '' },
    { time: customer.subscribeTime, title: '认购', desc: '' },
    { time: customer.signTime, title: '签约', desc: '' },
  ].filter(({ time }) => time)
  // Appears in the tab with everything only; the visit and deal tabs leave it out.
  const created = { time: customer.createTime, title: '报备成功', desc: `归属顾问 ${owner}` }
  return [
    { locusType: 0, locusName: '全部', locus: byDay([created, ...visits, ...deals]) },
    { locusType: 1, locusName: '到访', locus: byDay(visits) },
    { locusType: 2, locusName: '成交', locus: byDay(deals) },
  ]
}

/**
 * Depends on the id alone, so a customer keeps the same room on every request. For '10100001' the
 * remainders are 1 and 6, which gives 2号楼-901. Buildings run from 1 to 8 and floors from 3 to 17.
 */
const room = (customer: Customer) =>
  `${(Number(customer.vorId) % 8) + 1}号楼-${(Number(customer.vorId) % 15) + 3}01`
/**
 * An area of '89㎡' gives 89 × 29,800 = 2,652,200. A missing area, or one that is no plain number,
 * counts as 105, which gives 3,129,000.
 */
const price = (customer: Customer) => (Number(customer.profile.area?.replace('㎡', '')) || 105) * 29_800

function deals({ world }: Call, customer: Customer) {
  const person = world.people.find(customer.consultantId)
  const sale = person ? `${person.name} ${person.phone}` : ''
  const { dealStatus: stage, reserveTime, subscribeTime, signTime } = customer
  const houseName = room(customer)
  // Stages add up: at 0 all three lists are empty, at 2 there is a reservation and two
  // subscriptions, and at 3 a signing as well. The second subscription is the closed one for the
  // room next door, such as 902 beside 901, at 80,000 less.
  return {
    pres:
      stage >= 1
        ? [{ houseName, sale, preMoney: 50_000, preDate: reserveTime, preStatus: Math.min(stage, 3) }]
        : [],
    subs:
      stage >= 2
        ? [
            {
              houseName,
              sale,
              subMoney: price(customer),
              subDate: subscribeTime,
              subStatus: stage === 3 ? 2 : 1,
            },
            {
              houseName: room(customer).replace('01', '02'),
              sale,
              subMoney: price(customer) - 80_000,
              subDate: reserveTime,
              subStatus: 0,
              closeReason: '客户换房',
            },
          ]
        : [],
    signs:
      stage >= 3 ? [{ houseName, sale, signMoney: price(customer), signDate: signTime, signStatus: 1 }] : [],
  }
}

const yuan = (amount: number) => `￥${Math.round(amount).toLocaleString('en-US')}`

function payments(customer: Customer) {
  const total = price(customer)
  // The balance is later taken as `total - first`, so both parts add up to the total whatever the
  // rounding. For 3,129,000 they are 938,700 and 2,190,300.
  const first = Math.round(total * 0.3)
  const isSigned = customer.dealStatus === 3
  // Before signing only the 50,000 counts as paid, the same amount that `deals` shows as
  // reservation money.
  const paid = isSigned ? first : 50_000
  return [
    {
      houseName: room(customer),
      totalPlanAmount: total,
      currentPaidAmount: paid,
      returnDetailList: [
        {
          payName: '首付款',
          payReally: `${yuan(first)}(已回款${yuan(paid)})`,
          payType: 1,
          payCloseTime: (customer.signTime || customer.subscribeTime).slice(0, 10),
        },
        {
          payName: '按揭尾款',
          payReally: yuan(total - first),
          payType: 2,
          payCloseTime: isSigned ? later(stamp(), 60 * 24 * 30 * minute).slice(0, 10) : '',
        },
      ],
    },
  ]
}

export default defineService({
  'POST /customer/cus-detail-card-cfg/data/proxy': call => {
    const { cardId, body = {} } = call.body
    // The card's own parameters are nested one level down, in `body.body`. Without a `vorId` the
    // outside id is looked up, and when that finds nobody either, `requireCustomer` refuses.
    const customer = requireCustomer(call, body.vorId || call.world.customers.byOpp(body.thirdCusId)?.vorId)
    if (cardId === 'vrz_cus_trajectory') return journey(call, customer)
    if (cardId === 'vrz_cus_transaction') return deals(call, customer)
    if (cardId === 'vrz_cus_payment_collection') return payments(customer)
    return refuse('400', '卡片未配置数据来源')
  },
})
