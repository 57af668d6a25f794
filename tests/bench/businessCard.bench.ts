/** Scrolling a very long list of the card's visitors. */
import { accounts } from '../../backend/tour'
import type { Bench } from './bench'
import { longestScrollFrame, openSignedInPhone } from './session'

const bench: Bench = async tools => {
  const { page, context, visit } = await openSignedInPhone(tools, accounts.consultant)
  // The real answer is fetched and its rows are repeated up to 2,000, so they keep the server's
  // shape. With ten rows, entry 10 is row 0 again but carries id 10, which keeps the ids distinct.
  // The server must return at least one row.
  await page.route('**/visits/page*', async route => {
    const rows = (await (await route.fetch()).json()).data.content
    const content = Array.from({ length: 2000 }, (_, id) => ({ ...rows[id % rows.length], id }))
    // A single page, so the list has everything at once.
    await route.fulfill({ json: { code: '0', data: { content, totalPages: 1 } } })
  })
  await visit('/pages/selfCardBrowseList/selfCardBrowseList?cardId=11019001&groupType=TOTAL_VISIT')
  await page.locator('.person-row').first().waitFor()
  const value = await tools.quickest(() => longestScrollFrame(page, '.page-scroller'))
  await context.close()
  return [{ what: 'Longest frame while 2,000 card visitors scroll', unit: 'ms', value, most: 50 }]
}
export default bench
