/** Whether the user can read the text on the screen, above all that lies there. */
function isOnScreen(text: string): boolean {
  const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT)
  while (texts.nextNode()) {
    const node = texts.currentNode as Text
    if (!node.data.includes(text)) continue
    const { x, y, width, height } = node.parentElement!.getBoundingClientRect()
    const hit = width && document.elementFromPoint(x + width / 2, y + height / 2)
    if (hit && node.parentElement!.contains(hit)) return true
  }
  return false
}

/** Pages draw a failure right after its response, or when the requests sent with it have ended too. */
const drawingTime = 100
/** Requests that fail together say the same. */
const togetherTime = 1500
let last = { text: '', at: -Infinity }

/** Resolves to whether the page has begun to show the text, as it does for a load that failed. */
export async function isNewlyShown(text: string): Promise<boolean> {
  const isSameFailure = text === last.text && performance.now() - last.at < togetherTime
  if (isOnScreen(text)) return isSameFailure
  // The text may go again at once, as when the user retries.
  for (let waited = 0; waited < drawingTime; waited += 20) {
    await new Promise(done => setTimeout(done, 20))
    if (!isOnScreen(text)) continue
    last = { text, at: performance.now() }
    return true
  }
  return false
}
