/** The popups of the control kit in the app's look. */
import { showToast, type ToastOptions } from 'vant'
import 'vant/es/overlay/index.css'
import 'vant/es/popup/index.css'
import 'vant/es/loading/index.css'
import 'vant/es/toast/index.css'
import 'vant/es/button/index.css'
import 'vant/es/dialog/index.css'
import 'vant/es/action-sheet/index.css'
import './dialogs.css'
import { layerRoot } from '../layers'

export { ActionSheet, Dialog, closeToast } from 'vant'
export { openPopup } from './popup'

/**
 * The fixed settings follow the spread, so `options` cannot override them. With `mask` an overlay
 * lies over the page, but a transparent one, so nothing darkens.
 */
export function openToast(options: ToastOptions, mask = false) {
  // An empty `icon` counts as none, which is what `showToast` passes for 'none'.
  const isText = options.message && !options.icon && options.type !== 'loading'
  showToast({
    ...options,
    overlay: mask,
    overlayStyle: { background: 'transparent' },
    teleport: layerRoot(),
    className: isText ? 'phone-toast' : 'phone-toast with-icon',
  })
}
