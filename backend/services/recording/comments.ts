/*
 * Keeps comments on recordings as threads of remarks, tells the people concerned, and lists who
 * can be mentioned or given a share. A thread belongs either to a sentence of the talk or to the
 * recording as a whole, and an empty text marks the latter throughout. Reading and writing
 * comments pass heard, which decides on access by the audio type. A new comment is added to its
 * thread first and announced by notify afterwards.
 */
import type {
  ColleagueItem,
  CommentaryEntry,
  CommentaryThread,
  NewCommentary,
} from '../../../src/qvapp-aicard/resouce/commentApi'
import { talkNameOf } from '#backend/records/recordingRecords'
import { sendCard } from '#backend/server/news'
import { type Call, defineService, refuse } from '#backend/server/service'
import type { Person } from '#backend/world/people'
import type { RemarkThread } from '#backend/world/remarks'
import type { Recording } from '#backend/world/recordings'
import { staffRow } from '../account/directory'
import { ownRecording } from './recordings'

/** A shared recording is open to whom it was shared with, others to its consultant and the managers. */
const heard = (call: Call, id: unknown, audioType: unknown): Recording =>
  String(audioType) === '3'
    ? (call.world.recordings.find(id) ?? refuse('404', '录音不存在或已删除'))
    : ownRecording(call, id)
/**
 * Someone no longer found keeps the id and gets a substitute name, so old comments can still be
 * listed.
 */
const personOf = ({ world }: Call, id: string) => {
  const person = world.people.find(id)
  return { id, name: person?.name ?? '已离职同事', avatar: person?.avatar }
}

function threadRow(
  call: Call,
  recording: Recording,
  { id, text, startTime }: RemarkThread,
): CommentaryThread {
  // The sentence is found again by its exact beginTime. Unless it is the customer's and the
  // customer is known, the recording's consultant is named as the speaker.
  const line = call.world.recordings.lines(recording).find(({ beginTime }) => beginTime === startTime)
  const speaker = line?.role === 'customer' ? call.world.customers.find(recording.vorId) : undefined
  const name = speaker?.name ?? personOf(call, recording.userId).name
  return text
    ? { commentaryId: id, type: 2, text, startTime, userInfo: { name } }
    : { commentaryId: id, type: 1 }
}

/** Sends a chat card that opens the comment to the recording's consultant and to those it mentions. */
function notify(
  { body, user, session: { tenantId, estateId } }: Call,
  recording: Recording,
  thread: RemarkThread,
) {
  // Reads the newest remark, so the comment must have been added before this is called.
  const { toUserIds, text } = thread.remarks.at(-1)!
  // Type 3 is a shared case, whose page needs the share's id. The card opens the recording itself.
  const sourceType = String(body.audioType) === '3' ? '1' : String(body.audioType)
  // One card per person: a later entry replaces an earlier one, so a consultant who is also
  // mentioned gets the title about the mention.
  const titles = new Map([
    [recording.userId, `${user.name}评论了你的录音`],
    ...toUserIds.map(id => [id, `${user.name}在评论中提到了你`] as const),
  ])
  // Done after the map is filled, so that authors get no card even if they own the recording or
  // mention themselves.
  titles.delete(user.id)
  for (const [userId, title] of titles)
    sendCard(userId, {
      title,
      facts: { 录音: talkNameOf(recording), 评论: text.slice(0, 50) },
      button: '查看评论',
      url: '/pages/voice-detail/index',
      p: {
        id: recording.id,
        sourceType,
        sourceTypeId: recording.id,
        ...(thread.text && { beginTime: String(thread.startTime) }),
      },
      tenantId,
      estateId,
    })
}

/** Everybody but the one who asks. */
const colleagues = (call: Call, people: Person[]) =>
  people
    .filter(
      ({ id, name, enable }) => enable && id !== call.user.id && name.includes(call.body.userName ?? ''),
    )
    .map((person): ColleagueItem => staffRow(person, call))

