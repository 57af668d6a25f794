import { onScopeDispose, ref } from 'vue'
import { useTimeoutFn } from '@vueuse/core'
import { events } from '@/platform/events'
import { onSpeech, startSpeech, stopSpeech } from '@/platform/speech'
import { systemInfo } from '@/platform/system'

declare module '@/platform/events' {
  interface Events {
    /** The whole text of an utterance. */
    onSpeechEndFn: string
  }
}

/** Joins the pieces of one utterance: a partial piece counts until its final form comes. */
export function utterance() {
  let said = ''
  let partial = ''
  return {
    hearPart: (text: string) => void (partial = text),
    hearFinal(text: string) {
      said += text
      partial = ''
    },
    text: () => said + partial,
  }
}

/**
 * Speech as text. What was said comes once, after the end: to `heard`, and as the app event "onSpeechEndFn". Only
 * who started it hears anything. `start` rejects where there is nothing to listen with: offer typing then.
 */
export function useSpeechRecognition(heard?: (text: string) => void) {
  const text = ref('')
  const isListening = ref(false)
  let deaf: (() => void) | undefined
  /** Android still delivers the last words for a while. A start in that time goes on with the same utterance. */
  const lateStop = useTimeoutFn(stopSpeech, 2000, { immediate: false })

  function finish() {
    deaf?.()
    deaf = undefined
    lateStop.stop()
    isListening.value = false
  }

  async function start() {
    lateStop.stop()
    if (isListening.value) return
    const pieces = utterance()
    text.value = ''
    isListening.value = true
    deaf = onSpeech({
      recognizing({ partialResult }) {
        pieces.hearPart(partialResult)
        text.value = pieces.text()
      },
      recognition({ result }) {
        pieces.hearFinal(result)
        text.value = pieces.text()
      },
      end() {
        finish()
        heard?.(pieces.text())
        events.emit('onSpeechEndFn', pieces.text())
      },
    })
    try {
      await startSpeech({ lang: 'zh-CN', continuous: true, punctuation: false })
    } catch (error) {
      finish()
      throw error
    }
  }

  /** `force` does not wait for the last words. */
  function stop(force = false) {
    if (!isListening.value) return
    lateStop.stop()
    if (force || systemInfo().platform !== 'android') stopSpeech()
    else lateStop.start()
  }

  onScopeDispose(() => {
    if (!isListening.value) return
    finish()
    stopSpeech()
  })
  return { start, stop, isListening, isEnding: lateStop.isPending, text }
}
