/*
 * Shows a fixed list of steps whose states follow from one number, `position`. `start` shows the
 * list, and `finish` marks all steps done and leaves the hiding to `stop`, which also resets the
 * position for the next start.
 */
import { useIntervalFn, useTimeoutFn } from '@vueuse/core'
import { computed, ref } from 'vue'

const names = [
  '通过知识库获取产品知识',
  '通过素材库获取金句、卖点',
  '融入个性风格',
  '加入爆款要素',
  '违规内容、限流内容排除',
]
const lastStep = names.length - 1

/** The step list of the first generation. It advances by the clock, whatever the stream does. */
export function useWritingSteps() {
  const isShown = ref(false)
  const position = ref(-1)
  // Five ticks take the position from -1 to 4; the sixth, after 7.2 seconds, finishes the list
  // even if the stream still runs.
  const timer = useIntervalFn(() => (position.value < lastStep ? position.value++ : finish()), 1200, {
    immediate: false,
  })
  const hiding = useTimeoutFn(stop, 16, { immediate: false })

  function start() {
    isShown.value = true
    timer.resume()
  }

  function stop() {
    timer.pause()
    isShown.value = false
    position.value = -1
  }

  function finish() {
    if (!isShown.value) return
    timer.pause()
    position.value = lastStep
    hiding.start()
  }

  // At position 1, steps 0 and 1 are done, 2 is active, and 3 and 4 are pending.
  const stateAt = (index: number) =>
    index <= position.value ? 'done' : index === position.value + 1 ? 'active' : 'pending'
  const steps = computed(() =>
    isShown.value ? names.map((name, index) => ({ name, state: stateAt(index) })) : [],
  )

  return { steps, start, stop, finish }
}
