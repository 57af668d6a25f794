import { watch, type Ref } from 'vue'

/**
 * Call it before a request; the returned function closes the popup afterwards. It does nothing when the user has
 * closed the popup meanwhile, which may be open again for another record.
 */
export function popupCloser(visible: Ref<boolean>) {
  let isSameOpening = visible.value
  watch(visible, () => (isSameOpening = false), { flush: 'sync', once: true })
  return () => {
    if (isSameOpening) visible.value = false
  }
}
