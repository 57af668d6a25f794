import { defineAsyncComponent, defineComponent, h, markRaw, nextTick, ref, shallowRef } from 'vue'
import type { Component, ComponentPublicInstance } from 'vue'
import QvNoData from '@/components/page/QvNoData.vue'
import { explainMissingCode } from '@/platform/pages/missingCode'

/**
 * A view that loads when somebody first needs it; what is asked of it until then waits. One that does not load says
 * so: in its own place where something stands there meanwhile, else by a message, and the next tap tries again.
 *
 *   const sheets = lateView<Sheets>(() => import('../components/ShareSheets.vue'))
 *   detail.add('popups', { id: 'share', view: sheets.view, when: sheets.isWanted })
 *   detail.offer({ openShareDownload: () => sheets.use(view => view.openShareDownload()) })
 */
export function lateView<T>(
  load: () => Promise<Component | { default: Component }>,
  /** Stands there while it loads. */
  waiting?: Component,
) {
  const wanted = ref(false)
  const asked: ((view: T) => void)[] = []
  const again = shallowRef<() => void>()
  const loaded = defineAsyncComponent({
    loader: load as () => Promise<Component>,
    loadingComponent: waiting,
    onError(_, retry, fail) {
      if (waiting) return void (again.value = retry)
      explainMissingCode()
      wanted.value = false
      asked.length = 0
      fail()
    },
  })
  let shown: T | null = null

  async function attach(view: unknown) {
    // What waits in its place may be handed over first.
    if (waiting && (view as ComponentPublicInstance | null)?.$.type === waiting) return
    shown = view as T | null
    // What the view itself holds is there a moment later.
    await nextTick()
    if (shown) for (const act of asked.splice(0)) act(shown)
  }
  function retry() {
    again.value!()
    again.value = undefined
  }
  const render = () =>
    again.value
      ? h(QvNoData, {
          type: 'fail',
          desc: '页面加载失败，请检查网络后重试',
          action: '重新加载',
          onAction: retry,
        })
      : h(loaded, { ref: attach })
  return {
    view: markRaw(defineComponent({ name: 'LateView', render })),
    isWanted: () => wanted.value,
    /** For a view that opens by the page's state. */
    want: () => void (wanted.value = true),
    /** What stands on the page now, if it does. */
    shown: () => shown,
    use(act: (view: T) => void) {
      wanted.value = true
      if (shown) act(shown)
      else asked.push(act)
    },
  }
}
