import { onScopeDispose } from 'vue'

const restTimes = 8
const longestRest = 300

/**
 * Runs the drawing once a frame at most, however often it is asked for. It rests
 * several times as long as a drawing took, so that the page stays free for fingers on slow phones too.
 */
export function useFrames(draw: () => void): () => void {
  let frame = 0
  let timer: ReturnType<typeof setTimeout> | undefined
  let restsUntil = 0
  let isWanted = false

  function run() {
    const began = performance.now()
    frame = 0
    isWanted = false
    // Runs after the frame, so layout and paint count too. Requests wait until the rest is known.
    timer = setTimeout(() => {
      restsUntil = began + Math.min(longestRest, restTimes * (performance.now() - began))
      timer = undefined
      if (isWanted) schedule()
    })
    draw()
  }
  const request = () => {
    timer = undefined
    frame = requestAnimationFrame(run)
  }
  onScopeDispose(() => {
    clearTimeout(timer)
    cancelAnimationFrame(frame)
  })

  function schedule() {
    isWanted = true
    if (frame || timer !== undefined) return
    const rest = restsUntil - performance.now()
    if (rest > 8) timer = setTimeout(request, rest)
    else request()
  }
  return schedule
}
