/*
 * Searches staff, recordings and follow-up contacts by keyword. The recording and contact routes
 * start from heard, so recycled recordings and, for those who are not managers, other people's
 * never reach the matching. Their results are sorted newest first and then paged; recordings are
 * turned into full rows only after paging, contacts before it.
 */
import type { FollowRecord } from '../../../src/api/follow-api'
import type { NoteHit, NoteTextHit, StaffHit } from '../../../src/api/searchApi'
import { contactsOf } from '#backend/records/contacts'
import { phoneFor } from '#backend/records/customerRecords'
import { recordingFileRow } from '#backend/records/recordingFiles'
import { talkNameOf } from '#backend/records/recordingRecords'
import { type Call, defineService, paged } from '#backend/server/service'
import type { Customer } from '#backend/world/customers'
import type { Recording } from '#backend/world/recordings'
import { holds } from '../customer/customers'
import { staffRow } from '../account/directory'

/**
 * A missing keyword becomes an empty string, which is contained in any text, so a search then
 * returns everything in reach.
 */
const wordOf = (text: unknown) => String(text ?? '').trim()
const seen = ({ world, user, session }: Call) => world.customers.seenBy(user.id, session.estateId)

/** Managers hear all recordings of the project, others their own. */
const heard = ({ world, user, session }: Call) => {
  const isManager = world.people.manages(user, session.estateId)
  return world.recordings
    .ofEstate(session.estateId)
    .filter(recording => !recording.isRecycled && (isManager || recording.userId === user.id))
}
/**
 * Compares start times as strings, so they must share a format in which text order is time order.
 */
const isNewer = (a: Recording, b: Recording) => (a.startTime < b.startTime ? 1 : -1)

/**
 * Visits and notes share type 1, so the number alone does not tell them apart.
 */
const audioTypes: Record<Recording['kind'], number> = { visit: 1, note: 1, panke: 2, follow: 5, sales: 7 }

function noteHit({ world, user }: Call, recording: Recording): NoteHit {
  const person = world.people.find(recording.userId)
  // Visit and customer may both be missing. Without a customer, userList and visitCustomerList are
  // empty; with one, the recording's owner comes first as the only major person and the visit's
  // helpers follow.
  const visit = world.visits.find(recording.visitId)
  const customer = world.customers.find(recording.vorId)
  const file = recordingFileRow(recording, user)
  return {
    customerName: customer?.name,
    customerPhone: customer && phoneFor(customer, user),
    id: recording.id,
    audioId: recording.id,
    audioShowName: talkNameOf(recording),
    userName: person?.name ?? '',
    status: recording.status,
    hasValid: recording.talk === 'quiet' ? 0 : 1,
    startTime: recording.startTime,
    endTime: recording.endTime,
    duration: recording.duration,
    visitId: recording.visitId,
    audioType: audioTypes[recording.kind],
    hasBindVisitGroup: file.hasBindVisitGroup,
    userList: (customer ? [recording.userId, ...(visit?.helperIds ?? [])] : []).map((userId, index) => ({
      userId,
      userName: world.people.find(userId)?.name ?? '',
      avatar: world.people.find(userId)?.avatar.url ?? '',
      hasMajor: index ? 0 : 1,
    })),
    visitCustomerList: customer
      ? [
          {
            ...file.visitCustomerList?.[0],
            name: customer.name,
            phone: phoneFor(customer, user),
            avatar: customer.avatar,
            gender: customer.gender,
          },
          ...(file.visitCustomerList ?? []).slice(1),
        ]
      : [],
  }
}

/** Finds recordings by customer, colleague or name. */
function notes(call: Call, key: string) {
  const { world } = call
  // The ids of matching colleagues are gathered once, so each recording needs only a set lookup.
  const people = new Set(world.people.all.filter(({ name }) => name.includes(key)).map(({ id }) => id))
  const fits = (recording: Recording) => {
    const customer = world.customers.find(recording.vorId)
    return (
      people.has(recording.userId) ||
      talkNameOf(recording).includes(key) ||
      (customer && holds(customer, key))
    )
  }
  // Recordings with messages are left out here, even when their customer or colleague fits.
  return heard(call)
    .filter(recording => !recording.messages && fits(recording))
    .sort(isNewer)
}

/** Finds a recording by what is said in it. */
function textHit(call: Call, recording: Recording, key: string): NoteTextHit {
  const customer = call.world.customers.find(recording.vorId)
  return {
    ...noteHit(call, recording),
    userHeadUrl: call.world.people.find(recording.userId)?.avatar.url,
    customerGender: customer?.gender,
    customerAvatar: customer?.avatar.url,
    textList: call.world.recordings
      .lines(recording)
      .filter(({ text }) => text.includes(key))
      .slice(0, 3)
      .map(({ text, beginTime }) => ({ text, beginTime })),
  }
}

