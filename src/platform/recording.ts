import { shallowReactive } from 'vue'

/** What this page hears through the microphone: recordings and dictation. A badge records by itself and doesn't count. */
const running = shallowReactive(new Set<object>())

/** Returns the function to call when the recording has ended. */
export function noteRecording(): () => void {
  const recording = {}
  running.add(recording)
  return () => void running.delete(recording)
}

/** A restart of the app would cut it off. */
export const isRecording = () => running.size > 0
