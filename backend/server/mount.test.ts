// @vitest-environment node
import { mkdtempSync, rmSync, writeFileSync, mkdirSync, symlinkSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { createServer, preview, type ViteDevServer } from 'vite'
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { localBackend } from './mount'

/** A project of its own whose back end is this one, with services that the test may break. */
const root = mkdtempSync(join(tmpdir(), 'backend-'))
const alias = { '@': resolve(import.meta.dirname, '../../src') }
let server: ViteDevServer
let base = ''

/**
 * Writes or overwrites a service file in the temporary project; once the server runs, its watcher
 * notices this as an edit.
 */
const service = (name: string, text: string) =>
  writeFileSync(join(root, 'backend/services', `${name}.ts`), text)
const ask = async (path: string) => {
  const response = await fetch(base + path)
  return { status: response.status, ...(await response.json()) }
}

beforeAll(async () => {
  const source = resolve(import.meta.dirname)
  for (const name of ['services', 'server']) mkdirSync(join(root, 'backend', name), { recursive: true })
  // Thin files that re-export the real modules by absolute path, because the plugin looks for
  // `backend/server/server.ts` below the root of the Vite project.
  for (const name of ['server', 'service', 'sessions', 'access', 'faults', 'control', 'kept'])
    writeFileSync(join(root, `backend/server/${name}.ts`), `export * from '${source}/${name}'`)
  // Lets imports of packages resolve from the temporary folder, which has no installation of its
  // own.
  symlinkSync(resolve(source, '../../node_modules'), join(root, 'node_modules'))
  service('good', `export default { 'GET /ai-voice/out/good': () => 'one' }`)
  // The syntax error is deliberate. The request's name is still readable in the text, which is how
  // the plugin knows what to answer for the broken file.
  service('bad', `export default { 'GET /ai-voice/out/bad': () => ( }`)
  // The plugin does not attach to a dev server while `VITEST` is set, so this has to come before
  // `createServer`.
  vi.stubEnv('VITEST', '')
  server = await createServer({
    root,
    configFile: false,
    logLevel: 'silent',
    plugins: [localBackend()],
    optimizeDeps: { noDiscovery: true },
    resolve: { alias },
    server: { port: 0, host: '127.0.0.1', hmr: false, fs: { strict: false } },
  })
  await server.listen()
  // Port 0 lets the system choose a free port, so the real one is known only after `listen`.
  base = `http://127.0.0.1:${(server.httpServer!.address() as { port: number }).port}`
})
afterAll(async () => {
  await server.close()
  vi.unstubAllEnvs()
  rmSync(root, { recursive: true })
})

it('keeps the other services up when one file is broken, and takes changes without a restart', async () => {
  expect(await ask('/ai-voice/out/good')).toMatchObject({ code: '0', data: 'one' })
  expect(await ask('/ai-voice/out/bad')).toMatchObject({
    status: 500,
    msg: expect.stringContaining('bad.ts'),
  })
  service('good', `export default { 'GET /ai-voice/out/good': () => 'two' }`)
  service('bad', `export default { 'GET /ai-voice/out/bad': () => 'mended' }`)
  // The watcher reports the edit some time later and the reload happens on a request after that,
  // so the test keeps asking until the new answer comes.
  await vi.waitFor(async () => expect(await ask('/ai-voice/out/good')).toMatchObject({ data: 'two' }), {
    timeout: 5000,
    interval: 50,
  })
  await vi.waitFor(async () => expect(await ask('/ai-voice/out/bad')).toMatchObject({ data: 'mended' }), {
    timeout: 5000,
    interval: 50,
  })
})

it('breaks connections on demand, and prints nothing about them', async () => {
  const printed = vi.spyOn(console, 'error')
  service(
    'flow',
    `export default { 'GET /ai-voice/out/flow': () =>
      new Response(ReadableStream.from(['one', 'two'].map(text => new TextEncoder().encode(text)))) }`,
  )
  // The new file must be served whole once before faults are switched on; otherwise a failure
  // below could come from a service not yet loaded.
  await vi.waitFor(
    async () => expect(await (await fetch(`${base}/ai-voice/out/flow`)).text()).toBe('onetwo'),
    {
      timeout: 5000,
      interval: 50,
    },
  )
  // Three ways to break: status 0 gives no answer at all, `after: 0` hangs up at the first event,
  // and `after: 1` lets 'one' through and hangs up at 'two'. With `times: 1` each fault is used up
  // by one read and doesn't disturb the next round.
  for (const fault of [{ status: 0 }, { after: 0 }, { after: 1 }]) {
    await fetch(`${base}/local-backend/faults`, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify({ path: '/ai-voice/out/flow', times: 1, ...fault }),
    })
    const read = async () => (await fetch(`${base}/ai-voice/out/flow`)).text()
    // The failure may come from `fetch` or only from `text()`, so both are inside `read`. The
    // fault is passed as the message to show which round failed.
    await expect(read(), JSON.stringify(fault)).rejects.toThrow()
  }
  expect(printed).not.toHaveBeenCalled()
})

it('leaves the page to Vite and answers unknown paths clearly', async () => {
  writeFileSync(join(root, 'index.html'), '<p>page</p>')
  expect(await (await fetch(base + '/')).text()).toContain('<p>page</p>')
  expect(await ask('/nobody/knows')).toMatchObject({
    status: 404,
    code: '404',
    msg: expect.stringContaining('GET /nobody/knows'),
  })
})

it('answers beside the built app too', async () => {
  // `dist` is where Vite's preview looks for the built app by default.
  mkdirSync(join(root, 'dist'))
  writeFileSync(join(root, 'dist/index.html'), '<p>built</p>')
  // A preview server can't load TypeScript modules itself, so this also covers the separate loader
  // that the plugin creates for it.
  const built = await preview({
    root,
    configFile: false,
    logLevel: 'silent',
    plugins: [localBackend()],
    resolve: { alias },
    preview: { port: 0, host: '127.0.0.1' },
  })
  const address = `http://127.0.0.1:${(built.httpServer.address() as { port: number }).port}`
  expect(await (await fetch(address + '/')).text()).toContain('<p>built</p>')
  expect(await (await fetch(address + '/ai-voice/out/good')).json()).toMatchObject({ code: '0' })
  await built.close()
})
