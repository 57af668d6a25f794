/** Three summaries that the server writes at once, one of them in view. */
import type { Page } from 'playwright-core'
import { accounts } from '../../backend/tour'
import type { Bench, Tools } from './bench'

const recording = '701000011'
/** ms between two pieces of a stream, as fast as a model writes. */
const pause = 25
/**
 * How long one share of the main thread is measured; the check on the written text uses it too.
 */
const seconds = 8

const text = `## 客户关注点
客户对**采光**与老人居住最在意，预算 320 到 360 万，倾向 118㎡ 三房，下午三点仍有阳光是加分项。

| 户型 | 面积 | 总价 |
| --- | --- | --- |
| 三房两卫 | 118㎡ | 342 万 |

1. 主卧朝南，步行到地铁约八分钟
2. 学区划片尚未公布，建议三天内邀约复访

`

/** The runs never end, and their pieces come from the page itself. */
const writeStreams = ({ text, pause }: { text: string; pause: number }) => {
  // The page's own `fetch` is kept, so that requests other than the stream still reach the
  // backend.
  const ask = window.fetch
  window.fetch = async (address, options) => {
    if (!String(address).includes('/template/run/stream')) return ask(address, options)
    const encoder = new TextEncoder()
    let at = 0
    const body = new ReadableStream({
      start(control) {
        const timer = setInterval(() => {
          // The slice and the step forward are one expression: the first piece covers characters 0
          // to 4 and leaves `at` at 5. Past the end it returns to 0, so the text repeats and the
          // summary keeps growing.
          const content = text.slice(at, (at += 5))
          if (at >= text.length) at = 0
          control.enqueue(encoder.encode(`data: ${JSON.stringify({ event: 'NODE_MESSAGE', content })}\n\n`))
        }, pause)
        // Aborting stops the pieces by clearing the timer. Without it the interval would go on for
        // as long as the page lives.
        options?.signal?.addEventListener('abort', () => clearInterval(timer))
      },
    })
    return new Response(body, { headers: { 'content-type': 'text/event-stream' } })
  }
}

async function openRecording({ openPhone, appUrl }: Tools) {
  const phone = await openPhone()
  const { page, context } = phone
  const username = accounts.consultant
  const answer = await context.request.post(`${appUrl}/login`, { data: { username, password: 'Abc12345' } })
  const { data: token } = await answer.json()
  await context.addInitScript(
    values => {
      for (const [key, value] of Object.entries(values))
        if (!localStorage.getItem(`app:${key}`)) localStorage.setItem(`app:${key}`, JSON.stringify(value))
    },
    { _HLV_TOKEN: token, _HLV_ACCOUNT_INFO: username, _PERSIST_VALUE_NOT_CLEAR_CAMPAIGN_SPLASH: true },
  )
  // The function is sent to the page as source and cannot see this module's constants, so the text
  // and the pause go along as an argument.
  await context.addInitScript(writeStreams, { text, pause })
  await page.goto(appUrl)
  await page.waitForFunction(
    () => localStorage.getItem('app:_HLV_ALL_MENU') && !location.hash.includes('pages/index/index'),
  )
  await page.goto('about:blank')
  await page.goto(
    `${appUrl}/#/pages/voice-detail/index?id=${recording}&sourceTypeId=${recording}&sourceType=1`,
  )
  return phone
}

async function rerun(page: Page, index: number) {
  // The menu of the last run may still be closing.
  await page.getByRole('menu').waitFor({ state: 'detached' })
  const tab = page.locator('.tab-slider-container [role=tab]').nth(index)
  await tab.tap()
  // A tap on a tab that is not selected may only select it, and a second then opens its menu. If
  // the first tap has already opened the menu, another could close it, so the items are counted
  // first.
  if (!(await page.getByRole('menuitem').count())) await tab.tap()
  await page.getByRole('menuitem', { name: '重新生成' }).tap()
}

const bench: Bench = async tools => {
  const { page, context, cdp } = await openRecording(tools)
  await page.locator('.summary-card').waitFor()
  // Its own time on the processor, whatever else the machine does.
  await cdp.send('Performance.enable', { timeDomain: 'threadTicks' })
  const busy = async () => {
    const { metrics } = await cdp.send('Performance.getMetrics')
    return metrics.find(({ name }) => name === 'TaskDuration')!.value
  }
  const shareNow = async () => {
    await page.waitForTimeout(1000)
    const before = await busy()
    const began = performance.now()
    await page.waitForTimeout(seconds * 1000)
    // Seconds of work over seconds passed give a fraction: 0.8 s in 8 s is 0.1. The time passed is
    // measured, because the wait may last longer than asked.
    return ((await busy()) - before) / ((performance.now() - began) / 1000)
  }
  // What it takes to play the server.
  await page.evaluate(async () => {
    const end = new AbortController()
    Object.assign(window, { endStreams: () => end.abort() })
    // Three streams run with nobody reading them, which shows what the timers and the encoding
    // cost by themselves. That share is subtracted from the final one.
    for (let stream = 0; stream < 3; stream++) await fetch('/template/run/stream', { signal: end.signal })
  })
  const writing = await shareNow()
  // These streams must end before the real ones start, or their cost would be counted on top of
  // the new streams.
  await page.evaluate(() => (window as unknown as { endStreams(): void }).endStreams())

  // Going backwards leaves the first tab selected, so its summary is the one in view while the
  // other two grow behind it.
  for (const index of [2, 1, 0]) await rerun(page, index)
  await page.locator('.summary-card .markdown').waitFor()
  const share = (await shareNow()) - writing
  const written = await page.locator('.summary-card .markdown').innerText()
  // In 8 s at 25 ms a piece there are 320 pieces of up to 5 characters. Asking for at least 320
  // characters leaves ample room for markup and delay, yet fails if the page stands still and
  // would look cheap for that reason.
  if (written.length < (seconds * 1000) / pause) throw new Error('the summary in view does not grow')
  await context.close()
  return [
    { what: 'Main thread while three summaries grow, in percent', unit: '', value: share * 100, most: 20 },
  ]
}
export default bench
