/** Beside the column where a desktop has room; on a phone, two resting fingers open it. */
export function placePanel(show: (section?: string) => void) {
  const roomy = matchMedia('(min-width: 1100px)')
  const follow = () => roomy.matches && show()
  roomy.addEventListener('change', follow)
  follow()

  let resting: ReturnType<typeof setTimeout> | undefined
  const end = () => clearTimeout(resting)
  const passive = { capture: true, passive: true }
  addEventListener(
    'touchstart',
    ({ touches }) => {
      end()
      if (touches.length === 2) resting = setTimeout(show, 700)
    },
    passive,
  )
  for (const event of ['touchmove', 'touchend', 'touchcancel'] as const) addEventListener(event, end, passive)
}
