/** From a tap to the range picker on the screen. */
import type { Bench } from './bench'

const bench: Bench = async ({ openPhone, devUrl, quickest }) => {
  const { page, context } = await openPhone()
  await page.goto(`${devUrl}/#/dev/gallery/index?section=Calendars`)
  await page.getByRole('button', { name: '日期范围' }).waitFor()
  await page.waitForLoadState('networkidle')
  const open = () =>
    page.evaluate(async () => {
      const frame = () => new Promise(requestAnimationFrame)
      const button = [...document.querySelectorAll('button')].find(
        one => one.textContent?.trim() === '日期范围',
      )!
      // The tap comes at the start of a frame, so the wait for one doesn't blur the time.
      await frame()
      const began = performance.now()
      button.click()
      await frame()
      // A frame callback runs before its frame is painted; the timeout after it lets the painting
      // count as well.
      await new Promise(done => setTimeout(done))
      const ms = performance.now() - began
      // A run in which nothing opened would look very quick, so it has to fail. The check comes
      // after the clock has been read.
      if (!document.querySelector('[role=dialog] .day')) throw new Error('The picker has not opened.')
      await new Promise(done => setTimeout(done, 500))
      document.querySelector<HTMLElement>('[role=dialog] [aria-label="关闭"]')!.click()
      // The dialog gets half a second to go, so the next run starts without it.
      await new Promise(done => setTimeout(done, 500))
      return ms
    })
  const value = await quickest(open)
  await context.close()
  return [{ what: 'Opening the range picker', unit: 'ms', value, most: 100 }]
}
export default bench
