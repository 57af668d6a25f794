/** From opening the address to a login that answers, and later starts with the phone's own files. */
import { gzipSync } from 'node:zlib'
import type { Page } from 'playwright-core'
import { accounts } from '../../backend/tour'
import type { Bench, Tools } from './bench'
import { openSignedInPhone } from './session'

/** Says when a field has been drawn and the page is free to hear a tap. Asking the page would keep it busy. */
const mark = 'answers after'
const watchForField = ([mark, field]: string[]) => {
  const look = () => {
    if (!document.querySelector(`input[placeholder="${field}"]`)) return requestAnimationFrame(look)
    requestAnimationFrame(() => setTimeout(() => console.debug(mark, performance.now())))
  }
  requestAnimationFrame(look)
}

/** ms until the page has answered; `open` starts it. */
async function answerOf(page: Page, open: () => Promise<unknown>) {
  const answer = page.waitForEvent('console', message => message.text().startsWith(mark))
  await open()
  return Number((await answer).text().slice(mark.length))
}

async function start({ openPhone }: Tools, url: string) {
  const { page, context } = await openPhone({ serviceWorkers: 'allow' })
  await page.addInitScript(watchForField, [mark, '请输入手机号'])
  const ms = await answerOf(page, () => page.goto(url))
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

/** ms to the header of the customers list over a slow line, once the app's files are on the phone. */
async function laterStart(tools: Tools) {
  const options = { serviceWorkers: 'allow' } as const
  const { page, context, cdp, visit } = await openSignedInPhone(tools, accounts.consultant, options)
  await page.evaluate(async () => {
    const { serviceWorker } = navigator
    while (serviceWorker.controller?.state !== 'activated') await new Promise(done => setTimeout(done, 100))
  })
  await cdp.send('Network.enable')
  await cdp.send('Network.emulateNetworkConditions', {
    offline: false,
    latency: 300,
    downloadThroughput: 200_000,
    uploadThroughput: 200_000,
  })
  await page.addInitScript(watchForField, [mark, '姓名或手机号'])
  const ms = await tools.quickest(() => answerOf(page, () => visit('/qvapp-customer/customer/index')))
  await context.close()
  return ms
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
    {
      what: 'Later start on a slow line, to the customers list',
      unit: 'ms',
      value: await laterStart(tools),
      most: 1200,
    },
  ]
}
export default bench
