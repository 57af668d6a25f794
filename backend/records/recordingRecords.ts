/** Recordings as the services show them. */
import type { AudioRecord, TranscriptInfo, VisitCard } from '@/api/audioApi'
import { faceOf, phoneFor } from './customerRecords'
import { world } from '../world'
import type { Person } from '../world/people'
import type { Recording } from '../world/recordings'
import type { Visit } from '../world/visits'

/**
 * Shapes one recording for the recording list and detail. A follow-up counts as a phone call and
 * reports a channel, while the other kinds report the device that recorded them. A recycled
 * recording has no `durationInfo`, and `materialCount` stays undefined unless the recording holds
 * messages.
 */
export function audioRecord(recording: Recording) {
  const person = world.people.find(recording.userId)
  // The lookup may find nobody. `customerInfo` then takes on that empty result, so readers must
  // expect it to be missing.
  const customer = world.customers.find(recording.vorId)
  const isCall = recording.kind === 'follow'
  return {
    id: recording.id,
    audioId: recording.id,
    audioName: `${recording.name}.mp3`,
    audioShowName: talkNameOf(recording),
    status: recording.status,
    fileId: { id: recording.fileId, url: recording.fileId && `/file/storage/${recording.fileId}` },
    durationInfo: recording.isRecycled
      ? undefined
      : { duration: recording.duration, startTime: recording.startTime, endTime: recording.endTime },
    userInfo: { id: recording.userId, name: person?.name ?? '', avatar: person?.avatar ?? { url: '' } },
    talkRatio: talkRatios(recording),
    deviceInfo: isCall
      ? { channel: '手机通话', imei: '863592049871234' }
      : { deviceName: recording.deviceName, sn: recording.sn },
    hasVideo: Boolean(recording.hasVideo),
    materialCount: recording.messages?.length,
    serviceStatus: -1,
    customerInfo: customer && {
      id: customer.vorId,
      name: customer.name,
      avatarUrl: faceOf(customer).url,
      phoneMasked: world.customers.maskPhone(customer.phone),
    },
  } satisfies Partial<AudioRecord>
}

/** -1 is the consultant to whom the recording belongs, 0 the customer. */
const speakers = { sale: { role: '销售顾问', roleKey: -1 }, customer: { role: '客户', roleKey: 0 } }

/**
 * Joins the fixed role label with the name and picture of whoever fills the role here. Without a
 * known customer, the other side of a note is called a participant and that of the other kinds a
 * customer.
 */
function speakerOf(recording: Recording, role: keyof typeof speakers) {
  const person = world.people.find(recording.userId)
  const customer = world.customers.find(recording.vorId)
  return {
    ...speakers[role],
    userName:
      role === 'sale'
        ? (person?.name ?? '')
        : (customer?.name ?? (recording.kind === 'note' ? '参会人' : '客户')),
    userAvatar: (role === 'sale' ? person?.avatar : customer && faceOf(customer))?.url ?? '',
  }
}

/**
 * Works out each side's share of the spoken time, not of the recording's length, so pauses between
 * lines don't count. A recording made of messages has no spoken time to measure, so its two
 * speakers come back without `ratio`.
 */
function talkRatios(recording: Recording) {
  if (recording.messages) return (['sale', 'customer'] as const).map(role => speakerOf(recording, role))
  const lines = world.recordings.lines(recording)
  const length = (role?: string) =>
    lines
      .filter(line => !role || line.role === role)
      .reduce((sum, line) => sum + line.endTime - line.beginTime, 0)
  const all = length()
  // With no lines, or only lines of zero length, the division below would yield NaN, so the list
  // stays empty.
  if (!all) return []
  // Scaling by 10,000 before rounding and by 100 after keeps two decimals: 30 of 90 gives 3333,
  // then 33.33 percent.
  return (['sale', 'customer'] as const).map(role => ({
    ...speakerOf(recording, role),
    ratio: Math.round((length(role) / all) * 10_000) / 100,
  }))
}

