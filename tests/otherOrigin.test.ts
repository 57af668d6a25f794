/** The production build, whose servers are on another origin and allow no more than they must. */
import { readFileSync, rmSync } from 'node:fs'
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createAdaptorServer } from '@hono/node-server'
import { serveStatic } from '@hono/node-server/serve-static'
import { Hono } from 'hono'
import { afterAll, afterEach, beforeAll, beforeEach, expect, it } from 'vitest'
import type { Services, Sockets } from '../backend/server/service'
import { backendOf } from '../backend/testing/ask'
import { moduleAccounts } from '../backend/tour'
import { build } from '../scripts/served.mjs'
import { openPhone, type Phone } from './phone'

/**
 * Builds the app for production, serves it on one local port and the back end on another, and uses
 * it in a phone's browser. The API server starts first because its address goes into the build and
 * the policy; the app's address, known last, is what that server compares origins with. The
 * allowed methods and headers and the content policy are taken from README.md, so the documented
 * values themselves are tried. Each test gets its own phone, and afterEach fails it on page errors
 * or messages about blocked requests.
 */
const serviceFiles = import.meta.glob<{ default: Services; sockets?: Sockets }>(
  ['../backend/services/**/*.ts', '!**/*.test.ts'],
  { eager: true },
)
const backend = backendOf(
  ...Object.entries(serviceFiles).map(([name, { default: services, sockets }]) => ({
    name,
    services,
    sockets,
  })),
)

/** What the README tells companies to set up. */
const readme = readFileSync('README.md', 'utf8')
/**
 * The m flag lets the anchors match at line ends, so this takes the one whole line of the policy.
 * Without such a line the file throws on loading and no test runs.
 */
const policy = /^default-src .*$/m.exec(readme)![0]
/**
 * Two groups are captured, and the names between backticks in each are joined by commas: `GET`,
 * `POST` becomes GET,POST, as the CORS headers want them.
 */
const [methods, headers] = /the methods (.*), and the headers (.*?)\./
  .exec(readme)!
  .slice(1)
  .map(names => names.match(/(?<=`)[\w-]+(?=`)/g)!.join())

const output = join(tmpdir(), `production-app-${process.pid}`)
/**
 * Port 0 lets the system pick a free port, which is known only once the server listens.
 */
const listen = (server: Server) =>
  new Promise<string>(done =>
    server.listen(0, 'localhost', () => done(`http://localhost:${(server.address() as AddressInfo).port}`)),
  )

let app = ''
let api = ''
let phone: Phone
let blocked: string[]
let appServer: Server | undefined

const apiServer = createServer((request, response) => {
  const { origin } = request.headers
  // A request without an Origin header passes, as plain navigation sends none; one from another
  // origin gets 403.
  if (origin && origin !== app) return void response.writeHead(403).end()
  if (origin) {
    // Browsers refuse a wildcard here when cookies are sent along, so the exact origin is
    // repeated.
    response.setHeader('Access-Control-Allow-Origin', origin)
    response.setHeader('Access-Control-Allow-Credentials', 'true')
    response.setHeader('Vary', 'Origin')
  }
  // Only preflights get past this line. Other answers already carry the origin headers set above.
  if (request.method !== 'OPTIONS') return void backend.answer(request, response)
  response.setHeader('Access-Control-Allow-Methods', methods)
  response.setHeader('Access-Control-Allow-Headers', headers)
  response.writeHead(204).end()
}).on('upgrade', (request, socket, head) => {
  // CORS does not cover WebSocket handshakes, so the origin is compared here, and a missing one is
  // refused too.
  if (request.headers.origin === app) backend.connect(request, socket, head)
  else socket.destroy()
})

beforeAll(async () => {
  api = await listen(apiServer)
  build(output, [], {
    VITE_ENV: 'prod',
    VITE_PROD_API: api,
    VITE_PROD_TRACK: api,
    VITE_OSS: `${api}/empty`,
  })
  const server = new Hono().use(async (context, next) => {
    // The header is set after the inner handler, on the response that it made.
    await next()
    const servers = `${api} ${api.replace('http', 'ws')}`
    context.header(
      'Content-Security-Policy',
      policy.replace('https://*.example.com wss://*.example.com', servers),
    )
  })
  // The policy middleware is registered before the static files, so it wraps them.
  appServer = createAdaptorServer(server.use(serveStatic({ root: output }))) as Server
  app = await listen(appServer)
}, 300_000)
afterAll(() => {
  for (const server of [apiServer, appServer]) {
    // Closing a server only stops new connections; those in use would keep it open.
    server?.closeAllConnections()
    server?.close()
  }
  rmSync(output, { recursive: true, force: true })
})

