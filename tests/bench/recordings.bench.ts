/** A badge's recordings on their way to the server: one of 200 MB, and a list of five hundred. */
import { readdirSync, rmSync } from 'node:fs'
import type { CDPSession, Page } from 'playwright-core'
import { PART_SIZE, PARTS_UNDER_WAY } from '@/services/recordingSync/constants'
import type { Bench, Tools } from './bench'

/**
 * The file is written in pieces of 80 times 65,536 bytes, which is 5 MB, so 200 makes 40 pieces.
 * Keep it a multiple of 5: with 203 the loop would write 41 pieces, 205 MB.
 */
const megabytes = 200
/**
 * Relative to the directory the bench is started in. It has to exist, since it is listed before
 * anything else happens.
 */
const stored = '.cache/backend/files'

/**
 * Signs in by a plain request and puts the token into the page's storage before any of its own
 * scripts run, so the init script has to be added before the page is opened. The phone is handed
 * back open, and closing its context is left to the caller.
 */
async function openSync({ openPhone, devUrl }: Tools) {
  const phone = await openPhone()
  const answer = await phone.page.request.post(`${devUrl}/login`, {
    data: { username: '13800000001', password: 'Abc12345' },
  })
  const { data: token } = await answer.json()
  await phone.page.addInitScript(
    token => localStorage.setItem('app:_HLV_TOKEN', JSON.stringify(token)),
    token,
  )
  await phone.cdp.send('Performance.enable')
  await phone.page.goto(`${devUrl}/#/dev/sync`)
  // The page puts its tool on window; the scripts here call it by that name and would fail if they
  // ran earlier.
  await phone.page.waitForFunction(() => 'recordingSync' in window)
  return phone
}

/**
 * Reads without collecting garbage first. It is called again and again during an upload, and a
 * collection each time would flatten the very peak that is looked for.
 */
async function heap(cdp: CDPSession) {
  const { metrics } = await cdp.send('Performance.getMetrics')
  return metrics.find(({ name }) => name === 'JSHeapUsedSize')!.value / 2 ** 20
}

/** In pieces, as a badge hands it over. */
const stageFile = (page: Page) =>
  page.evaluate(`(async () => {
    const piece = new Blob(Array(80).fill(crypto.getRandomValues(new Uint8Array(65536))))
    for (let at = 0; at < ${megabytes / 5}; at++)
      await recordingSync.writeFile('_doc/bench.mp3', piece, at ? at * piece.size : undefined)
  })()`)

/** ms for the same parts in the same order, as many at once, without anything around them. */
const sendPlainly = (page: Page) =>
  page.evaluate(`(async () => {
    const file = await recordingSync.readFile('_doc/bench.mp3')
    const headers = { 'content-type': 'application/json', 'x-auth-token': JSON.parse(localStorage['app:_HLV_TOKEN']) }
    const partNumber = Math.ceil(file.size / ${PART_SIZE})
    const body = JSON.stringify({ filename: 'bench.mp3', fileSize: file.size, extension: '.mp3', partNumber })
    const { data } = await (await fetch('/saas/file/upload:pre', { method: 'POST', headers, body })).json()
    const underWay = []
    const began = performance.now()
    for (const [part, url] of data.preSignedUrls.entries()) {
      if (underWay.length === ${PARTS_UNDER_WAY}) await underWay.shift()
      const bytes = file.slice(part * ${PART_SIZE}, (part + 1) * ${PART_SIZE})
      const answer = fetch(url, { method: 'PUT', headers: data.headers, body: bytes })
      underWay.push(answer.then(response => response.text()))
    }
    await Promise.all(underWay)
    return performance.now() - began
  })()`) as Promise<number>

/** ms until the last part has arrived; the server joins them afterwards. */
const sendAsRecording = (page: Page) =>
  page.evaluate(`(async () => {
    let began, ended
    await recordingSync.uploadRecordingFile({
      fileName: 'bench.mp3',
      localPath: '_doc/bench.mp3',
      uploadCheckpoint: null,
      checkpointCallback: () => (began ??= performance.now()),
      stepCallback: () => (ended = performance.now()),
    })
    return ended - began
  })()`) as Promise<number>

