import { createApp, type Component } from 'vue'
import { layerRoot, openLayer } from './layers'

/** Draws a view over all pages. Its event `close`, a system back or the answer's call ends it. */
export function showLayerView(
  view: Component,
  props: Record<string, unknown>,
  closed?: () => void,
): () => void {
  const place = document.createElement('div')
  layerRoot().append(place)
  const close = () => {
    if (!place.isConnected) return
    forget()
    app.unmount()
    place.remove()
    closed?.()
  }
  const forget = openLayer(close)
  const app = createApp(view, { ...props, onClose: close })
  app.mount(place)
  return close
}
