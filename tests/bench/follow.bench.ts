/** Scrolling a very long list of follow-ups. */
import { accounts } from '../../backend/tour'
import type { Bench } from './bench'
import { longestScrollFrame, openSignedInPhone } from './session'

const bench: Bench = async tools => {
  const { page, context, visit } = await openSignedInPhone(tools, accounts.consultant)
  // The rows of the real answer are repeated up to 2,000. Each gets its place as `lastFollowId`,
  // from `0` to `1999`, since the copies would otherwise share their ids.
  await page.route('**/app/follow/list*', async route => {
    const rows = (await (await route.fetch()).json()).data.content
    const content = Array.from({ length: 2000 }, (_, at) => ({
      ...rows[at % rows.length],
      lastFollowId: String(at),
    }))
    await route.fulfill({ json: { code: '0', data: { content, totalPages: 1 } } })
  })
  await visit('/qvapp-follow/follow/follow')
  // The first cell shows that the long answer has been drawn; scrolling before that would measure
  // an empty list.
  await page.locator('.follow-cell').first().waitFor()
  const value = await tools.quickest(() => longestScrollFrame(page, '.page-scroller'))
  await context.close()
  return [{ what: 'Longest frame while 2,000 follow-ups scroll', unit: 'ms', value, most: 50 }]
}
export default bench
