import { ref, type Component } from 'vue'
import type { View } from '@/composables/pageParts'
import { lateView } from './lateView'

interface Popup extends Pick<View, 'id' | 'props'> {
  load(): Promise<Component | { default: Component }>
}

/**
 * Adds a popup to a page with parts. Its code loads on first use; if that fails, the next tap tries again.
 * `open()` is for a popup with `v-model:visible`, `use(view => …)` for one that exposes methods, and `want()`
 * mounts one that opens by the page's state.
 */
export function addPopup<Exposed = unknown>(
  page: { add(place: 'popups', entry: View): void },
  { id, load, props }: Popup,
) {
  const { view, isWanted, want, use } = lateView<Exposed>(load)
  // Undefined until `open()`, so that popups without the model don't receive it as an attribute.
  const visible = ref<boolean>()
  const setVisible = (now: boolean) => void (visible.value = now)
  page.add('popups', {
    id,
    view,
    when: isWanted,
    props: () => ({
      ...props?.(),
      ...(visible.value !== undefined && { visible: visible.value, 'onUpdate:visible': setVisible }),
    }),
  })
  return {
    open() {
      setVisible(true)
      want()
    },
    use,
    want,
  }
}
