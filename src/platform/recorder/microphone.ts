import { permissionState, requireSecureContext } from '../permissions'
import { facility, PhoneError } from '../phone'

/** Callers look for these words. */
const refused = () => new PhoneError('denied', 'Permission denied')

/**
 * The sound that the recorder takes. Where there is no microphone the simulated phone offers one:
 *   simulate('microphone', { isThere: () => true, open: openSampleVoice })   // recorder/sampleVoice
 * and `phone.microphone(state)` is `steerMicrophone`.
 */
export const microphone = facility('microphone', {
  isThere(): boolean {
    if (!navigator.mediaDevices?.getUserMedia) throw new PhoneError('notAvailable', '当前浏览器不支持录音')
    return true
  },
  async open(): Promise<MediaStream> {
    microphone.isThere()
    try {
      // As it sounds: the customer sits further away than the phone's own speaker, and filters take such voices out.
      const audio = {
        channelCount: 1,
        echoCancellation: false,
        noiseSuppression: false,
        autoGainControl: true,
      }
      return await navigator.mediaDevices.getUserMedia({ audio })
    } catch (thrown) {
      const { name, message } = thrown as DOMException
      if (name === 'NotFoundError') throw new PhoneError('notAvailable', '没有可用的麦克风')
      if (name === 'NotAllowedError') throw refused()
      throw new PhoneError(name === 'NotReadableError' || name === 'AbortError' ? 'busy' : 'failed', message)
    }
  },
})

export type MicrophoneState = 'taken' | 'lost' | 'sample' | 'fine'

let state: MicrophoneState = 'fine'
const steered = new EventTarget()

/** 'taken': another app has it, now and until 'fine'. 'lost': the recording that runs ends. 'sample': a sample talk speaks. */
export function steerMicrophone(to: MicrophoneState) {
  state = to === 'lost' ? 'fine' : to
  steered.dispatchEvent(new CustomEvent('change', { detail: to }))
}

export async function openMicrophone(): Promise<MediaStream> {
  if (state !== 'sample') requireSecureContext()
  if (state === 'taken') throw new PhoneError('busy', '麦克风被占用')
  if ((await permissionState('android.permission.RECORD_AUDIO')) === 'denied') throw refused()
  return state === 'sample' ? (await import('./sampleVoice')).openSampleVoice() : microphone.open()
}

/** Hears once that the sound has ended: 1 by itself, 101 because somebody else took the microphone. */
export function watchMicrophone(stream: MediaStream, ended: (code: 1 | 101) => void): () => void {
  const [track] = stream.getAudioTracks()
  const over = new AbortController()
  let silence: ReturnType<typeof setTimeout> | undefined
  const end = (code: 1 | 101) => {
    stop()
    ended(code)
  }
  const stop = () => {
    clearTimeout(silence)
    over.abort()
  }
  track.addEventListener('ended', () => end(1), over)
  // A call mutes the track; a short sound of another app does so too, and passes.
  track.addEventListener('mute', () => (silence = setTimeout(end, 3000, document.hidden ? 1 : 101)), over)
  track.addEventListener('unmute', () => clearTimeout(silence), over)
  steered.addEventListener(
    'change',
    event => {
      const { detail } = event as CustomEvent<MicrophoneState>
      if (detail === 'taken' || detail === 'lost') end(detail === 'taken' ? 101 : 1)
    },
    over,
  )
  return stop
}
