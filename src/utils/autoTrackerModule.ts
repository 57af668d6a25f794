/** Watches taps inside an element and hands over what was tapped. */
export interface TapRecord {
  elementType: string
  elementText: string
  elementId: string
  elementClass: string
  xpath: string
  position: { x: number; y: number }
  timestamp: number
  pageUrl: string
  pageTitle: string
}

const textLength = 50
/** Reading the text of a whole page for a tap beside its buttons would cost a frame. */
const manyElements = 20

function elementText(element: Element) {
  if (element.childElementCount > manyElements) return ''
  return (element.textContent ?? '').trim().replace(/\s+/g, ' ').slice(0, textLength)
}

function pathOf(element: Element | null): string {
  const steps: string[] = []
  for (let node = element; node && steps.length < 12; node = node.parentElement) {
    const name = node.tagName.toLowerCase()
    const alike = [...(node.parentElement?.children ?? [])].filter(({ tagName }) => tagName === node.tagName)
    steps.unshift(alike.length > 1 ? `${name}[${alike.indexOf(node) + 1}]` : name)
  }
  return `/${steps.join('/')}`
}

export class AutoTrackerModule {
  private readonly watch = (event: Event) => {
    const element = event.target
    if (!(element instanceof Element)) return
    const { clientX = 0, clientY = 0 } = event as MouseEvent
    this.report({
      elementType: element.tagName.toLowerCase(),
      elementText: elementText(element),
      elementId: element.id,
      elementClass: element.getAttribute('class') ?? '',
      xpath: pathOf(element),
      position: { x: Math.round(clientX), y: Math.round(clientY) },
      timestamp: Date.now(),
      pageUrl: location.href,
      pageTitle: document.title,
    })
  }

  constructor(
    private readonly area: EventTarget,
    private readonly report: (tap: TapRecord) => void,
  ) {
    area.addEventListener('click', this.watch, { capture: true, passive: true })
  }

  cleanUp() {
    this.area.removeEventListener('click', this.watch, { capture: true })
  }
}
