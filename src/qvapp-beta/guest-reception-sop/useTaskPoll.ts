import { computed, ref, shallowRef } from 'vue'
import { useLatest } from '@/composables/useLatest'
import { usePoll } from '@/composables/usePoll'
import { useReread } from '@/composables/useReread'
import { failureText, isRefusal } from '@/qv-base/http/failure'
import type { ServiceAnswer } from '@/qv-base/http/serviceRequest'
import { isWorking } from './rules'

/**
 * Reads something every five seconds while the AI works on it. A failure keeps the data, and the next round tries
 * again; a refusal ends the polling.
 */
export function useTaskPoll<T extends { taskStatus?: number | null }>(
  request: (options?: { isShowToast: 'none' }) => Promise<ServiceAnswer<T>>,
) {
  const data = shallowRef<T>()
  const error = ref('')
  const isRefused = ref(false)
  /** The first response is there, or its failure. */
  const hasAnswer = ref(false)
  const { begin } = useLatest()
  let isFollowing = false
  let isReading = false
  const poll = usePoll(
    async () => {
      const isLatest = begin()
      isReading = true
      const answer = await request(isFollowing ? { isShowToast: 'none' } : undefined)
      if (!isLatest()) return false
      isReading = false
      isFollowing = true
      hasAnswer.value = true
      error.value = answer.error ? failureText(answer.error) : ''
      isRefused.value = isRefusal(answer.error)
      if (answer.error) return !isRefused.value
      data.value = answer.data
      return isWorking(answer.data?.taskStatus)
    },
    5000,
    { immediate: true },
  )
  useReread(() => void (hasAnswer.value && poll.start()))

  function start() {
    isFollowing = false
    error.value = ''
    isRefused.value = false
    poll.start()
  }
  const isBusy = computed(
    () => !isRefused.value && (data.value ? isWorking(data.value.taskStatus) : !error.value),
  )
  /** Takes over what was saved. A read that is under way may still bring the old data, so it is repeated. */
  function put(saved: Partial<T>) {
    data.value = { ...data.value, ...saved } as T
    if (isBusy.value || isReading) start()
  }
  return { data, error, hasAnswer, start, put, isBusy }
}
