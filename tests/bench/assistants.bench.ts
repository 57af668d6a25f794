/** A long answer growing at the end of a chat of 200 turns. */
import { accounts } from '../../backend/tour'
import type { Bench } from './bench'
import { openSignedInPhone } from './session'

const seconds = 8
const text = `## 客户关注点
客户对**采光**与老人居住最在意，预算 320 到 360 万，倾向 118㎡ 三房。

1. 主卧朝南，步行到地铁约八分钟
2. 学区划片尚未公布，建议三天内邀约复访

`

/** The answer never ends, and its pieces come from the page itself, as fast as a model writes. */
const writeStream = (text: string) => {
  // The original is kept, so requests to other addresses still reach the server.
  const ask = window.fetch
  window.fetch = async (address, options) => {
    if (!String(address).includes('/chat/sse/stream')) return ask(address, options)
    // The position moves on by five characters with each piece. `slice` reads the old value before
    // `at += 5` is evaluated, so the pieces run 0 to 5, 5 to 10 and so on. Past the end it returns
    // to 0 and the text repeats.
    let at = 0
    const body = new ReadableStream({
      start(control) {
        const timer = setInterval(() => {
          const event = { type: 'message', data: { content: text.slice(at, (at += 5)) } }
          if (at >= text.length) at = 0
          control.enqueue(new TextEncoder().encode(`data: ${JSON.stringify(event)}\n\n`))
        }, 25)
        // The stream never closes by itself; only an abort of the request ends the timer.
        options?.signal?.addEventListener('abort', () => clearInterval(timer))
      },
    })
    return new Response(body, { headers: { 'content-type': 'text/event-stream' } })
  }
}

const bench: Bench = async tools => {
  const { page, context, cdp, visit } = await openSignedInPhone(tools, accounts.consultant)
  // Even places are answers and odd ones questions, so place 0 is an answer and place 199 a
  // question.
  const content = Array.from({ length: 200 }, (_, index) =>
    index % 2
      ? { role: 'user', context: '客户最关注什么？', lastTime: 1 }
      : { role: 'assistant', contextData: [{ type: 'sse', data: { content: text } }], lastTime: 1 },
  )
  await context.route('**/chat/context/history*', route =>
    route.fulfill({ json: { code: '0', data: { totalPages: 1, content } } }),
  )
  // Must come before the visit: an init script runs ahead of the page's own code, which then finds
  // the replaced `fetch`.
  await context.addInitScript(writeStream, text)
  await visit('/qvapp-resources/ai/agent')
  await page.getByText('上拉查看历史对话').tap()
  await page.getByRole('textbox').fill('详细说说')
  await page.getByRole('button', { name: '发送' }).tap()

  // With `threadTicks` the task time counts what the thread really computed, not the time it stood
  // waiting.
  await cdp.send('Performance.enable', { timeDomain: 'threadTicks' })
  const busy = async () =>
    (await cdp.send('Performance.getMetrics')).metrics.find(({ name }) => name === 'TaskDuration')!.value
  // Leaves the opening of the answer out of the measured stretch.
  await page.waitForTimeout(2000)
  const [before, began] = [await busy(), performance.now()]
  await page.waitForTimeout(seconds * 1000)
  // Busy seconds by elapsed seconds: 1.6 s of work in 8 s gives 0.2, reported as 20. The elapsed
  // time is measured, because the wait may take longer than asked.
  const share = ((await busy()) - before) / ((performance.now() - began) / 1000)
  // A stream that stalled would give a splendidly low figure, so a short last row fails the run.
  if ((await page.locator('.chat-row').last().innerText()).length < 500)
    throw new Error('the answer does not grow')
  await context.close()
  return [
    {
      what: 'Main thread while an answer grows after 200 turns, in percent',
      unit: '',
      value: share * 100,
      most: 20,
    },
  ]
}
export default bench
