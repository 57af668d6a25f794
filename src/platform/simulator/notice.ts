import { layerRoot } from '../layers'
import '../overlay/overlay.css'

/** A notice of the simulated phone, at the top like its notifications. */
export function showNotice(title: string, text: string, onTap?: () => void) {
  const notice = document.createElement('button')
  notice.className = 'phone-banner phone-notice'
  const head = document.createElement('b')
  head.textContent = title
  notice.append(head, text)
  const timer = setTimeout(() => notice.remove(), onTap ? 6000 : 2500)
  notice.onclick = () => {
    clearTimeout(timer)
    notice.remove()
    onTap?.()
  }
  layerRoot().append(notice)
}
