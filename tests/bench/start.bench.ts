/** From opening the address to a login that answers. */
import { gzipSync } from 'node:zlib'
import type { Bench, Tools } from './bench'

/** Says when the phone field has been drawn and the page is free to hear a tap. Asking the page would keep it busy. */
const mark = 'answers after'
const watchForLogin = (mark: string) => {
  const look = () => {
    if (!document.querySelector('input[placeholder="请输入手机号"]')) return requestAnimationFrame(look)
    requestAnimationFrame(() => setTimeout(() => console.debug(mark, performance.now())))
  }
  requestAnimationFrame(look)
}

async function start({ openPhone }: Tools, url: string) {
  const { page, context } = await openPhone()
  await page.addInitScript(watchForLogin, mark)
  const answer = page.waitForEvent('console', message => message.text().startsWith(mark))
  await page.goto(url)
  const ms = Number((await answer).text().slice(mark.length))
  await context.close()
  return ms
}

async function scriptBytes({ openPhone }: Tools, url: string) {
  const { page, context } = await openPhone()
  // What waits for an idle moment comes after the login.
  await page.addInitScript(() => void (window.requestIdleCallback = () => 0))
  const sizes: Promise<number>[] = []
  page.on('response', response => {
    if (response.request().resourceType() === 'script')
      sizes.push(response.body().then(body => gzipSync(body).length))
  })
  await page.goto(url)
  await page.getByPlaceholder('请输入手机号').waitFor()
  const sum = (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0)
  await context.close()
  return sum
}

const runs = 8

const bench: Bench = async tools => {
  const best = { app: Infinity, bare: Infinity }
  // In turns, so that whatever else the machine does meets both.
  for (let run = 0; run < runs; run++)
    for (const [name, url] of [
      ['app', tools.appUrl],
      ['bare', tools.bareUrl],
    ] as const)
      best[name] = Math.min(best[name], await start(tools, url))
  return [
    {
      what: 'Script up to the login, compressed',
      unit: 'KB',
      value: (await scriptBytes(tools, tools.appUrl)) / 1024,
      bare: (await scriptBytes(tools, tools.bareUrl)) / 1024,
      most: 120,
    },
    {
      what: 'From the address to a login that answers',
      unit: 'ms',
      value: best.app,
      bare: best.bare,
      mostTimes: 1.5,
    },
  ]
}
export default bench
