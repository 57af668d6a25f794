/** Sale notes, their recycle bin and uploads, and the list of recording files. */
import type { NoteUploadItem } from '@/qvapp-aicard/saleNote/api'
import {
  badgeFileRow,
  previewVisitCard,
  recordingFileRow,
  visitsOfRecording,
  warnCountOf,
} from '#backend/records/recordingFiles'
import { talkNameOf } from '#backend/records/recordingRecords'
import { keep } from '#backend/server/kept'
import { type Call, applyEdit, defineService, paged, refuse } from '#backend/server/service'
import { analysisModels } from '#backend/world/models'
import type { Recording } from '#backend/world/recordings'
import { day, msOf } from '#backend/world/time'
import { ownRecording, recordingsSeen } from './recordings'

const feedbacks = keep<object[]>('upload feedback', () => [])
/**
 * Turns a missing value into an empty list and a single id into a list of one.
 */
const ids = (list: unknown) => [list ?? []].flat() as string[]
/**
 * An empty filter lets everything through and never computes the value. Otherwise the filter is a
 * comma-separated list compared as text: '1,5' takes the statuses 1 and 5, and 'true' takes a true
 * value.
 */
const allows = (wanted: unknown, value: () => unknown) =>
  !wanted || String(wanted).split(',').includes(String(value()))

/**
 * Applies the filters that the list pages share. The keyword may be part of the talk's name or of
 * the customer's name or phone; an empty one is contained in any text and so excludes nothing.
 */
function matching({ body, world }: Call, recordings: Recording[], keyword?: unknown) {
  const key = String(keyword ?? '').trim()
  return recordings.filter(recording => {
    const customer = world.customers.find(recording.vorId)
    return (
      [talkNameOf(recording), customer?.name, customer?.phone].some(text => text?.includes(key)) &&
      allows(ids(body.moreAudioStatus).join(), () => recording.status) &&
      // Status 2 asks for recordings with a transcript, analysed or not.
      (body.status !== 2 || ![0, 1, 5].includes(recording.status)) &&
      allows(body.hasBind, () => Boolean(recording.visitId)) &&
      allows(body.visitGroup, () => visitsOfRecording(recording).length > 1) &&
      allows(body.warn, () => warnCountOf(recording) > 0)
    )
  })
}

/**
 * Keeps only recordings of visits, out of those the caller may hear. An empty userId means no
 * filter by person, which the recycle bin uses to reach the third parameter.
 */
const badgeRecordings = (call: Call, userId?: string, isRecycled = false) =>
  recordingsSeen(call, isRecycled).filter(one => one.kind === 'visit' && allows(userId, () => one.userId))

/**
 * Filters first, then pages, then builds rows, so the total counts all matches while rows are made
 * only for the page shown.
 */
function pageOf(call: Call, recordings: Recording[], keyword?: unknown, rowOf = recordingFileRow) {
  const page = paged(matching(call, recordings, keyword), call.body)
  return { ...page, content: page.content.map(recording => rowOf(recording, call.user)) }
}

/**
 * Checks the whole list before the caller changes anything: one recording that is not in the bin
 * refuses them all. An empty list passes and does nothing.
 */
function recycled(call: Call) {
  const recordings = ids(call.body.idList).map(id => ownRecording(call, id))
  return recordings.every(one => one.isRecycled && !one.isDeleted)
    ? recordings
    : refuse('400', '该录音不在回收站中')
}

/**
 * Both feedback routes are GET, so the form arrives in the query and not in the body.
 */
function takeFeedback({ query, user }: Call) {
  if (!query.feedBackUserName || !query.feedBackPhone) refuse('400', '请填写姓名和电话')
  feedbacks.push({ ...query, userId: user.id })
}