/**
 * A filter that is absent, empty or not an array lets everything through. Values are compared as
 * strings, so the number 2 matches the text 2.
 */
const chosen = (list: unknown, value: unknown) =>
  !Array.isArray(list) || !list.length || list.map(String).includes(String(value))

/** `userIds`: only what these people did. */
export function followRows(
  call: Call,
  customer: Customer,
  recordings: Recording[],
  userIds?: unknown,
): FollowRecord[] {
  const row = (follow: ReturnType<typeof contactsOf>[number], index: number): FollowRecord => ({
    lastFollowId: follow.id,
    customer: {
      cusName: customer.name,
      cusPhone: phoneFor(customer, call.user),
      avatar: customer.avatar.url,
      vorId: customer.vorId,
    },
    consultantName: call.world.people.find(follow.userId)?.name ?? '',
    followMethod: follow.method,
    followType: follow.type,
    followFrequency: index + 1,
    connectedState: follow.connected,
    duration: follow.duration,
    messagesNumber: follow.count,
    lastFollowTime: follow.time,
  })
  // Contacts are numbered before userIds filters them. If the first of three is by somebody else,
  // the remaining rows keep 2 and 3 as their followFrequency.
  return contactsOf(customer, recordings).flatMap((follow, index) =>
    chosen(userIds, follow.userId) ? [row(follow, index)] : [],
  )
}

export default defineService({
  'POST /staff/app/sales-center/staff/search/page': call => {
    const { body, world, session } = call
    const key = wordOf(body.keyword)
    // Phones are searched only for keywords of four or more digits: 138 looks at names alone, 1380
    // at phones too.
    const people = world.people
      .ofEstate(session.estateId)
      .filter(({ name, phone }) => name.includes(key) || (/^\d{4,}$/.test(key) && phone.includes(key)))
    // The request speaks of pageNum and pageSize but paged of page and size, so the names are
    // translated on the way in and back in the answer.
    const { content, total, page, size } = paged(people, { page: body.pageNum, size: body.pageSize })
    const list = content.map((person): StaffHit => {
      const { userId, userName: name, avatarFileId, teamName, roleName } = staffRow(person, call)
      return { userId, name, avatar: avatarFileId.url, teamName, roleName }
    })
    return { list, total, pageNum: page, pageSize: size }
  },
  'GET /vorane-audio/app/note/search': call => {
    const page = paged(notes(call, wordOf(call.query.searchKey)), call.query)
    return { ...page, content: page.content.map(recording => noteHit(call, recording)) }
  },
  'GET /vorane-audio/app/note/search-text': call => {
    const key = wordOf(call.query.searchKey)
    const { talks, recordings } = call.world
    const isSaid = ({ text }: { text: string }) => text.includes(key)
    // Narrows first to the talks that contain the word, so that lines is asked only for recordings
    // of those talks. The recording's own lines are then tested too, since textHit quotes from
    // them.
    const names = new Set(talks.names.filter(name => talks.get(name).lines.some(isSaid)))
    const found = heard(call).filter(
      recording => recording.talk && names.has(recording.talk) && recordings.lines(recording).some(isSaid),
    )
    const page = paged(found.sort(isNewer), call.query)
    return { ...page, content: page.content.map(recording => textHit(call, recording, key)) }
  },
  'POST /follow/app/follow/list': call => {
    const { body } = call
    const key = wordOf(body.keyword)
    // Of the recordings the person may hear, only those of kind follow are passed on to
    // contactsOf.
    const recordings = heard(call).filter(({ kind }) => kind === 'follow')
    // The keyword chooses customers; people, method, type and time then choose among their
    // contacts. Both time bounds are inclusive and compared as text.
    const rows = seen(call)
      .filter(customer => !key || holds(customer, key))
      .flatMap(customer => followRows(call, customer, recordings, body.userIds))
      .filter(
        row =>
          chosen(body.followMethod, row.followMethod) &&
          chosen(body.followType, row.followType) &&
          (!body.startTime || String(row.lastFollowTime) >= body.startTime) &&
          (!body.endTime || String(row.lastFollowTime) <= body.endTime),
      )
      .sort((a, b) => (String(a.lastFollowTime) < String(b.lastFollowTime) ? 1 : -1))
    return paged(rows, body)
  },
})
