import type { Customer } from './customers'
import { chance } from './random'
import { day, hour, minute, msOf, stamp } from './time'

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
}

const byCustomer = new Map<string, Follow[]>()

/** After the last visit, for about every second customer. */
function draw({ vorId, consultantId, createTime, lastVisitTime }: Customer): Follow[] {
  const luck = chance(Number(vorId) + 7)
  const list: Follow[] = []
  let time = msOf(lastVisitTime || createTime)
  for (let left = luck.between(-2, 3); left > 0; left--) {
    time += luck.between(2, 9) * day + luck.between(-2, 6) * hour
    if (time > Date.now() - hour) break
    const method = luck.between(0, 3) as Follow['method']
    const isCall = method === 0 || method === 3
    const connected = isCall && luck.is(0.8) ? 1 : 0
    list.push({
      id: `9${vorId.slice(1)}${list.length}`,
      vorId,
      userId: consultantId,
      method,
      type: luck.is(0.25) ? 1 : 0,
      time: stamp(time),
      connected,
      duration: connected && luck.is(0.9) ? luck.between(20, 600) * (minute / 60) : 0,
      count: isCall ? 0 : luck.between(1, 14),
    })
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
  find: (id: unknown) =>
    byCustomer.get(`1${String(id).slice(1, 8)}`)?.find(follow => follow.id === String(id)),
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
