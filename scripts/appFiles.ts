/** Lists the built app's files for the worker that keeps them on the phone, and joins the many small ones. */
import { createHash } from 'node:crypto'
import { readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { minify, transformWithOxc, type Plugin } from 'vite'
import type { BuildFiles } from '../src/platform/appFiles/worker'

const workerSource = fileURLToPath(new URL('../src/platform/appFiles/worker.ts', import.meta.url))

/** The app never shows the notices; the sample voice belongs to the simulated phone. The rest is written here. */
const leftOut = /^(?:licences\.txt|worker\.js|assets\/(?:sample|pack|app-files)-.*)$/
/** Larger files are downloaded as they are. */
const small = 100_000
const packSize = 1_000_000

const hashOf = (data: Buffer | string) => createHash('sha256').update(data).digest('hex').slice(0, 16)

function listFiles(folder: string, startPage: string) {
  const script = /<script type="module"[^>]* src="\.\/(assets\/[^"]+)"/.exec(startPage)?.[1] ?? ''
  const paths = readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .map(path => path.replaceAll('\\', '/'))
    .filter(path => path !== 'index.html' && !leftOut.test(path) && statSync(join(folder, path)).isFile())
  // Browsers keep the compiled form of whole scripts only.
  const atStart = paths.filter(path => startPage.includes(`./${path}`))
  const files: BuildFiles['files'] = []
  const packed: BuildFiles['packed'] = {}
  let pack: Buffer[] = []
  let size = 0

  function endPack() {
    if (!size) return
    const data = Buffer.concat(pack)
    // Servers compress text.
    const path = `assets/pack-${hashOf(data)}.txt`
    writeFileSync(join(folder, path), data)
    files.push([path, hashOf(data), size])
    pack = []
    size = 0
  }

  for (const path of new Set([...atStart, ...paths.sort()])) {
    const data = readFileSync(join(folder, path))
    if (atStart.includes(path)) files.push([path, hashOf(data), data.length])
    else if (data.length <= small) {
      if (size + data.length > packSize) endPack()
      packed[path] = [files.length, size, size + data.length]
      pack.push(data)
      size += data.length
    }
  }
  endPack()
  for (const path of paths) {
    const data = readFileSync(join(folder, path))
    if (!atStart.includes(path) && data.length > small) files.push([path, hashOf(data), data.length])
  }
  return { list: { script, start: startPage, files, packed } satisfies BuildFiles, paths }
}

/** Writes the worker of the build in `folder`, and what it downloads. */
export async function writeWorker(folder: string): Promise<void> {
  const { list, paths } = listFiles(folder, readFileSync(join(folder, 'index.html'), 'utf8'))
  const text = JSON.stringify(list)
  const listHash = hashOf(text)
  writeFileSync(join(folder, `assets/app-files-${listHash}.json`), text)
  const values = Object.entries({ listHash, plainFiles: paths.filter(path => !path.startsWith('assets/')) })
  const given = values.map(([name, value]) => `const ${name} = ${JSON.stringify(value)}\n`).join('')
  const { code } = await transformWithOxc(readFileSync(workerSource, 'utf8'), workerSource)
  // Only types are exported.
  const worker = await minify(workerSource, given + code.replace(/^export \{\s*\};?$/m, ''))
  writeFileSync(join(folder, 'worker.js'), worker.code)
}

/** A build that was tried at the same address must not answer for the development server. */
const farewell = `
addEventListener('install', () => skipWaiting())
addEventListener('activate', async () => {
  for (const name of await caches.keys()) await caches.delete(name)
  await registration.unregister()
  for (const page of await clients.matchAll()) page.navigate(page.url)
})`

export function appFiles(): Plugin {
  return {
    name: 'app-files',
    configureServer: ({ middlewares }) =>
      void middlewares.use('/worker.js', (_, response) =>
        response.setHeader('content-type', 'text/javascript').end(farewell),
      ),
    // The app may lie in a subfolder of its server.
    renderChunk: code => code.replace(/(["'`])\/static\//g, '$1./static/'),
    writeBundle: { order: 'post', sequential: true, handler: ({ dir }) => writeWorker(dir!) },
  }
}
