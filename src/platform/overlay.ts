import { layerRoot } from './layers'
import './overlay/overlay.css'
import { facility } from './phone'

const escapes: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' }
const tile = { width: 210, height: 150 }
let layer: HTMLElement | undefined
let text = ''

function draw() {
  if (!layer) return
  const lines = text
    .replace(/[&<>"]/g, sign => escapes[sign])
    .split('\n')
    .map((line, at) => `<text x="105" y="${70 + at * 18}">${line}</text>`)
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${tile.width}" height="${tile.height}"><g transform="rotate(-20 105 75)" text-anchor="middle" font-family="sans-serif" font-size="12" fill="black" fill-opacity="0.045">${lines.join('')}</g></svg>`
  layer.style.backgroundImage = `url("data:image/svg+xml,${encodeURIComponent(svg)}")`
}

/** A text over all pages that lets taps through. */
export const watermark = facility('watermark', {
  get visible(): boolean {
    return !!layer
  },
  setText(to: string): void {
    text = to
    draw()
  },
  show(): void {
    if (layer) return
    layer = document.createElement('div')
    layer.className = 'phone-watermark'
    layer.setAttribute('aria-hidden', 'true')
    layerRoot().append(layer)
    draw()
  },
  hide(): void {
    layer?.remove()
    layer = undefined
  },
  setLogEnabledByJs(_on: boolean): void {},
})

const overlay = facility('overlay', {
  /** The answer hides it. */
  showBanner({ title, content }: { title: string; content: string }): () => void {
    const banner = document.createElement('div')
    banner.className = 'phone-banner'
    banner.setAttribute('role', 'status')
    const head = document.createElement('b')
    head.textContent = title
    banner.append(head, content)
    layerRoot().append(banner)
    return () => banner.remove()
  },
})
export const { showBanner } = overlay
