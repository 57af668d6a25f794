/** From opening the address to a login that answers. */
import { gzipSync } from 'node:zlib'
import type { Bench, Tools } from './bench'

/** Notes when the phone field has been drawn and the page is free to hear a tap. */
const watchForLogin = () => {
  const look = () => {
    if (!document.querySelector('input[placeholder="请输入手机号"]')) return requestAnimationFrame(look)
    requestAnimationFrame(() => setTimeout(() => Object.assign(window, { answersAt: performance.now() })))
  }
  requestAnimationFrame(look)
}

async function start({ openPhone }: Tools, url: string) {
  const { page, context } = await openPhone()
  const bodies: Promise<number>[] = []
  page.on('response', response => {
    if (response.request().resourceType() === 'script')
      bodies.push(
        response.body().then(
          body => gzipSync(body).length,
          () => 0,
        ),
      )
  })
  await page.addInitScript(watchForLogin)
  await page.goto(url)
  const time = await page.waitForFunction(() => (window as { answersAt?: number }).answersAt)
  const result = {
    ms: (await time.jsonValue())!,
    bytes: (await Promise.all(bodies)).reduce((sum, size) => sum + size, 0),
  }
  await context.close()
  return result
}

const bench: Bench = async tools => {
  const [app, bare] = [await start(tools, tools.appUrl), await start(tools, tools.bareUrl)]
  return [
    {
      what: 'Script up to the login, compressed',
      unit: 'KB',
      value: app.bytes / 1024,
      bare: bare.bytes / 1024,
      most: 150,
    },
    {
      what: 'From the address to a login that answers',
      unit: 'ms',
      value: await tools.quickest(async () => (await start(tools, tools.appUrl)).ms),
      bare: await tools.quickest(async () => (await start(tools, tools.bareUrl)).ms),
      mostTimes: 1.5,
    },
  ]
}
export default bench
