import type { ObjectDirective } from 'vue'

const rowEnd = '</tr>\n'
const tableEnd = '</tbody>\n</table>\n'
/** A block that is one table: its HTML up to the first row. */
const tableStart = (html: string) =>
  html.endsWith(tableEnd) && html.lastIndexOf('<table') === 0
    ? /^[\s\S]*?<tbody>\n/.exec(html)?.[0]
    : undefined

function redraw(element: HTMLElement, html: string, drawn: string) {
  const start = tableStart(html)
  const body = element.querySelector('tbody')
  const rowsOf = (table: string, from: number) => table.slice(from).split(rowEnd).slice(0, -1)
  // HTML in a cell may have made rows of its own.
  if (!start || start !== tableStart(drawn) || body?.children.length !== rowsOf(drawn, start.length).length) {
    element.innerHTML = html
    return
  }
  let same = start.length
  while (same < html.length && html[same] === drawn[same]) same++
  const finished = rowsOf(html.slice(0, same), start.length)
  while (body.children.length > finished.length) body.lastElementChild!.remove()
  const rest = start.length + finished.reduce((length, row) => length + row.length + rowEnd.length, 0)
  const table = document.createElement('table')
  table.innerHTML = `<tbody>${html.slice(rest, -tableEnd.length)}</tbody>`
  body.append(...table.querySelector('tbody')!.children)
}

/** Like `v-html`, but the finished rows of a growing table stay as drawn. */
export const vDrawnBlock: ObjectDirective<HTMLElement, string> = {
  created: (element, { value }) => void (element.innerHTML = value),
  beforeUpdate(element, { value, oldValue }) {
    if (value !== oldValue) redraw(element, value, oldValue ?? '')
  },
}
