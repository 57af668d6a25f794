/** Fields whose text nobody misses: searches, and those that keep a draft of their own. */
const unguarded =
  '[type=search], [enterkeyhint=search], [role=search] *, [data-keeps-draft], [data-keeps-draft] *'
type Field = HTMLInputElement | HTMLTextAreaElement | HTMLElement
const textOf = (field: Field) => ('value' in field ? field.value : field.innerText)
const isTextField = (target: EventTarget | null): target is Field =>
  target instanceof HTMLElement &&
  target.matches(
    'textarea, input:not([type=checkbox], [type=radio], [type=range], [type=file]), [contenteditable]',
  ) &&
  !target.matches(unguarded)

/** Notices text that was typed into an element and is still there. */
export function noteTyping() {
  /** What each field held before; missing when it changed without the focus. */
  const before = new Map<Field, string | undefined>()
  const onFocus = ({ target }: Event) => {
    if (isTextField(target) && !before.has(target)) before.set(target, textOf(target))
  }
  const onInput = ({ target }: Event) => {
    if (isTextField(target) && !before.has(target)) before.set(target, undefined)
  }
  return {
    listeners: { focusin: onFocus, input: onInput },
    hasTyped: () => [...before].some(([field, text]) => field.isConnected && textOf(field) !== text),
    /** What stands there now is saved. */
    forget() {
      const at = document.activeElement
      // A popup may open while a field of the page has the focus.
      const isOwn = isTextField(at) && before.has(at)
      before.clear()
      if (isOwn) before.set(at, textOf(at))
    },
  }
}
