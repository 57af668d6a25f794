/** Turns the tracks response into nodes, and decides what each node shows. */
import type { TrackItem, TrackPayload } from '@/api/customerTrackApi'
import { normalizeSceneKey, sceneLabel } from '@/utils/businessScene'
import { toTimestampMs } from '@/utils/date'
import { textOf } from '@/utils/looseFields'
import { pictureOf } from '@/utils/pictures'
import type { VisitRecord } from '../state'

/**
 * `key` is unique within a list built by normalizeTrackOptions, so it can serve as the selection
 * and as a list key. The other fields come from the payload, with gaps filled in trackOf.
 */
export interface CustomerTrack extends TrackPayload {
  key: string
  label: string
  /** The raw business type. */
  sourceKey: string
  /**
   * Set for the beauty kind alone. It holds the payload as it arrived, before trackOf puts its own
   * key, label, time and id over it.
   */
  medicalBeauty?: TrackPayload
}

const beauty = 'medical_beauty'
/**
 * Kinds that get a node even when the response carries no payload for them.
 */
const dealStages = ['pre', 'sub', 'sign']

/**
 * The raw business type decides the kind. `level1Type` counts only where `sourceKey` is empty.
 */
export const kindOf = (track: CustomerTrack) => normalizeSceneKey(track.sourceKey || track.level1Type)
export const isOverall = (track: CustomerTrack) => kindOf(track) === 'all'
export const isMedicalBeauty = (track: CustomerTrack) => kindOf(track) === beauty
export const isVisit = (track: CustomerTrack) => kindOf(track) === 'interview' || isMedicalBeauty(track)
export const hasTrackType = ({ type }: CustomerTrack) => (type ?? '') !== ''
/**
 * Flags arrive as booleans, strings or numbers. `'true'`, `1` and `'2'` count as special, while
 * `0`, `'0'`, `null`, `undefined` and other words do not, since `NaN > 0` is false.
 */
export const isSpecial = (value: unknown) => value === true || value === 'true' || Number(value) > 0
export const getLevel2List = (track: CustomerTrack) => (track.level2TypeV2 ?? []).map(({ code }) => code)

/**
 * Accepts a list, a list wrapped in `list`, `data` or `records`, or an object keyed by business
 * type. `{ visit: {...} }` becomes `[{ bizType: 'visit', visit: {...} }]`, the same shape a list
 * item has. A beauty payload moves to `medicalBeauty`, where trackOf looks for it. Null or a plain
 * string gives an empty list.
 */
function itemsOf(answer: any): (TrackItem | null)[] {
  const list = [answer, answer?.list, answer?.data, answer?.records].find(Array.isArray)
  if (list) return list
  return Object.entries(answer && typeof answer === 'object' ? answer : {}).map(([bizType, payload]) => ({
    bizType,
    [normalizeSceneKey(bizType) === beauty ? 'medicalBeauty' : bizType]: payload,
  }))
}

/**
 * Builds one node from an item, whose payload sits under its normalized kind or its raw business
 * type. Without a payload the result is undefined, except for the deal stages, so
 * normalizeTrackOptions drops the item.
 */
function trackOf(item: TrackItem | null, position: number): CustomerTrack | undefined {
  if (!item?.bizType) return
  const sourceKey = item.bizType
  const kind = normalizeSceneKey(sourceKey)
  const payloadOf = (key: string) => item[key] as Partial<CustomerTrack> | null | undefined
  const payload = kind === beauty ? payloadOf('medicalBeauty') : payloadOf(kind) || payloadOf(sourceKey)
  // The position stands in for a missing id. A `sign` item at index 2 without a payload gets
  // `sign_2`.
  const key = `${kind}_${payload?.id || position}`
  const own = { key, label: sceneLabel(kind), sourceKey, time: item.time || payload?.time || '' }
  if (!payload) return dealStages.includes(kind) ? { ...own, level1Type: kind } : undefined
  // `own` is spread after the payload here, so the item's time and the scene label win. For the
  // other kinds below, the payload's own label and time come first.
  if (kind === beauty) {
    const id = payload.id || payload.visitId
    return { ...payload, ...own, id, level1Type: beauty, medicalBeauty: payload }
  }
  // The overall node takes no level 1 name, so its label is the payload's or else the scene label.
  const name =
    kind === 'all' ? '' : payloadOf(kind)?.level1TypeV2Name || payloadOf(sourceKey)?.level1TypeV2Name
  return {
    ...payload,
    key,
    label: payload.label || name || own.label,
    sourceKey: payload.sourceKey || sourceKey,
    time: payload.time || own.time,
    // The filter finds its types by their text.
    level1Type: textOf(payload.level1TypeV2Code || payload.level1Type),
  }
}

