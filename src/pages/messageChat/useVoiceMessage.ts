/*
 * Takes a voice recording from the press of a button to a finished file, by way of the states
 * idle, starting and recording. The device confirms a start some time after it was asked, so
 * `stop` may come first; it then merely clears `isHeld`, and the device's callback ends the
 * recording as soon as it has begun. When `showCancelVoice` is true at the moment of stopping, the
 * file is deleted instead of handed over.
 */
import { onScopeDispose, ref } from 'vue'
import { showToast } from '@/platform/dialogs'
import { events } from '@/platform/events'
import { mediaObstacle } from '@/platform/permissions'
import { needsNetwork, recordingDevice } from '@/platform/recorder'
import { customerRecorderManager } from '@/utils/customerRecorderManager'
import { deleteFile } from '@/utils/recorder/takes'

export interface VoiceFile {
  path: string
  /** ms. */
  duration: number
  size: number
}

const maxSeconds = 60
const bytesPerSecond = 6144
const started = 2
const interrupted = 1
const taken = 101

/** Records one voice message at a time and hands it to `onRecorded`, unless the user cancelled it. */
export function useVoiceMessage(onRecorded: (file: VoiceFile) => void) {
  const state = ref<'idle' | 'starting' | 'recording'>('idle')
  const seconds = ref(0)
  const showCancelVoice = ref(false)
  let timer: ReturnType<typeof setInterval> | undefined
  let isHeld = false
  let ownPath: string | undefined

  async function start() {
    if (state.value !== 'idle') return
    const device = recordingDevice()
    if (!device) return showToast(mediaObstacle() || '不支持语音权限')
    // The microphone would record a voice message that is playing.
    events.emit('QV-MSG-AUDIO-PUASE', undefined)
    // Set before the wait below, so a second press meanwhile returns at the idle check.
    state.value = 'starting'
    seconds.value = 0
    showCancelVoice.value = false
    isHeld = true
    await customerRecorderManager.setAside()
    device.start({ format: 'mp3', rate: 44100 }, ({ code, msg, filePath }) => {
      // While recording, any other code means that the device has ended it, and `stop` collects
      // what there is.
      if (state.value === 'recording') return void (code !== started && stop())
      if (state.value !== 'starting') return
      if (code !== started) {
        state.value = 'idle'
        if (msg === needsNetwork) showToast(msg)
        else if (code !== interrupted)
          showToast(code === taken ? '正在录音，请稍后再试' : '无法录音，请检查麦克风权限')
        return
      }
      state.value = 'recording'
      ownPath = filePath
      // The 60th tick makes `seconds` 60 and stops the recording.
      timer = setInterval(() => ++seconds.value >= maxSeconds && stop(), 1000)
      if (!isHeld) stop()
    })
  }

  /** Stops only a recording of its own: the microphone may belong to another feature. */
  function stop() {
    isHeld = false
    if (state.value !== 'recording') return
    state.value = 'idle'
    clearInterval(timer)
    // Both are read before the device answers, as a new `start` may reset them by then.
    const counted = seconds.value
    const isCancelled = showCancelVoice.value
    showCancelVoice.value = false
    recordingDevice()?.stop(file => {
      // Without a duration from the device the counted seconds serve: 3 become 3000 ms, and the
      // size is estimated as 3 * 6144 = 18432 bytes.
      const duration = (file.duration || counted) * 1000
      // The device's last recording may be another one by now.
      if (isCancelled) return deleteFile(file.filePath)
      if (duration < 1 || !file.filePath) return showToast(file.problem || '说话时间太短')
      onRecorded({ path: file.filePath, duration, size: file.size || counted * bytesPerSecond })
    }, ownPath)
  }

  onScopeDispose(() => {
    // A recording that outlives its scope is discarded. This also holds while it is starting, as
    // the flag is still set when the callback stops it.
    showCancelVoice.value = true
    stop()
  })

  return { state, seconds, showCancelVoice, start, stop }
}
