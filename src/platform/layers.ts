/**
 * What the phone shows above all pages: questions, the scanner, a preview. The page host asks here first
 * when a system back comes, so that it closes the newest of them and no page.
 */
const open: (() => void)[] = []
let root: HTMLElement | undefined

/** Where such views are put: inside the phone's column, after its pages. */
export function layerRoot(): HTMLElement {
  if (root?.isConnected) return root
  const column = document.getElementById('app') ?? document.body
  const made = (root ??= document.createElement('div'))
  column.append(made)
  // Mounting the app empties the column.
  new MutationObserver(() => made.parentNode || column.append(made)).observe(column, { childList: true })
  return made
}

/** Registers a view that a system back closes; call the answer when it is gone. */
export function openLayer(close: () => void): () => void {
  const layer = () => close()
  open.push(layer)
  return () => {
    const at = open.indexOf(layer)
    if (at >= 0) open.splice(at, 1)
  }
}

/** For the page host: true when a view took the system back. */
export function closeTopLayer(): boolean {
  const layer = open.at(-1)
  layer?.()
  return !!layer
}
