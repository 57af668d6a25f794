/*
 * Turns a question about customers into a scripted answer with text, steps and tables or charts.
 * customerScript first narrows the data to what the asker may see, then hands over to aboutOne for
 * a chosen customer or to followUpRisks for risk questions, and otherwise summarises the intent
 * grades itself. followUpRisks and tally are also used by the staff answers and the project
 * reports, so a change to their order or wording shows there too.
 */
import type { Call } from '#backend/server/service'
import type { Customer } from '#backend/world/customers'
import { profileFields } from '#backend/world/profile'
import { day, msOf } from '#backend/world/time'
import type { Fields, Script } from './conversations'

/**
 * Counts from creation when no event is recorded. Flooring makes 6 days and 23 hours count as 6,
 * so such a customer is not yet at risk.
 */
const quietDays = (customer: Customer) =>
  Math.floor((Date.now() - msOf(customer.lastEventTime || customer.createTime)) / day)

/**
 * Drops empty strings and puts the most frequent value first: ['B级', '', 'A级', 'B级'] gives B级 2,
 * then A级 1. The reports read the leading entries as the top ones. The order holds for keys like
 * these, but JavaScript would list integer-like keys first, in numeric order.
 */
export const tally = (values: string[]) => {
  const counts: Record<string, number> = {}
  for (const value of values.filter(Boolean)) counts[value] = (counts[value] ?? 0) + 1
  return Object.fromEntries(Object.entries(counts).sort((one, other) => other[1] - one[1]))
}

/** Promising customers without a deal whom nobody has contacted for a week. */
export function followUpRisks(customers: Customer[]): Script {
  const atRisk = customers
    .filter(
      one => one.valid && !one.dealStatus && ['A', 'B'].includes(one.intentLevel) && quietDays(one) >= 7,
    )
    .sort((one, other) => quietDays(one) - quietDays(other))
  // The text counts everyone at risk, while the table shows the first six, who after the ascending
  // sort have the shortest gaps, as the text says.
  const rows = atRisk
    .slice(0, 6)
    .map(one => [one.name, `${one.intentLevel}级`, `${quietDays(one)}天`, one.profile.focus ?? '-'])
  return {
    reasoning: '先筛出未成交的高意向客户，再看最近一次接触距今多久。',
    steps: [
      {
        title: '查询客户跟进情况',
        tool: '客户查询',
        input: 'A、B 级未成交客户',
        result: `【客户】\n记录数：${atRisk.length}`,
      },
    ],
    text: atRisk.length
      ? `有 **${atRisk.length}** 位高意向客户超过 7 天没有跟进。下面几位中断时间最短、最容易挽回，建议今天围绕他们的关注点先电话回访，再邀约周末复访。`
      : '高意向客户最近 7 天都有跟进，暂未发现风险。',
    items: rows.length ? [{ type: 'table', columns: ['客户', '意向', '未跟进', '关注点'], rows }] : [],
  }
}

function aboutOne({ world }: Call, customer: Customer, question: string): Script {
  const { name, profile, intentLevel } = customer
  const visits = world.visits.ofCustomer(customer.vorId)
  const follows = world.follows.ofCustomer(customer)
  // The estate id prefix switches the wording from homes to a clinic, in the default focus, the
  // offer and the invitation.
  const isClinic = customer.estateId.startsWith('12')
  const focus = profile.focus || (isClinic ? '效果和价格' : '户型和总价')
  // Fields without a value are left out, so facts.length is both the count reported in the steps
  // and the test for showing a table.
  const facts = profileFields(customer.estateId)
    .filter(({ code }) => ['purpose', 'house_type', 'budget', 'focus'].includes(code) && profile[code])
    .map(({ code, name }) => [name, profile[code]])
  const offer = isClinic
    ? `${profile.house_type ?? ''}方案和报价`
    : `${profile.house_type ?? ''}房源和月供测算`
  const advice = /跟进|话术|邀约|建议/.test(question)
    ? `### 跟进建议\n\n1. 先回应对方最关心的${focus}。\n2. 准备两套${offer}，方便比较。\n3. 给出两个具体时间，${isClinic ? '邀约复诊' : '邀约带家人复访'}。`
    : customer.describe
  // Zero quiet days is falsy and reads as "within a day" instead of "0 days ago".
  return {
    reasoning: `先看${name}的画像，再结合到访和跟进记录判断。`,
    steps: [
      { title: '读取客户画像', tool: '客户画像', input: name, result: `已获取 ${facts.length} 项需求` },
      {
        title: '查询到访与跟进',
        tool: '客户旅程',
        input: '全部记录',
        result: `到访 ${visits.length} 次，跟进 ${follows.length} 次`,
      },
    ],
    text: `**${name}**已到访 ${visits.length} 次、跟进 ${follows.length} 次，${intentLevel ? `当前意向 ${intentLevel} 级` : '尚未评定意向'}，最近一次接触在${quietDays(customer) ? ` ${quietDays(customer)} 天前` : '一天之内'}。\n\n${advice}`,
    items: facts.length ? [{ type: 'table', columns: ['需求', '内容'], rows: facts }] : [],
  }
}

export function customerScript(call: Call, question: string, context: Fields): Script {
  const customers = call.world.customers.seenBy(call.user.id, call.session.estateId)
  if (context.customer_id) {
    // The search runs over visible customers, so an unknown id and a forbidden one end in the same
    // failure.
    const customer = customers.find(({ vorId }) => vorId === context.customer_id)
    return customer ? aboutOne(call, customer, question) : { failure: '客户不存在或无权查看' }
  }
  if (/跟进|风险|优先/.test(question)) return followUpRisks(customers)
  // Sorting by name undoes the count order of tally, so A级 precedes B级 even when B级 has more
  // customers. Ungraded customers yield an empty string, which tally drops.
  const levels = Object.entries(tally(customers.map(one => one.intentLevel && `${one.intentLevel}级`)))
    // Best grade first.
    .sort(([one], [other]) => one.localeCompare(other))
  const option = {
    title: { text: '意向等级分布' },
    series: [{ type: 'pie', data: levels.map(([name, value]) => ({ name, value })) }],
  }
  return {
    steps: [
      {
        title: '统计客户意向',
        tool: '客户查询',
        input: '全部客户',
        result: `【客户】\n记录数：${customers.length}`,
      },
    ],
    text: `你名下可查看 **${customers.length}** 位客户，其中 ${customers.filter(one => one.dealStatus > 0).length} 位已成交，${customers.filter(one => one.visitCount > 1).length} 位来过两次以上。`,
    items: levels.length ? [{ type: 'echarts', option }] : [],
  }
}
