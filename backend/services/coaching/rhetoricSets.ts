/*
 * Builds the content, update log and sample study records of the talk sets. `nodesOf` flattens a
 * set into a list of headings and passages, drawing lines from the sales talks by topic and adding
 * the set's recorded examples. `kindOf` classifies a set by name, and that decides the tag of its
 * passages and whether it gets sample studies. `studies` is one shared list: the readers' progress
 * is written to it and the figures are calculated from it.
 */
import type { RhetoricContext } from '@/qvapp-aicard/marketing/api/rhetoric'
import { keep } from '#backend/server/kept'
import { people } from '#backend/world/people'
import { chance } from '#backend/world/random'
import { rhetorics } from '#backend/world/rhetorics'
import { linesAbout, type SalesLine, salesLines } from '#backend/world/salesLines'
import { dayAt } from '#backend/world/time'

export type TalkSet = (typeof rhetorics)[number]
/** `tag` is the kind of content: 1 standard talk, 2 recorded example, 3 written by AI. */
export type TalkNode = RhetoricContext & { tag?: string }

const topics: Record<string, string[]> = {
  地铁与通勤: ['地铁'],
  周边配套: ['公园', '商业', '医院'],
  三房户型: ['三房', '户型'],
  采光与朝向: ['朝南', '阳光'],
  送客: ['资料', '微信'],
  与竞品比价: ['对比', '楼盘', '单价'],
  优惠口径: ['优惠'],
  首付与月供: ['首付', '月供'],
  开场: ['您好'],
  均价与户型: ['均价', '平方'],
  约定时间: ['周六', '周末'],
}
const kinds: Record<string, { infoType: number; infoAiType?: number; ifAnalysis?: number }> = {
  老带新邀约说辞: { infoType: 2 },
  线上咨询应答说辞: { infoType: 3, infoAiType: 1 },
  接待实录汇编: { infoType: 0 },
  竞品应对说辞: { infoType: 1, infoAiType: 1, ifAnalysis: 1 },
}
/**
 * Defaults come first so that an entry in `kinds` can replace them; a set not named there gets
 * `infoType` 1 and both flags at 0.
 */
export const kindOf = (set: TalkSet) => ({
  infoAiType: 0,
  ifAnalysis: 0,
  ...(kinds[set.rhetoricInfoName] ?? { infoType: 1 }),
})

/**
 * The nodes are rebuilt on each call, but their ids depend only on the parent id and position.
 * Votes, comments and progress store these ids, so changing the scheme or the order would detach
 * them.
 */
export function nodesOf(set: TalkSet, origin = ''): TalkNode[] {
  // Passages at positions 1, 4, 7 and so on get no audio file, so both cases occur.
  const passages = (parent: string, lines: SalesLine[]) =>
    lines.map((line, at) => ({
      id: `${parent}p${at}`,
      rhetoricParentId: parent,
      rhetoricLevel: 30,
      rhetoricContext: line.text,
      contextMp3File: at % 3 === 1 ? '' : origin + line.audioPath,
      tag: kindOf(set).infoAiType ? '3' : '1',
    }))

  // The long set: 20 weeks of 24 passages each.
  if (set.rhetoricInfoName === '接待实录汇编')
    return Array.from({ length: 20 }, (_, week) => {
      const id = `${set.id}w${week}`
      const lines = Array.from({ length: 24 }, (_, at) => salesLines[(week * 7 + at) % salesLines.length])
      return [{ id, rhetoricLevel: 1, rhetoricContext: `第${week + 1}周` }, ...passages(id, lines)]
    }).flat()

  // Up to four lines on the topic come first, then the examples filed under this title. `at` is
  // the position in all of the set's examples, so each id stays unique within its title.
  const filed = ({ id, rhetoricContext }: { id: string; rhetoricContext: string }) => [
    ...passages(id, linesAbout(topics[rhetoricContext] ?? []).slice(0, 4)),
    ...set.examples.flatMap((example, at) =>
      example.titleId === id
        ? [
            {
              id: `${id}e${at}`,
              rhetoricParentId: id,
              rhetoricLevel: 30,
              rhetoricContext: example.rhetoricContext,
              tag: '2',
            },
          ]
        : [],
    ),
  ]
  // The order is depth first: a title, its passages, then each child with its own. Reading
  // progress is measured by position in this list.
  return set.titles.flatMap(({ children, ...title }) => [
    { ...title, rhetoricLevel: 1 },
    ...filed(title),
    ...children.flatMap(child => [
      { ...child, rhetoricLevel: 2, rhetoricParentId: title.id },
      ...filed(child),
    ]),
  ])
}

/** Oldest first; the first is the author's. */
export function updatesOf(set: TalkSet) {
  // The position of the set shifts the later dates: the first set was last changed one day ago,
  // the second two days ago. The dates must stay in ascending order, as callers take the last
  // entry as the latest.
  const at = rhetorics.indexOf(set)
  return [
    { user: people.get('9002'), createTime: dayAt(-40, '10:00'), content: '创建了说辞' },
    { user: people.get('9011'), createTime: dayAt(-8 - at, '16:20'), content: '补充了示范录音' },
    {
      user: people.get(at % 2 ? '9001' : '9012'),
      createTime: dayAt(-1 - at, '18:05'),
      content: '调整了讲解口径',
    },
  ]
}

/** One sitting of a user with a set. */
export interface Study {
  setId: string
  estateId: string
  userId: string
  time: string
  seconds: number
  /**
   * The percentage reached so far, not the share read in this sitting alone.
   */
  readRate: number
  /**
   * The last node reported. Sample sittings have none, so no reading position is returned for
   * them.
   */
  nodeId?: string
}

export const studies = keep('rhetoric studies', () => {
  const next = chance(21)
  const made: Study[] = []
  for (const set of rhetorics.filter(set => !kindOf(set).ifAnalysis))
    for (const { id: userId } of people.settled('1101')) {
      let readRate = 0
      // Days run forward to today, so a user's sittings are stored in time order and `readRate`
      // only climbs, up to 100. It starts again from 0 for each user and set.
      for (let daysAgo = 13; daysAgo >= 0; daysAgo--) {
        if (next.between(0, 9) > 3) continue
        readRate = Math.min(100, readRate + next.between(5, 20))
        made.push({
          setId: set.id,
          estateId: '1101',
          userId,
          time: dayAt(-daysAgo, '09:10'),
          seconds: next.between(60, 420),
          readRate,
        })
      }
    }
  return made
})

/**
 * The leading 0 covers an empty list, for which `Math.max` would otherwise return -Infinity.
 */
export const readRateOf = (sittings: Study[]) => Math.max(0, ...sittings.map(({ readRate }) => readRate))
