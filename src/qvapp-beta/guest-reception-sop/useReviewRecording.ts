/*
 * Ties a review to its take in a keeper and runs a seconds counter beside it. The keeper holds the
 * take under the subject derived from the review, so state and seconds are read from there;
 * without a take the counter measures the time since its start. record begins or continues a take
 * and resume opens a kept one. Disposing the scope stops the take but does not discard it.
 */
import { useIntervalFn } from '@vueuse/core'
import { computed, onScopeDispose, ref, watch } from 'vue'
import { showToast } from '@/platform/dialogs'
import { reportError } from '@/platform/log'
import { needsNetwork } from '@/platform/recorder'
import { customerRecorderManager, type ErrorRecord } from '@/utils/customerRecorderManager'
import { reviewTakes, subjectOf, type RecordedReview } from './reviewTakes'
import { recorderErrorText } from './rules'

/**
 * The limit covers all pieces together: with 600 seconds already recorded, the next piece may last
 * 3000.
 */
const longestSeconds = 3600

/** The review's clock and, in a voice review, its recording. */
export function useReviewRecording(review: () => RecordedReview, keeper = reviewTakes()) {
  // Worked out anew at each use, so the calls follow a review whose ids change.
  const subject = () => subjectOf(review())
  const take = computed(() => keeper.find(subject()))
  const isStarting = ref(false)
  const state = computed(() => (isStarting.value ? 'starting' : (take.value?.state ?? 'idle')))
  const seconds = ref(0)
  // performance.now is not affected when the phone's clock is changed.
  let startTime = performance.now()
  let isGone = false

  const count = () => {
    seconds.value = take.value
      ? keeper.secondsOf(subject())
      : Math.floor((performance.now() - startTime) / 1000)
  }
  const clock = useIntervalFn(count, 1000, { immediate: false })
  function startClock() {
    startTime = performance.now()
    clock.resume()
  }
  /** Without a recording the time since the review was opened counts. */
  function countWithoutRecording() {
    count()
    clock.resume()
  }
  // A take that appears is counted at once. Without one the clock pauses until something resumes
  // it.
  watch(take, now => (now ? count() : clock.pause()), { immediate: true })

  /** Goes on with what this review has recorded before. */
  async function record() {
    if (state.value === 'starting' || state.value === 'recording') return
    isStarting.value = true
    const answer = await keeper
      .record(subject(), review(), longestSeconds - keeper.secondsOf(subject()))
      .catch(error => reportError('review recording', error))
    isStarting.value = false
    // The review may have got its id while the microphone opened.
    if (answer === 'recording') keeper.note(subject(), review())
    // The page was closed while the microphone opened. The stop in onScopeDispose may have come
    // before there was anything to stop, so it is repeated here.
    if (isGone) return void keeper.stop(subject())
    if (answer === 'recording') return clock.resume()
    if (answer === 'offline') return showToast(needsNetwork)
    const title = answer
      ? recorderErrorText(answer === 'refused' ? '录音启动失败' : '麦克风被其他应用占用')
      : '录音功能初始化失败'
    showToast({ title, duration: 3000 })
  }
  watch([() => review().sopId, () => review().earlierSeconds, () => review().endedWith], () =>
    keeper.note(subject(), review()),
  )
  const onError = ({ errMsg }: ErrorRecord) => {
    // The manager is shared, so errors are shown only while its feature is 'sop'. During a start
    // they are left to record, which shows a toast of its own.
    if (customerRecorderManager.feature === 'sop' && state.value !== 'starting')
      showToast({ title: recorderErrorText(errMsg), duration: 3000 })
  }
  customerRecorderManager.onError(onError)

  onScopeDispose(() => {
    isGone = true
    customerRecorderManager.offError(onError)
    void keeper.stop(subject())
  })
  return {
    state,
    seconds,
    startClock,
    countWithoutRecording,
    stopClock: clock.pause,
    record,
    /** What this review has recorded before the page was left or reloaded. */
    resume: () => keeper.open(subject()),
    /** Ends the recording, too. */
    upload: () => keeper.upload(subject()),
    submitted: () => keeper.submitted(subject()),
    discard: () => keeper.discard(subject()),
  }
}
