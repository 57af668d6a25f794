import { readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import { defineConfig } from 'vitest/config'
import { localBackend } from './backend/server/mount.ts'
import { chunks, fetchEarly } from './scripts/chunks.ts'
import { keepGoing } from './scripts/keepGoing.ts'

const folder = (path: string) => fileURLToPath(new URL(path, import.meta.url))
const { dependencies } = JSON.parse(readFileSync(folder('package.json'), 'utf8'))
/** Their .wasm files and workers are asked for by path. */
const asTheyAre = ['libpag', 'zxing-wasm']

export default defineConfig({
  plugins: [vue(), localBackend(), fetchEarly(), keepGoing()],
  base: './',
  resolve: { alias: { '@': folder('src'), '#backend': folder('backend') } },
  server: { port: 5173, hmr: process.env.NO_HMR ? false : undefined },
  preview: { port: 5173 },
  // Prepared at start: found one by one, each would load the page anew while somebody works on it.
  optimizeDeps: {
    include: Object.keys(dependencies).filter(name => !asTheyAre.includes(name)),
  },
  build: {
    target: 'es2022',
    chunkSizeWarningLimit: 1200,
    rolldownOptions: {
      output: {
        codeSplitting: chunks(folder('src/main.ts')),
      },
    },
  },
  test: {
    projects: [
      {
        extends: true,
        test: {
          name: 'unit',
          environment: 'happy-dom',
          include: ['{src,backend}/**/*.test.ts'],
          testTimeout: 20_000,
        },
      },
      {
        extends: true,
        test: {
          name: 'browser',
          environment: 'node',
          include: ['tests/**/*.test.ts'],
          globalSetup: ['tests/setup.ts'],
          testTimeout: 90_000,
          hookTimeout: 120_000,
        },
      },
    ],
  },
})
