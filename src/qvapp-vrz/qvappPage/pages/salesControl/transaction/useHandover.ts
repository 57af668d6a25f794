import { ref } from 'vue'
import { useTimeoutFn } from '@vueuse/core'
import { type EventName, type Payload, useEvent } from '@/platform/events'
import { usePage } from '@/platform/pages'

/**
 * Hears the record that the opening page sends after the move. Returns a flag that turns true when none has
 * come, as after a reload.
 */
export function useHandover<N extends EventName>(event: N, hear: (record: Payload<N>) => unknown) {
  const page = usePage()
  const isMissing = ref(false)
  let hasHeard = false
  const { stop } = useTimeoutFn(() => (isMissing.value = true), 1500)
  useEvent(event, record => {
    // An earlier form that still lies in the stack must not take a later deal's record.
    if (hasHeard && !page.shown.value) return
    hasHeard = true
    stop()
    isMissing.value = false
    hear(record)
  })
  return isMissing
}
