/*
 * Runs speech input for one text, from listening through a confirmation to `onConfirm`. The state
 * in `isRecord` decides which events count: a recognised result is taken only while listening, and
 * hiding the page leaves a waiting text alone. Every way out goes through `cancel`, which resets
 * everything.
 */
import { onScopeDispose, ref } from 'vue'
import { useIntervalFn } from '@vueuse/core'
import { useSpeechRecognition } from '@/composables/useSpeechRecognition'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { onPageHide } from '@/platform/pages'
import { systemInfo } from '@/platform/system'
import { debounce } from '@/utils/throttle'
import { maxEssayLength } from './api/essay'

const maxSeconds = 300

/** Speech input for one text. `onConfirm` receives what the user has accepted. */
export function useDictation(onConfirm: (text: string) => void) {
  const visible = ref(false)
  /** 0 idle, 1 listening, 2 a text waits for confirmation. */
  const isRecord = ref<0 | 1 | 2>(0)
  const text = ref('')
  const seconds = ref(0)

  const speech = useSpeechRecognition(heard => {
    // A result may still arrive after a cancel.
    if (isRecord.value !== 1) return
    stopTimer()
    text.value = heard
    isRecord.value = heard ? 2 : 0
    if (!heard) showToast('未识别到内容，请重试')
  })
  // The limit is passed at the 301st tick: 300 > 300 is false, 301 > 300 is true.
  const timer = useIntervalFn(() => ++seconds.value > maxSeconds && stop(), 1000, { immediate: false })
  function stopTimer() {
    timer.pause()
    seconds.value = 0
  }

  const start = debounce(async () => {
    if (speech.isListening.value) return
    isRecord.value = 1
    timer.resume()
    try {
      await speech.start()
    } catch (error) {
      reportError('speech input', error)
      cancel()
      showToast('语音输入不可用，请直接输入文字')
    }
  }, 200)

  // Leaves the state at listening on purpose, since the result is still to come and would be
  // ignored in any other state.
  function stop() {
    stopTimer()
    speech.stop()
    if (systemInfo().platform === 'android') showToast({ title: '正在识别中，请稍后', duration: 2000 })
  }

  function cancel() {
    // Comes before the recogniser is stopped, so a result that the stop itself brings is already
    // ignored.
    isRecord.value = 0
    // Drops a start that is still within its 200 ms delay and would begin listening after the
    // cancel.
    start.cancel()
    speech.stop(true)
    stopTimer()
    text.value = ''
    visible.value = false
  }

  function confirm() {
    const accepted = text.value.trim()
    // A text that is too long stays open for editing; nothing is cut or handed over.
    if (accepted.length > maxEssayLength) return showToast('最多输入500字')
    onConfirm(accepted)
    cancel()
  }

  // A call or another app ends the listening. What was said until then still waits for confirmation.
  onPageHide(() => {
    if (isRecord.value === 2) return
    // False when idle and '' when nothing was heard yet; both end in a plain cancel.
    const said = isRecord.value === 1 && speech.text.value
    if (!said) return cancel()
    speech.stop(true)
    stopTimer()
    text.value = said
    isRecord.value = 2
  })
  onScopeDispose(cancel)
  return { visible, isRecord, text, seconds, liveText: speech.text, start, stop, cancel, confirm }
}