export default defineService({
  'POST /vorane-audio/app/note/page': call =>
    pageOf(call, badgeRecordings(call, call.body.userId), call.body.cusKeyword),
  'POST /ai-voice/app/audio/page': call => pageOf(call, badgeRecordings(call), call.body.key, badgeFileRow),
  'POST /vorane-audio/app/note/recycle/page': call => pageOf(call, badgeRecordings(call, '', true)),
  'POST /vorane-audio/app/note/recycle/restore': call =>
    recycled(call).forEach(one => (one.isRecycled = false)),
  'POST /vorane-audio/app/note/recycle/delete': call => {
    for (const recording of recycled(call)) {
      // The visits are released first; otherwise they would stay bound to a recording that
      // ownRecording no longer gives out.
      for (const visit of visitsOfRecording(recording)) call.world.recordings.unbind(recording, visit)
      // Only a flag is set. The record stays in the world, where shares can still look it up and
      // find it deleted.
      recording.isDeleted = true
    }
  },

  'POST /vorane-audio/audio/edit/valid': call => {
    const { id, hasValid, invalidReason } = call.body
    // Compared as text, so both 0 and '0' mark the recording as invalid; anything else marks it as
    // valid.
    const isInvalid = String(hasValid) === '0'
    if (isInvalid && !invalidReason) refuse('400', '请输入备注')
    applyEdit(ownRecording(call, id), { isInvalid, invalidReason })
  },

  'GET /vorane-audio/app/note/uploading': ({ world, user, session }) =>
    world.virtualVisits
      .ofUser(user.id, session.estateId)
      .filter(one => one.endTime && !one.isIgnored && Date.now() - msOf(one.endTime) < 14 * day)
      .filter(one => one.state === 'IN_SYNC' || one.noAudioReason)
      .map(({ receptionId, startTime, endTime, state, noAudioReason, recordingIds }): NoteUploadItem => {
        const allDuration = msOf(endTime) - msOf(startTime)
        // An end that lies in the future would give a negative wait, so it counts as zero.
        const waitDuration = Math.max(0, Date.now() - msOf(endTime))
        // Adds up the fragments that arrived. An id without a recording adds nothing.
        const recorded = recordingIds.reduce((sum, id) => sum + (world.recordings.find(id)?.duration ?? 0), 0)
        // A 60 minute reception that ended 10 minutes ago shows 10 minutes uploaded; after two
        // hours it stays at 60 * 0.8 = 48. Rows that are not in sync got here through their
        // noAudioReason, so they have either no audio or an incomplete one, and show what was
        // really recorded.
        return {
          id: receptionId,
          userName: user.name,
          startVisitTime: startTime,
          endVisitTime: endTime,
          waitDuration,
          allDuration,
          // A slow upload stalls before its last fragment.
          nowUploadDuration: state === 'IN_SYNC' ? Math.min(waitDuration, allDuration * 0.8) : recorded,
          audioStatus: state === 'IN_SYNC' ? '' : state === 'NO_AUDIO' ? 'NO_AUDIO' : 'INCOMPLETE_AUDIO',
          abnormalAudioReason: noAudioReason,
        }
      }),
  'GET /vorane-audio/app/note/one-audio/no-upload/feed-back': takeFeedback,
  'GET /vorane-audio/app/note/more-audio/no-upload/feed-back': takeFeedback,

  'POST /ai-voice/visit/detail-info': ({ body, world, user, session }) =>
    ids(body).map(id => {
      const visit = world.visits.find(id)
      // An unknown id has no estateId to match, so it gets the same answer as a visit of another
      // project. One such id refuses the whole request.
      if (visit?.estateId !== session.estateId) return refuse('404', '来访单不存在')
      // Models that are switched off are not offered, even if they fit the visit.
      const available = analysisModels.ofVisit(visit).filter(({ isOff }) => !isOff)
      return {
        customerInfoVO: previewVisitCard(visit, user),
        analyzeModels: available.map(({ id, modelCategory }) => ({ modelId: id, modelCategory })),
      }
    }),
  'POST /ai-voice/audio/visit-groups': call =>
    ids(call.body)
      .map(id => ownRecording(call, id))
      .filter(({ visitId }) => visitId)
      .map(recording => ({
        audioInfo: {
          ...recordingFileRow(recording, call.user),
          audioTime: `${recording.startTime.slice(5, 16)}-${recording.endTime.slice(11, 16)}`,
        },
        customerInfoVOList: visitsOfRecording(recording).map(visit => previewVisitCard(visit, call.user)),
      })),
})
