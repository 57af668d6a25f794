import type { Ref } from 'vue'

const reachable =
  'a[href], button:not(:disabled), input:not(:disabled), textarea:not(:disabled), select:not(:disabled), [tabindex]:not([tabindex="-1"])'
const isVisible = (element: HTMLElement) => element.offsetParent !== null
const isTextField = (element: Element | null) => !!element?.matches('input, textarea, [contenteditable]')

/** Keeps the keyboard's focus in an open popup and gives it back afterwards. */
export function useFocusInside(panel: Ref<HTMLElement | undefined>) {
  let before: HTMLElement | null = null

  function enter() {
    before = document.activeElement as HTMLElement | null
    // Focusing measures the page: only after the popup's first picture.
    requestAnimationFrame(() =>
      setTimeout(() => {
        if (!before || panel.value?.contains(document.activeElement)) return
        // A popup that opened just before has the focus by now.
        before = document.activeElement as HTMLElement | null
        panel.value?.focus({ preventScroll: true })
      }),
    )
  }

  /** Not to a text field: that would bring the on-screen keyboard back. */
  function leave() {
    if (before?.isConnected && !isTextField(before)) before.focus({ preventScroll: true })
    else if (panel.value?.contains(document.activeElement)) (document.activeElement as HTMLElement).blur()
    before = null
  }

  function keepInside(event: KeyboardEvent) {
    const all = [...panel.value!.querySelectorAll<HTMLElement>(reachable)].filter(isVisible)
    const [first, last] = [all[0] ?? panel.value!, all.at(-1) ?? panel.value!]
    const at = document.activeElement
    const leaves = event.shiftKey ? at === first || at === panel.value : at === last
    if (!leaves) return
    event.preventDefault()
    ;(event.shiftKey ? last : first).focus()
  }

  return { enter, leave, keepInside }
}
