/**
 * Types and lint, side by side; --build adds the production build. With --watch the type check goes on and keeps its
 * findings in .check/types.txt.
 */
import { spawn } from 'node:child_process'
import { createWriteStream, mkdirSync, renameSync, writeFileSync } from 'node:fs'
import { installPackages, runSideBySide } from './run.mjs'

const types = ['--max-old-space-size=8192', 'node_modules/vue-tsc/bin/vue-tsc.js', '--noEmit']
/**
 * This text and the build's are split at single spaces, so no argument may contain one.
 */
const lint =
  'node_modules/eslint/bin/eslint.js . --max-warnings 0 --concurrency 3 --cache --cache-location .check/eslint'
const build =
  '--max-old-space-size=6144 node_modules/vite/bin/vite.js build --outDir .check/dist --logLevel warn'

function watchTypes() {
  const check = spawn('node', [...types, '--watch', '--preserveWatchOutput', '--pretty', 'false'])
  let findings = ''
  // Output arrives in pieces, so it is gathered until the line that ends a round. The rename then
  // swaps in the complete findings, and a reader of types.txt doesn't meet a half-written file.
  check.stdout.on('data', text => {
    findings += text
    if (!/Watching for file changes/.test(findings)) return
    writeFileSync('.check/types.new', findings)
    renameSync('.check/types.new', '.check/types.txt')
    findings = ''
  })
  check.stderr.pipe(createWriteStream('.check/types.log'))
}

installPackages()
// The folder must exist before watchTypes opens its log there.
mkdirSync('.check', { recursive: true })
// Watching covers the types alone: lint and --build have no effect beside it.
if (process.argv.includes('--watch')) watchTypes()
else
  await runSideBySide({
    types: { args: types },
    lint: { args: lint.split(' ') },
    ...(process.argv.includes('--build') && {
      'production build': { args: build.split(' '), env: { NODE_ENV: 'production', VITE_ENV: 'prod' } },
    }),
  })
