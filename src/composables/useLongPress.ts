import { onLongPress, useEventListener, type OnLongPressOptions } from '@vueuse/core'
import { watchEffect, type Ref } from 'vue'
import { pressOfClick } from '@/utils/press'

/**
 * Calls `open` with the `pointerdown` event when `element` is held down. The click that ends the long press then
 * does nothing, unless `open` returned false.
 */
export function useLongPress(
  element: Readonly<Ref<HTMLElement | null | undefined>>,
  open: (press: PointerEvent) => unknown,
  options?: OnLongPressOptions,
) {
  let held: PointerEvent | undefined
  onLongPress(
    element,
    press => {
      if (open(press) !== false) held = press
    },
    options,
  )
  useEventListener(
    element,
    'click',
    event => {
      if (!held || pressOfClick() !== held) return
      event.preventDefault()
      event.stopPropagation()
    },
    { capture: true },
  )
  useEventListener(element, 'contextmenu', event => event.preventDefault())
  // iOS has no such event, and would open its own menu for a picture or link.
  watchEffect(() => element.value?.style.setProperty('-webkit-touch-callout', 'none'))
}
