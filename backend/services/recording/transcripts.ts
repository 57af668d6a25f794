/** The badge module's own transcript pages. */
import type { BadgeAudioDetail } from '@/api/audioApi'
import type { SharedAudio } from '@/qvapp-aicard/resouce/api'
import { recordingFileRow, visitsOfRecording } from '#backend/records/recordingFiles'
import { talkNameOf } from '#backend/records/recordingRecords'
import { defineService, refuse } from '#backend/server/service'
import { world } from '#backend/world'
import type { Recording } from '#backend/world/recordings'
import { ownRecording, recordingsSeen } from './recordings'

/**
 * Builds what the badge page and the shared page have in common. A recording without a file gets a
 * null fileUrl rather than a path with no file id. The role 'sale' becomes -1 and every other role
 * 0. No access is checked here, so a route has to settle which recording it may show before it
 * calls this.
 */
const playable = (recording: Recording) => ({
  userHeadUrl: world.people.find(recording.userId)?.avatar,
  fileUrl: recording.fileId ? { url: `/file/storage/${recording.fileId}` } : null,
  transcriptList: world.recordings.lines(recording).map(({ beginTime, endTime, role, text }) => ({
    beginTime,
    endTime,
    text,
    role: role === 'sale' ? -1 : 0,
  })),
})

export default defineService({
  'GET /ai-voice/app/audio/detail': (call): BadgeAudioDetail => {
    const recording = ownRecording(call, call.query.id)
    if (recording.isRecycled) refuse('404', '录音不存在或已删除')
    const { status, userList, userId, userName, startTime } = recordingFileRow(recording, call.user)
    const visitIds = visitsOfRecording(recording).map(({ id }) => id)
    return { ...playable(recording), status, userList, userId, userName, startTime, visitIds }
  },
  'GET /ai-voice/app/audio/adjacent': call => {
    const recording = ownRecording(call, call.query.audioId)
    // Neighbours are looked for only among visit recordings of the same user, so a caller who sees
    // several people's recordings stays with one of them while paging.
    const own = recordingsSeen(call).filter(
      ({ kind, userId }) => kind === 'visit' && userId === recording.userId,
    )
    // indexOf compares by identity: the recording must be the same object in both lookups, not an
    // equal copy.
    const index = own.indexOf(recording)
    // A recording of another kind is not in the list and gets 0 on both sides; unchecked, index -1
    // would make own[0] its next. The ends of the list give 0 too: at index 0 of three, pre is 0
    // and next is the id at index 1.
    return index < 0 ? { pre: 0, next: 0 } : { pre: own[index - 1]?.id ?? 0, next: own[index + 1]?.id ?? 0 }
  },
  /** `valueId` is a speech item, `bizId` a visit or a customer. */
  'GET /ai-voice/audio/nlp/panke-pro-hits': call => {
    const { valueId, bizId } = call.query
    const item = world.speechItems.all.find(({ id }) => id === valueId)
    if (!item) return []
    // Without a bizId the filter lets nothing through, so the answer is an empty list.
    return recordingsSeen(call)
      .filter(({ visitId, vorId }) => bizId && [visitId, vorId].includes(bizId))
      .map(recording => ({
        audioId: recording.id,
        id: item.id,
        key: item.name,
        val: item.name,
        modelId: item.id,
        hitItemList: world.speechItems.hits(recording, item),
      }))
  },
  'GET /ai-voice/open-api/page/audio-info': ({ query }): SharedAudio => {
    const share = world.shares.byToken(query.token)
    // The token alone does not open a recording: the audioId in the address has to belong to the
    // same share.
    if (!share || share.id !== query.audioId) return refuse('404', '链接已失效')
    const recording = world.recordings.find(share.recordingId)!
    if (recording.isRecycled) refuse('404', '录音不存在或已删除')
    const { startTime, endTime, duration } = recording
    const userName = world.people.find(recording.userId)?.name
    const sound = playable(recording)
    // The filtered transcriptList must follow the spread to replace the full one. A line has to
    // lie wholly within the share: with 10000 to 20000, a line from 9000 to 12000 is left out. A
    // share without an endTime keeps all lines.
    return {
      ...sound,
      transcriptList: sound.transcriptList.filter(
        line => !share.endTime || (line.beginTime >= share.beginTime && line.endTime <= share.endTime),
      ),
      shareInfo: {
        id: share.id,
        audioName: share.remark || talkNameOf(recording),
        userName,
        startTime,
        endTime,
        duration,
      },
    }
  },
})
