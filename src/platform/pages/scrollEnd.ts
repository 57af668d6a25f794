/** Wheel events further apart than this belong to separate gestures. */
const wheelPause = 400

/**
 * Calls `onEnd` when the user scrolls to within `distance` px of the end: once for each content height and gesture,
 * so that a page that failed to load is requested again by the next swipe. Returns a stop function.
 */
export function watchScrollEnd(
  area: HTMLElement,
  distance: () => number,
  onEnd: () => void,
  isWanted = () => true,
): () => void {
  let reportedHeight = -1
  let touchStart = 0
  let lastWheel = -Infinity

  function check() {
    // Measuring forces a layout.
    if (!isWanted()) return
    const { scrollHeight, scrollTop, clientHeight } = area
    if (scrollHeight - scrollTop - clientHeight > distance()) reportedHeight = -1
    else if (reportedHeight !== scrollHeight) {
      reportedHeight = scrollHeight
      onEnd()
    }
  }

  const listening = new AbortController()
  const options = { passive: true, signal: listening.signal }
  area.addEventListener('scroll', check, options)
  // Content too short to scroll fires no scroll event, so the gestures count too.
  area.addEventListener(
    'wheel',
    ({ deltaY, timeStamp }) => {
      if (timeStamp - lastWheel > wheelPause) reportedHeight = -1
      lastWheel = timeStamp
      if (deltaY > 0) check()
    },
    options,
  )
  let isNewSwipe = false
  area.addEventListener(
    'touchstart',
    ({ touches }) => {
      touchStart = touches[0].clientY
      isNewSwipe = true
    },
    options,
  )
  area.addEventListener(
    'touchmove',
    ({ touches }) => {
      if (touchStart - touches[0].clientY <= 30) return
      if (isNewSwipe) reportedHeight = -1
      isNewSwipe = false
      check()
    },
    options,
  )
  return () => listening.abort()
}
