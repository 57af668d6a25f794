/** A customer's visits, follow-ups, reviews and deals as the journey lists them. */
import type { JourneyContact, JourneyItem, JourneyVisit } from '../../src/api/customerPortraitApi'
import type { Level2Type, TrackItem } from '../../src/api/customerTrackApi'
import { world } from '../world'
import { type Customer, openTodos } from '../world/customers'
import type { Follow } from '../world/follows'
import type { Message } from '../world/recordings'
import { sops } from '../world/sops'
import { msOf } from '../world/time'
import type { Visit } from '../world/visits'

/**
 * Turns the map of types into a list in the order its keys are written: `{ care: '日常关怀' }` becomes
 * one entry with code 'care' and name '日常关怀'.
 */
const kind = (code: string, name: string, types: Record<string, string>) => ({
  code,
  name,
  types: Object.entries(types).map(([code, name]): Level2Type => ({ code, name })),
})
export const talkKinds = {
  aivoice: kind('interview', '面谈', {
    first: '首次接待',
    again: '复访洽谈',
    price: '价格谈判',
    sign: '签约办理',
  }),
  follow: kind('follow', '跟进', { care: '日常关怀', invite: '邀约到访', answer: '答疑' }),
}

/** Types that somebody has corrected, by contact id. */
export const chosenTypes = new Map<string, string[]>()

function typed(id: string, { code, name, types }: ReturnType<typeof kind>, guessed: string[]) {
  // A correction replaces the guess altogether, even when it is an empty list, since `??` falls
  // back only on a missing entry. Codes that this kind doesn't have drop out in the filter, and
  // the result follows the order of `types`, not of the codes.
  const codes = chosenTypes.get(id) ?? guessed
  return {
    id,
    level1TypeV2Code: code,
    level1TypeV2Name: name,
    level2TypeV2: types.filter(type => codes.includes(type.code)),
    candidateLevel2V2Type: types,
  }
}

/**
 * Adds up the lengths of the pieces while the visit is in service or syncing, and gives 0 in other
 * states. A piece from 60 000 to 150 000 adds 90 000.
 */
export const uploadedMs = (visit: Visit) =>
  visit.state === 'IN_SERVICE' || visit.state === 'IN_SYNC'
    ? world.receptions
        .pieces(world.receptions.of(visit))
        .reduce((sum, { scene }) => sum + scene.to - scene.from, 0)
    : 0

function visitTrack(visit: Visit, customer: Customer): TrackItem {
  const { id, startTime: time, ordinal, recordingIds } = visit
  const facts = {
    id,
    type: 'aivoice',
    visitTime: time,
    visitTimes: ordinal,
    audioId: recordingIds,
    longAudioId: recordingIds[0],
  }
  // These estates get the bare facts without level types, so a correction in `chosenTypes` doesn't
  // show here.
  if (visit.estateId.startsWith('12')) return { bizType: 'medical_beauty', time, medicalBeauty: facts }
  const isUnclear = openTodos(customer).some(
    ({ linkCode, params }) => linkCode === 'aivoice_no_level_two' && JSON.stringify(params).includes(id),
  )
  // Ordinals count from 1: visit 1 is guessed 'first', visit 2 'again', and from visit 3 on the
  // lookup misses and gives 'price'. An undecided visit has no guess, so its `level2TypeV2` is
  // empty until somebody chooses a type.
  const guessed = isUnclear ? [] : [['first', 'again'][ordinal - 1] ?? 'price']
  // A visit marked special is not flagged for its audio, whatever its state or reason.
  const audioSpecial = !visit.special && Boolean(visit.noAudioReason || visit.state === 'NO_AUDIO')
  const reception = { interflow: 1, virtuallyVisitId: visit.receptionId, audioSpecial }
  return {
    bizType: 'visit',
    time,
    visit: { ...facts, ...typed(id, talkKinds.aivoice, guessed), ...reception },
  }
}

const isCall = ({ method }: Follow) => method === 0 || method === 3
/**
 * Indexed by a follow-up's old `method`, 0 to 3, so the order of the rows matters: method 0 gives
 * 10 and 'phone', method 3 gives 11 and 'wechatPhone'. The number is the new method, the word is
 * the key under which `followItem` stores its record. `isCall` picks rows 0 and 3.
 */
