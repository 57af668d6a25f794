import { onLongPress } from '@vueuse/core'
import type { Ref } from 'vue'

/** A long press on a card. `open` returns whether it opened something. Bind the result to the card. */
export function useCardPress(card: Readonly<Ref<HTMLElement | null>>, open: () => boolean) {
  let isHeld = false
  onLongPress(card, () => void (isHeld = open()))
  return {
    onContextmenu: (event: Event) => event.preventDefault(),
    onPointerdown: () => (isHeld = false),
    // The tap that ends a long press opens nothing.
    onClickCapture: (event: Event) => isHeld && event.stopPropagation(),
  }
}
