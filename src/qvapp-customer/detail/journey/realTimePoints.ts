/** Turns the sales-talk and demand lists of a running reception into the points that the score popup draws. */
import { numberOf, recordsOf, type LooseRecord } from '@/utils/looseFields'

export type RealTimeListType = 'sale' | 'demand'

const ungrouped = '未分组'
const sum = (list: LooseRecord[], field: string) =>
  list.reduce((total, one) => total + numberOf(one[field]), 0)
/**
 * A total of 0 yields 0, which avoids NaN for an empty dimension.
 */
const percent = (count: number, total: number) => (total ? Math.round((count / total) * 100) : 0)
/**
 * The id is tried only if dimensionId is null or undefined. If the outcome is 0 or empty, the name
 * serves as the key, then the ungrouped label.
 */
const groupKey = (tag: LooseRecord) => String((tag.dimensionId ?? tag.id) || tag.dimensionName || ungrouped)

/**
 * Builds one dimension from its tags. Figures given in reach take precedence, each on its own, so
 * a reach with only a total still has its count taken from the tags.
 */
function dimensionOf(name: string, tags: LooseRecord[], reach: LooseRecord = {}) {
  const speeches = tags.map(tag => ({
    ...tag,
    speechId: tag.speechId ?? '',
    speechName: tag.speechName ?? '',
    matchCount: numberOf(tag.matchesCount ?? tag.matchCount ?? recordsOf(tag.matches).length),
    commentCount: numberOf(tag.commentCount),
    audioIds: recordsOf(tag.matches).flatMap(({ audioId, fileId }) => audioId || fileId || []),
    targetName: name,
  }))
  const total = numberOf(reach.total ?? speeches.length)
  // Counts speeches with at least one match, not the matches themselves: two speeches with 5 and 0
  // matches give 1 of 2, a rate of 50.
  const count = numberOf(reach.count ?? speeches.filter(({ matchCount }) => matchCount > 0).length)
  return {
    name,
    count,
    total,
    rate: percent(count, total),
    commentCount: sum(speeches, 'commentCount'),
    speeches,
  }
}

export function realTimePoints(data: LooseRecord | null | undefined, type: RealTimeListType): LooseRecord[] {
  if (!data) return []
  // The lists may sit under the type, under analyze or at the top level. Most lookups below try
  // the section first and then data.
  const section = data[type] || data.analyze || data
  const ready = data.points || section.points || data.list || section.list
  // A filled ready-made list is returned as it came, and tags and reaches are then ignored.
  if (recordsOf(ready).length) return ready

  // An object lists whole-number keys first and in rising order, which is the order wanted.
  const groups: Record<string, LooseRecord[]> = Object.create(null)
  // The groups object has no prototype, so a dimension called constructor starts a new list
  // instead of hitting an inherited member.
  for (const tag of recordsOf(section.tags || section.speechTags || data.tags))
    (groups[groupKey(tag)] ??= []).push(tag)
  const reaches = recordsOf(section.dimensionReaches || data.dimensionReaches)
  const dimensions = reaches.length
    ? reaches.map(reach => {
        const id = reach.id ?? reach.dimensionId ?? ''
        const name = reach.name || reach.dimensionName || ungrouped
        // Tags are found by the reach's id, or by its name if it has none. A reach without tags
        // still appears, with no speeches, while a group that no reach names is left out.
        return { id, ...dimensionOf(name, groups[id || name] ?? [], reach) }
      })
    : Object.values(groups).map(tags => dimensionOf(tags[0].dimensionName || ungrouped, tags))
  return dimensions.length
    ? [{ visitTime: section.visitTime || section.title || '实时分析', dimensions }]
    : []
}

export function realTimeScorePopup(
  realtimePoints: LooseRecord[],
  type: RealTimeListType,
  title: string,
  index: unknown,
) {
  const dimensions = realtimePoints.flatMap(point => recordsOf(point.dimensions))
  const scoringType = type === 'sale' ? 1 : 2
  const score = numberOf(index)
  // Sums before dividing, so larger dimensions weigh more: 1 of 1 and 0 of 3 give 25, where
  // averaging the two rates would give 50.
  const implementationData = percent(sum(dimensions, 'count'), sum(dimensions, 'total'))
  // The total is at least 100 and follows the score above that, so a score of 130 is shown out of
  // 130.
  const obj = { scoringType, title, score, totalScore: Math.max(score, 100), implementationData, rate: 0 }
  return {
    title,
    targetType: String(scoringType),
    obj,
    scoreData: obj,
    realtimePoints,
    useRealtimeData: true,
  }
}
