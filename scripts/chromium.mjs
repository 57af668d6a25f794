import { spawnSync } from 'node:child_process'

const places = [
  'chromium-headless-shell',
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
]

/** The full path of a command, '' when there is none. */
export const pathOf = command =>
  spawnSync('sh', ['-c', 'command -v "$0"', command], { encoding: 'utf8' }).stdout?.trim() ?? ''

/** The browser of the setting CHROMIUM, else the first that the system has; '' when there is none. */
export function findChromium() {
  for (const place of process.env.CHROMIUM ? [process.env.CHROMIUM] : places) {
    const path = pathOf(place)
    if (path) return path
  }
  return ''
}
