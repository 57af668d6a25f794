/** An answer, and one long table, that grow by 2,000 pieces, as fast as a model writes them. */
import type { Bench, Tools } from './bench'

const pieces = 2000
const pause = 10

const paragraph = `## 客户关注点
客户对**采光**与老人居住最在意，预算 320 到 360 万，倾向 118㎡ 三房，下午三点仍有阳光是加分项。

1. 主卧朝南
2. 步行到地铁约八分钟，雨天也能从连廊走到
3. 学区划片尚未公布

| 户型 | 面积 | 总价 |
| --- | --- | --- |
| 三房两卫 | 118㎡ | 342 万 |
| 四房两卫 | 139㎡ | 417 万 |

> 建议三天内邀约复访。

`

/**
 * The rows differ in number and price alone, and each ends in a line break, so the joined text can
 * go on below an earlier row without a seam.
 */
const tableRows = Array.from(
  { length: 100 },
  (_, row) =>
    `| 客户 ${row} | 三房两卫 | 118㎡ | ${300 + row} 万 | **采光**、学区和到地铁的步行时间，老人同住，周末复访 |\n`,
).join('')
const tableStart = `| 客户 | 户型 | 面积 | 总价 | 关注点 |\n| --- | --- | --- | --- | --- |\n${tableRows}`

async function tryText({ devUrl, openPhone }: Tools, text: string, start = '') {
  const { page, context, cdp } = await openPhone()
  await page.goto(`${devUrl}/#/dev/bench/markdown`)
  await page.waitForFunction(() => 'markdown' in window)
  await page.waitForLoadState('networkidle')
  // Its own time on the processor, whatever else the machine does.
  await cdp.send('Performance.enable', { timeDomain: 'threadTicks' })
  // TaskDuration is a running total in seconds, so one reading says little: grow takes one before
  // and one after and uses the difference, in ms.
  const busy = async () => {
    const { metrics } = await cdp.send('Performance.getMetrics')
    return metrics.find(({ name }) => name === 'TaskDuration')!.value * 1000
  }
  const grow = async (text: string) => {
    const before = await busy()
    const { draws, took } = await page.evaluate(
      async ({ text, pieces, pause }) => {
        const tool = (window as any).markdown
        const began = tool.draws()
        const start = performance.now()
        const size = 6
        for (let piece = 0; piece < pieces; piece++) {
          // The text is read round and round in steps of six characters. With 100 characters,
          // piece 16 starts at 96 and brings only four, and piece 17 starts at 2. For an empty
          // text the divisor is 1, so the position stays 0 and each piece is empty.
          const at = (piece * size) % (text.length || 1)
          tool.append(text.slice(at, at + size))
          await new Promise(done => setTimeout(done, pause))
        }
        return { draws: tool.draws() - began, took: performance.now() - start }
      },
      { text, pieces, pause },
    )
    // Busy ms in every hundred that went by: 3,000 over a run of 24,000 make 12.5. A run takes at
    // least about 20 seconds, 2,000 pieces with 10 ms after each.
    return { draws, took, share: (((await busy()) - before) / took) * 100 }
  }
  // A run with empty pieces shows what the timers and the calls cost by themselves; its share is
  // taken off at the end.
  const feeding = await grow('')
  // Added in one go before the measured loop, so the pieces that follow lengthen a table that is
  // already there.
  await page.evaluate(start => (window as any).markdown.append(start), start)
  const { draws, took, share } = await grow(text)
  await context.close()
  return { draws, took, share: share - feeding.share }
}

const bench: Bench = async tools => {
  const { draws, took, share } = await tryText(tools, paragraph)
  const inTable = await tryText(tools, tableRows, tableStart)
  // The draws are set against 60 frames a second: 1,200 draws in 20 seconds make exactly 1.
  return [
    { what: 'Redraws a frame while an answer grows', unit: '', value: draws / ((took / 1000) * 60), most: 1 },
    {
      what: 'Share of the main thread, in percent',
      unit: '',
      value: share,
      most: 20,
    },
    { what: 'The same, while a table grows from 100 to 300 rows', unit: '', value: inTable.share, most: 50 },
  ]
}
export default bench