export function normalizeTrackOptions(answer: unknown): CustomerTrack[] {
  const keys = new Set<string>()
  // `position` is the index in the raw answer. Skipped items count too, so dropping one does not
  // shift the fallback keys of the others.
  return itemsOf(answer).flatMap((item, position) => {
    const track = trackOf(item, position)
    if (!track) return []
    // A visit and a recording can share an id.
    while (keys.has(track.key)) track.key += `_${track.sourceKey}`
    // The first track keeps the short key. If `interview_6` is taken, a track with the source key
    // `aivoice` becomes `interview_6_aivoice`, and a further clash adds the suffix again.
    keys.add(track.key)
    return [track]
  })
}

/**
 * A list needs at least one entry, because an empty array is truthy and would pass as audio under
 * `Boolean`.
 */
export function hasAudio({ audioId, audioIds }: TrackPayload) {
  const ids = audioId || audioIds
  return Array.isArray(ids) ? ids.length > 0 : Boolean(ids)
}

/**
 * Sums up the interview tracks. `recordAndAudio` looks at all of them, also those without an id,
 * while the two ids come from the single track picked as `last`. Absent ids become empty strings.
 */
export function visitRecordOf(tracks: readonly CustomerTrack[]): Required<VisitRecord> {
  const visits = tracks.filter(track => kindOf(track) === 'interview')
  const timeOf = ({ time }: CustomerTrack) => toTimestampMs(time) || 0
  // Picks the newest track of one raw type that has an id. A time that cannot be read counts as 0
  // and sorts first, and of equal times the later one in the list wins. The filter makes a copy,
  // so sorting leaves `tracks` in order.
  const latest = (rawType: string) =>
    visits
      .filter(({ id, sourceKey }) => id && sourceKey.toLowerCase() === rawType)
      .sort((a, b) => timeOf(a) - timeOf(b))
      .at(-1)
  // A visit takes precedence even when a recording is newer. Recordings matter only if no visit
  // has an id.
  const last = latest('visit') ?? latest('aivoice')
  return {
    recordAndAudio: visits.some(track => String(track.longAudioId ?? '') !== '' || hasAudio(track)),
    lastVisitId: String(last?.id ?? ''),
    longAudioId: String(last?.longAudioId ?? ''),
  }
}

/**
 * Level 2 names `a`, `b`, `c` show as `a/b...`, or as `a/b/c` with `isFull`. Two names are never
 * cut. Without level 2 types the level 1 name is used, and if the types have no names, the track's
 * label.
 */
export function displayTrackLabel(track: CustomerTrack, isFull = false): string {
  if (isOverall(track) || isMedicalBeauty(track)) return sceneLabel(kindOf(track))
  if (!track.level2TypeV2?.length) return track.level1TypeV2Name || track.label || '暂无'
  const names = track.level2TypeV2.map(({ name }) => name).filter(Boolean)
  if (!names.length) return track.label
  return isFull || names.length <= 2 ? names.join('/') : `${names.slice(0, 2).join('/')}...`
}

/**
 * The first rule that applies decides: a medical beauty visit follows its own flag, and a track
 * with a level 1 type but no level 2 types always has the dot.
 */
