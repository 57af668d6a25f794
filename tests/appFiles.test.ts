/** The app's files on the phone: starts without a network, new releases, and what may go wrong with them. */
import {
  cpSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs'
import type { ServerResponse } from 'node:http'
import { tmpdir } from 'node:os'
import { join, relative } from 'node:path'
import { afterAll, afterEach, beforeAll, beforeEach, expect, it } from 'vitest'
import { writeWorker } from '../scripts/appFiles'
import { builtApp, filesAreThere, openPreparedPhone, serveApp, type AppServer } from './offline'
import { openPhone, type Phone } from './phone'

/**
 * Holds the releases that the tests make; `afterAll` removes it as a whole.
 */
const releases = mkdtempSync(join(tmpdir(), 'releases-'))
let built: ReturnType<typeof builtApp>
let app: AppServer
let phone: Phone

/** The same app as another build: each hash begins with the three letters of `name`. `change` may edit a file. */
async function release(name: string, change = (_path: string, text: string) => text): Promise<string> {
  const folder = join(releases, name)
  cpSync(built.folder, folder, { recursive: true })
  const assets = join(folder, 'assets')
  // These files belong to the old names. They go before the list of names is read, and
  // `writeWorker` at the end works from the renamed files.
  for (const file of readdirSync(assets)) if (/^(?:pack|app-files)-/.test(file)) rmSync(join(assets, file))
  // Matches a name with a hash of eight characters, of which three are replaced: with 'new',
  // 'index-AbCdEfGh.js' becomes 'index-newdEfGh.js'. `name` must have three characters, because
  // `running` reads exactly that many.
  const hashed = /([\w.@-]+-)[\w-]{3}([\w-]{5}\.\w+)/g
  // Guards the replacement: text that merely looks like a hashed name stays as it is unless such a
  // file exists.
  const files = new Set(readdirSync(assets))
  const renamed = (text: string) =>
    text.replace(hashed, (file, start, end) => (files.has(file) ? start + name + end : file))
  for (const path of readdirSync(folder, { recursive: true, encoding: 'utf8' })) {
    // Other files are left alone, since reading and writing them as UTF-8 would damage binary
    // content.
    if (!/\.(?:html|js|css|svg)$/.test(path)) continue
    const text = readFileSync(join(folder, path), 'utf8')
    // `change` receives the path from before the renaming, but text in which the names are already
    // new.
    writeFileSync(join(folder, path), change(path, renamed(text)))
  }
  for (const file of files) renameSync(join(assets, file), join(assets, renamed(file)))
  // Comes last, so that the worker is written for the final names and contents.
  await writeWorker(folder)
  return folder
}

beforeAll(() => {
  built = builtApp()
})
afterAll(() => {
  built?.remove()
  rmSync(releases, { recursive: true, force: true })
})
beforeEach(async () => {
  // Every test starts with a server that offers the first build; setting `app.folder` later
  // publishes another one.
  app = await serveApp(built.folder)
})
afterEach(async () => {
  await phone?.close()
  // Several tests have already stopped the server by themselves, so an error from stopping it
  // again is ignored.
  await app.stop().catch(() => {})
})

/** The build that the open page belongs to. */
const running = () =>
  phone.page.evaluate(
    () => /index-(...)/.exec(document.querySelector<HTMLScriptElement>('script[type=module]')!.src)![1],
  )

/**
 * Counts the stores that hold a build. Other stores, such as the '/outdated' mark used below, do
 * not match the name.
 */
const buildsOnPhone = () =>
  phone.page.evaluate(async () => (await caches.keys()).filter(name => name.includes('app-files')).length)

/** Has the phone try to keep the server's build, and waits for the outcome. */
const tryToKeep = () =>
  phone.page.evaluate(async () => {
    const registration = (await navigator.serviceWorker.getRegistration())!
    // An update that fails is one of the expected outcomes; callers look at what is on the phone
    // afterwards.
    await registration.update().catch(() => {})
    // `installing` becomes empty whether the installation succeeds or fails, so the loop ends in
    // both cases.
    while (registration.installing) await new Promise(done => setTimeout(done, 100))
  })

const set = '/qv-base/pages/set/set'
const opensSettings = () => phone.top.getByText('检查更新').waitFor()

it('has every file on the phone, and nothing else, and starts and opens unseen pages without a server', async () => {
  await app.stop()
  // Serves the app below a folder instead of at the root, which shows that its files are found by
  // relative addresses.
  app = await serveApp(built.folder, '/office')
  phone = await openPreparedPhone(app)
  await app.stop()
  // The query must not keep the phone from finding its stored start page.
  await phone.page.goto(`${app.url}/?phone=b`)
  await phone.page.getByPlaceholder('请输入手机号').waitFor()
  await phone.visit(set)
  await opensSettings()
  const files = readdirSync(built.folder, { recursive: true, withFileTypes: true })
    .filter(file => file.isFile())
    .map(file => join(file.parentPath, file.name))
  const sizes = files.map(file => [relative(built.folder, file), statSync(file).size] as const)
  // Asks for every file of the build from within the page while the server is down. Comparing
  // sizes also catches a different answer given in place of the file, which a mere success would
  // hide.
  const missing = await phone.page.evaluate(async sizes => {
    const isThere = ([path, size]: readonly [string, number]) =>
      fetch(`./${path}`).then(
        async response => (await response.blob()).size === size,
        () => false,
      )
    const found = await Promise.all(sizes.map(isThere))
    return sizes.filter((_, at) => !found[at]).map(([path]) => path)
  }, sizes)
  // Licences, the worker, the index file, samples, packs and the list of files may be absent under
  // their own names.
  expect(
    missing.filter(
      path => !/^(?:licences|worker|index)\.\w+$|^assets\/(?:sample|pack|app-files)-/.test(path),
    ),
  ).toEqual([])
  // Checks the other direction: whatever is stored must be a file of the build. The start page
  // becomes an empty path once '/office/' is cut off, and is left out.
  const kept = await phone.page.evaluate(async () => {
    const caches_ = await Promise.all((await caches.keys()).map(name => caches.open(name)))
    const requests = await Promise.all(caches_.map(cache => cache.keys()))
    return requests.flat().map(({ url }) => new URL(url).pathname.slice('/office/'.length))
  })
  expect(kept.filter(path => path && !files.includes(join(built.folder, path)))).toEqual([])
  expect(phone.errors).toEqual([])
})

it('stores nothing for who opens a shared link, until somebody signs in there', async () => {
  phone = await openPhone({ serviceWorkers: 'allow', origin: app.url })
  const { page, top } = phone
  await phone.visit('/qvapp-aicard/weeklyReport/index?type=outside&reportId=9211010')
  await top.getByText('本周到访客户').waitFor()
  // Waits until the page is quiet, so that a late request for the worker would be in `app.asked`
  // by the time it is checked.
  await page.waitForLoadState('networkidle')
  await page.evaluate(() => void (location.hash = '/qv-base/pages/login/accLogin'))
  await top.getByPlaceholder('请输入账号').fill('13800000001')
  await top.getByPlaceholder('请输入密码').fill('Abc12345')
  await top.getByText('我已阅读并同意').click()
  // Even with the form filled in, nothing has been fetched for keeping; that begins with the
  // sign-in below.
  expect(app.asked).not.toContain('/worker.js')
  await top.getByRole('button', { name: '登录', exact: true }).click()
  await filesAreThere(phone)
})

const eye = 'static/qv-base/mingyuan-portrait/eye.svg'
const readEye = () => phone.page.evaluate(async eye => (await fetch(`./${eye}`)).text(), eye)

it('leaves a page its own build while a new one takes the place on the server, and starts with the new one', async () => {
  phone = await openPreparedPhone(app)
  const first = await running()
  // This picture has no hash in its name, so both builds use the same address for it. Its content
  // tells which build has answered: an svg from the old one, the word 'new' from the new one.
  app.folder = await release('new', (path, text) => (path === eye ? 'new' : text))
  // The event makes the app look for a new build at once, without a real change of network.
  await phone.page.evaluate(() => dispatchEvent(new Event('online')))
  await expect.poll(buildsOnPhone).toBe(2)
  await filesAreThere(phone)
  // Empties the record, so that the check below covers just what the old page asks for after the
  // new build has arrived.
  app.asked = []
  expect(await readEye()).toContain('<svg')
  // Moves on within the loaded page. `phone.visit` further down starts the app afresh, and that is
  // when the new build takes over.
  await phone.page.evaluate(route => void (location.hash = route), set)
  // The app knows of the new build now. Who declines it goes on working with the old one.
  await phone.top.getByText('以后再说').tap()
  await opensSettings()
  await phone.top.getByText('账号安全').tap()
  await phone.top.getByText('修改密码').waitFor()
  expect(await running()).toBe(first)
  expect(app.asked.filter(path => path.startsWith('/assets/'))).toEqual([])
  await phone.visit(set)
  await opensSettings()
  expect([await running(), await readEye()]).toEqual(['new', 'new'])
  // The old build is cleared away some time after the new one has started, hence the poll.
  await expect.poll(buildsOnPhone).toBe(1)
  expect(phone.errors).toEqual([])
})

it('loads a new build whole when the user wants it, and says when there is no network', async () => {
  phone = await openPreparedPhone(app)
  await phone.visit('/qv-base/pages/set/argments')
  app.folder = await release('new')
  await phone.top.getByText('检查更新').tap()
  await phone.top.getByText('发现新版本').waitFor()
  await app.stop()
  await phone.top.getByText('立即更新').tap()
  await phone.toast('网络不可用')
  await app.start()
  // A silent line keeps nobody on this page.
  let silent: ServerResponse | undefined
  // Returning true tells the server that the request is dealt with, yet nothing is sent. The
  // response is kept in `silent`, so the test can end it later.
  app.instead = (path, outgoing) => !!(path.includes('/pack-') && (silent = outgoing))
  await phone.top.getByText('立即更新').tap()
  await expect.poll(() => silent).toBeDefined()
  await phone.top.getByText('以后再说').tap()
  await phone.top.getByText('检查更新').waitFor()
  silent!.destroy()
  app.instead = undefined
  await phone.top.getByText('检查更新').tap()
  await phone.top.getByText('立即更新').tap()
  await phone.page.waitForEvent('load')
  await phone.top.getByText('关于我们').waitFor()
  expect(await running()).toBe('new')
  // With the server gone, the settings page can come just from the phone, so the update has been
  // stored and not merely loaded.
  await app.stop()
  await phone.visit(set)
  await opensSettings()
})

it('shows how far a download is that has begun in the background', async () => {
  phone = await openPreparedPhone(app)
  await phone.visit('/qv-base/pages/set/argments')
  app.folder = await release('new')
  // Functions that each send one pack which the server is holding back. `push` returns the new
  // length, at least 1, so the request counts as dealt with.
  const held: (() => void)[] = []
  app.instead = (path, outgoing) =>
    path.includes('/pack-') && !!held.push(() => outgoing.end(readFileSync(join(app.folder, path))))
  await phone.top.getByText('检查更新').tap()
  // The download must be under way before the user asks for the update; otherwise this would test
  // a fresh one.
  await expect.poll(() => held.length).toBe(1)
  await phone.top.getByText('立即更新').tap()
  const bar = phone.top.getByRole('progressbar')
  // Releases one pack per poll, if one is waiting, and then reads the bar, which has to move on
  // from 0.
  const sendNext = async () => {
    held.pop()?.()
    return bar.getAttribute('aria-valuenow')
  }
  await expect.poll(sendNext, { interval: 500 }).not.toBe('0')
})

it.each([
  ['an old worker.js', (outgoing: ServerResponse, old: Buffer) => outgoing.end(old)],
  ['a worker.js that never comes', () => {}],
])('loads the new build when the user wants it, despite %s', async (_, answer) => {
  phone = await openPreparedPhone(app)
  // Read before `app.folder` changes, because the new release has a worker of its own.
  const old = readFileSync(join(app.folder, 'worker.js'))
  // Has to be in place before the visit, so that the app's timers run on the clock that the test
  // moves.
  await phone.page.clock.install()
  await phone.visit('/qv-base/pages/set/argments')
  app.folder = await release('new')
  app.instead = (path, outgoing) => {
    if (path !== '/worker.js') return false
    // `setHeader` returns the response itself. The first case ends it with the old worker, the
    // second leaves it open.
    answer(outgoing.setHeader('content-type', 'text/javascript'), old)
    return true
  }
  await phone.top.getByText('检查更新').tap()
  await phone.top.getByText('立即更新').tap()
  await expect
    .poll(
      async () => {
        // In small steps, or the app's requests for the start page would time out.
        await phone.page.clock.fastForward(4000)
        // While the page is being replaced the script cannot be read; an empty string lets the
        // poll go on.
        return running().catch(() => '')
      },
      { interval: 1000, timeout: 60_000 },
    )
    .toBe('new')
})

it('keeps no start page that somebody has changed, and no header longer than the server sends it', async () => {
  phone = await openPreparedPhone(app)
  app.folder = await release('new')
  const startPage = readFileSync(join(app.folder, 'index.html'), 'utf8')
  // Replaces the answer for the start page alone; other paths still come from the release.
  const answerStart = (page: string, headers = {}) => {
    app.instead = (path, outgoing) =>
      path === '/' && !!outgoing.writeHead(200, { 'content-type': 'text/html', ...headers }).end(page)
  }
  answerStart(startPage.replace('<body>', '<body class="changed">'), {
    'permissions-policy': 'microphone=()',
  })
  await filesAreThere(phone)
  await phone.visit(set)
  await opensSettings()
  // The new build runs from its original start page, so the changed body was not stored.
  expect([await running(), await phone.page.locator('.changed').count()]).toEqual(['new', 0])

  // Reads the header from the stored start page and not from the server's current answer.
  const policy = () =>
    phone.page.evaluate(async () => (await caches.match('./'))!.headers.get('permissions-policy'))
  await expect.poll(policy).toBe('microphone=()')
  // The server sends its own start page again, without the header. After the next visit the stored
  // copy must have lost it, too.
  app.instead = undefined
  await phone.visit(set)
  await expect.poll(policy).toBe(null)
})

it.each([
  ['breaks off', (outgoing: ServerResponse) => outgoing.destroy()],
  ['gets other answers', (outgoing: ServerResponse) => outgoing.end('<p>Please sign in to this network')],
])('goes on with a download that %s, and needs no server for a start meanwhile', async (_, fail) => {
  phone = await openPreparedPhone(app)
  const first = await running()
  app.folder = await release('new')
  // Lets six requests for assets through: `left` goes from 6 to 0, the seventh fails, and `left`
  // falls to -1. The poll below waits for just that, so at least one request has failed by then.
  let left = 6
  app.instead = (path, outgoing) => {
    if (!path.startsWith('/assets/') || left-- > 0) return false
    fail(outgoing)
    return true
  }
  await phone.page.evaluate(() => dispatchEvent(new Event('online')))
  await expect.poll(() => left).toBeLessThan(0)
  // Starts the app while the new build is incomplete; the old one has to serve it.
  await phone.visit(set)
  await opensSettings()
  expect(await running()).toBe(first)

  const sent = app.asked.filter(path => path.includes('pack-'))
  // The last pack asked for is taken out, as it may be the one that failed. Those before it
  // arrived and must not be requested again.
  sent.pop()
  app.instead = undefined
  app.asked = []
  await filesAreThere(phone)
  expect(app.asked.filter(path => sent.includes(path))).toEqual([])
  await app.stop()
  await phone.visit(set)
  await opensSettings()
  expect(await running()).toBe('new')
})

/**
 * Returns a function that sets the obstacle and hands back another that removes it, the same form
 * as the case with the quota. The case can thus be listed before `app` exists.
 */
const withoutFile = (name: string) => async () => {
  app.instead = (path, outgoing) => path.includes(name) && !!outgoing.writeHead(404).end()
  return async () => void (app.instead = undefined)
}
// The number says how many stores are on the phone after the failed attempt. A missing pack leaves
// a second, unfinished one beside the old build.
it.each([
  [
    'for want of room',
    1,
    async () => {
      const cdp = await phone.page.context().newCDPSession(phone.page)
      // Called without a size, it lifts the limit again, which is why it can be returned as the
      // remedy.
      const limit = (quotaSize?: number) =>
        cdp.send('Storage.overrideQuotaForOrigin', { origin: app.url, quotaSize })
      await limit(3_000_000)
      return limit
    },
  ],
  ['without its worker', 1, withoutFile('/worker.js')],
  ['without one of its files', 2, withoutFile('/pack-')],
])(
  'takes a build that cannot be kept %s from the server, and keeps the other one whole',
  async (_, builds, hinder) => {
    phone = await openPreparedPhone(app)
    const first = await running()
    const mend = await hinder()
    app.folder = await release('new')
    await phone.page.evaluate(() => dispatchEvent(new Event('online')))
    // This mark shows that the app knows its stored build is behind, so the next start goes to the
    // server.
    await expect.poll(() => phone.page.evaluate(() => caches.has(`${location.origin}/outdated`))).toBe(true)
    expect(await buildsOnPhone()).toBe(builds)
    await phone.visit(set)
    await opensSettings()
    expect(await running()).toBe('new')
    // Tries once more with the obstacle still there. The old build must survive this as well,
    // which the start without a server then proves.
    await tryToKeep()
    await app.stop()
    await phone.visit(set)
    await opensSettings()
    expect(await running()).toBe(first)
    await app.start()

    // With the obstacle gone, the same release can be stored completely and started offline.
    await mend()
    await filesAreThere(phone)
    await app.stop()
    await phone.visit(set)
    await opensSettings()
    expect(await running()).toBe('new')
  },
)

it('keeps the build on a full phone when a release only changes the worker', async () => {
  phone = await openPreparedPhone(app)
  // The added ';0' changes the worker's bytes, which is enough for the browser to install it
  // again, although the build's files are the same.
  const worker = readFileSync(join(app.folder, 'worker.js'), 'utf8')
  app.instead = (path, outgoing) =>
    path === '/worker.js' && !!outgoing.setHeader('content-type', 'text/javascript').end(`${worker};0`)
  const cdp = await phone.page.context().newCDPSession(phone.page)
  // A thousand bytes leave no room for a second copy, so the files already there have to be used.
  await cdp.send('Storage.overrideQuotaForOrigin', { origin: app.url, quotaSize: 1000 })
  await tryToKeep()
  expect(await buildsOnPhone()).toBe(1)
})

it('replaces a release that cannot start, and a damaged file, with the next start', async () => {
  phone = await openPreparedPhone(app)
  // The error is thrown at the top of the entry script, so this build loads but cannot start.
  app.folder = await release('bad', (path, text) =>
    path.includes('/index-') && path.endsWith('.js') ? `throw new Error('broken');${text}` : text,
  )
  await phone.page.evaluate(() => dispatchEvent(new Event('online')))
  await expect.poll(buildsOnPhone).toBe(2)
  await filesAreThere(phone)
  // Leaves the app first, so that the next address loads a new document instead of just changing
  // the hash.
  await phone.page.goto('about:blank')
  await phone.page.goto(app.url)
  // `running` reads the script's address from the document, so it works although the app itself
  // has failed.
  expect(await running()).toBe('bad')
  app.folder = await release('new')
  await phone.visit(set)
  await opensSettings()
  expect(await running()).toBe('new')

  await filesAreThere(phone)
  // Overwrites the entry script in every stored build, so no intact copy of it is left on the
  // phone.
  await phone.page.evaluate(async () => {
    const script = document.querySelector<HTMLScriptElement>('script[type=module]')!.src
    for (const name of await caches.keys())
      if (name.includes('app-files')) await (await caches.open(name)).put(script, new Response('damaged'))
  })
  // Goes through a blank page again to force a real start with the damaged script; the visit after
  // it must reach a working settings page.
  await phone.page.goto('about:blank')
  await phone.page.goto(`${app.url}/`)
  await phone.visit(set)
  await opensSettings()
})
