/** All tests. On a fresh machine this first installs what they need; the arguments go on to vitest. */
import { spawnSync } from 'node:child_process'
import { findChromium, pathOf } from './chromium.mjs'
import { installPackages, run } from './run.mjs'

function installChromium() {
  console.log('Installing Chromium and a Chinese font for the browser tests ...')
  const options = { stdio: 'inherit', env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } }
  spawnSync('apt-get', ['update', '-qq'], options)
  const packages = ['chromium', 'fonts-noto-cjk']
  spawnSync('apt-get', ['install', '-y', '-qq', '--no-install-recommends', ...packages], options)
}

installPackages()
const { CHROMIUM } = process.env
if (!findChromium() && !CHROMIUM && process.getuid?.() === 0 && pathOf('apt-get')) installChromium()
if (!findChromium()) {
  console.error(
    CHROMIUM
      ? `The setting CHROMIUM names no program: ${CHROMIUM}`
      : 'The browser tests need Chromium: install it so that "chromium" is on the PATH, or name its file in the setting CHROMIUM.',
  )
  process.exit(1)
}
const asked = process.argv.slice(2)
const vitest = (...options) => run('npx', ['vitest', 'run', ...options])
if (asked.length) vitest(...asked)
else {
  vitest('--project', 'unit', '--project', 'scripts', '--silent=passed-only')
  vitest('--project', 'browser')
}
