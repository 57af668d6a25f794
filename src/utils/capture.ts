/** Elements of a page as pictures and documents. */

const sharpness = 2
/** Phones refuse larger canvases. */
const mostPixels = 16_000_000
const longestSide = 16_000

function pixelRatioOf(width: number, height: number) {
  const fits = Math.min(Math.sqrt(mostPixels / (width * height)), longestSide / Math.max(width, height))
  return Math.min(sharpness, fits)
}

/**
 * What pages are drawn with, out of the 600 style properties that would be copied for every element. The library
 * keeps the first list that it gets, so all pictures share this one.
 */
const drawnProperties = (
  'display visibility position inset z-index float clear box-sizing width height min-width min-height ' +
  'max-width max-height margin padding overflow object-fit vertical-align appearance accent-color flex ' +
  'flex-flow order place-content place-items place-self gap grid-auto-flow grid-auto-columns grid-auto-rows ' +
  'grid-template-columns grid-template-rows grid-area border-collapse border-spacing border-width ' +
  'border-style border-color border-radius outline box-shadow background mask -webkit-mask clip-path ' +
  'opacity filter transform transform-origin color fill stroke stroke-width font-family font-size ' +
  'font-style font-weight font-variant line-height letter-spacing text-align text-indent text-shadow ' +
  'text-overflow text-decoration text-underline-offset white-space word-break overflow-wrap line-break ' +
  'text-wrap-style list-style content scrollbar-width -webkit-box-orient -webkit-line-clamp ' +
  '-webkit-text-fill-color -webkit-locale'
).split(' ')

/** A picture that does not load or cannot be read leaves its place blank. */
const noPicture = 'data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7'

interface Options {
  backgroundColor?: string
  type?: 'image/png' | 'image/jpeg'
}

/** What XML doesn't allow, such as the line breaks that a text pasted from Word brings (U+000B), and half emojis. */
const undrawable = /[^\t\n\r\u0020-\uD7FF\uE000-\uFFFD\u{10000}-\u{10FFFF}]/gu

/** The picture is made of the element's markup as XML, where one such character spoils everything. */
export function dropUndrawable(element: HTMLElement) {
  const walker = document.createTreeWalker(element, NodeFilter.SHOW_TEXT | NodeFilter.SHOW_ELEMENT)
  for (let node: Node | null = element; node; node = walker.nextNode()) {
    const texts = node instanceof Element ? node.attributes : [node]
    for (const text of texts) {
      const value = text.nodeValue ?? ''
      const kept = value.replace(undrawable, '')
      if (kept !== value) text.nodeValue = kept
    }
  }
}

function drawingOptions(element: HTMLElement, backgroundColor = '#fff') {
  dropUndrawable(element)
  const width = element.scrollWidth
  const height = element.scrollHeight
  return {
    width,
    height,
    backgroundColor,
    pixelRatio: pixelRatioOf(width, height),
    style: { maxWidth: 'none', maxHeight: 'none', margin: '0', overflow: 'visible' },
    includeStyleProperties: drawnProperties,
    // A comment with "--" in it breaks the picture.
    filter: (node: Node) => node.nodeType !== Node.COMMENT_NODE,
    imagePlaceholder: noPicture,
    onImageErrorHandler: (event: Event | string) =>
      void (((event as Event).target as HTMLImageElement).src = noPicture),
  }
}

/** The whole element, also what is scrolled away. */
export async function elementToImage(
  element: HTMLElement,
  { backgroundColor, type = 'image/png' }: Options = {},
): Promise<Blob> {
  const { toCanvas } = await import('html-to-image')
  const canvas = await toCanvas(element, drawingOptions(element, backgroundColor))
  return new Promise((resolve, reject) =>
    canvas.toBlob(blob => (blob ? resolve(blob) : reject(new Error('no picture'))), type, 0.92),
  )
}

interface Line {
  top: number
  bottom: number
}

/** Where pages end: before the line of text or picture that would be cut. */
export function pageEnds(height: number, pageHeight: number, lines: Line[]): number[] {
  const ends: number[] = []
  let start = 0
  while (height - start > pageHeight) {
    const limit = start + pageHeight
    const cut = lines.filter(
      ({ top, bottom }) => top < limit && bottom > limit && top > start + pageHeight / 2,
    )
    const end = Math.min(limit, ...cut.map(({ top }) => top))
    ends.push(end)
    start = end
  }
  return [...ends, height]
}

/** Keeps a heading on the page of the line below it, and a title on that of the subtitle that follows. */
export function withHeadings(lines: readonly (Line & { level: number })[]): Line[] {
  const kept: Line[] = []
  for (let at = lines.length - 1; at >= 0; at--) {
    const { top, bottom, level } = lines[at]
    const next = lines[at + 1]
    // A note on the title's own line belongs to it.
    const isPart = next && (!next.level || next.level > level || next.top < bottom)
    const follows = isPart ? kept[at + 1] : next
    kept[at] = { top, bottom: level && follows ? Math.max(bottom, follows.bottom) : bottom }
  }
  return kept
}

/** Lines of text and pictures. */
function linesOf(element: HTMLElement): Line[] {
  const origin = element.getBoundingClientRect().top - element.scrollTop
  const lines: (Line & { level: number })[] = []
  const walker = document.createTreeWalker(element, NodeFilter.SHOW_TEXT | NodeFilter.SHOW_ELEMENT)
  for (let node = walker.nextNode(); node; node = walker.nextNode()) {
    const isDrawn =
      node instanceof Element ? node.matches('img, canvas, svg, video') : node.textContent?.trim()
    if (!isDrawn) continue
    const range = document.createRange()
    range.selectNode(node)
    const level = Number(node.parentElement?.closest('h1, h2, h3, h4, h5, h6')?.tagName[1] ?? 0)
    for (const { top, bottom } of range.getClientRects())
      lines.push({ top: top - origin, bottom: bottom - origin, level })
  }
  return withHeadings(lines)
}

/** Lets the page paint, and a caller's time limit fire. */
const breathe = () => new Promise(resolve => setTimeout(resolve))

const paper = { width: 210, height: 297, edge: 10 }

/** An A4 document as Base64. */
export async function elementToPdf(element: HTMLElement): Promise<string> {
  const [{ toSvg }, { jsPDF }] = await Promise.all([import('html-to-image'), import('jspdf')])
  const options = drawingOptions(element)
  const { width, height } = options
  // Each page is drawn from the vector picture, so a long document is as sharp as a short one.
  const vector = await toSvg(element, options)
  await breathe()
  const picture = new Image()
  picture.src = vector
  await picture.decode()
  const mm = (paper.width - 2 * paper.edge) / width
  const document = new jsPDF({ unit: 'mm', format: 'a4', compress: true })
  const page = window.document.createElement('canvas')
  let start = 0
  for (const end of pageEnds(height, (paper.height - 2 * paper.edge) / mm, linesOf(element))) {
    page.width = width * sharpness
    page.height = Math.max(1, Math.round((end - start) * sharpness))
    const context = page.getContext('2d')!
    context.fillStyle = options.backgroundColor
    context.fillRect(0, 0, page.width, page.height)
    context.drawImage(picture, 0, -Math.round(start * sharpness), page.width, height * sharpness)
    if (start) document.addPage()
    document.addImage(
      page.toDataURL('image/jpeg', 0.9),
      'JPEG',
      paper.edge,
      paper.edge,
      width * mm,
      (end - start) * mm,
    )
    start = end
    await breathe()
  }
  return document.output('datauristring').split(',')[1]
}