export function shouldShowDot(track: CustomerTrack): boolean {
  if (isMedicalBeauty(track)) return isSpecial(track.visitSpecial)
  if (track.level1Type && !track.level2TypeV2?.length) return true
  // With an `interflow` of 0 the dot marks missing audio. `undefined` becomes NaN and falls
  // through to the audio flag.
  if (Number(track.interflow) === 0) return !hasAudio(track)
  // `includes` compares strictly, so this is narrower than isSpecial: `'1'` or `2` gives no dot.
  return [true, 'true', 1].includes(track.audioSpecial!)
}

/** The track to show after a refresh. With `knownKeys`, a visit that was not there before wins. */
export function chooseActiveTrack(
  visible: readonly CustomerTrack[],
  activeKey: string,
  knownKeys?: Set<string>,
) {
  // Without `knownKeys` the first search finds nothing. With an empty set every visit counts as
  // new, and the last one wins. After that come the current selection, the overall node and the
  // last node. An empty list gives undefined.
  return (
    visible.findLast(track => knownKeys && isVisit(track) && !knownKeys.has(track.key)) ??
    visible.find(({ key }) => key === activeKey) ??
    visible.find(isOverall) ??
    visible.at(-1)
  )
}

/**
 * Keeps the overall node and the first and last of the others. The Set removes the duplicate when
 * there is a single other track. If nothing is visible, the first of all tracks stands in.
 */
export function collapsedTracks(visible: readonly CustomerTrack[], all: readonly CustomerTrack[]) {
  const others = visible.filter(track => !isOverall(track))
  const kept = [...new Set([visible.find(isOverall), others[0], others.at(-1)])].filter(track => !!track)
  return kept.length ? kept : all.slice(0, 1)
}

export type DisplayModule =
  | { type: 'track'; key: string; track: CustomerTrack; isFirst: boolean; isLast: boolean }
  | { type: 'toggle'; key: '__toggle__' }

/** The fold toggle stands before the last node. */
export function displayedModules(displayed: readonly CustomerTrack[], hiddenCount: number): DisplayModule[] {
  const modules = displayed.map((track, index): DisplayModule => ({
    type: 'track',
    key: track.key,
    track,
    isFirst: index === 0,
    isLast: index === displayed.length - 1,
  }))
  // `[a, b]` becomes `[a, toggle, b]`. A single node gets no toggle. `isFirst` and `isLast` were
  // set before the insertion, so the toggle does not affect them.
  if (hiddenCount > 0 && modules.length > 1) modules.splice(-1, 0, { type: 'toggle', key: '__toggle__' })
  return modules
}

export interface SaleUser {
  key: string
  id?: string
  name?: string
  avatar?: string
}

/**
 * Merges the differently named fields for sales users into one list: the main user first, then the
 * minor ones, then a plain list.
 */
export function normalizeSaleUsers(answer: any): SaleUser[] {
  const main = answer?.majorSaleUser || answer?.majorUser || answer?.mainSaleUser || answer?.mainUser
  const minors =
    answer?.minorSaleUsers || answer?.minorUsers || answer?.collaborators || answer?.assistSaleUsers
  const plain = Array.isArray(answer) ? answer : answer?.list || answer?.saleInfos
  const users = new Map<string, SaleUser>()
  // `flat` lets each source be a single user or a list, and the filter drops the absent ones.
  for (const user of [main, minors, plain].flat().filter(Boolean)) {
    const id = user.userId || user.id || user.saleUserId
    const name = user.userName || user.name || user.saleName || user.realName
    const avatar =
      user.avatar?.url ||
      user.saleAvatar?.url ||
      user.avatarFileId?.url ||
      user.avatarUrl ||
      pictureOf(user.avatar)
    // Ids become strings, so `5` and `'5'` are the same user. The first occurrence wins, which
    // keeps the main user's entry when a later list repeats it. A user with neither id nor name is
    // left out.
    const key = String(id || name || '')
    if (key && !users.has(key)) users.set(key, { key, id, name, avatar })
  }
  return [...users.values()]
}
