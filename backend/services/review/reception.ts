/** What the first step of a guided review shows of the reception. */
import { findSummary, startRun, streamOf } from '#backend/records/summaryRuns'
import { type Call, defineService, refuse } from '#backend/server/service'
import { world } from '#backend/world'
import type { Recording } from '#backend/world/recordings'
import type { SpeechItem } from '#backend/world/speechItems'
import type { Visit } from '#backend/world/visits'
import { requireCustomer } from '../customer/customers'

/**
 * Nearly every route here starts with this. The result of requireCustomer is dropped: it is called
 * so that a caller who may not see the customer is refused before anything about the visit is
 * returned.
 */
function requireVisit(call: Call, id: unknown) {
  const visit = world.visits.find(id) ?? refuse('400', '到访记录不存在或已删除')
  requireCustomer(call, visit.vorId)
  return visit
}
const recordingsOf = (visit: Visit) => world.recordings.ofVisit(visit.id)
/**
 * The pages get 1 or 0 instead of a boolean; a visit without recordings gives 0.
 */
const hasVideo = (visit: Visit) => Number(recordingsOf(visit).some(recording => recording.hasVideo))
const points = () => world.speechItems.all.filter(({ role }) => role === 'sale')

/** The sentences in which the consultant explained one of the points. */
const explained = (recording: Recording, items: SpeechItem[]) => {
  // A hit belongs to the line that begins at exactly the same time. The set merges hits that share
  // a start, so a sentence that matches several items is returned once.
  const starts = new Set(
    items.flatMap(item => world.speechItems.hits(recording, item)).map(hit => hit.beginTime),
  )
  return world.recordings.lines(recording).filter(({ beginTime }) => starts.has(beginTime))
}
/**
 * The address is the mp4 route of the camera service, a plain file and therefore not HLS.
 */
const cameras = ['沙盘区', '洽谈区'].map(location => ({
  videoUrl: '/local-backend/documents/show-flat.mp4',
  isHls: false,
  audioStatus: true,
  location,
}))
/**
 * Dividing by 1 when the list is empty gives 0 instead of NaN.
 */
const mean = (values: number[]) => values.reduce((sum, value) => sum + value, 0) / (values.length || 1)

/** Figures by diagnosis kind, averaged over receptions. */
function figures(visits: Visit[]): Record<number, number> {
  // The part of all points that came up in at least one recording of the visit. A point explained
  // twice counts once: 3 of 12 points give 0.25, which becomes 25 below.
  const explainedShare = (visit: Visit) =>
    points().filter(item => recordingsOf(visit).some(one => explained(one, [item]).length)).length /
    points().length
  // The keys are the scoringType values that diagnosis reads: 3 is the customer's service score, 6
  // the length in minutes, 4 the percentage of points explained. A missing service score enters
  // the mean as 0.
  return {
    3: mean(visits.map(({ vorId }) => world.customers.find(vorId)?.serviceScore ?? 0)),
    6: mean(visits.map(visit => world.visits.duration(visit) / 60_000)),
    4: mean(visits.map(visit => explainedShare(visit) * 100)),
  }
}

function diagnosis(call: Call) {
  const visit = requireVisit(call, call.body.visitId)
  if (!visit.recordingIds.length) return []
  const isRecorded = ({ recordingIds }: Visit) => recordingIds.length > 0
  // The yardstick is the mean of at most 20 recorded visits of the same estate, taken in the order
  // the world lists them.
  const usual = figures(world.visits.ofEstate(visit.estateId).filter(isRecorded).slice(0, 20))
  // Type 1 measures this visit alone; any other type averages all recorded visits of the customer.
  const own = figures(
    call.body.type === 1 ? [visit] : world.visits.ofCustomer(visit.vorId).filter(isRecorded),
  )
  return [3, 6, 4].map(scoringType => {
    // The rounded score is only for display and for the check on missing figures; the ratio below
    // uses the exact values.
    const score = Math.round(own[scoringType])
    // A figure that is missing compares with nothing.
    if (!score || !usual[scoringType]) return { scoringType, score, compareDiff: null, rise: null }
    // An own figure of 45 against a usual 36 gives 1.25, so compareDiff is 25 and rise is true.
    // With 27 against 36 the ratio is 0.75: again 25, but rise is false.
    const ratio = own[scoringType] / usual[scoringType]
    return { scoringType, score, compareDiff: Math.round(Math.abs(ratio - 1) * 100), rise: ratio >= 1 }
  })
}

/**
 * Entries are the user's id, a space and the sentence's id, so an endorsement counts for one user
 * only. They live in memory and end with the process.
 */
