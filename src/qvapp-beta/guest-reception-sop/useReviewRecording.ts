import { useIntervalFn } from '@vueuse/core'
import { onScopeDispose, ref, watch } from 'vue'
import { showToast } from '@/platform/dialogs'
import { removeFile } from '@/platform/files'
import { createPankeRecorder, type PankeRecorder, type Take } from '@/services/pankeRecorder'
import { upload } from '@/services/pankeSending'
import { customerRecorderManager, type ErrorRecord } from '@/utils/customerRecorderManager'
import {
  dropRecording,
  findRecording,
  keepRecording,
  newRecording,
  type KeptRecording,
  type RecordedReview,
} from './keptRecordings'
import { recorderErrorText } from './rules'

const longestSeconds = 3600
// Its listeners stay on the app's recorder, so there is only ever one.
let shared: PankeRecorder | undefined

/** The review's clock and, in a voice review, its recording, which is kept until it is submitted or given up. */
export function useReviewRecording(
  review: () => RecordedReview,
  recorder = (shared ??= createPankeRecorder(undefined, 'sop')),
) {
  const state = ref<'idle' | 'starting' | 'recording' | 'stopped'>('idle')
  const seconds = ref(0)
  let startTime = 0
  let take: Promise<Take> | undefined
  let fileId = ''
  let kept: KeptRecording | undefined
  let isGone = false

  const clock = useIntervalFn(
    () => (seconds.value = Math.floor((performance.now() - startTime) / 1000)),
    1000,
    {
      immediate: false,
    },
  )
  function startClock() {
    startTime = performance.now() - seconds.value * 1000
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
    if (answer === 'recording') {
      kept = newRecording(review())
      keepRecording(kept)
      if (isGone) return giveUp()
      return startClock()
    }
    if (isGone) return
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
    void take.then(note)
  }
  function note({ path, seconds }: Take) {
    if (!path || !kept) return
    kept = { ...kept, path, seconds }
    keepRecording(kept)
  }
  watch(
    () => review().sopId,
    sopId => {
      if (!kept) return
      kept = { ...kept, sopId }
      keepRecording(kept)
    },
  )

  /** Takes up what this review recorded before a reload or a forced exit. */
  async function resume() {
    kept = await findRecording(review(), recorder)
    if (!kept) return
    take = Promise.resolve(kept)
    seconds.value = kept.seconds
    state.value = 'stopped'
    return kept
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
    if (take && !(await take).path) {
      take = recorder.collect()
      void take.then(note)
    }
    const path = (await take)?.path
    if (!path) {
      if (kept) dropRecording(kept)
      kept = undefined
      state.value = 'idle'
      return { problem: '没有录到声音，请重新录音' }
    }
    const sent = await upload(path)
    fileId = sent.fileId ?? ''
    return fileId ? { fileId } : { problem: sent.msg || '录音上传失败，请重试' }
  }

  /** Deletes the recording, once it is submitted or when the user leaves without it. */
  async function giveUp() {
    hold(recorder.stop)
    const path = (await take)?.path
    if (kept) dropRecording(kept)
    kept = undefined
    if (!path) return
    recorder.forget()
    await removeFile(path).catch(() => {})
  }
  onScopeDispose(() => {
    isGone = true
    customerRecorderManager.offError(onError)
    hold(recorder.stop)
  })
  return { state, seconds, startClock, stopClock: clock.pause, record, resume, stopRecord, giveUp }
}
