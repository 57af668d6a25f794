/** Badge recordings as the note and file lists show them. */
import type { NoteCustomer } from '@/api/noteApi'
import type { PreviewVisitCard } from '@/api/visitor-order'
import type { RecordingFile } from '@/qvapp-aicard/resouce/api'
import { world } from '../world'
import type { Person } from '../world/people'
import type { Recording } from '../world/recordings'
import type { Visit } from '../world/visits'
import { faceOf, phoneFor } from './customerRecords'
import { talkNameOf } from './recordingRecords'

/** Visits that share a recording were received together. */
export const visitsOfRecording = ({ id, visitId, estateId }: Recording) =>
  visitId ? world.visits.ofEstate(estateId).filter(visit => visit.recordingIds.includes(id)) : []

const riskModel = '430004'
/**
 * Counts hits, not items: three hits of one item and one of another make 4. It goes through the
 * speech items on each call, and a file row calls it once for itself and once more per visit.
 */
export const warnCountOf = (recording: Recording) =>
  world.speechItems.all
    .filter(item => item.modelIds.includes(riskModel))
    .flatMap(item => world.speechItems.hits(recording, item)).length

/**
 * Describes a recording from the side of one visit. Without a visit the counts remain, but the
 * user list is empty and the customer's fields are absent.
 */
function noteCustomer(recording: Recording, visit: Visit | undefined, user: Person): NoteCustomer {
  const shares = world.shares.ofRecording(recording.id)
  const customer = visit && world.customers.find(visit.vorId)
  // The visit's own consultant is put first and so gets `hasMajor` 1; helpers get 0. Visit id and
  // count come only with a customer that was found, and the phone passes through phoneFor for the
  // user who is looking.
  return {
    audioId: recording.id,
    status: recording.status,
    shareNum: shares.length,
    browseNum: shares.reduce((sum, share) => sum + share.views, 0),
    receiveNum: shares.reduce((sum, share) => sum + share.listens, 0),
    warnCount: warnCountOf(recording),
    userList: (visit ? [visit.userId, ...visit.helperIds] : []).map((id, index) => ({
      userName: world.people.find(id)?.name,
      hasMajor: index ? 0 : 1,
    })),
    ...(customer && {
      visitId: visit.id,
      visitCount: visit.ordinal,
      customerName: customer.name,
      customerPhone: phoneFor(customer, user),
      customerAvatar: faceOf(customer),
    }),
  }
}

export function recordingFileRow(recording: Recording, user: Person): RecordingFile {
  const { id, userId, startTime, endTime, duration, invalidReason } = recording
  const owner = world.people.find(userId)
  // Empty for a recording not tied to a visit, so `visits[0]` may be undefined; noteCustomer
  // allows for that.
  const visits = visitsOfRecording(recording)
  // The first visit fills the row's own customer fields, while `visitCustomerList` repeats them
  // for each visit. A cut starting at 0 is still a cut, hence the test against undefined.
  // `createTime` repeats the start, so badgeFileRow can blank `startTime` and still tell when the
  // recording was made.
  return {
    ...noteCustomer(recording, visits[0], user),
    id,
    userId,
    startTime,
    endTime,
    duration,
    createTime: startTime,
    audioName: talkNameOf(recording),
    audioShowName: talkNameOf(recording),
    userName: owner?.name,
    userHeadUrl: owner?.avatar,
    hasValid: recording.isInvalid ? 0 : 1,
    invalidReason,
    cutting: recording.cutFrom !== undefined && recording.status === 1,
    noCut: !recording.fileId,
    hasBindVisitGroup: visits.length > 1,
    visitCustomerList: visits.map(visit => noteCustomer(recording, visit, user)),
  }
}

/** The badge module's file lists know when a recording was made, but neither its end nor its owner's name. */
export const badgeFileRow = (recording: Recording, user: Person): RecordingFile => ({
  ...recordingFileRow(recording, user),
  startTime: undefined,
  endTime: undefined,
  userName: undefined,
})

export function previewVisitCard(visit: Visit, user: Person): PreviewVisitCard {
  // The visit must point to an existing customer; the name is read without a check.
  const customer = world.customers.find(visit.vorId)!
  // True for the visit's consultant and for those who manage its project, but not for a mere
  // helper. Without it the phone is left empty; with it phoneFor still decides what this user
  // sees.
  const hasManageUser = visit.userId === user.id || world.people.manages(user, visit.estateId)
  return {
    visitId: visit.id,
    name: customer.name,
    phone: hasManageUser ? phoneFor(customer, user) : '',
    visitTime: visit.startTime,
    visitSpecial: visit.special,
    visitCount: visit.ordinal,
    userId: visit.userId,
    userAvatar: world.people.find(visit.userId)?.avatar,
    hasManageUser,
  }
}
