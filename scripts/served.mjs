/** Builds an app and serves it with the local back end, for tests and measurements. */
import { spawn, spawnSync } from 'node:child_process'
import { createServer } from 'node:net'

const vite = 'node_modules/vite/bin/vite.js'
/** SAMPLE_PROJECT: whatever the .env files say, these builds only speak to the local back end. */
const env = { ...process.env, NODE_ENV: 'production', VITEST: '', SAMPLE_PROJECT: '1' }

/** `more` goes on to Vite: a mode, another folder or configuration. `settings` are those of the .env files. */
export function build(output, more = [], settings = {}) {
  const options = ['--outDir', output, '--emptyOutDir', '--bypass-lock', '--logLevel', 'error', ...more]
  const { status, stdout, stderr } = spawnSync('node', [vite, 'build', ...options], {
    env: { ...env, ...settings },
    encoding: 'utf8',
  })
  if (status !== 0) throw new Error(`The app does not build:\n${stdout}${stderr}`)
}

const freePort = () =>
  new Promise((resolve, reject) => {
    const probe = createServer().on('error', reject)
    probe.listen(0, '127.0.0.1', () => {
      const { port } = probe.address()
      probe.close(() => resolve(port))
    })
  })

const answers = url =>
  fetch(url).then(
    ({ ok }) => ok,
    () => false,
  )

export async function serve(output, more = []) {
  const port = String(await freePort())
  const url = `http://localhost:${port}`
  const options = ['--outDir', output, '--port', port, '--strictPort', '--bypass-lock', '--logLevel', 'warn']
  const server = spawn('node', [vite, 'preview', ...options, ...more], {
    env,
    stdio: ['ignore', 'inherit', 'inherit'],
  })
  for (let tries = 0; tries < 300 && server.exitCode === null; tries++) {
    if (await answers(url)) return { url, close: () => void server.kill() }
    await new Promise(done => setTimeout(done, 100))
  }
  server.kill()
  throw new Error(`The built app does not answer at ${url}.`)
}
