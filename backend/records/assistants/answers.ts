/*
 * Writes the markdown reply to a chat question by matching its words against a table of patterns
 * and running the function found there. Most of these functions start from customersOf, which
 * limits the data to the asker's customers, or to one of them when bizId is set; knowledge reads
 * the estate's files instead. They pass their text through answer, and embed cards and charts as
 * fenced JSON blocks.
 */
import type { ChatOptionValue } from '../../../src/api/aiAgentApi'
import { world } from '#backend/world'
import type { Customer } from '#backend/world/customers'
import { leafName } from '#backend/world/profile'
import { dayAt } from '#backend/world/time'
import type { Visit } from '#backend/world/visits'

export interface Asked {
  question: string
  userId: string
  estateId: string
  bizId?: string
  options?: ChatOptionValue[]
}

const fence = (word: string, json: unknown) => `\`\`\`${word}\n${JSON.stringify(json)}\n\`\`\``
const links = (json: unknown) => fence('hlv-inner-chain', json)
/**
 * Puts the thoughts first as quoted lines. Empty parts are filtered out, so callers may pass ''
 * without leaving a gap between paragraphs.
 */
const answer = (thoughts: string[], ...parts: string[]) =>
  [thoughts.map(thought => `> ${thought}`).join('\n'), ...parts].filter(Boolean).join('\n\n')

/**
 * bizId filters what the user can already see, so a customer outside that set gives an empty list.
 */
function customersOf({ userId, estateId, bizId }: Asked) {
  const seen = world.customers.seenBy(userId, estateId)
  return bizId ? seen.filter(({ vorId }) => vorId === bizId) : seen
}

/**
 * Newest visit first. The filter also creates a new array, so sorting does not disturb the one
 * from customersOf.
 */
const latestVisitors = (asked: Asked) =>
  customersOf(asked)
    .filter(customer => customer.lastVisitTime)
    .sort((one, other) => other.lastVisitTime.localeCompare(one.lastVisitTime))

/**
 * Looks at the last entry of each customer's visits, which relies on that list being oldest first.
 * If that visit is not wanted, the customer is skipped and earlier visits are not tried. Stops at
 * three results.
 */
export function latestVisits(asked: Asked, isWanted: (visit: Visit) => boolean = () => true) {
  const found: { customer: Customer; visit: Visit }[] = []
  for (const customer of latestVisitors(asked)) {
    const visit = world.visits.ofCustomer(customer.vorId).at(-1)
    if (visit && isWanted(visit)) found.push({ customer, visit })
    if (found.length === 3) break
  }
  return found
}

const concern = ({ name, profile }: Customer) =>
  `- **${name}**：关注${profile.focus || '点尚未了解'}${profile.resistance ? `；抗性是${profile.resistance}` : ''}`

function priorities(asked: Asked) {
  // A chosen customer stays in whatever the grade or deal status; otherwise just A and B customers
  // without a deal remain.
  const found = latestVisitors(asked).filter(
    ({ intentLevel, dealStatus }) => asked.bizId || (['A', 'B'].includes(intentLevel) && !dealStatus),
  )
  // The middle four digits of the phone number are masked: 10011112222 becomes 100****2222.
  const data = found.slice(0, 8).map(({ vorId, name, phone, avatar }) => ({
    id: vorId,
    name,
    phone: phone.replace(/^(\d{3})\d{4}/, '$1****'),
    avatar: avatar.id,
  }))
  return answer(
    ['先筛出意向高、还没有成交的客户。', '再按最近来访时间排序，结合关注点给出建议。'],
    `共有 **${found.length}** 位客户值得优先跟进，最近来访的排在前面：`,
    links({ data }),
    found.slice(0, 3).map(concern).join('\n'),
    '建议今天先电话联系，围绕各自的关注点邀约复访。',
  )
}

function distribution(asked: Asked) {
  const all = customersOf(asked)
  // The fixed list keeps the grades in order and shows empty ones as 0. Ungraded customers count
  // in the total but in no group, so the groups may add up to less.
  const groups = ['A', 'B', 'C', 'D', 'E'].map(level => ({
    level,
    members: all.filter(one => one.intentLevel === level),
  }))
  const counts = Object.fromEntries(groups.map(({ level, members }) => [`${level}级`, members.length]))
  const rows = groups.map(({ level, members }) => ({
    意向: `${level}级`,
    人数: members.length,
    已成交: members.filter(one => one.dealStatus).length,
    代表客户: members.slice(0, 2).map(one => one.name),
  }))
  return answer(
    ['按意向等级统计客户人数，再看各级的成交情况。'],
    `你名下共有 **${all.length}** 位客户，已评级客户的分布如下：`,
    fence('echarts', {
      xAxis: { type: 'category', data: Object.keys(counts) },
      yAxis: { type: 'value' },
      series: [{ name: '客户数', type: 'bar', data: Object.values(counts) }],
    }),
    '各等级的占比和成交情况：',
    links([
      { type: 'bi', subType: 'pie', data: [counts] },
      { type: 'table', data: rows },
    ]),
    'A、B 两级最接近成交，建议每周至少联系一次。',
  )
}