/** The highest heap while `work` runs, above what it was before. */
async function heapDuring(cdp: CDPSession, work: () => Promise<unknown>) {
  // Collected once, so that leftovers of earlier uploads don't raise the idle level and hide part
  // of the growth.
  await cdp.send('HeapProfiler.collectGarbage')
  const idle = await heap(cdp)
  // Starts at the idle level, so the result can't fall below 0 even if every later reading is
  // lower.
  let most = idle
  let runs = true
  // Started but not awaited, so the readings go on beside the work. There are 50 ms between them,
  // and a peak shorter than that can slip through.
  const watching = (async () => {
    while (runs) {
      most = Math.max(most, await heap(cdp))
      await new Promise(done => setTimeout(done, 50))
    }
  })()
  try {
    // Its result is dropped; only the time it takes matters here, as that is how long the heap is
    // watched.
    await work()
  } finally {
    // Stops the loop even when the work fails. Waiting for it then makes sure that no reading is
    // still under way when the caller closes the context.
    runs = false
    await watching
  }
  return most - idle
}

/** The longest frame of two seconds in which a download reports ten times a second. */
const frameWithTasks = (page: Page, tasks: number) =>
  page.evaluate(`(async () => {
    const { sync } = recordingSync
    sync.clearLocalSyncData()
    const files = Array.from({ length: ${tasks} }, (_, at) => (
      { sn: at, fileName: 'REC' + at + '.mp3', size: 9e6, scene: 1, startTime: at, endTime: at + 60 }
    ))
    sync.reconcileDeviceFiles('AA:BB', files)
    sync.transitionTask('REC0.mp3', 'DOWNLOADING')
    await new Promise(done => setTimeout(done, 1000))
    let bytes = 0
    const report = () => sync.updateDownloadProgress('REC0.mp3',
      { localPath: 'a', downloadedBytes: (bytes += 2400), currentPacket: 0, totalPackets: 0 })
    const timer = setInterval(report, 100)
    const frame = () => new Promise(requestAnimationFrame)
    let longest = 0
    for (let last = await frame(), end = last + 2000; last < end; ) {
      const now = await frame()
      longest = Math.max(longest, now - last)
      last = now
    }
    clearInterval(timer)
    sync.clearLocalSyncData()
    return longest
  })()`) as Promise<number>

const recordings: Bench = async tools => {
  // The names that were there before; at the end, whatever isn't among them is removed.
  const before = new Set(readdirSync(stored))
  const { page, context, cdp } = await openSync(tools)
  try {
    // Written once, since both ways of sending read this same file. It has to be there before the
    // first of them.
    await stageFile(page)
    // Any first time is smaller than Infinity, so the first run sets the value and later ones can
    // only lower it.
    let plain = Infinity
    // In turn, so that a busy moment of the machine meets both.
    const parts = await tools.quickest(async () => {
      // Its clock starts once the addresses of the parts are known. When the allowed number of
      // parts is under way, it waits for the oldest before sending another. The best time is kept
      // by hand, because quickest sees only what is returned.
      plain = Math.min(plain, await sendPlainly(page))
      // Counts from the first checkpoint to the last step: the start is set once, while the end is
      // overwritten at every step.
      return sendAsRecording(page)
    })
    // An upload of its own, apart from the timed ones, so the readings of the heap don't slow
    // those down.
    const grown = await heapDuring(cdp, () => sendAsRecording(page))
    // Both calls do the same work except for the length of the list. Progress is reported for the
    // first recording alone, so a longer frame with 500 shows what the other 495 cost.
    const few = await tools.quickest(() => frameWithTasks(page, 5), 3)
    const many = await tools.quickest(() => frameWithTasks(page, 500), 3)
    return [
      { what: 'recording of 200 MB, upload', unit: 'ms', value: parts, bare: plain, mostTimes: 1.25 },
      { what: 'its heap above idle', unit: 'MB', value: grown, most: 64 },
      { what: '500 recordings, longest frame', unit: 'ms', value: many, bare: few, most: 50 },
    ]
  } finally {
    // The page is closed before the files are removed, so it can't go on sending meanwhile. Both
    // steps run even when a measurement has failed, and force lets a file that is already gone
    // pass without an error.
    await context.close()
    for (const name of readdirSync(stored))
      if (!before.has(name)) rmSync(`${stored}/${name}`, { force: true })
  }
}
export default recordings
