/*
 * Serves the page of a single recording: its record, the address of its sound, its transcript and
 * a new attempt at transcription. Each route goes through own first, and the numeric status is
 * translated into a name before it leaves.
 */
import { audioRecord, sceneOf, transcript } from '#backend/records/recordingRecords'
import { type Call, defineService, refuse } from '#backend/server/service'
import type { Recording } from '#backend/world/recordings'
import { ownRecording, transcribe } from './recordings'

/**
 * ownRecording can still return a recycled recording, so it is refused here, with the same code as
 * one that does not exist.
 */
function own(call: Call): Recording {
  const recording = ownRecording(call, call.params.audioId)
  return recording.isRecycled ? refuse('404', '录音不存在或已删除') : recording
}

/** This service speaks of transcription only, and by name. */
const statusOf = ({ status }: Recording) =>
  ['WAIT_SUBMIT', 'PROCESSING', 'SUCCESS', 'SUCCESS', 'SUCCESS', 'FAILED', 'SUCCESS'][status]

export default defineService({
  'GET /vorane-audio/app/audios/:audioId': call => {
    const recording = own(call)
    return {
      ...audioRecord(recording),
      businessScene: sceneOf(recording),
      status: statusOf(recording),
    }
  },
  'GET /vorane-audio/audios/:audioId/source/download': call => {
    const { fileId } = own(call)
    return fileId ? { url: `/file/storage/${fileId}` } : refuse('404', '录音文件不存在')
  },
  'GET /vorane-audio/app/audios/:audioId/transcription/8': call => {
    const recording = own(call)
    return { audioId: recording.id, ...transcript(recording) }
  },
  'POST /vorane-audio/app/audios/:audioId/transcriptions/re-asr': call => {
    const recording = own(call)
    if (!recording.talk)
      return { status: 'FAILED', resultAvailable: false, errorMessage: '录音中没有识别到语音' }
    // Only a failed transcription is started again; in other states the request just reports. The
    // status is read afterwards, so the answer reflects the restart.
    if (recording.status === 5) transcribe(recording)
    return { status: statusOf(recording), resultAvailable: recording.status >= 2 }
  },
})
