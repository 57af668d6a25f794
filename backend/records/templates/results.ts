/** What the model makes of a prompt on one record. */
import { classifyValidationScene, type TemplateDetail } from '../../../src/api/template-records'
import { world } from '../../world'
import type { Template } from '../../world/templates'

/**
 * The `g` flag makes `match` return every hit, which `partFor` counts. The order of the topics
 * settles ties.
 */
const topics: [Template['part'], RegExp][] = [
  ['price', /价格|付款|首付|贷款|优惠/g],
  ['needs', /需求|异议|顾虑|抗性|阻力/g],
  ['plan', /计划|待办|下一步|邀约/g],
  ['review', /点评|说辞|话术|改进|评价/g],
]

/** The part of a talk's written summaries that a prompt asks about most. */
export function partFor(prompt = ''): Template['part'] {
  const counted = topics.map(([part, words]) => ({ part, count: prompt.match(words)?.length ?? 0 }))
  // The sort is stable, so on equal counts the earlier topic wins. A prompt with 价格, 首付 and 计划
  // counts 2 for price and 1 for plan, giving price; one without any topic word falls back to
  // `reception`.
  const [most] = counted.sort((a, b) => b.count - a.count)
  return most.count ? most.part : 'reception'
}

function intentResult(vorId: string, { templateConfig }: TemplateDetail) {
  const customer = world.customers.find(vorId)
  if (!customer) return ''
  // A template without configured levels gives an empty list, which below means that any level is
  // accepted.
  const levels = templateConfig?.intentLevelConfigs?.map(({ level }) => level) ?? []
  // The AI's level goes first, then the customer's own, then C. If the template does not offer
  // that level, the last configured one is taken: an A customer under a template with B and C
  // comes out as C.
  const own = customer.aiIntentLevel || customer.intentLevel || 'C'
  const visits = world.visits.ofCustomer(vorId).length
  const follows = world.follows.ofCustomer(customer).length
  return JSON.stringify({
    intentLevel: !levels.length || levels.includes(own) ? own : levels.at(-1),
    reason: `到访 ${visits} 次，跟进 ${follows} 次。${customer.describe ?? ''}`,
  })
}

function staffResult(userId: string, estateId: string) {
  const person = world.people.find(userId)
  // Starts from what this person may see in the estate and keeps only the customers they are the
  // consultant of.
  const customers = world.customers.seenBy(userId, estateId).filter(one => one.consultantId === userId)
  if (!person || !customers.length) return ''
  const count = (test: (customer: (typeof customers)[number]) => boolean) => customers.filter(test).length
  return [
    `## ${person.name}的客户情况`,
    `- 名下客户 **${customers.length}** 组，其中 A 级 ${count(one => one.intentLevel === 'A')} 组`,
    `- 复访 ${count(one => world.visits.ofCustomer(one.vorId).length > 1)} 组，进入成交阶段 ${count(one => one.dealStatus > 0)} 组`,
    '## 辅导重点',
    `- ${count(one => !one.dealStatus && !world.follows.ofCustomer(one).length)} 组未成交客户到访后还没有跟进，建议本周逐一回访`,
  ].join('\n')
}

/** Empty when the record holds nothing to analyse. */
export function resultOf(draft: TemplateDetail, { bizId, vorId, estateId }: Record<string, string>) {
  const sceneCode = draft.sceneCode ?? ''
  const kind = classifyValidationScene(sceneCode)
  // This scene must be caught before the general branches, because it answers with JSON for a
  // level instead of written text.
  if (sceneCode === 'customer-intent') return intentResult(vorId, draft)
  if (kind === 'staff') return staffResult(bizId, estateId)
  const part = partFor(draft.llm)
  const textOf = (id: string) => world.summaries.partText(id, part)
  // Customer scenes read the text by `vorId`, the others by `bizId`. A follow-up whose own text is
  // empty falls back to the customer's.
  return kind === 'customer' ? textOf(vorId) : textOf(bizId) || (kind === 'follow' ? textOf(vorId) : '')
}

export function polished(prompt: string) {
  // Takes the text between the goal heading and the next heading, so polishing a polished prompt
  // keeps its goal instead of nesting the whole frame in it. A prompt without that shape becomes
  // the goal as a whole.
  const goal = /【目标】\n([\s\S]*?)\n\n【/.exec(prompt)?.[1] ?? prompt.trim()
  return [
    '【背景】\n你是一位熟悉住宅案场的销售教练，手上有本次沟通的完整记录。',
    `【目标】\n${goal}`,
    '【风格与语气】\n专业、简洁，只依据记录中的事实，没有提到的内容写“未提及”。',
    '【受众】\n置业顾问和销售经理。',
    '【输出】\n先用一句话给出结论，再分点说明，每点不超过 40 字。',
  ].join('\n\n')
}
