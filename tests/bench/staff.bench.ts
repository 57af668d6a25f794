/** Scrolling a list of 500 staff, and the memory of a running phone recording. */
import { accounts } from '../../backend/tour'
import type { Bench } from './bench'
import { longestScrollFrame, openSignedInPhone } from './session'

/**
 * The values are the indexes 0 to 3. The last label, '复访', is the one awaited below as the sign
 * that card data has arrived.
 */
const metrics = ['接待', '客户', '成交', '复访'].map((label, value) => ({ code: label, label, value }))

const bench: Bench = async tools => {
  const { page, context, visit } = await openSignedInPhone(tools, accounts.manager)
  const list = Array.from({ length: 500 }, (_, index) => ({
    userId: `${index + 1}`,
    name: `员工${index}`,
    cardDataStatus: 'PENDING',
    metrics: [],
  }))
  // The first page carries all 500 staff and later pages are empty, so a request for more while
  // scrolling adds no rows.
  await page.route('**/sales-center/staff/list/page*', route =>
    route.fulfill({
      json: {
        code: '0',
        data: { total: list.length, list: route.request().postDataJSON().pageNum > 1 ? [] : list },
      },
    }),
  )
  // The staff arrive as PENDING with no metrics; this second answer completes exactly the ids
  // asked for, so the cards are scrolled with their figures filled in.
  await page.route('**/staff/list/card-data*', route => {
    const ids: string[] = route.request().postDataJSON().targetUserIds
    const items = ids.map(userId => ({ userId, cardDataStatus: 'AVAILABLE', metrics }))
    return route.fulfill({ json: { code: '0', data: { items } } })
  })
  await visit('/qvapp-sales-center/pages/staff/index')
  await page.getByText('复访').first().waitFor()
  const frame = await tools.quickest(() => longestScrollFrame(page, '.page-scroller'))
  await context.close()

  const phone = await openSignedInPhone(tools, accounts.consultant)
  await phone.visit('/qvapp-aicard/aiCard/cardList')
  for (const name of ['手机录音', '开始录音']) await phone.page.getByRole('button', { name }).last().click()
  const { cdp } = phone
  async function megabytesAfter(ms: number) {
    await phone.page.waitForTimeout(ms)
    // Garbage is collected first, so the reading holds what is still referenced and not what
    // merely awaits collection. Bytes become megabytes: 52,428,800 gives 50.
    await cdp.send('HeapProfiler.collectGarbage')
    return (await cdp.send('Runtime.getHeapUsage')).usedSize / 2 ** 20
  }
  await phone.page.getByText('录音中').last().waitFor()
  // The first five seconds let the start of the recording settle into the baseline. The growth is
  // then what the next 30 seconds add.
  const before = await megabytesAfter(5000)
  const growth = (await megabytesAfter(30_000)) - before
  await phone.context.close()

  return [
    { what: '500 staff: longest frame while scrolling', unit: 'ms', value: frame, most: 50 },
    { what: 'phone recording: heap growth in 30 s', unit: 'MB', value: growth, most: 1 },
  ]
}

export default bench
