import { ref } from 'vue'

/** A swipe to the side over a month goes to the next or the last one. */
export function useMonthSwipe(go: (months: 1 | -1) => void) {
  const slide = ref<'next' | 'last'>('next')
  let start: Touch | undefined
  return {
    slide,
    begin: (event: TouchEvent) => void (start = event.touches.length === 1 ? event.touches[0] : undefined),
    end(event: TouchEvent) {
      const last = event.changedTouches[0]
      const x = last.clientX - (start?.clientX ?? last.clientX)
      const y = last.clientY - (start?.clientY ?? last.clientY)
      start = undefined
      if (Math.abs(x) > 48 && Math.abs(x) > 2 * Math.abs(y)) go(x < 0 ? 1 : -1)
    },
  }
}
