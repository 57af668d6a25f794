import { type Customer, customers } from '../customers'
import { makeName, makePhone } from '../names'
import type { FollowUp } from '../follows'
import { people } from '../people'
import { chance } from '../random'
import { day, hour, later, msOf, stamp } from '../time'
import { type Agent, agents } from './agents'
import { opportunities } from './opportunities'
import { makeId, perEstate } from './perEstate'

/** An agent's recommendation of a customer. It protects the agent's commission for a while. */
export interface Report {
  id: string
  estateId: string
  agentId: string
  /** The channel staff member (`world.people`) who follows it up; empty when there is none. */
  followerId: string
  name: string
  /** The whole number; with `hidden` the agent gave only its ends. */
  phone: string
  hidden: boolean
  gender: 0 | 1 | 2
  time: string
  /** Set once the person is on file. */
  customer?: Customer
  /** The desk's judgement. */
  verdict: 'open' | 'valid' | 'invalid'
  judgedTime?: string
  reason: string
  followUps: FollowUp[]
}

export const reportStatusNames =
  '待补全 待确客 有效 已到访 已认筹 已认购 已签约 已结佣 到访逾期 成交逾期 无效'.split(' ')

const daysSince = (time: string) => (Date.now() - msOf(time)) / day

/** A position in `reportStatusNames`, derived from what the customer has done since. */
function statusOf({ customer, verdict, hidden, time }: Report) {
  if (verdict === 'invalid') return 10
  if (customer?.dealStatus === 3 && daysSince(customer.signTime) > 45) return 7
  if (customer?.dealStatus) return 3 + customer.dealStatus
  if (customer?.visitCount) return daysSince(customer.lastVisitTime) > 90 ? 9 : 3
  if (daysSince(time) > 30) return 8
  return hidden ? 0 : verdict === 'open' ? 1 : 2
}

type Sketch = Partial<Report> & Pick<Report, 'name' | 'phone'>

function append(list: Report[], agent: Agent, sketch: Sketch): Report {
  const recruiter = people.find(agent.recruiterId)
  const report: Report = {
    id: makeId(44, agent.estateId, list.length + 1),
    estateId: agent.estateId,
    agentId: agent.id,
    followerId: agent.userId || (recruiter?.roles[agent.estateId] === 'market' ? recruiter.id : ''),
    hidden: false,
    gender: 0,
    time: stamp(),
    verdict: 'open',
    reason: '',
    followUps: [],
    ...sketch,
  }
  list.push(report)
  return report
}

const ofEstate = perEstate(estateId => {
  const luck = chance(Number(estateId) + 44)
  const all = agents.ofEstate(estateId)
  const list: Report[] = []
  const known = customers.usual(estateId).map(opportunities.of)
  for (const { customer, channelId, hiddenPhone: hidden } of known) {
    const time = later(customer.createTime, -luck.between(2, 50) * hour)
    const agent = luck.pick(all.filter(one => one.channelId === channelId && one.bindTime < time))
    const { name, phone, gender } = customer
    if (agent) append(list, agent, { name, phone, gender, time, customer, hidden, verdict: 'valid' })
  }
  // People who were reported but have not come. The first ones are fresh, for the desk to scan.
  const absent = Math.max(12, Math.round(list.length * 0.6))
  for (let at = 0; at < absent; at++) {
    const daysAgo = at < 8 ? at : Math.floor(luck.next() ** 2 * 360)
    // Spread over the working day.
    const hoursAgo = at < 8 ? 2 : 2 + ((at * 37) % 480) / 60
    const time = stamp(Date.now() - daysAgo * day - hoursAgo * hour)
    const possible = all.filter(one => one.bindTime < time)
    const invalid = at === 5 || (at >= 8 && luck.is(0.12))
    append(list, at < 6 ? possible[0] : luck.pick(possible), {
      ...makeName(luck),
      phone: makePhone(luck),
      time,
      hidden: at % 7 === 2,
      verdict: invalid ? 'invalid' : at % 2 ? 'valid' : 'open',
      reason: invalid ? '客户已被其他经纪人报备' : '',
    })
  }
  // One hidden number has the same ends as a customer on file, so that the desk has to tell them apart.
  const lookalike = known.findLast(
    one =>
      one.channelId === '6101' &&
      !one.hiddenPhone &&
      one.customer.areaCode === '0086' &&
      one.customer.visitCount,
  )
  if (lookalike)
    list[list.length - absent + 2].phone = lookalike.customer.phone.replace(/^(\d{3})\d{4}/, '$10000')
  for (const report of list)
    if (report.followerId && daysSince(report.time) > 1 && luck.is(0.5))
      report.followUps.push({
        userId: report.followerId,
        followType: 22,
        time: later(report.time, 20 * hour),
        content: luck.pick(['已电话邀约，客户周末有空到访。', '发送了项目资料，客户想先了解价格。']),
        images: [],
      })
  // A customer on file, whom an agent reports all the same.
  const onFile = estateId === '1102' && customers.find('10290002')
  if (onFile) {
    const { name, phone, gender } = onFile
    append(list, all[0], { name, phone, gender, time: stamp(Date.now() - 5 * hour), verdict: 'valid' })
  }
  return list
})

export const reports = {
  ofEstate,
  statusOf,
  find: (estateId: string, id: unknown) => ofEstate(estateId).find(one => one.id === String(id)),
  /** The report that brought the customer, unless the desk refused it. */
  ofCustomer: (customer: Customer) =>
    ofEstate(customer.estateId).findLast(one => one.customer === customer && one.verdict !== 'invalid'),
  add: (agent: Agent, sketch: Sketch) => append(ofEstate(agent.estateId), agent, sketch),
}
