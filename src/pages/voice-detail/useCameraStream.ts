/*
 * Opens a playback stream of one camera from a given moment and gives the page its address,
 * loading state and warning. Requests may overtake one another, so an answer is used if it is
 * still the latest. The address that is open is remembered apart from the one shown, because the
 * server has to be told when it is left: on a change of stream, on stop and when the scope ends.
 */
import { onScopeDispose, ref } from 'vue'
import { useLatest } from '@/composables/useLatest'
import { logNote, reportError } from '@/platform/log'
import { formatDate, toTimestampMs } from '@/utils/date'
import { closeVideo, getVideoPlayback, setVideoSpeed, type VideoDevice } from './api'

export interface CameraStreamOptions {
  /** "1": there is no stream; "preview": of no recording yet. */
  audioType?: string
  audioStartTime?: string
  audioEndTime?: string
  audioRate?: number
  audioId?: string
}
/**
 * Milliseconds asked for beyond the end of the recording, here 100 seconds.
 */
const afterEnd = 100_000

/** The stream of one camera from one moment on. A stream that is left is closed on the server. */
export function useCameraStream(options: CameraStreamOptions, device: () => VideoDevice | undefined) {
  const url = ref('')
  const warningMsg = ref('')
  const loading = ref(false)
  /** The moment at which the stream begins, in ms. */
  const startsAt = ref(0)
  const { begin, invalidate } = useLatest()
  // Outlives the emptying of url while a new request runs, so the old stream can still be closed
  // afterwards.
  let opened = ''

  const leave = (stream: string) => void (stream && closeVideo(stream))

  /** `from` in ms; without it the beginning of the recording. */
  async function getVideoUrl(from = toTimestampMs(options.audioStartTime)) {
    const deviceId = device()?.deviceId
    if (!deviceId) return
    const isLatest = begin()
    url.value = warningMsg.value = ''
    loading.value = true
    let stream = ''
    try {
      // Type "1" skips the request; the address stays empty and ends in the warning below.
      if (options.audioType !== '1') {
        const { data } = await getVideoPlayback({
          deviceId,
          speed: options.audioRate || 1,
          startTime: formatDate(from),
          endTime: formatDate(toTimestampMs(options.audioEndTime) + afterEnd),
          audioId: options.audioType === 'preview' ? undefined : options.audioId,
        })
        stream = data || ''
      }
    } catch (error) {
      reportError('video stream', error)
      // A newer request owns the loading state and the warning by now, so an overtaken failure is
      // logged and nothing more.
      if (!isLatest()) return
      loading.value = false
      warningMsg.value = '视频地址获取失败'
      return
    }
    // An address ending in x.live.flv becomes x/hls.m3u8; this form is also the one used for
    // closing and for the speed.
    const address = stream.replace('.live.flv', '/hls.m3u8')
    // An overtaken answer has still opened a stream, so it is closed here instead of being shown.
    if (!isLatest()) return leave(address)
    // The server may answer with the address already open; closing that would end the stream about
    // to be shown.
    if (address !== opened) leave(opened)
    opened = url.value = address
    startsAt.value = from
    loading.value = false
    if (address) return
    logNote('no video source')
    warningMsg.value = '未获取到视频'
  }

  async function tellSpeed(speed: number) {
    if (opened) await setVideoSpeed({ speed, url: opened }).catch(error => reportError('video speed', error))
  }

  function stop() {
    // Comes first, so that a request still under way closes its own stream when it returns.
    invalidate()
    leave(opened)
    opened = url.value = ''
    loading.value = false
  }
  onScopeDispose(stop)
  return { url, warningMsg, loading, startsAt, getVideoUrl, tellSpeed, stop }
}
