const rowsOf = (row: HTMLElement) => [...row.parentElement!.children] as HTMLElement[]
const rowAt = (target: EventTarget | null) => (target as HTMLElement | null)?.closest?.('li')
const focus = (row?: HTMLElement) => row?.focus({ preventScroll: true })

/** The kit lets the keyboard stop at each row and turn no wheel: here a wheel is one stop, and arrows turn it. */
export const wheelKeys = {
  keydown(event: KeyboardEvent) {
    const row = rowAt(event.target)
    if (!row) return
    const rows = rowsOf(row)
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key]
    if (step) {
      event.preventDefault()
      const next = rows[rows.indexOf(row) + step]
      next?.click()
      focus(next)
    } else if (event.key === 'Tab') {
      // The browser goes on from here, past the other rows.
      focus(event.shiftKey ? rows[0] : rows.at(-1))
    }
  },
  focusin({ target, relatedTarget }: FocusEvent) {
    const row = rowAt(target)
    if (!row || row.parentElement!.contains(relatedTarget as Node | null)) return
    focus(rowsOf(row).find(one => one.matches('[class*=selected]')))
  },
  /** A row that gets the focus is pulled into view, and the wheel out of its place. */
  scroll: ({ target }: Event) => void ((target as HTMLElement).scrollTop = 0),
}
