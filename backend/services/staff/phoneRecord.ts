/*
 * Stores a phone recording as a note of the current user, once its file is found.
 */
import { defineService, refuse } from '#backend/server/service'
import { later, stamp } from '#backend/world/time'

export default defineService({
  'POST /ai-voice/app/phone-record/save': ({ body, user, session, files, world }) => {
    if (!files.find(body.fileId)) refuse('400', '录音文件不存在')
    // Slashes make Date read a plain date as local time instead of UTC.
    const startTime = stamp(new Date(String(body.recordTime).replaceAll('-', '/')))
    // Scaled by 1000: 90 becomes 90000.
    const duration = Number(body.recordDuration ?? body.duration) * 1000
    const estateId = body.estateId ?? session.estateId
    world.recordings.add({
      kind: 'note',
      estateId,
      userId: user.id,
      startTime,
      endTime: later(startTime, duration),
      duration,
      fileId: body.fileId,
      deviceName: '手机录音',
    })
  },
})
