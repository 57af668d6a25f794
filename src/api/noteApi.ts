/** What can be done with a recording itself. */
import { POST, PUT } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'

const prefix = `${servicePrefixes.VORANE_AUDIO}/app`

export const moveAudiosToRecycle = (idList: string[]) =>
  POST({ url: `${prefix}/note/recycle`, params: { idList } })

/** The name under which it is shown. */
export const changeShowName = (params: { id: string; showName: string }) =>
  POST({ url: `${prefix}/audio/change-show-name`, params })

/** Times "YYYY-MM-DD HH:mm:ss". */
export interface RecordingCutRequest {
  id: string
  endTime: string
  startTime: string
}
/** Shortens it for good; the server analyses it anew. */
export const cutRecording = (params: RecordingCutRequest) => PUT({ url: `${prefix}/note/cut`, params })
