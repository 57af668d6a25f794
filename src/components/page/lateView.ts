import { defineAsyncComponent, defineComponent, h, markRaw, nextTick, ref, shallowRef } from 'vue'
import type { Component, ComponentPublicInstance } from 'vue'
import QvNoData from './QvNoData.vue'
import { explainMissingCode } from '@/platform/pages/missingCode'

/**
 * A view whose code loads on first use; calls made through `use` wait for it. When loading fails, a view with a
 * placeholder shows a retry in its place, and any other shows a message and loads again on the next use.
 * For popups, see `addPopup`.
 */
export function lateView<T>(
  load: () => Promise<Component | { default: Component }>,
  /** Placeholder shown while the code loads. */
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
    // The ref receives the placeholder first.
    if (waiting && (view as ComponentPublicInstance | null)?.$.type === waiting) return
    shown = view as T | null
    // The view's own template refs are set a tick later.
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
    /** The mounted view, or null. */
    shown: () => shown,
    use(act: (view: T) => void) {
      wanted.value = true
      if (shown) act(shown)
      else asked.push(act)
    },
  }
}
