/** Scrolling a consultant's list of 10,000 customers. */
import { moduleAccounts } from '../../backend/tour'
import type { Bench } from './bench'
import { longestScrollFrame, openSignedInPhone } from './session'

const bench: Bench = async tools => {
  const { page, context, visit } = await openSignedInPhone(tools, moduleAccounts.consultant)
  // Repeats the rows of the real answer up to 10,000. With 20 rows, the first returns at places 0,
  // 20 and 40 with the ids 1, 21 and 41, so no two customers share an `oppId`.
  await page.route('**/v1/sale/customer', async route => {
    const rows = (await (await route.fetch()).json()).data.data
    const data = Array.from({ length: 10_000 }, (_, at) => ({
      ...rows[at % rows.length],
      oppId: String(at + 1),
    }))
    // The total agrees with the length of the data, and one page holds it all.
    await route.fulfill({ json: { code: '0', data: { data, totalPages: 1, totalRecords: data.length } } })
  })
  await visit('/qvapp-vrz/qvappPage/pages/customer/index')
  await page.locator('.customer-item').first().waitFor()
  const value = await tools.quickest(() => longestScrollFrame(page, '.page-scroller'))
  await context.close()
  return [
    { what: "Longest frame while 10,000 of a consultant's customers scroll", unit: 'ms', value, most: 50 },
  ]
}
export default bench
