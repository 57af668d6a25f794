/*
 * Polls for the vorId of a visit's customer: find resolves the visit to a customer id, then
 * repeats the lookup until it yields a value or the attempts run out. An empty vorId means nothing
 * found so far.
 */
import { useTimeoutFn } from '@vueuse/core'
import { ref } from 'vue'
import { getCustomerVorId } from '@/api/customerLookupApi'
import { getVisitCustomerId } from '@/api/visitor-order'
import { useLatest } from '@/composables/useLatest'
import { reportError } from '@/platform/log'

const attempts = 5

/** Looks for the customer of a new visit, whom the customer centre gets a moment later. */
export function useNewCustomer() {
  const vorId = ref('')
  const { begin, invalidate } = useLatest()
  const retry = useTimeoutFn((next: () => void) => next(), 1000, { immediate: false })

  async function find(visitId: string) {
    const isLatest = begin()
    try {
      const { data: customerId } = await getVisitCustomerId({ visitId })
      for (let attempt = 1; attempt <= attempts && isLatest(); attempt++) {
        vorId.value = (await getCustomerVorId(customerId)).data ?? ''
        // Returning before the wait makes it five lookups with at most four pauses of one second.
        if (vorId.value || attempt === attempts || !isLatest()) return
        await new Promise<void>(resolve => retry.start(resolve))
      }
    } catch (error) {
      // An exception ends the search; only an empty answer is retried.
      reportError('new customer', error)
    }
  }

  function stop() {
    invalidate()
    retry.stop()
  }

  return { vorId, find, stop }
}
