import { type Customer, customers, servedBy } from './customers'
import { chance } from './random'
import { day, hour, minute, msOf, stamp } from './time'

/** A follow-up written in the sales module. */
export interface FollowUp {
  userId: string
  /** 21 incoming call, 22 outgoing call, 23 chat, 24 home visit, 25 other. */
  followType: number
  time: string
  content: string
  images: string[]
}

/** A contact outside the sales office: a call, a text, a chat. */
export interface Follow {
  id: string
  vorId: string
  userId: string
  /** 0 call, 1 text message, 2 chat, 3 call by chat. */
  method: 0 | 1 | 2 | 3
  /** 0: the consultant began, 1: the customer. */
  type: 0 | 1
  time: string
  /** Of a call: answered, and the recording's length in ms. */
  connected: 0 | 1
  duration: number
  /** Messages of a chat. */
  count: number
  /** What the consultant wrote of it in the sales module. */
  note?: FollowUp
}

/** Days without contact after which a customer is overdue, and after which the pool takes them back. */
export const overdueAfter = 20
export const recycledAfter = 35

const byCustomer = new Map<string, Follow[]>()

const notes = [
  '电话回访，客户还在和家人商量，约好下周再联系。',
  '已发送最新房源表和价格，客户对中间楼层有兴趣。',
  '客户在等老房成交，资金到位后再来看样板间。',
  '邀约周末参加业主活动，客户表示有空就来。',
  '客户问起交付时间和精装标准，已逐项说明。',
  '和竞品比过价格，客户更看重地段和物业，仍在观望。',
  '告知本月的优惠截止日期，客户说和爱人商量后答复。',
  '客户出差中，约定回杭后再带家人来看样板间。',
  '重新算了首付和月供，客户希望再降一些总价。',
]

const written = ({ vorId }: Customer, at: number, note: FollowUp): Follow => ({
  id: `9${vorId.slice(1)}${at}`,
  vorId,
  userId: note.userId,
  method: note.followType === 23 ? 2 : 0,
  type: note.followType === 21 ? 1 : 0,
  time: note.time,
  connected: note.followType === 23 ? 0 : 1,
  duration: 0,
  count: 0,
  note,
})

/** Nobody is called at night. */
function byDay(time: number) {
  const clock = new Date(time).getHours()
  return time + (clock < 9 ? 9 : clock > 20 ? -4 : 0) * hour
}

/** After the last visit, for about every second customer. */
function draw(customer: Customer): Follow[] {
  const { vorId, consultantId, createTime, lastVisitTime, lastEventTime } = customer
  const luck = chance(Number(vorId) + 7)
  const list: Follow[] = []
  let time = msOf(lastVisitTime || createTime)
  for (let left = luck.between(-2, 3); left > 0; left--) {
    time = byDay(time + luck.between(2, 9) * day + luck.between(-2, 6) * hour)
    if (time > Date.now() - hour) break
    const method = luck.between(0, 3) as Follow['method']
    const isCall = method === 0 || method === 3
    const connected = isCall && luck.is(0.8) ? 1 : 0
    list.push({
      id: `9${vorId.slice(1)}${list.length}`,
      vorId,
      userId: servedBy(customer),
      method,
      type: luck.is(0.25) ? 1 : 0,
      time: stamp(time),
      connected,
      duration: connected && luck.is(0.9) ? luck.between(20, 600) * (minute / 60) : 0,
      count: isCall ? 0 : luck.between(1, 14),
    })
  }
  // A customer who is silent for long and has not bought stays with the consultant only because of regular follow-ups.
  const canExpire = customer.valid && consultantId && customer.dealStatus < 2
  time = msOf(list.at(-1)?.time ?? lastEventTime)
  while (canExpire && Date.now() - time > overdueAfter * day) {
    time = byDay(time + luck.between(12, recycledAfter - 1) * day + luck.between(-3, 3) * hour)
    if (time > Date.now() - hour) break
    const followType = luck.pick([22, 22, 23])
    const note = {
      userId: consultantId,
      followType,
      time: stamp(time),
      content: luck.pick(notes),
      images: [],
    }
    const length =
      followType === 23 ? { count: luck.between(1, 14) } : { duration: luck.between(20, 600) * (minute / 60) }
    list.push({ ...written(customer, list.length, note), ...length })
  }
  return list
}

export const follows = {
  /** Oldest first. */
  ofCustomer(customer: Customer): Follow[] {
    const known = byCustomer.get(customer.vorId) ?? draw(customer)
    byCustomer.set(customer.vorId, known)
    return known
  },
  /** Leaves out follow-ups that the sales module's own records contain. */
  withoutNote: (customer: Customer) => follows.ofCustomer(customer).filter(({ note }) => !note),
  find(id: unknown) {
    const vorId = `1${String(id).slice(1, 8)}`
    const customer = customers.find(vorId)
    const list = customer ? follows.ofCustomer(customer) : byCustomer.get(vorId)
    return list?.find(follow => follow.id === String(id))
  },
  /** The app knows calls and chats only. */
  write(customer: Customer, note: FollowUp) {
    if (note.followType > 23) return
    const list = follows.ofCustomer(customer)
    list.push(written(customer, list.length, note))
    list.sort((a, b) => a.time.localeCompare(b.time))
  },
  add(customer: Customer, follow: Pick<Follow, 'userId' | 'method'> & Partial<Follow>) {
    const list = follows.ofCustomer(customer)
    const id = `9${customer.vorId.slice(1)}${list.length}`
    list.push({
      id,
      vorId: customer.vorId,
      type: 0,
      time: stamp(),
      connected: 0,
      duration: 0,
      count: 0,
      ...follow,
    })
  },
}

customers.onMerge((from, into) => {
  const list = [...follows.ofCustomer(into), ...follows.ofCustomer(from)]
  for (const follow of list) follow.vorId = into.vorId
  list.sort((a, b) => a.time.localeCompare(b.time))
  // `find` looks a record up under the customer in its id, so the deleted one keeps its entry.
  for (const { vorId } of [from, into]) byCustomer.set(vorId, list)
})
