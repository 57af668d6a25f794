/** The one shared audio player of the app. */
import { createPlayer } from '@/platform/audio'
import { reportError } from '@/platform/log'
import { createAudioAdapter, type AudioAdapter, type PlayReport } from '../utils/audioAdapter'
import { appGlobalData } from '../utils/globalData'
import { collectLogs } from '../utils/logs'
import { isIOS } from '../utils/sysPermission'

const ends = {
  pause: { status: '暂停', title: '录音详情:暂停播放录音' },
  end: { status: '结束', title: '录音详情:结束播放录音' },
  stop: { status: '停止', title: '录音详情:停止播放录音' },
} as const
const mostPauses = 5

/** What the user plays; a second pause, or a stop after one, is not reported again. */
function reportPlaying(what: PlayReport) {
  try {
    const { id: audio_id, audioName: audio_name } = appGlobalData.audioInfo
    const data = { audio_id, audio_name }
    if (what === 'play') {
      appGlobalData.PlayDurationStatus = '播放'
      appGlobalData.startPlayDuration = Date.now()
      collectLogs.customReport(
        { eventType: 'button_click' },
        { ...data, button_title: '录音详情:开始播放录音' },
      )
      return
    }
    if (appGlobalData.PlayDurationStatus !== '播放') return
    const { status, title } = ends[what]
    appGlobalData.PlayDurationStatus = status
    const record_play_duration = Math.floor((Date.now() - appGlobalData.startPlayDuration) / 1000)
    collectLogs.customReport(
      { eventType: 'button_click' },
      { ...data, button_title: title, record_play_duration },
    )
  } catch (thrown) {
    reportError('audio event', thrown)
  }
}

let pauseTimer: ReturnType<typeof setInterval> | undefined

/** Made on first use, or anew without `reuse`. */
export function obtainAudioContext(reuse = true): AudioAdapter {
  cancelDestroy()
  const known = appGlobalData.backgroundAudioManager as AudioAdapter | undefined
  if (known && reuse) return known
  return (appGlobalData.backgroundAudioManager = createAudioAdapter(createPlayer(), reportPlaying))
}

/** Silences the player for good: some Android players start again by themselves. */
export function destroyAudioDelay(): void {
  if (isIOS()) return
  cancelDestroy()
  let pauses = 0
  pauseTimer = setInterval(() => {
    ;(appGlobalData.backgroundAudioManager as AudioAdapter | undefined)?.pause()
    if (++pauses >= mostPauses) cancelDestroy()
  }, 1000)
}
export function cancelDestroy(): void {
  clearInterval(pauseTimer)
}
