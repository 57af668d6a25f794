import type { BindGroupAudioRequest } from '@/qvapp-aicard/receive/api'
import { talkNameOf } from '#backend/records/recordingRecords'
import { requireReception, virtualVisitRecord } from '#backend/records/virtualVisitRecords'
import { type Call, defineService, paged, refuse } from '#backend/server/service'
import { day, hour, msOf, stamp } from '#backend/world/time'
import type { BadgeReception } from '#backend/world/virtualVisits'
import type { Visit } from '#backend/world/visits'

/** Giving recordings to visitors who were registered while the badge recorded somebody else. */

const own = ({ world, user, session }: Call) => world.virtualVisits.ofUser(user.id, session.estateId)
/**
 * Stamps are compared as text, so an empty endTime is less than the limit and the reception drops
 * out.
 */
const endedWithin = (ms: number) => (one: BadgeReception) => one.endTime > stamp(Date.now() - ms)
const hosts = (call: Call) => own(call).filter(one => one.state !== 'NO_AUDIO' && endedWithin(day)(one))

function todosOf({ world, user }: Call, receptions: BadgeReception[]) {
  // toReversed makes a copy, so the caller's array keeps its order. A visitor's proposed slice
  // ends with the reception, not with the next arrival: for visitors at 10:10 and 10:30 in a
  // reception that ends at 11:00, the proposals overlap from 10:30 on.
  const todoInfoList = receptions
    .toReversed()
    .map(reception => ({
      relevanceVisit: {
        ...virtualVisitRecord(reception, user),
        preCutStartTime: reception.startTime,
        preCutEndTime: reception.endTime,
      },
      visitList: world.virtualVisits.visitorsDuring(reception).map(visit => ({
        ...virtualVisitRecord(visit, user),
        preCutStartTime: visit.startTime,
        preCutEndTime: reception.endTime,
      })),
    }))
    .filter(({ visitList }) => visitList.length)
  // Having nothing to do is answered with undefined rather than an empty list; the count route
  // turns that into 0.
  return todoInfoList.length ? { todoInfoList } : undefined
}

/**
 * A reception can exist without a visit order behind its id, so the second lookup refuses what the
 * first one accepted.
 */
const requireVisit = (call: Call, receptionId: unknown): Visit =>
  call.world.visits.find(requireReception(call, receptionId).id) ?? refuse('400', '来访单不存在')

function bindGroup(call: Call<BindGroupAudioRequest>) {
  const { world, body } = call
  const host = requireReception(call, body.virtuallyVisitId)
  const recording =
    world.recordings.find(host.recordingIds[0]) ?? refuse('400', '录音尚未同步完成，请稍后再试')
  // All visits are resolved and all times checked before the loop writes anything, so a refused
  // slice leaves no other slice bound.
  const slices = (body.bindAudioReq ?? []).map(item => ({
    ...item,
    visit: requireVisit(call, item.virtuallyVisitId),
  }))
  // Written as a negation so that a missing time is refused too: a comparison with undefined is
  // false.
  if (slices.some(slice => !(slice.startVisitTime < slice.endVisitTime))) refuse('400', '录音时段无效')
  const placeOf = (time: string) => world.recordings.placeOf(recording, time)
  for (const { visit, startVisitTime: startTime, endVisitTime: endTime } of slices) {
    // The host's own slice waits until after the loop. The other slices are measured against the
    // recording and copied from it, and the host's step overwrites its times, cutFrom and
    // duration.
    if (visit === host) continue
    const [from, to] = [placeOf(startTime), placeOf(endTime)]
    // A slice as long as the whole recording needs no copy; the visitor gets the recording itself.
    if (to - from === recording.duration) world.recordings.bind(recording, visit)
    else {
      const { id: _id, name: _name, ...source } = recording
      // cutFrom counts from the start of the uncut sound, so an earlier cut is added. With cutFrom
      // 600000, a slice from 300000 to 900000 gets cutFrom 900000 and duration 600000.
      const slice = { startTime, endTime, cutFrom: (recording.cutFrom ?? 0) + from, duration: to - from }
      world.recordings.add({ ...source, ...slice, visitId: visit.id, vorId: visit.vorId })
    }
    Object.assign(visit, { state: 'DONE', noAudioReason: '', endTime })
  }
  const own = slices.find(({ visit }) => visit === host)
  // Without a slice for the host, the recording is not shortened and the host keeps its times.
  if (!own) return
  const times = { startTime: own.startVisitTime, endTime: own.endVisitTime }
  const [from, to] = [placeOf(times.startTime), placeOf(times.endTime)]
  Object.assign(recording, times, { cutFrom: (recording.cutFrom ?? 0) + from, duration: to - from })
  Object.assign(host, times)
}

