import { createApp, h, shallowRef, type Component } from 'vue'
import { layerRoot, openLayer } from '../layers'

/**
 * Shows one of the kit's popups above all pages until `finish` is called or `signal` aborts. Each call has a popup
 * of its own, so that a second question never swallows the answer to the first.
 */
export function openPopup<T>(
  popup: Component,
  dismissed: T,
  props: (finish: (answer: T) => void) => {
    beforeClose?(action: string): Promise<boolean>
    [prop: string]: unknown
  },
  signal?: AbortSignal,
): Promise<T> {
  return new Promise(resolve => {
    if (signal?.aborted) return resolve(dismissed)
    const show = shallowRef(false)
    const finish = (answer: T) => {
      forget()
      show.value = false
      resolve(answer)
    }
    const forget = openLayer(async () => {
      if ((await given.beforeClose?.('cancel')) !== false) finish(dismissed)
    })
    signal?.addEventListener('abort', () => finish(dismissed))
    const given = props(finish)
    const app = createApp({
      render: () =>
        h(popup, {
          ...given,
          show: show.value,
          teleport: layerRoot(),
          overlayClass: 'phone-veil',
          closeOnPopstate: false,
          onClosed: () => app.unmount(),
        }),
    })
    app.mount(document.createElement('div'))
    show.value = true
  })
}
