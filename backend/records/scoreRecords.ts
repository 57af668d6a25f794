/** Service scores, measured from the recordings of a customer's visits. */
import type { ScoreItem } from '@/api/visitScoreApi'
import { keep } from '../server/kept'
import { world } from '../world'
import type { Customer } from '../world/customers'
import { analysisModels } from '../world/models'
import type { Visit } from '../world/visits'
import { sum } from './board/figures'
import { speechTag } from './speechHitRecords'

const round = (value: number) => Math.round(value * 100) / 100

export const recordingsOf = (visits: Visit[]) => visits.flatMap(visit => world.recordings.ofVisit(visit.id))

/** Every speech item of a model category (1 talk, 2 needs, 3 risks, 4 labels), hit or not. */
export function tagsOf(visits: Visit[], category: number) {
  // Talk and needs items come from the models of the given visits, so no visits means no items;
  // risks and labels come from all models, whatever the visits.
  const models = category <= 2 ? visits.flatMap(visit => analysisModels.ofVisit(visit)) : analysisModels.all
  // An item that several models share is kept once, or it would weigh double in the hit rates.
  const items = new Set(
    models.filter(model => model.modelCategory === category).flatMap(world.speechItems.ofModel),
  )
  return [...items].map(item => {
    const tag = speechTag(item, recordingsOf(visits))
    return { ...tag, audioIds: tag.matches.map(({ fileId }) => fileId.audioId) }
  })
}

/**
 * The cues carry no `g` flag on purpose of use with `test`: a global pattern remembers its last
 * position and would skip matching lines.
 */
export const habits = [
  { code: 'ASK', name: '主动提问', cue: /[？?]/, rule: '通过提问了解客户的家庭、预算和真实需求。' },
  {
    code: 'EMPATHY',
    name: '倾听共情',
    cue: /理解|明白|放心|确实|没关系/,
    rule: '回应客户的顾虑，先认同再解释。',
  },
  { code: 'FACTS', name: '专业表达', cue: /\d|分钟|平米|万/, rule: '用具体的数字和事实说明产品价值。' },
  {
    code: 'NEXT',
    name: '推进邀约',
    cue: /下次|周末|微信|带您|发给您|约/,
    rule: '提出明确的下一步，并约定时间。',
  },
]
/**
 * Four habits at 5 marks make 20, and the `full` marks in `measure` make 80, so a faultless
 * service comes to 100. Changing either side, or the number of habits, breaks that sum.
 */
const habitMarks = 5

/**
 * Only the salesperson's lines count as evidence. The cut to five, in recording order, does not
 * affect the score, since a habit's gap is already closed at four.
 */
function evidencesOf(visits: Visit[], cue: RegExp) {
  return recordingsOf(visits)
    .flatMap(recording =>
      world.recordings
        .lines(recording)
        .filter(({ role, text }) => role === 'sale' && cue.test(text))
        .map(({ beginTime, endTime, text }) => ({
          audioId: recording.id,
          audioFileId: recording.fileId,
          beginTime: Math.round(beginTime),
          endTime: Math.round(endTime),
          originalText: text,
        })),
    )
    .slice(0, 5)
}

/**
 * Turns visits into gaps from 0 (goal reached) to 1 (nothing shown). `scoreOf` and the analysis
 * callback multiply each gap by its `full` marks to get the marks lost.
 */
function measure(visits: Visit[]) {
  const recordings = recordingsOf(visits)
  const lines = recordings.flatMap(recording => world.recordings.lines(recording))
  const hitCount = (category: number) => tagsOf(visits, category).filter(tag => tag.count).length
  // The `|| 1` keeps a category without items at 0 instead of NaN. With 3 of 8 items hit the rate
  // is 37.5, rounded to 38.
  const rate = (category: number) =>
    Math.round((100 * hitCount(category)) / (tagsOf(visits, category).length || 1))
  const letters = (some: typeof lines) => sum(some.map(({ text }) => text.length))
  // Durations are in milliseconds, and the mean is per recording, not per visit: recordings of 6
  // and 9 minutes give 7.5, rounded to 8.
  const minutes = Math.round(
    sum(recordings.map(({ duration }) => duration)) / 60_000 / (recordings.length || 1),
  )
  // The customer's share of the talk, measured in characters of transcript rather than in speaking
  // time.
  const talkShare = Math.round(
    (100 * letters(lines.filter(({ role }) => role === 'customer'))) / (letters(lines) || 1),
  )
  // Passing a goal earns nothing extra, as the gap stops at 0. Seven minutes against a goal of 10
  // leave a gap of 0.3, which costs 4.5 of the 15 marks. The order matters too: `scoreOf` numbers
  // `scoringType` by position.
  const types = [
    { title: '销讲', full: 25, value: rate(1), goal: 100 },
    { title: '挖需', full: 20, value: rate(2), goal: 100 },
    { title: '接访时长', full: 15, value: minutes, goal: 10 },
    { title: '互动', full: 10, value: talkShare, goal: 40 },
    { title: '标签数量', full: 10, value: hitCount(4), goal: 4 },
  ].map(type => ({ ...type, gap: Math.max(0, 1 - type.value / type.goal) }))
  const judged = habits.map(habit => {
    const evidences = evidencesOf(visits, habit.cue)
    // One piece of evidence leaves a gap of 0.75, and four or more leave none.
    return { ...habit, evidences, full: habitMarks, gap: Math.max(0, 1 - evidences.length / 4) }
  })
  return { types, judged }
}