const endorsed = new Set<string>()

export default defineService({
  'POST /ai-voice/visit-score/card/mom-info': diagnosis,
  'POST /panke/panke/sop/v3/detail/:visitId': call => ({
    hasVideo: hasVideo(requireVisit(call, call.params.visitId)),
  }),
  'GET /ai-voice/visit/audios/:visitId': call => ({
    audios: recordingsOf(requireVisit(call, call.params.visitId)).map(({ id, duration, hasVideo }) => ({
      id,
      duration,
      hasVideo: Number(Boolean(hasVideo)),
    })),
  }),
  'GET /ai-voice/standard/rhetoric/rhetoric-comparison-feedback-by-visitId': call => {
    const visit = requireVisit(call, call.query.visitId)
    const linesOf = (items: SpeechItem[]) =>
      recordingsOf(visit).flatMap(recording => explained(recording, items))
    const heard = points().filter(item => linesOf([item]).length)
    // Groups keep the order in which their first heard point appears. They are built from heard
    // points alone, so items[0] exists in each.
    return [...new Set(heard.map(({ group }) => group))].map(group => {
      // The whole group goes to linesOf in one call, so a sentence that matches two of its points
      // adds its time once per recording, not twice.
      const items = heard.filter(item => item.group === group)
      return {
        id: items[0].id,
        rhetoricContext: group,
        hasVideo: hasVideo(visit),
        rhetoricComparisonProofTime: linesOf(items).reduce(
          (sum, line) => sum + line.endTime - line.beginTime,
          0,
        ),
        children: items.map(({ name }) => ({ rhetoricContext: name })),
      }
    })
  },
  'POST /ai-voice/standard/rhetoric/rhetoric-comparison/cut': call => {
    // The id may be that of any item in a group, such as the first one sent by the comparison
    // route. It is widened to all points of that group.
    const items = points().filter(
      ({ group }) => group === world.speechItems.find(call.body.rhetoricId)?.group,
    )
    const detail = recordingsOf(requireVisit(call, call.body.visitId)).map(recording => ({
      audioId: recording.id,
      url: `/file/storage/${recording.fileId}`,
      data: explained(recording, items).map(({ text, beginTime, endTime }) => ({
        beginTime,
        endTime,
        haveVideo: Boolean(recording.hasVideo),
        transcript: [{ text, beginTime, endTime, consultantTraces: recording.hasVideo ? cameras : [] }],
      })),
    }))
    return { detail }
  },
  'POST /panke/panke/new/sop/getGoldenContentByAudioId': call => {
    const recording = world.recordings.find(call.body.audioId) ?? refuse('404', '录音不存在或已删除')
    // The request names only a recording, so access is checked through its visit and that visit's
    // customer.
    requireVisit(call, recording.visitId)
    // filter has already made a new array, so sorting in place leaves the recording's own lines in
    // order. The two longest sentences are kept.
    return explained(recording, points())
      .sort((a, b) => b.text.length - a.text.length)
      .slice(0, 2)
      .map(({ text, beginTime }) => {
        // Built from the recording and the start time, the id comes out the same on each request,
        // which lets a stored endorsement be found again.
        const id = `${recording.id}-${beginTime}`
        const isEndorsed = endorsed.has(`${call.user.id} ${id}`)
        // A joint search does not tell which point matched, so each point is tried by itself
        // against this sentence.
        const tags = points()
          .filter(item => explained(recording, [item]).some(line => line.beginTime === beginTime))
          .map(({ name }) => name)
        return {
          id,
          content: text,
          tags: tags.slice(0, 2),
          currentUserAcceptCode: isEndorsed ? 4 : 3,
          currentUserAcceptRemark: isEndorsed ? '取消认可' : '认可',
        }
      })
  },
  'POST /panke/panke/sop/createGoldenAnalysisTask': call => void requireVisit(call, call.body.visitId),
  'POST /panke/panke/new/sop/goldenContentAccept': ({ body, user }) =>
    void endorsed[body.acceptStatus === 3 ? 'add' : 'delete'](`${user.id} ${body.goldenId}`),
  'PUT /template-center/app/aide/v2/reanalyse': call => {
    const summary = findSummary(call.body.id) ?? refuse('404', '总结不存在或已删除', { status: 404 })
    // A summary leads to its customer through the recording in bizId. The check has to come before
    // startRun, or a refused caller would still start a run.
    requireCustomer(call, world.recordings.find(summary.bizId)?.vorId)
    return streamOf(startRun(summary).runId, call.request)
  },
})
