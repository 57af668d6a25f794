/** Types and lint. With --watch the type check goes on and keeps its findings in .check/types.txt. */
import { spawn } from 'node:child_process'
import { createWriteStream, mkdirSync, renameSync, writeFileSync } from 'node:fs'
import { run } from './run.mjs'

const types = ['--max-old-space-size=6144', 'node_modules/vue-tsc/bin/vue-tsc.js', '--noEmit']

if (process.argv.includes('--watch')) {
  mkdirSync('.check', { recursive: true })
  const check = spawn('node', [...types, '--watch', '--preserveWatchOutput', '--pretty', 'false'])
  let findings = ''
  check.stdout.on('data', text => {
    findings += text
    if (!/Watching for file changes/.test(findings)) return
    writeFileSync('.check/types.new', findings)
    renameSync('.check/types.new', '.check/types.txt')
    findings = ''
  })
  check.stderr.pipe(createWriteStream('.check/types.log'))
} else {
  run('node', types)
  run('npx', ['eslint', '.', '--cache', '--cache-location', '.check/eslint', '--max-warnings', '0'])
}
