/** The open popups of each page, oldest first: only the newest takes the system back. */
const open = new Map<number, { layer: number }[]>()
const lowest = 1000

/** Puts a popup over those already open in its page. */
export function joinOpenPopups(page: number, wanted = 0) {
  const popups = open.get(page) ?? []
  open.set(page, popups)
  const popup = { layer: Math.max(lowest, wanted, (popups.at(-1)?.layer ?? 0) + 1) }
  popups.push(popup)
  return {
    layer: popup.layer,
    isNewest: () => popups.at(-1) === popup,
    leave() {
      popups.splice(popups.indexOf(popup), 1)
      if (!popups.length && open.get(page) === popups) open.delete(page)
    },
  }
}