export default defineService({
  'GET /vorane-audio/app/virtually/visit/virtually-today-todo:all': call => todosOf(call, hosts(call)),
  'GET /vorane-audio/app/virtually/visit/virtually-today-todo-count': call =>
    todosOf(call, hosts(call))?.todoInfoList.length ?? 0,
  /** Asked with the recorded reception, or with that of a visitor who came during it. */
  'GET /vorane-audio/app/virtually/visit/virtually-today-todo/:id': call => {
    const { virtualVisits } = call.world
    const asked = virtualVisits.find(call.params.id)
    // Compares objects, not ids. If nothing was found for the id, asked equals no host and no
    // visitor, and the answer is undefined.
    const concerns = (host: BadgeReception) =>
      host === asked || virtualVisits.visitorsDuring(host).some(visit => visit === asked)
    return todosOf(call, hosts(call).filter(concerns))
  },
  'GET /vorane-audio/app/virtually/visit/virtually-big-audio': call =>
    own(call)
      .filter(endedWithin(7 * day))
      .filter(one => one.recordingIds.length && msOf(one.endTime) - msOf(one.startTime) > 3 * hour)
      .map(one => virtualVisitRecord(one, call.user)),
  'POST /ai-voice/app/virtually/visit/group-bind-audios': bindGroup,

  'GET /ai-voice/app/virtually/visit/colleague-reception': call => {
    const visit = requireVisit(call, call.query.id)
    const colleague =
      call.world.people.consultants(visit.estateId).find(({ id }) => id === call.query.userId) ??
      refuse('400', '该同事不在本项目')
    if (colleague.id === visit.userId) refuse('400', '请选择其他同事')
    // A visit that already ended keeps its end; one still open ends now, as it passes to the
    // colleague.
    Object.assign(visit, {
      userId: colleague.id,
      endTime: visit.endTime || stamp(),
      noAudioReason: 'NO_OPEN',
    })
  },
  'POST /ai-voice/app/visit/virtually-can-bind-audios': ({ world, user, session, body }) => {
    const visits = world.visits.ofEstate(session.estateId)
    // Recordings already on this visit are not offered again. For an unknown visit the list is
    // empty and excludes nothing.
    const taken = world.visits.find(body.visitId)?.recordingIds ?? []
    const found = world.recordings
      .ofEstate(session.estateId)
      .filter(
        one => one.kind === 'visit' && one.userId === user.id && !one.isRecycled && !taken.includes(one.id),
      )
      .filter(({ startTime }) => startTime >= body.startTime && startTime <= body.endTime)
      .sort((a, b) => b.startTime.localeCompare(a.startTime))
    const page = paged(found, body)
    // The visit's own recordings were filtered out above, so otherVisitCount speaks of other
    // visits in the estate. A recording with no talk, or a quiet one, counts as not valid.
    const content = page.content.map(recording => ({
      id: recording.id,
      name: talkNameOf(recording),
      hasValid: recording.talk && recording.talk !== 'quiet' ? 1 : 0,
      otherVisitCount: visits.filter(({ recordingIds }) => recordingIds.includes(recording.id)).length,
      startTime: recording.startTime,
      endTime: recording.endTime,
      duration: recording.duration,
      user: { id: user.id, name: user.name, avatar: user.avatar },
    }))
    return { ...page, content }
  },
  'POST /ai-voice/app/virtually/visit/virtually-bind-audios': call => {
    const { world, body, user } = call
    const visit = requireVisit(call, body.virtuallyVisitId)
    // Each id is resolved, and the owner of each recording checked, before the first one is bound.
    const audios = ((body.audioIds ?? []) as string[]).map(
      id => world.recordings.find(id) ?? refuse('400', '录音不存在'),
    )
    if (!audios.length) refuse('400', '请选择录音')
    if (audios.some(({ userId }) => userId !== user.id)) refuse('403', '只能绑定自己的录音')
    for (const recording of audios) world.virtualVisits.bindRecording(recording, visit)
  },
})
