import { computed, ref, shallowRef } from 'vue'
import { useLatest } from '@/composables/useLatest'
import { usePoll } from '@/composables/usePoll'
import { failureText } from '@/qv-base/http/failure'
import type { ServiceAnswer } from '@/qv-base/http/serviceRequest'
import { isWorking } from './rules'

/** Reads something every five seconds while the AI works on it. A failure ends the polling and keeps the data. */
export function useTaskPoll<T extends { taskStatus?: number | null }>(
  request: () => Promise<ServiceAnswer<T>>,
) {
  const data = shallowRef<T>()
  const error = ref('')
  const { begin } = useLatest()
  const { start } = usePoll(
    async () => {
      const isLatest = begin()
      error.value = ''
      const answer = await request()
      if (!isLatest()) return false
      if (answer.error) error.value = failureText(answer.error)
      else data.value = answer.data
      return !answer.error && isWorking(answer.data?.taskStatus)
    },
    5000,
    { immediate: true },
  )
  return { data, error, start, isBusy: computed(() => !error.value && isWorking(data.value?.taskStatus)) }
}
