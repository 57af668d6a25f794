import { useIntervalFn } from '@vueuse/core'
import { onScopeDispose, ref } from 'vue'
import { showToast } from '@/platform/dialogs'
import { createPankeRecorder, type PankeRecorder, type Take } from '@/services/pankeRecorder'
import { upload } from '@/services/pankeSending'
import { customerRecorderManager, type ErrorRecord } from '@/utils/customerRecorderManager'
import { recorderErrorText } from './rules'

const longestSeconds = 3600
// Its listeners stay on the app's recorder, so there is only ever one.
let shared: PankeRecorder | undefined

/** The review's clock and, in a voice review, its recording. A stopped recording is kept until it is submitted. */
export function useReviewRecording(recorder = (shared ??= createPankeRecorder(undefined, 'sop'))) {
  const state = ref<'idle' | 'starting' | 'recording' | 'stopped'>('idle')
  const seconds = ref(0)
  let startTime = 0
  let take: Promise<Take> | undefined
  let fileId = ''
  let isGone = false

  const clock = useIntervalFn(() => (seconds.value = Math.floor((Date.now() - startTime) / 1000)), 1000, {
    immediate: false,
  })
  function startClock() {
    startTime = Date.now() - seconds.value * 1000
    clock.resume()
  }

  async function record() {
    if (state.value !== 'idle') return
    state.value = 'starting'
    const answer = await recorder
      .allow()
      .then(isAllowed => (isAllowed ? recorder.start(longestSeconds) : 'refused'))
      .catch(error => console.warn('review recording', error))
    state.value = answer === 'recording' ? 'recording' : 'idle'
    if (isGone) return discard()
    if (answer === 'recording') return startClock()
    const title = answer
      ? recorderErrorText(answer === 'refused' ? '录音启动失败' : '麦克风被其他应用占用')
      : '录音功能初始化失败'
    showToast({ title, duration: 3000 })
  }

  function hold(fetch: () => Promise<Take>) {
    if (state.value !== 'recording') return
    state.value = 'stopped'
    clock.pause()
    take = fetch()
  }
  recorder.onInterrupted(({ take }) => hold(async () => take ?? recorder.collect()))
  const onError = ({ errMsg }: ErrorRecord) => {
    if (customerRecorderManager.feature === 'sop' && state.value !== 'starting')
      showToast({ title: recorderErrorText(errMsg), duration: 3000 })
  }
  customerRecorderManager.onError(onError)

  /** Stops and uploads. Resolves to the file's id, or to why there is none; a later call tries again. */
  async function stopRecord(): Promise<{ fileId?: string; problem?: string }> {
    hold(recorder.stop)
    if (fileId) return { fileId }
    if (take && !(await take).path) take = recorder.collect()
    const path = (await take)?.path
    if (!path) {
      state.value = 'idle'
      return { problem: '没有录到声音，请重新录音' }
    }
    const sent = await upload(path)
    fileId = sent.fileId ?? ''
    return fileId ? { fileId } : { problem: sent.msg || '录音上传失败，请重试' }
  }

  async function discard() {
    hold(recorder.stop)
    if (await take) recorder.forget()
  }
  onScopeDispose(() => {
    isGone = true
    customerRecorderManager.offError(onError)
    void discard()
  })
  return { state, seconds, startClock, stopClock: clock.pause, record, stopRecord }
}
