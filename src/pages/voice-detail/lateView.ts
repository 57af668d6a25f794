import { defineAsyncComponent, defineComponent, h, markRaw, ref, type Component } from 'vue'

/**
 * A view that loads when somebody first needs it; what is asked of it until then waits.
 *
 *   const sheets = lateView<Sheets>(() => import('../components/ShareSheets.vue'))
 *   detail.add('popups', { id: 'share', view: sheets.view, when: sheets.isWanted })
 *   detail.offer({ openShareDownload: () => sheets.use(view => view.openShareDownload()) })
 */
export function lateView<T>(load: () => Promise<Component | { default: Component }>) {
  const wanted = ref(false)
  const asked: ((view: T) => void)[] = []
  const loaded = defineAsyncComponent(load as () => Promise<Component>)
  let shown: T | null = null

  function attach(view: unknown) {
    shown = view as T | null
    if (shown) for (const act of asked.splice(0)) act(shown)
  }
  return {
    view: markRaw(defineComponent({ name: 'LateView', render: () => h(loaded, { ref: attach }) })),
    isWanted: () => wanted.value,
    /** What stands on the page now, if it does. */
    shown: () => shown,
    use(act: (view: T) => void) {
      wanted.value = true
      if (shown) act(shown)
      else asked.push(act)
    },
  }
}