export default defineService({
  'GET /template-center/app/v2/commentary/text/:audioId': call => {
    const recording = heard(call, call.params.audioId, call.query.audioType)
    const threads = call.world.remarks.of(recording.id)
    // The number counts remarks, not threads: two threads with three remarks and one give 4.
    return {
      commentaryList: threads.map(thread => threadRow(call, recording, thread)),
      commentaryNum: threads.reduce((sum, thread) => sum + thread.remarks.length, 0),
    }
  },
  'GET /template-center/app/v2/audio/commentary/:commentaryId': call => {
    const thread = call.world.remarks.find(call.params.commentaryId) ?? refuse('404', '评论不存在或已删除')
    // Called for its refusal only. The thread has to be found first, because it alone tells which
    // recording is meant.
    heard(call, thread.recordingId, call.query.audioType)
    return thread.remarks.map(({ userId, toUserIds, text, time }): CommentaryEntry => ({
      userInfo: personOf(call, userId),
      createTime: time,
      toUserInfoList: toUserIds.map(id => personOf(call, id)),
      text,
    }))
  },
  'POST /template-center/app/v2/audio/commentary': call => {
    const { audioType, commentaryText, commentaryInfo } = call.body as NewCommentary
    if (!commentaryText || !commentaryInfo) refuse('400', '评论内容不能为空')
    const { remarks } = call.world
    const recording = heard(call, commentaryText.audioId, audioType)
    const { commentaryId, type, startTime } = commentaryText
    // A comment on the whole recording drops any text sent along, which also sets its startTime to
    // 0 below.
    const text = type === 2 ? commentaryText.text : ''
    const comment = String(commentaryInfo.text ?? '').trim() || refuse('400', '评论内容不能为空')
    const known = commentaryId ? remarks.find(commentaryId) : undefined
    // The thread must belong to the recording that was checked. An id that finds no thread fails
    // the same comparison.
    if (commentaryId && known?.recordingId !== recording.id) refuse('404', '评论不存在或已删除')
    const thread = known ?? remarks.at(recording.id, { text, startTime: text ? Number(startTime) : 0 })
    // Splitting an empty string would give one empty id, so no mention has to become an empty
    // list.
    const toUserIds = commentaryInfo.toUserId ? commentaryInfo.toUserId.split(',') : []
    // The remark is cut to 200 characters, and the card sent next shows the first 50 of them.
    remarks.add(thread, { userId: call.user.id, toUserIds, text: comment.slice(0, 200) })
    notify(call, recording, thread)
  },

  /** Who may open the recording: its consultant, the team and the managers. */
  'POST /ai-voice/commentary/user/auth/list': call => {
    const { people, recordings } = call.world
    const { estateId, userId } = recordings.find(call.body.audioId) ?? refuse('404', '录音不存在或已删除')
    const teamId = people.find(userId)?.teamId
    // The managers are those of the recording's estate, which need not be the estate of the
    // session.
    const mayOpen = (person: Person) =>
      person.id === userId || person.teamId === teamId || people.manages(person, estateId)
    return colleagues(
      call,
      people.all.filter(person => estateId in person.roles && mayOpen(person)),
    )
  },
  'POST /ai-voice/organization/user/Info/list': call =>
    colleagues(
      call,
      call.world.people.all.filter(person => call.session.estateId in person.roles),
    ),
  'POST /ai-voice/share/case/user': ({ body, world }) => {
    const share = world.shares.find(body.caseShareRecordId) ?? refuse('404', '分享已被取消')
    if (!body.toUserIds?.length) refuse('400', '未选择分享对象')
    // Adds to those already chosen without repeating anyone: '9001' joined by 9001 and 9002 gives
    // '9001' and '9002'. Nobody is removed.
    share.toUserIds = [...new Set([...share.toUserIds, ...body.toUserIds.map(String)])]
  },
})
