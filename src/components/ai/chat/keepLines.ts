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
      // Of a list that is higher than the screen, only the lower edge may lie below what is read.
      return { name: `${count} ${text}`, end: line.getBoundingClientRect().bottom - top }
    })
  }
  const read = lines().filter(({ end }) => end > height / 4)
  await nextTick()
  const now = new Map(lines().map(({ name, end }) => [name, end]))
  const kept = read.find(({ name }) => now.has(name))
  if (kept) box.scrollTop += now.get(kept.name)! - kept.end
}
