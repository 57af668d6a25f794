import { layerRoot } from './layers'
import './overlay/overlay.css'
import { facility } from './phone'

let layer: HTMLElement | undefined
let text = ''

function svg(name: string, attributes: Record<string, string | number>, ...children: (Node | string)[]) {
  const element = document.createElementNS('http://www.w3.org/2000/svg', name)
  for (const [key, value] of Object.entries(attributes)) element.setAttribute(key, String(value))
  element.append(...children)
  return element
}

/** Drawn by the page itself: a picture of its own would look for the fonts again, while somebody is signing in. */
function draw() {
  const texts = text.split('\n')
  const width = Math.max(210, ...texts.map(line => line.length * 10))
  const lines = texts.map((line, at) => svg('text', { x: width / 2, y: 70 + at * 18 }, line))
  const tile = svg(
    'pattern',
    { id: 'phone-watermark', width, height: 150, patternUnits: 'userSpaceOnUse' },
    svg('g', { transform: `rotate(-20 ${width / 2} 75)` }, ...lines),
  )
  const everywhere = { width: '100%', height: '100%' }
  layer?.replaceChildren(
    svg('svg', everywhere, tile, svg('rect', { ...everywhere, fill: 'url(#phone-watermark)' })),
  )
}

/** A text over all pages that lets taps through. */
export const watermark = facility('watermark', {
  get visible(): boolean {
    return !!layer
  },
  setText(to: string): void {
    if (text === to) return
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
