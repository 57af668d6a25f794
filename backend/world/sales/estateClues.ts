/*
 * Keeps one list of online enquiries per project, built on first use, so assign and convert change
 * the same records that later calls return. Invented enquiries come first, then one for each
 * customer whose opportunity has the online channel, already linked to that customer. convert goes
 * the other way and creates a customer from an enquiry. The record stays in the list after that,
 * and open filters it out by its customer link.
 */
import { type Customer, customers } from '../customers'
import { makeName, makePhone } from '../names'
import { people } from '../people'
import { chance } from '../random'
import { day, hour, minute, msOf, stamp } from '../time'
import { channelIds, knowWays, leavesOf, usualKnowWays } from './catalogue'
import { opportunities } from './opportunities'
import { makeId, perEstate } from './perEstate'

/** Somebody who looked at the project online. Not related to the app's own `world/clues`. */
export interface EstateClue {
  id: string
  estateId: string
  nickName: string
  /** Empty when the person left no number. */
  phone: string
  channelId: string
  knowWayId: string
  addTime: string
  latestVisitTime: string
  /** Empty while the clue waits for a manager. */
  consultantId: string
  assignTime: string
  remark: string
  followContent: string
  tagIds: string[]
  fields: Record<string, unknown>
  /** Set once it has become a customer; lists no longer show it, statistics still count it. */
  customer?: Customer
}

const nickNames = '晴天 阿布 小鹿妈妈 山与海 老周 一颗橙子 Momo 向北 慢慢来 西湖边的猫'.split(' ')
const onlineWays = leavesOf([knowWays[1]]).filter(way => usualKnowWays.includes(way))

const ofEstate = perEstate(estateId => {
  const luck = chance(Number(estateId) + 46)
  const consultants = people.settled(estateId)
  const list: EstateClue[] = []
  const add = (added: number, sketch: Partial<EstateClue>) => {
    // The cap is at least an hour ago and moves back two minutes per list position, up to 58, so
    // that capped visits do not share one time.
    const seen = Math.min(
      Date.now() - hour - (list.length % 30) * 2 * minute,
      added + luck.between(0, 12) * day,
    )
    // The sketch is spread last, so a real customer's name and phone replace the random ones.
    // assignTime has to read the sketch, because the default consultantId is empty.
    list.push({
      id: makeId(46, estateId, list.length + 1),
      estateId,
      nickName: luck.is(0.5) ? luck.pick(nickNames) : makeName(luck).name,
      phone: luck.is(0.7) ? makePhone(luck) : '',
      channelId: channelIds.online,
      knowWayId: luck.pick(onlineWays).id,
      addTime: stamp(added),
      latestVisitTime: stamp(Math.max(added, seen)),
      consultantId: '',
      assignTime: sketch.consultantId ? stamp(added + hour) : '',
      remark: luck.is(0.25) ? '在线咨询过三房的价格' : '',
      followContent: '',
      tagIds: [],
      fields: {},
      ...sketch,
    })
  }
  for (let left = estateId === '1102' ? 1500 : 90; left > 0; left--) {
    const consultant = luck.is(0.25) ? undefined : luck.is(0.4) ? consultants[0] : luck.pick(consultants)
    // Squaring the draw crowds enquiries towards today: 0.5 gives 90 days ago, not 180.
    const added = Date.now() - Math.floor(luck.next() ** 2 * 360) * day - luck.between(2, 9) * hour
    add(added, { consultantId: consultant?.id ?? '' })
  }
  for (const { customer, channelId } of opportunities.ofEstate(estateId)) {
    const { name: nickName, phone, consultantId, createTime } = customer
    if (channelId === channelIds.online)
      add(msOf(createTime) - luck.between(1, 6) * day, { nickName, phone, consultantId, customer })
  }
  return list
})

export const estateClues = {
  ofEstate,
  open: (estateId: string) => ofEstate(estateId).filter(one => !one.customer),
  find: (estateId: string, id: unknown) => ofEstate(estateId).find(one => one.id === String(id)),
  assign: (clue: EstateClue, userId: string) =>
    void Object.assign(clue, { consultantId: userId, assignTime: stamp() }),
  convert(clue: EstateClue): Customer {
    const { estateId, nickName: name, phone, consultantId, channelId, knowWayId } = clue
    clue.customer = customers.add(estateId, { name, phone, consultantId })
    // opportunities.of keeps one record per customer, so these values stay on the one that later
    // calls get.
    Object.assign(opportunities.of(clue.customer), { channelId, knowWayId })
    return clue.customer
  },
}
