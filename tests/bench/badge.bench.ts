/** The back panel's list of recordings while a transfer reports ten times a second. */
import type { Page } from 'playwright-core'
import type { Bench } from './bench'

/**
 * Runs as source text in the page, with `tasks` written into it. The store is cleared and refilled
 * first, so runs do not add up. One recording then reports progress every 100 ms; after a second
 * to settle, the longest gap between frames is taken over two seconds. A page that does not show
 * the transfer throws, since its smooth frames would mean nothing.
 */
const longestFrame = (page: Page, tasks: number) =>
  page.evaluate(`(async () => {
    const { sync } = recordingSync
    sync.clearLocalSyncData()
    sync.reconcileDeviceFiles('AA:BB', Array.from({ length: ${tasks} }, (_, at) => (
      { sn: at, fileName: 'REC' + at + '.mp3', size: 1e5, scene: 1, startTime: 1.7e9 + at * 600, endTime: 1.7e9 + at * 600 + 60 }
    )))
    const first = 'REC0.mp3'
    sync.transitionTask(first, 'DOWNLOADING')
    let bytes = 0
    const timer = setInterval(() => sync.updateDownloadProgress(first,
      { localPath: 'a', downloadedBytes: (bytes += 2400), currentPacket: 0, totalPackets: 0 }), 100)
    await new Promise(done => setTimeout(done, 1000))
    const frame = () => new Promise(requestAnimationFrame)
    let longest = 0
    for (let last = await frame(), end = last + 2000; last < end; ) {
      const now = await frame()
      longest = Math.max(longest, now - last)
      last = now
    }
    clearInterval(timer)
    if (!document.body.innerText.includes('传输中')) throw new Error('the transfer is not shown')
    return longest
  })()`) as Promise<number>

/**
 * Measures the same panel with 5 and with 100 recordings; the small list serves as the `bare`
 * figure, so the two show what the length of the list costs.
 */
const bench: Bench = async ({ openPhone, devUrl, quickest }) => {
  const { page, context } = await openPhone()
  const answer = await page.request.post(`${devUrl}/login`, {
    data: { username: '13800000001', password: 'Abc12345' },
  })
  const { data: token } = await answer.json()
  await page.addInitScript(token => localStorage.setItem('app:_HLV_TOKEN', JSON.stringify(token)), token)
  // The development page hands out the sync store.
  await page.goto(`${devUrl}/#/dev/sync`)
  // `longestFrame` uses this global, so it has to exist before the panel is opened.
  await page.waitForFunction(() => 'recordingSync' in window)
  // Only the hash changes, so the document and the store in it live on. The device number is the
  // one under which `longestFrame` files its recordings.
  await page.evaluate(() => (location.hash = '/qvapp-aicard/aiCard/qix-device-detail?deviceNo=AA:BB'))
  await page.getByText('立即同步').and(page.locator('.action-button')).waitFor()
  const few = await quickest(() => longestFrame(page, 5), 3)
  const many = await quickest(() => longestFrame(page, 100), 3)
  await context.close()
  return [
    { what: 'Back panel page, 100 recordings, longest frame', unit: 'ms', value: many, bare: few, most: 50 },
  ]
}
export default bench