/** The AI's score of a customer, kept because a calibration overwrites the customer's own. */
const aiScores = keep('ai service scores', () => new Map<string, number>())

world.virtualVisits.onAnalysed(customer => {
  // A score that is already there stays, so a later analysis does not replace it.
  if (customer.serviceScore) return
  const { types, judged } = measure(world.visits.ofCustomer(customer.vorId))
  const lost = sum([...types, ...judged].map(({ full, gap }) => full * gap))
  customer.serviceScore = Math.round(100 - lost)
  aiScores.set(customer.vorId, customer.serviceScore)
})

/** Shortfalls are weighted so that all visits together come to the score that the customer's card shows. */
export function scoreOf(customer: Customer, visits: Visit[]) {
  // A customer whose score did not come from the callback above is captured at the first read.
  // From then on, changes to `customer.serviceScore` no longer reach the AI's score.
  if (!aiScores.has(customer.vorId)) aiScores.set(customer.vorId, customer.serviceScore)
  const overall = aiScores.get(customer.vorId)!
  // An `aiScore` of -1 stands for "no score", either because the customer has none or because
  // these visits have no recordings.
  if (!overall || !recordingsOf(visits).length)
    return { aiScore: -1, items: [], dimensions: [], communication: 0 }
  const all = measure(world.visits.ofCustomer(customer.vorId))
  // Scales the marks lost over all visits to what the overall score is short of 100. With an
  // overall score of 80 and 40 marks lost, strictness is 0.5, so a gap of 0.6 still earns 0.7 of
  // its marks. The `|| 1` avoids dividing by zero when nothing was lost.
  const strictness =
    (100 - overall) / (sum([...all.types, ...all.judged].map(({ full, gap }) => full * gap)) || 1)
  // A strictness above 1 could push the share below zero, so it is held at 0.
  const earned = (gap: number) => Math.max(0, 1 - strictness * gap)

  const { types, judged } = measure(visits)
  const dimensions = judged.map(({ code, name, rule, evidences, gap }, at) => {
    // The level is a percentage, and the weighted score is taken from its rounded value: a gap of
    // 0.5 at strictness 0.5 gives 75, hence 3.75 of 5 marks. The level name goes by the raw gap
    // instead: none for full, below 1 for partial, 1 for no evidence.
    const levelScore = Math.round(100 * earned(gap))
    return {
      dimensionId: String(470001 + at),
      dimensionCode: code,
      dimensionName: name,
      status: 'READY',
      weight: 100 / habits.length,
      levelScore,
      levelName: gap === 0 ? '充分达成' : gap < 1 ? '基本达成' : '未达成',
      weightedScore: round((habitMarks * levelScore) / 100),
      maxScore: habitMarks,
      judgementDescription: rule,
      judgementReason: evidences.length
        ? `接待中有${evidences.length}处体现了${name}。`
        : `接待中没有发现体现${name}的表达。`,
      evidences,
      evidenceCount: evidences.length,
    }
  })
  const communication = round(sum(dimensions.map(({ weightedScore }) => weightedScore)))
  // Scores keep one decimal: 25 marks at a share of 0.7 give 17.5. The trend looks at the raw gap,
  // so strictness does not change it.
  const items = types.map(({ title, full, value, gap }, at): ScoreItem & { score: number } => ({
    scoringType: at + 1,
    title,
    score: Math.round(10 * full * earned(gap)) / 10,
    totalScore: full,
    implementationData: value,
    rate: full,
    trend: gap > 0.4 ? -1 : 1,
  }))
  const aiScore = Math.round(sum(items.map(({ score }) => score)) + communication)
  // The four habits appear among the items as one sixth entry, whose 20 marks are theirs together.
  const spoken = { scoringType: 6, title: '沟通表现', score: communication, totalScore: 20, rate: 20 }
  return { aiScore, items: [...items, spoken], dimensions, communication }
}
