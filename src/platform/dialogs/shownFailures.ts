import type { DirectiveBinding, ObjectDirective } from 'vue'

/** The elements that show a failure, with its text and the time when it came. */
const failures = new Map<HTMLElement, { text: string; since: number }>()
/** ms: requests that fail together say the same. */
const together = 1500

function note(element: HTMLElement, { value }: DirectiveBinding<string | undefined>) {
  const text = value ?? element.textContent
  if (failures.get(element)?.text !== text) failures.set(element, { text, since: performance.now() })
}

/** Marks the element in which a page shows a failure, so that no toast repeats it. The value is its text, if shortened. */
export const vFailure: ObjectDirective<HTMLElement, string | undefined> = {
  mounted: note,
  updated: note,
  beforeUnmount: element => void failures.delete(element),
}

function isOnScreen(element: HTMLElement) {
  const { x, y, width, height } = element.getBoundingClientRect()
  const hit = width > 0 && document.elementFromPoint(x + width / 2, y + height / 2)
  // While a page slides in, a sheet of its host covers it.
  return !!hit && (element.contains(hit) || hit.contains(element))
}

/** Whether the page has begun to show this failure. An older one with the same text is another failure. */
export const isShown = (text: string) =>
  [...failures].some(
    ([element, failure]) =>
      failure.text.includes(text) && performance.now() - failure.since < together && isOnScreen(element),
  )