/** Who says what, and when. Of a shared passage only what lies in it. */
export function transcript(
  recording: Recording,
  passage?: { beginTime: number; endTime: number },
): TranscriptInfo {
  const person = world.people.find(recording.userId)
  // A line must lie wholly inside the passage. With a passage from 1000 to 5000, a line from 4000
  // to 6000 is dropped, not cut short.
  const lines = world.recordings
    .lines(recording)
    .filter(line => !passage || (line.beginTime >= passage.beginTime && line.endTime <= passage.endTime))
  // Recorded messages take precedence over spoken lines. Each text gets its number of remarks by
  // its own `beginTime`, so that time has to match the one under which the remark was kept. The
  // key -1 in `roleVoiceMap` is the consultant's `roleKey` from `speakers`.
  return {
    language: '普通话',
    talkRatios: talkRatios(recording),
    texts: (
      recording.messages ??
      lines.map(({ role, text, beginTime, endTime }) => ({ ...speakers[role], text, beginTime, endTime }))
    ).map(said => ({ ...said, commentaryNum: world.remarks.countAt(recording.id, said.beginTime) })),
    roleVoiceMap: person ? { [-1]: { userId: person.id, userName: person.name } } : {},
  }
}

/** The customer of a visit, as the cards of recordings and visits show it. */
export function visitCard(visit: Visit, user: Person) {
  // The visit's `vorId` must belong to an existing customer; otherwise reading the fields below
  // throws. The consultant may be missing and then shows as empty text.
  const customer = world.customers.find(visit.vorId)!
  const person = world.people.find(visit.userId)
  // `phone` and `focus` depend on the user who is looking, not on the consultant of the visit, so
  // a card can't be shared between users. `visitStatus` stops at 5: a third visit gives 3, a
  // seventh gives 5.
  return {
    visitId: visit.id,
    vorId: customer.vorId,
    customerId: customer.aivoiceId,
    cusName: customer.name,
    phone: phoneFor(customer, user),
    avatar: faceOf(customer),
    visitStatus: Math.min(visit.ordinal, 5),
    dealStatus: customer.dealStatus,
    visitTime: visit.startTime,
    focus: customer.followerIds.includes(user.id) ? 1 : 0,
    valid: customer.valid,
    bind: true,
    majorUserInfo: { userId: visit.userId, userName: person?.name ?? '' },
    majorSaleUser: { id: visit.userId, name: person?.name ?? '', phone: person?.phone ?? '' },
    visitSpecial: visit.special,
    visitType: visit.visitType,
    specialReason: visit.specialReason,
    minorSaleUsers: visit.helperIds.map(id => ({ id, name: world.people.find(id)?.name ?? '' })),
  } satisfies VisitCard
}

/**
 * Gives a falsy result instead of a card when the recording has no known customer.
 */
export function pankeCard(recording: Recording, user: Person) {
  const customer = world.customers.find(recording.vorId)
  return (
    customer && {
      vorId: customer.vorId,
      cusName: customer.name,
      phone: phoneFor(customer, user),
      avatar: faceOf(customer),
    }
  )
}

const scenes: Record<Recording['kind'], string> = {
  visit: 'interview',
  follow: 'general',
  note: 'general',
  panke: 'panke-sop',
  sales: 'panke-sale',
}
/** The scene that the recording centre shows. */
export const sceneOf = ({ businessScene, kind }: Recording) => businessScene ?? scenes[kind]

/** What a recording is called when it has a customer, and when it has none. */
const talkNames: Record<Recording['kind'], [string, string]> = {
  visit: ['接待', '客户笔记'],
  follow: ['跟进', '跟进笔记'],
  note: ['沟通', '录音'],
  panke: ['盘客', '盘客笔记'],
  sales: ['盘销', '盘销笔记'],
}
/** What every service calls the recording, until somebody renames it: "林晓的接待". */
export function talkNameOf({ showName, kind, vorId, userId }: Recording) {
  const customer = world.customers.find(vorId)
  // The first word goes with the customer's name, the second with the consultant's. A visit
  // without a customer thus becomes the consultant's name followed by 的客户笔记.
  const [talk, note] = talkNames[kind]
  if (showName) return showName
  return customer ? `${customer.name}的${talk}` : `${world.people.find(userId)?.name ?? ''}的${note}`
}
