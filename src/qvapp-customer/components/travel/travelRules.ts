/** Rules of the journey box. */
import type { JourneyContact, JourneyFollow, JourneyItem, JourneyVisit } from '@/api/customerPortraitApi'
import { formatRecentTime } from '@/utils/date'
import { formatCallDuration } from '@/utils/duration'
import { followMethods } from '@/utils/followMethods'

const isReception = ({ type }: JourneyItem) => type === 'aivoice'

/**
 * The visit that an entry of the strip shows; undefined for a follow-up.
 * Behind a shared link (`isFlat`) the visit order and the deal stage may stand on the entry itself.
 */
export function visitOfEntry(item: JourneyItem, isFlat = false): JourneyVisit | undefined {
  // A reception without a visit still gives an empty object, so that undefined keeps meaning "not
  // a visit".
  if (!isFlat) return isReception(item) ? (item.visit ?? {}) : undefined
  // Entries of other types count as visits only through a truthy value: a `dealStatus` of 2 does,
  // a 0 does not.
  const isVisit = isReception(item) || item.dealStatus || item.visitTimes || item.visitCount
  if (!isVisit) return
  // A null of the visit must not hide the entry's own value.
  const told = Object.entries(item.visit ?? {}).filter(([, value]) => value != null)
  // The visit is spread last and wins wherever it has a value. An entry with `timer` 5 whose visit
  // has `timer` null and `visitTimes` 0 gives 5 and 0.
  return { ...item, ...Object.fromEntries(told) }
}

/**
 * Splits the answer into what the strip shows and what is known of its receptions. `receptions` is
 * taken before the filter, so `lastReception` and `lastVisitId` may come from one that `items`
 * leaves out.
 */
export function readJourney(answer: readonly JourneyItem[] | null | undefined) {
  const all = (answer ?? []).filter(Boolean)
  const receptions = all.filter(isReception).map(({ visit }) => visit ?? {})
  // Only an exact -1 hides a reception; a missing count or visit keeps it. Other entries pass
  // unchecked.
  const items = all.filter(
    item => !isReception(item) || (item.visit?.visitTimes !== -1 && item.visit?.audioCount !== -1),
  )
  // `hasRecordAndAudio` looks at the `audioIds` of the entries themselves, and is true for an
  // empty list. `lastVisitId` passes over receptions without an id and ends as an empty text.
  return {
    items,
    lastReception: receptions.at(-1),
    hasRecordAndAudio: items.every(({ audioIds }) => audioIds?.length),
    lastVisitId: receptions.findLast(({ visitId }) => visitId)?.visitId ?? '',
  }
}

/** Returns undefined unless the reception is still being recorded or uploaded. */
export function liveState(visit: JourneyVisit | undefined) {
  const { matchAudioId, audioSync, audioDuration = 0, tagValue } = visit?.virtuallyVisitInfo ?? {}
  // A missing `uploadedTime` becomes NaN, which fails the `> 0` tests below just as 0 does.
  const recorded = visit?.status === 'IN_SERVICE' ? Number(visit.uploadedTime) : 0
  // A matched recording ends the live state whatever else is set. Otherwise either uploaded time
  // during service or a synced duration above 0 is enough.
  if (matchAudioId || !(recorded > 0 || (audioSync && audioDuration > 0))) return
  const warning = { 20: '正在逼单中', 30: '存在丢单风险' }[Number(tagValue)]
  // Uploaded time goes before the synced duration. Started minutes count in full: 61,000 ms gives
  // 2. `warning` is undefined for any other `tagValue`.
  return { warning, minutes: Math.ceil((recorded > 0 ? recorded : audioDuration) / 60_000) }
}

/** The request for the passages of a selling point; undefined when the item has no hits. */
export function sliceOfItem({ matchCount, speechId, speechName = '', targetName, audioIds }: JourneyItem) {
  // Negating the comparison also catches a missing count, since NaN is not above 0.
  if (!(Number(matchCount) > 0)) return
  return {
    targetType: 'maidian',
    targetId: speechId ?? '',
    text: speechName,
    audioIds: audioIds ?? [],
    targetName: targetName ? `${speechName}:${targetName}` : speechName,
  }
}
export type TravelSlice = NonNullable<ReturnType<typeof sliceOfItem>>

