/*
 * Turns the notice of an uploaded badge file into a recording, once per file. A repeated request
 * gets the id of the recording it made before; otherwise the device, the file and the times are
 * checked in that order, and nothing is added until all three pass. The new recording starts at
 * status 1 and a timer moves it on.
 */
import { keep } from '#backend/server/kept'
import { defineService, refuse } from '#backend/server/service'
import { talks } from '#backend/world/talks'
import { stamp } from '#backend/world/time'

/** Badge files by what tells them apart: sent again, a recording is the one that is there already. */
const received = keep('badge recordings', () => new Map<string, string>())

const fail: (code: string, message: string) => never = (code, message) =>
  refuse(code, message, { data: { code, message } })

export default defineService({
  'POST /vorane-audio/app/audios': ({ body, user, files, world }) => {
    const { estateId, fileId, deviceMac, sn, fileName, size, startTime, endTime } = body
    // The MAC is upper-cased here and in the device lookup, so the same badge matches in either
    // case.
    const key = [String(deviceMac).toUpperCase(), sn, fileName, startTime, size].join('|')
    const known = received.get(key)
    // The map can still name a recording that the world no longer has; the request then goes on
    // and replaces the entry.
    if (known && world.recordings.find(known)) return { uploadRecordId: known }
    const device = world.devices.all.find(({ mac }) => mac === String(deviceMac).toUpperCase())
    if (!device || device.userId !== user.id || device.estateId !== String(estateId))
      fail('DEVICE_NOT_BOUND', '该背板未绑定到当前账号')
    if (!files.find(fileId)?.complete) fail('FILE_NOT_FOUND', '录音文件不存在或未上传完成')
    // Seconds become milliseconds: a start of 100 and an end of 160 give 100000 and 160000, a
    // duration of 60000.
    const [start, end] = [startTime, endTime].map(seconds => Number(seconds) * 1000)
    // The negated comparison also refuses NaN, which a non-numeric time yields; equal times pass
    // with a duration of 0.
    if (!(end >= start)) fail('TIME_INVALID', '录音时间无效')
    const recording = world.recordings.add({
      kind: 'visit',
      estateId: String(estateId),
      userId: user.id,
      startTime: stamp(start),
      duration: end - start,
      fileId: String(fileId),
      talk: talks.bySize(Number(size)),
      status: 1,
      deviceName: '录音背板',
      sn: device.sn,
    })
    // Eight seconds later the status becomes 4 if a talk was found for the size, otherwise 5. The
    // change is made on the stored object, so add has to return that object and not a copy.
    setTimeout(() => (recording.status = recording.talk ? 4 : 5), 8_000)
    received.set(key, recording.id)
    return { uploadRecordId: recording.id }
  },
})
