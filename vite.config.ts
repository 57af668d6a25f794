import { readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import basicSsl from '@vitejs/plugin-basic-ssl'
import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vitest/config'
import { localBackend } from './backend/server/mount.ts'
import { appFiles } from './scripts/appFiles.ts'
import { appName } from './scripts/appName.ts'
import { chunks, fetchEarly, rejectSimulator } from './scripts/chunks.ts'
import { keepGoing } from './scripts/keepGoing.ts'
import { licences } from './scripts/licences.ts'
import { refreshGlobs } from './scripts/refreshGlobs.ts'
import { retried } from './scripts/retried.ts'

const folder = (path: string) => fileURLToPath(new URL(path, import.meta.url))
const { dependencies } = JSON.parse(readFileSync(folder('package.json'), 'utf8'))
/** Their .wasm files and workers are asked for by path. */
const asTheyAre = ['libpag', 'zxing-wasm']

// Tests run in a time zone where it is early afternoon: the sample project's day is then under way at any hour.
if (process.env.VITEST) {
  const west = new Date().getUTCHours() - 14
  process.env.TZ = `Etc/GMT${west < 0 ? '' : '+'}${west}`
}

export default defineConfig({
  plugins: [
    { ...basicSsl(), apply: (_, { mode }) => mode === 'phone' },
    // No component here or in a library uses the options API; without it every mount does less.
    vue({ features: { optionsAPI: false } }),
    localBackend(),
    fetchEarly(),
    rejectSimulator(),
    keepGoing(),
    refreshGlobs(),
    licences(),
    appName(),
    appFiles(),
  ],
  base: './',
  envDir: process.env.SAMPLE_PROJECT ? false : undefined,
  resolve: { alias: { '@': folder('src'), '#backend': folder('backend') } },
  server: { port: 5173, hmr: process.env.NO_HMR ? false : undefined },
  preview: { port: 5173 },
  // Prepared at start: found one by one, each would load the page anew while somebody works on it.
  optimizeDeps: {
    include: Object.keys(dependencies).filter(name => !asTheyAre.includes(name)),
  },
  build: {
    // The oldest supported phones. What cannot be rewritten for them is rejected by scripts/lint-phones.js.
    target: ['ios16', 'safari16', 'chrome105'],
    chunkSizeWarningLimit: 1200,
    rolldownOptions: {
      // jspdf asks for them only to draw HTML and SVG, which the app does by itself.
      external: ['html2canvas', 'canvg'],
      output: {
        codeSplitting: chunks(folder('src/main.ts')),
      },
    },
  },
  test: {
    maxWorkers: 4,
    reporters: ['default', retried],
    // Many tests provoke failures, which the app logs.
    silent: 'passed-only',
    // A worker is replaced when its contexts have grown this large.
    vmMemoryLimit: '1GB',
    projects: [
      { extends: true, test: { name: 'scripts', include: ['scripts/*.test.ts'], testTimeout: 60_000 } },
      {
        extends: true,
        test: {
          name: 'unit',
          environment: 'happy-dom',
          // Loads happy-dom once per worker, not once per file.
          pool: 'vmThreads',
          include: ['{src,backend}/**/*.test.ts'],
          setupFiles: ['dom', 'faults', 'patience'].map(name => `src/qv-base/testing/${name}.ts`),
          testTimeout: 20_000,
          expect: { poll: { timeout: 10_000 } },
        },
      },
      {
        extends: true,
        test: {
          name: 'browser',
          environment: 'node',
          include: ['tests/**/*.test.ts'],
          globalSetup: ['tests/setup.ts'],
          // Few browsers side by side: what waits for the processor looks like what is broken.
          maxWorkers: 3,
          sequence: { groupOrder: 1 },
          testTimeout: 90_000,
          // A loaded machine can lose a tap. The run names what needed it.
          retry: 1,
          hookTimeout: 120_000,
          expect: { poll: { timeout: 10_000 } },
        },
      },
    ],
  },
})
