/** Requests of this page alone. */
import { GET, POST, type HttpRequestOptions } from '@/qv-base/http/http'
import { servicePrefixes } from '@/qv-base/http/servicePrefixes'

export interface VideoDevice {
  deviceId: string
  deviceName: string
}
/**
 * Lets a caller choose how a failure shows: as a toast, as a rejection or neither.
 */
type Options = Pick<HttpRequestOptions, 'isShowToast' | 'isReject'>

const videos = `${servicePrefixes.TEMPLATE}/app/v2/api/video`
/**
 * The source link below spells out its own path, since that has no `/app` part.
 */
const recordings = `${servicePrefixes.VORANE_AUDIO}/app`

/**
 * No toast on failure: the caller has to deal with it.
 */
export const getVideoDevices = () =>
  GET<VideoDevice[]>({ url: `${videos}/supported-devices`, isShowToast: 'none' })
/** Returns the address of the stream. */
export const getVideoPlayback = (params: {
  deviceId: string
  speed: number
  startTime: string
  endTime: string
  audioId?: string
}) => POST<string>({ url: `${videos}/playback`, params })
/**
 * `url` is the address of the stream that `getVideoPlayback` returned.
 */
export const setVideoSpeed = (params: { speed: number; url: string }) =>
  POST({ url: `${videos}/speed`, params, isShowToast: 'none' })
/**
 * A failed close neither rejects nor shows a toast, so a caller can go on without catching it.
 */
export const closeVideo = (url: string) =>
  POST({ url: `${videos}/close`, params: { url }, isReject: false, isShowToast: 'none' })

/**
 * The id is encoded because it is one part of the path: a slash in it would otherwise address
 * something else. `options` come last.
 */
export const getRecordingCenterDetail = (audioId: string, options?: Options) =>
  GET<Record<string, any>>({
    url: `${recordings}/audios/${encodeURIComponent(audioId)}`,
    params: { type: 8 },
    ...options,
  })
/** A playable link. */
export const getRecordingSource = (audioId: string, options?: Options) =>
  GET<{ url: string }>({
    url: `${servicePrefixes.VORANE_AUDIO}/audios/${encodeURIComponent(audioId)}/source/download`,
    ...options,
  })
export const getRecordingTranscription = (audioId: string, options?: Options) =>
  GET<Record<string, any>>({
    url: `${recordings}/audios/${encodeURIComponent(audioId)}/transcription/8`,
    ...options,
  })
/**
 * `status` is unknown, so a caller must check it before use.
 */
export const retryRecordingTranscription = (audioId: string, options?: Options) =>
  POST<{ status: unknown; resultAvailable?: boolean; errorMessage?: string }>({
    url: `${recordings}/audios/${encodeURIComponent(audioId)}/transcriptions/re-asr`,
    ...options,
  })
