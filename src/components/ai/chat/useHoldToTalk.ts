import { onScopeDispose, ref } from 'vue'
import { useSpeechRecognition } from '@/composables/useSpeechRecognition'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { systemInfo } from '@/platform/system'

const longestHold = 60_000
const cancelDistance = 40

/** Hold-to-talk: sliding up cancels, lifting the finger hands the recognised text to `onText`. */
export function useHoldToTalk(onText: (text: string) => void, isBlocked: () => boolean = () => false) {
  /** 0 idle, 1 recording or waiting for the text, 2 in the cancel zone. */
  const touchStatus = ref<0 | 1 | 2>(0)
  const speech = useSpeechRecognition(onSpeechEnd)
  let startY = 0
  let isHeld = false
  let recordTimer: ReturnType<typeof setTimeout> | undefined
  /** What was said when the engine ended the session under the finger. */
  let saidBefore: string | undefined
  /** What the previous press has said, if this one continues its utterance. It is sent even if this one is cancelled. */
  let released = ''

  function release() {
    isHeld = false
    clearTimeout(recordTimer)
  }

  function onSpeechEnd(text: string) {
    if (isHeld) return void (saidBefore = text)
    const isWanted = touchStatus.value === 1
    touchStatus.value = 0
    if (!isWanted) return
    if (text) onText(text)
    else showToast('未识别到内容，请重试')
  }

  async function onTouchStart(y: number) {
    if (speech.isListening.value && !speech.isEnding.value) return
    startY = y
    isHeld = true
    saidBefore = undefined
    released = speech.isListening.value ? speech.text.value : ''
    touchStatus.value = 1
    recordTimer = setTimeout(onTouchEnd, longestHold)
    try {
      await speech.start()
    } catch (error) {
      reportError('speech recognition did not start', error)
      onTouchCancel()
      showToast('无法使用语音输入，请改用键盘')
    }
  }

  function onTouchmove(y: number) {
    if (!isHeld || startY - y === cancelDistance) return
    touchStatus.value = startY - y > cancelDistance ? 2 : 1
  }

  function onTouchEnd() {
    if (!isHeld) return
    if (touchStatus.value === 2 || isBlocked()) return onTouchCancel()
    release()
    if (saidBefore !== undefined) return onSpeechEnd(saidBefore)
    if (systemInfo().platform === 'android') showToast({ title: '正在识别中，请稍后', duration: 2000 })
    speech.stop()
  }

  function onTouchCancel() {
    release()
    touchStatus.value = 0
    speech.stop(true)
    if (released) onText(released)
  }

  onScopeDispose(release)
  return { touchStatus, heard: speech.text, onTouchStart, onTouchmove, onTouchEnd, onTouchCancel }
}
