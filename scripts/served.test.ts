import { spawnSync } from 'node:child_process'
import {
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { writeWorker } from './appFiles'

/** A small app with this project's build, and with settings for real servers. */
const root = mkdtempSync(join(tmpdir(), 'small-app-'))
const files = {
  'index.html': '<script type="module" src="/src/main.ts"></script>',
  'src/main.ts': `
    import { throttle } from './unused'
    import dayjs from 'dayjs'
    document.title = [dayjs(), import.meta.env.VITE_PROD_API, '/static/icon.png'].join()
    new Worker(new URL('./hash.worker.ts', import.meta.url), { type: 'module' })`,
  'src/unused.ts': `export { useThrottleFn as throttle } from '@vueuse/core'`,
  'src/hash.worker.ts': `import md5 from 'spark-md5'; postMessage(md5.hash('a'))`,
  'vite.config.ts': `export { default } from '${resolve('vite.config.ts')}'`,
  '.env.production.local': 'VITE_PROD_API=https://real.example.com',
}

beforeAll(() => {
  mkdirSync(join(root, 'src'))
  symlinkSync(resolve('node_modules'), join(root, 'node_modules'))
  for (const [name, text] of Object.entries(files)) writeFileSync(join(root, name), text)
  const build = `import('${resolve('scripts/served.mjs')}').then(({ build }) => build('dist'))`
  const { status, stderr } = spawnSync('node', ['-e', build], { cwd: root, encoding: 'utf8' })
  if (status !== 0) throw new Error(stderr)
})
afterAll(() => rmSync(root, { recursive: true }))

const scripts = () =>
  readdirSync(join(root, 'dist/assets'))
    .map(name => readFileSync(join(root, 'dist/assets', name), 'utf8'))
    .join()

it('never builds the settings for real servers into an app that is served with the local back end', () => {
  expect(scripts()).toContain('document.title')
  expect(scripts()).not.toContain('real.example.com')
})

it('finds its pictures in any folder of a server', () => {
  expect(scripts()).toMatch(/['"`]\.\/static\/icon\.png/)
})

it('has another worker for each build, also when only the start page differs', async () => {
  const read = (name: string) => readFileSync(join(root, 'dist', name), 'utf8')
  const worker = read('worker.js')
  await writeWorker(join(root, 'dist'))
  expect(read('worker.js')).toBe(worker)
  writeFileSync(join(root, 'dist/index.html'), `${read('index.html')}<!-- mended -->`)
  await writeWorker(join(root, 'dist'))
  expect(read('worker.js')).not.toBe(worker)
})

it('carries the licence notices of the libraries in it, also of those that only a worker uses', () => {
  const notices = readFileSync(join(root, 'dist/licences.txt'), 'utf8')
  expect(notices.match(/^\S+ \d+\.\d+\.\d+ .*$/gm)).toEqual([
    expect.stringMatching(/^dayjs .* MIT$/),
    expect.stringMatching(/^spark-md5 /),
  ])
  expect(notices).toContain('Copyright (c) 2018-present, iamkun')
})