beforeEach(async () => {
  phone = await openPhone()
  blocked = []
  phone.page.on('console', message => {
    if (/CORS|Refused|blocked/i.test(message.text())) blocked.push(message.text())
  })
  await phone.page.goto(app)
})
afterEach(async () => {
  const { errors } = phone
  await phone.close()
  expect([errors, blocked]).toEqual([[], []])
})

async function visit(route: string) {
  // Changing only the hash would not load the document again, so the detour makes the app start
  // afresh with what the browser has kept.
  await phone.page.goto('about:blank')
  await phone.page.goto(`${app}/#${route}`)
}
const cookies = () => phone.page.context().cookies(api)

async function signIn(account: string) {
  const { page } = phone
  await page.getByText('账号密码登录').click()
  await page.getByPlaceholder('请输入账号').fill(account)
  await page.getByPlaceholder('请输入密码').fill('Abc12345')
  await page.getByText('我已阅读并同意').last().click()
  await page.getByRole('button', { name: '登录', exact: true }).last().click()
  // Waits for a route that is neither the login nor the index page; a bare "#/" does not count
  // either.
  await page.waitForFunction(() => /^#\/(?!qv-base\/pages\/login|pages\/index\/index)./.test(location.hash))
}

it('signs in, works in the sales module with its cookies, and ends them', async () => {
  const { page, top } = phone
  await signIn(moduleAccounts.consultant)
  await visit('/qvapp-vrz/qvappPage/pages/aiCard/setCard')
  // Waiting starts before the tap, or the event could be missed.
  const chooser = page.waitForEvent('filechooser')
  await top.getByRole('button', { name: '更换二维码' }).click()
  await (await chooser).setFiles('public/icon.png')
  const code = top.getByRole('button', { name: '更换二维码' }).locator('img')
  // The natural width stays 0 until the picture has really loaded.
  await expect.poll(() => code.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBeGreaterThan(0)
  expect(await cookies()).toMatchObject([{ name: 'token', httpOnly: true }])
  await page.reload()
  await code.waitFor()

  await visit('/qv-base/pages/set/set')
  await top.getByText('退出登录').click()
  await page.getByRole('button', { name: /^确[定认]$/ }).click()
  await page.getByPlaceholder('请输入手机号').waitFor()
  expect(await cookies()).toEqual([])

  await signIn(moduleAccounts.manager)
  await visit('/vorenza/qv-base/pages/mine/index')
  await top.getByText('傅闻舟').first().waitFor()
})

it('streams an answer, and sends a chat message and a comment', async () => {
  const { page, top } = phone
  await signIn(moduleAccounts.manager)
  await visit('/qvapp-resources/ai/robot')
  await top.getByRole('textbox').fill('哪些客户值得优先跟进？')
  await top.getByRole('button', { name: '发送', exact: true }).last().click()
  await top.getByRole('button', { name: '没有帮助', exact: true }).last().waitFor()

  await visit('/pages/messageChat/index?type=C2C&chatId=im_9015')
  await top.getByLabel('消息', { exact: true }).fill('钥匙在前台')
  await top.getByRole('button', { name: '发送', exact: true }).click()
  await top.getByText('钥匙在前台').waitFor()
  // The failure mark is counted only after the sending mark has gone, when the outcome is known.
  await top.getByLabel('发送中').waitFor({ state: 'detached' })
  expect(await top.getByLabel('发送失败').count()).toBe(0)

  await visit('/qvapp-sales-center/pages/staff/detail/index?targetUserId=9031&tab=comment')
  await top.getByRole('button', { name: '写下你的评论…' }).click()
  await page.getByRole('dialog').getByRole('textbox').fill('沙盘讲得很清楚')
  await page.getByRole('button', { name: '发送', exact: true }).last().click()
  await top.locator('[id^=staff-comment]', { hasText: '沙盘讲得很清楚' }).waitFor()
})

it('makes a poster although the file host has no pictures', async () => {
  await signIn(moduleAccounts.consultant)
  await visit('/qvapp-vrz/qvappPage/pages/dayShare/makePoster')
  await phone.top.getByRole('img', { name: '海报' }).waitFor()
})
