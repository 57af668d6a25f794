import { nextTick } from 'vue'

/** Call before the next render: the text being read stays where it is, also when it is drawn anew. */
export async function keepLines(box?: HTMLElement | null) {
  // From the start on, what is new above the text is worth seeing.
  if (!box?.scrollTop) return
  const { top, height } = box.getBoundingClientRect()
  function lines() {
    const counts = new Map<string, number>()
    return [...box!.querySelectorAll('.block-group > *')].map(line => {
      const text = line.textContent
      // Headings repeat.
      const count = (counts.get(text) ?? 0) + 1
      counts.set(text, count)
      return { name: `${count} ${text}`, top: line.getBoundingClientRect().top - top }
    })
  }
  const read = lines().filter(line => line.top > height / 4 && line.top < height)
  await nextTick()
  const now = new Map(lines().map(line => [line.name, line.top]))
  const kept = read.find(({ name }) => now.has(name))
  if (kept) box.scrollTop += now.get(kept.name)! - kept.top
}
