/** A workspace reply that grows by 2,000 deltas, through the stream, the reducer and the message list. */
import type { Bench } from './bench'
import { openSignedInPhone } from './session'

const paragraph =
  '### 近30天表现\n\n共接待 **42** 次，复访率 31%。\n\n1. 需求挖掘得分最高\n2. 价格沟通需要加强\n\n'

const bench: Bench = async tools => {
  const { page, context, cdp, visit } = await openSignedInPhone(tools, '13800000001')
  await visit('/qvapp-vor-claw/index/index')
  await page.locator('textarea').fill('复盘')
  await page.evaluate(text => {
    const realFetch = window.fetch
    let at = 0
    // The stream calls this again whenever its queue has room, so the wait of 10 ms paces the
    // reply at 100 deltas a second at most.
    const pull = async (stream: ReadableStreamDefaultController) => {
      await new Promise(done => setTimeout(done, 10))
      const from = (at * 4) % text.length
      // The counter rises after the comparison, so ids 1 to 2000 carry content and id 2001 says
      // done; the stream closes right behind it.
      const event = at++ < 2000 ? 'content' : 'done'
      const data = JSON.stringify({ contentType: 'text', text: text.slice(from, from + 4) })
      stream.enqueue(new TextEncoder().encode(`id: ${at}\nevent: ${event}\ndata: ${data}\n\n`))
      if (at > 2000) stream.close()
    }
    window.fetch = async (...request) =>
      String(request[0]).endsWith('/chat/stream')
        ? new Response(new ReadableStream({ pull }))
        : realFetch(...request)
  }, paragraph)

  // Thread ticks count the time that the thread really ran, not the time it waited for a
  // processor. The metric comes in seconds, hence the factor of 1000 below.
  await cdp.send('Performance.enable', { timeDomain: 'threadTicks' })
  const busy = async () => {
    const { metrics } = await cdp.send('Performance.getMetrics')
    return metrics.find(({ name }) => name === 'TaskDuration')!.value * 1000
  }
  const [before, start] = [await busy(), Date.now()]
  await page.getByLabel('发送').click()
  // By default the condition is checked on every animation frame, and that work would be counted
  // in the share.
  await page.waitForFunction(() => document.querySelector('.reply[aria-busy="false"]'), null, {
    polling: 500,
    timeout: 120_000,
  })
  // For example, 3,000 ms of tasks within 20,000 ms give 15, which is below the limit of 20.
  const share = (((await busy()) - before) / (Date.now() - start)) * 100
  await context.close()
  return [
    {
      what: 'Share of the main thread while the workspace replies, in percent',
      unit: '',
      value: share,
      most: 20,
    },
  ]
}
export default bench
