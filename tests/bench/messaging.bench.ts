/** A chat of 5,000 messages and a department of 5,000 people: from the response to the rows, and scrolling. */
import { accounts } from '../../backend/tour'
import type { Bench, Row } from './bench'
import { longestScrollFrame, openSignedInPhone } from './session'

/**
 * Calls the maker once for each index from 0 to 4,999, so every entry can have an id of its own.
 */
const many = <T>(make: (index: number) => T) => Array.from({ length: 5000 }, (_, index) => make(index))

const bench: Bench = async tools => {
  const { page, context, visit } = await openSignedInPhone(tools, accounts.consultant)
  // Timed in the page, from the moment the large response is parsed: the test's own relay of it is slow.
  await context.addInitScript(`{
    const parse = JSON.parse
    JSON.parse = (text, reviver) => {
      if (text?.length > 200000) window.respondedAt ??= performance.now()
      return parse(text, reviver)
    }
  }`)

  // Answered here without asking the server: one organisation whose id is the one in the address
  // opened below, with all the people directly under it. The route has to stand before the first
  // visit.
  await page.route('**/contacts/org/staff-tree*', route => {
    const subNodes = many(index => ({
      id: `${index}`,
      type: 'user',
      user: { id: `${index}`, name: `同事${index}` },
    }))
    return route.fulfill({
      json: { code: '0', data: { id: 'root', type: 'org', org: { name: '集团' }, subNodes } },
    })
  })
  await page.routeWebSocket(/\/im\/chat/, socket =>
    socket.connectToServer().onMessage(text => {
      // A handler on the server's side of the socket ends the automatic forwarding to the page, so
      // every message, changed or not, has to be sent on by hand below. What the page sends to the
      // server still passes by itself.
      const told = JSON.parse(String(text))
      const sample = told.answer?.data?.messageList?.at(-1)
      // Only an answer that holds at least one message is blown up. Its last message serves as the
      // pattern, and the copies differ in their ID alone, from m0 to m4999.
      if (sample) {
        told.answer.data = {
          messageList: many(index => ({ ...sample, ID: `m${index}` })),
          nextReqMessageID: '',
        }
      }
      socket.send(JSON.stringify(told))
    }),
  )

  const rows: Row[] = []
  // Both cases run the same steps. The sign of the last value is the direction in which the area
  // is scrolled: the chat by negative steps, the colleagues by positive ones.
  for (const [what, route, row, area, step] of [
    ['5,000 messages', '/pages/messageChat/index?chatId=im_9003', '.qv-msg', '.message-list > div', -60],
    [
      '5,000 colleagues',
      '/pages/addressBook/addressDetail?id=root',
      '.address-item',
      '.scroll-rows > div',
      60,
    ],
  ] as const) {
    const opening = await tools.quickest(async () => {
      await visit(route)
      // The expression is tried again as long as it is falsy, so it yields nothing until a first
      // row exists and then the ms since the large response was parsed.
      const shown = await page.waitForFunction(
        `document.querySelector('${row}') && performance.now() - respondedAt`,
      )
      return Number(await shown.jsonValue())
    })
    // Scrolls the page that the last visit left open, so it has to come after the opening and
    // before the next route.
    const frame = await tools.quickest(() => longestScrollFrame(page, area, step))
    rows.push(
      { what: `${what}: response to first rows`, unit: 'ms', value: opening, most: 300 },
      { what: `${what}: longest frame while scrolling`, unit: 'ms', value: frame, most: 50 },
    )
  }
  await context.close()
  return rows
}

export default bench
