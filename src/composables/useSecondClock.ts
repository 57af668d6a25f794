import { onScopeDispose, ref, watch, type Ref } from 'vue'
import { usePage } from '@/platform/pages'

const now = ref(Date.now())
let readers = 0
let timer: ReturnType<typeof setInterval> | undefined

const beat = () => (now.value = Date.now())

function join() {
  beat()
  if (!readers++) timer = setInterval(beat, 1000)
  let leave = () => {
    if (!--readers) clearInterval(timer)
  }
  return () => {
    leave()
    leave = () => {}
  }
}

/** The present in ms, each second anew. One timer serves all readers, and rests while nobody sees them. */
export function useSecondClock(): Readonly<Ref<number>> {
  const { shown } = usePage()
  let leave = () => {}
  const stop = watch(
    shown,
    now => {
      leave()
      leave = now ? join() : () => {}
    },
    { immediate: true },
  )
  onScopeDispose(() => {
    stop()
    leave()
  })
  return now
}