/** Branches of a tree may end in the same name, such as "其他". */
function sources(asked: Asked) {
  const all = customersOf(asked)
  const ways = [...new Set(all.flatMap(({ profile }) => profile.know_way || []))]
  // One object for each full path keeps branches with the same leaf name apart; merged into a
  // single object, the later count would replace the earlier.
  const data = ways.map(way => ({
    [leafName(way)]: all.filter(({ profile }) => profile.know_way === way).length,
  }))
  return answer(
    ['按认知途径统计客户人数。'],
    '客户的认知途径：',
    links([{ type: 'bi', subType: 'pie', data }]),
    '线上来的客户到访率更高，建议当天联系。',
  )
}

function trend(asked: Asked) {
  const visits = customersOf(asked).flatMap(({ vorId }) => world.visits.ofCustomer(vorId))
  // Seven calendar days, oldest first and including today, cut to the date part so that they can
  // be matched as prefixes of startTime.
  const days = [-6, -5, -4, -3, -2, -1, 0].map(offset => dayAt(offset, '00:00').slice(0, 10))
  const data = days.map(day => ({
    [day.slice(5)]: visits.filter(({ startTime }) => startTime.startsWith(day)).length,
  }))
  return answer(['统计近 7 天每天的来访组数。'], '近 7 天的来访组数：', links({ type: 'line', data }))
}

function receptions(asked: Asked) {
  // At most three visits come back, but a visit with several recordings adds several files to the
  // list.
  const visits = latestVisits(asked, visit => visit.recordingIds.length > 0)
  const recordings = visits.flatMap(({ customer, visit }) =>
    world.recordings.ofVisit(visit.id).map(({ id }) => ({
      audioId: id,
      fileName: `${customer.name} ${visit.startTime.slice(5, 16)} 的接待`,
    })),
  )
  return answer(
    ['查找最近的来访和对应的录音。'],
    '最近的接待录音：',
    links({ data: recordings }),
    '对应的来访记录：',
    links({ data: visits.map(({ customer, visit }) => ({ visitId: visit.id, cusName: customer.name })) }),
  )
}

function knowledge({ question, estateId }: Asked) {
  // The pattern for file names can differ from the words asked: a question with 钱 searches for 价格
  // or 付款. The first match wins, so 户型 with 价格 finds layout files, and words such as 地铁 fall
  // through to schools and amenities.
  const topic = /户型|样板|航拍/.test(question)
    ? /户型|样板|航拍/
    : /付款|价|钱|政策/.test(question)
      ? /价格|付款/
      : /学区|配套/
  const files = world.library
    .ofEstate(estateId)
    .filter(
      file =>
        file.type !== 'dir' && file.state === 'NORMAL' && file.risk === 'NORMAL' && topic.test(file.name),
    )
  if (!files.length) return '知识库里没有相关文档，可以请管理员在 PC 后台上传。'
  // Documents give an empty string here, which answer drops; they still appear in the summary and
  // the references.
  const media = files.map(({ id, name, type }) =>
    type === 'picture'
      ? `![${name}](resource_file://${id}.jpg)`
      : type === 'video'
        ? `[${name}](resource_file://${id}.mp4)`
        : '',
  )
  return answer(
    ['在项目知识库里检索相关资料。', `找到 ${files.length} 份，整理成可以直接讲给客户的要点。`],
    '### 资料要点',
    files
      .map(
        ({ name, content }, index) =>
          `${index + 1}. **${name.replace(/\.\w+$/, '')}**：${content || '详见原文件'}`,
      )
      .join('\n'),
    ...media,
    links({ type: 'ref', data: files.map(({ name }) => ({ type: 'doc', title: name })) }),
  )
}

function wording({ estateId, options }: Asked) {
  // Several values are joined with 、. A missing option gives undefined and an empty selection
  // gives '', and both fall back to the default text.
  const chosen = (name: string) => options?.find(({ option }) => option === name)?.values.join('、')
  return answer(
    [`用${chosen('tone') || '亲切'}的语气，先说变化，再给一个明确的时间。`],
    `${world.estateOf(estateId)?.showName}的样板间本周末开放啦。上次聊到的${chosen('points') || '采光和户型'}，这次都能实地看到。`,
    '周六上午十点或下午三点，哪个时间方便？我提前为您留好车位。',
  )
}

/**
 * Order matters, as the first match wins: 写一条样板间开放的朋友圈文案 contains 样板 but must reach wording, and
 * 来访趋势 must meet 趋势 before 来访. A question that matches nothing gets priorities.
 */
const scripts: [RegExp, (asked: Asked) => string][] = [
  [/话术|文案/, wording],
  [/来源|途径/, sources],
  [/分布|占比|统计/, distribution],
  [/趋势/, trend],
  [/录音|来访|接待/, receptions],
  [/户型|样板|航拍|付款|价|钱|政策|学区|配套|周边|地铁/, knowledge],
]

/** The markdown that the assistant writes for a question, from the asker's own customers and files. */
export const answerTo = (asked: Asked) =>
  (scripts.find(([words]) => words.test(asked.question))?.[1] ?? priorities)(asked)