const newMethods = [
  [10, 'phone'],
  [15, 'mes'],
  [13, 'wechatChat'],
  [11, 'wechatPhone'],
] as const

/**
 * Speakers are assigned by position, so the salesperson's lines must stay at even indexes and the
 * customer's at odd ones. A `count` above fourteen still yields fourteen messages.
 */
const chat = [
  '您好，上次看的房子，您和家人商量得怎么样了？',
  '还在考虑，主要是总价比预期高了一些。',
  '理解。这个月有几套房源带优惠，我帮您算一下月供。',
  '好的，麻烦按首付三成算。',
  '算好了，比上次那套每月少八百左右。',
  '楼层怎么样？太低的不考虑。',
  '都在十楼以上，朝南，前面没有遮挡。',
  '车位现在还有吗？',
  '有的，和房子一起定还能再优惠。',
  '我再和家里人说一下。',
  '好的，周末方便的话带家人来看看现场。',
  '周六下午应该可以。',
  '那我周六两点在售楼处等您。',
  '好的，到时候见。',
]
const messagesOf = ({ count, time }: Follow) =>
  chat.slice(0, count).map((text, index): Message => {
    // Messages are 90 seconds apart, so the third one begins 180 000 ms after the follow-up's
    // time.
    const at = msOf(time) + index * 90_000
    const speaker = index % 2 ? { role: '客户', roleKey: 0 } : { role: '销售顾问', roleKey: -1 }
    return { ...speaker, text, textType: 1, beginTime: at, endTime: at }
  })

/** The recording page plays a follow-up by its id; the recording is made on first use. */
export function followRecording(follow: Follow) {
  const { id, vorId, userId, time: startTime } = follow
  const { estateId } = world.customers.find(vorId)!
  // A follow-up with a duration becomes a phone talk. One without, zero included, gets chat
  // messages and has status 2 from the start.
  const content = follow.duration
    ? ({ talk: 'phone-follow-up' } as const)
    : { messages: messagesOf(follow), status: 2 as const }
  // The recording takes the follow-up's own id, which is how a later call finds it instead of
  // adding a second one.
  return (
    world.recordings.find(id) ??
    world.recordings.add({ id, kind: 'follow', estateId, userId, vorId, startTime, ...content })
  )
}
/**
 * A zero or missing duration is returned as it is; otherwise the length is that of the recording,
 * which is made here if need be.
 */
const callLength = (follow: Follow) => follow.duration && followRecording(follow).duration

export function followInfo(follow: Follow) {
  const { method, connected, count, type } = follow
  const duration = callLength(follow)
  return {
    method: newMethods[method][0],
    callConnected: connected,
    duration,
    count,
    followType: type,
  }
}

function followTrack(follow: Follow): TrackItem {
  // Called for its side effect: once a follow-up has been listed, its recording can be found by
  // id.
  followRecording(follow)
  // A set `type` wins over the method. Without it, calls are guessed to be invitations and
  // messages to be everyday care.
  const guessed = follow.type ? 'answer' : isCall(follow) ? 'invite' : 'care'
  const payload = {
    ...typed(follow.id, talkKinds.follow, [guessed]),
    type: isCall(follow) ? 5 : 6,
    followOldMethod: follow.method,
  }
  return { bizType: 'follow', time: follow.time, follow: payload }
}

const fixedType = (level1: string, level1Name: string, code: string, name: string) => ({
  level1TypeV2Code: level1,
  level1TypeV2Name: level1Name,
  level2TypeV2: [{ code, name }],
})

function dealTracks({ dealStatus, reserveTime, subscribeTime, signTime }: Customer): TrackItem[] {
  const stages = [
    ['pre', '认筹', reserveTime],
    ['sub', '认购', subscribeTime],
    ['sign', '签约', signTime],
  ]
  // `dealStatus` serves as the number of stages reached: 2 keeps 认筹 and 认购, 0 keeps none. A
  // reached stage without a time is dropped, as `oldestFirst` can't compare it.
  return stages
    .slice(0, dealStatus)
    .filter(([, , time]) => time)
    .map(([bizType, name, time]) => ({ bizType, time, [bizType]: fixedType('deal', '成交', bizType, name) }))
}

