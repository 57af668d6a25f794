/** A keystroke in the sales module's form of sixty fields. */
import type { Bench } from './bench'

const bench: Bench = async ({ openPhone, devUrl, quickest }) => {
  const { page, context } = await openPhone()
  const login = await context.request.post(`${devUrl}/login`, {
    data: { username: '13800000001', password: 'Abc12345' },
  })
  await context.addInitScript(
    token => {
      // Stored values are JSON, so the token is written with its quotes.
      localStorage.setItem('app:_HLV_TOKEN', JSON.stringify(token))
      localStorage.setItem('app:_PERSIST_VALUE_NOT_CLEAR_CAMPAIGN_SPLASH', 'true')
    },
    (await login.json()).data,
  )
  await page.goto(devUrl)
  // The first start with the token lets the app store its login data; the gallery is opened only
  // after that.
  await page.waitForFunction(() => localStorage.getItem('app:_HLV_LOGIN_INFO'))
  // Two addresses that differ only after the `#` do not reload the page. Passing through a blank
  // page makes the next `goto` a full start.
  await page.goto('about:blank')
  await page.goto(`${devUrl}/#/dev/gallery/index?section=SalesForm&long=1`)
  const name = page.getByRole('textbox', { name: '客户姓名' }).first()
  await name.waitFor()
  await page.waitForLoadState('networkidle')
  const value = await quickest(() =>
    name.evaluate(async (input: HTMLInputElement) => {
      await new Promise(requestAnimationFrame)
      const began = performance.now()
      input.value += '林'
      input.dispatchEvent(new InputEvent('input', { bubbles: true }))
      // Updates queued as promise callbacks run during these turns, without leaving the task.
      // Reading `offsetHeight` then forces the layout, so it falls within the measured time.
      for (let turn = 0; turn < 5; turn++) await Promise.resolve()
      void input.offsetHeight
      return performance.now() - began
    }),
  )
  await context.close()
  return [{ what: 'A keystroke in a form of 60 fields', unit: 'ms', value, most: 16 }]
}
export default bench
