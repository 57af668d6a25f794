/*
 * Renames, recycles and cuts recordings, names their speakers, and chooses the models for visits.
 * Recordings are reached through ownRecording and visits through visitOf, which refuse before
 * anything is changed on that object. A cut is the longest path: the sound is cut first, then the
 * recording's times follow, and finally the old summary is forgotten and the transcription started
 * again.
 */
import { type Call, defineService, refuse } from '#backend/server/service'
import { analysisModels } from '#backend/world/models'
import type { Recording } from '#backend/world/recordings'
import { ownRecording, transcribe } from './recordings'

/** What people do with recordings, and the models that judge them. */
const visitOf = ({ world, user }: Call, id: unknown) => {
  const visit = world.visits.find(id) ?? refuse('404', '来访单不存在')
  if (visit.userId !== user.id && !world.people.manages(user, visit.estateId))
    refuse('403', '暂无权限操作该来访单')
  return visit
}

/** The sound from one moment to another: its bytes are spread evenly. */
async function cutSound({ files }: Call, recording: Recording, from: number, to: number) {
  const size = files.find(recording.fileId)?.size ?? 0
  // Bytes follow time in proportion. In a recording of 60000 ms and 960000 bytes, 15000 to 30000
  // ms becomes bytes 240000 to 479999; the end of a range header is inclusive, hence the minus one
  // there.
  const place = (ms: number) => Math.floor((ms / recording.duration) * size)
  const request = new Request('http://localhost', {
    headers: { range: `bytes=${place(from)}-${place(to) - 1}` },
  })
  const bytes = await files.serve(recording.fileId, request).arrayBuffer()
  return files.save(new File([bytes], `${recording.name}.mp3`, { type: 'audio/mpeg' }))
}

export default defineService({
  'GET /ai-voice/audio/text:speakers/:audioId': call => {
    const { world, params } = call
    const recording = ownRecording(call, params.audioId)
    return {
      [-1]: world.people.find(recording.userId)?.name ?? '销售顾问',
      0: world.customers.find(recording.vorId)?.name ?? '客户',
    }
  },
  'POST /vorane-audio/app/note/recycle': call => {
    // Accepts one id or a list. All are looked up before the first is marked, so one refusal
    // recycles none.
    const recordings = [call.body.idList ?? []].flat().map(id => ownRecording(call, id))
    for (const recording of recordings) recording.isRecycled = true
  },
  'POST /vorane-audio/app/audio/change-show-name': call => {
    const showName = String(call.body.showName ?? '').trim()
    if (!showName) refuse('400', '请输入新名称')
    ownRecording(call, call.body.id).showName = showName
  },
  'PUT /vorane-audio/app/note/cut': async call => {
    const { id, startTime, endTime } = call.body
    const recording = ownRecording(call, id)
    // The outer ends may be equal to those of the recording, but the cut cannot be empty. A
    // missing time makes a comparison false and is refused.
    if (!(recording.startTime <= startTime && startTime < endTime && endTime <= recording.endTime))
      refuse('400', '剪辑时间不在录音范围内')
    // Places and sound are worked out while the recording still has its old times; cutSound
    // divides by the old duration.
    const [from, to] = [startTime, endTime].map(time => call.world.recordings.placeOf(recording, time))
    if (recording.fileId) recording.fileId = (await cutSound(call, recording, from, to)).id
    // cutFrom adds up over repeated cuts: after a cut at 60000, another at 30000 within the rest
    // gives 90000.
    Object.assign(recording, {
      startTime,
      endTime,
      duration: to - from,
      cutFrom: (recording.cutFrom ?? 0) + from,
    })
    call.world.summaries.forget(recording.id)
    transcribe(recording)
  },

  'GET /ai-voice/model/available/list': () => analysisModels.available(),
  'POST /ai-voice/visit/analyze': call => {
    const modelIds = [call.body.modelIds ?? []].flat().map(String)
    // One unavailable model refuses the whole request before any visit gets a choice. An empty
    // list passes and is handed on as it is.
    if (modelIds.some(id => !analysisModels.available().some(model => model.id === id)))
      refuse('400', '所选模型已停用')
    for (const id of [call.body.ids ?? []].flat()) analysisModels.choose(visitOf(call, id), modelIds)
  },
})