const reviewTracks = (customer: Customer) =>
  sops
    .ofCustomer(customer.vorId)
    .filter(({ sopFinished }) => sopFinished)
    .map(({ id, type, createTime }): TrackItem => ({
      bizType: 'sop',
      time: createTime,
      sop: { id, type: 'sop', sopType: type, ...fixedType('review', '复盘', 'sop', '盘客') },
    }))

/**
 * Compares times as text, which is chronological only while they share one format. An entry
 * without a time would throw, so each list must leave such entries out.
 */
const oldestFirst = (a: { time?: string }, b: { time?: string }) => a.time!.localeCompare(b.time!)

export function tracksOf(customer: Customer): TrackItem[] {
  const contacts = [
    ...world.visits.ofCustomer(customer.vorId).map(visit => visitTrack(visit, customer)),
    ...world.follows.ofCustomer(customer).map(followTrack),
    ...reviewTracks(customer),
    ...dealTracks(customer),
  ].sort(oldestFirst)
  // The leading entry has no time, so it can be added only after sorting. A customer without
  // contacts gets an empty list rather than this entry alone.
  return contacts.length ? [{ bizType: 'all', all: { visitTimes: -1 } }, ...contacts] : []
}

function receptionItem(visit: Visit): JourneyItem {
  const { id: visitId, startTime: time, ordinal, recordingIds: audioIds, state, noAudioReason } = visit
  const recordings = world.recordings.ofVisit(visitId)
  const uploadedTime = uploadedMs(visit)
  // With no uploaded time there are no pieces, and `tagValue` below is undefined. Otherwise it is
  // the last tag of at most 30 in the order of the pieces: 12, 45, 28, 51 give 28.
  const pieces = uploadedTime ? world.receptions.pieces(world.receptions.of(visit)) : []
  const virtuallyVisitInfo = {
    id: visit.receptionId,
    endVisitTime: visit.endTime,
    matchAudioId: audioIds[0],
    audioStatus: state === 'NO_AUDIO' ? 'NO_AUDIO' : noAudioReason ? 'INCOMPLETE_AUDIO' : undefined,
    abnormalAudioReason: noAudioReason || undefined,
    audioSync: state === 'IN_SYNC',
    audioDuration: uploadedTime,
    tagValue: pieces.flatMap(({ scene }) => scene.tags).findLast(tag => tag <= 30),
  }
  const record: JourneyVisit = {
    visitId,
    visitTime: time,
    visitTimes: ordinal,
    visitCount: ordinal,
    status: state === 'IN_SERVICE' || state === 'IN_SYNC' ? state : 'UN_KNOW',
    uploadedTime,
    visitSpecial: Boolean(visit.special),
    audioIds,
    audioCount: audioIds.length,
    hasVideo: recordings.some(({ hasVideo }) => hasVideo),
    timer: recordings.reduce((sum, { duration }) => sum + duration, 0),
    virtuallyVisitInfo,
  }
  return { type: 'aivoice', time, audioIds, visit: record }
}

function followItem(follow: Follow): JourneyItem {
  const [followNewMethod, key] = newMethods[follow.method]
  // Every follow-up in the journey needs an audio id, so the recording is created here even for a
  // chat.
  const audioId = followRecording(follow).id
  // Type 1 marks a call that didn't get through. Messages have type 0 whatever `connected` says.
  const record: JourneyContact = {
    type: isCall(follow) && !follow.connected ? 1 : 0,
    duration: callLength(follow),
    count: follow.count,
    audioId,
  }
  // The record's key depends on the method: method 1 puts it under `mes`, method 2 under
  // `wechatChat`.
  const contact = { followId: follow.id, followNewMethod, followOldMethod: follow.method, [key]: record }
  return { type: 'follow', time: follow.time, audioIds: [audioId], follow: contact }
}

export const trajectoryOf = (customer: Customer): JourneyItem[] =>
  [
    ...world.visits.ofCustomer(customer.vorId).map(receptionItem),
    ...world.follows.ofCustomer(customer).map(followItem),
  ].sort(oldestFirst)

export function arrivalCard({ vorId, ordinal }: Visit) {
  const { dealStatus, profile } = world.customers.find(vorId)!
  return {
    guestType: ordinal > 1 ? '老客' : '新客',
    dealStatus: dealStatus ? '已成交' : '未成交',
    guestPurpose: profile.purpose,
  }
}
