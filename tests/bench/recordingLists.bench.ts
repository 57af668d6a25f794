/** Two thousand recordings in the centre, and five thousand sentences on the badge's transcript page. */
import type { Page } from 'playwright-core'
import type { Bench } from './bench'
import { longestScrollFrame, openSignedInPhone } from './session'

/**
 * Ids and names count from 1 while the index counts from 0; the wait below looks for the first
 * name.
 */
const records = Array.from({ length: 2000 }, (_, index) => ({
  audioId: String(index + 1),
  audioShowName: `第${index + 1}次接待`,
  businessScene: 'interview',
  transcriptionStatus: 'SUCCESS',
  consultantName: '许诺',
  startTime: '2025-03-04 10:00:00',
  duration: '600000',
}))
/**
 * The roles take turns between -1 and 0. Each sentence lasts 700 ms and ends where the next
 * begins, so there is no gap while the playback is followed: sentence 2 runs from 1,400 to 2,100
 * ms, and the last one ends at 3,500,000.
 */
const transcriptList = Array.from({ length: 5000 }, (_, index) => ({
  role: (index % 2) - 1,
  text: `第${index}句，这个户型的主卧和客厅都朝南，冬天下午三点还有阳光。`,
  beginTime: index * 700,
  endTime: (index + 1) * 700,
}))

/** The longest frame of three seconds. */
const longestFrame = (page: Page) =>
  page.evaluate(`(async () => {
    let longest = 0
    for (let last = await new Promise(requestAnimationFrame), end = last + 3000; last < end; ) {
      const now = await new Promise(requestAnimationFrame)
      longest = Math.max(longest, now - last)
      last = now
    }
    return longest
  })()`) as Promise<number>

/**
 * Null until a first sentence is on the page, so waitForFunction keeps trying. After that it is
 * the time since the last byte of the detail response. Both clocks count from the same start of
 * the page, and find takes the earliest matching request.
 */
const sinceResponse = `document.querySelector('.sentence') &&
  performance.now() - performance.getEntriesByType('resource').find(({ name }) => name.includes('/audio/detail')).responseEnd`

const bench: Bench = async tools => {
  const { quickest } = tools
  const { page, context, visit } = await openSignedInPhone(tools, '13800000001')
  // All records come as one page whose size equals the total, without asking the server.
  await page.route('**/app/audios/page*', route =>
    route.fulfill({ json: { code: '0', data: { records, total: 2000, page: 1, size: 2000 } } }),
  )
  // The server's own answer is kept apart from its sentences, so the rest of the page gets the
  // data it would have had anyway. The route stands before the visit that needs it.
  await page.route('**/app/audio/detail*', async route => {
    const { data } = await (await route.fetch()).json()
    await route.fulfill({ json: { code: '0', data: { ...data, transcriptList } } })
  })

  await visit('/qvapp-aicard/recordingCenter/index')
  await page.getByText('第1次接待').waitFor()
  const scrolled = await quickest(() => longestScrollFrame(page, '.page-scroller', 90), 2)

  const opened = await quickest(async () => {
    // Each run loads the transcript anew; the last one leaves it open for the playback below.
    await visit('/qvapp-aicard/resouce/detail-base?id=701000012')
    return Number(await (await page.waitForFunction(sinceResponse)).jsonValue())
  }, 2)
  // The playback is started once and goes on through the runs, so the frames measured are those in
  // which the page follows it.
  await page.locator('.play-button').click()
  const followed = await quickest(() => longestFrame(page), 2)
  await context.close()
  return [
    { what: 'Longest frame while 2000 recordings scroll', unit: 'ms', value: scrolled, most: 50 },
    { what: 'Badge transcript, opening 5000 sentences', unit: 'ms', value: opened, most: 300 },
    { what: 'Badge transcript, longest frame while following', unit: 'ms', value: followed, most: 50 },
  ]
}
export default bench