const formatTime = (ms: number) =>
  ms < 59_000 ? `${Math.floor(ms / 1000)}秒` : `${Math.floor(ms / 60_000)}分钟`

export type ChipAction =
  'realRecord' | 'handleNoReason' | 'bindAudio' | 'recordTry' | 'delayedOpen' | 'goAudio' | 'goToAudio'
/**
 * A chip without an `action` only informs.
 */
export interface Chip {
  text: string
  icon?: string
  action?: ChipAction
}

const warning = 'i-hlv-warning'
const statusLabels: Record<string, string> = { IN_SERVICE: '接待中...', IN_SYNC: '同步中...' }

/**
 * The first rule that fits decides, so the order carries meaning: a running sync must come before
 * the offer to bind a recording, or a visit still waiting for its audio would already ask for one.
 */
export function statusChip(visit: JourneyVisit): Chip | undefined {
  const { status, timer, hasVideo } = visit
  const { audioStatus, abnormalAudioReason, serviceStatus, matchAudioId } = visit.virtuallyVisitInfo ?? {}
  // A visit without a positive `visitTimes` gets no chip, nor does one whose `visitCount` is -1.
  if (!(Number(visit.visitTimes) > 0) || visit.visitCount === -1) return
  if (status && statusLabels[status]) return { text: statusLabels[status], action: 'realRecord' }
  if (visit.visitSpecial) return { text: '特殊来访' }
  if (!visit.audioIds?.length && audioStatus === 'NO_AUDIO' && abnormalAudioReason)
    return { text: '无录音', icon: warning, action: 'handleNoReason' }
  // Applies only until a recording is matched; from then on the rules below decide.
  if (serviceStatus === 20 && !matchAudioId) return { text: statusLabels.IN_SYNC }
  // A null count becomes 0 and leads here, while an undefined one becomes NaN and passes on.
  if (Number(visit.audioCount) <= 0) return { text: '绑定录音', action: 'bindAudio' }
  // Without a `timer` there is no length to show, so this case and the next fall through to the
  // general chip.
  if (timer && audioStatus === 'INCOMPLETE_AUDIO')
    return { text: formatTime(timer), icon: warning, action: 'recordTry' }
  if (timer && audioStatus === 'DELAYED_OPEN')
    return { text: formatTime(timer), icon: warning, action: 'delayedOpen' }
  const text = timer ? formatTime(timer) : hasVideo ? '查看音视频' : '查看录音'
  return { text, icon: hasVideo ? 'i-hlv-live-fill' : 'i-hlv-Audio', action: 'goAudio' }
}

/**
 * The entry's type is also the key of its payload: type `follow` reads `item.follow`. A missing
 * payload becomes an empty object.
 */
export const followOf = (item: JourneyItem) => (item[item.type] ?? {}) as JourneyFollow

/**
 * Chats are judged by their `count`, calls by `type` and then `duration`. Only contacts with
 * something to open get an action.
 */
function contactChip(record: JourneyContact, isCall: boolean): Chip {
  if (!isCall)
    return record.count
      ? { text: `${record.count}条`, icon: 'i-hlv-comment', action: 'goToAudio' }
      : { text: '无记录' }
  // Must stand before the duration check, because an unanswered call may carry a duration too.
  if (record.type === 1) return { text: '未接通' }
  if (!record.duration) return { text: '录音丢失' }
  return { text: formatCallDuration(record.duration), icon: 'i-hlv-audio', action: 'goToAudio' }
}

/**
 * The number of the method selects an entry of `followMethods`, whose `key` tells where in the
 * follow-up the contact is stored. An unknown method or an absent contact gives neutral
 * placeholders, so callers always receive a full set of values.
 */
export function followEventMeta(item: JourneyItem) {
  const follow = followOf(item)
  const method = followMethods[Number(follow.followNewMethod)]
  const record = method && (follow[method.key] as JourneyContact | null | undefined)
  if (!method || !record)
    return { icon: '', iconColor: '#C5CCD5', timeText: '—', chip: { text: '-' } as Chip }
  const { icon, iconColor, isCall } = method
  return { icon, iconColor, timeText: formatRecentTime(item.time) || '—', chip: contactChip(record, isCall) }
}
